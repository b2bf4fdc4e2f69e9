#pragma once
#include "engine/widgets/text.h"
#include "framework/popups/popup.h"

namespace lumora {

// A title, a text and one button.
class MessagePopupView final : public Popup<"MessagePopup", BaseMessagePopupDataEntity> {
 public:
  Ref<Text> title, description;

  void Describe(Fields& fields) override;

 private:
  void Initialized() override;
};

}  // namespace lumora
