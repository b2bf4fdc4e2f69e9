#pragma once
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "framework/contracts/views.h"

namespace lumora {

class Image;
class Text;

// The banner that announces new tasks, one after the other. One that has begun always plays to its end.
class NewTaskNotificationView final : public Component {
 public:
  bool Paused = false;  // a banner that has played waits before it counts as seen
  Event<const std::string& /*taskId*/> OnTaskNotificationComplete;

  void ShowNotificationsForTasks(const std::vector<Task>& tasks);  // in the place of those that wait
  bool AnimationIsActive() const { return animationIsActive; }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Start() override;

 private:
  void AdvanceAnimation();
  Routine Announce();
  bool IsPlaceTaken() const;
  Routine Play(const std::string& clip);

  Ref<Object> animationParent;
  Ref<ClipPlayer> effectAnimation;
  std::string introAnimationName, outroAnimationName;
  Ref<Image> TaskIcon;
  Ref<Text> taskNameText;
  // Seconds: before the first of several, while each stands, and between two.
  float animationSequenceStartDelay = 0, showNotificationDuration = 0, animationSequenceDelay = 0;

  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IMapTutorialsManager> tutorials;
  std::shared_ptr<Sprite> defaultSprite;
  std::deque<Task> taskEntityList;
  Task displayedTaskEntity;
  bool animationSequenceStart = false, animationIsActive = false, started = false;
};

}  // namespace lumora
