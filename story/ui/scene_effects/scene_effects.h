#pragma once

namespace lumora {

struct ModuleLibrary;

void AddSceneEffectClasses(ModuleLibrary& library);  // of this folder

}  // namespace lumora
