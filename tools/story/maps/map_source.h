#pragma once
#include <filesystem>
#include <span>

#include "tools/art/thing.h"
#include "tools/story/made_files.h"
#include "tools/story/map_facts.h"

namespace lumora::tale {

// Makes a map's scene, the looks of its locked rooms and its objects' rigs. Throws std::runtime_error with file and
// line.
MapFacts ExpandMap(const std::filesystem::path& file, std::span<const art::Thing> things, MadeFiles& made);

}  // namespace lumora::tale
