#pragma once
#include <memory>
#include <string>

#include "backend/wire/codec.h"
#include "engine/objects/describe.h"
#include "engine/objects/value_fields.h"

// What the SDK's states hold beside the engine's types of fields.
namespace lumora {

// The backend's records, ids and unions, as they look on the wire.
template <class T>
concept WireValue = requires {
  T::wireType;
}
&&!HasFields<T>;

template <WireValue T>
struct FieldTraits<T> {
  static void Read(T& field, const Json& json, FieldReader&) { field = backend::FromJson<T>(json.Write()); }
  static void Write(const T& field, JsonWriter& out) {
    if constexpr (requires { !field; })  // a union or a mixin
      if (!field) return out.Null();
    out.Raw(backend::ToJson(field));
  }
};

template <>
struct FieldTraits<backend::wire::Text> {
  static void Read(backend::wire::Text& field, const Json& json, FieldReader&) {
    field = json.IsNull() ? backend::wire::Text() : json.Text();
  }
  static void Write(const backend::wire::Text& field, JsonWriter& out) { field ? out.Text(field) : out.Null(); }
  static bool IsNull(const backend::wire::Text& field) { return !field; }
};

// An object of one of several described classes, which their base lists:
//
//   static const ClassTable& SavedClasses();
//
// Its first member, "$type", is the TypeName of its class; saved files rely on that name for good.
template <class T>
concept HasSavedClasses = requires {
  T::SavedClasses();
};

namespace detail {
std::unique_ptr<Described> ReadTyped(const ClassTable& classes, const Json& json, FieldReader& reader);
FieldContent OpenTyped(const ClassTable& classes, const Described* object);
void WriteTyped(const ClassTable& classes, const Described* object, JsonWriter& out);
}  // namespace detail

template <HasSavedClasses T>
struct FieldTraits<std::shared_ptr<T>> {
  static void Read(std::shared_ptr<T>& field, const Json& json, FieldReader& reader) {
    field = std::static_pointer_cast<T>(std::shared_ptr(detail::ReadTyped(T::SavedClasses(), json, reader)));
  }
  static void Write(const std::shared_ptr<T>& field, JsonWriter& out) {
    detail::WriteTyped(T::SavedClasses(), field.get(), out);
  }
  static bool IsNull(const std::shared_ptr<T>& field) { return !field; }
  static FieldContent Open(const std::shared_ptr<T>& field) {
    return detail::OpenTyped(T::SavedClasses(), field.get());
  }
};

}  // namespace lumora
