#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "puzzle/core/matching/chip_matching.h"

// Class names as level documents write them.
namespace lumora::puzzle {

inline constexpr std::string_view PuzzleModule = "Zembla-Modules-PuzzleCore";

// "Features.SimpleStep, Zembla-Modules-PuzzleCore"
std::string TypedName(std::string_view fullName, std::string_view module = PuzzleModule);
// "Features.HasPieceOfColor`1[[M3C.GameplayFeatures.ChipMatching.Green, Zembla-Modules-PuzzleCore]]"
std::string GenericName(std::string_view fullName, const std::vector<std::string>& typedArguments);
// "System.Collections.Generic.List`1[[Features.M3CFeature, Zembla-Modules-PuzzleCore]], mscorlib"
std::string ListName(std::string_view typedItem);

std::string ColourName(ChipMatching colour);           // "M3C.GameplayFeatures.ChipMatching.Green"
ChipMatching ColourOfName(std::string_view fullName);  // None when it names no colour

// The parts of a written name; they point into its text.
struct WrittenName {
  std::string_view fullName;                // without type arguments
  std::vector<std::string_view> arguments;  // full names
  std::string_view module;                  // may be empty
};
WrittenName ParseTypeName(std::string_view text);

}  // namespace lumora::puzzle
