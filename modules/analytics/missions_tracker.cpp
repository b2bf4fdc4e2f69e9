/*
 * Turns the start and the completion of a mission into analytics events. Both handlers drop
 * missions that are not activated by hand, then build the event from three sources: the chapter
 * remembered from the last chapter signal, the transaction in the signal, and the task whose id
 * equals the mission's. The player's profile and the mission's own model add how often it was
 * completed and how it repeats.
 */
#include "modules/analytics/missions_tracker.h"

#include "sdk/session/analytics/qv_analytics_generated.h"
#include "story/missions/mission_models.h"
#include "story/missions/progress/story_profile.h"
#include "story/ui/journal/task_entities.h"

namespace lumora {
namespace {

// A mission without a concrete model counts as not started by the player, so neither handler
// reports it.
bool IsStartedByPlayer(const IMissionCommonModel& mission) {
  const auto* const concrete = mission.GetSubModel<MissionConcreteModel>();
  return concrete && concrete->MissionType == MissionType::ManualActivation;
}

// The order of the tests decides when several traits meet: a task with both choices and
// decorations gives 1, not 2.
int GetTaskType(const TaskEntity& task) {
  if (task.HasChoices) return 1;
  if (task.HasDecorations) return 2;
  return task.CountProgress ? 3 : 4;
}

// Fractions are cut off twice, never rounded up: 150.9 seconds become 150 and then 2 minutes, and
// 59.9 seconds give 0.
int WholeMinutes(float seconds) { return static_cast<int>(seconds) / 60; }

}  // namespace

void AnalyticsMissionsTracker::Inject(Injector& needs) {
  needs(tasksManager);
  needs(playerProfileManager);
}

// Has to arrive before the chapter's missions are reported, because both handlers put this id in
// front of the mission's: chapter "c2" and mission "m7" give "c2-m7".
void AnalyticsMissionsTracker::OnChapterUpdate(const OnAllMissionForChapterUpdatedSignal& signal) {
  currentChapterUID = signal.ChapterCommonModel->UID();
}

void AnalyticsMissionsTracker::OnMissionStarted(const OnMissionStartedSignal& signal) {
  const IMissionCommonModel& mission = *signal.CommonModel;
  if (!IsStartedByPlayer(mission)) return;
  QVAnalyticsGenerated::MissionData event{
      .MissionId = currentChapterUID + '-' + mission.UID(), .ActionType = 1, .ChapterId = currentChapterUID};
  Describe(signal.StartCostTransaction, event);
  if (const auto task = TaskOf(mission)) event.MissionType = GetTaskType(*task);
  DescribeRepetition(mission, event);
  QVAnalyticsGenerated::SubmitMission(event);
}

// Mirrors the start, but describes the reward instead of the cost. Without a matching task the
// event is still sent, only without type, frame rates and repetition.
void AnalyticsMissionsTracker::OnMissionCompleted(const OnMissionCompletedSignal& signal) {
  const IMissionCommonModel& mission = *signal.CommonModel;
  if (!IsStartedByPlayer(mission)) return;
  QVAnalyticsGenerated::MissionData event{
      .MissionId = currentChapterUID + '-' + mission.UID(), .ActionType = 2, .ChapterId = currentChapterUID};
  Describe(signal.RewardTransaction, event);
  if (const auto task = TaskOf(mission)) {
    event.MissionType = GetTaskType(*task);
    event.MinFPS = signal.MinFPS;
    event.AvgFPS = signal.AvgFPS;
    DescribeRepetition(mission, event);
  }
  QVAnalyticsGenerated::SubmitMission(event);
}

// Searches all tasks on each call and skips those that are not a TaskEntity; null means that no
// task carries the mission's id.
std::shared_ptr<TaskEntity> AnalyticsMissionsTracker::TaskOf(const IMissionCommonModel& mission) {
  for (const Task& task : tasksManager->GetAllTasks())
    if (const auto entity = std::dynamic_pointer_cast<TaskEntity>(task); entity && entity->TaskId == mission.UID())
      return entity;
  return nullptr;
}

// Fields with no source keep the event's defaults: the counter when the profile has no entry for
// the mission, the rest when it has no repeatable model. The time limit is set even for a mission
// that does not repeat, the cooldown is not.
template <class Event>
void AnalyticsMissionsTracker::DescribeRepetition(const IMissionCommonModel& mission, Event& event) {
  const auto progress = playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>();
  if (const int* const times = progress->MissionsCompleteCounter.Find(mission.UID())) event.EngageCounter = *times;
  const auto* const repeat = mission.GetSubModel<RepeatableMissionModel>();
  if (!repeat) return;
  event.IsRepeatable = repeat->Repeatable;
  if (repeat->Repeatable) event.CooldownTime = WholeMinutes(repeat->Cooldown);
  event.TimeLimit = WholeMinutes(repeat->AvailableDuration);
}

}  // namespace lumora
