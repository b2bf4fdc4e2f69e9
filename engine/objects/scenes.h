#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/time/routine.h"

namespace lumora {

class AssetBundle;
class Template;
struct Scene;
struct TemplateSources;

// Binds the services of a scene, and can be set up by its document: fields may refer to the scene's objects. Lives on
// the object "SceneContext".
class SceneInstaller : public Component {
 public:
  virtual void InstallBindings(Container& scene) = 0;
};

enum class LoadMode {
  Single,   // takes the place of all scenes but the persistent one
  Additive  // comes beside them
};

// Where scenes stand among the built-in resources, and in a bundle.
inline constexpr std::string_view SceneFolder = "scenes/";
// All objects of a scene, not yet in the world. Throws JsonError at the place of a mistake.
std::shared_ptr<Template> ReadScene(World& world, const Json& document, const TemplateSources& sources);

// A load on its way.
struct SceneLoad {
  std::string name;
  LoadMode mode = LoadMode::Single;
  bool mayActivate = true;  // false holds the scene back when it is ready, until it becomes true
  bool isReady = false;     // read, and only waits for mayActivate
  bool isDone = false;      // the scene runs, or it could not be loaded
  bool failed = false;
  float Progress() const { return isDone ? 1.0f : isReady ? 0.9f : 0.0f; }
};
inline Wait Done(std::shared_ptr<SceneLoad> load) {
  return Done([load] { return load->isDone; });
}

// Loads scenes by name: GetWorld().Use<Scenes>().Load("Garden"). A scene is the asset "scenes/NAME" of the built-in
// resources or of an open bundle, a template document whose children are the scene's roots, with one key more:
//
//   {
//     "installers": ["GardenInstaller", {"class": "GameInstaller", "camera": "Main Camera"}],
//     "children": [{"name": "Main Camera", ...}, {"name": "Canvas", ...}]
//   }
//
// Whatever is asked for takes effect at the beginning of the next frame, since the caller is often a part of the scene
// that goes. Then, in this order: the old scenes end (routines, tweens, subscriptions, objects, container); the new
// scene's container, a child of the project's, gets the extra bindings and those of the installers; what is bound as
// Eager is built; every component gets its needs, parents first; the objects become active (Created); the container
// starts. The active scene is the last one loaded in single mode. A component that lacks a service is logged and
// removed, and its object is switched off.
class Scenes {
 public:
  using Bindings = std::function<void(Container& scene)>;

  explicit Scenes(World& world);
  ~Scenes();

  // The parent of every scene's container.
  std::shared_ptr<Container> project;

  bool CanLoad(std::string_view name) const;
  // A scene that is missing or broken is logged, and the game goes on in the old one.
  std::shared_ptr<SceneLoad> Load(std::string name, LoadMode mode = LoadMode::Single, Bindings extra = {});
  // The same, once other threads have unpacked the scene's pictures: the old scene runs on smoothly meanwhile.
  std::shared_ptr<SceneLoad> LoadAsync(std::string name, LoadMode mode = LoadMode::Single, Bindings extra = {});
  void Unload(std::string name);  // of several with this name the one loaded first; the last scene left stays
  const std::string& ActiveName() const;

  Event<const std::string& /*name*/, LoadMode> loaded;  // whoever loaded it
  Event<std::string_view /*name*/> missed;              // is nowhere: a handler may open its bundle

 private:
  struct Pending;
  std::shared_ptr<SceneLoad> Add(std::string name, LoadMode mode, Bindings extra, std::shared_ptr<bool> prepared);
  AssetBundle* HolderOf(std::string_view name) const;
  void Step();
  bool Read(Pending& next);
  void Activate(Pending& next);

  World& world;
  std::vector<Pending> pending;
  std::vector<std::string> leaving;
  Subscription step;
};

}  // namespace lumora
