#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "framework/preloader/preloader_manager.h"
#include "framework/preloader_view/preloader_view.h"

namespace lumora {

// Starts the preloader in its scene and shows its progress.
class PreloaderViewManager : public IPreloaderViewManager {
 public:
  void Inject(Injector& needs);
  void ShowPreloaderScreen() override;
  std::string PreloaderSceneName() override { return preloaderSceneName; }
  bool IsPreloading() override { return isPreloading; }

 private:
  void Start();
  void Follow(CommandSequence& sequence);

  std::string preloaderSceneName = "ZemblaPreloaderScene";
  bool isPreloading = false;
  std::shared_ptr<World> world;
  std::shared_ptr<PreloaderManager> preloaderManager;
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<ILocalizationManager> localization;
  Ref<PreloaderView> preloaderView;
  std::shared_ptr<const void> hurry;  // until the last command has ended
  Subscription preloaderStarted;
};

}  // namespace lumora
