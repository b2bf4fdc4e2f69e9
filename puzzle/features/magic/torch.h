/*
 * Holds the torch piece and the goal that counts lit torches. ProcessInit spreads the triggers; a
 * hit, or a match or double enchantment that the triggers accept, leads to LightTorch, which sets
 * the flag, adds the event for the goal and takes the triggers back. From then on the torch
 * changes no more.
 */
#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

struct LightTorchResult {
  Vec2Int SlotPos;
};

struct TorchActivatedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};

// Is lit by the first hit, or in swap-and-match levels by a match beside it, and stays.
class TorchComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Torch.TorchComponent");
    is.Priority(900);
    is.Handles<&TorchComponent::ProcessChipDestroyAttempt>();
    is.Handles<&TorchComponent::ProcessInit>();
    is.Handles<&TorchComponent::ProcessDoubleEnchanted>();
    is.Handles<&TorchComponent::ProcessSuccessMatch>();
    is.WrittenKey<&TorchComponent::IsActivated>("IsActivated");
  }
  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Lock<DestructibleChipComponent, DestructImmediatelyChipComponent>(locked);
  }

  Fresh<bool> IsActivated = false;

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { LightTorch(results); }
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event) {
    // No colour is compared here, and a direct hit does without even this check.
    if (triggers.IsValidTriggerEvent(event)) LightTorch(results);
  }
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
    if (triggers.IsValidTriggerEvent(event)) LightTorch(results);
  }
  void LightTorch(GameBoardResults& results) {
    // Makes the event go out once per torch, so later hits can't raise the goal again.
    if (IsActivated) return;
    IsActivated = true;
    results.AddEvent<TorchActivatedEvent>(Slot(), 0);
    results.AddViewResult(LightTorchResult{Slot()->Pos});
    triggers.Clear();
    // Without this component the lit piece stays on the board through later hits.
    Chip()->RemoveComponent<DestructibleChipComponent>();
  }

  MatchDoubleEnchantedSpreader triggers;
};

struct TorchCollectedTarget : EventTarget<TorchCollectedTarget, TorchActivatedEvent, TorchComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const TorchActivatedEvent&, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 750);
  }
};

}  // namespace lumora::puzzle
