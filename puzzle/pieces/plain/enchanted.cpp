#include "puzzle/pieces/plain/enchanted.h"

#include "engine/draw/renderers.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/board/chip_views.h"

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

// The line covers the cells up to the edge of the board within the result's duration.
double PlayEnchancedSlots::CalculateDelay(const puzzle::EnchantedSlots& slots, const Cue& cue) {
  const Vec2Int from = slots.ComponentContainerFrom, way = slots.ComponentContainerToEnchant - from;
  const Vec2Int beyond = cue.view.FieldSize() - from - Vec2Int(1, 1);
  const int steps = std::abs(way.X == 0 ? way.Y : way.X);
  const int cells = way.Y > 0 ? beyond.Y : way.Y < 0 ? from.Y : way.X > 0 ? beyond.X : way.X < 0 ? from.X : 1;
  return std::max((steps - 0.75) * cue.duration / cells, 0.0);
}

void PlayEnchancedSlots::Play(const puzzle::EnchantedSlots& slots, const Cue& cue) {
  const HeldPiece piece = cue.PieceAt(slots.ComponentContainerToEnchant);
  cue.batch.Insert(cue.start + CalculateDelay(slots, cue), [=] { ShowEnchantment(piece.StillThere()); });
}

namespace {

struct EnchantedBuilder : ViewBuilderGeneric<puzzle::ColorPieceMatchingComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ColorPieceMatchingComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    const auto* enchantment = piece.Chip()->GetComponent<puzzle::EnchantedComponent>();
    auto* regular = chip.ViewCache.GetView<RegularPieceView>();
    if (!enchantment || !regular) return;
    regular->SetVisible(!enchantment->Enchanted);
    auto* overlay = GetFromPool<EnchancedPieceView>("EnhancedPieceView" + std::string(ToString(piece.MatchingType)));
    if (!overlay) return;
    PlaceOnContainer(*overlay, chip).SetVisible(enchantment->Enchanted);
    overlay->Owner().SetParent(regular->Model.Get());  // so that it bursts with the piece
  }
};

}  // namespace

void AddEnchanted(Piece& piece) {
  piece.Views<EnchancedPieceView>();
  piece.TemplateForEachColour("Game/EnchancedChips/SimpleChipEnchanced");
  piece.Templates("Game/EnchancedChips", {"SimpleChipEnchancedFruit"});  // a goal may collect it like a colour
  piece.Builder<EnchantedBuilder>();
  piece.Animations<PlayEnchancedSlots>();
}

}  // namespace lumora
