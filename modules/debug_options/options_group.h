#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/options.h"
#include "engine/services/signals.h"

namespace lumora {

// Adds options to the panel, and is what they act on. A group looks for the game's services when an option needs them:
// no profile has them all, and an option without its service does nothing.
class OptionsGroup : public IInitializable {
 public:
  void Inject(Injector& needs) {
    needs(world);
    needs(project, "ProjectContainer");
  }

 protected:
  DebugOptions& Panel() const { return world->Use<DebugOptions>(); }
  template <class T>
  std::shared_ptr<T> Find(std::string_view id = "") const {
    return project->Find<T>(id);
  }
  template <class Signal>
  void Fire(const Signal& signal) const {
    project->Get<SignalBus>()->Fire(signal);
  }

  std::shared_ptr<World> world;
  std::shared_ptr<Container> project;
};

// A list of texts, one of which is chosen.
struct CategorySelection {
  int Index = 0;
  std::vector<std::string> Options;

  // Null when there are no options, or when the index lies outside them.
  const std::string* GetSelection() const {
    return Index >= 0 && Index < std::ssize(Options) ? &Options[static_cast<size_t>(Index)] : nullptr;
  }
  void Choose(const std::string& option) {
    Index = static_cast<int>(std::ranges::find(Options, option) - Options.begin());
  }

  // As a line of the panel, which steps through the options. `update` runs before each reading, `chosen` after a
  // choice.
  DebugOption AsOption(std::string category, std::string name, int order, std::function<void()> update,
                       std::function<void()> chosen = {}) {
    return {.category = std::move(category),
            .name = std::move(name),
            .order = order,
            .kind = DebugOption::Kind::Choice,
            .read =
                [this, update] {
                  update();
                  const std::string* selection = GetSelection();
                  return selection ? *selection : "";
                },
            .write =
                [this, chosen](const std::string& option) {
                  Choose(option);
                  if (chosen) chosen();
                },
            .choices = [this] { return Options; }};
  }
};

}  // namespace lumora
