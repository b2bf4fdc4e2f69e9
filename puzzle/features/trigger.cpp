#include "puzzle/features/trigger.h"

#include "puzzle/core/board/colour.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void ColorChipDestroyedTrigger::ForwardColoured(GameBoardResults& results, const ChipDestroyedEvent& event) {
  const Match3Chip* chip = Chip();
  if (!chip || !chip->HasComponent<ColorPieceMatchingComponent>()) return;
  Forward<ColorChipDestroyedTriggeredEvent>(results, event);
}

TriggerSpreader::~TriggerSpreader() {
  if (target) *target = nullptr;
}

void TriggerSpreader::Spread(GameBoardComponent& owner) {
  Clear();
  if (!target) target = std::make_shared<GameBoardComponent*>(&owner);
  for (const auto& place : spreadSet.Places) {
    Match3Slot* slot = (*owner.GameBoard())[Position(owner) + place.Delta];
    if (!slot) continue;
    slot->AddComponent(create(target));
    slots.push_back(slot);
  }
}

void TriggerSpreader::Clear() {
  for (Match3Slot* slot : slots) {
    if (TriggerComponent* trigger = TriggerOn(*slot)) slot->RemoveComponentInstance(*trigger);
  }
  slots.clear();
}

TriggerComponent* TriggerSpreader::TriggerOn(const Match3Slot& slot) const {
  for (Component* component : slot.Components()) {
    auto* trigger = dynamic_cast<TriggerComponent*>(component);
    if (trigger && trigger->target == target) return trigger;
  }
  return nullptr;
}

TriggerComponent* TriggerSpreader::GetBySide(Side side) const {
  for (const Match3Slot* slot : slots) {
    if (SideByDelta(slot->Pos - Position(**target)) == side) return TriggerOn(*slot);
  }
  return nullptr;
}

Side TriggerSpreader::SideByDelta(Vec2Int delta) const {
  for (const auto& place : spreadSet.Places) {
    if (place.Delta == delta) return place.At;
  }
  if (target && *target) (*target)->GameBoard()->Loger.LogError("side is unknown delta is " + delta.ToString());
  return Side::Top;
}

void DefineTriggers(PieceDefinitions& pieces) {
  pieces.Components<ColorChipDestroyedTrigger, DestroyAttemptTriggerComponent, GroupDestroyedTriggerComponent,
                    MatchAndDestroyedTriggerComponent, MatchDoubleEnchantedTriggerComponent>();
}

}  // namespace lumora::puzzle
