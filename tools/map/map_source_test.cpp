/*
 * Tests which mistakes in a map's source are refused, and with what line and words. Each case
 * takes one small valid map, replaces a piece of its text and compares the error that
 * MapDocuments() raises; an empty answer means that the map was accepted.
 */
#include "tools/map/map_source.h"

#include <gtest/gtest.h>

namespace lumora {
namespace {

// A map of five levels, with something changed.
std::string MistakeOf(const std::string& was, const std::string& now) {
  std::string source = R"({"ground": "G", "region": "R", "reward": "level", "sea": "S", "distance": 9,
    "looks": {"Active": "A", "Passed": "P", "JustUnlocked": "J", "Locked": "L"},
    "regions": [{"name": "One", "island": "I", "levels": [1, 2], "places": [[0, 0], [0, 1]]},
                {"name": "Two", "island": "I", "levels": [3, 5], "places": [[0, 0], [0, 1], [0, 2]]}]})";
  // Only the first occurrence is replaced, and a piece that does not occur makes replace() throw
  // std::out_of_range.
  if (!was.empty()) source.replace(source.find(was), was.size(), now);
  try {
    MapDocuments(Json::Parse(source), {1, 2, 3, 4, 5});
    return "";
  } catch (const JsonError& error) {
    return std::to_string(error.line) + ": " + error.reason;
  }
}

TEST(MapSource, RefusesWhatPlayersWouldMiss) {
  EXPECT_EQ(MistakeOf("", ""), "");
  EXPECT_EQ(MistakeOf("[3, 5]", "[4, 5]"), "4: level 3 stands in no region");
  // One place goes together with level 5, or the count of places would fail first.
  EXPECT_EQ(MistakeOf("5], \"places\": [[0, 0], ", "4], \"places\": ["), "3: level 5 stands in no region");
  EXPECT_EQ(MistakeOf("[3, 5]", "[2, 5]"), "4: level 2 stands in an earlier region, or these are out of order");
  // Level 6 has no place either, but its existence is checked first.
  EXPECT_EQ(MistakeOf("[3, 5]", "[3, 6]"), "4: there is no level 6");
  EXPECT_EQ(MistakeOf(", [0, 2]", ""), "4: level 5 has no place");
  EXPECT_EQ(MistakeOf("[0, 2]", "[0, 2], [0, 3]"), "4: there are more places than levels");
  EXPECT_EQ(MistakeOf("[0, 2]", "[0]"), "4: expected two numbers");
  EXPECT_EQ(MistakeOf("[1, 2]", "[2, 1]"), "3: the last level comes before the first one");
  EXPECT_EQ(MistakeOf("\"Passed\": \"P\", ", ""), "2: there is no look for levels that are Passed");
}

}  // namespace
}  // namespace lumora
