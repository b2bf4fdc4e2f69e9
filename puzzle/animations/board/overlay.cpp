#include "puzzle/animations/board/overlay.h"

#include "engine/widgets/image.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

// Both run beside the batch.
void PlaySlotsOverlay::Play(const puzzle::SlotsOverlayResult& overlay, const Cue& cue) {
  const Ref image = cue.view.OverlayLayer();
  if (!image) return;
  const auto showBoosts = [view = &cue.view](bool on) {
    if (Object* boosts = view->BoostsOverlay()) boosts->SetActive(on);
  };
  const auto fadeBoosts = [=, view = &cue.view] {
    const Object* boosts = view->BoostsOverlay();
    if (auto* group = boosts ? boosts->Get<CanvasGroup>() : nullptr) group->alpha = image->color.a / fadeAlpha;
  };
  if (!overlay.Slots.empty() || overlay.OverlayEvenIfEmpty) {
    LiftAboveOverlay(cue.view, overlay.Slots);
    Darken(*image, [=] { showBoosts(true); }).OnUpdate(fadeBoosts).After(cue.start);
    return;
  }
  const auto atEnd = [=, view = &cue.view] {
    LowerFromOverlay(*view);
    showBoosts(false);
  };
  // Not before its time: the wand darkens and lightens the board in one batch.
  const auto lighten = [=] { Lighten(*image, atEnd).OnUpdate(fadeBoosts); };
  cue.view.GetWorld().Use<Tweens>().Call(cue.start + overlay.Delay / 1000.0, lighten).LivesWith(*image);
}

void LiftAboveOverlay(const IAnimatableView& view, std::span<const Vec2Int> slots) {
  LowerFromOverlay(view);
  for (const Vec2Int slot : slots) {
    const Match3SlotView* place = view.GetSlotViewBySlot(slot);
    if (!place || !place->Chip) continue;
    ChangeSortingLayer(place->Chip->Owner(), "Chips", "ChipsAboveOverlay");
    for (const IPoolable* cover : place->ViewCache.GetViewsOfType<IPoolable>())
      ChangeSortingLayer(cover->Owner(), "Chips", "ChipsAboveOverlay");
  }
}

// Some may have gone back to the pool meanwhile, or ride on an effect.
void LowerFromOverlay(const IAnimatableView& view) {
  for (const Object* place : {&view.FieldLayer(), &view.EffectLayer(), &view.Pool().Owner()})
    ChangeSortingLayer(*place, "ChipsAboveOverlay", "Chips");
}

Tween Darken(Image& overlay, std::function<void()> atStart) {
  overlay.GetWorld().Use<Tweens>().Kill(overlay);
  return tween::Fade(overlay, PlaySlotsOverlay::fadeAlpha, PlaySlotsOverlay::FadeTime).OnStart([&overlay, atStart] {
    if (!overlay.IsEnabled()) overlay.color = {0, 0, 0, 0};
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
