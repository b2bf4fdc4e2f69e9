#pragma once

namespace lumora {

class Container;

// The puzzle's parts of the configuration.
inline constexpr const char* LevelsNode = "gameplay.levels.zudader";
inline constexpr const char* BoostersNode = "gameplay.boosters";
inline constexpr const char* OutOfMovesNode = "gameplay.out_of_moves";

// Each refuses what players could not use. They throw a text that names the place.
void CheckLevels(Container&);
void CheckBoosters(Container&);
void CheckOutOfMoves(Container&);

}  // namespace lumora
