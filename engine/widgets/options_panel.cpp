/*
 * Shows the debug options as rows cloned from samples and writes changes back to them.
 * DebugOptions holds the state: opening and closing only change its visibility, and its event then
 * leads to Show, which builds the rows. Every row that shows a value leaves a reader behind, and
 * ReadValues runs all of them after a change, since one option may affect others. Handlers and
 * readers remember options by category and name and look them up again when they run.
 */
#include "engine/widgets/options_panel.h"

#include <algorithm>

#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/input_field.h"

namespace lumora {
namespace {

constexpr float CornerSize = 0.15f;  // as a share of the screen's width
constexpr double HoldSeconds = 1;

}  // namespace

void OptionsPanel::Describe(Fields& fields) {
  fields("window", window);
  fields("content", content);
  fields("samples", samples);
  fields.Operation("Close", &OptionsPanel::Close);
}

void OptionsPanel::Close() { options->SetVisible(false); }

void OptionsPanel::Created() {
  options = &GetWorld().Use<DebugOptions>();
  Keep(options->visibilityChanged.On([this](bool visible) { Show(visible); }));
  Keep(options->refreshed.On([this](const std::string&) { ReadValues(); }));
  // The options may already have been visible before this component began to listen.
  Show(options->IsVisible());
}

void OptionsPanel::Update() {
  const Vec2 screen = GetWorld().Use<Drawing>().ScreenSize();
  const float corner = CornerSize * screen.x;
  const bool isHeld = std::ranges::any_of(GetWorld().Use<Input>().Touches(), [&](const Touch& touch) {
    // y grows upward, so this is a square in the upper left: on a screen 1000 wide its sides are
    // 150.
    return touch.position.x < corner && touch.position.y > screen.y - corner;
  });
  const double now = GetWorld().clock.real;
  // Follows the clock until a touch is in the corner, and from then on stands still as the start
  // of the hold.
  if (!isHeld) heldSince = now;
  if (now - heldSince > HoldSeconds) options->SetVisible(true);
}

void OptionsPanel::Show(bool visible) {
  window->SetActive(visible);
  if (visible) Build();
}

void OptionsPanel::Build() {
  // The readers point into the rows, so they must go before the rows are destroyed.
  readers.clear();
  content->DestroyChildren();
  for (const std::string& category : options->Categories()) AddCategory(category);
  ReadValues();
}

Object& OptionsPanel::Copy(const char* sample, Object& parent, const std::string& label) {
  // The template must have a child of this name, as the result of the search is used unchecked.
  Object& row = GetWorld().Clone(*samples->FindChild(sample), &parent);
  row.name = label;
  if (Text* text = row.InChildren<Text>(Include::Inactive)) text->text = label;
  return row;
}

// The handlers on rows end with them.
void OptionsPanel::AddCategory(const std::string& category) {
  Object& header = Copy("Category", *content, category);
  header.Get<Button>()
      ->onClick
      .On([this, category] {
        // erase returns 0 when the category was not unfolded, and then it is added: each press
        // turns it over.
        if (!unfolded.erase(category)) unfolded.insert(category);
        // Must stay last, because it destroys the header to which this handler belongs.
        Build();
      })
      .Forever();
  if (!unfolded.contains(category)) return;
  Object* buttons = nullptr;  // operations that follow each other share their rows
  for (const DebugOption* option : options->InCategory(category)) {
    if (option->kind != DebugOption::Kind::Operation) {
      // A value ends the shared row, so operations after it start a new one and the order of the
      // options is kept.
      buttons = nullptr;
      AddValue(*option);
      continue;
    }
    if (!buttons) buttons = &Copy("Buttons", *content, "");
    Copy("Operation", *buttons, option->name)
        .Get<Button>()
        ->onClick
        .On([this, category, name = option->name] {
          options->Run(category, name);
          // An operation may have changed any of the values on show.
          ReadValues();
        })
        .Forever();
  }
}

// The parts of a row that its kind has: a toggle, a field to write into, arrows to step with, or a text that only
// shows.
void OptionsPanel::AddValue(const DebugOption& option) {
  const bool canWrite = option.write != nullptr;
  const char* sample = !canWrite                                  ? "Shown"
                       : option.kind == DebugOption::Kind::Switch ? "Switch"
                       : option.kind == DebugOption::Kind::Choice ? "Choice"
                                                                  : "Entry";
  Object& row = Copy(sample, *content, option.name);
  const auto read = [this, category = option.category, name = option.name] { return options->Read(category, name); };
  const auto write = [this, category = option.category, name = option.name](const std::string& value) {
    options->Write(category, name, value);
    ReadValues();
  };
  // From here on the parts found in the copied row decide, not the option's kind, so a sample in
  // the template must contain the control meant for it.
  if (Toggle* toggle = row.InChildren<Toggle>()) {
    toggle->onChanged.On([write](bool on) { write(on ? "true" : "false"); }).Forever();
    // Set silently, since onChanged would write the value just read straight back.
    readers.push_back([toggle, read] { toggle->SetOnSilently(read() == "true"); });
  } else if (InputField* field = row.InChildren<InputField>()) {
    if (option.kind == DebugOption::Kind::Number) field->kind = EntryKind::Decimal;
    // Written when editing ends, not at each letter, so half a number does not reach the option.
    field->onEndEdit.On(write).Forever();
    readers.push_back([field, read] { field->SetTextSilently(read()); });
  } else if (Object* value = row.FindChild("Value")) {
    // A row that only shows has the same text part; arrows are connected where the sample has
    // them.
    readers.push_back([text = value->Get<Text>(), read] { text->text = read(); });
    for (const auto& [arrow, steps] : {std::pair("Previous", -1), std::pair("Next", 1)})
      if (Object* button = row.FindChild(arrow))
        button->Get<Button>()
            ->onClick
            .On([this, category = option.category, name = option.name, steps] {
              // The option is looked up at the press, and nothing happens if it no longer exists.
              if (const DebugOption* now = options->Find(category, name)) Step(*now, steps);
            })
            .Forever();
  }
}

// From the last choice to the first, and back.
void OptionsPanel::Step(const DebugOption& option, int steps) {
  const std::vector<std::string> choices = option.choices ? option.choices() : std::vector<std::string>();
  if (choices.empty()) return;
  const auto count = static_cast<int>(choices.size());
  const auto now = static_cast<int>(std::ranges::find(choices, option.read()) - choices.begin());
  // Adding count keeps the remainder from being negative: of 3 choices, one step back from 0 gives
  // 2, and one step on from 2 gives 0. A value that is not among the choices is found at count and
  // treated as the first.
  options->Write(option.category, option.name, choices[static_cast<size_t>((now % count + steps + count) % count)]);
  ReadValues();
}

void OptionsPanel::ReadValues() {
  for (const auto& reader : readers) reader();
}

}  // namespace lumora
