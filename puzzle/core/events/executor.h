#pragma once

#include <array>
#include <bit>
#include <iterator>
#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

// Who still has to hear what in this step of the timeline: by priority, then sub-priority, then first come first
// served.
class DeliveryQueue {
 public:
  struct Delivery {
    ComponentClass::Handler handler;
    Component* component;
    Match3BaseEvent* event;
    int subPriority;
    Delivery* next;

    std::string ToString() const;  // for logs: who hears what
  };

  DeliveryQueue();

  // To those of the container's components that listen to this type.
  [[gnu::always_inline]] void Add(const Container& container, Match3BaseEvent& event, int type) {
    if (!container.GetMakeup().Hears(type)) return;
    for (const Makeup::Listener& listener : container.GetMakeup().Listeners(type)) {
      Component* component = container.Components()[listener.component];
      __builtin_prefetch(component);
      int subPriority = listener.hasOwnSubPriority ? component->SubPriority() : listener.subPriority;
      auto* added = memory.New<Delivery>(listener.handler, component, &event, subPriority, nullptr);
      Lane& lane = lanes[listener.rank];
      occupied |= 1u << listener.rank;
      if (lane.last->subPriority >= subPriority) {
        lane.last = lane.last->next = added;
      } else {
        JumpQueue(lane, *added);
      }
    }
  }
  bool Empty() const { return !occupied; }
  const Delivery& Take() {  // readable until Recycle
    Lane& lane = lanes[std::countr_zero(occupied)];
    const Delivery& first = *lane.head.next;
    lane.head.next = first.next;
    if (!first.next) {
      lane.last = &lane.head;
      occupied &= occupied - 1;
    }
    return first;
  }
  void Recycle() { memory.Clear(); }  // only while it is empty

 private:
  struct Lane {
    Delivery head;  // stands before all others and is never taken
    Delivery* last;
  };
  static void JumpQueue(Lane& lane, Delivery& added);

  Arena memory;
  std::array<Lane, std::size(kPriorities)> lanes;  // one for each priority
  uint32_t occupied = 0;
  static_assert(std::size(kPriorities) <= 32);
};

// Plays the events of a turn phase: step by step along the timeline, every event to the components of its cells, and
// after each step to the managers that watch it. Handlers add further events, for now or for later; an event for now
// joins those still waiting in this step. Given the same board, random source and events, the order of all calls is
// always the same.
class EventsExecutor {
 public:
  explicit EventsExecutor(ManagerComponentsContainer& managers) : managers(managers) {}

  // Plays the board's events until none is left.
  void ProcessBoard(GameBoardResults& results);
  // Plays the managers' events until none is left.
  void ProcessManagers();

 protected:
  // The parts of ProcessBoard, for the executor that rests between them.
  void LineUpAll(Match3BaseEvent* events);
  bool Hears(const Component& component) const { return Hears(component, *managers.Board()); }
  void EndTime(GameBoardResults& results) {
    if (!watched.empty()) TellManagers(results);
    queue.Recycle();
  }

  ManagerComponentsContainer& managers;
  DeliveryQueue queue;

 private:
  [[gnu::always_inline]] inline void LineUp(Match3BaseEvent* events);
  static bool Hears(const Component& component, const Match3GameBoard& board) {
    return component.IsAlive() && !(board.HasSeenLocks && component.IsComponentLocked());
  }
  void TellManagers(GameBoardResults& results);

  std::vector<Match3BaseEvent*> watched;  // the events of this step that managers listen to
};

}  // namespace lumora::puzzle
