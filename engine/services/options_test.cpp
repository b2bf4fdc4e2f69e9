/*
 * Drives the options of a world by category and name, as a panel would. The first test covers
 * order, replacement and bound fields; the second covers refused values and a function that
 * throws.
 */
#include "engine/services/options.h"

#include <gmock/gmock.h>

#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;

TEST(DebugOptions, AreOrderedWithinTheirCategoryAndUsedByName) {
  World world;
  DebugOptions& options = world.Use<DebugOptions>();
  int coins = 0;
  bool isFree = false;
  options.Add("Items", "+5", 8, [&] { coins += 5; });
  options.Add("Chests", "Is Free", 3, isFree);
  options.Add("Items", "+1", 7, [&] { coins += 1; });
  options.Add("Items", "Coins", 2, coins);
  // Same category and name as the first one, so it takes that one's place, and its function adds
  // 50 instead of 5.
  options.Add("Items", "+5", 9, [&] { coins += 50; });

  EXPECT_THAT(options.Categories(), ElementsAre("Items", "Chests"));
  std::vector<std::string> names;
  for (const DebugOption* option : options.InCategory("Items")) names.push_back(option->name);
  EXPECT_THAT(names, ElementsAre("Coins", "+1", "+5"));

  EXPECT_TRUE(options.Run("Items", "+1"));
  EXPECT_TRUE(options.Run("Items", "+5"));
  // A bound field has no run function.
  EXPECT_FALSE(options.Run("Items", "Coins"));
  // 1 from "+1" and 50 from the second "+5".
  EXPECT_EQ(options.Read("Items", "Coins"), "51");
  EXPECT_TRUE(options.Write("Chests", "Is Free", "true"));
  EXPECT_TRUE(isFree);
}

TEST(DebugOptions, RefuseWhatDoesNotFitAndSurviveWhatThrows) {
  World world;
  DebugOptions& options = world.Use<DebugOptions>();
  int level = 3;
  options.Add({.category = "Story",
               .name = "Level",
               .kind = DebugOption::Kind::Number,
               .read = [&] { return std::to_string(level); },
               .write = [&](const std::string& value) { level = std::stoi(value); },
               .least = 1});
  options.Add({.category = "Story",
               .name = "Chapter",
               .kind = DebugOption::Kind::Choice,
               .write = [&](const std::string&) { level = 1; },
               .choices = [] { return std::vector<std::string>{"Desert"}; }});
  options.Add("Utils", "ThrowException", 0, [] { throw std::runtime_error("Test exception"); });
  // The first is below the least value of 1, the next two are no numbers, and the last has a space
  // after its digit.
  for (const char* bad : {"0", "two", "", "2 "}) EXPECT_FALSE(options.Write("Story", "Level", bad)) << bad;
  EXPECT_FALSE(options.Write("Story", "Chapter", "Jungle"));
  // Had "Jungle" been let through, the write function of the choice would have set the level to 1.
  EXPECT_EQ(level, 3);
  EXPECT_TRUE(options.Write("Story", "Level", "7"));
  EXPECT_EQ(level, 7);

  log::SetPrinting(false);
  // Run reports that the option was there and was started; the exception goes no further than the
  // log.
  EXPECT_TRUE(options.Run("Utils", "ThrowException"));
  log::SetPrinting(true);
}

}  // namespace
}  // namespace lumora
