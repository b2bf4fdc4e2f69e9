/*
 * Works the panel of debug options by touch and drag, and reads back what its rows show. Each
 * operation on an option goes through BringIntoSight, which finds the row by name and drags the
 * list until a touch can hit it. Only rows of an unfolded category are found, so OpenOptions comes
 * before the others. What does not turn out as expected is thrown as a Disappointment.
 */
#include "tests/players/tester.h"

#include "engine/draw/drawing.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/input_field.h"
#include "engine/widgets/options_panel.h"
#include "game/game.h"

namespace lumora {
namespace {

const std::string ViewPath = "Sheet/View";

std::string ShownIn(const Object& row) {
  if (const auto* toggle = row.InChildren<Toggle>()) return toggle->IsOn() ? "on" : "off";
  if (const auto* field = row.InChildren<InputField>()) return field->GetText();
  const Object* const value = row.FindChild("Value");
  return value ? value->Get<Text>()->text : "";
}

}  // namespace

Tester::Tester(GameRun& run) : player(run.GetPlayer()), map(run.OnMap()), world(run.GetGame().world) {}

// Where the map has a button.
void Tester::HoldCorner() {
  // Both offsets come from the width, so the spot is equally far from both edges: on a screen of
  // 1000 by 2000 it is (100, 1900).
  const Vec2 screen = world.Use<Drawing>().ScreenSize();
  player.Touch({screen.x * 0.1f, screen.y - screen.x * 0.1f}, 1.2);
}

const Object* Tester::Window() const {
  const auto* panel = world.First<OptionsPanel>();
  return panel && panel->window->IsActive() ? panel->window.Get() : nullptr;
}

// Null when the panel is closed as well as when no object below the content has this name.
const Object* Tester::Find(const std::string& option) const {
  const Object* found = nullptr;
  const std::function<void(Object&)> search = [&](Object& object) {
    if (object.name == option) found = &object;
    if (!found) object.ForEachChild(search);
  };
  if (Window()) Window()->FindChild(ViewPath + "/Content")->ForEachChild(search);
  return found;
}

void Tester::OpenOptions(const std::string& category) {
  if (!Window()) HoldCorner();
  if (!Window()) throw Disappointment("no options open");
  const std::vector<std::string> categories = world.Use<DebugOptions>().Categories();
  for (const std::string& other : categories) {
    const Object& header = BringIntoSight(other);
    const size_t next = header.SiblingIndex() + 1;
    // The rows of a category follow its header as siblings, so it is folded when the header is the
    // last child or another header comes next. With A, a1, a2, B, the child after A is a1, so A is
    // open; B has index 3 and next is 4, the count, so B is folded.
    const bool isFolded =
        next == header.Parent()->ChildCount() || std::ranges::count(categories, header.Parent()->Child(next).name);
    // A press only toggles, so it is made in just two cases: the wanted category is folded, or
    // another one is open.
    if (isFolded == (other == category)) Press(other);
  }
}

void Tester::CloseOptions() {
  player.Tap("Close");
  if (Window()) throw Disappointment("the options stay open");
}

const Object& Tester::BringIntoSight(const std::string& option) {
  for (int drags = 0; drags < 20; ++drags) {
    const Object* const row = Find(option);
    if (!row) throw Disappointment("there is no option \"" + option + '"');
    // The corners are measured anew after each drag, and the row must lie in the view with both
    // edges. Here y grows upwards: a row below the view calls for a drag up, by 0.3 of the screen.
    const Object::Corners line = row->WorldCorners(), view = Window()->FindChild(ViewPath)->WorldCorners();
    if (line.bottomLeft.y >= view.bottomLeft.y && line.topLeft.y <= view.topLeft.y) return *row;
    map.Drag({0, line.bottomLeft.y < view.bottomLeft.y ? 0.3f : -0.3f});
  }
  throw Disappointment("the option cannot be dragged into sight");
}

void Tester::Press(const std::string& option) {
  const Object& row = BringIntoSight(option);
  const auto* const toggle = row.InChildren<Toggle>();
  player.Touch(Player::MiddleOf(toggle ? toggle->Owner() : row));
}

void Tester::Enter(const std::string& option, const std::string& value) {
  player.Touch(Player::MiddleOf(BringIntoSight(option).InChildren<InputField>()->Owner()));
  player.Type(value);
}

void Tester::Choose(const std::string& option, const std::string& value) {
  const Object& row = BringIntoSight(option);
  const std::string first = ShownIn(row);
  // Nothing is touched if the value shows already. Seeing the first value again means that the
  // choices have gone round: from b over c and a back to b, a wanted d was not among them.
  while (ShownIn(row) != value) {
    player.Touch(Player::MiddleOf(*row.FindChild("Next")));
    if (ShownIn(row) == first) throw Disappointment("it does not offer this");
  }
}

void Tester::See(const std::string& option, const std::string& value) {
  const std::string shown = ShownIn(BringIntoSight(option));
  if (shown != value) throw Disappointment("it shows \"" + shown + '"');
}

void Tester::FindNoOptions() {
  HoldCorner();
  // Inactive panels count too, so one that exists but stays hidden also fails.
  if (world.First<OptionsPanel>(Include::Inactive)) throw Disappointment("there is a panel of options");
}

}  // namespace lumora
