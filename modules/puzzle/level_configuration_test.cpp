/*
 * Tests the way from the configuration to a level: the index in a group's name, plain and zipped
 * files, and whole groups mapped on a test device. The last test also takes the files away after
 * mapping, to show that the mapper answers from what it has read before.
 */
#include "modules/puzzle/level_configuration.h"

#include <gtest/gtest.h>

#include "base/zip.h"
#include "engine/draw/texture.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/document.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

TEST(LevelConfiguration, TakesTheIndexFromTheEndOfTheName) {
  // Digits count at the very end alone, so the 3 in "level_3_hard" gives no index.
  for (const auto& [name, index] : {std::pair{"level_07", 7}, {"12", 12}, {"level_3_hard", -1}, {"", -1}})
    EXPECT_EQ(LevelIndexOf(name), index) << name;
}

TEST(LevelConfiguration, ReadsLevelsThatMayBeZipped) {
  const std::string level = puzzle::WriteLevel(*puzzle::GenerateTestLevel("PlainLevel_5x5")).Write();
  const auto read = [](const char* name, std::string bytes) {
    // Levels are compared by the text they are written as, which must come out the same after
    // reading.
    return puzzle::WriteLevel(*ReadLevelFile(name, std::move(bytes))).Write();
  };
  EXPECT_EQ(read("level.json", level), level);
  EXPECT_EQ(read("level.zip", WriteZip({{"level.json", level}})), level);
  // First a plain document under a zip name, then an archive without entries.
  EXPECT_THROW(read("level.zip", level), std::runtime_error);
  EXPECT_THROW(read("level.zip", WriteZip({})), std::runtime_error);
}

TEST(LevelConfiguration, ReadsAGroupOfTheConfiguration) {
  ShippedFiles files;
  const auto document = [](const char* level) { return puzzle::WriteLevel(*puzzle::GenerateTestLevel(level)).Write(); };
  const Json group =
      Json::Object({{"level_type", "Default"},
                    {"reward_id", "first"},
                    {"config", files.Add("7.zip", "levels/7/1", WriteZip({{"7.json", document("PlainLevel_5x5")}}))},
                    {"background", files.Add("river.png", "river/1", Texture(3, 2).EncodePng())}});
  Json spoilt = group, newer = group;
  // Points to the level's zip: a file that exists but cannot be a picture.
  spoilt["background"] = group.At("config");
  newer["config"] = files.Add("7.json", "levels/7/2", document("PlainLevel_3x3"));
  TestDevice phone;
  phone.setup.config = ConfigOf(
      Json::Object({{"level_07", group}, {"level_08", Json::Object()}, {"level_09", spoilt}, {"newer_07", newer}}));
  phone.Open();
  files.Install(*phone.settings, phone.GetWorld());
  phone.Start();

  // Inject is not called, so there is no world and the levels are read without a catalogue.
  ZudaDerLevelConfigEntityMapper mapper;
  const auto map = [&](const char* name) {
    return std::dynamic_pointer_cast<ZudaDerLevelConfigEntity>(mapper.Map(*QVConfig::GetNode(name)));
  };
  const auto level = map("level_07");
  EXPECT_EQ(level->levelId, LevelId{7});
  EXPECT_EQ(level->RewardId, "first");
  EXPECT_EQ(level->Match3Level->Width(), 5);
  // level_07 was mapped just before, so a width of 3 and not 5 shows that the new location was
  // noticed.
  EXPECT_EQ(map("newer_07")->Match3Level->Width(), 3) << "the same file, with other bytes";
  EXPECT_EQ(level->Background->PixelSize(), Vec2(3, 2));
  EXPECT_THROW(map("level_08"), std::runtime_error);
  // Pictures are decoded later, yet bytes that are none must fail already in Map.
  EXPECT_THROW(map("level_09"), std::runtime_error) << "this is no picture";

  // newer_07 has taken the place of this level among those read before, so it is read once more
  // while the files are still there.
  map("level_07");
  phone.settings->Bundles.BundledFiles = {};
  EXPECT_EQ(map("level_07")->Background->PixelSize(), Vec2(3, 2)) << "its files are read again, in the middle of play";
}

}  // namespace
}  // namespace lumora
