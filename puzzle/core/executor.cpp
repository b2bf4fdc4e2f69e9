/*
 * Plays events in steps of equal time: it takes the earliest pending ones, lines up a delivery for
 * each listening component and calls the handlers until the queue is empty. Managers hear of the
 * step only after that, through the same queue, which therefore must be empty at each change of
 * audience. Deliveries hold plain pointers to events and components, so both have to outlive their
 * turn in the queue.
 */
#include "puzzle/core/executor.h"

#include <bit>

namespace lumora::puzzle {

void DeliveryQueue::Add(const Makeup::Listener& listener, const Container& container, Match3BaseEvent& event) {
  Component* component = container.Components()[listener.component];
  Delivery delivery{listener.handler, component, &event,
                    listener.hasOwnSubPriority ? component->SubPriority() : listener.subPriority};
  Lane& lane = lanes[listener.rank];
  occupied |= 1u << listener.rank;
  lane.waiting.push_back(delivery);
  // Moves the new delivery ahead of lower sub-priorities but not of equal ones: a 4 added to 5, 4,
  // 3 gives 5, 4, 4, 3 and stands behind the older 4. Entries before next have been delivered and
  // stay where they are.
  for (size_t i = lane.waiting.size() - 1; i > lane.next; --i) {
    if (lane.waiting[i - 1].subPriority >= delivery.subPriority) break;
    std::swap(lane.waiting[i - 1], lane.waiting[i]);
  }
}

bool DeliveryQueue::Take(Delivery& delivery) {
  if (!occupied) return false;
  // The lowest set bit is the rank that goes first. It is looked up at every call, so a lower rank
  // added by a handler overtakes what already waits.
  int rank = std::countr_zero(occupied);
  Lane& lane = lanes[rank];
  delivery = lane.waiting[lane.next++];
  if (lane.next == lane.waiting.size()) {
    lane.waiting.clear();
    lane.next = 0;
    occupied &= ~(1u << rank);
  }
  return true;
}

void EventsExecutor::ProcessBoard(GameBoardResults& results) {
  while (Match3BaseEvent* events = results.pending.TakeEarliest()) {
    int time = events->DispatchTime;
    results.SetElapsedTime(time);
    LineUp(events);
    DeliveryQueue::Delivery next;
    while (queue.Take(next)) {
      // Asked at delivery and not when lining up, as an earlier handler of the same step may have
      // removed or locked the component.
      if (!next.component->IsAlive() || next.component->IsComponentLocked()) continue;
      int before = results.EventsCount();
      next.handler(*next.component, results, *next.event);
      // Only events for this very time join the queue now; later ones stay pending for a step of
      // their own.
      if (results.EventsCount() != before) LineUp(results.pending.TakeAt(time));
    }
    if (!watched.empty()) TellManagers(results);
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
        for (const auto& listener : chip->GetMakeup().Listeners(type)) queue.Add(listener, *chip, *event);
      }
      for (const auto& listener : slot->GetMakeup().Listeners(type)) queue.Add(listener, *slot, *event);
    }
    if (event->countsForGoals || !watching.Listeners(type).empty()) watched.push_back(event);
  }
}

void EventsExecutor::LineUpForManagers(Match3BaseEvent& event, int type) {
  for (const auto& listener : managers.GetMakeup().Listeners(type)) queue.Add(listener, managers, event);
}

void EventsExecutor::TellManagers(GameBoardResults& results) {
  for (Match3BaseEvent* event : watched) {
    LineUpForManagers(*event, event->type);
    // Such an event is lined up twice, under its own type and under the base type, so a manager
    // can listen for all goal events at once.
    if (event->countsForGoals) LineUpForManagers(*event, EventTypeId<GameBoardBaseEvent>());
  }
  watched.clear();
  DeliveryQueue::Delivery next;
  while (queue.Take(next)) next.handler(*next.component, results, *next.event);
}

void EventsExecutor::ProcessManagers() {
  auto lineUp = [this] {
    for (Match3BaseEvent* event = managers.managersResults.Take(); event; event = event->next) {
      LineUpForManagers(*event, event->type);
    }
  };
  lineUp();
  DeliveryQueue::Delivery next;
  while (queue.Take(next)) {
    next.handler(*next.component, managers.gameBoardResults, *next.event);
    lineUp();
  }
  // Comes last because waiting deliveries still point to these events.
  managers.managersResults.ClearProcessed();
}

}  // namespace lumora::puzzle
