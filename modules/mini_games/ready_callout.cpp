/*
 * Shows a callout once the mini-game is ready to start; closing it hides the callout, fires
 * MiniGameStartedSignal and then starts the game.
 */
#include "modules/mini_games/ready_callout.h"

#include "engine/assets/content_check.h"

namespace lumora {

void ReadyCallout::Describe(Fields& fields) {
  fields("callout", callout);
  fields.Operation("Close", &ReadyCallout::Close);
}

void ReadyCallout::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Close");
  if (!callout) check.Refuse(*this, "a callout is needed");
}

void ReadyCallout::Created() {
  Keep(miniGame->ReadyToStart.On([this] { callout->SetActive(true); }));
}

// A second tap comes too late.
void ReadyCallout::Close() {
  // The callout's own active state is the record of whether the start is still due.
  if (!callout->IsActiveSelf()) return;
  callout->SetActive(false);
  signalBus->Fire(MiniGameStartedSignal{});
  miniGame->StartGame();
}

}  // namespace lumora
