#pragma once
#include "story/ui/actions/ui_action_models.h"
#include "story/ui/views/base_view.h"

// What slides over the map or covers it. A change that takes no time is over within the call.
namespace lumora {

class Image;

// Tells once a frame how much of the time has passed, up to 1.
Routine Progress(const Clock& clock, float seconds, std::function<void(float done)> show);

// Slides its rectangle between two places.
class AnimatedPosition final : public Component {
 public:
  void SetShow(bool shown);

  void Describe(Fields& fields) override;
  void Created() override { StartSlide(); }
  void Update() override;

 private:
  void StartSlide();

  Vec2 showPosition, hidePosition, startPosition;
  float animationTime = 0.3f, currnetAnimationTime = 0;
  bool show = false, animate = false;
};

// The two bars of a film. A change takes the place of one that is under way, which then never calls back.
class LetterBoxView final : public BaseView {
 public:
  void SetupSize(Vec2 size) { cinematicViewSize = size; }  // heights of the top bar and of the bottom bar
  void ShowLetterBox(float seconds, Callback onFinish = {}) { Move(true, seconds, std::move(onFinish)); }
  void HideLetterBox(float seconds, Callback onFinish = {}) { Move(false, seconds, std::move(onFinish)); }

  void Describe(Fields& fields) override;

 private:
  void Move(bool visible, float seconds, Callback onFinish);
  void SetShare(float share);

  Ref<Object> topBox, bottomBox;
  Vec2 cinematicViewSize;
  Routines::Handle transitionRoutine;
};

// Covers the screen with a colour. It takes all taps from the start of a fade until a FadeOut has ended.
class ScreenFadeView final : public BaseDataContextView<ScreenFadeActionModel> {
 public:
  void Initialize(const ScreenFadeActionModel& fade, Callback onHide);  // first completes a fade that is under way
  using BaseDataContextView::Initialize;
  void CompleteFade();  // jumps to the end of the one that is under way

  void Describe(Fields& fields) override;

 private:
  void OnCreate() override;
  void OnInitialize() override;
  void Paint(float done);

  Ref<Image> fadeImage;
  Callback onHideCallback;
  Routines::Handle fadeRoutine;
  bool isFading = false;
};

}  // namespace lumora
