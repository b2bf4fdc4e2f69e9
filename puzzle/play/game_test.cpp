#include "puzzle/play/game.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "base/files.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/testing.h"
#include "puzzle/level/built_in_levels.h"

namespace lumora::puzzle {
namespace {

constexpr const char* Record = "puzzle/play/games.txt";
constexpr int Turns = 12;

// The hash after each turn of one game of every built-in level.
std::string PlayAll() {
  std::string text;
  for (const TestLevel& level : TestLevels()) {
    text += level.name;
    Game game(GenerateTestLevel(level.name, 5), 5);
    for (int turn = 0; turn < Turns && !game.IsOver(); ++turn) {
      text += fmt::format(" {:08x}", uint32_t(game.Hash()));
      game.Tap(GreedyPlayer(game));
    }
    text += fmt::format(" {:08x}\n", uint32_t(game.Hash()));
  }
  return text;
}

// Replays, reports and saved levels rely on it. When a rule was changed on purpose, RECORD_GAMES=1 writes the new
// record.
TEST(Games, AreTheSameEverywhereAndInEveryVersion) {
  const std::string played = PlayAll();
  if (std::getenv("RECORD_GAMES")) WriteFile(Record, played);
  EXPECT_EQ(played, ReadFile(Record));
}

TEST(Games, OnSeveralThreadsDoNotDisturbEachOther) {
  std::string other;
  std::thread thread([&] { other = PlayAll(); });
  const std::string own = PlayAll();
  thread.join();
  EXPECT_EQ(own, other);
}

TEST(Games, ComeToAnEndWhoeverPlays) {
  for (const TestLevel& level : TestLevels()) {
    for (int seed = 0; seed < 5; ++seed) {
      Match3Random random(seed);
      const std::function<Vec2Int(const Game&)> players[] = {
          [](const Game& game) { return GreedyPlayer(game); },
          [](const Game& game) { return AttentivePlayer(game.Board()); },
          [&](const Game& game) { return RandomPlayer(game, random); }};
      for (const auto& player : players) {
        Game game(GenerateTestLevel(level.name, seed), seed);
        while (!game.IsOver() && game.Taps() < 1000) ASSERT_TRUE(game.Tap(player(game))) << level.name << seed;
        EXPECT_TRUE(game.IsOver()) << level.name << seed;
      }
    }
  }
}

TEST(Games, ATapTakesItsPiecesAndThoseAboveFall) {
  for (const TestLevel& level : TestLevels()) {
    Game game(GenerateTestLevel(level.name, 3), 3);
    const Match3GameBoard& board = game.Board();
    std::string fault;
    while (!game.IsOver() && fault.empty()) {
      const Vec2Int cell = GreedyPlayer(game);
      const Match3Chip& tapped = *board[cell]->Chip();
      const int32_t id = tapped.ChipId;
      const bool becomesFruit =
          tapped.GetComponent<ColorPieceMatchingComponent>()->MatchingType == ChipMatching::Barrel;
      game.Tap(cell);
      for (const Match3Slot* slot : board.AllSlots()) {
        const Match3Chip* chip = slot->Chip();
        if (!chip) continue;
        if (chip->ChipId == id && !becomesFruit) fault = "the tapped piece is still at " + slot->ToString();
        const Match3Slot* below = board[slot->Pos + Vec2Int::Down];
        const bool isHeld =
            chip->HasComponent<ImmovableChipComponent>() || chip->HasComponent<PartOfSolidBodyComponent>();
        if (below && !below->Chip() && !isHeld) fault = "a piece hangs at " + slot->ToString();
      }
    }
    EXPECT_EQ(fault, "") << level.name << " after " << game.Taps() << " taps";
  }
}

TEST(Games, WithGeneratorsThatHaveNothingToDropComeToRestAndToAnEnd) {
  auto level = GenerateTestLevel("WishingWell_8x8");
  level->ChipGenerationSteps.clear();
  level->LimitationSetting.LimitValue = 2;
  int phases = 0;
  Game game(level, 1, [&](const GameBoardResults&) { ++phases; });
  for (int move = 0; move < 2; ++move) game.Tap(GreedyPlayer(game));
  EXPECT_EQ(game.GetOutcome(), Outcome::OutOfMoves);
  EXPECT_LT(phases, 20);
}

TEST(Games, ABoardThatNoShuffleHelpsIsLost) {
  EXPECT_EQ(Game(GenerateTestLevel("Level_1x1"), 1).GetOutcome(), Outcome::Stuck);
}

}  // namespace
}  // namespace lumora::puzzle
