// The types of fields that documents can hold. Included by describe.h only.
namespace lumora {

namespace detail {
size_t ReadEnum(const Json& json, std::span<const std::string_view> names);
const std::vector<Json>& ItemsOf(const Json& list, const FieldReader& reader);
void ReadInner(const FieldType& type, void* value, const Json& json, FieldReader& reader);  // a member, item or entry
inline constexpr const char* ComponentNames[] = {"x", "y", "z", "w"};
float ReadComponent(const Json& vector, int index, int count, const FieldReader& reader);
void BeginItems(JsonWriter& out);
void EndItems(JsonWriter& out);
[[noreturn]] void FailOutOfRange(const Json& json);
}  // namespace detail

template <>
struct FieldTraits<bool> {
  static constexpr int Numbers = 1;
  static void Read(bool& field, const Json& json, FieldReader&) { field = json.Bool(); }
  static void Write(const bool& field, JsonWriter& out) { out.Bool(field); }
  static float Get(const bool& field, int) { return field; }
  static void Set(bool& field, int, float value) { field = value >= 0.5f; }
};

template <std::integral T>
struct FieldTraits<T> {
  static constexpr int Numbers = 1;
  static void Read(T& field, const Json& json, FieldReader&) {
    const int64_t value = json.Int64();
    field = static_cast<T>(value);
    if (static_cast<int64_t>(field) != value) detail::FailOutOfRange(json);
  }
  static void Write(const T& field, JsonWriter& out) { out.Int(static_cast<int64_t>(field)); }
  static float Get(const T& field, int) { return static_cast<float>(field); }
  static void Set(T& field, int, float value) { field = static_cast<T>(std::lround(value)); }
};

template <std::floating_point T>
struct FieldTraits<T> {
  static constexpr int Numbers = 1;
  static void Read(T& field, const Json& json, FieldReader&) { field = static_cast<T>(json.Double()); }
  static void Write(const T& field, JsonWriter& out) { out.Double(field); }
  static float Get(const T& field, int) { return static_cast<float>(field); }
  static void Set(T& field, int, float value) { field = value; }
};

template <>
struct FieldTraits<std::string> {
  static void Read(std::string& field, const Json& json, FieldReader&) { field = json.Text(); }
  static void Write(const std::string& field, JsonWriter& out) { out.Text(field); }
};

template <>
struct FieldTraits<Json> {
  static void Read(Json& field, const Json& json, FieldReader&) { field = json; }
  static void Write(const Json& field, JsonWriter& out) { out.Value(field); }
  static bool IsNull(const Json& field) { return field.IsNull(); }
};

template <class T>
requires std::is_enum_v<T>
struct FieldTraits<T> {
  static constexpr int Numbers = 1;
  static constexpr bool HasNames = !std::rbegin(EnumNames<T>)->empty();
  static void Read(T& field, const Json& json, FieldReader&) {
    field = HasNames ? static_cast<T>(detail::ReadEnum(json, EnumNames<T>)) : static_cast<T>(json.Int64());
  }
  static void Write(const T& field, JsonWriter& out) {
    HasNames ? out.Text(EnumNames<T>[static_cast<size_t>(field)]) : out.Int(static_cast<int64_t>(field));
  }
  static float Get(const T& field, int) { return static_cast<float>(field); }
  static void Set(T& field, int, float value) { field = static_cast<T>(std::lround(value)); }
};

// Vectors are lists of numbers: [0.5, 1]. A forgiving reader also takes {"x": 0.5, "y": 1}.
template <class T, int Count>
struct NumbersField {
  static constexpr int Numbers = Count;
  static void Read(T& field, const Json& json, FieldReader& reader) {
    for (int i = 0; i < Count; ++i) Set(field, i, detail::ReadComponent(json, i, Count, reader));
  }
  static void Write(const T& field, JsonWriter& out) {
    out.BeginList();
    for (int i = 0; i < Count; ++i) out.Double(Get(field, i));
    out.EndList();
  }
  static float Get(const T& field, int i) { return (&field.x)[i]; }
  static void Set(T& field, int i, float value) { (&field.x)[i] = value; }
};
template <>
struct FieldTraits<Vec2> : NumbersField<Vec2, 2> {};
template <>
struct FieldTraits<Vec3> : NumbersField<Vec3, 3> {};
template <>
struct FieldTraits<Vec4> : NumbersField<Vec4, 4> {};
template <>
struct FieldTraits<Rect> : NumbersField<Rect, 4> {};

template <>
struct FieldTraits<Color> {
  static constexpr int Numbers = 4;
  static void Read(Color& field, const Json& json, FieldReader&);
  static void Write(const Color& field, JsonWriter& out) { out.Text(field.Text()); }
  static float Get(const Color& field, int i) { return (&field.r)[i]; }
  static void Set(Color& field, int i, float value) { (&field.r)[i] = value; }
};

template <>
struct FieldTraits<Ref<Object>> {
  static void Read(Ref<Object>& field, const Json& json, FieldReader& reader);
  static void Write(const Ref<Object>&, JsonWriter& out) { out.Null(); }
  static void Copy(Ref<Object>& to, const Ref<Object>& from, const Copies& copies);
};

template <class T>
struct FieldTraits<Ref<T>> {
  static void Read(Ref<T>& field, const Json& json, FieldReader& reader) {
    field = json.IsNull() ? nullptr : dynamic_cast<T*>(reader.FindComponent(json, Fits, TypeName<T>()));
  }
  static bool Fits([[maybe_unused]] Component& component) {
    if constexpr (std::is_same_v<T, Component>) {
      return true;
    } else {
      return dynamic_cast<T*>(&component) != nullptr;
    }
  }
  static void Write(const Ref<T>&, JsonWriter& out) { out.Null(); }
  static void Copy(Ref<T>& to, const Ref<T>& from, const Copies& copies) {
    to = from ? dynamic_cast<T*>(copies.Of(dynamic_cast<const Alive*>(from.Get()))) : nullptr;
  }
};

// Assets are named by their path.
template <class T>
struct FieldTraits<std::shared_ptr<T>> {
  static void Read(std::shared_ptr<T>& field, const Json& json, FieldReader& reader) {
    field = json.IsNull() ? nullptr : std::dynamic_pointer_cast<T>(reader.FindAsset(json, Fits, TypeName<T>()));
  }
  static bool Fits([[maybe_unused]] Asset& asset) {
    if constexpr (std::is_same_v<T, Asset>) {
      return true;
    } else {
      return dynamic_cast<T*>(&asset) != nullptr;
    }
  }
  static void Write(const std::shared_ptr<T>& field, JsonWriter& out) {
    if (field) {
      out.Text(field->name);
    } else {
      out.Null();
    }
  }
};

template <class T>
struct FieldTraits<std::vector<T>> {
  static void Read(std::vector<T>& field, const Json& json, FieldReader& reader) {
    const std::vector<Json>& written = detail::ItemsOf(json, reader);
    std::vector<T> items(written.size());
    for (size_t i = 0; i < items.size(); ++i) detail::ReadInner(FieldTypeOf<T>(), &items[i], written[i], reader);
    field = std::move(items);
  }
  static void Write(const std::vector<T>& field, JsonWriter& out) {
    detail::BeginItems(out);
    for (const T& item : field) FieldTypeOf<T>().write(&item, out);
    detail::EndItems(out);
  }
  static void Copy(std::vector<T>& to, const std::vector<T>& from, const Copies& copies) {
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); ++i) FieldTypeOf<T>().copy(&to[i], &from[i], copies);
  }
  static FieldContent Open(const std::vector<T>& field) {
    return {FieldContent::List, &FieldTypeOf<std::vector<T>>(), &field, nullptr, {}, field.size(), At};
  }
  static FieldContent::Entry At(const void* list, size_t i) {
    return {{}, FieldTypeOf<T>().Open(&(*static_cast<const std::vector<T>*>(list))[i])};
  }
};

template <class T>
struct FieldTraits<std::optional<T>> {
  static void Read(std::optional<T>& field, const Json& json, FieldReader& reader) {
    field.reset();
    if (!json.IsNull()) FieldTypeOf<T>().read(&field.emplace(), json, reader);
  }
  static void Write(const std::optional<T>& field, JsonWriter& out) {
    if (field) {
      FieldTypeOf<T>().write(&*field, out);
    } else {
      out.Null();
    }
  }
  static bool IsNull(const std::optional<T>& field) { return !field; }
  static void Copy(std::optional<T>& to, const std::optional<T>& from, const Copies& copies) {
    to.reset();
    if (from) FieldTypeOf<T>().copy(&to.emplace(), &*from, copies);
  }
  static FieldContent Open(const std::optional<T>& field) {
    return field ? FieldTypeOf<T>().Open(&*field) : FieldContent();
  }
};

template <class T>
struct FieldTraits<OrderedMap<std::string, T>> {
  using Map = OrderedMap<std::string, T>;
  static void Read(Map& field, const Json& json, FieldReader& reader) {
    Map map;
    for (const Json::Member& member : json.Members())
      detail::ReadInner(FieldTypeOf<T>(), &map[member.key], member.value, reader);
    field = std::move(map);
  }
  static void Write(const Map& field, JsonWriter& out) {
    out.BeginObject();
    for (const auto& [key, value] : field) {
      out.Key(key);
      FieldTypeOf<T>().write(&value, out);
    }
    out.EndObject();
  }
  static void Copy(Map& to, const Map& from, const Copies& copies) {
    to.Clear();
    for (const auto& [key, value] : from) FieldTypeOf<T>().copy(&to[key], &value, copies);
  }
  static FieldContent Open(const Map& field) {
    return {FieldContent::Map, &FieldTypeOf<Map>(), &field, nullptr, {}, field.Size(), At};
  }
  static FieldContent::Entry At(const void* map, size_t i) {
    const auto& [key, value] = static_cast<const Map*>(map)->begin()[i];
    return {key, FieldTypeOf<T>().Open(&value)};
  }
};

// A struct with fields of its own.
template <HasFields T>
struct FieldTraits<T> {
  static void Read(T& field, const Json& json, FieldReader& reader) { LayoutOf<T>().Read(&field, json, reader); }
  static void Write(const T& field, JsonWriter& out) {
    LayoutOf<T>().Write(&field, out, out.namesTypes ? std::string_view(TypeName<T>()) : "");
  }
  static void Copy(T& to, const T& from, const Copies& copies) { LayoutOf<T>().Copy(&to, &from, copies); }
  static FieldContent Open(const T& field) { return FieldContent::OfObject(LayoutOf<T>(), &field); }
};

template <class T, class Traits>
constexpr FieldType MakeFieldType() {
  FieldType made{};
  made.read = [](void* field, const Json& json, FieldReader& reader) {
    Traits::Read(*static_cast<T*>(field), json, reader);
  };
  made.write = [](const void* field, JsonWriter& out) { Traits::Write(*static_cast<const T*>(field), out); };
  made.copy = [](void* to, const void* from, const Copies& copies) {
    if constexpr (requires { &Traits::Copy; }) {
      Traits::Copy(*static_cast<T*>(to), *static_cast<const T*>(from), copies);
    } else {
      *static_cast<T*>(to) = *static_cast<const T*>(from);
    }
  };
  if constexpr (requires { &Traits::IsNull; })
    made.isNull = [](const void* field) { return Traits::IsNull(*static_cast<const T*>(field)); };
  if constexpr (requires { &Traits::Open; })
    made.open = [](const void* field) { return Traits::Open(*static_cast<const T*>(field)); };
  if constexpr (requires { Traits::Numbers; }) {
    made.numbers = Traits::Numbers;
    made.setNumber = [](void* field, int index, float value) { Traits::Set(*static_cast<T*>(field), index, value); };
    made.getNumber = [](const void* field, int index) { return Traits::Get(*static_cast<const T*>(field), index); };
  }
  return made;
}

template <class T>
const FieldType& FieldTypeOf() {
  static constexpr FieldType type = MakeFieldType<T, FieldTraits<T>>();
  return type;
}

// Nearly every class has some of these: describe.cpp makes them once for all.
extern template const FieldType& FieldTypeOf<bool>();
extern template const FieldType& FieldTypeOf<int>();
extern template const FieldType& FieldTypeOf<float>();
extern template const FieldType& FieldTypeOf<std::string>();
extern template const FieldType& FieldTypeOf<Vec2>();
extern template const FieldType& FieldTypeOf<Vec3>();
extern template const FieldType& FieldTypeOf<Color>();
extern template const FieldType& FieldTypeOf<Ref<Object>>();

template <std::derived_from<Described> T>
const ClassInfo& ClassInfo::Of() {
  static const ClassInfo info{
      TypeName<T>(), ShortTypeName<T>(), typeid(T), &detail::MakeDescribed<T>, &LayoutOf<T>, [] {
        if constexpr (requires { HooksOf(static_cast<T*>(nullptr)); }) {
          return HooksOf(static_cast<T*>(nullptr));
        } else {
          return 0u;
        }
      }()};
  return info;
}

}  // namespace lumora
