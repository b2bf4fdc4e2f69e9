#include "base/ordered_map.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

// Finds cameras by the names of their objects, which it remembers, and moves them.
class CameraViewManager : public ICameraViewManager {
 public:
  void Inject(Injector& needs) { needs(world); }

  Camera* FindCamera(const std::string& name) override {
    Ref<Camera>& camera = cameras[name];
    if (!camera)
      if (Object* const object = world->Find(name)) camera = object->Get<Camera>();
    return camera.Get();
  }

  void MoveTo(Vec3 position, float seconds, Callback onComplete, const std::string& name) override {
    Camera* const camera = FindCamera(name);
    if (!camera) return Call(onComplete);  // nobody waits for a camera that is not there
    tween::Move(camera->Owner(), position, seconds).OnComplete(std::move(onComplete));
  }

 private:
  std::shared_ptr<World> world;
  OrderedMap<std::string, Ref<Camera>> cameras;
};

struct CameraProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<CameraViewManager, ICameraViewManager>(module);
  }
};

}  // namespace

ModuleLibrary CameraModule() { return Library<CameraProjectInstaller>("Zembla-Modules-Camera"); }

}  // namespace lumora
