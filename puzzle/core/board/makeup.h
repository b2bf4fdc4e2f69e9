#pragma once

#include <array>
#include <atomic>
#include <span>
#include <vector>

#include "puzzle/core/events/component.h"

namespace lumora::puzzle {

// Which classes of components something is made of, in component order. All things of one makeup share it, so who hears
// an event and where a component stands is worked out once for all of them. Makeups are made as they are met, are never
// changed or destroyed, and serve all threads.
class Makeup {
 public:
  struct Listener {
    ComponentClass::Handler handler;
    uint8_t component;
    uint8_t rank;
    bool hasOwnSubPriority;
    int16_t subPriority;
  };

  static const Makeup& Nothing();

  // The makeup with one more component, or one less. `place` is where it stands among the components.
  const Makeup& With(const ComponentClass& type, int& place) const;
  const Makeup& Without(int place) const;

  bool Hears(int event) const { return firstListener[event] != firstListener[event + 1]; }
  std::span<const Listener> Listeners(int event) const {
    return {listeners.data() + firstListener[event], listeners.data() + firstListener[event + 1]};
  }
  std::span<const ComponentClass* const> Classes() const { return classes; }
  bool CanLock() const { return canLock; }
  bool CanRefuse() const { return canRefuse; }

  // Where the first component of a type stands, if that has been asked before.
  static constexpr int kNone = -1, kUnknown = -2;
  int PlaceOf(int typeId) const { return places[typeId].load(std::memory_order_relaxed); }
  void RememberPlace(int typeId, int place) const { places[typeId].store(int16_t(place), std::memory_order_relaxed); }

 private:
  // A way to another makeup that has been taken before; each has only a few.
  struct Change {
    const ComponentClass* type;
    int place;
    const Makeup* result;
    const Change* next;
  };
  static const Makeup& Remember(std::atomic<const Change*>& list, Change change);

  explicit Makeup(std::vector<const ComponentClass*> classes);
  static const Makeup& Of(const std::vector<const ComponentClass*>& classes);

  mutable std::atomic<const Change*> additions = nullptr;
  mutable std::atomic<const Change*> removals = nullptr;
  std::vector<const ComponentClass*> classes;
  std::vector<Listener> listeners;  // by event, then in component order
  std::array<uint16_t, kMaxEventTypes + 1> firstListener{};
  bool canLock = false;
  bool canRefuse = false;
  mutable std::array<std::atomic<int16_t>, kMaxTypes> places;
};

}  // namespace lumora::puzzle
