#include "puzzle/pieces/plain/enchanted.h"

#include "engine/draw/renderers.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void EnchancedPieceView::Describe(Fields& fields) {
  fields("colorID", colorID);
  fields("animation", animation);
  fields("animator", animator);
}

std::string EnchancedPieceView::PoolKey() const { return "EnhancedPieceView" + std::string(ToString(colorID)); }

void EnchancedPieceView::SetVisible(bool isVisible) {
  for (SpriteRenderer* sprite : Owner().All<SpriteRenderer>(Include::Inactive)) sprite->SetEnabled(isVisible);
}

void EnchancedPieceView::PlayEnchance() {
  if (animator) animator->SetEnabled(true);
  if (animation) animation->Play();
}
void EnchancedPieceView::StopEnchance() {
  if (animator) animator->SetEnabled(false);
  if (animation) animation->Stop();
}

void EnchancedPieceView::OnAddToPool(Object& poolRoot) {
  SetVisible(false);
  Owner().SetLocalScale({1, 1, 1});
  Owner().SetLocalRotation({});
  IPoolable::OnAddToPool(poolRoot);
}
void EnchancedPieceView::OnRemoveFromPool() {
  Owner().SetLocalScale({1, 1, 1});
  IPoolable::OnRemoveFromPool();
}

void ShowEnchantment(const Ref<ChipViewContainer>& chip) {
  if (!chip) return;
  if (auto* enchanted = chip->Owner().InChildren<EnchancedPieceView>(Include::Inactive)) {
    enchanted->SetVisible(true);
    enchanted->PlayEnchance();
  }
  if (auto* regular = chip->Owner().InChildren<RegularPieceView>()) regular->SetVisible(false);
}

namespace {

struct EnchantedBuilder : ViewBuilderGeneric<puzzle::ColorPieceMatchingComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ColorPieceMatchingComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    const auto* enchantment = piece.Chip()->GetComponent<puzzle::EnchantedComponent>();
    auto* regular = chip.ViewCache.GetView<RegularPieceView>();
    if (!enchantment || !regular) return;
    regular->SetVisible(!enchantment->Enchanted);
    if (auto* overlay =
            GetFromPool<EnchancedPieceView>("EnhancedPieceView" + std::string(ToString(piece.MatchingType))))
      PlaceOnContainer(*overlay, chip).SetVisible(enchantment->Enchanted);
  }
};

}  // namespace

void AddEnchanted(Piece& piece) {
  piece.Views<EnchancedPieceView>();
  piece.TemplateForEachColour("Game/EnchancedChips/SimpleChipEnchanced");
  piece.Builder<EnchantedBuilder>();
}

}  // namespace lumora
