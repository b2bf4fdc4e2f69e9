/*
 * Plays small boards to pin down how jars count, share and time the pieces they take. Boards are
 * drawn with the top row first while y counts from the bottom, so the last string is y 0. Each
 * test puts a jar in place of a piece, plays a match, a hit or an enchantment, and then compares
 * the score, the results shown or the rows after the pieces have fallen.
 */
#include "puzzle/features/harvest/jars.h"

#include <gmock/gmock.h>

#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Reactor decides which colours count; the other components are the same for both kinds of jar.
// Tests that empty a jar do not keep the returned reference but look at the board.
template <class Reactor>
CommonJarComponent& PutJar(ObstacleGame& game, int x, int y, int score) {
  return game.Put<CommonJarComponent, CommonJarMatchCounterComponent, Reactor, ImmovableChipComponent,
                  DestructibleChipComponent, DestructibleChipComponentLocker, DestructChipFinalizerComponent>(x, y,
                                                                                                              score);
}
// Looks at the first result of that name only; at() throws when there is none, so a missing result
// fails the test.
int Start(const ObstacleGame& game, std::string_view name) { return game.Shown(name).at(0).start; }

TEST(Jars, TakeAMatchBesideThemPieceByPiece) {
  ObstacleGame game({"GRB",  //
                     "RRR"});
  auto& jar = PutJar<RainbowJarReactorComponent>(game, 1, 1, 5);
  game.Match({{0, 0}, {1, 0}, {2, 0}});
  EXPECT_EQ(jar.Score, 2);
  EXPECT_EQ(Start(game, "RainbowJarUncorkAnimationResult"), 0);
  auto pieces = game.Shown("RainbowJarCollectChipViewResult");
  ASSERT_EQ(pieces.size(), 3u);
  EXPECT_EQ(pieces[2].start, 733);
  // The text holds the delay, the clone flag, the new score, the piece's cell and the jar's cell.
  // The third piece waits 2 * 290 = 580 ms, and the score has gone 5, 4, 3, 2.
  EXPECT_THAT(pieces[2].text, HasSubstr(" 580 0 2 (x:2, y:0) (x:1, y:1)"));
  // Three pieces take 3 * 290 = 870 ms, and 1063 ms more make 1933.
  EXPECT_EQ(Start(game, "RainbowJarCorkAnimationResult"), 1933);
  EXPECT_EQ(Start(game, "ScoreIncreasedResult"), 2266);
  // Pieces that went into the jar must not be shown as destroyed as well.
  EXPECT_THAT(game.Shown("DestroyChipResult"), IsEmpty());
  EXPECT_THAT(game.Rows(), ElementsAre(".?.", "G.B"));
}

TEST(Jars, ShareAMatchAndTheLastOneTakesItOffTheBoard) {
  ObstacleGame game({"GBG",  //
                     "RRR"});
  auto& left = PutJar<RainbowJarReactorComponent>(game, 0, 1, 5);
  auto& right = PutJar<RainbowJarReactorComponent>(game, 2, 1, 5);
  game.Match({{0, 0}, {1, 0}, {2, 0}});
  EXPECT_EQ(left.Score, 2);
  EXPECT_EQ(right.Score, 2);
  auto pieces = game.Shown("RainbowJarCollectChipViewResult");
  // Pieces 0 to 2 belong to the first jar, 3 to 5 to the second.
  ASSERT_EQ(pieces.size(), 6u);
  EXPECT_THAT(pieces[0].text, HasSubstr(" 0 1 4 (x:0, y:0)"));  // the first jar leaves a copy
  EXPECT_THAT(pieces[3].text, HasSubstr(" 0 0 4 (x:0, y:0)"));
  EXPECT_EQ(pieces[0].start, pieces[3].start);
  EXPECT_THAT(game.Rows(), ElementsAre("?.?", ".B."));
}

TEST(Jars, TakeTheBiggerOfTwoMatchesFirst) {
  ObstacleGame game({"RRRP",  //
                     "GBPP",  //
                     "YYYY"});
  // The jar wants far more than the seven pieces on offer, so it cannot fill up before the second
  // match.
  PutJar<RainbowJarReactorComponent>(game, 1, 1, 20);
  game.Happen([&](Match3GameBoard& board, GameBoardResults& results) {
    // The smaller match is queued first, so the order of registration alone would give the wrong
    // answer below.
    game.QueueMatch(board, results, {{0, 2}, {1, 2}, {2, 2}});
    game.QueueMatch(board, results, {{0, 0}, {1, 0}, {2, 0}, {3, 0}});
  });
  auto pieces = game.Shown("RainbowJarCollectChipViewResult");
  ASSERT_EQ(pieces.size(), 7u);
  EXPECT_THAT(pieces[0].text, HasSubstr("(x:0, y:0)"));
  // The second match waits for four pieces and the closing span: 1160 + 1063 = 2223 ms.
  EXPECT_EQ(pieces[4].start - pieces[0].start, 4 * 290 + 1063);
  EXPECT_EQ(game.Shown("RainbowJarCorkAnimationResult").size(), 1u);
}

TEST(Jars, OfHoneyTakeYellowOnly) {
  ObstacleGame game({"GRGP",  //
                     "YRYP"});
  auto& jar = PutJar<HoneyJarReactorComponent>(game, 1, 0, 5);
  game.Match({{1, 1}});
  EXPECT_EQ(jar.Score, 5);
  game.Match({{0, 0}});
  EXPECT_EQ(jar.Score, 4);
}

// An enchanted piece counts double, and one that is enchanted twice flies into the jar with three points.
TEST(Jars, TakeDoublyEnchantedPiecesAndBreakWhenFull) {
  auto jars = std::make_shared<RainbowJarCollectedTarget>(1);
  ObstacleGame game({"RG",  //
                     "BY"},
                    {.targets = {jars}});
  PutJar<RainbowJarReactorComponent>(game, 0, 0, 2);
  game.EnchantTwice(1, 0);
  // Three points meet a score of 2, and the new score stops at 0 instead of going to -1.
  EXPECT_THAT(game.Shown("RainbowJarCollectChipViewResult").at(0).text, HasSubstr(" 0 0 0 (x:1, y:0)"));
  EXPECT_EQ(jars->CurrentAmount(), 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..", "RG"));
}

TEST(Jars, LoseOnePointForAHitEvenInTileTapLevels) {
  ObstacleGame game({"RG"});
  PutJar<RainbowJarReactorComponent>(game, 0, 0, 2);
  // The jar locks this component while its score is above 0, so the first hit only takes the score
  // from 2 to 1; the second brings it to 0 and the jar goes.
  game.Chip(0, 0).AddComponent<DestructImmediatelyChipComponent>();
  game.Hit(0, 0);
  EXPECT_THAT(game.Shown("UpdateRainbowJarLabelViewResult").at(0).text, HasSubstr("(x:0, y:0) 1"));
  EXPECT_THAT(game.Rows(), ElementsAre("?G"));
  game.Hit(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre(".G"));
}

}  // namespace
}  // namespace lumora::puzzle
