/*
 * Runs the loading of a map as a command that completes when the mission's assets are reported
 * loaded. Execute first listens for that signal, then makes sure that the story can be read, and
 * leaves the loading itself to LoadMap of the derived class.
 */
#include "story/shell/story_commands.h"

#include <stdexcept>

#include "engine/assets/assets.h"
#include "engine/graphs/graph_asset.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "story/missions/script_controller.h"

namespace lumora {

void MapLoadingCommand::Inject(Injector& needs) { needs(container); }

Routine MapLoadingCommand::Execute() {
  // Subscribed before LoadMap, so a signal fired during it is not missed.
  waiting = container->Get<SignalBus>()->On<OnAssetsForMissionLoadedSignal>([this](const auto&) {
    waiting = {};
    FireOnCompleteEvent();
  });
  World& world = *container->Get<World>();
  if (!world.First<VarovUvazedeScriptController>()) {
    // The callback shares ownership of the flag, so it can still write to it after this routine is
    // gone.
    const auto isRead = std::make_shared<bool>(false);
    world.Use<Assets>().Resources().Prepare(
        "MainStory", [isRead] { *isRead = true; }, AssetBundle::Ahead::Documents);
    while (!*isRead) co_await NextFrame();
  }
  LoadMap();
  co_await NextFrame();
}

void PreloadVarovUvazedeSceneCommand::LoadMap() {
  World& world = *container->Get<World>();
  // A controller that already exists goes on with its story; a new one is made from the graph only
  // when there is none.
  if (auto* story = world.First<VarovUvazedeScriptController>()) return story->LoadCurrentVarovUvazedeScene();
  const auto graph = world.Use<Assets>().Load<GraphAsset>("MainStory");
  if (!graph) throw std::runtime_error("There is no story \"MainStory\"");
  VarovUvazedeScriptController::Create(*container, *graph).LoadProgress();
}

void LoadSceneForNextMissionCommand::LoadMap() {
  container->Get<ISceneManager>()->LoadAsync(Data.SceneName, LoadMode::Single, {});
}

}  // namespace lumora
