#pragma once
#include <filesystem>
#include <functional>

#include "tools/story/made_files.h"
#include "tools/story/missions/stage.h"

// The story as people write it (content/story/README.md): a folder for each chapter, with "chapter.json", "map.json"
// and a file for each mission.
namespace lumora::tale {

// Adds a map's scene to what is made, and tells what it holds.
using MapExpander = std::function<MapFacts(const std::filesystem::path& file, MadeFiles& made)>;

// Makes the graph "MainStory", and a macro of each chapter and mission. Throws std::runtime_error with the file and
// the line of the first mistake.
MadeFiles ExpandStory(const std::filesystem::path& folder, Stage stage, const MapExpander& expandMap);

}  // namespace lumora::tale
