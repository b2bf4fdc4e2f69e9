/*
 * Keeps one list of options, sorted by order within each category, and lets callers run, read and
 * write them by category and name. The Add overloads for fields wrap a reference in two functions
 * that turn the value into text and back, then pass the whole to the first Add. Run, Write and
 * Read look the option up anew at each call and start its function through log::Guarded. So true
 * from Run or Write means that the option was found and the value fitted, even if the function
 * then threw.
 */
#include "engine/services/options.h"

#include <algorithm>

#include "base/log.h"
#include "base/read_number.h"

namespace lumora {
namespace {

// A choice without a list of choices takes no value at all. Texts take anything.
bool Accepts(const DebugOption& option, const std::string& value) {
  switch (option.kind) {
    case DebugOption::Kind::Switch:
      return value == "true" || value == "false";
    case DebugOption::Kind::Number:
      return ReadNumber<double>(value, option.least, option.greatest).has_value();
    case DebugOption::Kind::Choice:
      return option.choices && std::ranges::count(option.choices(), value);
    default:
      return true;
  }
}

}  // namespace

void DebugOptions::Add(DebugOption option) {
  Remove(option.category, option.name);
  // The option goes in front of the first one of its category with a higher order, or else to the
  // end of the list. Equal orders keep the sequence of adding: among 2, 7 and 8, another 7 lands
  // just before the 8.
  const auto place = std::ranges::find_if(options, [&](const DebugOption& other) {
    return other.category == option.category && other.order > option.order;
  });
  options.insert(place, std::move(option));
}

void DebugOptions::Add(std::string category, std::string name, int order, std::function<void()> run) {
  Add({.category = std::move(category), .name = std::move(name), .order = order, .run = std::move(run)});
}

void DebugOptions::Add(std::string category, std::string name, int order, bool& field) {
  Add({.category = std::move(category),
       .name = std::move(name),
       .order = order,
       .kind = DebugOption::Kind::Switch,
       .read = [&field] { return field ? "true" : "false"; },
       .write = [&field](const std::string& value) { field = value == "true"; }});
}

void DebugOptions::Add(std::string category, std::string name, int order, int& field) {
  // The default limits of a number are those of a 32-bit int, so what Accepts lets through fits
  // the cast below, which cuts off a fraction: 2.7 is stored as 2.
  Add({.category = std::move(category),
       .name = std::move(name),
       .order = order,
       .kind = DebugOption::Kind::Number,
       .read = [&field] { return std::to_string(field); },
       .write = [&field](const std::string& value) { field = static_cast<int>(std::stod(value)); }});
}

void DebugOptions::Add(std::string category, std::string name, int order, std::string& field) {
  Add({.category = std::move(category),
       .name = std::move(name),
       .order = order,
       .kind = DebugOption::Kind::Text,
       .read = [&field] { return field; },
       .write = [&field](const std::string& value) { field = value; }});
}

void DebugOptions::Remove(std::string_view category, std::string_view name) {
  std::erase_if(options, [&](const DebugOption& option) { return option.category == category && option.name == name; });
}

std::vector<std::string> DebugOptions::Categories() const {
  std::vector<std::string> names;
  for (const DebugOption& option : options)
    if (!std::ranges::count(names, option.category)) names.push_back(option.category);
  return names;
}

// The pointers lead into the vector itself, so they must not be kept across an Add or a Remove.
std::vector<const DebugOption*> DebugOptions::InCategory(std::string_view category) const {
  std::vector<const DebugOption*> found;
  for (const DebugOption& option : options)
    if (option.category == category) found.push_back(&option);
  return found;
}

const DebugOption* DebugOptions::Find(std::string_view category, std::string_view name) const {
  for (const DebugOption& option : options)
    if (option.category == category && option.name == name) return &option;
  return nullptr;
}

bool DebugOptions::Run(std::string_view category, std::string_view name) const {
  const DebugOption* option = Find(category, name);
  if (!option || !option->run) return false;
  const auto run = option->run;  // it may remove itself
  log::Guarded(run);
  return true;
}

bool DebugOptions::Write(std::string_view category, std::string_view name, const std::string& value) const {
  const DebugOption* option = Find(category, name);
  if (!option || !option->write || !Accepts(*option, value)) return false;
  // The function is copied, as in Run, because it may remove its own option while it runs.
  log::Guarded([write = option->write, &value] { write(value); });
  return true;
}

std::string DebugOptions::Read(std::string_view category, std::string_view name) const {
  const DebugOption* option = Find(category, name);
  std::string value;
  if (option && option->read) log::Guarded([&] { value = option->read(); });
  return value;
}

void DebugOptions::SetVisible(bool on) {
  if (visible == on) return;
  // Stored before the event fires, so that handlers that ask IsVisible() get the new state.
  visible = on;
  visibilityChanged.Fire(on);
}

}  // namespace lumora
