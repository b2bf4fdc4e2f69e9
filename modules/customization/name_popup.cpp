#include "modules/customization/name_popup.h"

#include "base/zembla_logger.h"
#include "engine/animation/animator.h"
#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/widgets/input_field.h"
#include "ui/hud/state_complete.h"

namespace lumora {

void CustomizationNameChangePopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("input", input);
  fields("animator", animator);
  fields.Operation("Confirm", &CustomizationNameChangePopup::Confirm);
  fields.Operation("Cancel", &CustomizationNameChangePopup::Cancel);
}

void CustomizationNameChangePopup::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Confirm");
  if (!TellsItsEnd(animator.Get(), "Outro", "outro_complete") || !Rehearsal(animator).Then({"Outro"}).RestsIn("Gone"))
    check.Refuse(
        *this, "the trigger \"Outro\" must lead its animator through that state, with \"outro_complete\", to \"Gone\"");
}

void CustomizationNameChangePopup::Created() {
  Keep(input->onChanged.On([this](const std::string& text) { Validate(text); }));
  if (!animator) return ZemblaLogger::LogError("Animator is not set!");
  Keep(animator->Behaviour<OnStateCompleteBehaviour>("outro_complete")->OnComplete.On([this](const StateInfo&) {
    Close();
  }));
}

void CustomizationNameChangePopup::Enabled() {
  if (!PopupDataEntity()) return;
  Validate(input->GetText());
  Run([this] { return ProposeName(); });
}

// Later, or what the field does when it appears would undo it.
Routine CustomizationNameChangePopup::ProposeName() {
  co_await EndOfFrame();
  input->SetText(Data().CharacterName);
  input->BeginEdit();
}

void CustomizationNameChangePopup::Validate(const std::string& text) {
  if (animator) {
    animator->ResetTrigger("ButtonValid");
    animator->ResetTrigger("ButtonInvalid");
    animator->SetTrigger(text.empty() ? "ButtonInvalid" : "ButtonValid");
  }
  std::string withoutBlanks = text;
  std::erase(withoutBlanks, ' ');
  input->SetText(withoutBlanks);
}

void CustomizationNameChangePopup::Confirm() {
  if (!input->GetText().empty()) Leave(true);
}

void CustomizationNameChangePopup::Leave(bool confirmed) {
  if (std::exchange(isClosing, true)) return;
  IsConfirmed = confirmed;
  CharacterName = input->GetText();
  input->interactable = false;
  animator ? animator->SetTrigger("Outro") : Close();
}

}  // namespace lumora
