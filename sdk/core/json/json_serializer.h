#pragma once
#include <string>
#include <string_view>

#include "base/json.h"
#include "engine/objects/describe.h"
#include "sdk/core/json/saved_types.h"

namespace lumora {

// Turns values into JSON and back: whatever a Describe() can name, and the types of saved_types.h. Reading is
// forgiving: names match in any case, unknown members are skipped, and missing or null ones keep their defaults. What
// does not fit throws.
struct JsonSerializer {
  bool leavesOutNulls = false, namesTypes = false;

  template <class T>
  std::string Serialize(const T& value) const {
    return Serialize(FieldTypeOf<T>(), &value);
  }
  template <class T>
  Json SerializeToJsonToken(const T& value) const {
    return Json::Parse(Serialize(value));
  }

  template <class T>
  T Deserialize(const Json& tree) const {
    T value{};
    DeserializeTo(tree, value);
    return value;
  }
  template <class T>
  T DeserializeText(std::string_view text) const {
    return Deserialize<T>(Json::Parse(text));
  }
  // Sets the members that the tree has; the others keep their values.
  template <class T>
  void DeserializeTo(const Json& tree, T& target) const {
    DeserializeTo(tree, FieldTypeOf<T>(), &target);
  }

  std::string Serialize(const FieldType& type, const void* value) const;
  void DeserializeTo(const Json& tree, const FieldType& type, void* target) const;
};

// The backend's generated types by themselves are read and written with backend::FromJson and ToJson.
inline constexpr JsonSerializer JsonDotNetSerializer{}, PersistenceJsonSerializer{.leavesOutNulls = true},
    PersistenceTypeDependentJsonSerializer{.leavesOutNulls = true, .namesTypes = true};

}  // namespace lumora
