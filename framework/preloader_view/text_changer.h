#pragma once
#include <string>
#include <vector>

#include "engine/time/tween.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"

namespace lumora {

// Shows one text after another, in a new order each time it appears: tips for a player who waits.
class TextChanger final : public Component {
 public:
  Ref<Text> progressBarText;
  float delay = 2;  // real seconds
  std::vector<std::string> options;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Enabled() override;
  void Disabled() override { timerTween.Kill(); }

 private:
  void ShowNext();

  std::shared_ptr<ILocalizationManager> localization;
  Tween timerTween;
  size_t currentIndex = 0;
};

}  // namespace lumora
