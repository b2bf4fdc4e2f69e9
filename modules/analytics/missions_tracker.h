/*
 * Declares a tracker that remembers the current chapter between signals and looks up a mission's
 * task and progress when it reports.
 */
#pragma once
#include <string>

#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// A forward declaration is enough here, as the header only names the type inside a shared_ptr.
struct TaskEntity;

// Reports the missions of the story that the player starts himself.
class AnalyticsMissionsTracker : public AnalyticsTracker {
 public:
  void Inject(Injector& needs);
  void OnChapterUpdate(const OnAllMissionForChapterUpdatedSignal& signal);
  void OnMissionStarted(const OnMissionStartedSignal& signal);
  void OnMissionCompleted(const OnMissionCompletedSignal& signal);

 private:
  std::shared_ptr<TaskEntity> TaskOf(const IMissionCommonModel& mission);
  // The body stands in the .cpp, so only code there can instantiate it.
  template <class Event>
  void DescribeRepetition(const IMissionCommonModel& mission, Event& event);

  std::shared_ptr<ITasksManager> tasksManager;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::string currentChapterUID;
};

}  // namespace lumora
