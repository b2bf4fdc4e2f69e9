#include "puzzle/core/matching/match_finders.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

const MatchPattern Row{{{0, 0}, {1, 0}, {2, 0}}, 3, 1, "Row", 1, 3};
const MatchPattern Square{{{0, 0}, {1, 0}, {0, 1}, {1, 1}}, 2, 2, "Square", 1, 4};

class Matching : public testing::Test {
 protected:
  TestGame& Board(const std::vector<std::string>& rows) {
    game = std::make_unique<TestGame>(rows);
    game->Start();
    game->core.Level().MatchPatterns = {Row, Square};
    return *game;
  }
  Match3Level& Level() { return game->core.Level(); }
  Match3GameBoard& GameBoard() { return game->core.GameBoard(); }

  std::unique_ptr<TestGame> game;
  MatchingCache cache;
};

TEST_F(Matching, FindsReadyMadePatterns) {
  Board({"RGR", "GRR", "BGG"});
  EXPECT_THAT(FindAnyMatch(Level()), IsEmpty());
  Board({"RRR", "GRG"});
  EXPECT_THAT(Match3AnyMatchFinder(Level()).AnyResults(), ElementsAre(Vec2Int{0, 1}, Vec2Int{1, 1}, Vec2Int{2, 1}));
  EXPECT_TRUE(cache.CanTwoSideMatch({0, 1}, {1, 0}, GameBoard()));
  EXPECT_FALSE(cache.CanTwoSideMatch({0, 1}, {0, 0}, GameBoard()));
}

TEST_F(Matching, RandomPiecesAreDrawnUntilNoneIsInAReadyMadePattern) {
  for (const bool canHelp : {true, false}) {
    TestGame loger({"R"});
    Match3Level level;
    level.MatchPatterns = {Row};
    level.AvailableRandomPieces = {ChipMatching::Red};
    if (canHelp) level.AvailableRandomPieces.push_back(ChipMatching::Green);
    level.Slots = Grid<std::unique_ptr<Match3Slot>>(8, 3);
    for (auto& slot : level.Slots) {
      slot = std::make_unique<Match3Slot>();
      slot->SetChip(std::make_unique<Match3Chip>(0));
      slot->Chip()->AddComponent<ColorPieceMatchingComponent>(ChipMatching::Random);
    }
    Match3Random random(1);
    IOCContainer services;
    const Match3GameBoard board(level, random, services, loger);
    EXPECT_EQ(FindAnyMatch(level).empty(), canHelp);
    EXPECT_EQ(loger.errors.size(), canHelp ? 0u : 1u);
  }
}

TEST_F(Matching, TheHintIsTheSwapThatIsWorthLeast) {
  Board({"GRG",  // the red one above completes the row below it
         "RBR",  //
         "YYP"});
  EXPECT_TRUE(Match3AnyMoveFinder(Level(), GameBoard()).IsAnyMoveAvailable(cache));
  EXPECT_THAT(Match3WorstMoveFinder(Level(), GameBoard()).Process(cache),
              ElementsAre(Vec2Int{0, 1}, Vec2Int{2, 1}, Vec2Int{1, 2}));
}

TEST_F(Matching, AnImmovablePieceIsNoGap) {
  Board({"GRG", "RBR", "YYP"}).Chip(1, 1).AddComponent<ImmovableChipComponent>();
  EXPECT_FALSE(Match3AnyMoveFinder(Level(), GameBoard()).IsAnyMoveAvailable(cache));
}

TEST_F(Matching, HigherPatternsTakeTheirPiecesFirst) {
  Board({"RRB",  //
         "RRR"});
  Match3Matcher matcher(Level(), GameBoard());
  GameBoardResults results;
  matcher.Process(results, cache);
  std::vector<Vec2Int> matched;
  for (auto* event = results.pending.TakeEarliest(); event; event = event->next)
    if (const auto* all = static_cast<GameBoardBaseEvent*>(event)->As<ChipMatched>())
      for (const Match3Slot* slot : all->AffectedSlots) matched.push_back(slot->Pos);
  EXPECT_THAT(matched, UnorderedElementsAre(Vec2Int{0, 0}, Vec2Int{1, 0}, Vec2Int{0, 1}, Vec2Int{1, 1}));
}

}  // namespace
}  // namespace lumora::puzzle
