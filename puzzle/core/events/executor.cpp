#include "puzzle/core/events/executor.h"

#include <climits>

namespace lumora::puzzle {

DeliveryQueue::DeliveryQueue() {
  for (Lane& lane : lanes) lane = {{.subPriority = INT_MAX}, &lane.head};
}

std::string DeliveryQueue::Delivery::ToString() const {
  return "Component: " + std::string(component->Class().shortName) + "   Event: " + std::string(EventName(event->type));
}

void DeliveryQueue::JumpQueue(Lane& lane, Delivery& added) {
  Delivery* before = &lane.head;
  while (before->next->subPriority >= added.subPriority) before = before->next;
  added.next = std::exchange(before->next, &added);
}

void EventsExecutor::LineUp(Match3BaseEvent* events) {
  for (auto* event = static_cast<GameBoardBaseEvent*>(events); event;
       event = static_cast<GameBoardBaseEvent*>(event->next)) {
    const int type = event->type;
    for (const Match3Slot* slot : event->AffectedSlots) {
      // Where both are equal, the piece's components come first.
      if (slot->Chip()) queue.Add(*slot->Chip(), *event, type);
      queue.Add(*slot, *event, type);
    }
    if (event->countsForGoals || managers.GetMakeup().Hears(type)) watched.push_back(event);
  }
}

void EventsExecutor::LineUpAll(Match3BaseEvent* events) { LineUp(events); }

void EventsExecutor::ProcessBoard(GameBoardResults& results) {
  const Match3GameBoard& board = *managers.Board();
  while (Match3BaseEvent* events = results.pending.TakeEarliest()) {
    results.SetElapsedTime(events->DispatchTime);
    for (;; events = results.pending.TakeDue()) {
      LineUp(events);
      if (queue.Empty()) break;
      const DeliveryQueue::Delivery& next = queue.Take();
      if (Hears(*next.component, board)) next.handler(*next.component, results, *next.event);
    }
    EndTime(results);
  }
}

void EventsExecutor::TellManagers(GameBoardResults& results) {
  for (Match3BaseEvent* event : watched) {
    queue.Add(managers, *event, event->type);
    if (event->countsForGoals) queue.Add(managers, *event, EventTypeId<GameBoardBaseEvent>());
  }
  watched.clear();
  while (!queue.Empty()) {
    const DeliveryQueue::Delivery& next = queue.Take();
    next.handler(*next.component, results, *next.event);
  }
}

void EventsExecutor::ProcessManagers() {
  for (;;) {
    for (Match3BaseEvent* event = managers.managersResults.Take(); event; event = event->next) {
      queue.Add(managers, *event, event->type);
    }
    if (queue.Empty()) break;
    const DeliveryQueue::Delivery& next = queue.Take();
    next.handler(*next.component, managers.gameBoardResults, *next.event);
  }
  queue.Recycle();
  managers.managersResults.ClearProcessed();
}

}  // namespace lumora::puzzle
