#include "story/ui/journal/task_views.h"

#include <cmath>

#include "base/text.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/views/move_along_curve.h"

namespace lumora {

// --- a row

void TaskView::Describe(Fields& fields) {
  fields("taskAnimator", taskAnimator);
  fields("taskImage", taskImage);
  fields("completeImage", completeImage);
  fields("nameText", nameText);
  fields("buttonText", buttonText);
  fields("button", button);
  fields("animatedGlassIcon", animatedGlassIcon);
  fields("moveAnimation", moveAnimation);
  fields("moveAnimationDestination", moveAnimationDestination);
  fields.Operation("OnJustUnlockedTaskAnimationEvent", &TaskView::OnJustUnlockedTaskAnimationEvent);
  fields.Operation("OnJustCompleteTaskAnimationEvent", &TaskView::OnJustCompleteTaskAnimationEvent);
  fields.Operation("OnStartTaskAnimationEvent", &TaskView::OnStartTaskAnimationEvent);
}

void TaskView::CheckContent(ContentCheck& check) const {
  for (const char* event :
       {"OnJustUnlockedTaskAnimationEvent", "OnJustCompleteTaskAnimationEvent", "OnStartTaskAnimationEvent"})
    check.MustCall(*this, event);
}

void TaskView::Inject(Injector& needs) { needs(localization); }

void TaskView::Created() {
  defaultTaskImage = taskImage->sprite;
  Keep(button->onClick.On([this] { OnButtonClick.Fire(*this); }));
}

void TaskView::Set(std::shared_ptr<lumora::TaskEntity> task) {
  moveAnimationDestination->SetEnabled(false);
  TaskEntity = std::move(task);
  if (!TaskEntity) return;
  taskImage->sprite = TaskEntity->Icon ? TaskEntity->Icon : defaultTaskImage;
  nameText->text = localization->GetTranslation(TaskEntity->Name);
  if (TaskEntity->IsOpen() || TaskEntity->TaskStatus == TaskStatus::JustCompleted) {
    button->Owner().SetActive(TaskEntity->IsOpen());
    completeImage->Owner().SetActive(!TaskEntity->IsOpen());
  }
  buttonText->text = std::to_string(TaskEntity->Cost);
  for (Object* price : {&buttonText->Owner(), &moveAnimationDestination->Owner()})  // nothing is none
    price->SetActive(TaskEntity->Cost > 0);
  SetInitial(TaskEntity->TaskStatus);
  taskAnimator->Advance(GetWorld().clock.delta);
}

void TaskView::SetInitial(TaskStatus status) {
  taskAnimator->SetBool("InitialAvailable", status == TaskStatus::Available);
  taskAnimator->SetBool("InitialJustUnlocked", status == TaskStatus::JustUnlocked);
  taskAnimator->SetBool("InitialJustCompleted", status == TaskStatus::JustCompleted);
}

void TaskView::StartStartTaskAnimation() {
  moveAnimationDestination->SetEnabled(true);
  Begin(Animation::JustStarted);
  if (TaskEntity->Cost > 0) moveAnimation->StartAnimation(*animatedGlassIcon, {}, {});
}

void TaskView::Begin(Animation animation) {
  constexpr const char* triggers[] = {"JustUnlocked", "JustCompleted", "JustStarted"};
  awaited = animation;
  taskAnimator->SetTrigger(triggers[static_cast<int>(animation)]);
}

void TaskView::End(Animation animation) {
  SetInitial(TaskStatus::Locked);
  if (awaited == animation) awaited = Animation::None;
}

// --- the rows

void TaskContainerView::Describe(Fields& fields) {
  fields("taskContainer", taskContainer);
  fields("taskTemplate", taskTemplate);
}

void TaskContainerView::Set(const TaskEntities& tasks, Container& container) {
  while (!taskViewList.empty()) RemoveTaskView(*taskViewList.back());
  for (const auto& task : tasks) {
    TaskView& view = *Instantiate(container, *taskTemplate, taskContainer.Get()).Get<TaskView>();
    view.Keep(view.OnButtonClick.On([this](TaskView& clicked) { OnTaskEntityClick.Fire(clicked); }));
    view.Set(task);
    taskViewList.emplace_back(view);
  }
}

TaskContainerView::Views TaskContainerView::WithStatus(TaskStatus status) const {
  Views views = taskViewList;
  std::erase_if(views, [&](const auto& view) { return view->TaskEntity->TaskStatus != status; });
  return views;
}

void TaskContainerView::RemoveTaskView(TaskView& view) {
  if (std::erase(taskViewList, &view) > 0) GetWorld().Destroy(view.Owner());
}

// --- the head

void ChapterView::Describe(Fields& fields) {
  fields("chapterImage", chapterImage);
  fields("nameText", nameText);
  fields("numberText", numberText);
  fields("progressSlider", progressSlider);
  fields("progressText", progressText);
  fields("goldMedalText", goldMedalText);
  fields("silverModelText", silverModelText);
  fields("bronzeMedalText", bronzeMedalText);
}

void ChapterView::Inject(Injector& needs) { needs(localization); }

void ChapterView::Set(std::shared_ptr<ChapterEntity> chapter, int justCompletedTasksAmount) {
  chapterEntity = std::move(chapter);
  if (!chapterEntity) return;
  numberText->text =
      Compose(localization->GetTranslation("Chapter {0}"), {std::to_string(chapterEntity->ChapterNumber + 1)});
  nameText->text = localization->GetTranslation(chapterEntity->Title);
  chapterImage->overrideSprite = chapterEntity->Image;
  goldMedalText->text = std::to_string(chapterEntity->GoldTrophy);
  silverModelText->text = std::to_string(chapterEntity->SilverTrophy);
  bronzeMedalText->text = std::to_string(chapterEntity->BronzeTrophy);
  ShowProgress(chapterEntity->GetPreviousChapterProgress(justCompletedTasksAmount));
}

void ChapterView::AnimateChapterProgress() {
  Run([this, from = progressSlider->value, to = chapterEntity->GetCurrentChapterProgress()]() -> Routine {
    constexpr float seconds = 0.4f;
    for (float share = 0; share < 1; share += static_cast<float>(GetWorld().clock.delta) / seconds) {
      ShowProgress(std::lerp(from, to, share));
      co_await NextFrame();
    }
    ShowProgress(to);
  });
}

void ChapterView::ShowProgress(float share) {
  progressSlider->value = share;
  progressText->text = std::to_string(std::lround(share * 100));
}

}  // namespace lumora
