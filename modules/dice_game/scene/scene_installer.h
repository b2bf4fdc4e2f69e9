#pragma once
#include <memory>

#include "engine/objects/scenes.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "modules/dice_game/rules/gameplay_manager.h"
#include "modules/dice_game/scene/settings_panel.h"

namespace lumora::yatzy {

inline constexpr const char* DiceGameBundle = "dice_game_module";

// In the place of the puzzle: whatever the level, its game is the dice game.
class YatzySceneLoaderViewManager : public ILevelViewManager {
 public:
  static constexpr const char* SceneName = "YatzyGameScene";

  void Inject(Injector& needs);
  void LoadLevel(const Level& level) override;

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
};

// As long as the scene is there, its own panel answers for the game's settings.
class YatzySceneInstaller final : public SceneInstaller {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void InstallBindings(Container& scene) override;
  void Destroyed() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<YatzyGameplayManager> gameplayManager;
  Ref<SettingsViewManager> settingsPanel;
  std::shared_ptr<Container> projectContainer;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISettingsViewManager> isettingsViewManager;  // the one from before
};

}  // namespace lumora::yatzy
