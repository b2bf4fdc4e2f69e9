/*
 * Breaks a good tutorial in one place at a time and expects an error that names the line of the
 * mistake and its reason.
 */
#include "tools/levels/tutorial_source.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/text.h"

namespace lumora::puzzle {
namespace {

TEST(TutorialSource, RefusesWhatIsMissingBrokenOrIdleAtItsLine) {
  const std::string good = R"({"level": 1, "title": "T", "description": "D",
    "clip": "known",
    "demo": {"name": "D", "seed": 1, "moves": 9, "goals": {"Red": 99}, "colours": ["Red", "Blue"],
             "legend": {"R": "ChipRed", "B": "ChipBlue"}, "board": ["RRRR", "RBRR"]},
    "actions": [
      {"$type": "ChipClickAction", "Coord": {"X": 0, "Y": 0}}]})";
  const auto read = [](const std::string& text) {
    TutorialSource(Json::Parse(text), [](const std::string& clip) { return clip == "known"; });
  };
  EXPECT_NO_THROW(read(good));
  const struct {
    const char *from, *to, *told;
  } cases[] = {{"known", "other", "line 2.*no clip"},
               {"\"seed\": 1,", "", "line 3.*seed"},
               {"ChipBlue", "ChipBrown", "line 4"},
               {"ChipClick", "ChipKick", "line 6"},
               {"\"X\": 0", "\"X\": 1", "line 6.*nothing"},
               {"\"X\": 0", "\"X\": 7", "line 6.*nothing"},
               {"99", "2", "line 6.*ends"}};
  // The good tap takes a group of seven joined reds, so a goal of 2 instead of 99 is met by it and
  // ends the level. With X at 1 it hits the lone blue chip, and with X at 7 it misses the four
  // columns.
  for (const auto& bad : cases) {
    EXPECT_THAT([&] { read(Replace(good, bad.from, bad.to)); },
                testing::ThrowsMessage<JsonError>(testing::ContainsRegex(bad.told)));
  }
}

}  // namespace
}  // namespace lumora::puzzle
