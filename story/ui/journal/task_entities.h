#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"

namespace lumora {

// A mission of the present chapter, as the journal and the HUD know it.
struct TaskEntity : BaseTaskEntity {
  std::string ChapterId, StoryId = "fake_story_id";
  bool HasCost = false;
  int Cost = 0;  // the first amount above 0
  bool HasChoices = false, HasDecorations = false;
  bool CountProgress = false;   // the player starts it, once
  bool IsDisplayedInUI = true;  // an answer is not
  bool NotificationWasShown = false;
  std::shared_ptr<TransactionEntity> MissionSinkTransactionEntity;  // the reservation of its cost

  bool IsOpen() const { return lumora::IsOpen(TaskStatus); }
  bool IsDone() const;
};
using TaskEntities = std::vector<std::shared_ptr<TaskEntity>>;

struct ChapterEntity : BaseChapterEntity {
  std::string Id, Title;
  std::shared_ptr<Sprite> Image;
  int ChapterNumber = 0;                               // from 0
  int CompletedTasksAmount = 0, TotalTasksAmount = 0;  // of those that count
  int GoldTrophy = 0, SilverTrophy = 0, BronzeTrophy = 0;

  float GetCurrentChapterProgress() const { return GetPreviousChapterProgress(0); }
  float GetPreviousChapterProgress(int justCompletedTasksAmount) const;
};

// The ids of the tasks whose changes the player has seen.
struct TasksPlayerProfileEntity {
  std::vector<std::string> ConfirmedAvailableTasks, ConfirmedCompletedTasks, ConfirmedAvailableTasksNotifications;
  void Describe(Fields& fields);
};
struct TasksPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<TasksPlayerProfile> FullName = "Zembla.Modules.Tasks.Entities.TasksPlayerProfile";

  TasksPlayerProfileEntity Tasks;
  void Describe(Fields& fields) override { fields("Tasks", Tasks); }
};

// For a journal that opens by itself, which ours does not.
struct TasksConfigEntity {
  int ForceShowJournalUntilMission = 0;
  float ShowJournalDelaySeconds = 0;
  void Describe(Fields& fields);
};

}  // namespace lumora
