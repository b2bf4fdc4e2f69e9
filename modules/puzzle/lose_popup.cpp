#include "modules/puzzle/lose_popup.h"

#include "engine/assets/content_check.h"

namespace lumora {

void ZudaDerLosePopupView::Describe(Fields& fields) {
  LevelPopup::Describe(fields);
  fields.Operation("OnExitHandler", &ZudaDerLosePopupView::OnExitHandler);
  fields.Operation("OnReplayHandler", &ZudaDerLosePopupView::OnReplayHandler);
}

void ZudaDerLosePopupView::Created() {
  Keep(OnInited.On([this](BasePopup&) { OnLevelLost(); }));
}

void ZudaDerLosePopupView::OnLevelLost() {
  cachedLevel = Data<ZudaDerLosePopupViewEntity>();
  const Level& level = cachedLevel->LevelConfigEntity;
  signalBus->Fire(OnLevelFailedSignal{LevelNumberOf(level), level, static_cast<float>(cachedLevel->MinimalFPS),
                                      static_cast<float>(cachedLevel->AverageFPS)});
}

void ZudaDerLosePopupView::OnExitHandler() {
  const Level& level = cachedLevel->LevelConfigEntity;
  Leave(*signalBus, GameFieldExitFlowParametrizedSignal{{LevelNumberOf(level), true, level},
                                                        cachedLevel->MovesTaken,
                                                        cachedLevel->MovesAvailable,
                                                        static_cast<int>(cachedLevel->MinimalFPS),
                                                        static_cast<int>(cachedLevel->AverageFPS)});
}

void ZudaDerLosePopupView::OnReplayHandler() {
  Leave(*signalBus, LevelStartRequestSignal{cachedLevel->LevelConfigEntity});
}

void ZudaDerLosePopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnExitHandler");
  check.MustCall(*this, "OnReplayHandler");
}

}  // namespace lumora
