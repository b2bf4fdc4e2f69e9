#include "sdk/monitoring/tabs/traits_tab.h"

#include <algorithm>

#include "base/log.h"
#include "sdk/monitoring/qv_monitoring.h"
#include "sdk/monitoring/tabs/shown_value.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

EntryKind EntryKindFor(VariableType type) {
  if (type == VariableType::Int) return EntryKind::Integer;
  return type == VariableType::Double ? EntryKind::Decimal : EntryKind::Any;
}

}  // namespace

const GenericVariable& TraitSceneObject::Stored() const {
  const TraitMap& all = contextName.starts_with('$') ? traits->GetSystemTraits() : traits->GetUserTraits();
  const GenericVariable* stored = all.Find(contextName);
  return stored ? *stored : throw TraitDoesNotExist(contextName);
}

void TraitSceneObject::SetValue(TraitsController& itsTraits, const std::string& path) {
  traits = &itsTraits;
  contextName = path;
  text->text = path + ':';
  const VariableType type = Stored().Type();
  valueInputField->kind = EntryKindFor(type);
  valueInputField->Owner().SetActive(type != VariableType::Boolean);
  toggle->Owner().SetActive(type == VariableType::Boolean);
  RefreshValue();
}

void TraitSceneObject::RefreshValue() {
  const GenericVariable& value = Stored();
  const auto* truth = value.As<BoolVariable>();
  if (truth) toggle->SetOnSilently(truth->value_or(false));
  shown = truth ? "" : ShownValue(value, "", ShownTime());
  valueInputField->SetTextSilently(shown);
  // A long text takes as many lines as it needs.
  constexpr float Least = 144, AroundText = 74;
  Owner().Get<LayoutItem>()->preferredHeight = std::max(Least, valueInputField->label->PreferredHeight() + AroundText);
}

void TraitSceneObject::OnApplyClicked() {
  if (!traits) return;
  const VariableType type = Stored().Type();
  const std::string& text = valueInputField->GetText();
  // What is left as it was shown is no change, even if the SDK has another value by now, or a more precise one.
  const bool isLeft = type != VariableType::Boolean && text == shown;
  const auto entered =
      type == VariableType::Boolean ? GenericVariable{BoolVariable(toggle->IsOn())} : ReadShownValue(text, type);
  if (isLeft || !entered) return RefreshValue();
  shown = text;
  traits->SetTrait(contextName, *entered, UpdateTraitType::OverrideIfExistsEvenIfLocked);
}

void TraitSceneObject::Describe(Fields& fields) {
  fields("text", text);
  fields("valueInputField", valueInputField);
  fields("toggle", toggle);
  fields.Operation("OnApplyClicked", &TraitSceneObject::OnApplyClicked);
}

void TraitsTab::Initialize() {
  controls->SetParent(root.Get());
  controls->SetSiblingIndex(0);
}

void TraitsTab::Open() {
  InitContexts("System traits:", QVMonitoring::GetSystemTraits());
  if (const TraitMap own = QVMonitoring::GetUserTraits(); !own.Empty()) InitContexts("User traits:", own);
  lockToggle->SetOnSilently(false);
}

void TraitsTab::InitContexts(const std::string& title, const TraitMap& traits) {
  Spawn<TraitTitleText>().SetValue("<b>" + title + "</b>");
  for (const auto& [path, value] : traits) Spawn<TraitSceneObject>().SetValue(Sdk().Get<TraitsController>(), path);
}

void TraitsTab::DumpContexts() {
  std::string text;
  for (const auto& [title, traits] : {std::pair("System traits: ", QVMonitoring::GetSystemTraits()),
                                      {"User traits: ", QVMonitoring::GetUserTraits()}}) {
    text += std::string(title) + '\n';
    for (const auto& [path, value] : traits) text += '"' + path + "\": " + value.GetJsonToken().Write() + '\n';
  }
  log::Info(std::move(text));
}

void TraitsTab::Describe(Fields& fields) {
  MonitoringTab::Describe(fields);
  fields("controls", controls);
  fields("lockToggle", lockToggle);
  fields.Operation("DumpContexts", &TraitsTab::DumpContexts);
  fields.Operation("OnLockContextValueChanged", &TraitsTab::OnLockContextValueChanged);
}

}  // namespace lumora
