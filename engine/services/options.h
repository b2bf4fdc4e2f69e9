#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"

namespace lumora {

class World;

// One line of the panel for testers: a button, or a value that is shown and perhaps changed. Values travel as texts:
// "true" and "false", numbers, one of the choices.
struct DebugOption {
  enum class Kind { Operation, Switch, Number, Text, Choice };

  std::string category, name;
  int order = 0;  // within the category, lower first
  Kind kind = Kind::Operation;
  std::function<void()> run{};                            // of an operation
  std::function<std::string()> read{};                    // of any other
  std::function<void(const std::string& value)> write{};  // none: only shown
  std::function<std::vector<std::string>()> choices{};
  double least = -2147483648.0, greatest = 2147483647.0;  // of a number
};

// What testers can see and change while the game runs. Features add their options, a panel shows them, and tests use
// them by name:
//
//   DebugOptions& options = GetWorld().Use<DebugOptions>();
//   options.Add("Items", "+1", 7, [=] { Grant(1); });
//   options.Add("Chests", "Is Free", 3, isFree);
class DebugOptions {
 public:
  explicit DebugOptions(World&) {}

  void Add(DebugOption option);  // in place of an older one of this category and name
  void Add(std::string category, std::string name, int order, std::function<void()> run);
  // Fields that live as long as the options.
  void Add(std::string category, std::string name, int order, bool& field);
  void Add(std::string category, std::string name, int order, int& field);
  void Add(std::string category, std::string name, int order, std::string& field);
  void Remove(std::string_view category, std::string_view name);

  std::vector<std::string> Categories() const;                                  // in the order of their first options
  std::vector<const DebugOption*> InCategory(std::string_view category) const;  // in their order
  const DebugOption* Find(std::string_view category, std::string_view name) const;

  // By name, as the panel does it. False when there is no such option, or when it refuses the value.
  bool Run(std::string_view category, std::string_view name) const;
  bool Write(std::string_view category, std::string_view name, const std::string& value) const;
  std::string Read(std::string_view category, std::string_view name) const;

  // Tells the panel that a value has changed by other means.
  void Refresh(std::string_view name) const { refreshed.Fire(std::string(name)); }
  Event<const std::string& /*name*/> refreshed;

  bool IsVisible() const { return visible; }
  void SetVisible(bool on);
  Event<bool> visibilityChanged;

 private:
  std::vector<DebugOption> options;  // ordered within each category
  bool visible = false;
};

}  // namespace lumora
