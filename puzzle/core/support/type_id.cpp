#include "puzzle/core/support/type_id.h"

#include <mutex>
#include <stdexcept>
#include <string>

namespace lumora::puzzle {

int detail::GiveId(std::atomic<int>& id, Family family) {
  static std::mutex mutex;
  static int counts[] = {1, 1};
  std::lock_guard lock(mutex);
  if (id != 0) return id;
  const int limit = family == Family::Types ? kMaxTypes : kMaxEventTypes;
  int& count = counts[int(family)];
  if (count == limit) throw std::length_error("More than " + std::to_string(limit) + " types: raise the limit");
  return id = count++;
}

}  // namespace lumora::puzzle
