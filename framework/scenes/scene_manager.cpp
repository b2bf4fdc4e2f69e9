/*
 * Loads scenes on request, announces their start and end as signals, and records the requests for
 * reports. Both kinds of load go through Start, which checks the name, fires the signal and calls
 * the loader. A plain load then waits in sceneCallbacks for the world's loaded event, while an
 * asynchronous one is awaited by the async processor. OnLoaded also hears of scenes that were
 * loaded without this class.
 */
#include "framework/scenes/scene_manager.h"

#include <algorithm>

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {

void SceneHistory::AddScene(const std::string& name, bool async) { history.push_back({name, world.clock.now, async}); }

void SceneHistory::Finish(const std::string& name) {
  // A name that was never recorded, as when others load the scene, changes nothing.
  const auto found = std::ranges::find(history, name, &SceneData::SceneName);
  if (found != history.end()) found->FinishLoading = true;
}

std::string SceneHistory::GetHistory() const {
  const auto flag = [](bool on) { return std::string(on ? "True" : "False"); };
  std::string text =
      "SceneManager info:\nCount scene managers were created: " + std::to_string(sceneManagers) + "\nStack:\n";
  for (size_t i = 0; i < history.size(); ++i) {
    const SceneData& scene = history[i];
    text += Compose("Scene name: {0}; Start load time: {1}; Index: {2}; Finish loading: {3}; Async: {4};\n",
                    {scene.SceneName, Json(scene.StartTime).Write(), std::to_string(i), flag(scene.FinishLoading),
                     flag(scene.Async)});
  }
  return text;
}

void SceneManager::Inject(Injector& needs) {
  needs(world);
  needs(sceneLoader);
  needs(sceneLoaderValidator);
  needs(signalBus);
  needs(asyncProcessor);
  ++world->Use<SceneHistory>().sceneManagers;
  loaded = world->Use<Scenes>().loaded.On([this](const std::string& scene, LoadMode) { OnLoaded(scene); });
}

std::shared_ptr<SceneLoad> SceneManager::Start(const std::string& scene, LoadMode mode, bool async) {
  if (!sceneLoaderValidator->IsValid(scene)) {
    ZemblaLogger::LogError("Can't load scene with name {0}", {scene});
    // Null tells both callers to drop the callback. No signal has been fired and no history entry
    // made by now.
    return nullptr;
  }
  signalBus->Fire(OnSceneStartedLoadingSignal{scene});
  auto load = async ? sceneLoader->LoadSceneAsync(scene, mode) : sceneLoader->LoadScene(scene, mode);
  world->Use<SceneHistory>().AddScene(scene, async);
  return load;
}

void SceneManager::Load(const std::string& scene, LoadMode mode, Callback onLoaded) {
  if (auto load = Start(scene, mode, false)) sceneCallbacks.push_back({std::move(load), std::move(onLoaded)});
}

void SceneManager::LoadAsync(const std::string& scene, LoadMode mode, Callback onLoaded) {
  const auto load = Start(scene, mode, true);
  if (!load) return;
  asyncProcessor->Wait(Done(load), [load, onLoaded = std::move(onLoaded)] {
    // The wait ends for a failed load too, so the flag decides. The captured pointer keeps the
    // load alive until then.
    if (!load->failed) Call(onLoaded);
  });
}

void SceneManager::OnLoaded(const std::string& scene) {
  sceneContext = world->Find("SceneContext");
  // Failed loads go first, or one of the same name could be taken for the load that has just
  // succeeded.
  std::erase_if(sceneCallbacks, [](const Waiting& waiting) { return waiting.load->failed; });
  const auto oldest =
      std::ranges::find(sceneCallbacks, scene, [](const Waiting& waiting) { return waiting.load->name; });
  // One event answers one request, the oldest of that name, so two loads of a scene are answered
  // in the order they were made.
  if (oldest != sceneCallbacks.end()) {
    // Taken out before the call, because the callback may load another scene, and adding to the
    // deque would invalidate the iterator.
    const Callback callback = std::move(oldest->callback);
    sceneCallbacks.erase(oldest);
    Call(callback);
  }
  signalBus->Fire(OnSceneLoadedSignal{scene});
  world->Use<SceneHistory>().Finish(scene);
}

}  // namespace lumora
