#pragma once
#include <optional>
#include <string>

#include "backend/wire/values.h"
#include "base/json.h"
#include "base/ordered_map.h"

namespace lumora {

// The backend keeps flat maps of texts. Any JSON value becomes one, with an entry for each of its leaves:
//
//   {"coins": 5, "tags": ["a"], "seen": {}}   <->   "coins:long": "5", "tags.[0]:str": "a", "seen:agg": "obj"
//
// Other devices and other players read this form.
struct JsonFlattenizer {
  using Values = OrderedMap<std::string, backend::wire::Text>;

  static Values JsonToDictionary(const Json& value);
  // Members come in the order of their keys, and entries of an unknown type are skipped. Nothing for a key without a
  // type, for a negative or absurd index, and for an absurd depth.
  static std::optional<Json> ToJson(const Values& values);
};

}  // namespace lumora
