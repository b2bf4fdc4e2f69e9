#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/contracts/inventory.h"
#include "story/ui/journal/task_entities.h"

namespace lumora {

class Injector;
class SignalBus;
class TrophiesManager;
struct StoryProgressData;

// Makes tasks of the missions of the present chapter, and has them paid: the cost is reserved when the player starts
// one, and taken when it completes. It knows the story only by its signals.
class TasksManager final : public ITasksManager {
 public:
  void Inject(Injector& needs);

  // --- what the story tells. There are no tasks before each of the first four has come.
  void SetAllChapters(const OnAllChaptersUpdatedSignal& signal);
  void SetCurrentChapter(const OnAllMissionForChapterUpdatedSignal& signal);
  void SetAllMissionWithChoices(const OnMissionsWithChoicesUpdatedSignal& signal);
  void SetAllMissionWithDecor(const OnMissionsWithUpgradeUpdatedSignal& signal);
  void SetTaskAvailable(const OnManualMissionUpdatedSignal& signal);
  void OnMissionStarted(const OnMissionStartedSignal& signal) {
    currentMissionTransaction = signal.StartCostTransaction;
  }
  void OnMissionComplete(const OnMissionCompletedSignal& signal);

  // --- tasks; whatever is not found is null
  const std::shared_ptr<ChapterEntity>& GetCurrentChapter();  // with the trophies won until now
  const TaskEntities& TaskList() const { return tasks; }
  TaskEntities GetTasks(const std::function<bool(const TaskEntity&)>& fits) const;
  TaskEntities GetTasksByChapter(const std::string& chapterId) const;
  std::shared_ptr<TaskEntity> GetTaskById(const std::string& taskId) const;
  std::shared_ptr<TaskEntity> GetTask(const std::string& storyId, const std::string& chapterId,
                                      const std::string& taskId) const;
  // Adds the ids that the lists lack.
  static void ExtractTasksProgress(std::vector<std::string>& completedTasks, std::vector<std::string>& availableTasks,
                                   const std::vector<StoryProgressData>& stories);

  int CompletedChaptersAmount() override { return currentChapter ? currentChapter->ChapterNumber : 0; }
  void StartTask(const Task& task, const Transaction& payment) override;
  void ConfirmAvailableTask(const std::string& taskId) override;
  void ConfirmCompleteTask(const std::string& taskId) override;
  bool HasEnoughResources(const Task& task) override;
  Transaction ExtractResources(const Task& task) override;
  std::vector<Task> GetTasksAvailableForNotification() override;
  void OnTaskNotificationComplete(const std::string& taskId) override;
  bool HasAvailableTasksWithPlayedNotifications() override;
  bool HasTasksReadyForActivation() override;
  bool HasAnyAvailableTask() override;
  int GetVisibleInUICompletedTasksCount() override { return static_cast<int>(CompletedMissions().size()); }
  bool AllTasksCompleted() override;
  bool AllChaptersCompleted() override;
  bool GetStatusOfTask(const std::string& chapterId, const std::string& taskId, TaskStatus& status) override;
  std::vector<Task> GetAllTasks() override { return {tasks.begin(), tasks.end()}; }

 private:
  void Rebuild();
  std::shared_ptr<TaskEntity> MakeTask(const IMissionCommonModel& mission) const;
  TaskStatus SavedStatus(const std::string& missionId) const;
  void Update();
  void UpdateChapter();
  void Confirm(const std::string& taskId, TaskStatus from, TaskStatus to, std::vector<std::string>& seen);
  const IMissionCommonModel* FindMission(const std::string& id) const;
  const std::vector<std::string>& CompletedMissions() const;
  TasksPlayerProfileEntity& Seen() const;

  std::shared_ptr<IInventoryItemsInfoManager> inventoryItemsInfoManager;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<TrophiesManager> trophiesManager;

  MissionModel currentChapterModel;
  MissionModels currentChapterMissionModels;
  std::optional<MissionModels> allChapterModels, allMissionModelsWithChoices, allMissionModelsWithDecor;
  std::shared_ptr<ChapterEntity> currentChapter;
  TaskEntities tasks;
  std::map<std::string, Transaction> predisposedResourcesDict;  // reservations by mission; they end with the game
  Transaction currentMissionTransaction;
};

}  // namespace lumora
