/*
 * Writes grid cells as text for people and as lists of numbers for documents, and reads those
 * lists back.
 */
#include "engine/geometry/vec3int.h"

namespace lumora {

std::string Vec3Int::Text() const {
  return '(' + std::to_string(x) + ", " + std::to_string(y) + ", " + std::to_string(z) + ')';
}

void FieldTraits<Vec3Int>::Read(Vec3Int& field, const Json& json, FieldReader&) {
  const std::vector<Json>& items = json.Items();
  if (items.size() != 2 && items.size() != 3) json.Fail("expected 2 or 3 whole numbers");
  // Without a third number z is 0. Write() puts out all three, so [3, -2] comes back as [3, -2,
  // 0].
  field = {items[0].Int(), items[1].Int(), items.size() == 3 ? items[2].Int() : 0};
}

void FieldTraits<Vec3Int>::Write(const Vec3Int& field, JsonWriter& out) {
  out.BeginList();
  for (const int number : {field.x, field.y, field.z}) out.Int(number);
  out.EndList();
}

}  // namespace lumora
