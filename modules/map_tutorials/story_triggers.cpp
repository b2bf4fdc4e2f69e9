#include "modules/map_tutorials/story_triggers.h"

#include <algorithm>

#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/ui/journal/task_entities.h"

namespace lumora {
namespace {

using Item = QVInventoryItemsGenerated;

template <class Entries>
std::vector<std::string> KeysOf(const Entries& entries) {
  std::vector<std::string> keys;
  for (const TaskTutorial& entry : entries) keys.push_back(entry.TutorialKey);
  return keys;
}

}  // namespace

// --- facts

std::optional<TaskStatus> TutorialFacts::StatusOf(const std::string& chapter, const std::string& task) const {
  TaskStatus status = TaskStatus::Locked;
  if (!container->Get<ITasksManager>()->GetStatusOfTask(chapter, task, status)) return {};
  return status;
}

bool TutorialFacts::IsOpen(const std::string& chapter, const std::string& task) const {
  const auto status = StatusOf(chapter, task);
  return status && lumora::IsOpen(*status);
}

bool TutorialFacts::IsJustCompleted(const std::string& chapter, const std::string& task) const {
  return StatusOf(chapter, task) == TaskStatus::JustCompleted;
}

int TutorialFacts::AmountOf(const Guid& item) const { return container->Get<IInventoryManager>()->AmountOf(item); }

bool TutorialFacts::LearnsToSpendStar() const {
  using namespace TutorialsIds;
  const auto isSpent = [](const Task& task) {
    const auto* const mission = dynamic_cast<const TaskEntity*>(task.get());
    return mission && mission->TaskId == "r01_m03" && (mission->MissionSinkTransactionEntity || mission->IsDone());
  };
  return Tutorials().IsTutorialCompleted(Region_01_Tutorial_02) &&
         !Tutorials().IsTutorialCompleted(Region_01_Tutorial_03) &&
         std::ranges::none_of(container->Get<ITasksManager>()->GetAllTasks(), isSpent);
}

// --- triggers

std::string NewTaskPlusOutOfMagGlass::OnSignalRaised(const OnTasksManagerUpdateSignal&) {
  return facts.IsOpen("ch_01", "stop_the_thief") ? "NewTaskPlusOutOfMagGlass" : "";
}

std::string TasksListPlusBasicChoiseTrigger::OnSignalRaised(const OnTasksManagerUpdateSignal&) {
  return facts.IsOpen("ch_01", "help_the_woman") ? "TasksListPlusBasicChoise" : "";
}

const std::vector<TaskTutorial>& BeforeMissionTutorial::Entries() {
  using namespace TutorialsIds;
  const auto hasStar = [](const TutorialFacts& facts) { return facts.AmountOf(Item::Star_Id) > 0; };
  static const std::vector<TaskTutorial> entries{{"r_01", "r01_m02", Region_01_Tutorial_01},
                                                 {"r_01", "r01_m03", Region_01_Tutorial_02},
                                                 {"r_01", "r01_m03", Region_01_Tutorial_03, hasStar},
                                                 {"r_01", "r01_m06", Region_01_Tutorial_04}};
  return entries;
}

std::vector<std::string> BeforeMissionTutorial::Answers() const { return KeysOf(Entries()); }

std::string BeforeMissionTutorial::OnSignalRaised(const OnTasksManagerUpdateSignal&) {
  IMapTutorialsManager& tutorials = facts.Tutorials();
  if (tutorials.TutorialInPlaying()) return "";
  if (facts.LearnsToSpendStar() && facts.AmountOf(Item::Star_Id) < 1)
    tutorials.ClearTutorialProgress(TutorialsIds::Region_01_Tutorial_02);
  const auto entry = std::ranges::find_if(Entries(), [&](const TaskTutorial& entry) {
    return facts.IsOpen(entry.RegionName, entry.MissionName) && !tutorials.IsTutorialCompleted(entry.TutorialKey) &&
           entry.Allows(facts);
  });
  return entry == Entries().end() ? "" : entry->TutorialKey;
}

const std::vector<TaskTutorial>& AfterMissionTutorial::Entries() {
  using namespace TutorialsIds;
  const auto hasItem = [](const TutorialFacts& facts) { return facts.AmountOf(Item::Veggiemite_Id) != 0; };
  static const std::vector<TaskTutorial> entries{{"r_01", "r01_m03", Region_01_Tutorial_06, hasItem},
                                                 {"r_01", "r01_m04", Region_01_Tutorial_06, hasItem},
                                                 {"r_01", "r01_m03", Region_01_Tutorial_05},
                                                 {"r_01", "r01_m04", Region_01_Tutorial_05}};
  return entries;
}

std::vector<std::string> AfterMissionTutorial::Answers() const { return KeysOf(Entries()); }

std::string AfterMissionTutorial::OnSignalRaised(const OnTasksManagerUpdateSignal&) {
  const auto entry = std::ranges::find_if(Entries(), [this](const TaskTutorial& entry) {
    return facts.IsJustCompleted(entry.RegionName, entry.MissionName) && entry.Allows(facts);
  });
  return entry == Entries().end() ? "" : entry->TutorialKey;
}

std::vector<std::string> AfterMissionTutorialChain::Answers() const {
  std::vector<std::string> keys;
  for (const TaskTutorials& entry : entries)
    keys.insert(keys.end(), entry.TutorialKeys.begin(), entry.TutorialKeys.end());
  return keys;
}

std::string AfterMissionTutorialChain::OnSignalRaised(const OnMissionNodeCompletedSignal&) {
  IMapTutorialsManager& tutorials = facts.Tutorials();
  if (tutorials.TutorialInPlaying()) return "";
  for (const TaskTutorials& entry : entries) {
    if (!facts.IsJustCompleted(entry.RegionName, entry.MissionName)) continue;
    if (entry.CustomCondition && !entry.CustomCondition(facts)) continue;
    for (const std::string& key : entry.TutorialKeys)
      if (!tutorials.IsTutorialCompleted(key)) return key;
  }
  return "";
}

std::vector<std::string> AfterReturnToMapFromGameplay::Answers() const {
  return {TutorialsIds::Region_01_Tutorial_03, TutorialsIds::Region_01_Tutorial_02};
}

std::string AfterReturnToMapFromGameplay::OnSignalRaised(const OnLoadingCompleteSignal& signal) {
  using namespace TutorialsIds;
  if (signal.LoadingContextEntity.LoadingReason != LoadingContextEntity::DIRECTION_TO_MAP) return "";
  if (!facts.LearnsToSpendStar()) return "";
  if (facts.AmountOf(Item::Star_Id) > 0) return Region_01_Tutorial_03;
  facts.Tutorials().ClearTutorialProgress(Region_01_Tutorial_02);
  return Region_01_Tutorial_02;
}

void ChestTutorial::Inject(Injector& needs) {
  StoryTrigger::Inject(needs);
  needs(chests);
}

std::string ChestTutorial::OnSignalRaised(const OnTasksManagerUpdateSignal&) {
  if (facts.Tutorials().IsTutorialCompleted("ChestTutorial")) return "";
  for (int slot = 0; slot < chests->SlotsCount(); ++slot)
    if (chests->GetChestState(slot)) return "ChestTutorial";
  return "";
}

}  // namespace lumora
