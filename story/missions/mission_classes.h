#pragma once

namespace lumora {

struct ModuleLibrary;

// The nodes that graphs may name, and what the story saves and is configured with.
void AddMissionClasses(ModuleLibrary& library);

}  // namespace lumora
