#include "puzzle/core/core.h"

#include <gmock/gmock.h>

#include "puzzle/core/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;

TEST(Turn, ATapTakesItsGroupAndThePiecesAboveFall) {
  TestGame game({"GBY",  //
                 "RRG",  //
                 "BRY"});
  game.Tap(0, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..Y",  //
                                       "G.G",  //
                                       "BBY"));
  EXPECT_EQ(game.MovesLeft(), 19);
  EXPECT_EQ(game.Shown("DestroyChipResult").size(), 3u);
  auto moves = game.Shown("MoveResult");
  ASSERT_EQ(moves.size(), 2u);
  EXPECT_EQ(moves[0].text, "MoveResult (x:0, y:2) (x:0, y:1) (startTime: 0 Duration: 55)");
  EXPECT_EQ(moves[1].text, "MoveResult (x:1, y:2) (x:1, y:0) (startTime: 0 Duration: 111)");
  EXPECT_EQ(game.core.State(), CoreState::WaitForInput);
  EXPECT_TRUE(game.errors.empty());
}

TEST(Score, OfLinkedPiecesIsReportedOnceWhicheverGoesFirst) {
  TestGame game({"RGB", "GBB"});
  const auto linked = std::make_shared<BombScoreCounterComponent::BombScoreCounterComponentCollection>();
  for (int x : {0, 1, 2}) game.Chip(x, 1).AddComponent<BombScoreCounterComponent>().Link(linked);
  game.Start();
  DestroyDirectChipsAction hit;
  hit.Coords = {{1, 1}, {0, 1}};  // the third stays, and counts all the same
  game.Do(hit);
  const auto scores = game.Shown("ScoreIncreasedResult");
  ASSERT_EQ(scores.size(), 1u);
  EXPECT_THAT(scores[0].text, testing::StartsWith("ScoreIncreasedResult 3 (x:0, y:1) (x:1, y:1) (x:2, y:1) 3"));
}

TEST(Events, TellTheirTimeAndCells) {
  TestGame game({"RR"});
  GameBoardResults results;
  Match3Slot* const both[] = {&game.Slot(1, 0), &game.Slot(0, 0)};
  game.Start();
  results.AddEvent<SwapEvent>(both, 250, false);
  results.AddEvent<InitEvent>(std::span<Match3Slot* const>(), 300);
  const auto next = [&] { return static_cast<GameBoardBaseEvent*>(results.pending.TakeEarliest())->ToString(); };
  EXPECT_EQ(next(), "SwapEvent; DispatchTime: 250; AffectedSlots: x:1 y:0, x:0 y:0, ");
  EXPECT_EQ(next(), "InitEvent; DispatchTime: 300; AffectedSlots: none.");

  results.AddEvent<InitEvent>(&game.Slot(0, 0), 0);
  Match3BaseEvent& start = *results.pending.TakeEarliest();
  DeliveryQueue waiting;
  waiting.Add(game.Chip(0, 0), start, start.type);
  EXPECT_EQ(waiting.Take().ToString(), "Component: MovesAccumulator   Event: InitEvent");
}

TEST(Vec2Int, MeasuresAndStaysWithinBounds) {
  Vec2Int place{7, -2};
  place.Clamp(Vec2Int::Zero, {5, 4});
  EXPECT_EQ(place, (Vec2Int{5, 0}));
  place[1] = 12;
  EXPECT_EQ(place.GetMagnitude(), 13);
  EXPECT_EQ(Vec2Int::SqrDistance(place, {2, 8}), 25);
  EXPECT_EQ(Vec2Int::Max(Vec2Int::Min(place, {9, 3}), {1, 4}), (Vec2Int{5, 4}));
  place.Scale({2, -1});
  EXPECT_EQ(Vec2Int::Scale(place, {1, 2}), (Vec2Int{10, -24}));
  EXPECT_THROW(place[2], std::out_of_range);
}

TEST(Board, APieceIsInOneCellAtMost) {
  for (const bool isPlayed : {false, true}) {
    TestGame game({"R.G"});
    if (isPlayed) game.Start();
    Match3Chip& red = game.Chip(0, 0);
    red.SetSlot(&game.Slot(1, 0));
    EXPECT_THAT(game.Rows(), ElementsAre(".RG"));
    EXPECT_EQ(red.Slot(), &game.Slot(1, 0));
    if (isPlayed) {
      EXPECT_EQ(red.Slot()->ToString(), "x:1 y:0");
    }
    red.SetSlot(nullptr);
    EXPECT_THAT(game.Rows(), ElementsAre("..G"));
  }
}

TEST(Results, StayInOrderWhenTheyAreReadInTheMiddleOfAPhase) {
  GameBoardResults results;
  for (const int start : {300, 100, 200}) {
    results.AddViewResult(SwapResult{}, start);
    results.GetViewResults();
  }
  EXPECT_EQ(results.GetViewResults().back()->StartTimestamp, 300);
  EXPECT_EQ(results.TotalViewResults(), 3);
  results.Clear();
  EXPECT_EQ(results.TotalViewResults(), 0);
}

TEST(Turn, ALonePieceOnlyWigglesAndCostsNothing) {
  TestGame game({"RG",  //
                 "RB"});
  game.Tap(1, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("RG", "RB"));
  EXPECT_EQ(game.MovesLeft(), 20);
  EXPECT_EQ(game.Shown("AnimateSingleChipResult").size(), 1u);
}

TEST(Turn, SeveralPiecesCanBeHitAtOnce) {
  TestGame game({"RG",  //
                 "BY"});
  DestroyDirectChipsAction hit;
  game.Do(hit);
  EXPECT_TRUE(game.results.empty()) << "nothing was applied";
  hit.Coords = {{0, 1}, {1, 0}, {7, 7}};
  game.Do(hit);
  EXPECT_THAT(game.Rows(), ElementsAre("..", "BG"));
}

TEST(Turn, NewPiecesDropInUntilTheBoardIsFull) {
  TestGame game({"RRB", "GRB", "GYB", "GYY"}, {.refill = true});
  game.Tap(2, 1);
  for (const std::string& row : game.Rows()) EXPECT_EQ(row.find('.'), std::string::npos) << row;
  auto drops = game.Shown("GenerationResult");
  ASSERT_EQ(drops.size(), 3u);
  EXPECT_EQ(drops[0].duration, (2 * 1000 + 1000) / 18);
}

TEST(Turn, TheSameSeedAndTapsGiveTheSameGame) {
  auto play = [](int seed) {
    TestGame game({"RRBG", "GRBG", "GYBR", "GYYR"}, {.moves = 100, .seed = seed, .refill = true});
    std::vector<uint64_t> prints;
    for (int i = 0; i < 100; ++i) {
      game.Tap(i % 4, i / 4 % 4);
      prints.push_back(game.core.Fingerprint());
    }
    return prints;
  };
  EXPECT_EQ(play(7), play(7));
  EXPECT_NE(play(7), play(8));
}

}  // namespace
}  // namespace lumora::puzzle
