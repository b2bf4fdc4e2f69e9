#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

struct GrowSproutViewResult {
  bool IsChipEnchanted;
  Vec2Int SlotIndex;
  const Match3Chip* SproutChip;
};

// A green piece that is matched or destroyed on this cell grows into a sprout, which is what it counts as.
class BeanPlotComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.BeanPlot.BeanPlotComponent");
    is.Priority(10);
    is.Handles<&BeanPlotComponent::ProcessChipDestroyed>();
    is.Handles<&BeanPlotComponent::ProcessChipMatched>();
  }
  // A sprout neither shows its destruction nor scores like other pieces.
  bool GetLockedComponents(ComponentTypes& locked) const override;
  static bool HasGreenChipInside(const Match3Slot& slot);

 private:
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent& event);
  void ProcessChipMatched(GameBoardResults& results, const ChipMatched& event);
  void Process(GameBoardResults& results);
};

// Swap-and-match levels: makes matched green pieces count, before the plot sees them.
class BeanPlotInstaller : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.BeanPlot.BeanPlotInstaller");
    is.Priority(10000);
    is.Handles<&BeanPlotInstaller::ProcessChipMatched>();
  }

 private:
  void ProcessChipMatched(GameBoardResults& results, const ChipMatched& event);
};

class SproutComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.BeanPlot.SproutComponent");
    is.Priority(900);
    is.Key<&SproutComponent::IsEnchanted>("IsEnchanted");
    is.Key<&SproutComponent::Score>("Score");
  }
  explicit SproutComponent(bool isEnchanted = false, int32_t score = 0) : IsEnchanted(isEnchanted), Score(score) {}

  bool IsEnchanted;
  int32_t Score;
};

// Unused in this game: the goal shows an ordinary ChipCollectedResult.
struct SproutCollectedResult {
  Vec2Int SlotIndex;
  const QuestTargetBase* Target;
};

struct SproutCollectedTarget : EventTarget<SproutCollectedTarget, GrowSproutEvent, SproutComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const GrowSproutEvent& event, Match3Slot& slot) {
    if (!IsCollectable(event.DestroyedChip)) return;
    Add(results, event.Score, event.slot->Pos, 1200);
    ShowScore(results, event.Score, slot.Pos, 1000);
  }
};

}  // namespace lumora::puzzle
