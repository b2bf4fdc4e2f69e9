#include <gmock/gmock.h>

#include "puzzle/core/events/stepping_executor.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

// Rests at every step, and looks at all there is to see.
struct RestingDebugger : DummyMatch3Debugger {
  void Process(const Component& component, const GameBoardBaseEvent& event) override {
    deliveries.push_back(std::string(component.Class().shortName) + " " + std::string(EventName(event.type)));
  }
  void SetViewResults(const GameBoardResults& results) override { results.GetViewResults(); }
  std::shared_ptr<const Wait> Next() override { return wait = std::make_shared<Wait>(); }
  void Run(Steps newSteps, std::function<void()> whenDone) override { steps = newSteps, done = whenDone; }

  void Step() {
    if (wait) wait->Stop = true;
    if (!steps()) std::exchange(done, nullptr)();
  }

  std::vector<std::string> deliveries;
  std::shared_ptr<Wait> wait;
  Steps steps;
  std::function<void()> done;
};

// Makes the moves of a game step by step.
struct SteppedGame {
  explicit SteppedGame(size_t level) : game(GenerateTestLevel(level, 1), 1) {
    game.Core().OnSteppedPass = [this](const GameBoardResults& pass) { Note(pass); };
  }
  void Note(const GameBoardResults& pass) {
    for (const ViewResult* result : pass.GetViewResults()) shown.push_back(result->Hash());
  }
  void Tap(Vec2Int cell) {
    Match3Core& core = game.Core();
    ChipClickAction tap(cell);
    for (const GameBoardResults* pass = core.ProcessAction(tap);; pass = core.ContinueCompute()) {
      if (pass) Note(*pass);
      while (core.State() == CoreState::Stepping) debugger->Step();
      if (core.State() != CoreState::ComputingNotComplete) return;
    }
  }

  Game game;
  std::shared_ptr<RestingDebugger> debugger = std::make_shared<RestingDebugger>();
  std::vector<uint64_t> shown;
};

TEST(Stepping, MovesSteppedThroughAreThoseThatArePlayedAtOnce) {
  for (size_t level = 0; level < TestLevels().size(); ++level) {
    SCOPED_TRACE(TestLevels()[level].name);
    SteppedGame atOnce(level), stepped(level), withDummy(level);
    stepped.game.Core().Debug(stepped.debugger);
    withDummy.game.Core().Debug(std::make_shared<DummyMatch3Debugger>());
    for (int move = 0; move < 4; ++move) {
      const Vec2Int cell = GreedyPlayer(atOnce.game);
      atOnce.Tap(cell);
      for (SteppedGame* other : {&stepped, &withDummy}) {
        other->Tap(cell);
        ASSERT_EQ(other->game.Core().Fingerprint(), atOnce.game.Core().Fingerprint());
        ASSERT_EQ(other->game.MovesLeft(), atOnce.game.MovesLeft());
        ASSERT_EQ(other->shown, atOnce.shown);
      }
    }
  }
}

TEST(Stepping, TheCoreTakesNothingWhileAPassRests) {
  SteppedGame stepped(3);
  Match3Core& core = stepped.game.Core();
  core.Debug(stepped.debugger);
  const uint64_t before = core.Fingerprint();
  ChipClickAction tap(GreedyPlayer(stepped.game));
  EXPECT_FALSE(core.ProcessAction(tap));
  for (int frame = 0; frame < 3; ++frame) EXPECT_TRUE(stepped.debugger->steps());

  EXPECT_FALSE(core.ContinueCompute());
  EXPECT_FALSE(core.ProcessAction(tap));
  EXPECT_THAT(stepped.debugger->deliveries, testing::ElementsAre(testing::EndsWith(" ChipClickEvent")));
  EXPECT_EQ(core.Fingerprint(), before);
}

TEST(Stepping, AComponentThatIsNotAdmittedHearsNothing) {
  SteppedGame stepped(3);
  stepped.game.Core().Debug(stepped.debugger).Admits = [](const Component&) { return false; };
  const int moves = stepped.game.MovesLeft();
  stepped.Tap(GreedyPlayer(stepped.game));
  EXPECT_THAT(stepped.debugger->deliveries, testing::IsEmpty());
  EXPECT_EQ(stepped.game.MovesLeft(), moves);
}

}  // namespace
}  // namespace lumora::puzzle
