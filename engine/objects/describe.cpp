#include "engine/objects/describe.h"

#include "engine/assets/asset.h"
#include "engine/objects/object.h"

namespace lumora {

Object* FieldReader::FindObject(const Json& path) { path.Fail("objects cannot be named here"); }
Component* FieldReader::FindComponent(const Json& path, bool (*)(Component&), const std::string&) {
  path.Fail("components cannot be named here");
}
std::shared_ptr<Asset> FieldReader::FindAsset(const Json& name, bool (*)(Asset&), const std::string&) {
  name.Fail("assets cannot be named here");
}

void FieldTraits<Ref<Object>>::Read(Ref<Object>& field, const Json& json, FieldReader& reader) {
  field = json.IsNull() ? nullptr : reader.FindObject(json);
}
void FieldTraits<Ref<Object>>::Copy(Ref<Object>& to, const Ref<Object>& from, const Copies& copies) {
  to = from ? static_cast<Object*>(copies.Of(from.Get())) : nullptr;
}

namespace {
template <class List>
auto* FindByName(const List& list, std::string_view name) {
  for (const auto& entry : list)
    if (entry.name == name) return &entry;
  return static_cast<decltype(&list[0])>(nullptr);
}
}  // namespace

const Layout::Field* Layout::FindField(std::string_view name) const { return FindByName(fields, name); }
const Layout::Operation* Layout::FindOperation(std::string_view name) const { return FindByName(operations, name); }

void Layout::Read(void* object, const Json& json, FieldReader& reader) const {
  for (const Json::Member& member : json.Members()) {
    if (const Field* field = FindField(member.key)) {
      field->type->read(field->In(object), member.value, reader);
    } else if (!reader.ignoresUnknownKeys) {
      std::string known;
      for (const Field& other : fields) known += (known.empty() ? "" : ", ") + other.name;
      member.value.Fail('"' + member.key + "\" is not known here; expected one of: " + known);
    }
  }
}

void Layout::Write(const void* object, JsonWriter& out) const {
  out.BeginObject();
  for (const Field& field : fields) {
    if (field.marks == Marks::NotSaved && !out.onDevice) continue;
    out.Key(field.name);
    field.type->write(field.In(object), out);
  }
  out.EndObject();
}

void Layout::Copy(void* to, const void* from, const Copies& copies) const {
  for (const Field& field : fields) field.type->copy(field.In(to), field.In(from), copies);
}

void ClassTable::Add(const ClassInfo& info) {
  if (byName.Contains(info.fullName) && (*byName.Find(info.fullName))->type == info.type) return;
  entries.push_back({&info, info.make()});
  for (const std::string& name : {info.fullName, std::string(info.shortName)})
    if (!byName.Contains(name)) byName[name] = &info;
}

const ClassInfo* ClassTable::Find(std::string_view name) const {
  const ClassInfo* const* found = byName.Find(name);
  return found ? *found : nullptr;
}

}  // namespace lumora
