#include "puzzle/core/matching/match_finders.h"

#include <algorithm>
#include <stdexcept>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/support/loger.h"

namespace lumora::puzzle {
namespace {

// Two cells whichever way round: the smaller one comes first.
using PositionPare = std::pair<std::pair<int, int>, std::pair<int, int>>;
PositionPare PairOf(Vec2Int a, Vec2Int b) {
  const std::pair first(a.X, a.Y), second(b.X, b.Y);
  return {std::min(first, second), std::max(first, second)};
}

constexpr Vec2Int Neighbours[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};

}  // namespace

std::vector<Vec2Int> FindAnyMatch(const Match3Level& level) {
  const auto colourAt = [&](Vec2Int cell) {
    return level.Slots.Contains(cell.X, cell.Y)
               ? OnPiece<ColorPieceMatchingComponent>(level.Slots(cell.X, cell.Y).get())
               : nullptr;
  };
  std::vector<Vec2Int> match;
  for (int x = 0; x < level.Width(); ++x)
    for (int y = 0; y < level.Height(); ++y)
      for (const MatchPattern& pattern : level.MatchPatterns) {
        match.clear();
        const ColorPieceMatchingComponent* first = nullptr;
        for (Vec2Int delta : pattern.Deltas) {
          const Vec2Int cell = Vec2Int{x, y} + delta;
          const auto* colour = colourAt(cell);
          if (!first) first = colour;
          if (!colour || !first->CanMatch(*colour)) break;
          match.push_back(cell);
        }
        if (!match.empty() && match.size() == pattern.Deltas.size()) return match;
      }
  return {};
}

// ---- moves ----

MoveFinderBase::MoveFinderBase(Match3Level& level, Match3GameBoard& board)
    : gameBoard(board), patterns(level.MatchPatterns) {}

std::optional<MoveFinderBase::CheckResult> MoveFinderBase::Check(const MatchPattern& pattern, Vec2Int origin,
                                                                 MatchingCache& cache) const {
  const std::vector<Vec2Int>& deltas = pattern.Deltas;
  if (deltas.size() < 3) throw std::logic_error("patterns of fewer than three cells are not supported");
  const auto at = [&](size_t i) { return origin + deltas[i]; };
  const auto hasPiece = [&](Vec2Int cell) { return gameBoard[cell] && gameBoard[cell]->Chip(); };
  const auto matches = [&](Vec2Int a, Vec2Int b) { return cache.CanMatch(a, b, gameBoard); };

  CheckResult result;
  std::optional<Vec2Int> gap;
  Vec2Int reference = at(0);
  size_t next = 2;
  if (!hasPiece(at(0)) || !hasPiece(at(1))) return std::nullopt;
  if (matches(at(0), at(1))) {
    result.MatchedSlots = {at(0), at(1)};
  } else {
    if (!hasPiece(at(2))) return std::nullopt;
    next = 3;
    if (matches(at(0), at(2))) {
      result.MatchedSlots = {at(0), at(2)};
      gap = at(1);
    } else if (matches(at(1), at(2))) {
      result.MatchedSlots = {at(1), at(2)};
      gap = at(0);
      reference = at(1);
    } else {
      return std::nullopt;
    }
    if (!cache.IsMoveFitness(*gap, gameBoard)) return std::nullopt;
  }
  for (; next < deltas.size(); ++next) {
    const Vec2Int cell = at(next);
    if (!hasPiece(cell)) return std::nullopt;
    if (matches(cell, reference)) {
      result.MatchedSlots.push_back(cell);
    } else if (gap || !cache.IsMoveFitness(cell, gameBoard)) {
      return std::nullopt;
    } else {
      gap = cell;
    }
  }
  if (!gap) {
    gameBoard.Loger.LogError("Board has a match, but MoveFinder was called.");
    return std::nullopt;
  }
  result.SlotCanNotMatch = *gap;
  return result;
}

std::optional<Vec2Int> MoveFinderBase::CompareAlternativeMatch(const CheckResult& result, Vec2Int offset,
                                                               MatchingCache& cache) const {
  const Vec2Int candidate = result.SlotCanNotMatch + offset;
  const Match3Slot* slot = gameBoard[candidate];
  if (!slot || !slot->Chip() || std::ranges::find(result.MatchedSlots, candidate) != result.MatchedSlots.end() ||
      !cache.IsMoveFitness(candidate, gameBoard) || !cache.CanMatch(candidate, result.MatchedSlots[0], gameBoard))
    return std::nullopt;
  return candidate;
}

template <class Found>
void MoveFinderBase::ForEachMove(MatchingCache& cache, Found found) const {
  for (const Match3Slot* slot : gameBoard.AllSlots()) {
    if (!slot->Chip()) continue;
    for (const MatchPattern& pattern : patterns) {
      const auto result = Check(pattern, slot->Pos, cache);
      if (!result) continue;
      for (Vec2Int offset : Neighbours)
        if (const auto candidate = CompareAlternativeMatch(*result, offset, cache)) found(pattern, *result, *candidate);
    }
  }
}

bool Match3AnyMoveFinder::IsAnyMoveAvailable(MatchingCache& cache) const {
  bool any = false;
  ForEachMove(cache, [&](const MatchPattern&, const CheckResult&, Vec2Int) { any = true; });
  return any;
}

std::vector<Vec2Int> Match3WorstMoveFinder::Process(MatchingCache& cache) {
  struct Swipe {
    PositionPare cells;
    int worth;   // of all its matches together
    int lowest;  // priority of the least valuable match, which is the one to show
    std::vector<Vec2Int> itemsToShow;
  };
  std::vector<Swipe> swipes;
  ForEachMove(cache, [&](const MatchPattern& pattern, const CheckResult& result, Vec2Int candidate) {
    const PositionPare cells = PairOf(candidate, result.SlotCanNotMatch);
    std::vector<Vec2Int> items = result.MatchedSlots;
    items.push_back(candidate);
    const auto known = std::ranges::find(swipes, cells, &Swipe::cells);
    if (known == swipes.end()) {
      swipes.push_back({cells, pattern.Priority, pattern.Priority, std::move(items)});
      return;
    }
    known->worth += pattern.Priority;
    if (pattern.Priority < known->lowest) {
      known->lowest = pattern.Priority;
      known->itemsToShow = std::move(items);
    }
  });
  const auto worst = std::ranges::min_element(swipes, {}, &Swipe::worth);
  return worst == swipes.end() ? std::vector<Vec2Int>() : worst->itemsToShow;
}

// ---- matches ----

Match3Matcher::Match3Matcher(Match3Level& level, Match3GameBoard& board)
    : gameBoard(board), patternsOrderedByPriority(level.MatchPatterns) {
  std::ranges::stable_sort(patternsOrderedByPriority, std::greater(), &MatchPattern::Priority);
}

void Match3Matcher::Process(GameBoardResults& results, MatchingCache& cache) {
  busySlots.clear();
  std::vector<Match3Slot*> all, match;
  for (const MatchPattern& pattern : patternsOrderedByPriority) {
    for (const Match3Slot* origin : gameBoard.AllSlots()) {
      const auto* colour = OnPiece<ColorPieceMatchingComponent>(origin);
      if (!colour || colour->IsComponentLocked()) continue;
      match.clear();
      for (Vec2Int delta : pattern.Deltas) {
        const Vec2Int cell = origin->Pos + delta;
        Match3Slot* slot = gameBoard[cell];
        const bool fits = slot && slot->Chip() && !busySlots.contains({cell.X, cell.Y}) &&
                          std::ranges::all_of(match, [&](const Match3Slot* earlier) {
                            return cache.CanMatch(cell, earlier->Pos, gameBoard);
                          });
        if (!fits) break;
        match.push_back(slot);
      }
      if (match.empty() || match.size() != pattern.Deltas.size()) continue;
      for (Match3Slot* slot : match) {
        if (!slot->Chip()->HasComponent<MultimatchingChipComponent>()) busySlots.insert({slot->Pos.X, slot->Pos.Y});
        if (std::ranges::find(all, slot) == all.end()) all.push_back(slot);
      }
      results.AddEvent<SuccessMatchEvent>(match, 0, &pattern, matchID++);
    }
  }
  if (!all.empty()) results.AddEvent<ChipMatched>(all, 0);
}

// ---- swaps ----

void SwipeManager::ProcessSwap(const SwapEvent& event) {
  swapped.reset();
  if (!event.IsUndo) swapped = {event.AffectedSlots[0]->Pos, event.AffectedSlots[1]->Pos};
}

void SwipeManager::ProcessAnyMatchResult(const AnyMatchResultEvent& event) {
  if (!swapped) return;
  const auto [first, second] = *std::exchange(swapped, std::nullopt);
  if (!event.IsAnyMatch) {
    SwipeAction(first, second).Undo(GameBoard(), Results());
    matchingCache.Clear();
  }
  Queue<SwipeProcessed>(event.IsAnyMatch);
}

}  // namespace lumora::puzzle
