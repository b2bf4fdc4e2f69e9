#pragma once

#include <atomic>

namespace lumora::puzzle {

inline constexpr int kMaxTypes = 384;
inline constexpr int kMaxEventTypes = 224;

namespace detail {
enum class Family { Types, EventTypes };
int GiveId(std::atomic<int>& id, Family family);

template <Family, class T>
inline constinit std::atomic<int> idOf = 0;  // none yet

// Asked for many times in every turn, so all but the first question only read a number.
template <Family family, class T>
int IdOf() {
  int known = idOf<family, T>.load(std::memory_order_relaxed);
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
  return detail::idOf<detail::Family::Types, T>.load(std::memory_order_relaxed);
}

// A small number for every type of event.
template <class E>
int EventTypeId() {
  return detail::IdOf<detail::Family::EventTypes, E>();
}

}  // namespace lumora::puzzle
