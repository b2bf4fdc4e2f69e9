/*
 * Chooses the background once, when the component is created, and opens the quit popup when the
 * player wants to leave.
 */
#include "modules/puzzle/player_controller.h"

#include "engine/assets/content_check.h"
#include "engine/draw/texture.h"
#include "modules/puzzle/quit_popup.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {

void PlayerController::Describe(Fields& fields) {
  fields("background", background);
  fields.Operation("OnLevelExitHandler", &PlayerController::OnLevelExitHandler);
}

void PlayerController::Inject(Injector& needs) {
  popups.Inject(needs);
  // Both are optional: where neither is bound, Created leaves the image as it is.
  needs.Optional(boundSprite, "zudader_background");
  needs.Optional(level);
}

void PlayerController::Created() {
  // The level's own picture goes before the bound one, and a level without a picture falls back to
  // it.
  const auto& sprite = level && level->Background ? level->Background : boundSprite;
  if (background && sprite) background->sprite = sprite;
}

void PlayerController::OnLevelExitHandler() {
  // The controller is looked for on this same object; without one the popup still opens.
  auto* const board = Owner().Get<Match3Controller>();
  if (board && board->LevelHasEnded()) return;  // a level that is won cannot be given up
  popups.Open<ZudaDerQuitPopupView>({.Played = level}, {.OpenBehaviour = OpenBehaviour::Queue});
}

void PlayerController::CheckContent(ContentCheck& check) const { check.MustCall(*this, "OnLevelExitHandler"); }

}  // namespace lumora
