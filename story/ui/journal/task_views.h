#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "framework/contracts/views.h"
#include "story/ui/journal/task_entities.h"

// What the journal is made of.
namespace lumora {

class Button;
class Container;
class Image;
class MoveAlongCurveAnimation;
class MoveAlongCurveDestination;
class Slider;
class Template;
class Text;

// One row. Its animator starts from one of the switches "InitialAvailable", "InitialJustUnlocked" and
// "InitialJustCompleted"; the clips of the triggers "JustUnlocked", "JustCompleted" and "JustStarted" each end with
// their event.
class TaskView final : public Component {
 public:
  std::shared_ptr<lumora::TaskEntity> TaskEntity;
  Event<TaskView&> OnButtonClick;

  void Set(std::shared_ptr<lumora::TaskEntity> task);
  bool IsAnimating() const { return awaited != Animation::None; }
  void StartJustUnlockedTaskAnimation() { Begin(Animation::JustUnlocked); }
  void StartJustCompleteTaskAnimation() { Begin(Animation::JustCompleted); }
  void StartStartTaskAnimation();

  void OnJustUnlockedTaskAnimationEvent() { End(Animation::JustUnlocked); }
  void OnJustCompleteTaskAnimationEvent() { End(Animation::JustCompleted); }
  void OnStartTaskAnimationEvent() { End(Animation::JustStarted); }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;

 private:
  enum class Animation { JustUnlocked, JustCompleted, JustStarted, None };
  void Begin(Animation animation);
  void End(Animation animation);
  void SetInitial(TaskStatus status);

  Ref<Animator> taskAnimator;
  Ref<Image> taskImage, completeImage;
  Ref<Text> nameText, buttonText;
  Ref<Button> button;
  Ref<Object> animatedGlassIcon;  // flies into the button
  Ref<MoveAlongCurveAnimation> moveAnimation;
  Ref<MoveAlongCurveDestination> moveAnimationDestination;

  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<Sprite> defaultTaskImage;
  Animation awaited = Animation::None;
};

// The rows.
class TaskContainerView final : public Component {
 public:
  using Views = std::vector<Ref<TaskView>>;
  Event<TaskView&> OnTaskEntityClick;

  void Set(const TaskEntities& tasks, Container& container);
  Views WithStatus(TaskStatus status) const;
  void RemoveTaskView(TaskView& view);
  bool IsEmpty() const { return taskViewList.empty(); }

  void Describe(Fields& fields) override;

 private:
  Ref<Object> taskContainer;
  std::shared_ptr<Template> taskTemplate;
  Views taskViewList;
};

// The head: the chapter with its progress, and the trophies that were won.
class ChapterView final : public Component {
 public:
  void Set(std::shared_ptr<ChapterEntity> chapter, int justCompletedTasksAmount);  // as it was before those
  void AnimateChapterProgress();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void ShowProgress(float share);

  Ref<Image> chapterImage;
  Ref<Text> nameText, numberText, progressText, goldMedalText, silverModelText, bronzeMedalText;
  Ref<Slider> progressSlider;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<ChapterEntity> chapterEntity;
};

}  // namespace lumora
