/*
 * Reports the loss as soon as the popup has its data, then turns each of the two buttons into a
 * signal. Both ways out close the popup behind the loading screen before they fire, and a replay
 * that is refused ends in the exit.
 */
#include "modules/puzzle/lose_popup.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "modules/puzzle/puzzle_level.h"

namespace lumora {

void ZudaDerLosePopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields.Operation("OnExitHandler", &ZudaDerLosePopupView::OnExitHandler);
  fields.Operation("OnReplayHandler", &ZudaDerLosePopupView::OnReplayHandler);
}

void ZudaDerLosePopupView::Initialized() {
  const Level& level = Data().LevelConfigEntity;
  // The frame rates go out with their fractions here; the exit signal below cuts them to whole
  // numbers, so 59.9 would become 59.
  signalBus->Fire(OnLevelFailedSignal{LevelNumberOf(level), level, static_cast<float>(Data().MinimalFPS),
                                      static_cast<float>(Data().AverageFPS)});
}

void ZudaDerLosePopupView::OnExitHandler() {
  const auto& end = Data();
  const Level& level = end.LevelConfigEntity;
  CloseBehindLoadingScreen(*signalBus);
  signalBus->Fire(GameFieldExitFlowParametrizedSignal{{LevelNumberOf(level), true, level},
                                                      end.MovesTaken,
                                                      end.MovesAvailable,
                                                      static_cast<int>(end.MinimalFPS),
                                                      static_cast<int>(end.AverageFPS)});
}

void ZudaDerLosePopupView::OnReplayHandler() {
  CloseBehindLoadingScreen(*signalBus);
  // Subscribed before the request is fired, so that a refusal raised while the request is being
  // handled is already heard.
  const Subscription refused = signalBus->On<OnLevelStartRefusedSignal>([this](auto&) { OnExitHandler(); });
  signalBus->Fire(LevelStartRequestSignal{Data().LevelConfigEntity});
}

void ZudaDerLosePopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnExitHandler");
  check.MustCall(*this, "OnReplayHandler");
}

}  // namespace lumora
