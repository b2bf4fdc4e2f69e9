#include "story/groundwork/state_machine_manager.h"

#include <algorithm>
#include <utility>

namespace lumora {

void IStateMachine::SetProcessingIsActive(bool active) {
  if (std::exchange(processingIsActive, active) != active) OnProcessingIsActiveChanged.Fire();
}

void IStateMachinesHolder::AddStateMachine(Machine machine) {
  if (!machine || std::ranges::count(stateMachines, machine)) return;
  stateMachines.push_back(machine);
  OnStateMachineAdded.Fire(machine);
}

void IStateMachinesHolder::RemoveStateMachine(Machine machine) {
  if (std::erase(stateMachines, machine)) OnStateMachineRemoved.Fire(machine);
}

void StateMachineManager::AddHolder(IStateMachinesHolder& holder) {
  Holding& holding = holdings[&holder];
  if (holding.holder) return;
  holding.holder = holder;
  holding.added = holder.OnStateMachineAdded.On([this, &holder](const auto& machine) { Add(holder, machine); });
  holding.removed = holder.OnStateMachineRemoved.On([this, &holding](const auto& machine) {
    holding.machines.erase(machine.get());
    Rest(*machine);
  });
  for (const auto& machine : holder.StateMachines()) Add(holder, machine);
}

void StateMachineManager::RemoveHolder(IStateMachinesHolder& holder) {
  if (!holdings.erase(&holder)) return;
  for (const auto& machine : holder.StateMachines()) Rest(*machine);
}

void StateMachineManager::Update() {
  for (size_t g = 0; g < groups.Size(); ++g) {
    const std::shared_ptr<Group> group = (groups.begin() + g)->second;
    std::erase_if(*group, [](const Busy& busy) { return !busy.holder; });
    for (size_t i = 0; i < group->size(); ++i)
      if (const auto machine = (*group)[i].machine.lock(); machine && (*group)[i].holder) machine->Process();
  }
}

void StateMachineManager::Clear() {
  holdings.clear();
  groups.Clear();
}

StateMachineManager::Group& StateMachineManager::GroupOf(const IStateMachine& machine) {
  const std::string name = machine.Group();
  auto& group = groups[name.empty() ? DefaultGroupName : name];
  if (!group) group = std::make_shared<Group>();
  return *group;
}

void StateMachineManager::Add(IStateMachinesHolder& holder, const IStateMachinesHolder::Machine& machine) {
  const auto follow = [this, &group = GroupOf(*machine), &source = *machine, busy = Busy{machine, holder}] {
    source.ProcessingIsActive() ? group.push_back(busy) : Rest(source);
  };
  holdings[&holder].machines[machine.get()] = machine->OnProcessingIsActiveChanged.On(follow);
  follow();
}

void StateMachineManager::Rest(const IStateMachine& machine) {
  std::erase_if(GroupOf(machine), [&](const Busy& busy) { return busy.machine.lock().get() == &machine; });
}

}  // namespace lumora
