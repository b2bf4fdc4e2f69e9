// The game's own animations on a pool that lacks templates: something is not seen, and the game goes on.
#include <gmock/gmock.h>

#include <set>

#include "base/log_recorder.h"
#include "engine/widgets/controls.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"
#include "puzzle/view/panels/hud.h"
#include "puzzle/view/pool/initialize_pool_helper.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

// Its parameter tells which half of the templates is lost. No board can be built without the cells.
struct MissingTemplates : ::testing::TestWithParam<int> {
  void ExpectEachToldOnce() {
    std::set<std::string> told;
    for (const std::string& error : errors)
      EXPECT_TRUE(!error.ends_with("is not present in pool") || told.insert(error).second) << error;
    missed += told.size();
    errors.clear();
  }
  ~MissingTemplates() override { EXPECT_GT(missed, 10) << "hardly anything was missing"; }

  const TestBoard::Bindings loseHalf = [half = GetParam()](Container& scene) {
    TestBoard::GameAnimations(scene);
    const auto lost = std::make_shared<InitializePoolHelper::PoolOverrides>();
    for (int index = 0; const auto& [path, count] : AllPieces().templates)
      if (index++ % 2 == half && path != "SlotZudaDer" && path != "ChipContainer") lost->AddOverride(path, "Lost");
    scene.Bind<InitializePoolHelper::PoolOverrides>().Instance(lost);
  };
  const log::Recorder silence;
  log::Errors errors;
  size_t missed = 0;
};

TEST_P(MissingTemplates, LeaveEveryLevelPlayable) {
  const auto world = TestBoard::WorldWithContent();
  for (int number = 0; const auto& file : puzzle::LevelsOfGame()) {
    SCOPED_TRACE(file);
    const auto level = puzzle::LevelSource(file).Make(7);
    level->UseCustomSeed = true;
    TestBoard board = TestBoard::WithContent(level, loseHalf, world);
    ASSERT_TRUE(board.Rest());
    const auto boosters = board.world.All<SuperGlintButton>();
    boosters.at(++number % boosters.size())->Owner().InChildren<Button>()->Click();
    for (int taps = 0; taps < 8; ++taps) {
      ASSERT_TRUE(board.Rest());
      if (board.controller->LevelHasEnded() || puzzle::Moves(board.Board()).empty()) break;
      board.Tap(puzzle::GreedyPlayer(board.Board()));
    }
    board.Leave();
    ExpectEachToldOnce();
  }
}

TEST_P(MissingTemplates, LetEveryShowcaseEnd) {
  const auto world = TestBoard::WorldWithContent();
  for (const Showcase& showcase : Showcases()) {
    SCOPED_TRACE(showcase.name);
    Show show(showcase, loseHalf, world);
    show.Play();
    show.board.Leave();
    ExpectEachToldOnce();
  }
}

INSTANTIATE_TEST_SUITE_P(Board, MissingTemplates, ::testing::Values(0, 1));

}  // namespace
}  // namespace lumora
