#include "base/zembla_logger.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "modules/map_icons/map_icons_view_manager.h"

namespace lumora {
namespace {

class LoadMapIconsViewCommand : public BaseCommand {
 public:
  void Inject(Injector& needs) {
    needs(container);
    needs(assets);
    needs(icons);
  }
  std::string Description() const override { return "Loading map icons"; }
  Routine Execute() override {
    assets->LoadAsync<Template>(
        "MapIconsView",
        [this](std::shared_ptr<Template> view) {
          LetGo(*assets);
          Object* const parent = MainInstaller::ObjectIn(*container->Get<World>());
          icons->SetView(*Instantiate(*container, *view, parent).Get<MapIconsView>());
          FireOnCompleteEvent();
        },
        [this](const std::exception& error) {  // the game goes on without icons
          ZemblaLogger::LogError(error);
          FireOnCompleteEvent();
        });
    co_return;
  }

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<IAssetsManagerAsync> assets;
  std::shared_ptr<MapIconsViewManager> icons;
};

template <class Signal, bool show>
void ShowIconsOn(Container& module) {
  Handle<Signal>(module, [](Container& module, auto&) { module.Get<MapIconsViewManager>()->ShowIcons(show); });
}

struct MapIconsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "map_icons_module");
    Provide<MapIconsViewManager, IMapIconsManager>(module);
    AddCommand<LoadMapIconsViewCommand>(module);
    ShowIconsOn<OnMapEnteredSignal, true>(module);
    ShowIconsOn<OnRegionsEnteredSignal, true>(module);
    ShowIconsOn<OnLevelsEnteredSignal, true>(module);
    ShowIconsOn<OnLevelStartedSignal, false>(module);
  }
};

}  // namespace

ModuleLibrary MapIconsModule() { return Library<MapIconsProjectInstaller, MapIconsView>("Zembla-Modules-MapIcons"); }

}  // namespace lumora
