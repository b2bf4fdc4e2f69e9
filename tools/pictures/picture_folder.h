#pragma once
#include <filesystem>

#include "base/json.h"

namespace lumora {

// Turns the SVG files below a folder into what the game loads: the small ones into pages that they share with others of
// their own folder, with a document for each sprite; large ones into a PNG of their own. Everything keeps its path and
// name. `pages` has lists of folders that share their pages, by any name (content/pages.json). Only changed files are
// drawn again; the drawings are kept in the cache. An SVG file may say on its first element:
//
//   data-border="20 20 20 20"    left, bottom, right, top: what keeps its size when the sprite is stretched
//   data-pivot="0.5 0"           the point that lies on the object's position, as shares of the size
//   data-scale="2"               pixels for each unit of the drawing, for what is shown enlarged
//   data-alone="1"               its own texture, NAME_picture, for shaders that read it
//   data-repeats="1"             the same, and beyond its edges it starts anew
//
// What several pictures of a folder show may be defined once, in its shapes.svg, for all of them to <use>.
void MakePictures(const std::filesystem::path& from, const std::filesystem::path& to, const Json& palette,
                  const std::filesystem::path& cache, const Json& pages = Json::Object());

}  // namespace lumora
