#pragma once

namespace lumora {

struct ModuleLibrary;

// The nodes of these actions (ui_executors.h), for graphs to name.
void AddScreenNodes(ModuleLibrary& library);  // fade, letter box, vignette, text and notification
void AddSpeechNodes(ModuleLibrary& library);  // dialog and speech bubble

}  // namespace lumora
