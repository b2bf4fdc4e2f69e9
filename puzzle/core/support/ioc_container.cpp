#include "puzzle/core/support/ioc_container.h"

namespace lumora::puzzle {

IOCContainer::IOCContainer() = default;

IOCContainer::~IOCContainer() {
  while (!owned.empty()) owned.pop_back();  // the last made goes first: it may use the others
}

IOCContainer::Binding& IOCContainer::Bind(std::type_index type, const std::string& name) {
  return bindings[type] = {.name = name};
}

void IOCContainer::Preset(std::type_index type, const std::string& name, void* instance) {
  if (bindings[type].instance) throw std::logic_error("object of type `" + name + "` is already registered");
  Bind(type, name).instance = instance;
}

bool IOCContainer::Has(std::type_index type) const { return bindings.contains(type); }

IOCContainer::Binding* IOCContainer::Find(std::type_index type) {
  auto found = bindings.find(type);
  return found == bindings.end() ? nullptr : &found->second;
}

void IOCContainer::FailUnbound(const std::string& name) {
  throw std::logic_error("can't find registered binder for type: `" + name + "`");
}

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
