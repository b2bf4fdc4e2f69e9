#pragma once
#include <cstdio>
#include <functional>
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "puzzle/view/level_end.h"

namespace lumora {

class Match3Controller;
class Match3Player;
class World;

// The tool that the program was started for. Bound in the project's container; without one, it is the picker.
struct LevelTool {
  enum class Kind { Picker, File, Replay };
  Kind kind = Kind::Picker;
  int levelNumber = 0;  // what the board shows for the file or the replay

  // --- File
  std::function<std::shared_ptr<puzzle::Match3Level>()> readLevel;  // a new one for each attempt
  bool debugs = false;
  std::function<void(const std::string&)> print = [](const std::string& text) { std::puts(text.c_str()); };

  // --- Replay
  int replayIndex = 0;
};

// Stands in for the map, the way into a level and the player's progress: whatever would lead to the map leads back to
// the picker or ends the program, another attempt plays the same level, and nothing is ever completed.
class LevelTools : public IMapViewManager, public PlaceholderGameLevelManager {
 public:
  static constexpr const char* PickerScene = "LevelSelect";
  static constexpr const char* EditorScene = "LevelEditor";

  void Inject(Injector& needs);

  const LevelTool& Tool() const { return *tool; }
  void Pick(int builtInLevel);
  std::shared_ptr<ZudaDerLevelConfigEntity> Config() const { return config; }  // for the popups

  void OpenMap() override;  // when start-up is over
  void LoadLevel(const Level&) override;
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&);

  int GetCurrentLevelIndex() override { return tool->kind == LevelTool::Kind::Picker ? picked : tool->levelNumber; }
  Level GetCurrentLevel() override { return config; }

 private:
  void SetUp(Match3Controller& board) const;

  std::shared_ptr<World> world;
  std::shared_ptr<Container> container;
  std::shared_ptr<Match3Player> player;
  std::shared_ptr<LevelTool> tool = std::make_shared<LevelTool>();
  std::shared_ptr<ZudaDerLevelConfigEntity> config;
  int picked = 0;
  Subscription loading;
};

}  // namespace lumora
