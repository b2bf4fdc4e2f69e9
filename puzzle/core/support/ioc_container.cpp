#include "puzzle/core/support/ioc_container.h"

namespace lumora::puzzle {

void* IOCContainer::Resolve(Binding& binding) {
  if (binding.instance) return binding.instance;
  if (binding.isBeingResolved) {
    throw std::logic_error("circular dependencies " + beingResolved.front()->name + " and " + binding.name);
  }
  if (!binding.make) {
    throw std::logic_error("Type " + binding.name +
                           " is abstract of interface you have to provide at leas one concrete type to resolve");
  }
  struct Mark {
    Mark(Binding& binding, std::vector<const Binding*>& list) : binding(binding), list(list) {
      binding.isBeingResolved = true;
      list.push_back(&binding);
    }
    ~Mark() {
      binding.isBeingResolved = false;
      list.pop_back();
    }
    Binding& binding;
    std::vector<const Binding*>& list;
  } mark(binding, beingResolved);
  auto [thing, destroy] = binding.make(*this);
  if (destroy) owned.emplace_back(thing, destroy);
  return binding.instance = thing;
}

}  // namespace lumora::puzzle
