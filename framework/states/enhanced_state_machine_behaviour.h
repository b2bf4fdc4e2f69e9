#pragma once
#include "engine/animation/animator.h"

namespace lumora {

// Behaviour of an animation state that hears when the transitions into it and out of it begin and end.
// Unused in this game.
class EnhancedStateMachineBehaviour : public StateBehaviour {
 public:
  void Enter(Animator& animator, const StateInfo& state, int layer) final;
  void Update(Animator& animator, const StateInfo& state, int layer) final;
  void Exit(Animator& animator, const StateInfo& state, int layer) final;

 protected:
  virtual void EnterTransitionStarted(Animator&) {}
  virtual void ExitTransitionFinished(Animator&) {}
  virtual void Update() {}
  virtual void EnterTransitionFinished(Animator&) {}
  virtual void ExitTransitionStarted(Animator&) {}

 private:
  void StartExit(Animator& animator);
  bool startTransition = false, exitTransitionStartedCalled = false;
};

}  // namespace lumora
