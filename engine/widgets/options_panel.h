#pragma once
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "engine/services/options.h"
#include "engine/widgets/controls.h"

namespace lumora {

// Shows the debug options of its world, category by category, while they are visible. Testers open it by holding the
// upper left corner: then it lies under the finger that is lifted, and the button there is not pressed. Its template is
// the built-in resource "debug/OptionsPanel".
class OptionsPanel final : public Component {
 public:
  Ref<Object> window;   // active while the options are visible
  Ref<Object> content;  // takes the rows
  Ref<Object> samples;  // one row for each kind, copied from here: see the template

  void Close();

  void Describe(Fields& fields) override;
  void Created() override;
  void Update() override;

 private:
  void Show(bool visible);
  void Build();
  void AddCategory(const std::string& category);
  void AddValue(const DebugOption& option);
  Object& Copy(const char* sample, Object& parent, const std::string& label);
  void Step(const DebugOption& option, int steps);
  void ReadValues();

  DebugOptions* options = nullptr;
  std::set<std::string> unfolded;
  std::vector<std::function<void()>> readers;  // bring what a row shows up to date
  double heldSince = 0;                        // the corner, by real time
};

}  // namespace lumora
