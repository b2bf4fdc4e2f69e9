#pragma once

#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

// A piece of one, two or four cells that is collected when any part of it lands in a receiver. A big one is several
// pieces of one solid body, of which the top left one has this component and shows the whole.
class DropPieceComponent : public ChipComponent, public LandsInReceiver, public StaysWhenShuffled {
 public:
  enum class DropPieceType { DropPiece_1x1, DropPiece_2x1, DropPiece_2x2 };

  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.DropPiece.DropPieceComponent");
    is.Handles<&DropPieceComponent::ProcessChipArrived>();
    is.Key<&DropPieceComponent::Type>("Type");
  }
  explicit DropPieceComponent(DropPieceType type = DropPieceType::DropPiece_1x1) : Type(type) {}

  DropPieceType Type;

 private:
  void ProcessChipArrived(GameBoardResults& results, const ChipArrived& event);
  void CollectDropPiece(GameBoardResults& results, Vec2Int receiver);
  std::vector<Match3Chip*> ConnectedChips() const;
  Fresh<bool> isCollected = false;
};

class DropPieceReceiverComponent : public SlotComponent, public ReceivesPieces {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.DropPiece.DropPieceReceiverComponent"); }
};

struct DropPieceCollectedViewResult {};  // unused in this game: the goal shows a ChipCollectedResult

struct DropPieceCollectedTarget : EventTarget<DropPieceCollectedTarget, DropPieceCollectedEvent, DropPieceComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const DropPieceCollectedEvent& event, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 0, event.ChipId);
  }
};

}  // namespace lumora::puzzle
