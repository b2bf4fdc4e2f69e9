// How logs tell of the view results of special pieces and boosters.
#include <fmt/format.h>

#include "puzzle/core/turn/generator_component.h"
#include "puzzle/features/bonuses/bonus_generators.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/features/obstacles/strength_obstacles.h"

namespace lumora::puzzle {

// The temporary only lends its wording. Since timed is passed on, the line still carries this
// result's own name and times, as in "Generate x 1: y 2 BonusGenerationResult (startTime: 5
// Duration: 20)".
std::string BonusGenerationResult::ToString(const ViewResult& timed) const {
  return GenerationResult{Chip, Coords, GeneratorCoords}.ToString(timed);
}

std::string OverlayText(std::span<const Vec2Int> slots) {
  std::string text = " overlayed slots: ";
  // The separator goes before each slot, the first included, so one slot gives " overlayed slots:
  // ; (x:1, y:2)" and none gives the bare heading.
  for (Vec2Int slot : slots) text += "; " + slot.ToString();
  return text;
}
std::string SlotsOverlayResult::ToString(const ViewResult&) const { return OverlayText(Slots); }
std::string EnchanceBySuperGlintStarResult::ToString(const ViewResult&) const { return OverlayText(Slots); }

std::string EnchantedLine::ToString(const ViewResult&) const {
  // To is the index into this array, so the names must keep the order of the enumerators of
  // Direction.
  constexpr std::string_view kDirections[] = {"Top", "Bottom", "Left", "Right"};
  return fmt::format("EnchancedLine: X {} Y {} direction {}", Slot.X, Slot.Y, kDirections[size_t(To)]);
}

// Tells only of the slot to enchant, the second of the two that the result is made with: {(1, 2),
// (3, 4)} gives "x 3 : y 4".
std::string EnchantedSlots::ToString(const ViewResult&) const {
  return fmt::format("x {} : y {}", ComponentContainerToEnchant.X, ComponentContainerToEnchant.Y);
}

namespace {
// The name comes from the timed wrapper, which lets three result types share one wording. The log
// test compares it letter for letter.
std::string StrengthText(const ViewResult& result, Vec2Int slot, int32_t strength) {
  return fmt::format("{} x {}: y {}  new strenght {}", result.Name(), slot.X, slot.Y, strength);
}
}  // namespace

std::string CrateStrengthDecreaseResult::ToString(const ViewResult& timed) const {
  return StrengthText(timed, Slot, Strength);
}
std::string GoldenOreStrengthDecreaseResult::ToString(const ViewResult& timed) const {
  return StrengthText(timed, Slot, Strength);
}
std::string ChestStrenghtDecreaseResult::ToString(const ViewResult& timed) const {
  return StrengthText(timed, Slot, Strength);
}

}  // namespace lumora::puzzle
