// The HUD keeps the player pointed at the journal.
#include "engine/objects/world.h"
#include "ui/hud/hud_buttons.h"
#include "ui/hud/hud_view_manager.h"
#include "ui/hud/task_notification.h"

namespace lumora {

void HudViewManager::OnTasksUpdate() {
  if (!taskUpdateLocked) UpdateJournal();
}

void HudViewManager::UpdateJournal() {
  AdvanceTaskNotifications();
  UpdateAvailableTasks();
}

void HudViewManager::AdvanceTaskNotifications() {
  if (!IsWorking()) return;
  const bool isTutorial = tutorials && tutorials->TutorialInPlaying();
  if (isTutorial) UpdateJournalAfterTutorial();
  const bool isMissionNear = locks.contains(HudLock::Payment);  // it takes the journal away, and none counts meanwhile
  newTaskNotificationView->Paused = !journalButtonIsDisplayed || isMissionNear ||
                                    GetWorld().clock.now - showJournalTime < showJournalDelay ||
                                    popupViewManager->IsPopups() || isTutorial;
  if (newTaskNotificationView->Paused) return;
  newTaskNotificationView->ShowNotificationsForTasks(tasksManager->GetTasksAvailableForNotification());
  playContainer->SetInviting(tasksManager->HasAnyAvailableTask() && !tasksManager->HasTasksReadyForActivation());
}

// Nobody tells when it ends.
void HudViewManager::UpdateJournalAfterTutorial() {
  if (tutorialEnds.IsRunning()) return;
  tutorialEnds = Run([this]() -> Routine {
    co_await Until([this] { return !tutorials->TutorialInPlaying(); });
    UpdateJournal();
  });
}

void HudViewManager::UpdateAvailableTasks() {
  if (!IsWorking() || !journalButtonIsDisplayed) return;
  if (tasksManager->HasTasksReadyForActivation() && !newTaskNotificationView->AnimationIsActive())
    Trigger("WiggleJournal");
  journalButton->icon->SetActive(!popupViewManager->IsPopups() &&
                                 tasksManager->HasAvailableTasksWithPlayedNotifications());
}

void HudViewManager::ShowJournalButton() {
  journalContainer->SetActive(true);
  OnJournalButtonWasShown();
}

void HudViewManager::HideJournalButton() {
  journalContainer->SetActive(false);
  OnJournalButtonWasHidden();
}

void HudViewManager::OnJournalButtonWasShown() {
  journalButtonIsDisplayed = true;
  showJournalTime = GetWorld().clock.now;
  Run([this]() -> Routine {
    co_await Seconds(showJournalDelay);
    co_await NextFrame();
    UpdateJournal();
  });
}

void HudViewManager::OnJournalButtonWasHidden() {
  journalButtonIsDisplayed = false;
  UpdateJournal();
}

void HudViewManager::OnTaskNotificationComplete(const std::string& taskId) {
  taskUpdateLocked = true;
  tasksManager->OnTaskNotificationComplete(taskId);
  taskUpdateLocked = false;
  if (journalButtonIsDisplayed) Trigger("FeedbackJournal");
  UpdateAvailableTasks();
}

}  // namespace lumora
