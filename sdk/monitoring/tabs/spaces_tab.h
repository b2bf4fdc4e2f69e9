#pragma once
#include "base/guid.h"
#include "engine/widgets/input_field.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// Stores the space of content that a tester chooses. The live environment, in which the SDK always runs, has none, and
// does not look at it.
class SpacesTab final : public MonitoringTab {
 public:
  static constexpr const char *CANT_PARSE_ERROR = "Can't parse space id as Guid.",
                              *QV_LIVE_ERROR = "Can't set space with \"QV_LIVE\" define.";
  Ref<Button> acceptButton;
  Ref<Text> currentSpaceText, errorText;
  Ref<InputField> inputField;
  Ref<Dropdown> dropDown;

  void Initialize() override;
  void Open() override {}
  void Choose(int index);  // of the settings' spaces
  void Accept();

  void Describe(Fields& fields) override;

 private:
  Guid CurrentSpace() const;
  void SetValidSpace(const Guid& space);
};

}  // namespace lumora
