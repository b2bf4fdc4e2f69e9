#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/interface.h"
#include "base/ordered_map.h"
#include "engine/objects/alive.h"

namespace lumora {

// A state machine that needs a step in every frame while it is busy.
class IStateMachine : public Interface {
 public:
  virtual std::string Group() const { return ""; }  // those of one group are stepped together
  virtual void Process() = 0;

  bool ProcessingIsActive() const { return processingIsActive; }
  void SetProcessingIsActive(bool active);
  Event<> OnProcessingIsActiveChanged;

 private:
  bool processingIsActive = false;
};

// Of a component that owns such machines. Both ignore null, and what changes nothing.
class IStateMachinesHolder : public Interface {
 public:
  using Machine = std::shared_ptr<IStateMachine>;
  void AddStateMachine(Machine machine);
  void RemoveStateMachine(Machine machine);
  const std::vector<Machine>& StateMachines() const { return stateMachines; }
  Event<const Machine&> OnStateMachineAdded, OnStateMachineRemoved;

 private:
  std::vector<Machine> stateMachines;
};

// Steps the busy machines of a map: group by group as they first came, and in each as they became busy. Idle ones cost
// nothing. The machines of a holder that was destroyed are not stepped any more.
class StateMachineManager {
 public:
  static constexpr const char* DefaultGroupName = "default";

  void AddHolder(IStateMachinesHolder& holder);  // once, however often it is asked
  void RemoveHolder(IStateMachinesHolder& holder);
  void Update();
  void Clear();

 private:
  struct Busy {
    std::weak_ptr<IStateMachine> machine;
    Ref<IStateMachinesHolder> holder;
  };
  using Group = std::vector<Busy>;
  struct Holding {
    Ref<IStateMachinesHolder> holder;
    Subscription added, removed;
    std::map<const IStateMachine*, Subscription> machines;
  };
  Group& GroupOf(const IStateMachine& machine);
  void Add(IStateMachinesHolder& holder, const IStateMachinesHolder::Machine& machine);
  void Rest(const IStateMachine& machine);

  std::map<const IStateMachinesHolder*, Holding> holdings;
  OrderedMap<std::string, std::shared_ptr<Group>> groups;
};

}  // namespace lumora
