#pragma once
#include "engine/widgets/text.h"
#include "ui/popups/animated_popup.h"

namespace lumora {

// A title, a text and one button.
class MessagePopupView final : public AnimatedPopup {
 public:
  Ref<Text> title, description;

  void Describe(Fields& fields) override;
  void Created() override;
  void Reset() override {}

 private:
  void ShowMessage();
};

}  // namespace lumora
