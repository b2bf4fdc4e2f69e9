#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"

namespace lumora {

// Decides when a tutorial starts:
//
//   struct ChestTutorial final : BaseTutorialTrigger<OnTasksManagerUpdateSignal> {
//     std::string OnSignalRaised(const OnTasksManagerUpdateSignal&) override { return hasChest ? "Chest" : ""; }
//   };
//   project.Bind<ITutorialTrigger>().To<ChestTutorial>();  // the order of these lines is theirs
struct ITutorialTrigger : Interface {
  virtual Subscription Listen(SignalBus& signalBus, std::function<void(const std::string& id)> show) = 0;
  virtual void OnPreloaderFinished() {}
  virtual std::vector<std::string> Answers() const = 0;  // all tutorials that it may ask for, for the content check
};

template <class T>
class BaseTutorialTrigger : public ITutorialTrigger {
 public:
  virtual std::string OnSignalRaised(const T& signal) = 0;  // the tutorial to show; empty for none

  Subscription Listen(SignalBus& signalBus, std::function<void(const std::string& id)> show) override {
    return signalBus.On<T>([this, show = std::move(show)](const T& signal) { show(OnSignalRaised(signal)); });
  }
};

// Lets every trigger listen from the start on. The first that answers one signal wins, for only one tutorial plays.
class MapTutorialsSignalsInstaller final : public IInitializable {
 public:
  void Inject(Injector& needs);
  void Initialize() override;

 private:
  void TryToShowTutorial(const std::string& id);
  IMapTutorialsManager& GetIMapTutorialsManager();

  std::shared_ptr<Container> project;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IMapTutorialsManager> tutorials;
  std::vector<std::shared_ptr<ITutorialTrigger>> triggers;
  std::vector<Subscription> listening;
};

}  // namespace lumora
