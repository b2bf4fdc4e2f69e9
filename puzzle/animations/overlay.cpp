#include "puzzle/animations/overlay.h"

#include <vector>

#include "engine/ui/image.h"
#include "puzzle/view/chip_views.h"

namespace lumora {

void PlaySlotsOverlay::Play(const puzzle::SlotsOverlayResult& overlay, const Cue& cue) {
  if (!overlay.Slots.empty() || overlay.OverlayEvenIfEmpty) {
    FadeOverlay(cue.view, overlay.Slots, cue.start);
  } else {
    UnfadeOverlay(cue.view, cue.start + overlay.Delay / 1000.0);
  }
}

void FadeOverlay(IAnimatableView& view, std::span<const Vec2Int> lifted, double start) {
  for (const Vec2Int slot : lifted) {
    const Match3SlotView* place = view.GetSlotViewBySlot(slot);
    if (place && place->Chip) ChangeSortingLayer(place->Chip->Owner(), "Chips", "ChipsAboveOverlay");
  }
  Image* image = view.OverlayLayer();
  if (!image) return;
  view.GetWorld().Use<Tweens>().Kill(*image);
  tween::Fade(*image, PlaySlotsOverlay::fadeAlpha, PlaySlotsOverlay::FadeTime).After(start).OnStart([&view, image] {
    image->color = {0, 0, 0, 0};
    image->SetEnabled(true);
    if (Object* boosts = view.BoostsOverlay()) boosts->SetActive(true);
  });
}

void UnfadeOverlay(IAnimatableView& view, double start) {
  std::vector<Ref<ChipViewContainer>> chips;
  const Vec2Int size = view.FieldSize();
  for (int x = 0; x < size.X; ++x)
    for (int y = 0; y < size.Y; ++y)
      if (const Match3SlotView* slot = view.GetSlotViewByCoord(x, y); slot && slot->Chip) chips.push_back(slot->Chip);
  Image* image = view.OverlayLayer();
  if (!image) return;
  view.GetWorld().Use<Tweens>().Kill(*image);
  tween::Fade(*image, 0, PlaySlotsOverlay::FadeTime).After(start).OnComplete([&view, image, chips] {
    for (const Ref<ChipViewContainer>& chip : chips)
      if (chip) ChangeSortingLayer(chip->Owner(), "ChipsAboveOverlay", "Chips");
    image->SetEnabled(false);
    if (Object* boosts = view.BoostsOverlay()) boosts->SetActive(false);
  });
}

}  // namespace lumora
