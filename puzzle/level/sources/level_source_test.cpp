#include <fmt/format.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/features/harvest/drop_piece.h"
#include "puzzle/features/obstacles/net.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/level/document.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

using testing::HasSubstr;

constexpr std::string_view SmallSource = R"({
  "name": "Small", "moves": 9, "goals": {"Red": 12, "Crate": 1},
  "colours": ["Red", "Blue"],
  "legend": {"2": "Crate_2", "n": ["ChipRed", "Net"], "N": "Net"},
  "board": ["oo oo",
            "oNono",
            "o 2"]
})";

TEST(LevelSource, BecomesTheBoardItShows) {
  const Json document = WriteLevel(*ReadAnyLevel(Json::Parse(SmallSource)));
  EXPECT_EQ(WriteLevel(*ReadAnyLevel(document)), document) << "the form that the game reads is a source, too";
  const auto level = ReadLevel(document);
  EXPECT_EQ(level->LimitationSetting.LimitValue, 9);
  EXPECT_EQ(level->QuestTargets.size(), 2u);
  const Game game(level, 3);
  const Match3GameBoard& board = game.Board();
  const auto colour = [&](int x, int y) { return board(x, y)->Chip()->GetComponent<ColorPieceMatchingComponent>(); };

  EXPECT_EQ(board.Width(), 5);
  for (const Vec2Int hole : {Vec2Int{2, 2}, {1, 0}, {3, 0}, {4, 0}}) EXPECT_FALSE(board[hole]);
  EXPECT_EQ(board(2, 0)->Chip()->GetComponent<CrateComponent>()->CurrentStrength(), 2);
  EXPECT_EQ(colour(3, 1)->MatchingType, ChipMatching::Red);
  EXPECT_TRUE(board(3, 1)->HasComponent<NetComponent>());
  EXPECT_TRUE(board(1, 1)->HasComponent<NetComponent>());
  for (const Match3Slot* slot : board.AllSlots()) {
    if (slot->Pos == Vec2Int{2, 0}) continue;
    EXPECT_THAT(colour(slot->Pos.X, slot->Pos.Y)->MatchingType, testing::AnyOf(ChipMatching::Red, ChipMatching::Blue));
  }
}

TEST(LevelSource, MistakesTellTheirPlaceAndWhatWasExpected) {
  const struct {
    const char* from;
    const char* to;
    const char* message;
  } cases[] = {
      {"\"moves\": 9", "\"moves\": 0", "line 2, column 29: expected a number above 0"},
      {"\"moves\": 9, ", "", "\"moves\" is missing"},
      {"\"moves\"", "\"movs\"", "\"movs\" is unknown here; expected one of name, version, moves"},
      {"\"Red\": 12", "\"Pink\": 12", "there is no goal \"Pink\"; expected a colour, Fruit, Rocket"},
      {"\"Blue\"]", "\"Blu\"]", "line 3, column 22: \"Blu\" is unknown here; expected one of Blue, Green"},
      {"Crate_2", "Crate_9", "line 4, column 19: there is no feature \"Crate_9\""},
      {"\"N\": ", "\"no\": ", "\"no\" cannot be explained; expected one letter"},
      {"oNono", "oN?no", "line 6, column 16: \"?\" is not in the legend"},
      {"\"Crate\": 1", "\"Chest\": 1", "line 2, column 62: the board has no piece for the goal \"Chest\""},
      {"\"Red\": 12", "\"Green\": 12", "the board has no piece for the goal \"Green\""},
      {"\"Red\": 12", "\"Fruit\": 12", "the board has no piece for the goal \"Fruit\""},
      {"o 2", "o o", "the board has no piece for the goal \"Crate\""},
      {"Crate_2", "DropPiece_2x1", "line 7, column 16: expected a block of \"2\", 2 wide and 1 high"},
      {"\"N\": \"Net\"", R"("N": ["ChipBlue", "EnchancedChipOn"])", "only a piece of a colour that a goal collects"},
      {"\"legend\"", R"("falling": {"Net": 5}, "legend")", "\"Net\" cannot fall in"},
      {"\"legend\"", R"("falling": {"Bomb": 100}, "legend")", "below 100 together"},
      {"\"legend\"", R"("seed": 4, "legend")", "line 4, column 11: a level of the game must not fix its seed"},
      {"\"Net\"]", "\"BushSpawner\"]", "line 4, column 13: \"BushSpawner\" works only where pieces are swapped"},
  };
  for (const auto& [from, to, message] : cases) {
    std::string text(SmallSource);
    text.replace(text.find(from), std::string_view(from).size(), to);
    try {
      ReadLevelOfGame(Json::Parse(text));
      ADD_FAILURE() << "read without an error: " << to;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.what(), HasSubstr(message));
    }
  }
}

TEST(LevelSource, LevelsOfTheGameHoldNothingThatNeedsSwaps) {
  for (const std::string feature : {"BushSpawner", "Dragon", "EnchanceAfterMatch"}) {
    std::string text(SmallSource);
    text.replace(text.rfind("Net"), 3, feature);
    const Json source = Json::Parse(text);
    for (const Json& form : {source, WriteLevel(*ReadAnyLevel(source))}) {
      try {
        ReadLevelOfGame(form);
        ADD_FAILURE() << feature;
      } catch (const JsonError& error) {
        EXPECT_THAT(error.what(), HasSubstr('"' + feature + "\" works only where pieces are swapped"));
      }
    }
  }
}

// Each piece of the catalogue reaches its goal, with nothing but hits on the bottom row.
TEST(LevelSource, EveryPieceCountsForItsGoal) {
  const struct {
    const char* goal;
    const char* piece;
    int hits;
  } cases[] = {
      {"Chest", R"("Chest")", 3},
      {"Ticket", R"("MobileBlocker")", 1},
      {"RadioNote", R"("Radio")", 1},
      {"Bubble", R"("Bubble")", 1},
      {"WishingWellDrop", R"("WishingWell")", 1},
      {"Sprout", R"(["BeanPlot", "ChipGreen"])", 1},
      {"Fruit", R"("ChipBarrel")", 2},
      {"Blue", R"("BuriedCrystal")", 2},
      {"Torch", R"("Torch")", 1},
      {"RainbowJar", R"("RainbowJar_3")", 3},
      {"HoneyJar", R"("HoneyJar_2")", 2},
      {"MagicMirror", R"("MagicMirror_s2_o3_itRed")", 2},
      {"Runestone", R"("Runestone_Purple_1")", 3},
      {"CrystalBall", R"("CrystalBall_2")", 2},
  };
  for (const auto& [goal, piece, hits] : cases) {
    const Json source = Json::Parse(fmt::format(
        R"({{"name": "", "moves": 9, "goals": {{"{}": 1}}, "colours": ["Red"], "legend": {{"x": {}}}, "board": ["xoo"]}})",
        goal, piece));
    Game game(ReadLevel(WriteLevel(*ReadAnyLevel(source))), 1);
    for (int i = 0; i < hits; ++i) {
      EXPECT_FALSE(game.IsOver()) << goal;
      DestroyChipAction hit({0, 0});
      game.Do(hit);
    }
    EXPECT_EQ(game.GetOutcome(), Outcome::Won) << goal;
  }
}

TEST(LevelSource, BlocksOfALetterFallAsBodiesAndEnchantedPiecesCountTwice) {
  const Json source = Json::Parse(R"({
    "name": "", "moves": 9, "goals": {"DropPiece": 2, "Red": 9}, "colours": ["Blue"],
    "legend": {"D": "DropPiece_2x2", "R": ["ChipRed", "EnchancedChipOn", "DropPieceReceiver"], "_": "DropPieceReceiver"},
    "board": ["DDDD",
              "DDDD",
              "RRR_"]})");
  Game game(ReadLevel(WriteLevel(*ReadAnyLevel(source))), 1);
  game.Tap({0, 0});
  const auto collected = [&](size_t goal) {
    return dynamic_cast<GameBoardCollectableTarget&>(*game.Board().Level.QuestTargets[goal]).CurrentAmount();
  };
  EXPECT_EQ(collected(0), 1) << "the right one still rests on the blue piece";
  EXPECT_EQ(collected(1), 6);
  EXPECT_FALSE(game.Board()(2, 0)->Chip());
  EXPECT_TRUE(OnPiece<DropPieceComponent>(game.Board()(2, 2))) << "the top left cell shows the whole";
  EXPECT_FALSE(OnPiece<DropPieceComponent>(game.Board()(3, 1)));
}

TEST(LevelSource, NewPiecesComeInBelowAMultiplierAtTheTop) {
  Game game(ReadAnyLevel(Json::Parse(R"({"name": "", "moves": 9, "goals": {"Red": 9}, "colours": ["Red"],
                                         "legend": {"x": "Multiplayer_0000"}, "board": ["x", "o", "o"]})")),
            1);
  game.Tap({0, 0});
  for (const Match3Slot* slot : game.Board().AllSlots()) EXPECT_TRUE(slot->Chip()) << slot->Pos.ToString();
}

// Small boards of many colours run out of moves all the time, and only a shuffle helps.
TEST(Levels, GoOnWithShufflesUntilNoneHelps) {
  const struct {
    const char* board;
    bool isHopeless;
  } cases[] = {
      {R"(["ooo", "ooo", "ooo"])", false},
      {R"(["oo oo", " o#o ", "oo#oo"])", false},
      {R"(["o#o", "#o#", "o#o"])", true},
  };
  for (const auto& [board, isHopeless] : cases) {
    const Json level = WriteLevel(*ReadAnyLevel(Json::Parse(
        fmt::format(R"({{"name": "", "moves": 50, "goals": {{"Red": 999}}, "legend": {{"#": "Crate_5"}}, "board": {},
                         "colours": ["Red", "Blue", "Green", "Yellow", "Purple", "White"]}})",
                    board))));
    for (int seed = 0; seed < 20; ++seed) {
      Game game(ReadLevel(level), seed);
      while (!game.IsOver()) ASSERT_TRUE(game.Tap(GreedyPlayer(game))) << board << ' ' << seed;
      EXPECT_EQ(game.GetOutcome(), isHopeless ? Outcome::Stuck : Outcome::OutOfMoves) << board << ' ' << seed;
      EXPECT_GT(game.Shuffles(), 0) << board << ' ' << seed;
    }
  }
}

}  // namespace
}  // namespace lumora::puzzle
