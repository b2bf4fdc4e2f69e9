/*
 * Keeps a line of UTF-8 text that is changed by typing, pasting and keys, and shows it through a
 * label, a placeholder and a caret mark. While a field is being edited, Update hands typed letters
 * to Enter and then lets HandleKeys act. Both make their changes through Change, which calls
 * SetText, so listeners hear of them. The caret is a byte offset that has to stay at the start of
 * a letter or at the end of the text. BeginEdit claims the focus and text input of the world, and
 * EndEdit gives them back.
 */
#include "engine/widgets/input_field.h"

#include <algorithm>

#include "base/text.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr float MiddleOfLetters = 0.35f;  // above their line, times their size

// Counts the bytes that do not continue a UTF-8 letter, so "a•" has four bytes but two letters.
int CountLetters(std::string_view text) {
  return static_cast<int>(std::ranges::count_if(text, [](char c) { return (c & 0xc0) != 0x80; }));
}

// The start of the letter before or after a place.
size_t Before(const std::string& text, size_t at) {
  // Goes back one byte and then over continuation bytes: in "a•", 4 becomes 1. The start of the
  // text stays where it is.
  if (at > 0) --at;
  while (at > 0 && (text[at] & 0xc0) == 0x80) --at;
  return at;
}
size_t After(const std::string& text, size_t at) {
  if (at < text.size()) ++at;
  while (at < text.size() && (text[at] & 0xc0) == 0x80) ++at;
  return at;
}

}  // namespace

// --- text

bool InputField::Accepts(const std::string& changed) const {
  // Erasing does not come through here, so a text that was set too long can still be shortened.
  if (maxLetters > 0 && CountLetters(changed) > maxLetters) return false;
  if (kind != EntryKind::Integer && kind != EntryKind::Decimal) return true;
  // A minus counts only in front. "-" and the empty text pass too, and "." in a Decimal field,
  // because a number passes through them while it is typed.
  const std::string_view digits = std::string_view(changed).substr(changed.starts_with('-') ? 1 : 0);
  const auto points = std::ranges::count(digits, '.');
  return std::ranges::all_of(digits, [](char c) { return (c >= '0' && c <= '9') || c == '.'; }) &&
         points <= (kind == EntryKind::Decimal ? 1 : 0);
}

void InputField::SetTextSilently(std::string to) {
  text = std::move(to);
  // The old caret could lie beyond the end of a shorter text.
  caret = text.size();
  allSelected = false;
  ShowText();
}

void InputField::SetText(std::string to) {
  if (to == text) return;
  SetTextSilently(std::move(to));
  onChanged.Fire(text);
}

// SetText leaves the caret at the end, so it is put right afterwards. If a listener has set a
// third text meanwhile, neither case holds and the caret stays at that text's end.
void InputField::Change(std::string to, size_t newCaret) {
  const std::string before = text;
  const size_t oldCaret = caret;
  allSelected = false;  // also when the same text is typed over it
  SetText(to);
  if (text == to) {
    caret = newCaret;
  } else if (text == before) {  // whoever listens has taken it back
    caret = oldCaret;
  }
}

void InputField::Enter(const std::string& typed) {
  // Letter by letter, so that those which do not fit in are left out, and those that nobody could read.
  const Font* const font = label && kind != EntryKind::Password ? label->UsedFont() : nullptr;
  for (size_t at = 0; at < typed.size();) {
    const size_t start = at;
    const char32_t letter = NextLetter(typed, at);
    // Control characters, such as line breaks in a pasted text, are dropped. A password is not
    // checked against the font, since its letters are not drawn.
    if (letter < ' ' || (font && !font->CanShow(letter))) continue;
    // Asked again for each letter, because Change moves the caret and ends the selection. With
    // "12" selected in an Integer field, "7a8" gives "7", then "7a" is refused, then "78".
    const size_t place = allSelected ? 0 : caret;
    std::string changed = allSelected ? "" : text;
    changed.insert(place, typed, start, at - start);
    if (Accepts(changed)) Change(std::move(changed), place + at - start);
  }
}

// --- editing

bool InputField::IsFocused() const { return GetWorld().Use<Ui>().Focused() == this; }

void InputField::BeginEdit() {
  GetWorld().Use<Ui>().Focus(this);
  GetWorld().Use<Input>().wantsText = true;
  editing = true;
  SelectAll();
}

void InputField::SelectAll() {
  // An empty text does not count as selected, as ShowText would then hide the caret mark.
  allSelected = !text.empty();
  caret = text.size();
}

void InputField::EndEdit() {
  // Makes further calls harmless: onEndEdit fires once for each edit, even if the field is
  // disabled later.
  if (!std::exchange(editing, false)) return;
  allSelected = false;
  if (IsFocused()) GetWorld().Use<Ui>().Focus(nullptr);
  // When another field has taken the focus, it still needs text input.
  if (!GetWorld().Use<Ui>().Focused()) GetWorld().Use<Input>().wantsText = false;
  ShowText();
  // Comes last, so that a listener may start a new edit without having it undone here.
  onEndEdit.Fire(text);
}

void InputField::Update() {
  if (!editing) return;
  if (!IsFocused() || !CanInteract()) return EndEdit();
  const Input& input = GetWorld().Use<Input>();
  // Letters go before keys, so those typed in the same frame as Enter still get into the text.
  if (!input.Typed().empty()) Enter(std::string(input.Typed()));
  HandleKeys();
  if (editing) ShowText();
}

void InputField::HandleKeys() {
  const Input& input = GetWorld().Use<Input>();
  const auto move = [this](size_t to) {
    caret = to;
    allSelected = false;
  };
  // A selection is erased whole, whichever key it was. At either end of the text nothing is cut,
  // and SetText then fires no event.
  const auto erase = [this](size_t from, size_t to) {
    if (allSelected) {
      from = 0;
      to = text.size();
    }
    std::string changed = text;
    Change(changed.erase(from, to - from), from);
  };
  if (input.WentDown(Key::Backspace)) erase(Before(text, caret), caret);
  if (input.WentDown(Key::Delete)) erase(caret, After(text, caret));
  if (input.WentDown(Key::Left)) move(allSelected ? 0 : Before(text, caret));
  if (input.WentDown(Key::Right)) move(After(text, caret));
  if (input.WentDown(Key::Home)) move(0);
  if (input.WentDown(Key::End)) move(text.size());
  if (input.WentDown(Key::SelectAll)) SelectAll();
  if (input.WentDown(Key::Copy) && allSelected && kind != EntryKind::Password) Device::Current().writeClipboard(text);
  if (input.WentDown(Key::Paste)) Enter(Device::Current().readClipboard());
  if (input.WentDown(Key::Enter) || input.WentDown(Key::Back)) EndEdit();
}

// --- looks

void InputField::ShowText() {
  if (placeholder) placeholder->SetEnabled(text.empty());
  if (selection) selection->SetEnabled(allSelected);
  if (caretMark) caretMark->SetActive(editing && !allSelected);
  if (!label) return;
  label->rich = false;
  label->text = text;
  if (kind == EntryKind::Password) {
    label->text.clear();
    // One dot for each letter, not byte, so that the caret's place among the label's letters stays
    // right.
    for (int i = CountLetters(text); i > 0; --i) label->text += "•";
  }
  if (!caretMark || !caretMark->IsActive()) return;
  const std::vector<Text::Letter>& letters = label->Letters();
  // From bytes to letters: in "a•b" a caret at byte 4 has two letters before it and stands at
  // letters[2], the b.
  const auto before = static_cast<size_t>(CountLetters(std::string_view(text).substr(0, caret)));
  Vec3 place = caretMark->LocalPosition();
  if (letters.empty()) {
    // Without letters the caret stands where the alignment would put them: in the middle of the
    // rectangle when centered.
    place.x = label->Owner().GetRect().x + label->Owner().GetRect().width * AlignX(label->alignment);
  } else if (before < letters.size()) {
    place.x = letters[before].base.x;
  } else {
    place.x = letters.back().base.x + letters.back().advance;
  }
  // Text that does not wrap leaves the mark at the height it already has.
  if (label->wraps && !letters.empty()) {
    const Text::Letter& nearest = letters[std::min(before, letters.size() - 1)];
    place.y = nearest.base.y + nearest.size * MiddleOfLetters;
  }
  caretMark->SetLocalPosition(place);
}

void InputField::Enabled() {
  Control::Enabled();
  // Describe hands over the text without moving the caret.
  caret = text.size();
  ShowText();
}
void InputField::Disabled() {
  Control::Disabled();
  EndEdit();
}

void InputField::PointerClick(const Pointer&) {
  if (!CanInteract()) return;
  if (editing) {
    allSelected = false;
  } else {
    BeginEdit();
  }
}

void InputField::Describe(Fields& fields) {
  Control::Describe(fields);
  fields("text", text);
  fields("label", label);
  fields("placeholder", placeholder);
  fields("caretMark", caretMark);
  fields("selection", selection);
  fields("kind", kind);
  fields("maxLetters", maxLetters);
  fields("onChanged", onChanged);
  fields("onEndEdit", onEndEdit);
}

}  // namespace lumora
