#pragma once
#include <string_view>

#include "base/json.h"
#include "sdk/core/json/json_serializer.h"

namespace lumora {

// Operations on JSON objects.
struct JsonExtensions {
  static Json& Impose(Json& to, const Json& from);     // sets each member of `from`
  static void DeepImpose(Json& to, const Json& from);  // the same, but where both have an object it goes inside
  // Moves members out into the result. `fields` names them: null takes a member whole, an object goes inside it, unless
  // it is a list, which is taken whole too.
  static Json RemoveAndGetFields(Json& object, const Json& fields);

  // Whatever the order of members and the way numbers are written; but a whole number never equals one with a point.
  static bool DeepEquals(const Json& a, const Json& b);
  static bool IsInteger(const Json& number) { return number.Number().find_first_of(".eE") == std::string::npos; }
};

// Unused in this game.
struct JTokenExtensions {
  // The default of T for a member that is missing or does not fit.
  template <class T>
  static T TryGet(const Json& tree, std::string_view name) {
    try {
      return JsonDotNetSerializer.Deserialize<T>(tree.At(name));
    } catch (const std::exception&) {
      return T{};
    }
  }
};

}  // namespace lumora
