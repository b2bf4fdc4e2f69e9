#pragma once

namespace lumora {

struct ModuleLibrary;

// What a map's scene is made of, and what is saved of it.
void AddMapClasses(ModuleLibrary& library);

}  // namespace lumora
