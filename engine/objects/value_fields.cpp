#include "engine/objects/value_fields.h"

namespace lumora {
namespace {

template <class T>
T ParsedOrFail(const std::optional<T>& value, const Json& json, const char* example) {
  if (!value) json.Fail("expected something like \"" + std::string(example) + "\", found \"" + json.Text() + '"');
  return *value;
}

}  // namespace

void FieldTraits<Guid>::Read(Guid& field, const Json& json, FieldReader&) {
  field = ParsedOrFail(Guid::Parse(json.Text()), json, "0f8fad5b-d9cb-469f-a165-70867728950e");
}
void FieldTraits<DateTime>::Read(DateTime& field, const Json& json, FieldReader&) {
  field = ParsedOrFail(DateTime::ParseIso(json.Text()), json, "2024-03-05T14:07:09Z");
}
void FieldTraits<TimeSpan>::Read(TimeSpan& field, const Json& json, FieldReader&) {
  field = ParsedOrFail(ParseTimeSpan(json.Text()), json, "1.12:30:00");
}

}  // namespace lumora
