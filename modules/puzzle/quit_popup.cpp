/*
 * Lets the player give up a level, and withdraws the question if the level ends first. Giving up
 * fails the level at once, but the exit signal waits until the popup has closed.
 */
#include "modules/puzzle/quit_popup.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "modules/puzzle/puzzle_level.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {

void ZudaDerQuitPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields.Operation("FailLevel", &ZudaDerQuitPopupView::FailLevel);
  fields.Operation("FireGameExitSignal", &ZudaDerQuitPopupView::FireGameExitSignal);
}

void ZudaDerQuitPopupView::Inject(Injector& needs) {
  needs(levelManager);
  needs(signalBus);
}

void ZudaDerQuitPopupView::Update() {
  auto* const board = Match3Controller::Find(GetWorld());
  if (board && board->LevelHasEnded()) Close();
}

void ZudaDerQuitPopupView::FailLevel() {
  auto* const board = Match3Controller::Find(GetWorld());
  if (board && (board->LevelHasEnded() || board->IsBeingWon())) return;
  levelManager->FailLevel(Data().Played);
  // Nothing here closes the popup: the content has to call Close as well, which CheckContent asks
  // for. The subscription ends itself on the first closing, so a later one does not leave the
  // level again.
  leaving = OnClose.On([this](BasePopup&) {
    leaving.End();
    FireGameExitSignal();
  });
}

void ZudaDerQuitPopupView::FireGameExitSignal() {
  // The first call finds false and fires; further calls find true and return, until Initialized
  // resets the flag.
  if (std::exchange(exitGameWasSent, true)) return;
  const Level& level = Data().Played;
  signalBus->Fire(GameFieldExitFlowParametrizedSignal{{LevelNumberOf(level), true, level}});
}

void ZudaDerQuitPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "FailLevel");
  check.MustCall(*this, "Close");
}

}  // namespace lumora
