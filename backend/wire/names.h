// Values that stand in JSON as one text: ids and members of enumerations.
#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/wire/type.h"

namespace lumora::backend::wire {

std::string IdText(const IdType& type, const void* id);
void ReadId(std::string_view text, const IdType& type, void* id);

template <class Id>
Id IdFrom(std::string_view text) {
  Id id;
  ReadId(text, Id::wireType, &id);
  return id;
}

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

}  // namespace lumora::backend::wire

// Ids are keys of maps.
template <class Id>
requires std::same_as<decltype(Id::wireType), const lumora::backend::wire::IdType>
struct std::hash<Id> {
  size_t operator()(const Id& id) const { return std::hash<std::string>()(id.ToString()); }
};
