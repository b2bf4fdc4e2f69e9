#pragma once
#include "framework/contracts/story.h"
#include "framework/views/text_animation.h"

// Large words over the map, such as the title of a chapter.
namespace lumora {

class Text;

// Of two calls in a row only the second calls back.
class TopCenterTextView final : public Component, public ITextView {
 public:
  void ShowText(const TextEntity& entity, Callback onComplete) override;
  void HideText(const TextEntity& entity, Callback onComplete) override;

  void Describe(Fields& fields) override;
  void Created() override;

 private:
  Ref<Text> text;
  Ref<TextAnimation> textAnimation;
  Callback pending;
  bool show = false;
};

}  // namespace lumora
