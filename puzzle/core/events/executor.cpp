#include "puzzle/core/events/executor.h"

namespace lumora::puzzle {

void DeliveryQueue::JumpQueue(Lane& lane, Delivery& added) {
  Delivery** place = &lane.first;
  while ((*place)->subPriority >= added.subPriority) place = &(*place)->next;
  added.next = *place;
  *place = &added;
}

void EventsExecutor::ProcessBoard(GameBoardResults& results) {
  while (Match3BaseEvent* events = results.pending.TakeEarliest()) {
    int time = events->DispatchTime;
    results.SetElapsedTime(time);
    LineUp(events);
    while (!queue.Empty()) {
      const DeliveryQueue::Delivery& next = queue.Take();
      if (!next.component->IsAlive() || next.component->IsComponentLocked()) continue;
      int before = results.EventsCount();
      next.handler(*next.component, results, *next.event);
      if (results.EventsCount() != before) LineUp(results.pending.TakeAt(time));
    }
    if (!watched.empty()) TellManagers(results);
    queue.Recycle();
  }
}

void EventsExecutor::LineUp(Match3BaseEvent* events) {
  const Makeup& watching = managers.GetMakeup();
  for (auto* event = static_cast<GameBoardBaseEvent*>(events); event;
       event = static_cast<GameBoardBaseEvent*>(event->next)) {
    int type = event->type;
    for (Match3Slot* slot : event->AffectedSlots) {
      // Where both are equal, the piece's components come first.
      if (const Match3Chip* chip = slot->Chip()) {
        for (const auto& listener : chip->GetMakeup().Listeners(type)) {
          queue.Add(listener, *chip->Components()[listener.component], *event);
        }
      }
      for (const auto& listener : slot->GetMakeup().Listeners(type)) {
        queue.Add(listener, *slot->Components()[listener.component], *event);
      }
    }
    if (event->countsForGoals || !watching.Listeners(type).empty()) watched.push_back(event);
  }
}

void EventsExecutor::LineUpForManagers(Match3BaseEvent& event, int type) {
  for (const auto& listener : managers.GetMakeup().Listeners(type)) {
    queue.Add(listener, *managers.Components()[listener.component], event);
  }
}

void EventsExecutor::TellManagers(GameBoardResults& results) {
  for (Match3BaseEvent* event : watched) {
    LineUpForManagers(*event, event->type);
    if (event->countsForGoals) LineUpForManagers(*event, EventTypeId<GameBoardBaseEvent>());
  }
  watched.clear();
  while (!queue.Empty()) {
    const DeliveryQueue::Delivery& next = queue.Take();
    next.handler(*next.component, results, *next.event);
  }
}

void EventsExecutor::ProcessManagers() {
  auto lineUp = [this] {
    for (Match3BaseEvent* event = managers.managersResults.Take(); event; event = event->next) {
      LineUpForManagers(*event, event->type);
    }
  };
  lineUp();
  while (!queue.Empty()) {
    const DeliveryQueue::Delivery& next = queue.Take();
    next.handler(*next.component, managers.gameBoardResults, *next.event);
    lineUp();
  }
  queue.Recycle();
  managers.managersResults.ClearProcessed();
}

}  // namespace lumora::puzzle
