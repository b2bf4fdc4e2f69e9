#pragma once

namespace lumora {

struct ModuleLibrary;

void AddMapObjectClasses(ModuleLibrary& library);

}  // namespace lumora
