#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/matching/groups_creator.h"
#include "puzzle/core/matching/move_finders.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

// ---- what the view sees ----

struct ShufflePopup {
  std::string ToString(const ViewResult& timed) const;
};
struct ShuffleMoveResult {
  Vec2Int FromSlot, ToSlot;
  std::string ToString(const ViewResult& timed) const;
};
// Cells to wink at; none: stop winking.
struct HintResult {
  std::span<const Vec2Int> HintSlots;
  std::string ToString(const ViewResult& timed) const;
};

// Rearranges the movable pieces: each step swaps one piece with a random later one, and both are done.
class Match3Shuffler {
 public:
  using Positions = std::unordered_map<const Match3Chip*, Vec2Int>;  // not by id: documents may give one to several

  explicit Match3Shuffler(Match3GameBoard& board) : gameBoard(board) {}
  Positions Process();  // returns where the pieces were
  void AddViewResults(GameBoardResults& results, const Positions& before) const;
  // Puts every piece back to where it was.
  void RestoreChipPositions(const Positions& before);

 private:
  static bool IsMovable(const Match3Slot& slot);
  Match3GameBoard& gameBoard;
};

// Shuffles until the board holds a group to tap. When a hundred tries give none, everything goes back and the level is
// lost.
class ZudaDerShuffleManager : public ManagerComponent {
 public:
  ZudaDerShuffleManager(Match3Shuffler& shuffler, IMatch3WorstMoveFinder& finder, GroupsCreator& creator,
                        MatchingCache& cache)
      : shuffler(shuffler), randomMoveFinder(finder), groupsCreator(creator), matchingCache(cache) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Shuffle.ZudaDerShuffleManager");
    is.Priority(3000);
    is.Handles<&ZudaDerShuffleManager::ProcessTryShuffleEvent>();
  }

 private:
  void ProcessTryShuffleEvent(const TryShuffleEvent&) { Queue<ShuffleManagerCompleted>(TryShuffle()); }
  bool TryShuffle();

  Match3Shuffler& shuffler;
  IMatch3WorstMoveFinder& randomMoveFinder;
  GroupsCreator& groupsCreator;
  MatchingCache& matchingCache;
};

// The same for swap-and-match levels: until no match is ready-made and a swap makes one.
class ShuffleManager : public ManagerComponent {
 public:
  ShuffleManager(Match3Shuffler& shuffler, IMatch3AnyMatchFinder& anyMatch, IMatch3WorstMoveFinder& worstMove,
                 MatchingCache& cache)
      : shuffler(shuffler), anyMatchFinder(anyMatch), worstMoveFinder(worstMove), matchingCache(cache) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Shuffle.ShuffleManager");
    is.Priority(3000);
    is.Handles<&ShuffleManager::ProcessTryShuffleEvent>();
  }

 private:
  void ProcessTryShuffleEvent(const TryShuffleEvent& event);

  Match3Shuffler& shuffler;
  IMatch3AnyMatchFinder& anyMatchFinder;
  IMatch3WorstMoveFinder& worstMoveFinder;
  MatchingCache& matchingCache;
};

// Shows one possible move when asked, and stops showing it when something else than a tap is done.
class HintManager : public ManagerComponent {
 public:
  HintManager(IMatch3WorstMoveFinder& finder, MatchingCache& cache) : worstMoveFinder(finder), matchingCache(cache) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Hint.HintManager");
    is.Priority(3500);
    is.Handles<&HintManager::ProcessCheckForHintEvent>();
    is.Handles<&HintManager::ProcessActionAppliedEvent>();
  }

 private:
  void ProcessCheckForHintEvent(const CheckForHintEvent& event);
  void ProcessActionAppliedEvent(const ActionAppliedEvent& event);

  IMatch3WorstMoveFinder& worstMoveFinder;
  MatchingCache& matchingCache;
};

}  // namespace lumora::puzzle
