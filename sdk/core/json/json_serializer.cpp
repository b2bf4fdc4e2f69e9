#include "sdk/core/json/json_serializer.h"

namespace lumora {

std::string JsonSerializer::Serialize(const FieldType& type, const void* value) const {
  std::string text;
  JsonWriter out(text);
  out.leavesOutNulls = leavesOutNulls;
  out.namesTypes = namesTypes;
  type.write(value, out);
  return text;
}

void JsonSerializer::DeserializeTo(const Json& tree, const FieldType& type, void* target) const {
  FieldReader reader;
  reader.ignoresUnknownKeys = reader.isForgiving = true;
  type.read(target, tree, reader);
}

}  // namespace lumora
