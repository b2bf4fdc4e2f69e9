/*
 * Raises the score of pieces destroyed beside a multiplier, unless a wall closes that side.
 * MultiplierComponent, on the piece, checks the report of a destroyed group or single coloured
 * piece and marks the pieces with a flag that has a counter. MultiplierCounterComponent, on the
 * slot, answers the same events by working that counter into the score and dropping the flag. The
 * marks must therefore be there before the slot's handler runs.
 */
#include "puzzle/features/multiplier.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

namespace {
bool CanBeMultiplied(const Match3Chip* chip) {
  return chip && chip->HasComponent<ScoreComponent>() && chip->HasComponent<CollectableFlagComponent>();
}
}  // namespace

bool MultiplierComponent::WallActive(Side side) const {
  switch (side) {
    case Side::Left:
      return LeftWallActive;
    case Side::Top:
      return TopWallActive;
    case Side::Right:
      return RightWallActive;
    case Side::Bottom:
      return BottomWallActive;
  }
  throw std::invalid_argument("Invalid side");
}

void MultiplierComponent::ProcessInitEvent(GameBoardResults&, const InitEvent&) {
  Slot()->GetOrAddComponent<MultiplierCounterComponent>();
  triggers.Spread(*this);
  triggersColorChip.Spread(*this);
}

// A group that touches several sides is reported by each of them; the first report decides.
void MultiplierComponent::ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event) {
  const Group& group = *event.InnerEvent->Group;
  // The group's ID is noted before the walls are looked at: if the first report comes through a
  // walled side, later ones from open sides change nothing.
  if (!triggers.IsValidTriggerEvent(event) || !(*processedMatches).insert(group.ID).second) return;
  Side side = triggers.ExtractSide(event);
  if (WallActive(side)) return;
  std::vector<Match3Chip*> pieces;
  for (const Match3Slot* slot : group.Slots)
    if (slot->Chip()) pieces.push_back(slot->Chip());  // else another bonus was faster than the light bulb
  // All or nothing: one piece that lacks a score or the collectable flag keeps the whole group as
  // it is. The empty case is tested apart because all_of is true for an empty list.
  if (pieces.empty() || !std::ranges::all_of(pieces, CanBeMultiplied)) return;
  for (Match3Chip* chip : pieces) {
    (*processedChips).insert(chip->ChipId);
    Multiply(results, *chip);
  }
  results.AddViewResult(MultiplierAnimationResult{Slot()->Pos, side});
}

void MultiplierComponent::ProcessColorChipDestroyed(GameBoardResults& results,
                                                    const ColorChipDestroyedTriggeredEvent& event) {
  if (!triggersColorChip.IsValidTriggerEvent(event)) return;
  Side side = triggersColorChip.ExtractSide(event);
  Match3Chip* chip = event.SenderComponent->Chip();
  if (WallActive(side) || !CanBeMultiplied(chip)) return;
  // erase returns 1 if the group handler already multiplied this piece. It also uses the note up,
  // so one note holds back one report.
  if ((*processedChips).erase(chip->ChipId) > 0) return;
  Multiply(results, *chip);
  results.AddViewResult(MultiplierAnimationResult{Slot()->Pos, side});
}

void MultiplierComponent::Multiply(GameBoardResults& results, Match3Chip& chip) {
  // Goes up by one with each call while the flag stays on the piece.
  ++*chip.GetOrAddComponent<MultiplierFlagComponent>().Counter;
  results.AddViewResult(ApplyMultiplierResult{chip.Slot()->Pos, chip.ChipId});
  if (auto* flight = chip.GetComponent<CollectableViewResultComponent>()) flight->IsMultiplied = true;
}

// ---- MultiplierCounterComponent ----

bool MultiplierCounterComponent::IsAimedHere(const GameBoardComponent* target) const {
  // Compares addresses, so the counter acts only for the multiplier that lies on its own slot.
  return Chip() && Chip()->GetComponent<MultiplierComponent>() == target;
}

void MultiplierCounterComponent::ProcessGroupDestroyed(GameBoardResults& results,
                                                       const GroupDestroyedTriggeredEvent& event) {
  if (!IsAimedHere(event.TargetComponent)) return;
  for (Match3Slot* slot : event.InnerEvent->Group->Slots) Apply(results, *slot);
}

void MultiplierCounterComponent::ProcessColorChipDestroyed(GameBoardResults& results,
                                                           const ColorChipDestroyedTriggeredEvent& event) {
  if (IsAimedHere(event.TargetComponent)) Apply(results, *event.SenderComponent->Slot());
}

void MultiplierCounterComponent::Apply(GameBoardResults& results, Match3Slot& slot) {
  Match3Chip* chip = slot.Chip();
  auto* score = chip ? chip->GetComponent<ScoreComponent>() : nullptr;
  auto* flag = chip ? chip->GetComponent<MultiplierFlagComponent>() : nullptr;
  // A piece that the multiplier turned down has no flag, and its score stays as it is.
  if (!score || !flag) return;
  score->Score = GetFinalScore(score->Score, flag->Counter);
  // Removed once used, so a repeated event can't multiply the score again unless the piece is
  // marked anew.
  chip->RemoveComponentInstance(*flag);
  results.AddEvent<MultiplierCompleteEvent>(&slot, multiplyAnimationDuration);
}

void DefineMultiplier(PieceDefinitions& pieces) {
  pieces.Components<MultiplierComponent, MultiplierCounterComponent, MultiplierFlagComponent>();
  for (int set = 0; set < 0b1111; ++set) {  // all but four walls: left, top, right, bottom
    // Set 5 gives 0101: walls at the top and bottom, left and right open.
    const std::string walls = fmt::format("{:04b}", set);
    pieces.Feature("Multiplayer_" + walls)
        .With(Make<MultiplierComponent>(walls[0] == '1', walls[1] == '1', walls[2] == '1', walls[3] == '1'))
        .With<ImmovableChipComponent, TransparentBodyComponent>();
  }
}

}  // namespace lumora::puzzle
