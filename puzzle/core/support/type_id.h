#pragma once

#include <atomic>
#include <string_view>

#include "base/type_name.h"

namespace lumora::puzzle {

inline constexpr int kMaxTypes = 384;
inline constexpr int kMaxEventTypes = 224;

namespace detail {
enum class Family { Types, EventTypes };
struct Id {
  std::atomic<int> number = 0;  // none yet
  std::string_view cppName;     // only of events
};
int GiveId(Id& id, Family family);

template <Family, class T>
inline constinit Id idOf;
template <class E>
inline constinit Id idOf<Family::EventTypes, E>{0, lumora::detail::CompilerName<E>()};

// Asked for many times in every turn, so all but the first question only read a number.
template <Family family, class T>
int IdOf() {
  int known = idOf<family, T>.number.load(std::memory_order_relaxed);
  return known ? known : GiveId(idOf<family, T>, family);
}
}  // namespace detail

// A small number for every type that somebody looks for on a piece or a cell. The numbers differ from run to run, so
// nothing may ever be sorted by them.
template <class T>
int TypeId() {
  return detail::IdOf<detail::Family::Types, T>();
}

// Its number, or 0, which no type has, while nobody has asked for one.
template <class T>
int KnownTypeId() {
  return detail::idOf<detail::Family::Types, T>.number.load(std::memory_order_relaxed);
}

// A small number for every type of event.
template <class E>
int EventTypeId() {
  return detail::IdOf<detail::Family::EventTypes, E>();
}
std::string_view EventName(int eventTypeId);  // "ChipClickEvent"

}  // namespace lumora::puzzle
