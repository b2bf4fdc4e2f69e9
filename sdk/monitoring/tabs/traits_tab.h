#pragma once
#include "engine/widgets/input_field.h"
#include "sdk/monitoring/window/monitoring_tab.h"
#include "sdk/session/analytics/traits.h"

namespace lumora {

class TraitsController;

// A trait and its value, which testers may overwrite. To show one changes nothing.
class TraitSceneObject final : public PoolObject {
 public:
  Ref<Text> text;
  Ref<InputField> valueInputField;
  Ref<Toggle> toggle;  // in place of the field, for what is true or false

  void SetValue(TraitsController& traits, const std::string& path);
  void RefreshValue();
  void OnApplyClicked();  // when the field is left, and when the switch changes

  void Describe(Fields& fields) override;
  void ResetState() override { traits = nullptr; }

 private:
  const GenericVariable& Stored() const;  // throws when the SDK no longer has it

  TraitsController* traits = nullptr;
  std::string contextName;
  std::string shown;  // in the field
};

class TraitTitleText final : public TextSceneObject {};

// Lists the player's traits, the SDK's first.
class TraitsTab final : public MonitoringTab {
 public:
  Ref<Object> controls;  // above the rows
  Ref<Toggle> lockToggle;

  void Initialize() override;
  void Open() override;
  void DumpContexts();                     // into the log
  void OnLockContextValueChanged(bool) {}  // the live environment knows no lock

  void Describe(Fields& fields) override;

 private:
  void InitContexts(const std::string& title, const TraitMap& traits);
};

}  // namespace lumora
