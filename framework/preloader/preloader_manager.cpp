#include "framework/preloader/preloader_manager.h"

#include "framework/contracts/services.h"

namespace lumora {

void PreloaderManager::Inject(Injector& needs) {
  needs(preloaderCommandSequence);
  needs(signalBus);
}

void PreloaderManager::StartPreloading() {
  const auto atTheStart = GetConfig();
  // Who shows the progress subscribes first and so is done before the game goes on.
  signalBus->Fire(OnPreloaderStartedSignal{preloaderCommandSequence});
  preloaderCommandSequence->OnSequenceCompleted
      .On([weak = weak_from_this(), atTheStart] {
        if (const auto self = weak.lock()) self->EndPreloading(atTheStart);
      })
      .Forever();
  preloaderCommandSequence->ExecuteCommands();
}

void PreloaderManager::EndPreloading(const PreloaderConfigRepository::Config& atTheStart) {
  configRepository.GetFromConfigAsync([self = shared_from_this(), atTheStart](const auto& config) {
    const auto exit = [signalBus = self->signalBus] { signalBus->Fire(PreloaderExitFlowParametrizedSignal{}); };
    if (config && config != atTheStart) {
      self->configRepository.UpdateAsync(exit);
    } else {
      exit();
    }
  });
}

void PreloaderManager::OnConfigUpdated() {
  configRepository.GetFromConfigAsync([self = shared_from_this(), kept = GetConfig()](const auto& config) {
    if (!config) {
      self->configRepository.ClearAsync();
    } else if (config != kept) {
      self->configRepository.UpdateAsync({});
    }
  });
}

}  // namespace lumora
