#include "story/ui/journal/journal_popup.h"

#include <algorithm>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/inventory.h"
#include "story/story_modules.h"
#include "story/ui/progression/mission_node_manager.h"

namespace lumora {

void JournalPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("chapterView", chapterView);
  fields("taskContainerView", taskContainerView);
}

void JournalPopupView::Inject(Injector& needs) {
  needs(container);
  needs(comingSoonViewManager);
  needs(howToPlayViewManager);
  needs(tasksManager);
  needs(signalBus);
}

void JournalPopupView::Start() {
  if (!PopupDataEntity()) return;
  Keep(signalBus->On<OnTasksManagerUpdateSignal>([this](auto&) { RemoveClosedTasks(); }));
  Keep(taskContainerView->OnTaskEntityClick.On([this](TaskView& view) { OnTaskEntityClick(view); }));
  taskContainerView->Set(Data().TaskEntities, *container);
  const auto fillsTheBar = [](auto& task) {
    return task->TaskStatus == TaskStatus::JustCompleted && task->CountProgress;
  };
  chapterView->Set(Data().ChapterEntity, static_cast<int>(std::ranges::count_if(Data().TaskEntities, fillsTheBar)));
  Run([this] { return ShowNews(); });
}

Routine JournalPopupView::AnimateRows(TaskContainerView::Views views, void (TaskView::*start)()) {
  for (const auto& view : views) ((*view).*start)();
  const auto moves = [](const auto& view) { return view->IsAnimating(); };
  while (!wantsToLeave && std::ranges::any_of(views, moves)) co_await NextFrame();
}

Routine JournalPopupView::ShowNews() {
  interactable = false;
  const auto completed = taskContainerView->WithStatus(TaskStatus::JustCompleted);
  co_await AnimateRows(completed, &TaskView::StartJustCompleteTaskAnimation);
  for (const auto& view : completed) {
    tasksManager->ConfirmCompleteTask(view->TaskEntity->TaskId);
    taskContainerView->RemoveTaskView(*view);
  }
  chapterView->AnimateChapterProgress();

  const auto unlocked = taskContainerView->WithStatus(TaskStatus::JustUnlocked);
  co_await AnimateRows(unlocked, &TaskView::StartJustUnlockedTaskAnimation);
  for (const auto& view : unlocked) {
    tasksManager->ConfirmAvailableTask(view->TaskEntity->TaskId);
    view->Set(view->TaskEntity);
  }
  interactable = true;

  const bool isAllDone = taskContainerView->IsEmpty();
  if (isAllDone) comingSoonViewManager->Show();         // it waits until the journal is gone
  if (isAllDone && !wantsToLeave) co_await Seconds(1);  // the bar fills
  if (isAllDone || wantsToLeave) Close();
}

// One that repeats may cool down while the journal is open.
void JournalPopupView::RemoveClosedTasks() {
  if (!interactable || IsHided()) return;
  for (const TaskStatus status : {TaskStatus::Locked, TaskStatus::JustCompleted, TaskStatus::Completed})
    for (const auto& view : taskContainerView->WithStatus(status)) taskContainerView->RemoveTaskView(*view);
  if (taskContainerView->IsEmpty()) Close();
}

void JournalPopupView::OnTaskEntityClick(TaskView& view) {
  if (!interactable || IsHided() || !view.TaskEntity->IsOpen()) return;
  if (tasksManager->HasEnoughResources(view.TaskEntity)) {
    Run([this, view = Ref(view)] { return StartTask(view); });
  } else {
    howToPlayViewManager->Open();
    Hide();
  }
}

Routine JournalPopupView::StartTask(Ref<TaskView> view) {
  const Task task = view->TaskEntity;
  const Transaction transaction = tasksManager->ExtractResources(task);
  container->Get<Container>(BrackwaterContainer)->Get<MissionNodeManager>()->PreStartMission(task->TaskId);
  interactable = false;
  view->StartStartTaskAnimation();
  while (view->IsAnimating()) co_await NextFrame();
  interactable = true;
  const auto tasks = tasksManager;  // the popup may be gone at once
  Hide();
  tasks->StartTask(task, transaction);
}

void JournalPopupView::Close() {
  if (interactable) return Popup::Close();
  wantsToLeave = true;  // what is new is noted without its animations
}

void JournalPopupView::Hide() {
  if (interactable) Popup::Hide();
}

void HowToPlayPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("playButton", playButton);
}

void HowToPlayPopupView::Inject(Injector& needs) {
  needs(levelManager);
  needs(signalBus);
}

void HowToPlayPopupView::Start() {
  Keep(playButton->onClick.On([this] {
    signalBus->Fire(LevelStartRequestSignal{levelManager->GetCurrentLevel()});
    Close();
  }));
}

}  // namespace lumora
