#include "puzzle/pieces/obstacles/chest.h"

#include "base/zembla_logger.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

std::string ChestObstacleTier::Key(Tier tier) {
  return "Obstacle" + std::string(EnumNames<Tier>[static_cast<size_t>(tier)]);
}

void ChestObstacleTier::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("tier", currnetTier);
}

void ChestObstacleTier::RaiseSorting(int order) {
  for (Renderer* renderer : Owner().All<Renderer>(Include::Inactive)) renderer->sortingOrder += order - raised;
  raised = order;
}

void ChestObstacleTier::OnAddToPool(Object& poolRoot) {
  RaiseSorting(0);
  AnimatedView::OnAddToPool(poolRoot);
}

void ChestChipView::ConstractTiers(BehaviourPool& from, int strength, int levelHeight, puzzle::Vec2Int slot) {
  if (strength > TierCount) {
    ZemblaLogger::LogError("ChestComponent strength {0} is greater than max ChestView tier levels amount {1}",
                           {std::to_string(strength - 1), std::to_string(TierCount - 1)});
  }
  chestDestroyView = from.GetFromPool<ChestDestroyView>(ChestDestroyView::POOL_KEY);
  if (chestDestroyView) {
    chestDestroyView->Owner().SetParent(&Owner());
    chestDestroyView->Owner().SetLocalPosition({});
  }
  tiers.Build(Owner(), from, strength);
  for (const Ref<ChestObstacleTier>& tier : tiers.views)
    if (tier) tier->RaiseSorting((levelHeight - 1 - slot.Y) * levelHeight + slot.X);
}

void ChestChipView::PlayExplode() {
  if (tiers.Current()) tiers.Current()->PlayExplodeObstacle();
}

void ChestChipView::ChangeStrenght(int strength) {
  if (strength < 1) return;
  const bool isVisible = tiers.Current() && tiers.Current()->Owner().IsActiveSelf();
  if (strength <= TierCount) {
    tiers.current = strength - 1;
  } else {
    ZemblaLogger::LogError("trying to set Chest stenght {0} but maximum view strenght is {1}",
                           {std::to_string(strength - 1), std::to_string(TierCount - 1)});
  }
  SetVisible(isVisible);
}

void ChestChipView::PlayDestroy() {
  if (chestDestroyView) chestDestroyView->Owner().SetActive(true);
  tiers.ReturnToPool();
}

void ChestChipView::DisposeAfterDestroy() {
  if (chestDestroyView) tiers.pool->PushToPool(std::exchange(chestDestroyView, nullptr).Get());
}

void ChestObstacleTier::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).States({"Explode"}); }

void ChestDecreaseStrengthAnimation::Play(const puzzle::ChestStrenghtDecreaseResult& hit, const Cue& cue) {
  const Ref chest = cue.ViewAt<ChestChipView>(hit.Slot);
  cue.Insert(cue.Wait(cue.duration).OnStart([=, left = hit.Strength] {
    if (!chest) return;
    chest->ChangeStrenght(left);
    if (left == 0) return chest->PlayDestroy();
    chest->PlayExplode();
  }));
}

bool DestroyChestAnimation::CanApplyAnimationToChipView(const ChipViewContainer& chip) const {
  return chip.ViewCache.ContainsViewOfType<ChestChipView>();
}

// The game goes on while the last coins fall.
void DestroyChestAnimation::AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView&) {
  constexpr double FallingTime = 0.8;
  const Ref chest = cue.ViewAt<ChestChipView>(result.Slot);
  if (!chest)
    return ZemblaLogger::LogError("PlayDestroyChest. Slot (x: {0}, y: {1}) have not chip. ",
                                  {std::to_string(result.Slot.X), std::to_string(result.Slot.Y)});
  cue.Insert(cue.Wait(cue.duration).OnComplete([=, view = &cue.view, piece = cue.TakePiece(result.Slot)] {
    if (chest) chest->PlayDestroy();
    DelayedCall(*view, FallingTime, [=] {
      if (chest) chest->DisposeAfterDestroy();
      piece.Return();
    });
  }));
}

namespace {

struct ChestPieceBuilder : ViewBuilderGeneric<puzzle::ChestComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ChestComponent& chest, ChipViewContainer& chip, Vec2Int slot) override {
    if (auto* view = GetFromPool<ChestChipView>(ChestChipView::POOL_KEY))
      PlaceOnContainer(*view, chip)
          .ConstractTiers(this->view->Pool(), chest.CurrentStrength(), this->view->FieldSize().Y, slot);
  }
};

}  // namespace

void AddChest(Piece& piece) {
  piece.Views<ChestChipView, ChestObstacleTier, ChestDestroyView>();
  piece.Templates("Game/Chest", {"ChestTier1", "ChestTier2", "ChestTier3", "ChestDestroy"});
  piece.EmptyView<ChestChipView>();
  piece.Builder<ChestPieceBuilder>();
  piece.GoalLike<puzzle::ChestCollectedTarget, ChestObstacleTier>("ObstacleChestTier3");
  piece.Animations<ChestDecreaseStrengthAnimation>();
  piece.WayToGo<DestroyChestAnimation>();
}

}  // namespace lumora
