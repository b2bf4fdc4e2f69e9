/*
 * Hits a chest three times by tapping the pair beside it, and checks that each hit gives one chest
 * sound within six frames and no other before the board rests.
 */
#include <gmock/gmock.h>

#include "framework/silent_audio.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/pieces/testing.h"

namespace lumora {
namespace {

// The container creates the object, so the list is static for the test to reach it.
struct ChestSounds final : SilentAudio {
  void PlaySound(const std::string& key) override {
    if (key.starts_with("Chest_")) heard.push_back(key);
  }
  void PlaySound(const std::string& key, const Play&) override { PlaySound(key); }

  static inline std::vector<std::string> heard;
};

TEST(Chests, AnswerEachHitAtOnceAndOnlyOnce) {
  // Red is the only colour, so the pieces that fill the gap form a pair again for the next hit.
  const auto level = puzzle::ReadAnyLevel(Json::Parse(R"({
    "name": "Chests", "moves": 9, "goals": {"Chest": 9}, "colours": ["Red"], "legend": {"R": "ChipRed", "c": "Chest"},
    "board": ["RRc"]})"));
  TestBoard board = TestBoard::WithContent(level, [](Container& scene) {
    TestBoard::GameAnimations(scene);
    scene.Bind<IAudioManager>().To<ChestSounds>().Single();
  });
  for (const char* answer : {"Chest_Hit", "Chest_Hit", "Chest_Open"}) {
    ASSERT_TRUE(board.Rest());
    ChestSounds::heard.clear();
    board.controller->ApplyAction(std::make_shared<puzzle::ChipClickAction>(Vec2Int{0, 0}));
    for (int frame = 0; frame < 6; ++frame) board.Step();
    EXPECT_THAT(ChestSounds::heard, testing::ElementsAre(answer));
    ASSERT_TRUE(board.Rest());
    // The list was not cleared in between, so a late second sound would show here.
    EXPECT_THAT(ChestSounds::heard, testing::ElementsAre(answer));
  }
}

}  // namespace
}  // namespace lumora
