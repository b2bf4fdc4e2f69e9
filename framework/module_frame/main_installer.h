#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/module_frame/module.h"

namespace lumora {

class ModulesSettingsInstaller;

// All modules stand.
struct MainInstallerBindingsCompletedSignal {};

// Holds the project container: the one that lives as long as the game, in which everything finds everything. What has
// no scene of its own stands below its object.
class MainInstaller final : public Component {
 public:
  static constexpr const char* ObjectName = "ProjectContext";

  // Binds the framework's services and runs the installers of all libraries that the settings leave in. Loading the
  // first scene may follow at once. Without settings it takes the default ones, and throws when there are none.
  static Container& Install(World& world, ModuleLibraries libraries,
                            std::shared_ptr<ModulesSettingsInstaller> settings = nullptr);

  static Object* ObjectIn(World& world);
  void Start() override;  // fires MainInstallerBindingsCompletedSignal, in the first frame
};

// For Binding::By: a new component on a new object below the project's.
//   module.Bind<PreloaderViewManager>().By(OnNewObject<PreloaderViewManager>("PreloaderViewManager")).Single();
Object& NewProjectObject(Container& container, std::string name);
template <std::derived_from<Component> T>
std::function<std::shared_ptr<T>(const Request&)> OnNewObject(std::string name) {
  return [name = std::move(name)](const Request& request) -> std::shared_ptr<T> {
    Component& made = AddInjectedOrDestroy(request.from, NewProjectObject(request.from, name), ClassInfo::Of<T>());
    return {std::shared_ptr<void>(), &static_cast<T&>(made)};
  };
}

}  // namespace lumora
