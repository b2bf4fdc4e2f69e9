#include "puzzle/core/events/results.h"

#include <algorithm>

namespace lumora::puzzle {

PendingEvents::Batch& PendingEvents::Later(int32_t time) {
  for (const auto& batch : Places()) {
    if (batch->time == time && batch->first) return *batch;
  }
  return Occupy(time);
}

PendingEvents::Batch& PendingEvents::NewPlace() {
  if (places == batches.size()) batches.push_back(std::make_unique<Batch>());
  return *batches[places++] = {};
}

Match3BaseEvent* PendingEvents::TakeEarliest() {
  Batch* earliest = nullptr;
  for (const auto& batch : Places()) {
    if (batch->first && (!earliest || batch->time < earliest->time)) earliest = batch.get();
  }
  if (!earliest) return nullptr;
  now = earliest->time;
  due = nullptr;
  return Take(*earliest);
}

void PendingEvents::Clear() {
  places = 0;
  vacated = due = nullptr;
  now = 0;
}

const PendingEvents::Batch* PendingEvents::LastPlace() const {
  for (size_t i = places; i-- > 0;) {
    if (batches[i]->first) return batches[i].get();
  }
  return nullptr;
}

int GameBoardResults::LastUnprocessedEventTimeOffset() const {
  const auto* last = pending.LastPlace();
  return last && last->time != currentTime ? last->time : 0;
}

std::span<const ViewResult* const> GameBoardResults::GetViewResults() const {
  if (!inOrder) std::ranges::stable_sort(timeline, {}, &ViewResult::StartTimestamp);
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
