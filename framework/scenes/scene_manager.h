#pragma once
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/objects/scenes.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "framework/routines/async_processor.h"

namespace lumora {

// Every scene that was asked for since the start, for error reports:  GetWorld().Use<SceneHistory>().GetHistory()
class SceneHistory {
 public:
  explicit SceneHistory(World& world) : world(world) {}
  void AddScene(const std::string& name, bool async);
  void Finish(const std::string& name);  // the first entry of this name
  std::string GetHistory() const;

  int sceneManagers = 0;

 private:
  struct SceneData {
    std::string SceneName;
    double StartTime = 0;
    bool Async = false, FinishLoading = false;
  };
  World& world;
  std::vector<SceneData> history;
};

// The one door through which modules load scenes.
class SceneManager : public ISceneManager {
 public:
  void Inject(Injector& needs);
  // A scene that the game does not have, or a broken one, is logged, and nobody is called back.
  void Load(const std::string& scene, LoadMode mode, Callback onLoaded) override;
  void LoadAsync(const std::string& scene, LoadMode mode, Callback onLoaded) override;
  Object* GetRoot() override { return sceneContext.Get(); }

 private:
  std::shared_ptr<SceneLoad> Start(const std::string& scene, LoadMode mode, bool async);
  void OnLoaded(const std::string& scene);

  struct Waiting {
    std::shared_ptr<SceneLoad> load;
    Callback callback;
  };
  std::shared_ptr<World> world;
  std::shared_ptr<ISceneLoader> sceneLoader;
  std::shared_ptr<ISceneLoaderValidator> sceneLoaderValidator;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  Ref<Object> sceneContext;
  std::deque<Waiting> sceneCallbacks;
  Subscription loaded;
};

}  // namespace lumora
