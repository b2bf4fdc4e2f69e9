#include "puzzle/animations/board/overlay.h"

#include "engine/widgets/image.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {
namespace {

// The buttons of the boosters darken with the board.
void ShowButtonsShade(IAnimatableView& view, bool on) {
  if (Object* shade = view.BoostsOverlay()) shade->SetActive(on);
}
Tween WithButtonsShade(IAnimatableView& view, Tween fade) {
  return fade.OnUpdate([&view] {
    const Object* shade = view.BoostsOverlay();
    if (auto* group = shade ? shade->Get<CanvasGroup>() : nullptr)
      group->alpha = view.OverlayLayer()->color.a / PlaySlotsOverlay::fadeAlpha;
  });
}

void DarkenAround(IAnimatableView& view, std::span<const Vec2Int> slots, double delay = 0) {
  LiftAboveOverlay(view, slots);
  WithButtonsShade(view, Darken(*view.OverlayLayer(), [&view] { ShowButtonsShade(view, true); })).After(delay);
}

void LightenAll(IAnimatableView& view) {
  const auto atEnd = [&view] {
    LowerFromOverlay(view);
    ShowButtonsShade(view, false);
  };
  WithButtonsShade(view, Lighten(*view.OverlayLayer(), atEnd));
}

}  // namespace

// Both run beside the batch.
void PlaySlotsOverlay::Play(const puzzle::SlotsOverlayResult& overlay, const Cue& cue) {
  Image* image = cue.view.OverlayLayer();
  if (!image) return;
  if (!overlay.Slots.empty() || overlay.OverlayEvenIfEmpty) return DarkenAround(cue.view, overlay.Slots, cue.start);
  // Not before its time: the wand darkens and lightens the board in one batch.
  const auto lighten = [view = &cue.view] { LightenAll(*view); };
  cue.view.GetWorld().Use<Tweens>().Call(cue.start + overlay.Delay / 1000.0, lighten).LivesWith(*image);
}

void OverlayKeeper::Update() {
  auto* controller = Owner().Get<Match3Controller>();
  auto* view = controller ? dynamic_cast<IAnimatableView*>(controller->FieldMediator()) : nullptr;
  if (!view || !view->OverlayLayer()) return;
  // A refused press keeps the view busy for a frame, but not the rules.
  const bool isBusy =
      isInMove ? controller->CoreIsBusy() : controller->GetCore().State() != puzzle::CoreState::WaitForInput;
  const bool isAtRest = !isBusy && !controller->LevelHasEnded();
  if (std::exchange(isInMove, !isAtRest) == !isAtRest) return;

  bool isArmed = false;
  std::vector<Vec2Int> cells;
  for (const puzzle::Match3Slot* slot : controller->GetCore().GameBoard().AllSlots()) {
    isArmed |=
        slot->HasComponent<puzzle::SuperGlintArrowComponent>() || slot->HasComponent<puzzle::SuperGlintBombComponent>();
    if (puzzle::MayBePicked(*slot)) cells.push_back(slot->Pos);
  }
  if (isArmed) isAtRest ? DarkenAround(*view, cells) : LightenAll(*view);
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
