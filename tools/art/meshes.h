#pragma once
#include "base/json.h"
#include "tools/art/painting/solid.h"

// Solids as documents of engine/draw/mesh.h. Patterns and marks are lost.
namespace lumora::art {

// With `uvs`, two for each corner, it wears its renderer's sprite; without, it takes light and gets a line.
Json MeshPart(Solid solid, const Json& uvs = {});
Json MeshDocument(Json parts);
void AddNumbers(Json& list, std::initializer_list<float> numbers);

}  // namespace lumora::art
