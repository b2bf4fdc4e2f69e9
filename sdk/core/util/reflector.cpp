#include "sdk/core/util/reflector.h"

#include "base/text.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora::Mediator::Utils {
namespace {

template <class Member>
std::optional<Member> FindMember(Described& target, const Member* (Layout::*find)(std::string_view) const,
                                 const std::string& kind, const std::string& name) {
  Layout layout;
  Fields fields(layout, &target);
  target.Describe(fields);
  if (const Member* member = (layout.*find)(name)) return *member;
  QVDebug::LowLevel.LogError("Injector:: Cannot find " + kind + " \"{0}\" in type \"{1}\"",
                             {name, TypeName(typeid(target))});
  return {};
}

}  // namespace

std::optional<Json> Reflector::GetInstanceValue(Described& target, const std::string& fieldName) {
  const auto field = FindMember(target, &Layout::FindField, "field", fieldName);
  if (!field) return {};
  Json value = Json::Parse(JsonDotNetSerializer.Serialize(*field->type, field->In(&target)));
  return value.IsNull() ? std::nullopt : std::optional(std::move(value));
}

std::optional<Json> Reflector::GetInstanceValueRecursive(Described& target, const std::string& path) {
  const std::vector<std::string> names = Split(path, '.');
  const std::optional<Json> top = GetInstanceValue(target, names.front());
  const Json* value = top ? &*top : nullptr;
  for (size_t i = 1; i < names.size(); ++i) {
    value = value && value->IsObject() ? value->Find(names[i]) : nullptr;
    if (value) continue;
    QVDebug::LowLevel.LogError("Injector:: Cannot retrieve field \"{0}\"", {path});
    break;
  }
  return value && !value->IsNull() ? std::optional(*value) : std::nullopt;
}

void Reflector::SetInstanceValue(Described& target, const std::string& fieldName, const Json& value) {
  if (const auto field = FindMember(target, &Layout::FindField, "field", fieldName))
    JsonDotNetSerializer.DeserializeTo(value, *field->type, field->In(&target));
}

std::function<void(const Json&)> Reflector::CreateInstanceDelegate(Described& target, const std::string& methodName) {
  const auto operation = FindMember(target, &Layout::FindOperation, "method", methodName);
  if (!operation) return {};
  return [&target, call = operation->call](const Json& argument) { call(target, argument); };
}

void Reflector::CallInstanceMethod(Described& target, const std::string& methodName, const Json& argument) {
  if (const auto call = CreateInstanceDelegate(target, methodName)) call(argument);
}

}  // namespace lumora::Mediator::Utils
