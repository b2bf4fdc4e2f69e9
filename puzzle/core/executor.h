#pragma once

#include <array>
#include <iterator>
#include <vector>

#include "puzzle/core/board.h"
#include "puzzle/core/manager.h"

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
  };

  void Add(const Makeup::Listener& listener, const Container& container, Match3BaseEvent& event);
  bool Take(Delivery& delivery);

 private:
  struct Lane {
    std::vector<Delivery> waiting;
    size_t next = 0;
  };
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

 private:
  void LineUp(Match3BaseEvent* events);
  void LineUpForManagers(Match3BaseEvent& event, int type);
  void TellManagers(GameBoardResults& results);

  ManagerComponentsContainer& managers;
  DeliveryQueue queue;
  std::vector<Match3BaseEvent*> watched;  // the events of this step that managers listen to
};

}  // namespace lumora::puzzle
