/*
 * Lets the player give up a running dice game. OnLevelExitHandler queues the quit popup, whose
 * Leave records the answer in its data and closes it; the OnClosed callback then reads that answer
 * and, if it is yes, has GiveUp fail the level and queue the lose popup. That popup announces the
 * failure when it is initialized, and its OnExitHandler fires the signal that leads out of the
 * game field.
 */
#include "modules/dice_game/scene/quit_flow.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"

namespace lumora::yatzy {

// --- the question

void YatzyQuitPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields.Operation("Leave", &YatzyQuitPopupView::Leave);
}

void YatzyQuitPopupView::Leave() {
  // Set before Close, since OnClosed decides by this value alone.
  Data().Result.ShouldExit = true;
  Close();
}

void YatzyQuitPopupView::CheckContent(ContentCheck& check) const {
  Popup::CheckContent(check);
  check.MustCall(*this, "Leave");
}

// --- what follows

void YatzyPlayerController::Describe(Fields& fields) {
  fields.Operation("OnLevelExitHandler", &YatzyPlayerController::OnLevelExitHandler);
}

void YatzyPlayerController::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(levelManager);
}

void YatzyPlayerController::OnLevelExitHandler() {
  // The callback holds a Ref and tests it, for this controller may be gone by the time the popup
  // closes. Closed in another way than by Leave, the popup still has ShouldExit at false and the
  // game goes on.
  popups.Open<YatzyQuitPopupView>(
      {}, {.OpenBehaviour = OpenBehaviour::Queue, .OnClosed = [self = Ref(*this)](YatzyQuitPopupView& popup) {
             if (self && popup.Data().Result.ShouldExit) self->GiveUp();
           }});
}

void YatzyPlayerController::GiveUp() {
  // Taken before FailLevel, so the lose popup gets the level that was lost whatever that call
  // changes.
  const Level level = levelManager->GetCurrentLevel();
  levelManager->FailLevel(level);
  popups.Open<YatzyLosePopupView>({level}, {.OpenBehaviour = OpenBehaviour::Queue});
}

void YatzyPlayerController::CheckContent(ContentCheck& check) const { check.MustCall(*this, "OnLevelExitHandler"); }

// --- the farewell

void YatzyLosePopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields.Operation("OnExitHandler", &YatzyLosePopupView::OnExitHandler);
}

void YatzyLosePopupView::Inject(Injector& needs) {
  needs(levelManager);
  needs(signalBus);
}

void YatzyLosePopupView::Initialized() {
  // Without the configuration, which may be one of the puzzle: nobody shall take this for an attempt at that.
  signalBus->Fire(OnLevelFailedSignal{levelManager->GetCurrentLevelIndex()});
}

void YatzyLosePopupView::OnExitHandler() {
  CloseBehindLoadingScreen(*signalBus);
  signalBus->Fire(
      GameFieldExitFlowParametrizedSignal{{levelManager->GetCurrentLevelIndex(), true, Data().LevelConfigEntity}});
}

void YatzyLosePopupView::CheckContent(ContentCheck& check) const { check.MustCall(*this, "OnExitHandler"); }

}  // namespace lumora::yatzy
