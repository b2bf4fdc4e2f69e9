#include "puzzle/core/board/makeup.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <stdexcept>

namespace lumora::puzzle {

namespace {

// Component order as far as the classes decide it. Sub-priorities that depend on the place count when an event is
// delivered.
bool ComesBefore(const ComponentClass& a, const ComponentClass& b) {
  if (a.rank != b.rank) return a.rank < b.rank;
  if (a.subPriority != b.subPriority) return a.subPriority > b.subPriority;
  return a.fullName < b.fullName;
}

std::mutex mutex;

}  // namespace

Makeup::Makeup(std::vector<const ComponentClass*> list) : classes(std::move(list)) {
  if (classes.size() > 255) throw std::length_error("More than 255 components in one place");
  for (auto& place : places) place.store(kUnknown, std::memory_order_relaxed);

  std::vector<std::pair<int, Listener>> found;
  for (size_t i = 0; i < classes.size(); ++i) {
    const ComponentClass& type = *classes[i];
    canLock |= type.canLock;
    canRefuse |= type.canRefuse;
    for (const auto& [event, handler] : type.listeners) {
      found.push_back({event, Listener{handler, uint8_t(i), uint8_t(type.rank), type.hasOwnSubPriority,
                                       int16_t(type.subPriority)}});
    }
  }
  std::ranges::stable_sort(found, {}, [](const auto& entry) { return entry.first; });
  for (const auto& [event, listener] : found) {
    listeners.push_back(listener);
    ++firstListener[event + 1];
  }
  for (int event = 0; event < kMaxEventTypes; ++event) firstListener[event + 1] += firstListener[event];
}

const Makeup& Makeup::Of(const std::vector<const ComponentClass*>& classes) {
  static auto* all = new std::map<std::vector<const ComponentClass*>, const Makeup*>;
  std::lock_guard lock(mutex);
  const Makeup*& makeup = (*all)[classes];
  if (!makeup) makeup = new Makeup(classes);
  return *makeup;
}

const Makeup& Makeup::Nothing() {
  static const Makeup& nothing = Of({});
  return nothing;
}

const Makeup& Makeup::Remember(std::atomic<const Change*>& list, Change change) {
  std::lock_guard lock(mutex);
  change.next = list.load(std::memory_order_relaxed);
  list.store(new Change(change), std::memory_order_release);
  return *change.result;
}

const Makeup& Makeup::With(const ComponentClass& type, int& place) const {
  for (const Change* known = additions.load(std::memory_order_acquire); known; known = known->next) {
    if (known->type == &type) return place = known->place, *known->result;
  }
  place = int(classes.size());
  while (place > 0 && ComesBefore(type, *classes[place - 1])) --place;
  std::vector<const ComponentClass*> more = classes;
  more.insert(more.begin() + place, &type);
  return Remember(additions, {&type, place, &Of(more)});
}

const Makeup& Makeup::Without(int place) const {
  for (const Change* known = removals.load(std::memory_order_acquire); known; known = known->next) {
    if (known->place == place) return *known->result;
  }
  std::vector<const ComponentClass*> less = classes;
  less.erase(less.begin() + place);
  return Remember(removals, {classes[place], place, &Of(less)});
}

}  // namespace lumora::puzzle
