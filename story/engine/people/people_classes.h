#pragma once

namespace lumora {

struct ModuleLibrary;

// People, the actions that direct them, and their behaviours.
void AddPeopleClasses(ModuleLibrary& library);

}  // namespace lumora
