#include <gtest/gtest.h>

#include "base/files.h"
#include "base/json_file.h"
#include "base/json_source.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

using Button = SetCheckMarkOnBonusButtonResult::Button;

std::shared_ptr<Match3Level> Read(const std::filesystem::path& file) { return ReadJsonFile(file, ReadLevelOfGame); }

struct Targets {
  bool star = false, volley = false;
  friend bool operator==(const Targets&, const Targets&) = default;
};

// Some levels begin without one, and get it out of a barrel or a buried crystal.
Targets SeenInPlay(const std::filesystem::path& file) {
  Targets seen;
  for (int seed = 0; seed < 3; ++seed) {
    Game game(Read(file), seed);
    do {
      for (const Match3Slot* slot : game.Board().AllSlots()) {
        const Match3Chip* chip = slot->Chip();
        if (!chip) continue;
        seen.star |= chip->HasComponent<EnchantedComponent>();
        seen.volley |=
            chip->HasComponent<CollectableFlagComponent>() && chip->HasComponent<DestructibleChipComponent>();
      }
    } while (!game.IsOver() && game.Tap(AttentivePlayer(game.Board())));
  }
  return seen;
}

TEST(SuperBoosters, AreOfferedWhereTheyEverHaveATarget) {
  std::vector<std::filesystem::path> files = LevelsOfGame();
  for (const auto& ofEvent : EntriesOf("content/live/levels")) files.push_back(ofEvent);
  for (const auto& file : files) {
    const auto level = Read(file);
    const Targets offered{HasTargets(*level, Button::Star), HasTargets(*level, Button::Volley)};
    EXPECT_EQ(offered, SeenInPlay(file)) << file;
  }
}

TEST(SuperBoosters, AreExplainedWhenTheirButtonComes) {
  const Json levels = Json::Parse(ReadFile("content/resources/SuperBoosters.json").value());
  const struct {
    const char *name, *tutorial;
    Button button;
  } boosters[] = {{"arrow", "14_arrow", Button::Arrow},
                  {"volley", "22_volley", Button::Volley},
                  {"bomb", "30_super_bomb", Button::Bomb},
                  {"star", "38_star", Button::Star}};
  for (const auto& [name, tutorial, button] : boosters) {
    const Json lesson = Json::Parse(ReadFile("content/tutorials/" + std::string(tutorial) + ".json").value());
    const int level = levels.At(name).Int();
    EXPECT_EQ(lesson.At("level").Int(), level) << name;
    EXPECT_TRUE(HasTargets(*Read(LevelsOfGame().at(level - 1)), button)) << name;
  }
}

}  // namespace
}  // namespace lumora::puzzle
