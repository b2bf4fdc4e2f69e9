#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"

namespace lumora {

// Where no module knows the story's tasks. Tests derive from it what they need.
struct PlaceholderTasksManager : ITasksManager {
  int CompletedChaptersAmount() override { return 0; }
  void StartTask(const Task&, const std::shared_ptr<TransactionEntity>&) override {}
  void ConfirmAvailableTask(const std::string&) override {}
  void ConfirmCompleteTask(const std::string&) override {}
  bool HasEnoughResources(const Task&) override { return false; }
  std::shared_ptr<TransactionEntity> ExtractResources(const Task&) override { return nullptr; }
  std::vector<Task> GetTasksAvailableForNotification() override { return {}; }
  void OnTaskNotificationComplete(const std::string&) override {}
  bool HasAvailableTasksWithPlayedNotifications() override { return false; }
  bool HasTasksReadyForActivation() override { return false; }
  bool HasAnyAvailableTask() override { return false; }
  int GetVisibleInUICompletedTasksCount() override { return 0; }
  bool AllTasksCompleted() override { return false; }
  bool AllChaptersCompleted() override { return false; }
  bool GetStatusOfTask(const std::string&, const std::string&, TaskStatus&) override { return false; }
  std::vector<Task> GetAllTasks() override { return {}; }
};

}  // namespace lumora
