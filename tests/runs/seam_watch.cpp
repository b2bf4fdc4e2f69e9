#include "tests/runs/seam_watch.h"

#include <map>

#include "base/log.h"
#include "base/text.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/popups.h"
#include "framework/loading/loading_popup.h"
#include "game/game.h"
#include "modules/tutorial_engine/tutorial_elements.h"
#include "story/ui/dialog/dialog_view.h"
#include "tests/players/sight.h"
#include "ui/hud/variants_panel.h"

namespace lumora {

SeamWatch::SeamWatch(Game& game) : game(game) {
  watching = game.world.On(Phase::Late, [this] { Look(); });
}

void SeamWatch::Look() {
  constexpr int FramesBetween = 6, LooksWhileOneGoes = 5;  // half a second: the other may come in meanwhile
  if (++frames % FramesBetween != 0) return;
  std::map<std::string, const Object*> claims;
  const BasePopup* const popup = game.world.PersistentScene().container->Get<IPopupViewManager>()->CurrentOpenedPopup();
  if (popup && !dynamic_cast<const LoadingPopup*>(popup)) claims["a popup or tutorial"] = &popup->Owner();
  for (const Component* component : game.world.All<Component>()) {
    const auto* const dialog = dynamic_cast<const DialogView*>(component);
    if (dialog && dialog->IsOpen()) claims["a dialog"] = &dialog->Owner();
    if (dynamic_cast<const HudVariantsContainerView*>(component)) claims["a choice"] = &component->Owner();
    if (dynamic_cast<const MapTutorialSpeech*>(component)) claims["a popup or tutorial"] = &component->Owner();
  }
  if (claims.size() > 1) {
    const Sight& sight = Sight::Now(game.world);
    std::erase_if(claims, [&](const auto& claim) { return !sight.Sees(*claim.second); });
  }
  looks = claims.size() > 1 ? looks + 1 : 0;
  if (looks != LooksWhileOneGoes) return;
  std::vector<std::string> seen;
  for (const auto& [name, object] : claims) seen.push_back(name);
  log::Error("The player sees " + Join(seen, " and "));
}

}  // namespace lumora
