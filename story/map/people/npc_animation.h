#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "engine/animation/animator.h"

// How people's gestures and walks get into their animator. content/bundles/figures/Person.json is such a controller.
namespace lumora {

class NpcPhysicsController;

// The parameters and states that code counts on.
namespace NpcAnimator {
inline const AnimatorId Speed = "Speed", Sits = "Sits", IsOpenDrawer = "IsOpenDrawer";
inline const AnimatorId AnimationNumber = "AnimationNumber", CustomAnimationSpeed = "CustomAnimationSpeed";
inline const AnimatorId MoveAnimationNumber = "MoveAnimationNumber", MoveAnimationSpeed = "MoveAnimationSpeed";
inline const AnimatorId Idle = "Idle", StandToSit = "StandToSit", OpenDrawer = "open_drawer";
}  // namespace NpcAnimator

// Numbers of gestures. Those between have no names here.
enum NpcCustomAnimation { EndCustomAnimation, Custom01, Custom02, Talk, Custom20 = 20 };

struct CustomAnimationOrder {
  int Animation = 0;   // below 1: none
  float Duration = 0;  // seconds; 0 or less: until it is stopped or replaced
  bool Wait = false;   // the same, whatever the duration
  bool StartInstantly = false;
  std::string EnterTransition;  // sets the trigger "CustomAnimationTransition_NAME"; none: "Default"
  float Speed = 1;

  static CustomAnimationOrder Held(int animation) { return {animation, 0, true, true}; }
};

struct CustomAnimationSource {
  int Number = 0;
  std::shared_ptr<AnimationClip> Animation;
  void Describe(Fields& fields);
};

struct MoveAnimationSource {
  std::string Name;
  int Number = 0;
  std::shared_ptr<AnimationClip> Animation;
  float MoveMultiplier = 1, AnimationMultiplier = 1;  // of the body's speed and of the clip's
  void Describe(Fields& fields);
};

// Of a state whose clip, "overrideKey", is a slot for others. Two such states take turns, so that clips can blend.
struct ClipSlotBehaviour : StateBehaviour {
  std::string overrideKey;
  bool IsActive = false;
  double StateEnterTime = 0;
  Event<> OnStateExitEvent;

  void Enter(Animator& animator, const StateInfo&, int) override;
  void Exit(Animator&, const StateInfo&, int) override;
  void Describe(Fields& fields) override;
};

struct CustomAnimationBehaviour final : ClipSlotBehaviour {
  std::string stateName;
  std::string CurrentAnimation;  // the name of the clip in the slot
  void Describe(Fields& fields) override;
};

struct MoveAnimationBehaviour final : ClipSlotBehaviour {};

// Asks for the next gesture when so much of its state is left: seconds with "fixedDuration", else a share.
// Unused in this game.
class AnimationStateSwitcherOnComplete final : public StateBehaviour {
 public:
  int nextAnimationId = 0;
  bool fixedDuration = false;
  float transitionDuration = 0;

  void Enter(Animator&, const StateInfo&, int) override { isSwitched = false; }
  void Update(Animator& animator, const StateInfo& state, int) override;
  void Describe(Fields& fields) override;

 private:
  bool isSwitched = false;
};

// Plays gestures by number. An animator with fewer than two CustomAnimationBehaviours is only told the number.
class NpcAnimationController {
 public:
  NpcAnimationController(Animator& animator, const std::vector<CustomAnimationSource>& sources);

  void AddCustomAnimation(int number, std::shared_ptr<AnimationClip> clip) { clips[number] = std::move(clip); }
  // One without a clip is ignored. During a blend of two gestures it waits, and the last that was asked for plays.
  void PlayCustomAnimation(const CustomAnimationOrder& order);
  void StopCustomAnimation();
  bool IsIdleAnimationPlaying() const { return animator->State().Is(NpcAnimator::Idle); }
  std::string CurrentCustomAnimation;  // the name of the clip that was started last

 private:
  void Start(const CustomAnimationOrder& order, const std::shared_ptr<AnimationClip>& clip);

  const Ref<Animator> animator;
  const std::vector<CustomAnimationBehaviour*> slots;
  std::map<int, std::shared_ptr<AnimationClip>> clips;
  std::optional<CustomAnimationOrder> next;
  Subscription blendEnd;
};

// Starts and ends the clip of a walk, and gives the body the speed that fits it.
class NpcMoveAnimationController {
 public:
  NpcMoveAnimationController(Animator& animator, NpcPhysicsController& body,
                             const std::vector<MoveAnimationSource>& sources);

  void StartMovement(int number, float multiplicator);  // a number without a source is the usual walk
  void StopMovement();                                  // stops the body, too

 private:
  const Ref<Animator> animator;
  const Ref<NpcPhysicsController> physicsController;
  const MoveAnimationBehaviour* const slot;
  std::map<int, MoveAnimationSource> walks;  // none without a slot
  std::optional<int> currentMovementNumber;
};

struct NpcStateBehaviour final : ClipSlotBehaviour {};
// For looking at clips: the mouse wheel goes through them. Unused in this game.
class NpcController final : public Component {
 public:
  std::vector<std::shared_ptr<AnimationClip>> Animations;
  Ref<Animator> npcAnimator;  // with two NpcStateBehaviours, and the trigger "Transition" and this number
  int transitionNumber = 0;
  float speed = 0;

  void Describe(Fields& fields) override;
  void Start() override { Apply(); }
  void Update() override;

 private:
  void Apply();

  size_t index = 0;
  std::optional<Subscription> waiting;
};

}  // namespace lumora
