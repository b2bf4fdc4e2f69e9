#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

struct Unblock : GameBoardBaseEvent {};  // what lay over the cell is gone; unused in this game

// ---- what the view sees ----

struct AddBubbleViewResult {
  Vec2Int SlotPos;
};
struct RemoveBubbleViewResult {
  Vec2Int SlotPos;
  int32_t ChipId;
};
// A bubble generator throws a new bubble.
struct GenerateBubbleViewResult {
  Vec2Int BubbleGeneratorPosition;
  Vec2Int NewBubblePosition;
};

struct BubbleRemoved : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t ChipId = 0;  // the piece that popped it
};

// Something that lies over a cell: pieces fall through below it. It acts once, when a coloured piece is destroyed
// there, and is gone.
class OvercellPropertySlotComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Priority(100);
    is.Handles<&OvercellPropertySlotComponent::ProcessChipDestroyed>();
  }

 protected:
  virtual void AddViewResults(GameBoardResults& results, const Match3Chip& destroyed) = 0;
  virtual void AddEvents(GameBoardResults& results, const Match3Chip& destroyed) = 0;

 private:
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent&) {
    const Match3Chip* chip = Slot()->Chip();
    const auto* colour = chip ? chip->GetComponent<ColorPieceMatchingComponent>() : nullptr;
    if (!colour || colour->MatchingType == ChipMatching::Bonus) return;
    AddViewResults(results, *chip);
    AddEvents(results, *chip);
    Slot()->RemoveComponentInstance(*this);
  }
};

class BubbleComponent : public OvercellPropertySlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.BubblePool.BubbleComponent");
    OvercellPropertySlotComponent::Describe(is);
  }

 protected:
  void AddViewResults(GameBoardResults& results, const Match3Chip& destroyed) override {
    results.AddViewResult(RemoveBubbleViewResult{Slot()->Pos, destroyed.ChipId});
  }
  void AddEvents(GameBoardResults& results, const Match3Chip& destroyed) override {
    results.AddEvent<BubbleRemoved>(Slot(), 0, destroyed.ChipId);
  }
};

struct BubbleCollectedTarget : EventTarget<BubbleCollectedTarget, BubbleRemoved> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const BubbleRemoved& event, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 0, event.ChipId);
  }
};

}  // namespace lumora::puzzle
