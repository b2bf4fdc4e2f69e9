#include "framework/preloader_view/preloader_view_manager.h"

#include "base/log.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"

namespace lumora {

void PreloaderViewManager::Inject(Injector& needs) {
  std::shared_ptr<SignalBus> signalBus;
  needs(signalBus);
  needs(world);
  needs(preloaderManager);
  needs(sceneManager);
  needs(localization);
  needs.Optional(preloaderSceneName, "preloader_scene_name");
  preloaderStarted = signalBus->On<OnPreloaderStartedSignal>(
      [this](const OnPreloaderStartedSignal& signal) { Follow(*signal.CommandSequence); });
}

void PreloaderViewManager::ShowPreloaderScreen() {
  if (world->Use<Scenes>().ActiveName() == preloaderSceneName) return Start();
  sceneManager->LoadAsync(preloaderSceneName, LoadMode::Single, [this] { Start(); });
}

void PreloaderViewManager::Start() {
  preloaderView = world->First<PreloaderView>(Include::Inactive);
  if (preloaderView) {
    preloaderView->Owner().SetActive(true);
    preloaderView->SetProgressBar(0);
  } else {
    log::Error("The scene " + preloaderSceneName + " has no PreloaderView");  // the game starts all the same
  }
  isPreloading = true;
  hurry = world->Use<FramePace>().Hurry();
  preloaderManager->StartPreloading();
}

void PreloaderViewManager::Follow(CommandSequence& sequence) {
  if (const auto config = preloaderManager->GetConfig(); config && preloaderView) {
    if (config->BackgroundRawImage) preloaderView->SetBackgroundImage(*config->BackgroundRawImage);
    if (config->BackgroundText) preloaderView->SetText(localization->GetTranslation(*config->BackgroundText));
  }
  const auto showProgress = [this, &sequence] {
    if (preloaderView)
      preloaderView->SetProgressBar(static_cast<float>(sequence.CurrentCommandsCount()) * 100 /
                                    static_cast<float>(sequence.TotalCommandsCount()));
  };
  sequence.OnCommandStarted
      .On([=, this](ICommand& command) {
        if (preloaderView) preloaderView->SetText(localization->GetTranslation(command.Description()));
        showProgress();
      })
      .Forever();
  sequence.OnCommandCompleted.On([=](ICommand&) { showProgress(); }).Forever();
  sequence.OnSequenceCompleted
      .On([this] {
        isPreloading = false;
        hurry = nullptr;
        if (preloaderView) preloaderView->Destroy();
      })
      .Forever();
}

}  // namespace lumora
