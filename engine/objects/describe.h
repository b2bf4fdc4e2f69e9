#pragma once
#include <concepts>
#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/json.h"
#include "base/ordered_map.h"
#include "base/type_name.h"
#include "engine/geometry/math.h"
#include "engine/objects/alive.h"

// How a class tells its fields and operations, once, for everything that works by name: templates and scenes, clones,
// animation clips, buttons, saved profiles, configuration, log lines.
//
//   class StateIcon : public Component {
//     void Describe(Fields& fields) override {
//       fields("activeSceneObject", activeSceneObject);
//       fields.Operation("Highlight", &StateIcon::Highlight);
//     }
//   };
//
// Describe() names the same members on every call and does nothing else. A class derived from a described one calls its
// base's Describe() first.
namespace lumora {

class Asset;
class Component;
class Fields;
class Layout;
class Object;
struct FieldType;

class Described {
 public:
  virtual ~Described() = default;
  virtual void Describe(Fields&) {}
};

// Looks up what a text in a document stands for while fields are read. Failures throw JsonError at the text's place.
class FieldReader {
 public:
  virtual ~FieldReader() = default;
  // The object at "path/of/child" below the document's top; "" is the top itself.
  virtual Object* FindObject(const Json& path);
  // The first component that fits on that object; "path:ClassName" chooses one by its short name.
  virtual Component* FindComponent(const Json& path, bool (*fits)(Component&), const std::string& wanted);
  virtual std::shared_ptr<Asset> FindAsset(const Json& name, bool (*fits)(Asset&), const std::string& wanted);

  bool ignoresUnknownKeys = false;
  bool isForgiving = false;  // keys match in any case, and a null leaves alone a field that cannot hold one
};

// Which things of a copied tree stand for which of the original. References to others stay.
class Copies {
 public:
  void Add(const Alive* from, Alive* to);
  Alive* Of(const Alive* from) const;

 private:
  std::map<const Alive*, Alive*> map;
};

// What a field holds, for those who walk through described objects. An optional shows as its value, or as null.
struct FieldContent {
  enum Shape { Null, Value, Object, List, Map };
  using Entry = std::pair<std::string_view, FieldContent>;  // the items of a list have no keys

  Shape shape = Null;
  const FieldType* type = nullptr;  // of all but an object
  const void* address = nullptr;
  const Layout* layout = nullptr;  // of an object
  std::string_view typeName = {};  // of an object that is saved with the name of its class
  size_t size = 0;                 // of a list or a map
  Entry (*at)(const void* address, size_t index) = nullptr;

  static FieldContent OfObject(const Layout& layout, const void* address, std::string_view typeName = {}) {
    return {Object, nullptr, address, &layout, typeName};
  }
  Entry At(size_t index) const { return at(address, index); }
  template <class T>
  const T& As() const {
    return *static_cast<const T*>(address);
  }
};

// What can be done with a field of some type without knowing the type.
struct FieldType {
  void (*read)(void* field, const Json& json, FieldReader& reader);
  void (*write)(const void* field, JsonWriter& out);
  void (*copy)(void* to, const void* from, const Copies& copies);
  bool (*isNull)(const void* field);  // missing for a type that never is
  int numbers;                        // how many numbers an animation can change; 0 for texts, references and lists
  void (*setNumber)(void* field, int index, float value);
  float (*getNumber)(const void* field, int index);
  FieldContent (*open)(const void* field);  // missing for a type that is one value

  FieldContent Open(const void* field) const {
    return open ? open(field) : FieldContent{FieldContent::Value, this, field};
  }
};

template <class T>
const FieldType& FieldTypeOf();
template <class T, class Traits>
constexpr FieldType MakeFieldType();

// Tells those who save a field where it goes; sdk/session/profile/player_profile.h has their meanings.
struct FieldMark {
  enum Kind { DontSave, Public, Expand, ExpandArray, ExpandDictionary, ExpandRecursive, StopExpand };
  Kind kind;
  int sliceSize = 0;
};

// The fields and operations of one class.
class Layout {
 public:
  struct Field {
    std::string name;
    const FieldType* type;
    std::ptrdiff_t offset;
    std::vector<FieldMark> marks;  // in their order
    bool isConverted = false;
    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
  };
  struct Operation {
    std::string name;
    std::function<void(Described& object, const Json& argument)> call;
  };

  Layout();
  explicit Layout(std::unique_ptr<Described> (*makeSample)());
  explicit Layout(const Described& sample);
  Layout(const Layout&);
  Layout& operator=(const Layout&);
  ~Layout();

  const std::type_info* type = nullptr;
  std::vector<Field> fields;
  std::vector<Operation> operations;

  const Field* FindField(std::string_view name) const;
  const Operation* FindOperation(std::string_view name) const;

  void Read(void* object, const Json& json, FieldReader& reader) const;
  // As an object, in the way that the writer's switches ask for. With a type's name, it always has "$type".
  void Write(const void* object, JsonWriter& out, std::string_view typeName = "") const;
  void Copy(void* to, const void* from, const Copies& copies) const;
};

// Collects what Describe() tells.
class Fields {
 public:
  explicit Fields(Layout& layout, const void* object) : layout(layout), object(static_cast<const char*>(object)) {}

  template <class T>
  void operator()(const char* name, T& field, std::initializer_list<FieldMark> marks = {}) {
    AddField(name, FieldTypeOf<T>(), &field, marks);
  }
  // A field that is not read and written in its type's way, but by a class with a Read and a Write like FieldTraits.
  template <class Converter, class T>
  void Converted(const char* name, T& field, std::initializer_list<FieldMark> marks = {}) {
    static constexpr FieldType type = MakeFieldType<T, Converter>();
    AddField(name, type, &field, marks);
    layout.fields.back().isConverted = true;
  }

  // An operation that buttons, clips and others call by name, with at most one argument.
  template <class C, class R>
  void Operation(const char* name, R (C::*operation)()) {
    AddOperation(name, [operation](Described& object, const Json&) { (static_cast<C&>(object).*operation)(); });
  }
  template <class C, class R, class A>
  void Operation(const char* name, R (C::*operation)(A)) {
    AddOperation(name, [operation](Described& object, const Json& json) {
      std::remove_cvref_t<A> argument{};
      FieldReader reader;
      FieldTypeOf<std::remove_cvref_t<A>>().read(&argument, json, reader);
      (static_cast<C&>(object).*operation)(std::move(argument));
    });
  }

 private:
  void AddField(const char* name, const FieldType& type, const void* field, std::initializer_list<FieldMark> marks);
  void AddOperation(const char* name, std::function<void(Described&, const Json&)> call);

  Layout& layout;
  const char* object;
};

template <class T>
concept HasFields = requires(T& object, Fields& fields) {
  object.Describe(fields);
};

namespace detail {
template <class T>
std::unique_ptr<Described> MakeDescribed() {
  return std::unique_ptr<Described>(new T());
}
}  // namespace detail

// Offsets count from the Described base, or from the start of a plain struct.
template <HasFields T>
const Layout& LayoutOf() {
  if constexpr (std::derived_from<T, Described>) {
    static const Layout layout(&detail::MakeDescribed<T>);
    return layout;
  } else {
    static const Layout layout = [] {
      Layout made;
      made.type = &typeid(T);
      T sample;
      Fields fields(made, &sample);
      sample.Describe(fields);
      return made;
    }();
    return layout;
  }
}

// A described class as a value: what one must know to make and fill objects of it by name.
struct ClassInfo {
  const std::string& fullName;
  std::string_view shortName;
  const std::type_info& type;
  std::unique_ptr<Described> (*make)();
  const Layout& (*layout)();
  unsigned hooks = 0;            // of a component: which of its hooks it overrides
  size_t number = NextNumber();  // from 0 on, for tables

  template <std::derived_from<Described> T>
  static const ClassInfo& Of();
  static size_t NextNumber();
};

// The classes that documents and saved files may name. Every library fills it from one explicit list, in an order of
// its own choosing that stays: some features go through the classes in this order.
class ClassTable {
 public:
  template <class T>
  void Add() {
    Add(ClassInfo::Of<T>());
  }
  void Add(const ClassInfo& info);

  // By full or short name; of two classes with one short name the first added answers.
  const ClassInfo* Find(std::string_view name) const;

  // Every class that derives from T, itself excluded, in the order of the lists.
  template <class T>
  std::vector<const ClassInfo*> DerivedFrom() const {
    std::vector<const ClassInfo*> found;
    for (const Entry& entry : entries)
      if (entry.info->type != typeid(T) && dynamic_cast<const T*>(entry.sample.get())) found.push_back(entry.info);
    return found;
  }

 private:
  struct Entry {
    const ClassInfo* info;
    std::shared_ptr<const Described> sample;
  };
  std::vector<Entry> entries;
  OrderedMap<std::string, const ClassInfo*> byName;
};

// Names of an enumeration whose members count from 0, for documents; one without names is written as its number:
//   template <> inline constexpr std::string_view EnumNames<Alignment>[] = {"Left", "Center", "Right"};
template <class E>
inline constexpr std::string_view EnumNames[1] = {};

// Reads and writes one type of field. Types of our own are structs with a Describe() of theirs, or specialise this.
template <class T>
struct FieldTraits;

}  // namespace lumora

#include "engine/objects/field_types.inl"
