// Constant tables that describe every generated type. One codec works from them; generated code fills them in.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "backend/wire/values.h"
#include "base/date_time.h"
#include "base/guid.h"
#include "base/ordered_map.h"

namespace lumora::backend::wire {

enum class Kind : uint8_t {
  Bool,
  Int8,
  UInt8,
  Int16,
  UInt16,
  Int32,
  UInt32,
  Int64,
  UInt64,
  Float,
  Double,
  Text,
  String,
  Guid,
  DateTime,
  Date,
  Duration,
  Enum,
  Id,
  Record,
  Union,
  Mixin,
  List,
  Map,
  Either,
  Void
};

struct Type {
  Kind kind;
};

// How a value of a type comes and goes. It is copied from table to table, which needs no code of its own.
struct Life {
  void* (*make)();
  void (*free)(void*);
};
void* Clone(const Type& type, const Life& life, const void* value);
void Copy(const Type& type, const void* from, void* to);

struct Optional {
  const void* (*get)(const void* optional);  // null when absent
  void* (*emplace)(void* optional);
  void (*reset)(void* optional);
};

// A key as it stands in the text: quoted, with the colon.
struct Key {
  const char* text;
  uint32_t length;

  std::string_view Name() const { return {text + 1, length - 3}; }
};

// A member of a record, or a part of an id. An optional text has no table: a text can be unset by itself.
struct Field {
  Key key;
  bool isOptional;
  uint32_t offset;
  const Type* type;
  const Optional* optional = nullptr;

  std::string_view Name() const { return key.Name(); }
};

struct RecordType : Type {
  std::string_view package;
  std::string_view fullName;
  const Field* fields;
  uint16_t count;
  const Life* life;

  std::string_view Name() const { return fullName.substr(package.size() + 1); }
};

struct IdType : Type {
  std::string_view package;
  std::string_view name;
  const Field* parts;  // in the order of the text form
  uint8_t count;
};

struct EnumType : Type {
  std::string_view name;
  const std::string_view* members;
  uint16_t count;
};

struct Branch {
  Key key;
  const Type* type;
  const Life* life;
};
struct UnionType : Type {
  std::string_view name;
  const Branch* branches;
  uint16_t count;
};

// A record that includes a mixin, and where it keeps the mixin's properties.
struct Implementer {
  const RecordType* record;
  const uint16_t* offsets;
};
struct MixinType : Type {
  std::string_view name;
  const Implementer* implementers;
  uint16_t count;
};

struct ListType : Type {
  const Type* item;
  uint32_t stride;
  const void* (*items)(const void* list, size_t& count);
  void* (*append)(void* list);
  void (*clear)(void* list);
};

struct MapType : Type {
  const Type* key;
  const Type* value;
  uint32_t stride, valueOffset;  // from one entry to the next, and from an entry to its value
  const void* (*entries)(const void* map, size_t& count);
  void* (*add)(void* map, const void* key);  // a new value, also for a key that is there
  void* (*addText)(void* map, std::string_view key);
  void (*clear)(void* map);
};

struct EitherType : Type {
  const Type* left;
  const Type* right;
  const void* (*get)(const void* either, bool& isRight);
  void* (*reset)(void* either, bool isRight);
};

// ---- from a C++ type to its table ----

template <Kind kind>
inline constexpr Type scalar{kind};

template <class T>
constexpr const Type* TypeOf();

// Reads the key of a map, which stands in the text without the form of its type.
void ReadKey(std::string_view text, const Type& type, void* out);

template <class T>
inline constexpr Life lifeOf{[]() -> void* { return new T(); }, [](void* value) { delete static_cast<T*>(value); }};

template <class O>  // std::optional or Recursive
inline constexpr Optional optionalOf{[](const void* optional) -> const void* {
                                       auto& value = *static_cast<const O*>(optional);
                                       return value ? &*value : nullptr;
                                     },
                                     [](void* optional) -> void* { return &static_cast<O*>(optional)->emplace(); },
                                     [](void* optional) { static_cast<O*>(optional)->reset(); }};

template <class T>
inline constexpr ListType listOf{
    {Kind::List},
    TypeOf<T>(),
    sizeof(T),
    [](const void* list, size_t& count) -> const void* {
      auto& items = *static_cast<const std::vector<T>*>(list);
      count = items.size();
      return items.data();
    },
    [](void* list) -> void* { return &static_cast<std::vector<T>*>(list)->emplace_back(); },
    [](void* list) { static_cast<std::vector<T>*>(list)->clear(); }};

template <class K, class V>
V& AddTo(OrderedMap<K, V>& map, const K& key) {
  const size_t size = map.Size();
  V& value = map[key];
  if (map.Size() == size) value = V();
  return value;
}

template <class K, class V>
inline constexpr MapType mapOf{{Kind::Map},
                               TypeOf<K>(),
                               TypeOf<V>(),
                               sizeof(std::pair<K, V>),
                               (sizeof(K) + alignof(V) - 1) / alignof(V) * alignof(V),
                               [](const void* map, size_t& count) -> const void* {
                                 auto& entries = *static_cast<const OrderedMap<K, V>*>(map);
                                 count = entries.Size();
                                 return count ? &*entries.begin() : nullptr;
                               },
                               [](void* map, const void* key) -> void* {
                                 return &AddTo(*static_cast<OrderedMap<K, V>*>(map), *static_cast<const K*>(key));
                               },
                               [](void* map, std::string_view text) -> void* {
                                 K key{};
                                 ReadKey(text, *TypeOf<K>(), &key);
                                 return &AddTo(*static_cast<OrderedMap<K, V>*>(map), key);
                               },
                               [](void* map) { static_cast<OrderedMap<K, V>*>(map)->Clear(); }};

template <class L, class A>
inline constexpr EitherType eitherOf{
    {Kind::Either},
    TypeOf<L>(),
    TypeOf<A>(),
    [](const void* either, bool& isRight) {
      auto& value = *static_cast<const Either<L, A>*>(either);
      isRight = value.IsRight();
      return value.Raw();
    },
    [](void* either, bool isRight) { return static_cast<Either<L, A>*>(either)->Reset(isRight); }};

constexpr Kind KindOf(const bool*) { return Kind::Bool; }
constexpr Kind KindOf(const Bool*) { return Kind::Bool; }
constexpr Kind KindOf(const int8_t*) { return Kind::Int8; }
constexpr Kind KindOf(const uint8_t*) { return Kind::UInt8; }
constexpr Kind KindOf(const int16_t*) { return Kind::Int16; }
constexpr Kind KindOf(const uint16_t*) { return Kind::UInt16; }
constexpr Kind KindOf(const int32_t*) { return Kind::Int32; }
constexpr Kind KindOf(const uint32_t*) { return Kind::UInt32; }
constexpr Kind KindOf(const int64_t*) { return Kind::Int64; }
constexpr Kind KindOf(const uint64_t*) { return Kind::UInt64; }
constexpr Kind KindOf(const float*) { return Kind::Float; }
constexpr Kind KindOf(const double*) { return Kind::Double; }
constexpr Kind KindOf(const Text*) { return Kind::Text; }
constexpr Kind KindOf(const std::string*) { return Kind::String; }
constexpr Kind KindOf(const Guid*) { return Kind::Guid; }
constexpr Kind KindOf(const DateTime*) { return Kind::DateTime; }
constexpr Kind KindOf(const Date*) { return Kind::Date; }
constexpr Kind KindOf(const TimeSpan*) { return Kind::Duration; }
constexpr Kind KindOf(const Void*) { return Kind::Void; }

// Generated classes carry their table; an enumeration has a function WireType beside it.
template <class T>
struct Described {
  static constexpr const Type* Table() {
    if constexpr (std::is_enum_v<T>) {
      return WireType(T());
    } else if constexpr (requires { T::wireType; }) {
      return &T::wireType;
    } else {
      return &scalar<KindOf(static_cast<const T*>(nullptr))>;
    }
  }
};
template <class T>
struct Described<std::vector<T>> {
  static constexpr const Type* Table() { return &listOf<T>; }
};
template <class K, class V>
struct Described<OrderedMap<K, V>> {
  static constexpr const Type* Table() { return &mapOf<K, V>; }
};
template <class L, class A>
struct Described<Either<L, A>> {
  static constexpr const Type* Table() { return &eitherOf<L, A>; }
};

template <class T>
constexpr const Type* TypeOf() {
  return Described<T>::Table();
}

// The row of a member for the tables of records and ids.
template <class T>
struct Member {
  static constexpr Field Row(Key key, uint32_t offset, bool isOptional) {
    return {key, isOptional, offset, TypeOf<T>()};
  }
};
template <class T>
struct Member<std::optional<T>> {
  static constexpr Field Row(Key key, uint32_t offset, bool) {
    return {key, true, offset, TypeOf<T>(), &optionalOf<std::optional<T>>};
  }
};
template <class T>
struct Member<Recursive<T>> {
  static constexpr Field Row(Key key, uint32_t offset, bool) {
    return {key, true, offset, TypeOf<T>(), &optionalOf<Recursive<T>>};
  }
};

}  // namespace lumora::backend::wire
