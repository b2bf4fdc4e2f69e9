#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/support/random.h"

namespace lumora::puzzle {

// What the boosters share.

// ---- what the view sees ----

// The board is dimmed except for these cells; without cells the dimming goes, unless it shall stay even so.
struct SlotsOverlayResult {
  int32_t Delay = 0;
  bool OverlayEvenIfEmpty = false;
  std::span<const Vec2Int> Slots;
  std::string ToString(const ViewResult& timed) const;
};
std::string OverlayText(std::span<const Vec2Int> slots);  // how logs tell of such cells
// Arrows fly to these cells, one after the other.
struct ArrowVolleyResult {
  std::span<const Vec2Int> Slots;
  bool IsPreGame = false;  // else it is the super booster
};

// ---- choosing targets ----

// Whether every cell lets the action through. An armed booster does not.
bool IsValidToApply(const Match3GameBoard& board, const IAction& action);

// Up to `count` cells, drawn at random: those whose piece fits first, and others only where there are too few of them.
using PieceTest = std::function<bool(const Match3Chip&)>;
std::vector<Match3Slot*> RandomTargets(Match3GameBoard& board, int count, const PieceTest& fitsFirst,
                                       const PieceTest& fitsElse);

// Shoots at all of them; they are hit together when the last arrow has landed.
void ShootVolley(GameBoardResults& results, std::span<Match3Slot* const> targets, bool isPreGame = false);

std::vector<Vec2Int> PositionsOf(std::span<Match3Slot* const> slots);

}  // namespace lumora::puzzle
