#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "base/zembla_logger.h"
#include "framework/contracts/services.h"

namespace lumora {

// A machine whose states decide themselves when they may be left and entered. Its owner calls Process once a frame;
// nothing changes outside of it.
template <class StateConnection, std::derived_from<BaseStateEntity> StateEntity = BaseStateEntity>
class BaseStateMachine {
 public:
  virtual ~BaseStateMachine() = default;
  std::function<void(StateConnection)> OnStateChangedAction;  // after the new state has started

  StateConnection CurrentStateType() const { return currentStateType; }

  virtual void Initialize() = 0;  // fills the tables and the current state
  virtual void Start() {
    if (StateEntity* state = Current()) {
      state->StartState();
    } else {
      ZemblaLogger::LogError("State not found for ");
    }
  }

  // At most one transition, to the first state in the list that is ready.
  void Process() {
    StateEntity* const state = Current();
    if (!state) return;
    state->ProcessState();
    if (!state->IsReadyForExit()) return;
    const std::vector<StateConnection>* const targets = stateTransitions.Find(currentStateType);
    if (!targets) return;
    for (const StateConnection target : *targets) {
      const std::shared_ptr<StateEntity>* const next = stateHandlers.Find(target);
      if (!next || !(*next)->IsReadyForActivation()) continue;
      state->EndState();
      currentStateType = target;
      (*next)->StartState();
      if (OnStateChangedAction) OnStateChangedAction(target);
      return;
    }
  }

 protected:
  OrderedMap<StateConnection, std::shared_ptr<StateEntity>> stateHandlers;
  OrderedMap<StateConnection, std::vector<StateConnection>> stateTransitions;
  StateConnection currentStateType{};

 private:
  StateEntity* Current() {
    const auto* const found = stateHandlers.Find(currentStateType);
    return found ? found->get() : nullptr;
  }
};

}  // namespace lumora
