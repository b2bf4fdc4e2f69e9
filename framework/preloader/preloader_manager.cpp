#include "framework/preloader/preloader_manager.h"

#include "framework/contracts/services.h"

namespace lumora {

void PreloaderManager::Inject(Injector& needs) {
  needs(preloaderCommandSequence);
  needs(signalBus);
}

void PreloaderManager::StartPreloading() {
  // Who shows the progress subscribes first and so is done before the game goes on.
  signalBus->Fire(OnPreloaderStartedSignal{preloaderCommandSequence});
  preloaderCommandSequence->OnSequenceCompleted
      .On([weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->EndPreloading();
      })
      .Forever();
  preloaderCommandSequence->ExecuteCommands();
}

// The screen is empty until the game goes on, so this writes nothing that is kept already.
void PreloaderManager::EndPreloading() {
  configRepository.GetFromConfigAsync([self = shared_from_this()](const auto& config) {
    const auto exit = [signalBus = self->signalBus] { signalBus->Fire(PreloaderExitFlowParametrizedSignal{}); };
    if (config && config != self->GetConfig()) {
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
