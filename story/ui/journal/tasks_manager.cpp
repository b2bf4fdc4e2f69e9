#include "story/ui/journal/tasks_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/profile/claim.h"
#include "story/map/storage/story_records.h"
#include "story/missions/mission_models.h"
#include "story/missions/progress/mission_payments.h"
#include "story/missions/progress/story_profile.h"
#include "story/missions/resource_pack.h"
#include "ui/hud/trophies.h"

namespace lumora {
namespace {

bool Lists(const std::vector<std::string>& ids, const std::string& id) { return std::ranges::count(ids, id) > 0; }

int PlaceAmong(const MissionModels& models, const std::string& id) {
  const auto found = std::ranges::find(models, id, &IMissionCommonModel::UID);
  return found == models.end() ? -1 : static_cast<int>(found - models.begin());
}

const ResourcePackModel* CostOfMission(const IMissionCommonModel* mission) {
  const auto* const concrete = mission ? mission->GetSubModel<MissionConcreteModel>() : nullptr;
  return concrete ? concrete->Resources.get() : nullptr;
}

bool ComesAgain(const IMissionCommonModel& mission) {
  const auto* const repeat = mission.GetSubModel<RepeatableMissionModel>();
  return repeat && repeat->IsRepeatable();
}

ChapterStatus StatusOfChapter(const TaskEntities& shown) {
  using enum TaskStatus;
  const auto allAre = [&](TaskStatus one, TaskStatus other) {
    return std::ranges::all_of(shown, [&](auto& task) { return task->TaskStatus == one || task->TaskStatus == other; });
  };
  if (allAre(Completed, Completed)) return Completed;
  if (allAre(Completed, JustCompleted)) return JustCompleted;
  if (allAre(Locked, Locked)) return Locked;
  return allAre(Locked, JustUnlocked) ? JustUnlocked : Available;
}

}  // namespace

void TasksManager::Inject(Injector& needs) {
  needs(inventoryItemsInfoManager);
  needs(inventoryManager);
  needs(itemsManager);
  needs(playerProfileManager);
  needs(signalBus);
  needs(trophiesManager);
}

// --- what the story tells

void TasksManager::SetAllChapters(const OnAllChaptersUpdatedSignal& signal) {
  allChapterModels = signal.MissionModels;
  Rebuild();
}

void TasksManager::SetCurrentChapter(const OnAllMissionForChapterUpdatedSignal& signal) {
  currentChapterModel = signal.ChapterCommonModel;
  currentChapterMissionModels = signal.MissionModels;
  Rebuild();
}

void TasksManager::SetAllMissionWithChoices(const OnMissionsWithChoicesUpdatedSignal& signal) {
  allMissionModelsWithChoices = signal.MissionModels;
  Rebuild();
}

void TasksManager::SetAllMissionWithDecor(const OnMissionsWithUpgradeUpdatedSignal& signal) {
  allMissionModelsWithDecor = signal.MissionModels;
  Rebuild();
}

void TasksManager::SetTaskAvailable(const OnManualMissionUpdatedSignal& signal) {
  for (const auto& task : tasks) {
    if (PlaceAmong(signal.MissionModels, task->TaskId) >= 0) {
      task->TaskStatus = TaskStatus::Available;
    } else if (const auto* mission = FindMission(task->TaskId); task->IsOpen() && mission && ComesAgain(*mission)) {
      task->TaskStatus = SavedStatus(task->TaskId);  // it cools down, and nobody may pay for it meanwhile
    }
  }
  Update();
}

void TasksManager::OnMissionComplete(const OnMissionCompletedSignal& signal) {
  const std::string id = signal.CommonModel->UID();
  if (const auto reservation = predisposedResourcesDict.extract(id)) {
    const Transaction start = std::exchange(currentMissionTransaction, nullptr);
    if (!start) ZemblaLogger::LogError("Current mission transaction id is not set!");
    const ClaimOf<MissionPaymentsPlayerProfile> claim(id);
    const Transaction payment =
        itemsManager->ConfirmPreDisposeItems(reservation.mapped()->Id, start ? std::optional(start->Id) : std::nullopt);
    playerProfileManager->GetOrEmpty<MissionPaymentsPlayerProfile>()->Note(id, payment);
  }
  if (const auto task = GetTaskById(id)) {
    task->TaskStatus = TaskStatus::Completed;
    Update();
  }
}

void TasksManager::Rebuild() {
  if (!currentChapterModel || !allChapterModels || !allMissionModelsWithChoices || !allMissionModelsWithDecor) return;
  currentChapter = std::make_shared<ChapterEntity>();
  currentChapter->Id = currentChapterModel->UID();
  currentChapter->Title = currentChapterModel->Name;
  if (const auto* chapter = currentChapterModel->GetSubModel<ChapterModel>()) currentChapter->Image = chapter->Sprite;
  currentChapter->ChapterNumber = PlaceAmong(*allChapterModels, currentChapter->Id);
  tasks.clear();
  for (const MissionModel& mission : currentChapterMissionModels) tasks.push_back(MakeTask(*mission));
  Update();
}

std::shared_ptr<TaskEntity> TasksManager::MakeTask(const IMissionCommonModel& mission) const {
  const auto task = std::make_shared<TaskEntity>();
  task->TaskId = mission.UID();
  task->Name = mission.Name;
  task->ChapterId = currentChapter->Id;
  task->TaskStatus = SavedStatus(task->TaskId);
  task->IsDisplayedInUI = !mission.GetSubModel<AnswerModel>();
  task->HasChoices = PlaceAmong(*allMissionModelsWithChoices, task->TaskId) >= 0;
  task->HasDecorations = PlaceAmong(*allMissionModelsWithDecor, task->TaskId) >= 0;
  const auto* const concrete = mission.GetSubModel<MissionConcreteModel>();
  task->CountProgress = concrete && concrete->MissionType == MissionType::ManualActivation && !ComesAgain(mission);
  if (const ResourcePackModel* cost = CostOfMission(&mission)) {
    task->HasCost = true;
    const auto first = std::ranges::find_if(cost->Entries(), [](auto& item) { return item.Amount > 0; });
    if (first != cost->Entries().end()) task->Cost = first->Amount;
  }
  return task;
}

TaskStatus TasksManager::SavedStatus(const std::string& missionId) const {
  return Lists(CompletedMissions(), missionId) ? TaskStatus::Completed : TaskStatus::Locked;
}

void TasksManager::Update() {
  using enum TaskStatus;
  const TasksPlayerProfileEntity& seen = Seen();
  for (const auto& task : tasks) {
    const std::string& id = task->TaskId;
    if (task->IsOpen()) task->TaskStatus = Lists(seen.ConfirmedAvailableTasks, id) ? Available : JustUnlocked;
    if (task->IsDone()) task->TaskStatus = Lists(seen.ConfirmedCompletedTasks, id) ? Completed : JustCompleted;
    task->NotificationWasShown =
        task->TaskStatus == JustUnlocked && Lists(seen.ConfirmedAvailableTasksNotifications, id);
  }
  if (currentChapter) UpdateChapter();
  signalBus->Fire(OnTasksManagerUpdateSignal{});
}

void TasksManager::UpdateChapter() {
  ChapterEntity& chapter = *currentChapter;
  chapter.ChapterStatus = StatusOfChapter(GetTasks(&TaskEntity::IsDisplayedInUI));
  const TaskEntities counted = GetTasks([](auto& task) { return task.IsDisplayedInUI && task.CountProgress; });
  chapter.TotalTasksAmount = static_cast<int>(counted.size());
  chapter.CompletedTasksAmount = static_cast<int>(std::ranges::count_if(counted, &TaskEntity::IsDone));
  const auto won = [&](TrophyStatus grade) { return counted.empty() ? 0 : trophiesManager->GetTrophiesCount(grade); };
  chapter.BronzeTrophy = won(TrophyStatus::Bronze);
  chapter.SilverTrophy = won(TrophyStatus::Silver);
  chapter.GoldTrophy = won(TrophyStatus::Golden);
}

// --- paying and starting

bool TasksManager::HasEnoughResources(const Task& task) {
  const ResourcePackModel* const cost = CostOfMission(FindMission(task->TaskId));
  return !cost || std::ranges::all_of(cost->Entries(), [this](auto& item) {
    return AmountToPay(item.Id, *inventoryManager, *inventoryItemsInfoManager) >= item.Amount;
  });
}

Transaction TasksManager::ExtractResources(const Task& task) {
  const auto refuse = [](const std::string& why) {
    ZemblaLogger::LogError(why);
    return Transaction();
  };
  const std::string& id = task->TaskId;
  const IMissionCommonModel* const mission = FindMission(id);
  if (!mission) return refuse("Mission model is null");
  const ResourcePackModel* const cost = CostOfMission(mission);
  if (!cost) return refuse("Resources of mission model " + id + " is null");
  if (const auto earlier = predisposedResourcesDict.find(id); earlier != predisposedResourcesDict.end()) {
    const bool wasBrokenOff = itemsManager->ApplyPreDisposeToInterface(earlier->second->Id);
    return wasBrokenOff ? earlier->second : refuse("Resources were already extracted fo the task " + id);
  }

  const Transaction reservation = itemsManager->PreDisposeItems(cost->Entries(), true, "");
  if (auto* own = dynamic_cast<TaskEntity*>(task.get())) own->MissionSinkTransactionEntity = reservation;
  if (reservation) predisposedResourcesDict[id] = reservation;
  return reservation;
}

void TasksManager::StartTask(const Task& task, const Transaction& payment) {
  signalBus->Fire(StartMissionSignal{task->TaskId, payment});
}

// --- what the player has seen

void TasksManager::ConfirmAvailableTask(const std::string& taskId) {
  Confirm(taskId, TaskStatus::JustUnlocked, TaskStatus::Available, Seen().ConfirmedAvailableTasks);
}

void TasksManager::ConfirmCompleteTask(const std::string& taskId) {
  Confirm(taskId, TaskStatus::JustCompleted, TaskStatus::Completed, Seen().ConfirmedCompletedTasks);
}

void TasksManager::Confirm(const std::string& taskId, TaskStatus from, TaskStatus to, std::vector<std::string>& seen) {
  const auto task = GetTaskById(taskId);
  if (!task || task->TaskStatus != from) return;
  task->TaskStatus = to;
  seen.push_back(taskId);
  playerProfileManager->Save();
  signalBus->Fire(OnTasksManagerUpdateSignal{});
}

void TasksManager::OnTaskNotificationComplete(const std::string& taskId) {
  if (const auto task = GetTaskById(taskId)) task->NotificationWasShown = true;
  if (auto& seen = Seen().ConfirmedAvailableTasksNotifications; !Lists(seen, taskId)) {
    seen.push_back(taskId);
    playerProfileManager->Save();
  }
  signalBus->Fire(OnTasksManagerUpdateSignal{});
}

TasksPlayerProfileEntity& TasksManager::Seen() const {
  return playerProfileManager->GetOrEmpty<TasksPlayerProfile>()->Tasks;
}

// --- questions

const std::shared_ptr<ChapterEntity>& TasksManager::GetCurrentChapter() {
  if (currentChapter) UpdateChapter();
  return currentChapter;
}

TaskEntities TasksManager::GetTasks(const std::function<bool(const TaskEntity&)>& fits) const {
  TaskEntities found = tasks;
  std::erase_if(found, [&](const auto& task) { return !fits(*task); });
  return found;
}

TaskEntities TasksManager::GetTasksByChapter(const std::string& chapterId) const {
  return GetTasks([&](auto& task) { return task.ChapterId == chapterId; });
}

std::shared_ptr<TaskEntity> TasksManager::GetTaskById(const std::string& taskId) const {
  const auto found = std::ranges::find(tasks, taskId, &TaskEntity::TaskId);
  return found == tasks.end() ? nullptr : *found;
}

std::shared_ptr<TaskEntity> TasksManager::GetTask(const std::string& storyId, const std::string& chapterId,
                                                  const std::string& taskId) const {
  const auto task = GetTaskById(taskId);
  return task && task->StoryId == storyId && task->ChapterId == chapterId ? task : nullptr;
}

bool TasksManager::GetStatusOfTask(const std::string& chapterId, const std::string& taskId, TaskStatus& status) {
  const auto task = GetTaskById(taskId);
  if (!task || task->ChapterId != chapterId) return false;
  status = task->TaskStatus;
  return true;
}

std::vector<Task> TasksManager::GetTasksAvailableForNotification() {
  const TaskEntities found = GetTasks([](auto& task) {
    return task.TaskStatus == TaskStatus::JustUnlocked && task.IsDisplayedInUI && !task.NotificationWasShown;
  });
  return {found.begin(), found.end()};
}

bool TasksManager::HasAvailableTasksWithPlayedNotifications() {
  return std::ranges::any_of(tasks, [](auto& task) {
    return task->TaskStatus == TaskStatus::JustUnlocked && task->IsDisplayedInUI && task->NotificationWasShown;
  });
}

bool TasksManager::HasTasksReadyForActivation() {
  return std::ranges::any_of(
      tasks, [this](auto& task) { return task->IsOpen() && task->IsDisplayedInUI && HasEnoughResources(task); });
}

bool TasksManager::HasAnyAvailableTask() {
  return std::ranges::any_of(tasks, [](auto& task) { return task->IsOpen() && task->IsDisplayedInUI; });
}

bool TasksManager::AllTasksCompleted() { return std::ranges::all_of(tasks, &TaskEntity::IsDone); }

bool TasksManager::AllChaptersCompleted() {
  return allChapterModels && std::ranges::all_of(*allChapterModels, [this](auto& chapter) {
           return Lists(CompletedMissions(), chapter->UID());
         });
}

const IMissionCommonModel* TasksManager::FindMission(const std::string& id) const {
  const int place = PlaceAmong(currentChapterMissionModels, id);
  return place < 0 ? nullptr : currentChapterMissionModels[place].get();
}

const std::vector<std::string>& TasksManager::CompletedMissions() const {
  return playerProfileManager->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedMissions;
}

void TasksManager::ExtractTasksProgress(std::vector<std::string>& completedTasks,
                                        std::vector<std::string>& availableTasks,
                                        const std::vector<StoryProgressData>& stories) {
  const auto addOnce = [](std::vector<std::string>& ids, const std::string& id) {
    if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
  };
  for (const StoryProgressData& story : stories) {
    for (const std::string& id : story.CompletedMissions) addOnce(completedTasks, id);
    for (const AvailableMissionModel& mission : story.AvailableMissions) addOnce(availableTasks, mission.MissionID);
  }
}

}  // namespace lumora
