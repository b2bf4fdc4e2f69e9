#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace lumora {

// What the story needs elsewhere. Both throw a JsonError for the first thing that is missing, at the place of its
// cause.
void CheckMapScene(const Json& map);  // a chapter's: the HUD must know its scene
// Each person needs an entry in this list, such as {"Behavior": "idle/Wren"}.
void CheckListOfPeople(const Json& list, std::string_view key, const std::string& folder,
                       const std::vector<std::string>& people);

}  // namespace lumora
