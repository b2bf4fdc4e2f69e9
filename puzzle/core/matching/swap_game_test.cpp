#include <gmock/gmock.h>

#include "puzzle/core/matching/match_finders.h"
#include "puzzle/core/testing.h"
#include "puzzle/core/turn/cell_gravity.h"
#include "puzzle/core/turn/settling.h"
#include "puzzle/core/turn/shuffle.h"

// Whole games of swaps, on cells that let pieces fall one cell at a time.
namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

// Leads the turn: matches and gravity until the board is still, then what a test wants to know.
class SwapTurns : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("SwapTurns");
    is.Handles<&SwapTurns::ProcessGameBoardFinished>();
    is.Handles<&SwapTurns::ProcessStill>();
    is.Handles<&SwapTurns::ProcessHint>();
    is.Handles<&SwapTurns::ProcessShuffled>();
    is.Handles<&SwapTurns::ProcessNotShuffled>();
  }
  bool isHintWanted = false, isShuffleWanted = false;
  std::vector<std::string> heard;

 private:
  void ProcessGameBoardFinished(const GameBoardProcessFinishedEvent&) { Queue<StartGravityAndMatchingStateEvent>(); }
  void ProcessStill(const GravityAndMatchingStateCompleteEvent&) {
    if (std::exchange(isHintWanted, false)) Queue<CheckForHintEvent>();
    if (std::exchange(isShuffleWanted, false)) Queue<TryShuffleEvent>();
  }
  void ProcessHint(const HintManagerCompleted& event) { heard.push_back(event.Success ? "a hint" : "no hint"); }
  void ProcessShuffled(const ShuffleSuccessEvent&) { heard.push_back("shuffled"); }
  void ProcessNotShuffled(const ShuffleFailedEvent&) { heard.push_back("not shuffled"); }
};

void RegisterSwapManagers(Match3Core& core) {
  IOCContainer& services = core.Services();
  services.Add<Match3Shuffler>();
  services.Add<MatchingCache>();
  services.Add<Match3Matcher>();
  services.Add<IMatch3AnyMatchFinder>().To<Match3AnyMatchFinder>();
  services.Add<IMatch3WorstMoveFinder>().To<Match3WorstMoveFinder>();
  core.RegisterManager<AnyMatchManager>();
  core.RegisterManager<MatcherManager>();
  core.RegisterManager<SwipeManager>();
  core.RegisterManager<MovesCounterManager>();
  core.RegisterManager<DestructionAndGravityManager>();
  core.RegisterManager<GravityAndMatchingState>();
  core.RegisterManager<HintManager>();
  core.RegisterManager<ShuffleManager>();
  core.RegisterManager<SwapTurns>();
}

void MakeCellOfSteps(Match3Slot& slot) {
  slot.AddComponent<GravityChipSetterComponent>();
  slot.AddComponent<GravityAttractorComponent>();
  slot.AddComponent<GravityDistributorComponent>();
  slot.AddComponent<GravityProcessorComponent>();
  slot.AddComponent<GravityFallFinishedHandlerComponent>();
}

struct SwapGame : TestGame {
  explicit SwapGame(const std::vector<std::string>& rows)
      : TestGame(rows, {.managers = RegisterSwapManagers,
                        .cell = MakeCellOfSteps,
                        .patterns = {{{{0, 0}, {1, 0}, {2, 0}}, 3, 1, "Row", 1, 3},
                                     {{{0, 0}, {0, 1}, {0, 2}}, 1, 3, "Column", 1, 3}}}) {}
  SwapTurns& Turns() { return core.Manager<SwapTurns>(); }
  void Swap(Vec2Int first, Vec2Int second) {
    SwipeAction swap(first, second);
    Do(swap);
  }
};

TEST(SwapGame, ASwapThatMatchesCostsAMoveAndThePiecesAboveFall) {
  SwapGame game({"PYB",  //
                 "YRG",  //
                 "RGR"});
  game.Swap({1, 0}, {1, 1});
  EXPECT_EQ(game.MovesLeft(), 19);
  EXPECT_THAT(game.Shown("DestroyChipResult"), SizeIs(3));
  EXPECT_THAT(game.Rows(), ElementsAre("...",  //
                                       "PYB",  //
                                       "YGG"));
  EXPECT_THAT(game.errors, IsEmpty());
}

TEST(SwapGame, ASwapThatMatchesNothingIsTakenBack) {
  const std::vector<std::string> rows = {"PYB", "YRG", "RGR"};
  SwapGame game(rows);
  game.Swap({0, 0}, {0, 1});
  EXPECT_THAT(game.Shown("SwapResult"), SizeIs(2));
  EXPECT_EQ(game.Rows(), rows);
  EXPECT_EQ(game.MovesLeft(), 20);
}

TEST(SwapGame, WhatFallsIntoAMatchIsDestroyedToo) {
  SwapGame game({"YGB",  //
                 "RRP",  //
                 "YGR",  //
                 "YBG"});
  game.Swap({2, 1}, {2, 2});
  EXPECT_EQ(game.MovesLeft(), 19);
  EXPECT_THAT(game.Shown("DestroyChipResult"), SizeIs(6));
  EXPECT_THAT(game.Rows(), ElementsAre("...", "...", "GBP", "GBG"));  // the emptied column drew its neighbours in
}

TEST(SwapGame, ShowsTheSwapThatIsWorthLeastWhenAsked) {
  SwapGame game({"PYB",  //
                 "YRG",  //
                 "RGR"});
  game.Start();
  game.Turns().isHintWanted = true;
  game.Swap({0, 0}, {0, 1});
  EXPECT_THAT(game.Turns().heard, ElementsAre("a hint"));
  const auto hints = game.Shown("HintResult");
  ASSERT_THAT(hints, SizeIs(2));  // the swap itself has taken an older one away
  EXPECT_THAT(hints[1].text, StartsWith("HintResult 3 (x:0, y:0) (x:2, y:0) (x:1, y:1)"));
}

TEST(SwapGame, ABoardIsShuffledUntilASwapMatches) {
  for (const bool canHelp : {true, false}) {
    const std::vector<std::string> rows =
        canHelp ? std::vector<std::string>{"RGB", "BRG", "GBR"} : std::vector<std::string>{"RG", "BY"};
    SwapGame game(rows);
    game.Start();
    game.Turns().isShuffleWanted = true;
    game.Swap({0, 0}, {0, 1});
    EXPECT_THAT(game.Turns().heard, ElementsAre(canHelp ? "shuffled" : "not shuffled"));
    EXPECT_EQ(game.Rows() == rows, !canHelp);
    EXPECT_THAT(game.Shown("ShufflePopup"), SizeIs(1));
    EXPECT_EQ(game.warnings.size(), canHelp ? 0u : 1u);
  }
}

TEST(CellGravity, MovesPiecesStraightDownOrAsideWhereTheWayIsBlocked) {
  struct Case {
    std::string what;
    std::vector<std::string> before, after;
    int duration;  // of the first move; 0: there is none
    std::function<void(TestGame&)> prepare = [](TestGame&) {};
  };
  const Case cases[] = {
      {"into the cell below", {"R", "."}, {".", "R"}, 166},
      {"aside, where nothing can come from above", {"R#", "#."}, {".#", "#R"}, 235},
      {"not from a generator",
       {"R", "."},
       {"R", "."},
       0,
       [](TestGame& game) { game.Slot(0, 1).AddComponent<GeneratorComponent>(); }},
      {"not into a cell that is kept for the piece above it",
       {"#G", "R.", "#."},
       {"#.", "R.", "#G"},
       166,
       [](TestGame& game) {
         for (int y : {1, 2}) game.Slot(1, y).AddComponent<GravityShadowComponent>();
       }},
      {"not aside while the piece below is about to go", {"R.", "G#", ".#"}, {"..", "R#", "G#"}, 166},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    SwapGame game(c.before);
    c.prepare(game);
    game.Start();
    EXPECT_EQ(game.Rows(), c.after);
    const auto moves = game.Shown("MoveResult");
    EXPECT_EQ(moves.empty() ? 0 : moves[0].duration, c.duration);
    EXPECT_EQ(game.Shown("FallResult").empty(), moves.empty());
  }
}

}  // namespace
}  // namespace lumora::puzzle
