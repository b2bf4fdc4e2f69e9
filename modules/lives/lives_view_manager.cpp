#include "modules/lives/lives_view_manager.h"

#include "engine/objects/world.h"

namespace lumora {

void LivesViewManager::Inject(Injector& needs) {
  needs(world);
  needs(livesManager);
  popups.Inject(needs);
  returning = world->focusChanged.On([this](bool focused) {
    if (focused && view) UpdateView();
  });
}

void LivesViewManager::Open() {
  popups.Open<NotEnoughLivesPopupView>({[lives = livesManager] { return lives->GetState(); }},
                                       {.OpenBehaviour = OpenBehaviour::Queue});
}

void LivesViewManager::UpdateView() {
  if (!view) {
    for (LivesContainerView* const counter : world->All<LivesContainerView>())
      if (!view && !counter->Owner().InParents<NotEnoughLivesPopupView>()) view = counter;
    if (!view) return;
    view->Keep(view->OnTimerComplete.On([lives = livesManager] { lives->CheckNewLives(); }));
  }
  const auto state = livesManager->GetState();
  view->Owner().SetActive(state.has_value());
  if (state) view->SetState(*state);
}

}  // namespace lumora
