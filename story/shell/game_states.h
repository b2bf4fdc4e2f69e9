#pragma once
#include <array>
#include <memory>
#include <vector>

#include "base/event.h"

// A map's scene goes through Default (one frame), Config (until the configurations are there) and Play (until it ends).
namespace lumora {

class AppServices;
class GameInputController;
class Object;
struct IStoryService;

enum class GameStateType { Default, Config, Editor, Play };

class BaseGameState {
 public:
  BaseGameState(std::shared_ptr<AppServices> services, Object& root) : services(std::move(services)), root(root) {}
  virtual ~BaseGameState() = default;

  virtual bool IsReadyForActivation() const { return true; }
  virtual void StartState() {}
  virtual void ProcessState() { isReadyForExit = true; }
  virtual void ProcessStateLate() {}
  virtual void EndState() {}

  bool isReadyForExit = false;

 protected:
  const std::shared_ptr<AppServices> services;
  Object& root;  // of the entry point
};

class ConfigGameState final : public BaseGameState {
 public:
  using BaseGameState::BaseGameState;
  void StartState() override;
  void ProcessState() override {}

 private:
  Subscription loading;
};

// The machine never enters it; an editor runs it by hand.
class EditorGameState final : public BaseGameState {
 public:
  static constexpr const char* WORLD_NAME = "IsometricWorld";

  using BaseGameState::BaseGameState;
  bool IsReadyForActivation() const override { return false; }
  void ProcessState() override;

  void SetupDefaultPosition();
  void SetupCamera();  // the main one, or else a new one, gets a controller
};

// Within the frame of its start it makes the services, builds the world and hands the story its service.
class PlayGameState final : public BaseGameState {
 public:
  using BaseGameState::BaseGameState;
  void StartState() override;
  void ProcessState() override;
  void ProcessStateLate() override;
  void EndState() override;

 private:
  std::shared_ptr<IStoryService> StoryInitialize();
  void StartWorld();

  std::shared_ptr<GameInputController> inputController;
  std::vector<Subscription> clicks;
  bool useAssetBundles = false;
};

class GameStateMachine {
 public:
  GameStateMachine(const std::shared_ptr<AppServices>& services, Object& root);

  void Process();
  void ProcessLate() { Current().ProcessStateLate(); }
  void EditorProcess();  // only while the engine is not playing
  void OnApplicationQuit() { Current().EndState(); }

  GameStateType CurrentStateType() const { return currentStateType; }
  Event<GameStateType> OnStateChangedAction;

 private:
  BaseGameState& State(GameStateType type) const { return *stateHandlers[static_cast<size_t>(type)]; }
  BaseGameState& Current() const { return State(currentStateType); }

  Object& root;
  const std::array<std::unique_ptr<BaseGameState>, 4> stateHandlers;
  GameStateType currentStateType = GameStateType::Default;
};

}  // namespace lumora
