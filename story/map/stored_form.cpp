#include "story/map/stored_form.h"

namespace lumora {

void StoredCell::Read(Vec3Int& field, const Json& json, FieldReader& reader) {
  if (!json.IsObject()) return FieldTraits<Vec3Int>::Read(field, json, reader);
  field = {json.At("x").Int(), json.At("y").Int(), json.Find("z") ? json.At("z").Int() : 0};
}

void StoredCell::Write(const Vec3Int& field, JsonWriter& out) {
  out.Value(Json::Object({{"x", field.x}, {"y", field.y}, {"z", field.z}}));
}

void StoredSize::Read(std::vector<Vec3Int>& field, const Json& json, FieldReader& reader) {
  field.clear();
  for (const Json& item : json.Items()) Read(field.emplace_back(), item, reader);
}

void StoredSize::Write(const Vec3Int& field, JsonWriter& out) {
  out.Value(Json::Object({{"x", field.x}, {"y", field.y}}));
}

void StoredSize::Write(const std::vector<Vec3Int>& field, JsonWriter& out) {
  out.BeginList();
  for (const Vec3Int& size : field) Write(size, out);
  out.EndList();
}

void StoredColor::Read(Color& field, const Json& json, FieldReader& reader) {
  if (!json.IsObject()) return FieldTraits<Color>::Read(field, json, reader);
  field = {json.At("r").Float(), json.At("g").Float(), json.At("b").Float(), json.At("a").Float()};
}

void StoredColor::Write(const Color& field, JsonWriter& out) {
  out.Value(Json::Object({{"r", field.r}, {"g", field.g}, {"b", field.b}, {"a", field.a}}));
}

}  // namespace lumora
