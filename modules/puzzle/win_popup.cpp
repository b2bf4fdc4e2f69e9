#include "modules/puzzle/win_popup.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"

namespace lumora {

void ZudaDerWinPopupView::Describe(Fields& fields) {
  LevelPopup::Describe(fields);
  fields("icon", icon);
  fields("moveAnimation", moveAnimation);
  fields("OnClickWhenIntroAnimationFinished", OnClickWhenIntroAnimationFinished);
  fields.Operation("AllowTapToContinue", &ZudaDerWinPopupView::AllowTapToContinue);
  fields.Operation("OnContinueHandler", &ZudaDerWinPopupView::OnContinueHandler);
}

void ZudaDerWinPopupView::Inject(Injector& needs) {
  needs(audioManager);
  needs(levelManager);
  needs(signalBus);
}

void ZudaDerWinPopupView::Created() {
  Keep(OnInited.On([this](BasePopup&) { cachedLevel = Data<ZudaDerWinPopupViewEntity>(); }));
}

void ZudaDerWinPopupView::AllowTapToContinue() { glassAnimationIsActive = false; }

void ZudaDerWinPopupView::OnContinueHandler() {
  if (std::exchange(glassAnimationIsActive, true)) return;
  OnClickWhenIntroAnimationFinished.Fire();
  moveAnimation->StartAnimation(
      *icon, [this] { OnIconCollected(); }, [this] { OnIconArrived(); });
}

void ZudaDerWinPopupView::OnIconArrived() {
  audioManager->PlaySound("Chime_MagGlass_Land");
  levelManager->CompleteLevel(cachedLevel->LevelConfigEntity);
}

void ZudaDerWinPopupView::OnIconCollected() {
  const Level& level = cachedLevel->LevelConfigEntity;
  signalBus->Fire(OnLevelCompletedSignal{LevelNumberOf(level), level, static_cast<float>(cachedLevel->MinimumFPS),
                                         static_cast<float>(cachedLevel->AverageFPS)});
  icon->SetActive(false);
  GetWorld().Post([self = Ref(*this)] {
    if (self) self->Close();
  });
}

void ZudaDerWinPopupView::Close() {
  const Level& level = cachedLevel->LevelConfigEntity;
  Leave(*signalBus, GameFieldExitFlowParametrizedSignal{{LevelNumberOf(level), false, level},
                                                        cachedLevel->MovesTaken,
                                                        cachedLevel->MovesAvailable,
                                                        static_cast<int>(cachedLevel->MinimumFPS),
                                                        static_cast<int>(cachedLevel->AverageFPS)});
}

void ZudaDerWinPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "AllowTapToContinue");
  check.MustCall(*this, "OnContinueHandler");
  if (!icon || !moveAnimation) check.Refuse(*this, "an icon and its flight (moveAnimation) are needed");
}

}  // namespace lumora
