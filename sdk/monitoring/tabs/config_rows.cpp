/*
 * Shows the entries of configurations in rows that come from a pool. A row finds its entry through
 * Model and keeps no value of its own beyond what its controls show. A press on a group opens or
 * closes the entry, and an editable row swaps its text for an input field or a check box until
 * Save or Cancel.
 */
#include "sdk/monitoring/tabs/config_rows.h"

#include "base/text.h"
#include "sdk/monitoring/tabs/config_containers.h"

namespace lumora {

// --- groups

void ISTreeNodeItem::Describe(Fields& fields) {
  fields("TextControl", TextControl);
  fields("icon", icon);
  fields.Operation("OnButtonClicked", &ISTreeNodeItem::OnButtonClicked);
}

void ISTreeNodeItem::Set(const BaseTreeDataContainer& node) {
  TextControl->text = node.Text;
  TurnIcon(node.IsOpened);
}

void ISTreeNodeItem::TurnIcon(bool isOpened) { icon->SetLocalEuler({0, 0, isOpened ? 0.0f : 90.0f}); }

void ISTreeNodeItem::OnButtonClicked() {
  auto& node = static_cast<BaseTreeDataContainer&>(*Model);
  node.OnTreeNodeClick(!node.IsOpened);
  // Follows the state that the entry has after the press, so icon and entry cannot disagree.
  TurnIcon(node.IsOpened);
}

// --- values

void TreeTextItem::Describe(Fields& fields) {
  fields("body", body);
  fields("TextControl", TextControl);
  fields("SubItems", SubItems);
}

namespace {

void SetHeightBeyondAnchors(Object& object, float height) { object.SetSizeDelta({object.GetPlace().size.x, height}); }

}  // namespace

void TreeTextItem::SetValue(std::string text, const std::vector<std::string>& subItems, float subItemsHeight) {
  TextControl->text = std::move(text);
  SubItems->text = Join(subItems, "\n");
  SetHeightBeyondAnchors(SubItems->Owner(), subItemsHeight);
  // The body gives up exactly what the smaller lines take: 72 for them means -72 here.
  SetHeightBeyondAnchors(*body, -subItemsHeight);
}

void TreeEditableTextItem::Describe(Fields& fields) {
  TreeTextItem::Describe(fields);
  fields("NameText", NameText);
  fields("TextItems", TextItems);
  fields("EditBlock", EditBlock);
  fields("inputField", inputField);
  fields("checkBox", checkBox);
  fields.Operation("OnEditClick", &TreeEditableTextItem::OnEditClick);
  fields.Operation("Save", &TreeEditableTextItem::Save);
  fields.Operation("Cancel", &TreeEditableTextItem::Cancel);
}

EditableConfigTextDataContainer& TreeEditableTextItem::Value() const {
  // The cast holds because only EditableConfigTextDataContainer asks the pool for this kind of
  // row.
  return static_cast<EditableConfigTextDataContainer&>(*Model);
}

void TreeEditableTextItem::SetEditing(bool on) {
  EditBlock->SetActive(on);
  TextItems->SetActive(!on);
}

void TreeEditableTextItem::OnEditClick() {
  const EditableConfigTextDataContainer& value = Value();
  SetEditing(true);
  checkBox->Owner().SetActive(value.IsFlag());
  inputField->Owner().SetActive(!value.IsFlag());
  // Set silently, so that filling the control does not pass for a change by the tester. A flag
  // ends here and leaves the input field alone.
  if (value.IsFlag()) return checkBox->SetOnSilently(EqualsIgnoreCase(value.RawValueText(), "True"));
  inputField->kind = value.GetEntryKind();
  inputField->SetTextSilently(value.RawValueText());
  inputField->BeginEdit();
}

void TreeEditableTextItem::Save() {
  EditableConfigTextDataContainer& value = Value();
  SetEditing(false);
  // A flag is written as the two words that ReadValueLike accepts for it.
  value.SaveEditedValue(value.IsFlag() ? (checkBox->IsOn() ? "True" : "False") : inputField->GetText());
  // Read back from the entry, so a refused text disappears and the earlier value shows again.
  TextControl->text = value.ValueText();
}

void TreeEditableTextItem::ResetState() {
  TreeTextItem::ResetState();
  // A row that is used again must not show its next value with the edit block still open.
  SetEditing(false);
}

}  // namespace lumora
