#include "ui/settings/lumora_settings.h"

namespace lumora {

void LumoraSettingsPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("customizeBtn", customizeBtn);
  fields.Operation("Show", &LumoraSettingsPopupView::Show);
}

void LumoraSettingsPopupView::Start() {
  if (customizeBtn) Keep(customizeBtn->onClick.On([this] { Show(); }));
}

void LumoraSettingsPopupView::Show() {
  using CustomizationScreen = Popup<"LM_CustomizationScreen", CustomizationPopupData>;
  Close();
  popups.Open<CustomizationScreen>({CustomizationPopupData::WindowType::InGame},
                                   {.HideFader = true, .OpenBehaviour = OpenBehaviour::Queue});
}

}  // namespace lumora
