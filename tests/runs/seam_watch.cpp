#include "tests/runs/seam_watch.h"

#include <set>

#include "base/log.h"
#include "base/text.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/popups.h"
#include "framework/loading/loading_popup.h"
#include "game/game.h"
#include "modules/tutorial_engine/tutorial_elements.h"
#include "story/ui/dialog/dialog_view.h"
#include "ui/hud/hud_group.h"
#include "ui/hud/variants_panel.h"

namespace lumora {

SeamWatch::SeamWatch(Game& game) : game(game) {
  watching = game.world.On(Phase::Late, [this] { Look(); });
}

// What a popup's fader hides counts, too: it waits below.
void SeamWatch::Look() {
  constexpr int FramesBetween = 6, LooksWhileOneGoes = 5;  // half a second: the other may come in meanwhile
  if (++frames % FramesBetween != 0) return;
  std::set<std::string> claims;
  const BasePopup* const popup = game.world.PersistentScene().container->Get<IPopupViewManager>()->CurrentOpenedPopup();
  if (popup && !popup->IsHided() && !dynamic_cast<const LoadingPopup*>(popup)) claims.insert("a popup or tutorial");
  for (const Component* component : game.world.All<Component>()) {
    const auto* const dialog = dynamic_cast<const DialogView*>(component);
    if (dialog && dialog->IsOpen()) claims.insert("a dialog");
    if (dynamic_cast<const HudVariantsContainerView*>(component) && component->Owner().Get<HudGroup>()->isShown)
      claims.insert("a choice");
    if (dynamic_cast<const MapTutorialSpeech*>(component)) claims.insert("a popup or tutorial");
  }
  looks = claims.size() > 1 ? looks + 1 : 0;
  if (looks == LooksWhileOneGoes)
    log::Error("The player has before him " + Join(std::vector(claims.begin(), claims.end()), " and "));
}

}  // namespace lumora
