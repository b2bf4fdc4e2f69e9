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

}  // namespace lumora
