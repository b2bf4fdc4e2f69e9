/*
 * Puts the loading of scenes, and the question whether a name can be loaded, behind interfaces
 * that pass on to the Scenes of the injected world.
 */
#pragma once
#include <memory>
#include <string>

#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/contracts/services.h"

namespace lumora {

// The engine's loader, whose scenes get a container inside the project's.
class ContainerSceneLoaderWrapper : public ISceneLoader {
 public:
  // Has to run before the first load, because world is null until then.
  void Inject(Injector& needs) { needs(world); }
  std::shared_ptr<SceneLoad> LoadScene(const std::string& scene, LoadMode mode) override {
    return world->Use<Scenes>().Load(scene, mode);
  }
  std::shared_ptr<SceneLoad> LoadSceneAsync(const std::string& scene, LoadMode mode) override {
    return world->Use<Scenes>().LoadAsync(scene, mode);
  }

 private:
  std::shared_ptr<World> world;
};

class SceneLoaderValidator : public ISceneLoaderValidator {
 public:
  void Inject(Injector& needs) { needs(world); }
  // SceneManager asks this before it announces a load, so an unknown name causes no signal.
  bool IsValid(const std::string& scene) override { return world->Use<Scenes>().CanLoad(scene); }

 private:
  std::shared_ptr<World> world;
};

}  // namespace lumora
