#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/score.h"

namespace lumora::puzzle {

// What the boosters of the star meter note down on the pieces they hit. Other special pieces read it: a net, for
// example, holds its piece against an arrow.

// Goes with the hit; its priority lets everybody else see it first.
template <class Self>
class SuperGlintHitFlag : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named(Self::kName);
    is.Priority(-2000);
    is.Handles<&SuperGlintHitFlag::ProcessChipDestroyAttempt>();
  }

 private:
  void ProcessChipDestroyAttempt(GameBoardResults&, const ChipDestroyAttempt&) { home->RemoveComponentInstance(*this); }
};
struct SuperGlintArrowFlagComponent : SuperGlintHitFlag<SuperGlintArrowFlagComponent>, StaysOutOfMerge {
  static constexpr std::string_view kName = "M3C.Components.Boosters.SuperGlintArrowFlagComponent";
};
struct SuperGlintVolleyFlagComponent : SuperGlintHitFlag<SuperGlintVolleyFlagComponent> {
  static constexpr std::string_view kName = "M3C.Components.Boosters.SuperGlintVolleyFlagComponent";
};

// The piece may be picked as the target of the bomb.
class CanBeAffectedBySuperGlintBombFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Components.Boosters.CanBeAffectedBySuperGlintBombFlagComponent");
  }
};

// The bomb destroys this piece. Its score counts, but without a view of its own.
class ChipWasDestroyedBySuperGlintBombFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Components.Boosters.ChipWasDestroyedBySuperGlintBombFlagComponent");
    is.Handles<&ChipWasDestroyedBySuperGlintBombFlagComponent::ProcessChipDestroyed>();
  }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<ScoreTotalCounterComponent>(locked); }

 private:
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent&) {
    const Match3Chip* chip = Chip();
    const auto* score = chip ? chip->GetComponent<ScoreComponent>() : nullptr;
    if (score && score->Score > 0) results.AddEvent<ScoreCalculatedEvent>(Slot(), 0, *score->Score);
  }
};

class ChipWasDestroyedByBombFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.Components.Boosters.ChipWasDestroyedByBombFlagComponent"); }
};

}  // namespace lumora::puzzle
