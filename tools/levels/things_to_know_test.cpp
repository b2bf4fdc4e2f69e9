#include "tools/levels/things_to_know.h"

#include <gtest/gtest.h>

#include "base/json_file.h"
#include "base/json_source.h"
#include "tools/levels/level_source.h"

namespace lumora::puzzle {
namespace {

// The game shows a demonstration by the number of its level.
TEST(Levels, BringNothingNewWithoutADemonstration) {
  std::set<int> explained;
  for (const auto& file : EntriesOf("content/tutorials"))
    explained.insert(ReadJsonFile(file, [](const Json& tutorial) { return tutorial.At("level").Int(); }));
  std::set<std::string> known;
  int number = 0;
  for (const auto& file : LevelsOfGame()) {
    ++number;
    const auto level = ReadJsonFile(file, [](const Json& source) { return ReadLevelOfGame(source); });
    for (const std::string& thing : ThingsToKnow(*level))
      EXPECT_TRUE(!known.insert(thing).second || explained.contains(number))
          << thing << " is new in " << file << ", which needs a tutorial";
  }
  EXPECT_TRUE(known.contains("BarrelComponent"));
}

}  // namespace
}  // namespace lumora::puzzle
