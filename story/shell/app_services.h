#pragma once
#include <functional>
#include <map>
#include <memory>
#include <typeindex>

#include "base/type_name.h"
#include "base/zembla_logger.h"
#include "engine/objects/object.h"
#include "story/groundwork/services.h"

namespace lumora {

class Container;

// Makes the services of a map scene, set by set, as the scene's entry point asks for them.
class AppServices : public IServices {
 public:
  AppServices() = default;
  explicit AppServices(Component& entryPoint) : entryPoint(entryPoint) {}  // an editor's, without the game's modules
  void Inject(Injector& needs);

  std::shared_ptr<IPlayerProfileManager> PlayerProfile() const override;
  std::string GetCurrentSceneName() const override;
  int CurrentTimeSec() const override;

  // --- in the order of a scene's life
  void SetEntryPoint(Component& component) { entryPoint = component; }
  void InitializeConfigService();
  void InitializeGameServices();
  void ReloadGameServices();        // in place of that, when the scene starts again
  void InitializeEditorServices();  // or this: no camera, bundles or progress
  void SetupUpgradeMissionView();   // the choice of a look; with their module, also panels and speech bubbles
  void CompleteInjection() override;
  void Update();
  void Reload();  // takes the people away, and starts the scene again without loading it
  void Clear();
  void Destroy(IServices* next = nullptr);

  // --- services by their contracts, beside the sets
  template <class I, class Implementation>
  void Bind() {
    serviceMap[typeid(I)] = [] { return std::shared_ptr<I>(new Implementation()); };
  }
  template <class I>
  void CreateService(std::shared_ptr<I>& target) const {
    const auto found = serviceMap.find(typeid(I));
    if (found == serviceMap.end()) return ZemblaLogger::LogError("Service can not be created for " + TypeName<I>());
    target = std::static_pointer_cast<I>(found->second());
  }

 private:
  Container& Module() const;
  lumora::World& Engine() const;
  void MakeSceneServices();
  void MakeMapServices();

  std::shared_ptr<Container> module;
  Ref<Component> entryPoint;
  Subscription panelsOpening;
  std::map<std::type_index, std::function<std::shared_ptr<void>()>> serviceMap;
};

// Unused in this game.
struct AppStartService {
  void Initialize() {}
};

}  // namespace lumora
