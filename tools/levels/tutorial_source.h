#pragma once
#include <functional>
#include <string>

#include "base/json.h"

// A tutorial as people write it:
//
//   {
//     "level": 9,
//     "title": "Crates",
//     "description": "Tap a group beside a crate,\nand it breaks!",
//     "clip": "crates",                                            // content/clips/crates.clip
//     "demo": {"seed": 1, "board": [...], ...},                    // a level, as level_source.h shows
//     "actions": [{"$type": "ChipClickAction", "Coord": {"X": 2, "Y": 0}}]   // as `./play --level` prints them
//   }
namespace lumora::puzzle {

struct TutorialSource {
  // Plays the demonstration. Throws JsonError at the place of what is missing or broken, of an action that does
  // nothing, and of one that ends the level.
  TutorialSource(const Json& source, const std::function<bool(const std::string& clip)>& hasClip);

  int level;
  std::string title, description, clip;
  Json levelDocument, actions;
};

}  // namespace lumora::puzzle
