/*
 * Turns what a class names in Describe() into a Layout, a table of names, byte offsets and type
 * functions, and uses it to read, write and copy objects without knowing their class. A Layout
 * runs Describe() on a sample, where Fields records how far each member lies from the sample's
 * start; Read(), Write() and Copy() add that distance to the address they are given. The
 * FieldReader passed along resolves references and sets how strict reading is. ClassTable finds
 * classes by name.
 */
#include "engine/objects/describe.h"

#include <atomic>

#include "base/text.h"
#include "engine/assets/asset.h"
#include "engine/objects/listless_reader.h"
#include "engine/objects/object.h"

namespace lumora {

// The base reader refuses every name. Arguments of operations are read with it, so a Ref<Object>
// argument can only be null, which its Read() settles without coming here.
Object* FieldReader::FindObject(const Json& path) { path.Fail("objects cannot be named here"); }
Component* FieldReader::FindComponent(const Json& path, bool (*)(Component&), const std::string&) {
  path.Fail("components cannot be named here");
}
std::shared_ptr<Asset> FieldReader::FindAsset(const Json& name, bool (*)(Asset&), const std::string&) {
  name.Fail("assets cannot be named here");
}

void Copies::Add(const Alive* from, Alive* to) { map[from] = to; }
// A thing that was not copied answers with itself, so a reference out of the copied tree keeps its
// target.
Alive* Copies::Of(const Alive* from) const {
  const auto found = map.find(from);
  return found == map.end() ? const_cast<Alive*>(from) : found->second;
}

void Fields::AddField(const char* name, const FieldType& type, const void* field,
                      std::initializer_list<FieldMark> marks) {
  // With the sample at 1000 and the member at 1024 the offset is 24, and the same member of an
  // object at 5000 is found at 5024. The type is kept by pointer and must outlive the layout.
  layout.fields.push_back({name, &type, static_cast<const char*>(field) - object, marks});
}
void Fields::AddOperation(const char* name, std::function<void(Described&, const Json&)> call) {
  layout.operations.push_back({name, std::move(call)});
}

template const FieldType& FieldTypeOf<bool>();
template const FieldType& FieldTypeOf<int>();
template const FieldType& FieldTypeOf<float>();
template const FieldType& FieldTypeOf<std::string>();
template const FieldType& FieldTypeOf<Vec2>();
template const FieldType& FieldTypeOf<Vec3>();
template const FieldType& FieldTypeOf<Color>();
template const FieldType& FieldTypeOf<Ref<Object>>();

// The position in the list is the value: with Left, Center and Right, "Center" gives 1. Case must
// match.
size_t detail::ReadEnum(const Json& json, std::span<const std::string_view> names) {
  std::string known;
  for (size_t i = 0; i < names.size(); ++i) {
    if (json.Text() == names[i]) return i;
    known += (i ? ", " : "") + std::string(names[i]);
  }
  json.Fail("expected one of " + known + ", found \"" + json.Text() + '"');
}

const std::vector<Json>& detail::ItemsOf(const Json& list, const FieldReader& reader) {
  // The cast is tried only for an object, so a real list still reads as one with a ListlessReader.
  // The items returned live in that reader and stay valid as long as it does.
  if (const auto* listless = list.IsObject() ? dynamic_cast<const ListlessReader*>(&reader) : nullptr)
    return listless->ValuesOf(list);
  const Json* named = reader.isForgiving && list.IsObject() ? list.Find("$values") : nullptr;
  return (named ? *named : list).Items();
}

void detail::ReadInner(const FieldType& type, void* value, const Json& json, FieldReader& reader) {
  if (!reader.isForgiving || !json.IsNull() || type.isNull) type.read(value, json, reader);
}

float detail::ReadComponent(const Json& vector, int index, int count, const FieldReader& reader) {
  if (reader.isForgiving && vector.IsObject()) return vector.At(ComponentNames[index]).Float();
  if (std::ssize(vector.Items()) != count) vector.Fail("expected " + std::to_string(count) + " numbers");
  return vector.Items()[index].Float();
}

void detail::BeginItems(JsonWriter& out) {
  if (out.namesTypes) {
    out.BeginObject();
    out.Key("$type");
    out.Text("List");
    out.Key("$values");
  }
  out.BeginList();
}

void detail::EndItems(JsonWriter& out) {
  out.EndList();
  if (out.namesTypes) out.EndObject();
}

void detail::FailOutOfRange(const Json& json) { json.Fail("the number " + json.Number() + " is out of range"); }

void FieldTraits<Color>::Read(Color& field, const Json& json, FieldReader&) {
  if (json.IsObject())
    field = {json.At("r").Float(), json.At("g").Float(), json.At("b").Float(), json.At("a").Float()};
  else if (!Color::Parse(json.Text(), field))
    json.Fail("expected a colour like \"#ffcc00\", found \"" + json.Text() + '"');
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

Layout::Layout() = default;
// The sample lives until the other constructor is done; after that only offsets are needed.
Layout::Layout(std::unique_ptr<Described> (*makeSample)()) : Layout(*makeSample()) {}
Layout::Layout(const Described& sample) : type(&typeid(sample)) {
  Fields collected(*this, &sample);
  const_cast<Described&>(sample).Describe(collected);
}
Layout::Layout(const Layout&) = default;
Layout& Layout::operator=(const Layout&) = default;
Layout::~Layout() = default;

const Layout::Field* Layout::FindField(std::string_view name) const { return FindByName(fields, name); }
const Layout::Operation* Layout::FindOperation(std::string_view name) const { return FindByName(operations, name); }

// The keys of the document lead, so a field it does not mention keeps its value. A failure halfway
// leaves the earlier fields changed.
void Layout::Read(void* object, const Json& json, FieldReader& reader) const {
  for (const Json::Member& member : json.Members()) {
    const Field* field = FindField(member.key);
    // The exact name was tried first; only then does case stop counting, and the first field
    // described wins.
    for (size_t i = 0; !field && reader.isForgiving && i < fields.size(); ++i)
      if (EqualsIgnoreCase(fields[i].name, member.key)) field = &fields[i];
    if (field) {
      detail::ReadInner(*field->type, field->In(object), member.value, reader);
    } else if (!reader.ignoresUnknownKeys) {
      std::string known;
      for (const Field& other : fields) known += (known.empty() ? "" : ", ") + other.name;
      member.value.Fail('"' + member.key + "\" is not known here; expected one of: " + known);
    }
  }
}

void Layout::Write(const void* object, JsonWriter& out, std::string_view typeName) const {
  out.BeginObject();
  if (!typeName.empty() || (out.namesTypes && type)) {
    out.Key("$type");
    out.Text(typeName.empty() ? TypeName(*type) : std::string(typeName));
  }
  for (const Field& field : fields) {
    // Read back, a key left out keeps whatever the target holds, where a written null could clear
    // it. Some types have no isNull, hence the test before the call.
    if (out.leavesOutNulls && field.type->isNull && field.type->isNull(field.In(object))) continue;
    out.Key(field.name);
    field.type->write(field.In(object), out);
  }
  out.EndObject();
}

void Layout::Copy(void* to, const void* from, const Copies& copies) const {
  for (const Field& field : fields) field.type->copy(field.In(to), field.In(from), copies);
}

size_t ClassInfo::NextNumber() {
  static std::atomic<size_t> next;  // any thread may be the first to use a class
  return next++;
}

void ClassTable::Add(const ClassInfo& info) {
  // The same class may stand in several lists; adding it again changes nothing.
  if (byName.Contains(info.fullName) && (*byName.Find(info.fullName))->type == info.type) return;
  entries.push_back({&info, info.make()});
  // A name already taken stays with its first class. When two classes share a short name, the
  // second can still be found by its full name, and DerivedFrom() considers both.
  for (const std::string& name : {info.fullName, std::string(info.shortName)})
    if (!byName.Contains(name)) byName[name] = &info;
}

const ClassInfo* ClassTable::Find(std::string_view name) const {
  const ClassInfo* const* found = byName.Find(name);
  return found ? *found : nullptr;
}

}  // namespace lumora
