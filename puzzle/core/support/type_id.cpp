/*
 * Hands out small numbers to types on first request, counted from 1 in each family so that 0 can
 * mean none yet, and keeps event names under their numbers.
 */
#include "puzzle/core/support/type_id.h"

#include <mutex>
#include <stdexcept>
#include <string>

namespace lumora::puzzle {

namespace {
std::mutex idsMutex;
std::string_view eventNames[kMaxEventTypes];
}  // namespace

int detail::GiveId(Id& id, Family family) {
  static int counts[] = {1, 1};
  std::lock_guard lock(idsMutex);
  // Another thread may have numbered the type while this one waited for the lock.
  if (id.number != 0) return id.number;
  const int limit = family == Family::Types ? kMaxTypes : kMaxEventTypes;
  int& count = counts[int(family)];
  if (count == limit) throw std::length_error("More than " + std::to_string(limit) + " types: raise the limit");
  if (family == Family::EventTypes) eventNames[count] = id.cppName;
  return id.number = count++;
}

std::string_view EventName(int eventTypeId) {
  std::lock_guard lock(idsMutex);
  const std::string_view name = eventNames[eventTypeId];
  // Cuts off namespaces: a::B<c::D> gives B<c::D>, as the search for the last colon starts at the
  // '<', or at the end if there is none.
  return name.substr(name.rfind(':', name.find('<')) + 1);
}

}  // namespace lumora::puzzle
