#pragma once
#include <filesystem>

namespace lumora::art {

// Makes asset bundles in `out`/bundles of what is written in `content`/art:
//
//   parts/             shapes, faces and clothes by name, for all the others (shapes.h)
//   things/BUNDLE/     what stands on a map, as sprites (thing.h)
//   people/NAME.json   a bundle for each, with template, meshes and portraits (people/person.h)
//   cast.json          their moods and moves, for the bundle "figures" (people/cast.h)
//   samples/           places to look at; with the sheets they are the bundle "samples" (samples.h)
//
// Answers how many pictures had to be painted anew. Throws ArtError.
int MakeArt(const std::filesystem::path& content, const std::filesystem::path& out);

}  // namespace lumora::art
