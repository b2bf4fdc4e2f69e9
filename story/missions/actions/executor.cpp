/*
 * Turns elapsed time into the life of an action: a frame past the delay starts it, and the frames
 * from then on poll it until it completes or is canceled. The story variant puts a deadline on top
 * and forces completion once it has passed. The container forwards frames, resets and stuck
 * settings to its members and derives its own state from theirs.
 */
#include "story/missions/actions/executor.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/world_service.h"

namespace lumora {

void BaseExecutor::Proccess(float timeline) {
  if (actionState != ActionState::InProgress) return;
  // The start falls through to the check below, so an action can complete in the frame in which it
  // starts.
  if (timeline > triggerTime && !actionRunning) {
    actionRunning = true;
    Execute();
  }
  if (actionRunning) CheckOnComplete();
}

// Leaves actionState alone: an action still in progress executes again at the next due frame, an
// ended one does not.
void BaseExecutor::Reset() {
  actionRunning = false;
  OnReset();
}

void BaseExecutor::SetStuckResolveData(bool tryResolveStuck, float delayCheckStuck) {
  shouldCheckStuck = tryResolveStuck;
  timeToStuck = delayCheckStuck;
}

StoryExecutor::StoryExecutor(float delay, std::shared_ptr<IStoryService> service, TriggeredBy source)
    : storyService(std::move(service)), triggeredBy(source) {
  triggerTime = delay;
}

NpcView* StoryExecutor::GetNpcByName(const std::string& name) const {
  return storyService->GetAppServices().World->GetNpcByName(name);
}

MapObject* StoryExecutor::GetMapObject(const std::string& id) const {
  return storyService->GetAppServices().World->GetMapObjectById(id);
}

bool StoryExecutor::CheckPosition(Vec3 world, Vec3Int cell) const {
  return storyService->GetAppServices().MapNavigation->WorldToCell(world) == cell;
}

bool StoryExecutor::CheckPosition(Vec3 world, Vec3 cell) const {
  // Compares squared lengths, which spares a root: 0.01 * 0.01 = 0.0001.
  const Vec3 way = cell - storyService->GetAppServices().MapNavigation->WorldToCellInterpolated(world);
  return Dot(way, way) < 0.0001f;
}

void StoryExecutor::Proccess(float timeline) {
  BaseExecutor::Proccess(timeline);
  // With a delay of 2 and 30 seconds to get stuck, the force comes after second 32. A negative
  // timeToStuck counts as 0.
  if (!shouldCheckStuck || wasStuck || timeline <= triggerTime + std::max(timeToStuck, 0.f)) return;
  wasStuck = true;
  TryResolveStuckConflict();
  OnComplete();
}

void StoryExecutor::TryResolveStuckConflict() {
  const std::string name = TypeName(typeid(*this));
  // Cuts off namespaces. Without a separator, npos + 1 wraps to 0 and the whole name stays.
  ZemblaLogger::LogError("[Executors] Seems that action with type " + name.substr(name.find_last_of(":.") + 1) +
                         " has been stuck!");
}

ActionState ExecutorContainer::GetActionState() const {
  if (mainExecutor) return mainExecutor->GetActionState();
  // An empty container is completed at once.
  for (const auto& executor : executors)
    if (const ActionState state = executor->GetActionState(); state != ActionState::Completed) return state;
  return ActionState::Completed;
}

bool ExecutorContainer::ActionRunning() const {
  return mainExecutor ? mainExecutor->ActionRunning() : std::ranges::any_of(executors, &BaseExecutor::ActionRunning);
}

void ExecutorContainer::Proccess(float timeline) {
  // The main executor gets frames only as a member of this list, since SetMainExecutor merely
  // stores it.
  for (const auto& executor : executors) executor->Proccess(timeline);
}

void ExecutorContainer::Reset() {
  for (const auto& executor : executors) executor->Reset();
}

void ExecutorContainer::TryResolveStuckConflict() {
  for (const auto& executor : executors) executor->TryResolveStuckConflict();
}

void ExecutorContainer::SetStuckResolveData(bool tryResolveStuck, float delayCheckStuck) {
  for (const auto& executor : executors) executor->SetStuckResolveData(tryResolveStuck, delayCheckStuck);
}

}  // namespace lumora
