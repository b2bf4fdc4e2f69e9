#pragma once
#include <memory>

#include "engine/geometry/curve.h"
#include "engine/objects/template.h"
#include "framework/module_frame/modules_settings.h"
#include "modules/shell_game/game_controller.h"

namespace lumora::shell_game {

struct ShellGameSettings {
  std::shared_ptr<Template> ChestTemplate, CharTemplate;
  bool UseQVRepositoryShellGameEntity = true;  // else the built-in game is played in any case
  lumora::shell_game::ShellGameEntity ShellGameEntity;
  void Describe(Fields& fields);
};

struct ShuffleAnimationSettings {
  Curve AnimationCurve;  // how far beside the straight way, over the swap; 0 at both ends
  float Magnitude = 0;   // world units at 1
  void Describe(Fields& fields);
};

struct RewardFlyAnimationSettings {
  Curve MovementX, MovementY, MovementZ;  // how much of the way is made, over the flight; without keys it is even
  float FlyDuration = 1;                  // seconds
  void Describe(Fields& fields);
};

struct ToggleableGroupSettings {
  std::shared_ptr<Template> CheckMarkTemplate, CrossTemplate;
  void Describe(Fields& fields);
};

// All that can be tuned, in one document.
class GameSettingsInstaller final : public BaseScriptableObjectInstaller {
 public:
  GameControllerSettings GameController;
  ShellGameSettings ShellGame;
  BoardSettings Board;
  RewardsManagerSettings RewardsManager;
  ShufflerSettings Shuffler;
  ShuffleAnimationSettings ShuffleAnimation;
  RewardFlyAnimationSettings RewardFlyAnimation;
  ToggleableGroupSettings ToggleableGroup;

  void Describe(Fields& fields) override;
  void InstallBindings(Container& scene) override;
};

}  // namespace lumora::shell_game
