#pragma once
#include <memory>

#include "engine/objects/object.h"

namespace lumora {

class AppServices;
class GameStateMachine;
struct IServices;

// Brings a map to life, and steps its services in every frame. The scene of a map is
//
//   {"children": [
//     {"name": "Main Camera", "components": [{"class": "Camera"}, {"class": "CameraController", ...}]},
//     {"name": "Map", "components": [{"class": "EntryPoint"}],
//      "children": [{"name": "IsometricWorld", "components": [{"class": "IsometricWorld"}], "children": [...]}]}]}
//
// The map plays from its third frame on. While the engine is not playing, its states are an editor's to step, and
// without the story's module it makes its own services.
class EntryPoint final : public Component {
 public:
  void Initialize(std::shared_ptr<AppServices> services);  // in place of those that it has; the states begin anew
  void Reload();                                           // the same with its own
  AppServices* GetCurrentGameServices() const { return currentGameServices.get(); }
  GameStateMachine* StateMachine() const { return gameStateMachine.get(); }  // both are null while it is inert

  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Update() override;
  void LateUpdate() override;
  void Destroyed() override;

 private:
  std::shared_ptr<AppServices> injectedServices, currentGameServices;
  std::shared_ptr<GameStateMachine> gameStateMachine;
};

// What tools may set; no map reads it.
struct App {
  static inline std::weak_ptr<IServices> TestEditorServices;
  static void Initialize(IServices&) {}
};
struct Config {
  static inline bool DebugMode = false;
};
struct GameplayModel;
// Unused in this game.
struct AppGameplay {
  std::shared_ptr<GameplayModel> Model;
};

}  // namespace lumora
