#pragma once
#include <vector>

#include "engine/geometry/vec3int.h"
#include "engine/objects/value_fields.h"

// For Fields::Converted. The files of map data write enumerations as numbers, and cells, sizes and colours as objects.
// Scenes may use the short forms of all documents instead.
namespace lumora {

template <class E>
struct StoredKind : EnumAsNumber<E> {
  static void Read(E& field, const Json& json, FieldReader& reader) {
    json.IsNumber() ? EnumAsNumber<E>::Read(field, json, reader) : FieldTraits<E>::Read(field, json, reader);
  }
};

struct StoredCell {  // {"x", "y", "z"}
  static void Read(Vec3Int& field, const Json& json, FieldReader& reader);
  static void Write(const Vec3Int& field, JsonWriter& out);
};

struct StoredSize {  // {"x", "y"}
  static void Read(Vec3Int& field, const Json& json, FieldReader& reader) { StoredCell::Read(field, json, reader); }
  static void Read(std::vector<Vec3Int>& field, const Json& json, FieldReader& reader);
  static void Write(const Vec3Int& field, JsonWriter& out);
  static void Write(const std::vector<Vec3Int>& field, JsonWriter& out);
};

struct StoredColor {  // {"r", "g", "b", "a"}
  static void Read(Color& field, const Json& json, FieldReader& reader);
  static void Write(const Color& field, JsonWriter& out);
};

}  // namespace lumora
