#pragma once

#include <filesystem>

namespace lumora {

class Assets;
class World;

// Makes known what the engine brings for documents: its classes, and the readers of its kinds of files. Call it before
// any content is loaded; the classes of features come after it.
void AddEngineContent(Assets& assets);

// Opens the built-in resources in the folder of the built content, and takes from them what the engine itself needs:
// the typeface, the sorting layers and the texts of the system's language. False, and a line in the log, when they are
// missing or broken.
bool OpenContent(World& world, const std::filesystem::path& folder);

}  // namespace lumora
