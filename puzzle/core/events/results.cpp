#include "puzzle/core/events/results.h"

#include <algorithm>

namespace lumora::puzzle {

// Where a time waits is anybody's guess, so the searches look at every place and go without a branch.
PendingEvents::Batch& PendingEvents::Later(int32_t time) {
  Batch* found = nullptr;
  for (const auto& batch : Places()) found = batch->time == time ? batch.get() : found;
  return found ? *found : Occupy(time);
}

PendingEvents::Batch& PendingEvents::NewPlace() {
  if (places == batches.size()) batches.push_back(std::make_unique<Batch>());
  return *batches[places++] = {};
}

Match3BaseEvent* PendingEvents::TakeEarliest() {
  Batch* earliest = nullptr;
  int64_t least = kVacant;
  for (const auto& batch : Places()) {
    earliest = batch->time < least ? batch.get() : earliest;
    least = std::min(batch->time, least);
  }
  if (!earliest) return nullptr;
  now = int32_t(least);
  due = nullptr;
  return Take(*earliest);
}

void PendingEvents::Clear() {
  places = 0;
  vacated = due = nullptr;
  now = 0;
}

std::vector<const Match3BaseEvent*> PendingEvents::All() const {
  std::vector<const Match3BaseEvent*> all;
  for (const auto& batch : Places())
    for (const Match3BaseEvent* event = batch->first; event; event = event->next) all.push_back(event);
  return all;
}

const PendingEvents::Batch* PendingEvents::LastPlace() const {
  for (size_t i = places; i-- > 0;) {
    if (batches[i]->first) return batches[i].get();
  }
  return nullptr;
}

int GameBoardResults::LastUnprocessedEventTimeOffset() const {
  const auto* last = pending.LastPlace();
  return last && last->time != currentTime ? int(last->time) : 0;
}

std::span<const ViewResult* const> GameBoardResults::GetViewResults() const {
  if (inOrder) return timeline;
  std::ranges::stable_sort(timeline, {}, &ViewResult::StartTimestamp);
  latestStart = timeline.back()->StartTimestamp;  // a debugger asks in the middle of a phase
  inOrder = true;
  return timeline;
}

void GameBoardResults::Clear() {
  currentTime = 0;
  eventsCount = 0;
  pending.Clear();
  timeline.clear();
  inOrder = true;
  latestStart = 0;
  arena.Clear();
}

}  // namespace lumora::puzzle
