/*
 * Loads scenes and reports the start, progress and completion. SceneLoadService needs Initialize
 * before LoadScene; it passes a name to its loader, whose events come back to update the scene
 * fields and call the one-time listeners. BundleSceneLoader works apart from these and takes its
 * scene out of a bundle.
 */
#include "story/groundwork/utilities/scene_loading.h"

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "story/groundwork/path_helper.h"
#include "story/groundwork/utilities/thread_tools.h"

namespace lumora {

DefaultSceneLoader::DefaultSceneLoader(World& world)
    : world(world), loads(world.Use<Scenes>().loaded.On([this](auto&, auto) { LoadCompleteEvent.Fire(); })) {}

void DefaultSceneLoader::LoadScene(const std::string& name) {
  LoadStartEvent.Fire();
  world.Use<Scenes>().Load(name);
}

void DefaultSceneLoader::LoadSceneWithTransition(const std::string& name) {
  LoadStartEvent.Fire();
  // self turns null if the loader dies midway; the load still runs to its end, only without
  // progress.
  world.Use<ThreadTools>().StartRoutine([self = Ref(this), &scenes = world.Use<Scenes>(), name]() -> Routine {
    const std::shared_ptr<SceneLoad> load = scenes.LoadAsync(name);
    // Holds the ready scene back until its last progress has been told.
    load->mayActivate = false;
    while (true) {
      if (self) self->LoadProgressEvent.Fire(load->Progress());
      if (load->isReady || load->isDone) break;
      co_await Seconds(PROGRESS_UPDATE_DELAY);
    }
    load->mayActivate = true;
  });
}

static void CallOnce(SceneLoadService::Listeners& listeners) {
  // The list is emptied first, so a listener added during these calls waits for the next event.
  for (const auto& listener : std::exchange(listeners, {})) listener();
}

void SceneLoadService::Initialize(std::shared_ptr<IBaseSceneLoader> loader) {
  listening.clear();
  sceneLoader = std::move(loader);
  for (const auto& listener : LoadProgressEvent) listening.push_back(sceneLoader->LoadProgressEvent.On(listener));
  listening.push_back(sceneLoader->LoadStartEvent.On([this] { CallOnce(LoadStartEvent); }));
  listening.push_back(sceneLoader->LoadCompleteEvent.On([this] {
    // From Main with Lobby loading, PreviousScene becomes Main, CurrentScene Lobby and
    // LoadingScene None. A load begun elsewhere while LoadingScene is None makes None the current
    // one.
    PreviousScene = std::exchange(CurrentScene, std::exchange(LoadingScene, SceneName::None));
    CallOnce(LoadCompleteEvent);
  }));
}

void SceneLoadService::LoadScene(SceneName scene) {
  // Set before the loader is called, so that listeners to the start can read it.
  LoadingScene = scene;
  // The enumerator's value is the index, so the names must keep the order of the enum.
  sceneLoader->LoadSceneWithTransition(std::string(EnumNames<SceneName>[static_cast<size_t>(scene)]));
}

void BundleSceneLoader::Start() {
  Assets& assets = GetWorld().Use<Assets>();
  assets.UnloadAllBundles(true);
  const auto bundle =
      assets.OpenBundle(Device::Current().shippedFiles / PathHelper::ASSET_BUNDLES_FOLDER_NAME / BundleName);
  if (!bundle) return;  // the engine has said why
  const std::vector<std::string> scenes = bundle->Names(SceneFolder.substr(0, SceneFolder.size() - 1));
  if (scenes.empty()) return ZemblaLogger::LogError("Bundle is not scene bundle.");
  // The names found carry the folder in front, which is cut off here.
  GetWorld().Use<Scenes>().Load(scenes[0].substr(SceneFolder.size()));
}

}  // namespace lumora
