#include "puzzle/core/events/component.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <mutex>
#include <stdexcept>

namespace lumora::puzzle {

namespace {
struct Registry {
  std::mutex mutex;
  std::map<std::string_view, const ComponentClass*> byName;
};
Registry& TheRegistry() {
  static auto* registry = new Registry;
  return *registry;
}
}  // namespace

void ComponentClass::Named(std::string_view name) { fullName = name; }

void ComponentClass::Priority(int value) {
  auto found = std::ranges::find(kPriorities, value);
  if (found == std::end(kPriorities)) {
    throw std::logic_error(fullName + ": priority " + std::to_string(value) + " is missing in kPriorities");
  }
  priority = value;
  rank = int(found - std::begin(kPriorities));
}

void ComponentClass::AddKey(const DocumentKey& key) { keys.push_back(key); }

void ComponentClass::AddListener(int event, Handler handler) {
  std::erase_if(listeners, [&](const Listener& listener) { return listener.event == event; });
  listeners.push_back({event, handler});
}

const ComponentClass& ComponentClass::Register(void (*describe)(ComponentClass&)) {
  auto type = std::make_unique<ComponentClass>();
  type->Priority(0);
  describe(*type);
  const std::string& fullName = type->fullName;
  type->shortName = ShortName(fullName);
  type->nameHash = Checksum(fullName).Value();
  Registry& registry = TheRegistry();
  std::lock_guard lock(registry.mutex);
  if (fullName.empty() || !registry.byName.emplace(fullName, type.get()).second) {
    throw std::logic_error("Each class of components needs a name of its own, but two are called '" + fullName + "'");
  }
  return *type.release();
}

const ComponentClass* ComponentClass::Find(std::string_view fullName) {
  Registry& registry = TheRegistry();
  std::lock_guard lock(registry.mutex);
  auto found = registry.byName.find(fullName);
  return found == registry.byName.end() ? nullptr : found->second;
}

std::string Component::ToString() const { return std::string(type->shortName); }

}  // namespace lumora::puzzle
