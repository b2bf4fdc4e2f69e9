#pragma once
#include <deque>
#include <filesystem>
#include <vector>

#include "tools/art/thing.h"

namespace lumora::art {

// All things, read but not painted. Throws ArtError.
struct Catalogue {
  explicit Catalogue(const std::filesystem::path& content);
  Catalogue(const Catalogue&) = delete;

  Library library;
  std::deque<Source> sources;
  std::vector<Thing> things;
};

// Makes asset bundles in `out`/bundles of what is written in `content`/art:
//
//   parts/             shapes, faces and clothes by name, for all the others (shapes.h)
//   things/SET/        what stands on a map (thing.h), as sprites in `out`/resources/things/SET
//   people/NAME.json   a bundle for each, with template, meshes and portraits (people/person.h)
//   wardrobe.json      what the player's own figure can wear (people/wardrobe.h)
//   cast.json          their moods and moves, for the bundle "figures" (people/cast.h)
//
// With them comes the bundle "samples", sheets to look at (samples.h).
//
// Answers how many pictures had to be painted anew. Throws ArtError.
int MakeArt(const std::filesystem::path& content, const std::filesystem::path& out);

}  // namespace lumora::art
