#include "framework/module_frame/main_installer.h"

#include "engine/assets/assets.h"
#include "engine/objects/scenes.h"
#include "framework/cache/scene_objects_cache.h"
#include "framework/contracts/signals.h"
#include "framework/module_frame/button_signals_factory.h"
#include "framework/module_frame/install_modules.h"
#include "framework/module_frame/modules_settings.h"
#include "framework/routines/async_processor.h"

namespace lumora {
namespace {

void BindServices(Container& project, World& world) {
  project.Bind<World>().Instance({std::shared_ptr<void>(), &world});
  project.Bind<ClassTable>().Instance({std::shared_ptr<void>(), &world.Use<Assets>().classes});
  project.Bind<SignalBus>().ToSelf().Single();
  project.Bind<AsyncProcessor>().By(OnNewObject<AsyncProcessor>("AsyncProcessor")).Single();
  project.Bind<IAsyncProcessor>().From<AsyncProcessor>(project).Single();
  project.Bind<ButtonSignalsFactory>().ToSelf().Single();
  project.Bind<ISceneObjectsCache>().To<SceneObjectsCache>().Single();
  project.Bind<Container>("ProjectContainer").Instance(project.Unowned());
}

}  // namespace

Container& MainInstaller::Install(World& world, ModuleLibraries list,
                                  std::shared_ptr<ModulesSettingsInstaller> settings) {
  Object& object = world.Create(ObjectName);
  world.MoveToScene(object, world.PersistentScene());
  const std::shared_ptr<Container> project = Container::New();
  world.PersistentScene().container = project;
  world.Use<Scenes>().project = project;
  BindServices(*project, world);

  Assets& assets = world.Use<Assets>();
  const auto libraries = std::make_shared<ModuleLibraries>(std::move(list));
  project->Bind<ModuleLibraries>().Instance(libraries);
  AddClasses(*libraries, assets.classes);
  if (!settings) settings = ModulesSettingsInstaller::Default(assets);
  lumora::Install(*settings, *project);

  SignalBus& signals = *project->Get<SignalBus>();
  signals.Declare<MainInstallerBindingsCompletedSignal>();
  DeclareContractSignals(signals);
  for (const ModuleLibrary& library : *libraries)
    for (const auto declare : library.declareSignals) declare(signals);

  for (const ModuleInstaller* installer : SortedInstallers(*libraries, *project->Get<ModulesSettings>()))
    RunInstaller(*installer, *project);
  project->Start();
  AddInjected<MainInstaller>(*project, object);
  return *project;
}

Object* MainInstaller::ObjectIn(World& world) { return world.PersistentScene().top->FindChild(ObjectName); }

void MainInstaller::Start() {
  GetWorld().PersistentScene().container->Get<SignalBus>()->Fire(MainInstallerBindingsCompletedSignal{});
}

Object& NewProjectObject(Container& container, std::string name) {
  World& world = *container.Get<World>();
  return world.Create(std::move(name), MainInstaller::ObjectIn(world));
}

}  // namespace lumora
