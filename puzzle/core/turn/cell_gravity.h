#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

// A second kind of gravity, for cells that carry these components: pieces move one cell at a time, straight down, or
// diagonally where the way down is blocked. An empty cell asks the cells above it, and they answer; no manager takes
// part.

// ---- events ----

struct TestGravity : GameBoardBaseEvent {};       // this empty cell looks for a piece above
struct ReadyToReceiveChip : GameBoardBaseEvent {  // these cells may send their piece to the receiver
  Match3Slot* Receiver;
};
struct ProcessGravityEvent : GameBoardBaseEvent {};  // this cell's piece decides where to go
struct FallFinishedEvent : GameBoardBaseEvent {};    // this cell's piece goes no further

// ---- components of cells ----

class GravityChipSetterComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityChipSetterComponent");
    is.Priority(1000);
    is.Handles<&GravityChipSetterComponent::ProcessSetChipEvent>();
  }

 private:
  void ProcessSetChipEvent(GameBoardResults& results, const SetChipEvent& event);
};

// Asks the cells above for a piece.
class GravityAttractorComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityAttractorComponent");
    is.Priority(800);
    is.Handles<&GravityAttractorComponent::ProcessInit>();
    is.Handles<&GravityAttractorComponent::ProcessChipGone>();
    is.Handles<&GravityAttractorComponent::ProcessTestGravity>();
  }

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent&) { Process(results); }
  void ProcessChipGone(GameBoardResults& results, const ChipGone&) { Process(results); }
  void ProcessTestGravity(GameBoardResults& results, const TestGravity&) { Process(results); }
  void Process(GameBoardResults& results);
};

// Remembers who asked for this cell's piece.
class GravityDistributorComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityDistributorComponent");
    is.Priority(700);
    is.Handles<&GravityDistributorComponent::ProcessReadyToReceiveChip>();
  }
  Fresh<Match3Slot*> Left = nullptr;
  Fresh<Match3Slot*> Right = nullptr;
  Fresh<Match3Slot*> Straight = nullptr;

 private:
  void ProcessReadyToReceiveChip(GameBoardResults& results, const ReadyToReceiveChip& event);
};

// Sends the piece one cell on.
class GravityProcessorComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityProcessorComponent");
    is.Priority(600);
    is.Handles<&GravityProcessorComponent::ProcessGravity>();
    is.Handles<&GravityProcessorComponent::ProcessChipArrived>();
  }
  Fresh<bool> IsChipComingInThisSlot = false;
  // The right half of the board goes first, each half from its edge inwards, and lower cells before higher ones.
  int SubPriority() const override;

 private:
  void ProcessGravity(GameBoardResults& results, const puzzle::ProcessGravityEvent& event);
  void ProcessChipArrived(GameBoardResults& results, const ChipArrived& event);
  bool CanFallStraight() const;
  bool CanReceiveDiagonally(const Match3Slot& target) const;
  bool IsSupported() const;
  void MoveTo(GameBoardResults& results, Match3Slot& target, int duration);
};

// Shows a piece landing.
class GravityFallFinishedHandlerComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityFallFinishedHandlerComponent");
    is.Handles<&GravityFallFinishedHandlerComponent::ProcessFallFinished>();
    is.Handles<&GravityFallFinishedHandlerComponent::ProcessChipDestroyed>();
  }
  int SubPriority() const override { return Slot()->Pos.Y; }

 private:
  void ProcessFallFinished(GameBoardResults& results, const FallFinishedEvent& event);
  void ProcessChipDestroyed(GameBoardResults&, const ChipDestroyedEvent&) { wasDestroyed = true; }
  Fresh<bool> wasDestroyed = false;
};

// Keeps the empty cells below for the piece in this cell.
class GravityShadowComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Gravity.GravityShadowComponent"); }
};

class GravityShadowCanceller : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Gravity.GravityShadowCanceller"); }
};

}  // namespace lumora::puzzle
