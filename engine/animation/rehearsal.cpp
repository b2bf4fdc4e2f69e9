/*
 * Works out in which states an animator's controller comes to rest, without playing anything. It
 * copies the parameter values and start states, then takes transitions until none fits; Then sets
 * triggers in the copy and goes on from there.
 */
#include "engine/animation/rehearsal.h"

#include <algorithm>

namespace lumora {

Rehearsal::Rehearsal(const Ref<Animator>& animator) : controller(animator ? animator->controller.get() : nullptr) {
  if (!controller) return;
  for (const auto& parameter : controller->parameters) parameters.push_back(parameter.value);
  for (const auto& layer : controller->layers) states.push_back(layer.start);
  GoOn();
}

Rehearsal& Rehearsal::Then(std::initializer_list<AnimatorId> triggers) {
  for (size_t i = 0; i < parameters.size(); ++i)
    if (std::ranges::count(triggers, controller->parameters[i].name)) parameters[i] = 1;
  GoOn();
  return *this;
}

void Rehearsal::GoOn() {
  // States that lead to each other in a circle would never settle. After 100 rounds rests stays
  // false, and RestsIn denies every state.
  constexpr int patience = 100;
  rests = false;
  for (int round = 0; round < patience && !rests; ++round) {
    rests = true;
    for (size_t layer = 0; layer < states.size(); ++layer)
      if (Move(layer)) rests = false;
  }
}

bool Rehearsal::Move(size_t layer) {
  const AnimatorController::Transition* next = nullptr;  // the first that fits, of those that wait the least
  for (const auto& transition : controller->layers[layer].transitions)
    if (controller->Allows(transition, states[layer], parameters) && (!next || transition.exitTime < next->exitTime))
      next = &transition;
  if (!next) return false;
  controller->UseTriggers(*next, parameters);
  states[layer] = next->to;
  return true;
}

bool Rehearsal::RestsIn(AnimatorId state, int layer) const {
  return rests && layer < static_cast<int>(states.size()) &&
         controller->layers[layer].states[states[layer]].name == state;
}

}  // namespace lumora
