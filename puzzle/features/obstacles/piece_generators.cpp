#include "puzzle/features/obstacles/piece_generators.h"

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/features/bubble.h"
#include "puzzle/features/features.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void BaseGenerator::ProcessGroupDestroyed(GameBoardResults&, const GroupDestroyedTriggeredEvent& event) {
  bool isNew = innerEventGroup->Change(event.InnerEvent->Group);
  if (isNew && triggers.IsValidTriggerEvent(event)) PrepareForGeneration();
}

void BaseGenerator::StartGeneration(GameBoardResults& results) {
  for (int i = 0; i < affectionCount; ++i) Generate(results);
  affectionCount = 0;
}

Match3Slot* BaseGenerator::GetRandomValidSlot() const {
  auto slots = GameBoard()->AllSlots();
  for (int attempt = 0; attempt < 100; ++attempt) {
    Match3Slot* slot = RandomElement(slots, Random());
    if (IsValid(*slot)) return slot;
  }
  return nullptr;
}

bool BubbleGeneratorComponent::IsValid(const Match3Slot& slot) const {
  return !slot.HasComponent<BubbleComponent>() && !OnPiece<BaseGenerator>(&slot);
}

void BubbleGeneratorComponent::Generate(GameBoardResults& results) {
  Match3Slot* slot = GetRandomValidSlot();
  if (!slot) return GameBoard()->Loger.LogWarning("Didn't find place for new bubble!");
  slot->AddComponent<BubbleComponent>();
  results.AddViewResult(GenerateBubbleViewResult{Slot()->Pos, slot->Pos});
}

bool TicketGeneratorComponent::IsValid(const Match3Slot& slot) const {
  return OnPiece<ColorPieceMatchingComponent>(&slot) && !OnPiece<BonusActivatorComponent>(&slot);
}

void TicketGeneratorComponent::Generate(GameBoardResults& results) {
  Match3Slot* slot = GetRandomValidSlot();
  if (!slot) return GameBoard()->Loger.LogWarning("Didn't find place for new ticket!");
  Match3Chip& chip = *slot->Chip();
  chip.RemoveAllComponents();
  chip.AddComponent<MobileBlockerComponent>();
  chip.AddComponent<MovesAccumulator>();
  chip.AddComponent<GravityApplierZudaDer>();
  chip.AddComponent<DestructChipFinalizerComponent>();
  chip.AddComponent<DestructImmediatelyChipComponent>();
  results.AddEvent<InitEvent>(slot, 0);
  results.AddViewResult(GenerateTicketViewResult{slot->Pos, Slot()->Pos, &chip});
}

void DefinePieceGenerators(PieceDefinitions& pieces) {
  pieces.Components<BubbleGeneratorComponent, TicketGeneratorComponent>();
  pieces.Feature("BubbleGenerator").With<BubbleGeneratorComponent, ImmovableChipComponent>().Makes("Bubble");
  pieces.Feature("TicketGenerator").With<TicketGeneratorComponent, ImmovableChipComponent>().Makes("MobileBlocker");
}

}  // namespace lumora::puzzle
