#pragma once

namespace lumora {

struct ModuleLibrary;

// What a map's scene is made of, the saved locks of its rooms, and the story's actions with the camera.
void AddWorldClasses(ModuleLibrary& library);

}  // namespace lumora
