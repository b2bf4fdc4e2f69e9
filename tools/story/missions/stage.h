#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>

#include "base/json.h"
#include "tools/story/map_facts.h"

namespace lumora::tale {

// What the missions of a chapter can name. Each of its questions refuses, at the place of the name, what is not there.
struct Stage {
  MapFacts map;
  std::set<std::string> people, moods, sounds, items;
  std::map<std::string, int> gestures;                        // with their numbers
  std::map<std::string, std::map<std::string, int>> rewards;  // how many each region has, by their groups
  std::string region;                                         // of the chapter

  static Stage Of(const std::filesystem::path& content);  // without a map

  const MapFacts::Object& Object(const Json& id) const;
  Cell CellOf(const Json& place) const;  // [3, 4], or an object's middle
  std::string FloorOf(const Json& place) const;
  int Gesture(const Json& name) const;
};

void RequireIn(const std::set<std::string>& known, const Json& name, const std::string& what);

}  // namespace lumora::tale
