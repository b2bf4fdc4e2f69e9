#pragma once
#include <memory>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/commands/command_sequence.h"
#include "framework/preloader/preloader_config.h"

namespace lumora {

// Runs the start-up commands once a launch, then tells the game to go on to its first screen.
class PreloaderManager : public std::enable_shared_from_this<PreloaderManager> {
 public:
  void Inject(Injector& needs);

  void StartPreloading();
  PreloaderConfigRepository::Config GetConfig() const { return configRepository.Get(); }
  void OnConfigUpdated();  // a new configuration came into force

 private:
  void EndPreloading();

  std::shared_ptr<PreloaderCommandSequence> preloaderCommandSequence;
  std::shared_ptr<SignalBus> signalBus;
  PreloaderConfigRepository configRepository;
};

}  // namespace lumora
