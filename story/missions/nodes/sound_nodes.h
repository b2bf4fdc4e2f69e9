#pragma once

namespace lumora {

struct ModuleLibrary;

// The nodes that play and stop music, the ambient sound and effects, each after its "Delay". They are no actions:
// nothing undoes them, and one that is called again while it waits sounds twice.
void AddSoundNodes(ModuleLibrary& library);

}  // namespace lumora
