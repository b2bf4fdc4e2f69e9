/*
 * Turns the animator's enter, update and exit calls into four notices about the transitions into
 * and out of a state. One flag marks that the way in is still running, the other that the way out
 * was announced.
 */
#include "framework/states/enhanced_state_machine_behaviour.h"

#include <utility>

namespace lumora {

void EnhancedStateMachineBehaviour::Enter(Animator& animator, const StateInfo&, int) {
  startTransition = true;
  exitTransitionStartedCalled = false;
  EnterTransitionStarted(animator);
}

void EnhancedStateMachineBehaviour::Update(Animator& animator, const StateInfo&, int layer) {
  Update();
  const bool inTransition = animator.NextState(layer).has_value();
  // While startTransition is set, a running transition is still the one into this state, so only a
  // later one counts as leaving.
  if (inTransition && !startTransition) StartExit(animator);
  if (!inTransition && std::exchange(startTransition, false)) EnterTransitionFinished(animator);
}

void EnhancedStateMachineBehaviour::Exit(Animator& animator, const StateInfo&, int) {
  // A state left without a transition was never announced by Update; the flag keeps the notice
  // from coming twice.
  StartExit(animator);
  ExitTransitionFinished(animator);
}

void EnhancedStateMachineBehaviour::StartExit(Animator& animator) {
  if (!std::exchange(exitTransitionStartedCalled, true)) ExitTransitionStarted(animator);
}

}  // namespace lumora
