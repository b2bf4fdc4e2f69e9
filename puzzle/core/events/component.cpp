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

void ComponentClass::Priority(int value) {
  auto found = std::ranges::find(kPriorities, value);
  if (found == std::end(kPriorities)) {
    throw std::logic_error(fullName + ": priority " + std::to_string(value) + " is missing in kPriorities");
  }
  priority = value;
  rank = int(found - std::begin(kPriorities));
}

void ComponentClass::Register() {
  shortName = ShortName(fullName);
  nameHash = Checksum(fullName).Value();
  Registry& registry = TheRegistry();
  std::lock_guard lock(registry.mutex);
  if (fullName.empty() || !registry.byName.emplace(fullName, this).second) {
    throw std::logic_error("Each class of components needs a name of its own, but two are called '" + fullName + "'");
  }
}

const ComponentClass* ComponentClass::Find(std::string_view fullName) {
  Registry& registry = TheRegistry();
  std::lock_guard lock(registry.mutex);
  auto found = registry.byName.find(fullName);
  return found == registry.byName.end() ? nullptr : found->second;
}

std::string Component::ToString() const { return std::string(type->shortName); }

}  // namespace lumora::puzzle
