#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "puzzle/core/events/events.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/play/game.h"
#include "puzzle/view/debugger/match3_debugger.h"

namespace lumora {
namespace {

class Debugging : public testing::Test, public IDebuggerWindow {
 protected:
  Debugging() {
    board.Rest();
    Core().Debug(debugger).OnPassEnded = [this] { debugger->EndTurn(); };
  }
  void DoRepaint() override {}
  puzzle::Match3Core& Core() { return board.controller->GetCore(); }
  void Frames(int count = 3) {
    while (count-- > 0) board.Step();
  }
  Vec2Int TapUnderTheDebugger() {
    const Vec2Int cell = puzzle::GreedyPlayer(board.Board());
    debugger->StartDebug();
    board.Tap(cell);
    Frames();
    return cell;
  }
  // With the second mouse button, from one cell to the other within a frame.
  std::vector<Vec2Int> Drag(Vec2Int from, Vec2Int to) {
    std::vector<Vec2Int> hit;
    const Subscription listening = board.controller->ActionTaken.On(
        [&](const auto& action) { hit = dynamic_cast<puzzle::DestroyDirectChipsAction&>(*action).Coords; });
    Input& input = board.world.Use<Input>();
    const auto moveTo = [&](Vec2Int cell) {
      input.MovePointer(Camera::Main(board.world)->WorldToScreen(board.Field().SlotPositionToWorldPosition(cell)));
    };
    moveTo(from);
    input.Press(PointerButton::Secondary);
    Frames();
    moveTo(to);
    input.Release(PointerButton::Secondary);
    Frames();
    return hit;
  }

  const log::Recorder log;
  TestBoard board{puzzle::GenerateTestLevel("TopSideGeneratorsLevel_8x8")};
  std::shared_ptr<Match3Debugger> debugger = std::make_shared<Match3Debugger>(*board.controller, *this);
};

TEST_F(Debugging, ItRestsBeforeEachDeliveryAndShowsWhatThatQueued) {
  const Vec2Int cell = TapUnderTheDebugger();
  ASSERT_TRUE(debugger->IsPaused());
  EXPECT_TRUE(board.controller->CoreIsBusy());
  const StepInfo first = debugger->CurrentStep().value();
  EXPECT_EQ(first.kind, StepInfo::Kind::ProcessComponent);
  EXPECT_TRUE(EventDependencyFinder::GetEventsUsedByComponent(first.HolderComponent->Class().fullName)
                  .contains("ChipClickEvent"));
  EXPECT_EQ(debugger->SlotEvents.at(board.Board()[cell]).size(), 1u);

  while (debugger->CurrentStep().value().kind == StepInfo::Kind::ProcessComponent) debugger->StepForward(), Frames();
  EXPECT_EQ(debugger->CurrentStep()->kind, StepInfo::Kind::NewEventsAfterProcessingComponent);
  EXPECT_EQ(debugger->CurrentStep()->EventsToDraw.size(), debugger->AllEvents.size() - 1);
}

TEST_F(Debugging, StepOutLastsForOnePassAndPlayForGood) {
  TapUnderTheDebugger();
  debugger->StepOut();
  Frames(10);
  ASSERT_TRUE(debugger->IsPaused());
  EXPECT_FALSE(debugger->CurrentStep()->EventsToDraw.at(0).Event->As<puzzle::ChipClickEvent>());
  debugger->Play();
  ASSERT_TRUE(board.Rest());
  EXPECT_FALSE(debugger->CurrentStep());
  EXPECT_THAT(debugger->AllEvents, testing::IsEmpty());
}

TEST_F(Debugging, EventsGetTheirColoursInTurnAndAreThenSortedByTime) {
  puzzle::GameBoardBaseEvent events[7];
  std::vector<const puzzle::GameBoardBaseEvent*> all;
  for (auto& event : events) event.DispatchTime = 100 - static_cast<int>(all.size()), all.push_back(&event);
  debugger->StartDebug();
  debugger->EarliestEvents(all, std::span(all).last(1));
  EXPECT_EQ(debugger->Time(), 94);
  EXPECT_EQ(debugger->AllEvents.front().Event, &events[6]);
  EXPECT_EQ(debugger->AllEvents.front().Color, (Color{0, 0.7f, 0, 1}));
  EXPECT_EQ(debugger->AllEvents[1].Color, (Color{0, 0.7f, 0.7f, 1}));
  EXPECT_THROW(EventDependencyFinder::GetEventsUsedByComponent("No.Such"), std::invalid_argument);
}

TEST_F(Debugging, ADragHitsTheCellsThatItPassesWhereCheatsAreAllowed) {
  EXPECT_THAT(Drag({1, 2}, {4, 2}), testing::IsEmpty());
  board.controller->takesCheats = true;
  const uint64_t before = Core().Fingerprint();
  EXPECT_EQ(Drag({1, 2}, {4, 2}), (std::vector<Vec2Int>{{1, 2}, {2, 2}, {3, 2}, {4, 2}}));
  EXPECT_NE(Core().Fingerprint(), before);
}

TEST_F(Debugging, TheListingOfABatchNumbersTheResultsOfEachStart) {
  puzzle::GameBoardResults results;
  for (const int start : {0, 50, 0}) results.AddViewResult(puzzle::SwapResult{}, start);
  const auto line = [&](size_t index) { return results.GetViewResults()[index]->ToString() + '\n'; };
  board.Field().DrawDebugInfo = true;
  board.Field().PlayActionResult(results, {});
  const std::string rule(41, '=');
  EXPECT_THAT(log.Text(),
              testing::HasSubstr("Play Action Result:\n" + rule + "\n-------------Start: 0:\n0. " + line(0) + "1. " +
                                 line(1) + "-------------Start: 50:\n0. " + line(2) + rule));
}

}  // namespace
}  // namespace lumora
