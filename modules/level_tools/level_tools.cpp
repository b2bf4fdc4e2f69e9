#include "modules/level_tools/level_tools.h"

#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/replays/match3_player.h"

namespace lumora {

void LevelTools::Inject(Injector& needs) {
  needs(world);
  needs(container);
  needs(player);
  needs.Optional(tool);
  config = std::make_shared<ZudaDerLevelConfigEntity>();
  config->Match3Level = std::make_shared<puzzle::Match3Level>();
  loading = world->Use<Scenes>().loaded.On([this](const std::string& scene, LoadMode) {
    if (scene == Match3Player::SceneName && !player->IsActive()) SetUp(*world->First<Match3Controller>());
  });
}

void LevelTools::OpenMap() {
  if (tool->kind != LevelTool::Kind::Picker) return LoadLevel(config);
  world->Use<Scenes>().Load(PickerScene);
}

void LevelTools::Pick(int builtInLevel) {
  picked = builtInLevel;
  LoadLevel(config);
}

void LevelTools::LoadLevel(const Level&) {
  player->Stop();
  world->Use<Scenes>().Load(tool->kind == LevelTool::Kind::File ? EditorScene : Match3Player::SceneName);
}

void LevelTools::SetUp(Match3Controller& board) const {
  if (tool->kind == LevelTool::Kind::Replay) return board.SetReplay(tool->replayIndex);
  board.SetLevel(picked);
  board.takesCheats = true;
}

void LevelTools::OnLevelExit(const GameFieldExitFlowParametrizedSignal&) {
  if (tool->kind != LevelTool::Kind::Picker) return world->AskToQuit();
  container->Get<ILoadingViewManager>()->Show({LoadingContextEntity::DIRECTION_TO_MAP, nullptr},
                                              [this](BasePopup*) { OpenMap(); });
}

}  // namespace lumora
