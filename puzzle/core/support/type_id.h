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
// Asked for many times in every turn, so all but the first question only read a number.
template <class Family, class T, int kLimit>
class IdOf {
 public:
  static int Get() {
    int known = id.load(std::memory_order_relaxed);
    return known >= 0 ? known : Give();
  }

 private:
  [[gnu::noinline]] static int Give() {
    static const int given = NextId<Family>(kLimit);
    id.store(given, std::memory_order_relaxed);
    return given;
  }
  static constinit inline std::atomic<int> id = -1;
};
struct Types {};
struct EventTypes {};
}  // namespace detail

// A small number for every type that somebody looks for on a piece or a cell. The numbers differ from run to run, so
// nothing may ever be sorted by them.
template <class T>
int TypeId() {
  return detail::IdOf<detail::Types, T, kMaxTypes>::Get();
}

// The same for events.
template <class E>
int EventTypeId() {
  return detail::IdOf<detail::EventTypes, E, kMaxEventTypes>::Get();
}

}  // namespace lumora::puzzle
