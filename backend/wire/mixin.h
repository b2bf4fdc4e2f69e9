#pragma once

#include <concepts>
#include <string_view>
#include <utility>

#include "backend/wire/type.h"

namespace lumora::backend::wire {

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

// The mixins that a record includes, also those that come with others. A mixin's default record begins with its own.
template <class First, class... M>
struct Mixins {
  using Own = First;
  template <class T>
  static constexpr bool has = std::same_as<First, T> || (std::same_as<M, T> || ...);
};

// Full class names beside those of the tables: another name for a record, or none for an own one.
void Register(const MixinType& mixin, std::string_view fullClassName, const RecordType* record);

template <class Self>
class MixinOf : public Mixin {
 public:
  MixinOf() = default;
  template <class R>
  requires(R::wireMixins::template has<Self>) MixinOf(R record)
      : Mixin(Self::wireType, R::wireType, new R(std::move(record))) {}

  // A new record of the class with this full name. Throws WireError when there is none.
  static Self CreateInstance(std::string_view fullClassName) {
    Self value;
    value.Create(Self::wireType, fullClassName);
    return value;
  }
  template <class R>
  requires(R::wireMixins::template has<Self>) static void Register(std::string_view fullClassName) {
    wire::Register(Self::wireType, fullClassName, &R::wireType);
  }
  static void Unregister(std::string_view fullClassName) { wire::Register(Self::wireType, fullClassName, nullptr); }
};

// Copies the members that a mixin's default record has from one record that includes the mixin to another.
void CopyShared(const RecordType& shared, const RecordType& fromType, const void* from, const RecordType& toType,
                void* to);
void CopyShared(const RecordType& shared, const Mixin& from, const RecordType& toType, void* to);

template <class R, class Struct>
concept IncludesMixinOf = R::wireMixins::template has<typename Struct::wireMixins::Own>;

}  // namespace lumora::backend::wire

namespace lumora::backend {

// The part of a record that belongs to a mixin: To<NodeBaseStruct>(group), and back: Load<NodeBaseStruct>(group, base)
// from another record that includes the mixin, or from a value of it. Loading from an empty value throws WireError.
template <class Struct, wire::IncludesMixinOf<Struct> R>
Struct To(const R& record) {
  Struct part;
  wire::CopyShared(Struct::wireType, R::wireType, &record, Struct::wireType, &part);
  return part;
}
template <class Struct, wire::IncludesMixinOf<Struct> R, wire::IncludesMixinOf<Struct> From>
void Load(R& record, const From& from) {
  wire::CopyShared(Struct::wireType, From::wireType, &from, R::wireType, &record);
}
template <class Struct, wire::IncludesMixinOf<Struct> R>
void Load(R& record, const typename Struct::wireMixins::Own& from) {
  wire::CopyShared(Struct::wireType, from, R::wireType, &record);
}

}  // namespace lumora::backend
