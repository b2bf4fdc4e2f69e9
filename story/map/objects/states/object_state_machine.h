#pragma once
#include <memory>
#include <span>
#include <string>

#include "engine/objects/describe.h"
#include "story/groundwork/state_machine_manager.h"

namespace lumora {

class AbstractObjectState;
class BaseObjectView;
class PhysicsObject;
class UpgradableMapObject;
class UpgradeObjectProcess;
struct BaseObjectUpgradeModel;

enum class ObjectState {
  Default,
  Upgrade,
  Idle,
  Interaction,
  Editor,
  Fade,  // its room is locked, or was until three seconds ago
  Lock,
  ChangeSkin,
  Hidden,
  WrongSkinHandler,  // its saved look is unknown: it shows the nearest, for good
  Animation
};
template <>
inline constexpr std::string_view EnumNames<ObjectState>[] = {
    "Default", "Upgrade",    "Idle",   "Interaction",      "Editor",   "Fade",
    "Lock",    "ChangeSkin", "Hidden", "WrongSkinHandler", "Animation"};

// What a machine shares with its states.
struct ObjectStateData {
  UpgradableMapObject& targetObject;
  BaseObjectView& view;
  Ref<PhysicsObject> physicsObject;

  // --- requests, which one step sees
  ObjectState desireState = ObjectState::Default;
  const BaseObjectUpgradeModel* nextUpgradeModel = nullptr;
  std::shared_ptr<UpgradeObjectProcess> upgradeObjectProcess{};
  bool ResetAnimationRequest = false;
  void RemoveTemporaryData();

  std::string desireCustomAnimation{};  // stays until it is played

  bool ReadyForUpgrade() const;
  bool ReadyForFade() const;
  bool ReadyForChangeSkin() const;
  bool ReadyForInteraction() const { return desireState == ObjectState::Interaction; }
  bool ReadyForHide() const;
  bool ReadyForAnimation() const { return desireState == ObjectState::Animation || !desireCustomAnimation.empty(); }
};

// Decides what a map object shows and does. Others post requests, which answer false when they are refused; the next
// step acts on them or drops them, and changes the state at most once.
class MapObjectStateMachine : public IStateMachine, public std::enable_shared_from_this<MapObjectStateMachine> {
 public:
  explicit MapObjectStateMachine(UpgradableMapObject& object, PhysicsObject* obstacle = nullptr);

  void Initialize();  // starts in Default
  ObjectState CurrentState() const { return currentStateType; }
  bool CanSwitchState(ObjectState state) const;
  Event<ObjectState> OnStateChangedAction;

  bool ExecuteInteract();
  bool StopInteract();
  bool ExecuteAnimation(const std::string& name);
  bool ResetAnimation();
  bool ExecuteChangeSkin(std::shared_ptr<UpgradeObjectProcess> process);  // logs a refusal
  void UpgradeToNewState(const BaseObjectUpgradeModel& look) { stateData.nextUpgradeModel = &look; }
  void CompleteCurrentState();

  // Ends at once whatever the object is busy with, so that it can take a choice. A locked room still refuses one.
  void Settle();
  void End();      // its state takes back what it did to the view; no step follows
  void Destroy();  // the same for a view that may be gone

  std::string Group() const override;
  void Process() override;

 protected:
  struct Row;
  virtual std::span<const Row> Table() const;

 private:
  const Row& RowOf(ObjectState state) const;
  bool IsReadyForActivation(ObjectState state) const;
  bool Request(ObjectState state, bool isAllowed);
  void Enter(ObjectState state);
  void SwitchTo(ObjectState state);

  ObjectStateData stateData;
  ObjectState currentStateType = ObjectState::Default;
  std::shared_ptr<AbstractObjectState> handler;  // null once it has ended
};

class MapObject3DStateMachine final : public MapObjectStateMachine {
 public:
  using MapObjectStateMachine::MapObjectStateMachine;

 private:
  std::span<const Row> Table() const override;
};

// Knows neither interactions nor animations.
class MapModifierStateMachine final : public MapObjectStateMachine {
 public:
  using MapObjectStateMachine::MapObjectStateMachine;

 private:
  std::span<const Row> Table() const override;
};

}  // namespace lumora
