#include "puzzle/pieces/obstacles/drop_piece.h"

#include <algorithm>

#include "framework/views/sounds.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void DropPieceView::Describe(Fields& fields) {
  fields("type", type);
  fields("sprites", sprites);
  fields("spriteRenderer", spriteRenderer);
}

std::string DropPieceView::PoolKey() const { return std::string(EnumNames<DropPieceType>[static_cast<size_t>(type)]); }

void DropPieceView::SetSpriteIndex(int index) {
  spriteIndex = index;
  if (spriteRenderer && !sprites.empty()) spriteRenderer->sprite = sprites[static_cast<size_t>(index) % sprites.size()];
}

void PlayFlyDropPieceToTarget::Play(const puzzle::CloneDropPiecesToTargetAreaViewResult& piece, const Cue& cue) {
  const HeldPiece chip = cue.HitPiece(piece.DestroyChipPosition);
  IScoreItem* goal = OpenGoalOf(chip.Get(), cue.view);
  if (!goal) return;
  Object& copy = CopyOf(*chip.Get(), *container, cue.view);
  // It is the middle of a big one that aims at the goal.
  const auto* sprite = copy.InChildren<SpriteRenderer>(Include::Inactive);
  const Vec3 middle = sprite ? sprite->Owner().Position() - copy.Position() : Vec3();
  Object& picture = copy.Get<ChipViewContainer>()->Container();
  picture.SetPosition(picture.Position() - middle);
  copy.SetPosition(cue.view.SlotPositionToWorldPosition(piece.StartMovePosition) + middle);
  cue.Insert(FlightToGoal(copy, *goal, piece.ChipId));
  cue.Insert([sound = Ref(copy.InChildren<ShotSound>(Include::Inactive))] {
    if (sound) sound->PlaySound("DropPiece_Collect");
  });
}

namespace {

struct DropPieceBuilder : ViewBuilderGeneric<puzzle::DropPieceComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::DropPieceComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    auto* view = GetFromPool<DropPieceView>(EnumNames<DropPieceView::DropPieceType>[static_cast<size_t>(piece.Type)]);
    if (!view) return;
    view->SetSpriteIndex(RarestSprite(view->TotalSprites()));
    PlaceOnContainer(*view, chip);
  }
  // The one that the board shows least; of several the first.
  int RarestSprite(int total) const {
    std::vector<int> counts(static_cast<size_t>(std::max(total, 1)));
    const Vec2Int size = view->FieldSize();
    for (int x = 0; x < size.X; ++x)
      for (int y = 0; y < size.Y; ++y) {
        const Match3SlotView* slot = view->GetSlotViewByCoord(x, y);
        const auto* other = slot && slot->Chip ? slot->Chip->ViewCache.GetView<DropPieceView>() : nullptr;
        if (other) ++counts[static_cast<size_t>(other->SpriteIndex()) % counts.size()];
      }
    return static_cast<int>(std::ranges::min_element(counts) - counts.begin());
  }
};

}  // namespace

void AddDropPiece(Piece& piece) {
  piece.Views<DropPieceView, DropPieceReceiverView>();
  piece.Templates("Game/DropPieces", {"DropPiece_1x1", "DropPiece_2x1", "DropPiece_2x2", "DropPieceReceiverView"});
  piece.Builder<DropPieceBuilder>();
  piece.Builder<PlainSlotBuilder<puzzle::DropPieceReceiverComponent, DropPieceReceiverView>>();
  piece.Goal<puzzle::DropPieceCollectedTarget>("DropPiece");
  piece.Animations<PlayFlyDropPieceToTarget>();
}

}  // namespace lumora
