#include "puzzle/view/replays/match3_player.h"

#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {

void Match3Player::Inject(Injector& needs) { needs(world); }

void Match3Player::PlayLevel(std::shared_ptr<puzzle::Match3Level> newLevel) {
  actions.clear();
  level = std::move(newLevel);
  Scenes& scenes = world->Use<Scenes>();
  loading = scenes.loaded.On([this](const std::string& name, LoadMode) {
    if (name == SceneName) OnSceneLoaded();
  });
  scenes.LoadAsync(SceneName, LoadMode::Additive);
  isActive = true;
  OnPlay.Fire(true);
}

void Match3Player::OnSceneLoaded() {
  loading.End();
  if (!isActive) return world->Use<Scenes>().Unload(SceneName);  // stopped meanwhile
  Scene& scene = *world->FindScene(SceneName);
  world->SetActiveScene(scene);  // what the game makes goes with it
  Match3Controller& board = *scene.top->InChildren<Match3Controller>();
  collecting = board.ActionTaken.On([this](const auto& action) { actions.push_back(action); });
  OnLoaded.Fire(board);
}

void Match3Player::Stop() {
  if (!std::exchange(isActive, false)) return;
  collecting.End();
  if (world->FindScene(SceneName)) world->Use<Scenes>().Unload(SceneName);
  OnPlay.Fire(false);
}

}  // namespace lumora
