#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/objects/describe.h"

namespace lumora::Mediator::Utils {

// Reaches by name what an object's Describe() tells, for the monitoring console. Values travel as JSON. A member that
// is not there costs a line in the log; a value that does not fit throws. Unused in this game.
struct Reflector {
  static std::optional<Json> GetInstanceValue(Described& target, const std::string& fieldName);
  static std::optional<Json> GetInstanceValueRecursive(Described& target, const std::string& path);  // "a.b.c"
  static void SetInstanceValue(Described& target, const std::string& fieldName, const Json& value);

  static std::function<void(const Json& argument)> CreateInstanceDelegate(Described& target,
                                                                          const std::string& methodName);
  static void CallInstanceMethod(Described& target, const std::string& methodName, const Json& argument = {});
};

}  // namespace lumora::Mediator::Utils
