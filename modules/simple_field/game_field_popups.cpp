#include "modules/simple_field/game_field_popups.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "engine/widgets/canvas.h"

namespace lumora {
namespace {

GameFieldExitFlowParametrizedSignal ExitOfSimpleLevel(ILevelManager& levels, bool isFailed) {
  return {{levels.GetCurrentLevelIndex(), isFailed, levels.GetCurrentLevel()}};
}

}  // namespace

// --- won

void LevelCompletedPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("rewardsContainer", rewardsContainer);
  fields("rewardsAvalibleContainer", rewardsAvalibleContainer);
  fields("rewardsUnavalibleContainer", rewardsUnavalibleContainer);
  fields.Operation("OnMapButtonClick", &LevelCompletedPopupView::OnMapButtonClick);
}

void LevelCompletedPopupView::Inject(Injector& needs) {
  needs(rewardIconsViewManager);
  needs(levelManager);
  needs(signalBus);
}

void LevelCompletedPopupView::Initialized() {
  for (Object* icon : rewardIconsViewManager->GetItems(Data().Won)) icon->SetParent(rewardsContainer.Get());
  rewardsAvalibleContainer->SetActive(!Data().WasCompletedBefore);
  rewardsUnavalibleContainer->SetActive(Data().WasCompletedBefore);
}

void LevelCompletedPopupView::OnMapButtonClick() {
  CloseBehindLoadingScreen(*signalBus);
  signalBus->Fire(ExitOfSimpleLevel(*levelManager, false));
}

void LevelCompletedPopupView::CheckContent(ContentCheck& check) const { check.MustCall(*this, "OnMapButtonClick"); }

// --- lost

void LevelFailedPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("scoreLabelValue", scoreLabelValue);
  fields.Operation("RestartLevel", &LevelFailedPopupView::RestartLevel);
  fields.Operation("GoToMap", &LevelFailedPopupView::GoToMap);
}

void LevelFailedPopupView::Inject(Injector& needs) {
  needs(levelManager);
  needs(signalBus);
}

void LevelFailedPopupView::Initialized() {
  scoreLabelValue->text = std::to_string(ScoreCalculator().Calculate(Data()));
}

void LevelFailedPopupView::RestartLevel() {
  const LevelRestartRequestSignal request{std::make_shared<GameLevelViewEntity>(Data())};
  const auto signals = signalBus;
  const auto levels = levelManager;
  // It owns nothing, as the bus may keep an ended handler for a while.
  const Subscription refused =
      signals->On<OnLevelStartRefusedSignal>([&](auto&) { signals->Fire(ExitOfSimpleLevel(*levels, true)); });
  window->GetOrAdd<CanvasGroup>().interactable = false;  // another finger may be on it, too
  BasePopup::Close();                                    // at once: the field is about to change behind it
  signals->Fire(request);
}

void LevelFailedPopupView::GoToMap() {
  CloseBehindLoadingScreen(*signalBus);
  signalBus->Fire(ExitOfSimpleLevel(*levelManager, true));
}

void LevelFailedPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "RestartLevel");
  check.MustCall(*this, "GoToMap");
}

}  // namespace lumora
