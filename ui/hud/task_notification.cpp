#include "ui/hud/task_notification.h"

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "ui/hud/chest_view.h"

namespace lumora {

void NewTaskNotificationView::Describe(Fields& fields) {
  fields("animationParent", animationParent);
  fields("animationSequenceDelay", animationSequenceDelay);
  fields("animationSequenceStartDelay", animationSequenceStartDelay);
  fields("effectAnimation", effectAnimation);
  fields("introAnimationName", introAnimationName);
  fields("outroAnimationName", outroAnimationName);
  fields("showNotificationDuration", showNotificationDuration);
  fields("TaskIcon", TaskIcon);
  fields("taskNameText", taskNameText);
}

void NewTaskNotificationView::Inject(Injector& needs) {
  needs(localization);
  needs.Optional(tutorials);
}

void NewTaskNotificationView::Created() {
  animationParent->SetActive(false);
  defaultSprite = TaskIcon->sprite;
}

void NewTaskNotificationView::Start() {
  started = true;
  AdvanceAnimation();
}

void NewTaskNotificationView::ShowNotificationsForTasks(const std::vector<Task>& tasks) {
  animationSequenceStart = true;
  taskEntityList.clear();
  for (const Task& task : tasks)
    if (!displayedTaskEntity || task->TaskId != displayedTaskEntity->TaskId) taskEntityList.push_back(task);
  AdvanceAnimation();
}

void NewTaskNotificationView::AdvanceAnimation() {
  if (!started || displayedTaskEntity || taskEntityList.empty()) return;
  displayedTaskEntity = taskEntityList.front();
  taskEntityList.pop_front();
  animationIsActive = true;
  Run([this] { return Announce(); });
}

Routine NewTaskNotificationView::Announce() {
  taskNameText->text = localization->GetTranslation(displayedTaskEntity->Name);
  TaskIcon->sprite = displayedTaskEntity->Icon ? displayedTaskEntity->Icon : defaultSprite;
  if (std::exchange(animationSequenceStart, false) && animationSequenceStartDelay > 0)
    co_await Seconds(animationSequenceStartDelay);

  while (IsPlaceTaken()) co_await NextFrame();
  animationParent->SetActive(true);
  co_await Play(introAnimationName);
  const double end = GetWorld().clock.now + showNotificationDuration;
  co_await Until([this, end] { return GetWorld().clock.now >= end || IsPlaceTaken(); });
  co_await Play(outroAnimationName);
  animationParent->SetActive(false);

  if (animationSequenceDelay > 0 && !taskEntityList.empty()) co_await Seconds(animationSequenceDelay);
  while (Paused) co_await NextFrame();
  animationIsActive = false;
  OnTaskNotificationComplete.Fire(displayedTaskEntity->TaskId);
  displayedTaskEntity = nullptr;
  AdvanceAnimation();
}

// A chest's popup opens in the same place, and who explains something speaks there.
bool NewTaskNotificationView::IsPlaceTaken() const {
  return ChestView::HasOpenPopup(GetWorld()) || (tutorials && tutorials->TutorialInPlaying());
}

Routine NewTaskNotificationView::Play(const std::string& clip) {
  effectAnimation->Play(clip);
  while (effectAnimation->IsPlaying()) co_await NextFrame();
}

}  // namespace lumora
