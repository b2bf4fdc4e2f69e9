#pragma once

#include <atomic>
#include <stdexcept>
#include <string>

namespace lumora::puzzle {

inline constexpr int kMaxTypes = 384;
inline constexpr int kMaxEventTypes = 224;

namespace detail {
template <class Family>
int NextId(int limit) {
  static std::atomic<int> count = 0;
  int id = count++;
  if (id >= limit) throw std::length_error("More than " + std::to_string(limit) + " types: raise the limit");
  return id;
}
struct Types {};
struct EventTypes {};
}  // namespace detail

// A small number for every type that somebody looks for on a piece or a cell. The numbers differ from run to run, so
// nothing may ever be sorted by them.
template <class T>
int TypeId() {
  static const int id = detail::NextId<detail::Types>(kMaxTypes);
  return id;
}

// The same for events.
template <class E>
int EventTypeId() {
  static const int id = detail::NextId<detail::EventTypes>(kMaxEventTypes);
  return id;
}

}  // namespace lumora::puzzle
