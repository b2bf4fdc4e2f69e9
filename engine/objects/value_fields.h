#pragma once
#include "base/date_time.h"
#include "base/guid.h"
#include "engine/objects/describe.h"

// Ids and times as fields: each is a text.
namespace lumora {

template <>
struct FieldTraits<Guid> {
  static void Read(Guid& field, const Json& json, FieldReader&);
  static void Write(const Guid& field, JsonWriter& out) { out.Text(field.Text()); }
};

template <>
struct FieldTraits<DateTime> {
  static void Read(DateTime& field, const Json& json, FieldReader&);
  static void Write(const DateTime& field, JsonWriter& out) { out.Text(field.IsoText()); }
};

template <>
struct FieldTraits<TimeSpan> {
  static void Read(TimeSpan& field, const Json& json, FieldReader&);
  static void Write(const TimeSpan& field, JsonWriter& out) { out.Text(TimeSpanText(field)); }
};

// For Fields::Converted: an enumeration that content names, where saved games number it.
template <class E>
struct EnumAsNumber {
  static void Read(E& field, const Json& json, FieldReader&) {
    if (json.Int() < 0 || json.Int() >= std::ssize(EnumNames<E>)) detail::FailOutOfRange(json);
    field = static_cast<E>(json.Int());
  }
  static void Write(const E& field, JsonWriter& out) { out.Int(static_cast<int>(field)); }
};

}  // namespace lumora
