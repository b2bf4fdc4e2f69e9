#include "puzzle/features/boosters/star_boosters.h"

#include <gmock/gmock.h>

#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Rows = std::vector<std::vector<int>>;

struct StarBoosters : testing::Test {
  SuperGlintStarActivateAction star;
  SuperGlintArrowActivateAction arrow;
  SuperGlintBombActivateAction bomb;
  SuperGlintVolleyActivateAction volley;

  static std::string CheckMark(const BonusGame& game) {
    auto marks = game.Shown("SetCheckMarkOnBonusButtonResult");
    return marks.empty() ? "none" : marks.back().text.substr(marks.back().name.size() + 1, 3);  // button and state
  }
};

TEST_F(StarBoosters, AreArmedOneAtATimeAndDisarmedByTheSameButton) {
  BonusGame game({"RRG",  //
                  "BYG"});
  game.Do(arrow);
  EXPECT_EQ(CheckMark(game), "3 1");
  for (IAction* other : std::initializer_list<IAction*>{&star, &bomb, &volley}) {
    game.Do(*other);
    EXPECT_TRUE(game.results.empty());
  }
  game.Do(arrow);
  EXPECT_EQ(CheckMark(game), "3 0");
  game.Do(bomb);
  EXPECT_EQ(CheckMark(game), "0 0");  // armed, but no piece may be picked
  game.Do(star);
  EXPECT_EQ(CheckMark(game), "1 1");
  EXPECT_THAT(game.Rows(), ElementsAre("RRG", "BYG"));
}

TEST_F(StarBoosters, TheArrowDestroysOnePiece) {
  BonusGame game({"RRG",  //
                  "BYG"});
  game.Do(arrow);
  game.Tap(0, 0);
  EXPECT_EQ(game.Waves(), (Rows{{__, __, __}, {1000, __, __}}));
  EXPECT_EQ(CheckMark(game), "3 0");
  EXPECT_EQ(game.MovesLeft(), 20);
  game.Do(bomb);  // nothing is armed any more
  EXPECT_FALSE(game.results.empty());
}

TEST_F(StarBoosters, TheArrowIsStillArmedAfterItsCellsHaveBeenEmptied) {
  BonusGame game({"RRGG"});
  game.Chip(2, 0).AddComponent<MultiplierComponent>();  // never picked
  game.Chip(3, 0).AddComponent<MultiplierComponent>();
  game.Do(arrow);
  ClearFieldAction clear;
  game.Do(clear);
  game.Do(arrow);
  EXPECT_EQ(CheckMark(game), "3 0");
}

// Such as a present that has fallen there since.
TEST_F(StarBoosters, SpareInAnArmedCellWhatMayNotBePicked) {
  for (IAction* booster : std::initializer_list<IAction*>{&arrow, &bomb}) {
    BonusGame game({"GR",  //
                    "BY"});
    for (auto [x, y] : {std::pair{0, 0}, {1, 1}}) {
      game.Chip(x, y).AddComponent<CanBeAffectedBySuperGlintBombFlagComponent>();
    }
    game.Do(*booster);
    auto present = std::make_unique<Match3Chip>(99);
    present->AddComponent<DestructChipFinalizerComponent>();
    game.Slot(0, 0).SetChip(std::move(present));
    game.Tap(0, 0);
    EXPECT_THAT(game.Rows(), ElementsAre("GR", "?Y"));
    game.Tap(1, 1);  // it was not used up
    EXPECT_THAT(game.Rows(), ElementsAre("G.", "?Y"));
  }
}

TEST_F(StarBoosters, TheBombDestroysAColour) {
  BonusGame game({"BRB",  //
                  "GBG",  //
                  "RRB"});
  game.Chip(1, 1).AddComponent<CanBeAffectedBySuperGlintBombFlagComponent>();
  game.Do(bomb);
  EXPECT_EQ(CheckMark(game), "0 1");
  game.Tap(1, 1);
  EXPECT_EQ(game.Waves(), (Rows{{3100, __, 3100}, {__, 717, __}, {__, __, 3100}}));
  EXPECT_EQ(game.Shown("ScoreIncreasedResult").size(), 0u);
  EXPECT_FALSE(game.Slot(1, 1).HasComponent<SuperGlintBombComponent>());
}

TEST_F(StarBoosters, TheStarEnchantsAColour) {
  BonusGame game({"RRG",  //
                  "BYR"});
  std::vector<EnchantedComponent*> parts;
  for (auto [x, y] : {std::pair{0, 1}, {2, 1}, {2, 0}}) {
    parts.push_back(&game.Chip(x, y).AddComponent<EnchantedComponent>(false));
  }
  game.Do(star);
  game.Tap(0, 0);  // cannot be enchanted
  EXPECT_TRUE(game.results.empty());
  game.Tap(2, 0);
  EXPECT_TRUE(parts[0]->Enchanted);
  EXPECT_FALSE(parts[1]->Enchanted);
  EXPECT_TRUE(parts[2]->Enchanted);
  EXPECT_THAT(game.Shown("EnchanceBySuperGlintStarResult")[0].text, HasSubstr(" 2 (x:0, y:1) (x:2, y:0) "));
}

TEST_F(StarBoosters, TheVolleyShootsAtPiecesThatCountFirst) {
  BonusGame game({"RGRG",  //
                  "GRGR",  //
                  "YYBB"});
  for (int x = 0; x < 4; ++x) {
    for (int y = 0; y < 3; ++y) {
      if (y != 1 || x == 3) game.Chip(x, y).RemoveComponent<CollectableFlagComponent>();
    }
  }
  game.Do(volley);
  auto waves = game.Waves();
  EXPECT_EQ(waves[1], (std::vector{1800, 1800, 1800, waves[1][3]}));
  EXPECT_EQ(game.Times("DestroyChipResult"), (std::vector(5, 1800)));
}

}  // namespace
}  // namespace lumora::puzzle
