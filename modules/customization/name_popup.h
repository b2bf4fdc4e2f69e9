#pragma once
#include <string>

#include "framework/popups/popup.h"

namespace lumora {

class Animator;
class InputField;

struct CustomizationNameChangePopupData {
  std::string CharacterName;  // that is proposed
};

// Asks what the player's figure is called. It answers through its own fields, once it has closed.
class CustomizationNameChangePopup final : public Popup<"Customization_NameChange", CustomizationNameChangePopupData> {
 public:
  bool IsConfirmed = false;
  std::string CharacterName;

  void Confirm();  // an empty name is none
  void Cancel() { Leave(false); }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Enabled() override;

 private:
  void Validate(const std::string& text);
  void Leave(bool confirmed);
  Routine ProposeName();

  Ref<InputField> input;
  Ref<Animator> animator;
  bool isClosing = false;
};

}  // namespace lumora
