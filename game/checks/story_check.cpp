/*
 * Asks the HUD whether it shows in the scene of a map, and a list whether it has an entry for each
 * person.
 */
#include "game/checks/story_check.h"

#include <algorithm>

#include "base/json_source.h"
#include "ui/hud/hud_state_machine.h"

namespace lumora {

void CheckMapScene(const Json& map) {
  const Json& scene = map.At("scene");
  if (!HudStateMachine::ShowsIn(scene.Text()))
    scene.Fail("the HUD does not show in " + Quoted(scene.Text()) + ": ui/hud/hud_state_machine.cpp must name it");
}

void CheckListOfPeople(const Json& list, std::string_view key, const std::string& folder,
                       const std::vector<std::string>& people) {
  for (const std::string& person : people) {
    // An entry without the key reads as an empty text and so matches nobody, instead of ending the
    // search with an error.
    const auto names = [&](const Json& entry) { return TextAt(entry, key, "") == folder + person; };
    if (std::ranges::none_of(list.Items(), names)) list.Fail(Quoted(folder + person) + " is missing");
  }
}

}  // namespace lumora
