#pragma once

namespace lumora {

class Assets;

// Makes known what the engine brings for documents: its classes, and the readers of its kinds of files. Call it before
// any content is loaded; the classes of features come after it.
void AddEngineContent(Assets& assets);

}  // namespace lumora
