#pragma once
#include "modules/lives/lives_views.h"

namespace lumora {

// Feeds the first counter of lives that it finds in any scene. The popup's own is not meant.
class LivesViewManager : public ILivesViewManager {
 public:
  void Inject(Injector& needs);
  void Open() override;
  void UpdateView();

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<LivesManager> livesManager;
  PopupOpener popups;
  Ref<LivesContainerView> view;
  Subscription returning;  // the player, from another program
};

}  // namespace lumora
