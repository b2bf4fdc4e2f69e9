#pragma once
#include <string>
#include <vector>

#include "engine/widgets/input_field.h"
#include "sdk/monitoring/list/infinite_scroll_view.h"

// The rows of configurations: groups that open, and values with what covers them. Their templates are the samples of
// monitoring/tabs/Config.
namespace lumora {

class BaseTreeDataContainer;
class EditableConfigTextDataContainer;

// A group. A press anywhere opens and closes it.
class ISTreeNodeItem final : public BaseISPoolItem {
 public:
  Ref<Text> TextControl;
  Ref<Object> icon;  // points down while the group is open, and else to the right

  void Set(const BaseTreeDataContainer& node);
  void OnButtonClicked();

  void Describe(Fields& fields) override;

 private:
  void TurnIcon(bool isOpened);
};

// A line of text, and below it, smaller ones about what covers its value.
class TreeTextItem : public BaseISPoolItem {
 public:
  Ref<Object> body;  // all but those
  Ref<Text> TextControl, SubItems;

  void SetValue(std::string text, const std::vector<std::string>& subItems, float subItemsHeight);

  void Describe(Fields& fields) override;
};

// A value that can be changed where it stands.
class TreeEditableTextItem final : public TreeTextItem {
 public:
  Ref<Text> NameText;
  Ref<Object> TextItems, EditBlock;  // one of them shows
  Ref<InputField> inputField;
  Ref<Toggle> checkBox;  // in its place for what is true or false

  void OnEditClick();  // begins
  void Save();         // does nothing but end it when the text does not fit the value
  void Cancel() { SetEditing(false); }
  bool IsEditing() const { return EditBlock->IsActiveSelf(); }

  void Describe(Fields& fields) override;
  void ResetState() override;

 private:
  void SetEditing(bool on);
  EditableConfigTextDataContainer& Value() const;
};

}  // namespace lumora
