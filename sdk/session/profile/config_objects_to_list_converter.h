#pragma once
#include <string>
#include <vector>

#include "engine/objects/describe.h"

namespace lumora {

// Keeps a list as a group of named values, as the remote configuration does: {"LevelId_0": ..., "LevelId_1": ...}.
// Unused in this game.
//
//   fields.Converted<ConfigObjectsToListConverter<LevelId>>("Levels", Levels);
template <class T>
struct ConfigObjectsToListConverter {
  static void Read(std::vector<T>& field, const Json& json, FieldReader& reader) {
    Json items = Json::List();
    if (json.IsObject())
      for (const Json::Member& member : json.Members()) items.Add(member.value);
    FieldTypeOf<std::vector<T>>().read(&field, items, reader);
  }
  static void Write(const std::vector<T>& field, JsonWriter& out) {
    out.BeginObject();
    for (size_t i = 0; i < field.size(); ++i) {
      out.Key(std::string(ShortTypeName<T>()) + '_' + std::to_string(i));
      FieldTypeOf<T>().write(&field[i], out);
    }
    out.EndObject();
  }
};

}  // namespace lumora
