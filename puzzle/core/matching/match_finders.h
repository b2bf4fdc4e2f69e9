#pragma once

#include <optional>
#include <set>
#include <vector>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/core/matching/move_finders.h"
#include "puzzle/core/turn/manager.h"

// Swap-and-match levels: finding matches, and swaps that would make one. Boards are scanned column by column, from the
// bottom up. Colours accept each other both ways or not at all, so one form serves all pieces.
namespace lumora::puzzle {

struct Match3Level;

// The cells of the first match pattern that is ready-made on the level's board; none when there is none. The colours
// count alone: the level need not be played yet.
std::vector<Vec2Int> FindAnyMatch(const Match3Level& level);

class Match3AnyMatchFinder : public IMatch3AnyMatchFinder {  // unused in this game
 public:
  explicit Match3AnyMatchFinder(Match3Level& level) : level(level) {}
  bool IsAny(MatchingCache&) override { return !FindAnyMatch(level).empty(); }
  std::vector<Vec2Int> AnyResults() const { return FindAnyMatch(level); }

 private:
  const Match3Level& level;
};

// Looks for patterns that lack exactly one piece, and for neighbours that could be swapped into the gap.
class MoveFinderBase {
 public:
  MoveFinderBase(Match3Level& level, Match3GameBoard& board);

 protected:
  struct CheckResult {
    std::vector<Vec2Int> MatchedSlots;
    Vec2Int SlotCanNotMatch;  // the gap
  };
  std::optional<CheckResult> Check(const MatchPattern& pattern, Vec2Int origin, MatchingCache& cache) const;
  // The piece beside the gap that would complete the match.
  std::optional<Vec2Int> CompareAlternativeMatch(const CheckResult& result, Vec2Int offset, MatchingCache& cache) const;
  // Calls `found` with every swap: the pattern, what it lacks, and the piece that would complete it.
  template <class Found>
  void ForEachMove(MatchingCache& cache, Found found) const;

  Match3GameBoard& gameBoard;

 private:
  const std::vector<MatchPattern>& patterns;
};

// Whether any swap makes a match. Unused in this game.
class Match3AnyMoveFinder : public MoveFinderBase {
 public:
  using MoveFinderBase::MoveFinderBase;
  bool IsAnyMoveAvailable(MatchingCache& cache) const;
};

// Finds the swap whose matches are worth least: that is the hint.
class Match3WorstMoveFinder : public MoveFinderBase, public IMatch3WorstMoveFinder {
 public:
  using MoveFinderBase::MoveFinderBase;
  std::vector<Vec2Int> Process(MatchingCache& cache) override;
};

// Finds all matches. Patterns of higher priority take their pieces first, and only multimatching pieces serve twice.
class Match3Matcher {
 public:
  Match3Matcher(Match3Level& level, Match3GameBoard& board);
  void Process(GameBoardResults& results, MatchingCache& cache);

 private:
  Match3GameBoard& gameBoard;
  std::vector<MatchPattern> patternsOrderedByPriority;
  std::set<std::pair<int, int>> busySlots;
  int32_t matchID = 0;
};

class MatcherManager : public ManagerComponent {
 public:
  MatcherManager(Match3Matcher& matcher, MatchingCache& cache) : matcher(matcher), matchingCache(cache) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Matching.MatcherManager");
    is.Priority(5000);
    is.Handles<&MatcherManager::ProcessFindMatches>();
  }

 private:
  void ProcessFindMatches(const FindMatchesEvent&) {
    matcher.Process(Results(), matchingCache);
    Queue<MatchingCompleteEvent>();
  }
  Match3Matcher& matcher;
  MatchingCache& matchingCache;
};

// Takes a swap back when it made no match; a swap that made one costs a move.
class SwipeManager : public ManagerComponent {
 public:
  explicit SwipeManager(MatchingCache& cache) : matchingCache(cache) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Swipe.SwipeManager");
    is.Priority(4000);
    is.Handles<&SwipeManager::ProcessAnyMatchResult>();
    is.Handles<&SwipeManager::ProcessSwap>();
  }

 private:
  void ProcessSwap(const SwapEvent& event);
  void ProcessAnyMatchResult(const AnyMatchResultEvent& event);

  MatchingCache& matchingCache;
  std::optional<std::pair<Vec2Int, Vec2Int>> swapped;
};

}  // namespace lumora::puzzle
