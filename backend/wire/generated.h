// What the headers of the generated packages build on.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "backend/wire/call.h"
#include "backend/wire/type.h"

namespace lumora::backend::wire {

using DateTime = lumora::DateTime;
using Duration = lumora::TimeSpan;
using Guid = lumora::Guid;
template <class K, class V>
using Map = OrderedMap<K, V>;

// ---- ids ----

std::string IdText(const IdType& type, const void* id);
void ReadId(std::string_view text, const IdType& type, void* id);

template <class Id>
Id IdFrom(std::string_view text) {
  Id id;
  ReadId(text, Id::wireType, &id);
  return id;
}

// ---- enumerations ----

int32_t MemberFrom(const EnumType& type, std::string_view name);  // throws for an unknown name
bool IsMember(const EnumType& type, std::string_view name);

template <class E>
struct EnumHelpers {
  static E From(std::string_view name) { return static_cast<E>(MemberFrom(Table(), name)); }
  static bool IsValid(std::string_view name) { return IsMember(Table(), name); }
  static std::vector<E> GetAll() {
    std::vector<E> all;
    for (int i = 0; i < Table().count; ++i) all.push_back(static_cast<E>(i));
    return all;
  }
  // Nothing for a number that is no member.
  static std::string_view ToString(E value) {
    const auto number = static_cast<uint32_t>(value);
    return number < Table().count ? Table().members[number] : std::string_view();
  }

 private:
  static const EnumType& Table() { return static_cast<const EnumType&>(*WireType(E())); }
};

// ---- unions ----

// Holds the value of one branch, or nothing yet.
class Union {
 public:
  Union() = default;
  Union(const Union& other) : branch(other.branch), value(branch ? Clone(*branch->type, *branch->life, other.value) : nullptr) {}
  Union(Union&& other) noexcept
      : branch(std::exchange(other.branch, nullptr)), value(std::exchange(other.value, nullptr)) {}
  Union& operator=(Union other) noexcept {
    std::swap(branch, other.branch);
    std::swap(value, other.value);
    return *this;
  }
  ~Union() {
    if (branch) branch->life->free(value);
  }

  explicit operator bool() const { return branch; }

  // For the codec: the branch's table and its value; a new empty value for a branch.
  const Branch* GetBranch() const { return branch; }
  const void* Raw() const { return value; }
  void* Reset(const Branch& to);

 protected:
  Union(const Branch& branch, void* value) : branch(&branch), value(value) {}
  [[noreturn]] static void FailUnset(const UnionType& type);

  const Branch* branch = nullptr;
  void* value = nullptr;
};

// The branch classes of a union, in order. Each is nothing but its member Value, which is what a union keeps.
template <class... B>
struct Branches {
  template <class T>
  static constexpr bool has = (std::same_as<B, T> || ...);
  template <class T>
  static constexpr size_t IndexOf() {
    size_t index = 0;
    (void)((std::same_as<B, T> || (++index, false)) || ...);
    return index;
  }

  template <class V>
  static decltype(auto) Visit(size_t index, const void* value, V&& visitor) {
    return Next<V, B...>(index, value, visitor);
  }

 private:
  template <class V, class First, class... Rest>
  static decltype(auto) Next(size_t index, const void* value, V& visitor) {
    if constexpr (sizeof...(Rest) > 0) {
      if (index > 0) return Next<V, Rest...>(index - 1, value, visitor);
    }
    return visitor(*static_cast<const First*>(value));
  }
};

// The branches of a union are known only after its base class.
template <class B, class Union>
inline constexpr bool isBranchOf = Union::wireBranches::template has<B>;

// Base of the generated unions. Self has a type wireBranches.
template <class Self>
class UnionOf : public Union {
 public:
  UnionOf() = default;
  template <class B>
    requires(isBranchOf<B, Self>)
  UnionOf(B branch) : Union(Self::wireType.branches[Self::wireBranches::template IndexOf<B>()], new auto(std::move(branch.Value))) {}

  // Calls the visitor with the branch, as in value.Visit(Overloaded{[](const Node::gr& group) {...}, ...}).
  template <class V>
  decltype(auto) Visit(V&& visitor) const {
    if (!branch) FailUnset(Self::wireType);
    return Self::wireBranches::Visit(branch - Self::wireType.branches, value, visitor);
  }

  // The branch, if it is this one.
  template <class B>
  const B* As() const {
    const Branch* own = &Self::wireType.branches[Self::wireBranches::template IndexOf<B>()];
    return branch == own ? static_cast<const B*>(value) : nullptr;
  }
  template <class B>
  B* As() {
    return const_cast<B*>(std::as_const(*this).template As<B>());
  }
};

// ---- mixins ----

// Owns a record that includes the mixin, or nothing yet.
class Mixin {
 public:
  Mixin() = default;
  Mixin(const Mixin& other)
      : who(other.who), value(who ? Clone(*who->record, *who->record->life, other.value) : nullptr) {}
  Mixin(Mixin&& other) noexcept : who(std::exchange(other.who, nullptr)), value(std::exchange(other.value, nullptr)) {}
  Mixin& operator=(Mixin other) noexcept {
    std::swap(who, other.who);
    std::swap(value, other.value);
    return *this;
  }
  ~Mixin() {
    if (who) who->record->life->free(value);
  }

  explicit operator bool() const { return who; }
  std::string_view GetFullClassName() const { return who ? who->record->fullName : std::string_view(); }

  // The record, if it is one of this type.
  template <class R>
  R* As() const {
    return who && who->record == &R::wireType ? static_cast<R*>(value) : nullptr;
  }

  // For the codec: the record's table and value; a new empty record for a full class name.
  const RecordType* Record() const { return who ? who->record : nullptr; }
  void* Raw() const { return value; }
  void Create(const MixinType& mixin, std::string_view fullClassName);

 protected:
  Mixin(const MixinType& mixin, const RecordType& record, void* value);
  template <class T>
  T& wireAt(int property) const {
    return *reinterpret_cast<T*>(static_cast<char*>(value) + who->offsets[property]);
  }

  const Implementer* who = nullptr;
  void* value = nullptr;
};

// The mixins that a record includes, also those that come with others.
template <class... M>
struct Mixins {
  template <class T>
  static constexpr bool has = (std::same_as<M, T> || ...);
};

// Full class names beside those of the tables: another name for a record, or none for an own one.
void Register(const MixinType& mixin, std::string_view fullClassName, const RecordType* record);

template <class Self>
class MixinOf : public Mixin {
 public:
  MixinOf() = default;
  template <class R>
    requires(R::wireMixins::template has<Self>)
  MixinOf(R record) : Mixin(Self::wireType, R::wireType, new R(std::move(record))) {}

  // A new record of the class with this full name. Throws WireError when there is none.
  static Self CreateInstance(std::string_view fullClassName) {
    Self value;
    value.Create(Self::wireType, fullClassName);
    return value;
  }
  template <class R>
    requires(R::wireMixins::template has<Self>)
  static void Register(std::string_view fullClassName) { wire::Register(Self::wireType, fullClassName, &R::wireType); }
  static void Unregister(std::string_view fullClassName) { wire::Register(Self::wireType, fullClassName, nullptr); }
};

// Copies the members that a mixin's default record has from one record that includes the mixin to another.
void CopyShared(const RecordType& shared, const RecordType& fromType, const void* from, const RecordType& toType, void* to);

}  // namespace lumora::backend::wire

namespace lumora::backend {

// The part of a record that belongs to a mixin: To<NodeBaseStruct>(group), and back: Load<NodeBaseStruct>(group, base).
template <class Struct, class R>
Struct To(const R& record) {
  Struct part;
  wire::CopyShared(Struct::wireType, R::wireType, &record, Struct::wireType, &part);
  return part;
}
template <class Struct, class R, class From>
void Load(R& record, const From& from) {
  wire::CopyShared(Struct::wireType, From::wireType, &from, R::wireType, &record);
}

}  // namespace lumora::backend

// Ids are keys of maps.
template <class Id>
  requires std::same_as<decltype(Id::wireType), const lumora::backend::wire::IdType>
struct std::hash<Id> {
  size_t operator()(const Id& id) const { return std::hash<std::string>()(id.ToString()); }
};

// Rows of the generated tables. Only an optional text has to say that it is optional.
#define WIRE_KEY(key) ::lumora::backend::wire::Key{"\"" key "\":", sizeof(key) + 2}
#define WIRE_FIELD(Class, member, key) \
  ::lumora::backend::wire::Member<decltype(Class::member)>::Row(WIRE_KEY(key), offsetof(Class, member), false)
#define WIRE_OPTIONAL(Class, member, key) \
  ::lumora::backend::wire::Member<decltype(Class::member)>::Row(WIRE_KEY(key), offsetof(Class, member), true)
#define WIRE_BRANCH(Class, key) {WIRE_KEY(key), ::lumora::backend::wire::TypeOf<decltype(Class::Value)>(), &::lumora::backend::wire::lifeOf<decltype(Class::Value)>}
