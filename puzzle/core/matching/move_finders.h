#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

// What the turn managers ask about the board. Tile-tap and swap-and-match levels answer differently.

// Remembers which pieces match, for the length of one check.
class MatchingCache {
 public:
  void Clear() {
    compare.clear();
    moveFitness.clear();
  }
  bool IsMoveFitness(Vec2Int position, const Match3GameBoard& board);  // whether its piece may be moved
  bool CanMatch(Vec2Int first, Vec2Int second, const Match3GameBoard& board);
  // Both accept each other. The first answer for a pair holds for both questions. Unused in this game.
  bool CanTwoSideMatch(Vec2Int first, Vec2Int second, const Match3GameBoard& board) {
    return CanMatch(first, second, board);  // colours match both ways or not at all
  }

 private:
  std::unordered_map<uint32_t, bool> compare;
  std::unordered_map<Vec2Int, bool> moveFitness;
};

class IMatch3AnyMatchFinder {
 public:
  virtual ~IMatch3AnyMatchFinder() = default;
  virtual bool IsAny(MatchingCache& cache) = 0;  // is there a ready-made match on the board?
};

class IMatch3WorstMoveFinder {
 public:
  virtual ~IMatch3WorstMoveFinder() = default;
  virtual std::vector<Vec2Int> Process(MatchingCache& cache) = 0;  // the cells of one move to show; empty: none
};

// In a tile-tap level nothing matches without a tap.
class ZudaDerAnyMatch : public IMatch3AnyMatchFinder {
 public:
  bool IsAny(MatchingCache&) override { return false; }
};

// Looks for a bonus piece or a group of two.
class ZudaDerAnyMoveFinder {
 public:
  explicit ZudaDerAnyMoveFinder(Match3GameBoard& board) : gameBoard(board) {}
  bool IsThereAnyMove() const;

 private:
  Match3GameBoard& gameBoard;
};

// Picks one group of two or more at random.
class ZudaDerRandomMoveFinder : public IMatch3WorstMoveFinder {
 public:
  explicit ZudaDerRandomMoveFinder(Match3GameBoard& board) : gameBoard(board) {}
  std::vector<Vec2Int> Process(MatchingCache& cache) override;

 private:
  Match3GameBoard& gameBoard;
  std::vector<const Group*> groupsCache;
};

// Answers whether the board holds a match.
class AnyMatchManager : public ManagerComponent {
 public:
  AnyMatchManager(IMatch3AnyMatchFinder& finder, MatchingCache& cache) : anyMatchFinder(finder), matchingCache(cache) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Matching.AnyMatchManager");
    is.Priority(3500);
    is.Handles<&AnyMatchManager::ProcessCheckAnyMatch>();
  }

 private:
  void ProcessCheckAnyMatch(const CheckAnyMatchEvent&) {
    matchingCache.Clear();
    Queue<AnyMatchResultEvent>(anyMatchFinder.IsAny(matchingCache));
  }
  IMatch3AnyMatchFinder& anyMatchFinder;
  MatchingCache& matchingCache;
};

}  // namespace lumora::puzzle
