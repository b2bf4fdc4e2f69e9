#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace lumora::puzzle {

// What a piece matches: its colour, or the kind it shares with others. Pieces of one value form groups.
enum class ChipMatching : uint8_t {
  None,
  Blue,
  Green,
  Orange,
  Purple,
  Red,
  White,
  Yellow,
  Fruit,
  Barrel,
  Bonus,   // every bonus piece
  Random,  // stands for a colour that is drawn when the board is built
};

inline constexpr std::string_view kChipMatchingNames[] = {"",      "Blue",   "Green", "Orange", "Purple", "Red",
                                                          "White", "Yellow", "Fruit", "Barrel", "Bonus",  "Random"};

constexpr std::string_view ToString(ChipMatching matching) { return kChipMatchingNames[size_t(matching)]; }

}  // namespace lumora::puzzle
