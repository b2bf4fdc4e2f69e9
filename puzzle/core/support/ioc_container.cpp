#include "puzzle/core/support/ioc_container.h"

#include <algorithm>

namespace lumora::puzzle {

IOCContainer::IOCContainer() = default;

IOCContainer::~IOCContainer() {
  while (!owned.empty()) owned.pop_back();  // the last made goes first: it may use the others
}

void IOCContainer::Binding::SetArgumentId(int argument, std::string newId) {
  if (argument >= std::ssize(argumentIds)) argumentIds.resize(size_t(argument) + 1);
  std::string& place = argumentIds.at(size_t(argument));
  if (!place.empty()) {
    throw std::logic_error("Argument " + std::to_string(argument) + " of " + name + " has the binding id " + place +
                           " already");
  }
  place = std::move(newId);
}

void IOCContainer::Binding::CheckAnswer() const {
  if (make || instance) return;
  throw std::logic_error("Type " + name +
                         " is abstract of interface you have to provide at leas one concrete type to resolve");
}

std::string IOCContainer::Binding::ToString() const {
  return name + " to " + (resolution.empty() ? "NULL" : resolution);
}

IOCContainer::Binding& IOCContainer::Add(std::type_index type, const std::string& name) {
  return bindings[type].emplace_front(Binding{.name = name});
}

void IOCContainer::AddInstance(std::type_index type, const std::string& name, void* instance) {
  if (std::ranges::any_of(bindings[type], &Binding::instance)) {
    throw std::logic_error("object of type `" + name + "` is already registered");
  }
  Add(type, name).instance = instance;
}

void IOCContainer::Init() const {
  for (const auto& [type, ofType] : bindings) {
    for (auto binding = ofType.begin(); binding != ofType.end(); ++binding) {
      binding->CheckAnswer();
      if (!binding->id.empty() && binding->resolution.empty()) {
        throw std::logic_error("You set binding id " + binding->id + " for Type " + binding->name +
                               " but didn't provide resolution Type ");
      }
      const auto other = std::ranges::find(std::next(binding), ofType.end(), binding->id, &Binding::id);
      if (other == ofType.end() || other->isImplied) continue;
      throw std::logic_error(
          binding->id.empty() ? "You have set multiple bindings with same Actual Type: " + binding->ToString() +
                                    "  and " + other->ToString() + " but didn't set unique binding id for each of them"
                              : "Can't add binding " + binding->ToString() + " with binding id " + binding->id +
                                    " this id is already used for binding " + other->ToString());
    }
  }
}

void IOCContainer::FailUnbound(const std::string& name, Request request) {
  throw std::logic_error(request.argument >= 0 ? "type is not registered: " + name
                                               : "can't find registered binder for type: `" + name + "`");
}

bool IOCContainer::Has(std::type_index type) const { return bindings.contains(type); }

IOCContainer::Binding* IOCContainer::Find(std::type_index type, Request request) {
  const auto bound = bindings.find(type);
  if (bound == bindings.end()) return nullptr;
  std::list<Binding>& ofType = bound->second;
  Binding& latest = ofType.front();
  if (std::ranges::all_of(ofType, [](const Binding& binding) { return binding.id.empty(); })) return &latest;

  const Binding* owner = request.argument >= 0 ? beingResolved.back() : nullptr;
  if (owner && request.argument < std::ssize(owner->argumentIds))
    request.id = owner->argumentIds[size_t(request.argument)];
  const auto found = std::ranges::find(ofType, request.id, &Binding::id);
  if (found != ofType.end() && !(request.id.empty() && latest.isAbstract)) return &*found;

  // Arguments have no names here, so their places stand in.
  const std::string asker = owner ? "For ConstructorArgument of Type" + owner->name : "For Field of Type";
  const std::string what = "name '" + (owner ? std::to_string(request.argument) : "") + "' of Type " + latest.name;
  throw std::logic_error(request.id.empty()
                             ? asker + " and argument " + what +
                                   " can't be found suitable binding. Set binding id for constructor parameter"
                             : asker + " and " + what + " and constructor binding id " + std::string(request.id) +
                                   " can't be found suitable binding with same binding id.");
}

void* IOCContainer::Resolve(Binding& binding) {
  if (binding.instance) return binding.instance;
  if (binding.isBeingResolved) {
    throw std::logic_error("circular dependencies " + beingResolved.front()->name + " and " + binding.name);
  }
  binding.CheckAnswer();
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
