#pragma once
#include "engine/geometry/curve.h"
#include "story/ui/speech/bubble_parameters.h"
#include "story/ui/views/base_view.h"

namespace lumora {

class CanvasGroup;
class LayoutItem;
class LocalizedText;
class Text;
struct IBubbleTarget;

// One speech bubble, from its opening until it has shrunk away. It goes with its target. Sizes and places are pixels
// of the screen.
class StoryBubbleView final : public BaseView {
 public:
  void ShowBubble(IBubbleTarget& over, OpenBubbleParameters given);
  void HideBubble();
  bool IsHidden() const { return isHidden; }  // from then on it stays where it is
  IBubbleTarget* Target() const { return target.Get(); }

  Vec2 GetSize() const;
  Vec2 GetRootOffset() const;  // from its position to the middle of its body
  Vec2 GetTargetPosition() const;
  void SetPosition(Vec2 position);  // turns its tail towards the target

  void Describe(Fields& fields) override;

 private:
  // The parts of a kind with words. It is as wide as they are, up to its limit.
  struct Balloon {
    Ref<Object> root, bounds, tailBottom, tailTop;
    Ref<LayoutItem> layoutElement;
    Ref<LocalizedText> localizedText;
    Ref<Text> textElement;
    float maxWidth = 400;

    void Describe(Fields& fields);
    void Say(const OpenBubbleParameters& parameters) const;
    void PointTail(bool isBelowTarget, bool isMirrored) const;
  };
  struct Sign {
    Ref<Object> root, bounds;
    void Describe(Fields& fields);
  };

  void OnClose() override { Call(std::exchange(parameters.OnClose, {})); }
  Sign PartsOf(BubbleType type) const;
  float PixelsPerUnit() const;
  Routine Follow(const Curve& curve, float seconds);
  void SetPresence(float presence);

  Ref<CanvasGroup> canvasGroup;
  Balloon speech, thought;
  Sign indicator, exclamation;
  Ref<Object> exclamationNormalSprite, exclamationFlippedSprite;
  Curve showCurve, hideCurve;                          // opacity and scale, over the times 0 to 1
  float showDurationScale = 1, hideDurationScale = 1;  // seconds

  OpenBubbleParameters parameters;
  Ref<IBubbleTarget> target;
  Routines::Handle currentRoutine;
  bool isHidden = false;
};

}  // namespace lumora
