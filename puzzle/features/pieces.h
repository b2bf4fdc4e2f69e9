#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

// What special pieces ask about other pieces, and do to them.

inline constexpr ChipMatching kPlainColours[] = {ChipMatching::Blue,   ChipMatching::Green, ChipMatching::Orange,
                                                 ChipMatching::Purple, ChipMatching::Red,   ChipMatching::White,
                                                 ChipMatching::Yellow};

ChipMatching ColourAt(const Match3Slot* slot);  // None without a colour

// Whether the level collects pieces of this colour.
bool IsColourCollected(const Match3Level& level, ChipMatching colour);
// Gives a piece all that a collected colour needs, as far as it is missing, or takes it away.
void MakeCollectable(Match3Chip& chip);
void MakeUncollectable(Match3Chip& chip);

// Destroys a piece that was locked until now: a stone that is collected, a jar that is full.
void DestroyLockedPiece(GameBoardResults& results, Match3Chip& chip);

// What the features of many pieces share.
ComponentList Destruction();   // goes when hit, and is seen to go
ComponentList FallingPiece();  // the same, and falls
ComponentList LockedPiece();   // stays in its cell until DestroyLockedPiece

}  // namespace lumora::puzzle
