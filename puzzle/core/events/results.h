#pragma once

#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "puzzle/core/events/event.h"
#include "puzzle/core/events/view_result.h"
#include "puzzle/core/support/arena.h"
#include "puzzle/core/support/type_id.h"

namespace lumora::puzzle {

// The events that wait for their time, grouped by it.
class PendingEvents {
 public:
  struct Batch {
    int64_t time;
    Match3BaseEvent* first = nullptr;  // the others follow in the order in which they were queued
    Match3BaseEvent** end = nullptr;
    Batch* vacatedBefore = nullptr;
  };

  [[gnu::always_inline]] void Add(Match3BaseEvent& event) {
    Batch& batch = event.DispatchTime == now ? Due() : Later(event.DispatchTime);
    *batch.end = &event;
    batch.end = &event.next;
  }
  // Each takes its events out; null when there are none.
  Match3BaseEvent* TakeEarliest();  // their time is now from then on
  Match3BaseEvent* TakeDue() { return due ? Take(*std::exchange(due, nullptr)) : nullptr; }

  void Clear();
  std::vector<const Match3BaseEvent*> All() const;  // for debuggers; the times in any order
  // The time that waits in the last occupied place. A new time takes the place vacated last, else a new one at the end.
  const Batch* LastPlace() const;

 private:
  static constexpr int64_t kVacant = INT64_MAX;  // the time of a place without events

  Batch& Due() { return *(due ? due : due = &Occupy(now)); }
  Batch& Later(int32_t time);
  Batch& Occupy(int32_t time) {
    Batch& batch = vacated ? *std::exchange(vacated, vacated->vacatedBefore) : NewPlace();
    batch.time = time;
    batch.end = &batch.first;
    return batch;
  }
  Batch& NewPlace();
  Match3BaseEvent* Take(Batch& batch) {
    batch.time = kVacant;
    batch.vacatedBefore = std::exchange(vacated, &batch);
    return std::exchange(batch.first, nullptr);
  }
  std::span<const std::unique_ptr<Batch>> Places() const { return {batches.data(), places}; }

  std::vector<std::unique_ptr<Batch>> batches;  // the first ones are this phase's places, the others wait
  size_t places = 0;
  Batch* vacated = nullptr;  // last
  Batch* due = nullptr;      // the one for now, which most events join
  int32_t now = 0;
};

// What happens during one turn phase: the events still to come and the view results so far, both on one timeline in
// milliseconds. Everything in it is valid until the next phase starts.
class GameBoardResults {
 public:
  // Queues an event for some cells, `delay` milliseconds from now; the arguments become its own fields. Without a cell
  // nobody hears it, but the clock still walks through its time.
  template <class E, class... Fields>
  E& AddEvent(Match3Slot* slot, int delay, Fields&&... fields) {
    E& event = Make<E>(std::forward<Fields>(fields)...);
    event.slot = slot;
    event.AffectedSlots = {&event.slot, slot ? 1u : 0u};
    return Queue(event, delay);
  }
  template <class E, class... Fields>
  E& AddEvent(std::span<Match3Slot* const> slots, int delay, Fields&&... fields) {
    E& event = Make<E>(std::forward<Fields>(fields)...);
    event.AffectedSlots = arena.Copy(slots);
    event.slot = slots.empty() ? nullptr : slots.front();
    return Queue(event, delay);
  }

  // Adds one visual change that begins `start` milliseconds from now.
  template <class T>
  T& AddViewResult(T value, int start = 0, int duration = 0) {
    auto* result = arena.New<ViewResultOf<T>>(ViewResult{&ViewResultOf<T>::kType, currentTime + start, duration},
                                              std::move(value));
    inOrder &= result->StartTimestamp >= latestStart;
    latestStart = result->StartTimestamp;
    timeline.push_back(result);
    return result->value;
  }
  // A copy of a list that lives as long as the results, for view results that show one.
  template <class T>
  std::span<const T> Keep(std::span<const T> list) {
    return arena.Copy(list);
  }
  template <class T>
  std::span<const T> Keep(const std::vector<T>& list) {
    return arena.Copy(std::span<const T>(list));
  }

  int CurrentTime() const { return currentTime; }  // the moment being played, from the start of this phase
  int TotalTime() const { return totalTime; }      // the same, from the start of the level
  // The waiting time that was queued in the last place, or 0 when it is the current time or nothing waits.
  int LastUnprocessedEventTimeOffset() const;

  // By start time; results that start together stay in the order in which they were added.
  std::span<const ViewResult* const> GetViewResults() const;
  int TotalViewResults() const { return int(timeline.size()); }  // unused in this game

  // ---- for the core and its executor ----
  void Clear();
  void SetElapsedTime(int time) {
    totalTime += time - currentTime;
    currentTime = time;
  }
  int EventsCount() const { return eventsCount; }
  PendingEvents pending;

 private:
  template <class E, class... Fields>
  E& Make(Fields&&... fields) {
    if constexpr (std::is_constructible_v<E, Fields...>) {
      return *arena.New<E>(E(std::forward<Fields>(fields)...));
    } else {
      return *arena.New<E>(GameBoardBaseEvent(), std::forward<Fields>(fields)...);
    }
  }
  template <class E>
  E& Queue(E& event, int delay) {
    event.type = uint16_t(EventTypeId<E>());
    if constexpr (requires { E::kCountsForGoals; }) event.countsForGoals = E::kCountsForGoals;
    if constexpr (requires { event.OnQueued(); }) event.OnQueued();
    event.DispatchTime = currentTime + delay;
    pending.Add(event);
    ++eventsCount;
    return event;
  }

  Arena arena;
  mutable std::vector<const ViewResult*> timeline;
  mutable bool inOrder = true;
  mutable int32_t latestStart = 0;  // of the last view result in the timeline
  int eventsCount = 0;
  int currentTime = 0;
  int totalTime = 0;
};

}  // namespace lumora::puzzle
