/*
 * Loads the dice scene for whatever level is asked for and wires the scene's services. The
 * installer binds the scene's own objects, loads the game's bundle and lends its settings panel to
 * the project container, until Destroyed puts the former one back.
 */
#include "modules/dice_game/scene/scene_installer.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "framework/module_frame/bindings.h"

namespace lumora::yatzy {

// --- into the scene

void YatzySceneLoaderViewManager::Inject(Injector& needs) {
  needs(world);
  needs(signalBus);
}

void YatzySceneLoaderViewManager::LoadLevel(const Level& level) {
  // Level and bus are copied into the callback, which thus needs neither this object nor the
  // caller's reference.
  world->Use<Scenes>().Load(SceneName, LoadMode::Single, [level, signals = signalBus](Container&) {
    signals->Fire(OnLevelStartedSignal{level});  // the map's panels hide
  });
}

// --- the scene's services

void YatzySceneInstaller::Describe(Fields& fields) {
  fields("gameplayManager", gameplayManager);
  fields("settingsPanel", settingsPanel);
}

void YatzySceneInstaller::Inject(Injector& needs) {
  needs(projectContainer, "ProjectContainer");
  needs(signalBus);
  needs(isettingsViewManager);
}

void YatzySceneInstaller::InstallBindings(Container& scene) {
  // Stays empty: a shared_ptr made from it and a raw pointer owns nothing, so the containers never
  // delete objects that belong to the scene.
  const std::shared_ptr<void> ownedByScene;
  scene.Bind<YatzyGameplayManager>().Instance({ownedByScene, gameplayManager.Get()});
  projectContainer->Rebind<ISettingsViewManager>().Instance({ownedByScene, settingsPanel.Get()});
  Keep(signalBus->On<OpenSettingsButtonClickedSignal>([this](auto&) { settingsPanel->Show(); }));
  LoadFrom(scene, DiceGameBundle);
}

// Without this the project container would keep a bare pointer to a panel that goes with the
// scene.
void YatzySceneInstaller::Destroyed() {
  projectContainer->Rebind<ISettingsViewManager>().Instance(isettingsViewManager);
}

void YatzySceneInstaller::CheckContent(ContentCheck& check) const {
  check.MustCall(*settingsPanel, "OnOpenSettingsClick");  // its own button is none of the panel's
}

}  // namespace lumora::yatzy
