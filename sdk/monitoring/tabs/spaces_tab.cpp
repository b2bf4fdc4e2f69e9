#include "sdk/monitoring/tabs/spaces_tab.h"

#include "sdk/core/environment_space.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

Guid SpacesTab::CurrentSpace() const { return EnvironmentSpace{Sdk().device}.GetSpace(Sdk().Settings().Environment()); }

void SpacesTab::Initialize() {
  const Guid current = CurrentSpace();
  inputField->SetTextSilently(current.IsEmpty() ? "" : current.Text());
  currentSpaceText->text = current.IsEmpty() ? "No Space" : current.Text();
  errorText->text.clear();

  const auto& spaces = Sdk().Settings().Bundles.AllSpaces;
  std::vector<std::string> names;
  int chosen = -1;
  for (const auto& space : spaces) {
    if (space.Id == current) chosen = static_cast<int>(names.size());
    names.push_back(space.Name);
  }
  dropDown->SetOptions(std::move(names));
  dropDown->SetValueSilently(chosen);
  dropDown->interactable = !spaces.empty();
}

void SpacesTab::Choose(int index) { inputField->SetText(Sdk().Settings().Bundles.AllSpaces.at(index).Id.Text()); }

void SpacesTab::Accept() {
  const std::string& text = inputField->GetText();
  const auto space = text.empty() ? Guid() : Guid::Parse(text);
  if (space) {
    SetValidSpace(*space);
  } else {
    errorText->text = CANT_PARSE_ERROR;
  }
}

void SpacesTab::SetValidSpace(const Guid& space) {
  if (space == CurrentSpace()) {
    errorText->text = "You trying to set same space as before.";
    return;
  }
  EnvironmentSpace{Sdk().device}.SetSpace(space);
  currentSpaceText->text = space.Text();
  for (Control* const control :
       {static_cast<Control*>(&*acceptButton), static_cast<Control*>(&*dropDown), static_cast<Control*>(&*inputField)})
    control->interactable = false;
  errorText->text = QV_LIVE_ERROR;
}

void SpacesTab::Describe(Fields& fields) {
  MonitoringTab::Describe(fields);
  fields("acceptButton", acceptButton);
  fields("currentSpaceText", currentSpaceText);
  fields("errorText", errorText);
  fields("inputField", inputField);
  fields("dropDown", dropDown);
  fields.Operation("Choose", &SpacesTab::Choose);
  fields.Operation("Accept", &SpacesTab::Accept);
}

}  // namespace lumora
