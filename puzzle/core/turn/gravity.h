#pragma once

#include <span>
#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// Pieces fall straight down their columns until they rest on something. First they settle in the model only: from the
// lowest emptied cell a notification climbs the column and each movable piece goes at once to where it will rest. Then
// each piece that ended elsewhere makes one move for the view.

constexpr int kRowsPerSecond = 18;

// ---- events ----

struct SendGravityNotificationAbove : GameBoardBaseEvent {};  // start climbing from this cell
struct TryApplyGravity : GameBoardBaseEvent {};               // let the piece in this cell fall
struct ChipGone : GameBoardBaseEvent {};
struct ChipArrived : GameBoardBaseEvent {};
struct SetChipEvent : GameBoardBaseEvent {  // put this piece here
  Match3Chip* Chip;
};

// ---- what the view sees ----

struct MoveResult {
  Vec2Int FromSlot, ToSlot;
  std::string ToString(const ViewResult& timed) const;
};
// The lowest emptied cell of a column has been filled again.
struct FallResult {
  int32_t Delay;
  Vec2Int Slot;
  std::string ToString(const ViewResult& timed) const;
};

// ---- marks that other components carry as a second base ----

struct LandsInReceiver {};  // a piece that also stops where its cell is a receiver
struct ReceivesPieces {};   // such a cell

// ---- components of pieces ----

// Other pieces fall through this one.
class TransparentBodyComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("TransparentBodyComponent"); }
};

// Remembers where the view last showed its piece.
class MovesAccumulator : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.MovesAccumulator");
    is.Priority(10000);
    is.Handles<&MovesAccumulator::ProcessInitEvent>();
    is.Handles<&MovesAccumulator::ProcessChipShuffled>();
  }
  void AccumulateMove(Vec2Int position);
  // Shows the way from the last shown cell to the present one; false when there is none.
  bool MoveChip(GameBoardResults& results);

 private:
  void ProcessInitEvent(GameBoardResults&, const InitEvent&) { StartHere(); }
  void ProcessChipShuffled(GameBoardResults&, const ChipShuffled&) { StartHere(); }
  void StartHere();

  Fresh<Vec2Int> lastPos;
  Fresh<Vec2Int> newPos;
};

// Lets its piece fall, together with the others of its solid body. The piece needs a MovesAccumulator as well.
class GravityApplierZudaDer : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityApplierZudaDer");
    is.Priority(1000);
    is.Handles<&GravityApplierZudaDer::ProcessTryApplyGravityEvent>();
  }
  static void MoveChip(Match3Chip& chip, Match3Slot& target);

 private:
  void ProcessTryApplyGravityEvent(GameBoardResults& results, const TryApplyGravity& event);
  void FallAsBody(GameBoardResults& results, std::vector<Match3Chip*> body);
  Vec2Int FindNextEmptyToFall(Vec2Int from, std::span<Match3Chip* const> body) const;
};

class GravityApplierLocker : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Gravity.GravityApplierLocker"); }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<GravityApplierZudaDer>(locked); }
};

// ---- components of cells ----

// Passes the news that there is room below on to the next movable piece above.
class GravityNotifierZudaDer : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityNotifierZudaDer");
    is.Priority(-10);
    is.Handles<&GravityNotifierZudaDer::ProcessSendGravityEvent>();
  }

 private:
  void ProcessSendGravityEvent(GameBoardResults& results, const SendGravityNotificationAbove& event);
};

// Remembers that a destruction emptied its cell.
class GravityTestFlagComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityTestFlagComponent");
    is.Priority(1000);
    is.Handles<&GravityTestFlagComponent::ProcessChipCompletelyDestroyed>();
    is.Key<&GravityTestFlagComponent::shouldTestGravity>("ShouldTestGravity");
  }
  bool ShouldTestGravity() const { return shouldTestGravity; }
  void SetShouldTestGravity(bool should) {
    shouldTestGravity = should;
    GameBoard()->GravityTests.Set(Slot()->Index(), should);
  }

 private:
  void ProcessChipCompletelyDestroyed(GameBoardResults&, const ChipCompletelyDestroyed&) { SetShouldTestGravity(true); }
  Fresh<bool> shouldTestGravity = false;
};

// Notices when the lowest emptied cell of its column has been filled again.
class GravityHitDetectorComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.GravityHitDetectorComponent");
    is.Handles<&GravityHitDetectorComponent::ProcessChipDestroyedEvent>();
    is.Handles<&GravityHitDetectorComponent::ProcessChipArrived>();
  }
  int SubPriority() const override { return Slot()->Pos.Y; }

 private:
  void ProcessChipDestroyedEvent(GameBoardResults&, const ChipDestroyedEvent&) { isDestroyed = true; }
  void ProcessChipArrived(GameBoardResults& results, const ChipArrived& event);
  Fresh<bool> isDestroyed = false;
};

class ChipSetter : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Gravity.ChipSetter");
    is.Priority(1000);
    is.Handles<&ChipSetter::ProcessSetChipEvent>();
  }

 private:
  void ProcessSetChipEvent(GameBoardResults&, const SetChipEvent& event) { Slot()->SetChip(event.Chip); }
};

}  // namespace lumora::puzzle
