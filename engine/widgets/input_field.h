#pragma once
#include "engine/widgets/controls.h"

namespace lumora {

enum class EntryKind { Any, Integer, Decimal, Password };
template <>
inline constexpr std::string_view EnumNames<EntryKind>[] = {"Any", "Integer", "Decimal", "Password"};

// A line of text that the player writes.
class InputField final : public Control, public IPointerClick {
 public:
  Ref<Text> label;           // shows the text
  Ref<Graphic> placeholder;  // shown while there is none
  Ref<Object> caretMark;     // below the label: stands where letters go in
  Ref<Graphic> selection;    // shown while everything is selected
  EntryKind kind = EntryKind::Any;
  int maxLetters = 0;  // 0: any number
  BoundEvent<std::string> onChanged;
  BoundEvent<std::string> onEndEdit;  // Enter was pressed or the player went elsewhere

  const std::string& GetText() const { return text; }
  void SetText(std::string text);
  void SetTextSilently(std::string text);

  void BeginEdit();  // starts editing, with everything selected
  void SelectAll();
  void EndEdit();
  bool IsFocused() const;

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;
  void Update() override;
  void PointerClick(const Pointer& pointer) override;

 private:
  bool Accepts(const std::string& changed) const;
  void Change(std::string to, size_t newCaret);
  void Enter(const std::string& typed);  // in place of what is selected, or at the caret
  void HandleKeys();
  void ShowText();

  std::string text;
  size_t caret = 0;  // in bytes
  bool allSelected = false;
  bool editing = false;
};

}  // namespace lumora
