#include "story/ui/journal/task_entities.h"

#include <algorithm>

namespace lumora {

bool TaskEntity::IsDone() const {
  return TaskStatus == TaskStatus::JustCompleted || TaskStatus == TaskStatus::Completed;
}

float ChapterEntity::GetPreviousChapterProgress(int justCompletedTasksAmount) const {
  if (TotalTasksAmount < 1) return 0;
  return static_cast<float>(std::max(CompletedTasksAmount - justCompletedTasksAmount, 0)) /
         static_cast<float>(TotalTasksAmount);
}

void TasksPlayerProfileEntity::Describe(Fields& fields) {
  fields("ConfirmedAvailableTasks", ConfirmedAvailableTasks);
  fields("ConfirmedCompletedTasks", ConfirmedCompletedTasks);
  fields("ConfirmedAvailableTasksNotifications", ConfirmedAvailableTasksNotifications);
}

void TasksConfigEntity::Describe(Fields& fields) {
  fields("force_show_journal_until_mission", ForceShowJournalUntilMission);
  fields("show_journal_delay_seconds", ShowJournalDelaySeconds);
}

}  // namespace lumora
