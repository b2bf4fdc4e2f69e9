#include "sdk/core/json/json_extensions.h"

#include <algorithm>

#include "base/json_text.h"
#include "base/ordered_map.h"

namespace lumora {
namespace {

bool AreSameNumber(const Json& a, const Json& b) {
  if (a.Number() == b.Number()) return true;
  double one, other;
  return !JsonExtensions::IsInteger(a) && !JsonExtensions::IsInteger(b) && ReadJsonNumber(a.Number(), one) &&
         ReadJsonNumber(b.Number(), other) && one == other;
}

bool HaveSameMembers(const std::vector<Json::Member>& a, const std::vector<Json::Member>& b) {
  if (a.size() != b.size()) return false;
  size_t inOrder = 0;
  for (; inOrder < a.size() && a[inOrder].key == b[inOrder].key; ++inOrder)
    if (!JsonExtensions::DeepEquals(a[inOrder].value, b[inOrder].value)) return false;

  OrderedMap<std::string_view, const Json*> others;
  for (size_t i = inOrder; i < b.size(); ++i) others[b[i].key] = &b[i].value;
  return std::all_of(a.begin() + inOrder, a.end(), [&](const Json::Member& member) {
    const Json* const* other = others.Find(std::string_view(member.key));
    return other && JsonExtensions::DeepEquals(member.value, **other);
  });
}

}  // namespace

Json& JsonExtensions::Impose(Json& to, const Json& from) {
  for (const auto& [name, value] : from.Members()) to[name] = value;
  return to;
}

void JsonExtensions::DeepImpose(Json& to, const Json& from) {
  for (const auto& [name, value] : from.Members()) {
    Json& own = to[name];
    if (own.IsObject() && value.IsObject()) {
      DeepImpose(own, value);
    } else {
      own = value;
    }
  }
}

Json JsonExtensions::RemoveAndGetFields(Json& object, const Json& fields) {
  Json taken = Json::Object();
  for (const auto& [name, inner] : fields.Members()) {
    Json* const value = object.Find(name);
    if (!value) continue;
    if (inner.IsNull() || value->IsList()) {
      taken[name] = std::move(*value);
      object.Remove(name);
    } else if (inner.IsObject()) {
      if (Json found = RemoveAndGetFields(*value, inner); !found.Members().empty()) taken[name] = std::move(found);
    }
  }
  return taken;
}

bool JsonExtensions::DeepEquals(const Json& a, const Json& b) {
  if (a.GetKind() != b.GetKind()) return false;
  if (a.IsObject()) return HaveSameMembers(a.Members(), b.Members());
  if (a.IsList()) return std::ranges::equal(a.Items(), b.Items(), DeepEquals);
  return a.IsNumber() ? AreSameNumber(a, b) : a == b;
}

}  // namespace lumora
