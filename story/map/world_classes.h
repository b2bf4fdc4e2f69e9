#pragma once

namespace lumora {

struct ModuleLibrary;

// What a map's scene is made of but for its objects: floors, rooms with their saved locks, camera and people.
void AddWorldClasses(ModuleLibrary& library);

}  // namespace lumora
