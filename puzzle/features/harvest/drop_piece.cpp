#include "puzzle/features/harvest/drop_piece.h"

#include <fmt/format.h>

#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

std::vector<Match3Chip*> DropPieceComponent::ConnectedChips() const {
  const auto* part = Chip()->GetComponent<PartOfSolidBodyComponent>();
  return part && part->SolidBody() ? part->SolidBody()->Chips() : std::vector{Chip()};
}

void DropPieceComponent::ProcessChipArrived(GameBoardResults& results, const ChipArrived&) {
  if (isCollected) return;
  for (const Match3Chip* chip : ConnectedChips()) {
    const Match3Slot* slot = chip->Slot();
    if (slot && slot->HasComponent<DropPieceReceiverComponent>()) return CollectDropPiece(results, slot->Pos);
  }
}

void DropPieceComponent::CollectDropPiece(GameBoardResults& results, Vec2Int receiver) {
  for (const Match3Chip* chip : ConnectedChips()) {
    // The other parts land in the same moment and must not count again.
    if (auto* part = chip->GetComponent<DropPieceComponent>()) part->isCollected = true;
    if (chip->Slot()) results.AddEvent<ChipDestroyedEvent>(chip->Slot(), 0);
  }
  Vec2Int start = Type == DropPieceType::DropPiece_2x2 ? receiver + Vec2Int::Up : receiver;
  results.AddViewResult(CloneDropPiecesToTargetAreaViewResult{Slot()->Pos, start, Chip()->ChipId});
  results.AddEvent<DropPieceCollectedEvent>(Slot(), 0, Chip()->ChipId);
}

void DefineDropPiece(PieceDefinitions& pieces) {
  pieces.Components<DropPieceComponent, DropPieceReceiverComponent>();
  using enum DropPieceComponent::DropPieceType;
  for (const auto& [type, size] :
       {std::pair(DropPiece_1x1, Vec2Int{1, 1}), {DropPiece_2x1, {2, 1}}, {DropPiece_2x2, {2, 2}}}) {
    FeatureDefinition& piece = pieces.Feature(fmt::format("DropPiece_{}x{}", size.X, size.Y));
    piece.With<DestructChipFinalizerComponent>()
        .With(Make<DropPieceComponent>(type))
        .With<DestructViewResultsComponent>();
    piece.Size = size;
    piece.Rest = "DropPiecePart";
    piece.Companion = "MovableChip";
  }
  pieces.Feature("DropPiecePart").With<DestructChipFinalizerComponent, DestructViewResultsComponent>();
  pieces.Feature("DropPieceReceiver").With<DropPieceReceiverComponent>();
  pieces.Goal<DropPieceCollectedTarget>().Needs<DropPieceComponent>().Needs<DropPieceReceiverComponent>();
}

}  // namespace lumora::puzzle
