#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// A net over a cell holds the piece in it: it cannot fall until the first hit tears the net, be it that its own group
// is tapped. In swap-and-match levels a match does the same. The NetComponent brings the others along when the cell
// starts.

struct RemoveNetEvent : GameBoardBaseEvent {
  bool RemoveWithChip;  // the hit that tears the net reaches the piece too
};
struct NetAnimationResult {
  Vec2Int Slot;
};

class NetComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Net.NetComponent");
    is.Priority(960);
    is.Handles<&NetComponent::ProcessRemoveNet>();
    is.Handles<&NetComponent::ProcessInit>();
  }
  bool GetLockedComponents(ComponentTypes& locked) const override;

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessRemoveNet(GameBoardResults& results, const RemoveNetEvent& event);
  Fresh<bool> lockDestructibleComponent = true;
};

// Tears the net at the first hit.
class NetTriggerComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Net.NetTriggerComponent");
    is.Priority(950);
    is.Handles<&NetTriggerComponent::ProcessChipMatched>();
    is.Handles<&NetTriggerComponent::ProcessChipDestroyAttempt>();
  }

 private:
  void ProcessChipMatched(GameBoardResults& results, const ChipMatched&) { Tear(results, true); }
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt& event);
  void Tear(GameBoardResults& results, bool removeWithChip);
};

// Takes the torn net away once everybody else has seen it.
class NetDestructHandlerComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Net.NetDestructHandlerComponent");
    is.Priority(-1);
    is.Handles<&NetDestructHandlerComponent::ProcessRemoveNet>();
  }

 private:
  void ProcessRemoveNet(GameBoardResults& results, const RemoveNetEvent& event);
};

}  // namespace lumora::puzzle
