/*
 * Names the fields of the scene's settings for reading them as content, and hands the records to
 * the scene's container. Classes such as BoardController then receive their settings through
 * Inject.
 */
#include "modules/shell_game/scene_settings.h"

namespace lumora::shell_game {

void ShellGameSettings::Describe(Fields& fields) {
  fields("ChestTemplate", ChestTemplate);
  fields("CharTemplate", CharTemplate);
  fields("UseQVRepositoryShellGameEntity", UseQVRepositoryShellGameEntity);
  fields("ShellGameEntity", ShellGameEntity);
}
void ShuffleAnimationSettings::Describe(Fields& fields) {
  fields("AnimationCurve", AnimationCurve);
  fields("Magnitude", Magnitude);
}
void RewardFlyAnimationSettings::Describe(Fields& fields) {
  fields("MovementX", MovementX);
  fields("MovementY", MovementY);
  fields("MovementZ", MovementZ);
  fields("FlyDuration", FlyDuration);
}
void ToggleableGroupSettings::Describe(Fields& fields) {
  fields("CheckMarkTemplate", CheckMarkTemplate);
  fields("CrossTemplate", CrossTemplate);
}

void GameSettingsInstaller::Describe(Fields& fields) {
  fields("GameController", GameController);
  fields("ShellGame", ShellGame);
  fields("Board", Board);
  fields("RewardsManager", RewardsManager);
  fields("Shuffler", Shuffler);
  fields("ShuffleAnimation", ShuffleAnimation);
  fields("RewardFlyAnimation", RewardFlyAnimation);
  fields("ToggleableGroup", ToggleableGroup);
}

void GameSettingsInstaller::InstallBindings(Container& scene) {
  // Binds each record under its own type, stripped of the const and reference that the parameter
  // adds. The type is the key by which a class asks for its settings, so no two records passed
  // here should share one.
  const auto bind = [&](const auto&... records) {
    (scene.Bind<std::remove_cvref_t<decltype(records)>>().Value(records), ...);
  };
  bind(GameController, ShellGame, Board, RewardsManager, Shuffler, ShuffleAnimation, RewardFlyAnimation,
       ToggleableGroup);
}

}  // namespace lumora::shell_game
