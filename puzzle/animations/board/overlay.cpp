#include "puzzle/animations/board/overlay.h"

#include "engine/widgets/image.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

// Both run beside the batch.
void PlaySlotsOverlay::Play(const puzzle::SlotsOverlayResult& overlay, const Cue& cue) {
  Image* image = cue.view.OverlayLayer();
  const auto showBoosts = [view = &cue.view](bool on) {
    if (Object* boosts = view->BoostsOverlay()) boosts->SetActive(on);
  };
  if (!overlay.Slots.empty() || overlay.OverlayEvenIfEmpty) {
    LiftAboveOverlay(cue.view, overlay.Slots);
    if (image) Darken(*image, [=] { showBoosts(true); }).After(cue.start);
  } else if (image) {
    const auto atEnd = [=, pieces = PiecesOf(cue.view)] {
      LowerFromOverlay(pieces);
      showBoosts(false);
    };
    Lighten(*image, atEnd).After(cue.start + overlay.Delay / 1000.0);
  }
}

void LiftAboveOverlay(const IAnimatableView& view, std::span<const Vec2Int> slots) {
  for (const Vec2Int slot : slots) {
    const Match3SlotView* place = view.GetSlotViewBySlot(slot);
    if (place && place->Chip) ChangeSortingLayer(place->Chip->Owner(), "Chips", "ChipsAboveOverlay");
  }
}

std::vector<Ref<ChipViewContainer>> PiecesOf(const IAnimatableView& view) {
  std::vector<Ref<ChipViewContainer>> pieces;
  const Vec2Int size = view.FieldSize();
  for (int x = 0; x < size.X; ++x)
    for (int y = 0; y < size.Y; ++y)
      if (const Match3SlotView* slot = view.GetSlotViewByCoord(x, y); slot && slot->Chip) pieces.push_back(slot->Chip);
  return pieces;
}

void LowerFromOverlay(std::span<const Ref<ChipViewContainer>> pieces) {
  for (const Ref<ChipViewContainer>& piece : pieces)
    if (piece) ChangeSortingLayer(piece->Owner(), "ChipsAboveOverlay", "Chips");
}

Tween Darken(Image& overlay, std::function<void()> atStart) {
  overlay.GetWorld().Use<Tweens>().Kill(overlay);
  return tween::Fade(overlay, PlaySlotsOverlay::fadeAlpha, PlaySlotsOverlay::FadeTime).OnStart([&overlay, atStart] {
    overlay.color = {0, 0, 0, 0};
    overlay.SetEnabled(true);
    if (atStart) atStart();
  });
}

Tween Lighten(Image& overlay, std::function<void()> atEnd) {
  overlay.GetWorld().Use<Tweens>().Kill(overlay);
  return tween::Fade(overlay, 0, PlaySlotsOverlay::FadeTime).OnComplete([&overlay, atEnd] {
    if (atEnd) atEnd();
    overlay.SetEnabled(false);
  });
}

}  // namespace lumora
