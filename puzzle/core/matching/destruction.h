#pragma once

#include <span>
#include <string>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// How pieces leave the board. Taps, bonuses and boosters only queue a ChipDestroyAttempt; the piece's own components
// make a ChipDestroyedEvent of it, which scores, shows and sets off whatever belongs to the piece, and last of all
// empties the cell with a ChipCompletelyDestroyed. All of this happens in one moment.

// A piece disappears. Components: all it was made of, so that the view can choose the effect.
struct DestroyChipResult {
  Vec2Int Slot;
  std::span<Component* const> Components;
  std::string ToString(const ViewResult& timed) const;
};

// Destroys its piece at the first attempt.
class DestructImmediatelyChipComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipDestruction.DestructImmediatelyChipComponent");
    is.Handles<&DestructImmediatelyChipComponent::ProcessChipDestroyAttemptEvent>();
    is.WrittenKey<&DestructImmediatelyChipComponent::IsDestructed>("IsDestructed");
  }
  Fresh<bool> IsDestructed = false;

 private:
  void ProcessChipDestroyAttemptEvent(GameBoardResults& results, const ChipDestroyAttempt&) {
    if (IsDestructed) return;
    results.AddEvent<ChipDestroyedEvent>(Slot(), 0);
    IsDestructed = true;
  }
};

// Tells destructible pieces by its presence, and whether one was hit or matched.
class DestructibleChipComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipDestruction.DestructibleChipComponent");
    is.Handles<&DestructibleChipComponent::ProcessChipDestroyEvent>();
    is.Handles<&DestructibleChipComponent::ProcessChipMatchedEvent>();
    is.WrittenKey<&DestructibleChipComponent::IsMarkedForDestroyed>("IsMarkedForDestroyed");
  }
  Fresh<bool> IsMarkedForDestroyed = false;

 private:
  void ProcessChipDestroyEvent(GameBoardResults&, const ChipDestroyAttempt&) { IsMarkedForDestroyed = true; }
  void ProcessChipMatchedEvent(GameBoardResults&, const ChipMatched&) { IsMarkedForDestroyed = true; }
};

// Shows the destruction of its piece.
class DestructViewResultsComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipDestruction.DestructViewResultsComponent");
    is.Priority(1);
    is.SubPriority(1);
    is.Handles<&DestructViewResultsComponent::ProcessEvent>();
  }

 private:
  void ProcessEvent(GameBoardResults& results, const ChipDestroyedEvent&);
  Fresh<bool> isActivated = false;
};

// Empties the cell once everybody else has seen the destruction.
class DestructChipFinalizerComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipDestruction.DestructChipFinalizerComponent");
    is.Priority(-1);
    is.Handles<&DestructChipFinalizerComponent::ProcessChipDestroyEvent>();
  }

 private:
  void ProcessChipDestroyEvent(GameBoardResults& results, const ChipDestroyedEvent&) {
    Match3Slot* slot = Slot();
    if (!slot) return;
    results.AddEvent<ChipCompletelyDestroyed>(slot, 0);
    slot->SetChip(nullptr);
  }
};

// Nothing destroys its piece as long as this is there.
class DestructibleChipComponentLocker : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipDestruction.DestructibleChipComponentLocker");
  }
  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Lock<DestructibleChipComponent, DestructImmediatelyChipComponent>(locked);
  }
};

class DestructViewResultsLockerComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipDestruction.DestructViewResultsLockerComponent");
  }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<DestructViewResultsComponent>(locked); }
};

}  // namespace lumora::puzzle
