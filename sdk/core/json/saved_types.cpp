#include "sdk/core/json/saved_types.h"

#include <stdexcept>

namespace lumora::detail {

std::unique_ptr<Described> ReadTyped(const ClassTable& classes, const Json& json, FieldReader& reader) {
  if (json.IsNull()) return nullptr;
  const Json& name = json.At("$type");
  const ClassInfo* info = classes.Find(name.Text());
  if (!info) name.Fail("there is no class \"" + name.Text() + '"');
  auto object = info->make();
  info->layout().Read(object.get(), json, reader);
  return object;
}

FieldContent OpenTyped(const ClassTable& classes, const Described* object) {
  if (!object) return {};
  for (const ClassInfo* info : classes.DerivedFrom<Described>())
    if (info->type == typeid(*object)) return FieldContent::OfObject(info->layout(), object, info->fullName);
  throw std::logic_error(TypeName(typeid(*object)) + " is not among the saved classes.");
}

void WriteTyped(const ClassTable& classes, const Described* object, JsonWriter& out) {
  const FieldContent content = OpenTyped(classes, object);
  object ? content.layout->Write(object, out, content.typeName) : out.Null();
}

}  // namespace lumora::detail
