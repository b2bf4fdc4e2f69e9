#pragma once

namespace lumora {

struct ModuleLibrary;

// The nodes that graphs may name, and what the story saves and is configured with.
void AddStoryEngineClasses(ModuleLibrary& library);

}  // namespace lumora
