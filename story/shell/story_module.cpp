/*
 * Binds the story's services and commands, and connects the game's signals with the loading of
 * maps. VarovUvazedeModule names the classes, and its installer sets up the handlers when the
 * module is installed. Those handlers either show a loading screen with a command that loads the
 * map, or read assets ahead so that such a screen has less to wait for. What to read ahead is
 * taken from the player's stored progress.
 */
#include "engine/assets/assets.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"
#include "story/groundwork/editor_models.h"
#include "story/groundwork/game_config.h"
#include "story/groundwork/story_assets.h"
#include "story/groundwork/utilities/grayscale.h"
#include "story/groundwork/utilities/scene_loading.h"
#include "story/map/map_classes.h"
#include "story/missions/behaviours/behavior_controller.h"
#include "story/missions/mission_classes.h"
#include "story/missions/progress/story_profile.h"
#include "story/missions/script_controller.h"
#include "story/shell/action_model_factory.h"
#include "story/shell/app_services.h"
#include "story/shell/entry_point.h"
#include "story/shell/story_commands.h"
#include "story/story_modules.h"
#include "story/ui/decorations/controllers.h"
#include "story/ui/scene_effects/scene_effects.h"

namespace lumora {
namespace {

// Shows a loading screen, which runs this command among its own.
template <class Command>
void LoadMapBehindScreen(Container& module, const std::string& reason, std::shared_ptr<Command> command) {
  Container& project = ProjectOf(module);
  // Bound only for this one screen. The callback below removes it again; otherwise a later screen
  // would find the old command among its own.
  project.Bind<ICommand>().Instance(std::move(command));
  // The weak pointer lets the project go while the screen is still open; the callback then has
  // nothing left to unbind.
  module.Get<ILoadingViewManager>()->Show({reason, nullptr}, {}, [weak = project.weak_from_this()](BasePopup*) {
    if (const auto project = weak.lock()) project->UnbindTo<ICommand, Command>();
  });
}

LocalAssetBundlesService BundlesOfStory(Container& module) {
  const auto config = module.Get<World>()->Use<Assets>().Load<GameConfigModel>(GameConfigModel::Path);
  return LocalAssetBundlesService(config.get(), &module);
}

void Prepare(Container& module, const std::string& asset, AssetBundle::Ahead what = AssetBundle::Ahead::Everything) {
  AssetBundle* const holder = module.Get<World>()->Use<Assets>().FindHolder(asset);
  // An asset without a holder is passed over silently, since reading ahead is only a help.
  if (holder) holder->Prepare(asset, nullptr, what);
}

// Reads and unpacks the map that the player saw last, where the story most likely goes on, and the people there. A
// wrong guess costs nothing but time.
void PrepareMap(Container& module) {
  const auto progress = module.Get<IPlayerProfileManager>()->GetOrEmpty<StoryProgressPlayerProfile>();
  // The check for emptiness also protects std::prev below, which must not step back from the end
  // of an empty map.
  if (progress->CameraPositions.Empty() || !module.Get<World>()->Use<Assets>().usesThreads) return;
  // The last key in the map's order stands for the scene.
  const std::string& scene = std::prev(progress->CameraPositions.end())->first;
  const std::string path = std::string(SceneFolder) + scene;
  const LocalAssetBundlesService bundles = BundlesOfStory(module);
  // Opens the bundles only if nothing holds the scene yet. It has to happen before the Prepare at
  // the end, which looks for that holder.
  if (!module.Get<World>()->Use<Assets>().FindHolder(path)) bundles.OpenBundlesOf(scene);
  // People first: the map's loading waits for the scene, and not for them.
  for (const NpcModelEntity& person : progress->NpcModels) {
    // People of other scenes are skipped, and so is anyone for whom no bundle is opened.
    const auto bundle = person.SceneName == scene ? bundles.OpenCharacter(person.NpcID) : nullptr;
    if (bundle) bundle->Prepare(person.NpcID, nullptr);
  }
  Prepare(module, path);
}

// Ahead of the loading screens that need them.
void PrepareAhead(Container& module) {
  Handle<OnQVSDKInitCompletedSignal>(module, [](Container& module, const auto&) {
    Prepare(module, "MainStory", AssetBundle::Ahead::Documents);  // it names pictures of all maps
    PrepareMap(module);
  });
  // Progress may have changed since the start, so the guess is made again after each completed
  // level.
  Handle<OnLevelCompletedSignal>(module, [](Container& module, const auto&) { PrepareMap(module); });
}

void VarovUvazedeSignalsInstaller(Container& module) {
  Handle<GameFieldExitFlowParametrizedSignal>(module, [](Container& module, const auto&) {
    // Called before the screen is shown, so that reading is already requested when the screen's
    // command asks for the map.
    PrepareMap(module);
    LoadMapBehindScreen(module, LoadingContextEntity::DIRECTION_TO_MAP, module.Make<PreloadVarovUvazedeSceneCommand>());
  });
  Handle<OnLoadSceneForMissionSignal>(module, [](Container& module, const auto& signal) {
    const auto command = module.Make<LoadSceneForNextMissionCommand>();
    // Has to be filled before the screen gets the command, because LoadMap takes the scene's name
    // from it.
    command->Data = signal;
    LoadMapBehindScreen(module, "toNextMap", command);
  });
  Handle<SetMissionsSuspendedStateSignal>(module, [](Container& module, const auto& signal) {
    // Without a controller the signal has no effect, and a controller made later does not learn of
    // it here.
    if (auto* story = module.Get<World>()->First<VarovUvazedeScriptController>())
      story->SetSuspendedState(signal.IsSuspended);
  });
}

struct VarovUvazedeProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    // Lets code that knows only the project reach this module's bindings by name.
    project.Bind<Container>(VarovUvazedeModuleContainer).Instance(module.Unowned());
    module.Bind<ActionModelFactory>().ToSelf().Single();
    // One class stands behind both contracts, so whoever asks for IServices can cast the result to
    // AppServices.
    Provide<AppServices, IServices, IStoryServices>(module);
    AddCommand<PreloadVarovUvazedeSceneCommand>(module);
    VarovUvazedeSignalsInstaller(module);
    PrepareAhead(module);
    // Opens the bundles of a scene that Scenes reports as missed. Binding the subscription as a
    // value leaves it in the module's container, whose reference the handler uses.
    module.Bind<Subscription>().Value(module.Get<World>()->Use<Scenes>().missed.On(
        [&module](std::string_view scene) { BundlesOfStory(module).OpenBundlesOf(scene); }));
    InstallBehaviors(module);
  }
};

}  // namespace

// The installer stands first in the list, followed by the classes of this module; the Add calls
// extend the same library with those of the missions, the map, the decorations and the scene
// effects. A class left out of all of them is not part of the module.
ModuleLibrary VarovUvazedeModule() {
  ModuleLibrary library = Library<VarovUvazedeProjectInstaller, EntryPoint, GameConfigModel, NameConfigModel,
                                  BundleSceneLoader, GrayscaleImage, GrayscaleText>("Zembla-Modules-VarovUvazede");
  AddMissionClasses(library);
  AddMapClasses(library);
  AddDecorationClasses(library);
  AddSceneEffectClasses(library);
  return library;
}

}  // namespace lumora
