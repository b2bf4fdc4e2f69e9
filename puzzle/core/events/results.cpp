#include "puzzle/core/events/results.h"

#include <algorithm>

namespace lumora::puzzle {

PendingEvents::Batch& PendingEvents::NewBatch(int32_t time) {
  if (vacated.empty()) return batches.emplace_back(Batch{time});
  Batch& batch = batches[vacated.back()];
  vacated.pop_back();
  batch = {time};
  return batch;
}

Match3BaseEvent* PendingEvents::Take(Batch& batch) {
  vacated.push_back(uint16_t(&batch - batches.data()));
  return std::exchange(batch.first, nullptr);
}

Match3BaseEvent* PendingEvents::TakeEarliest() {
  Batch* earliest = nullptr;
  for (Batch& batch : batches) {
    if (batch.first && (!earliest || batch.time < earliest->time)) earliest = &batch;
  }
  return earliest ? Take(*earliest) : nullptr;
}

Match3BaseEvent* PendingEvents::TakeAt(int32_t time) {
  for (Batch& batch : batches) {
    if (batch.first && batch.time == time) return Take(batch);
  }
  return nullptr;
}

const PendingEvents::Batch* PendingEvents::LastPlace() const {
  for (size_t i = batches.size(); i-- > 0;) {
    if (batches[i].first) return &batches[i];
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
