/*
 * Checks that the board has room on the screen. The first test builds a board for each size of
 * level on several screens, measures its cells in pixels and compares them with the panels around
 * it. The second turns the screen back and forth, and expects the scaler to follow the frame it
 * was last given.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/draw/camera.h"
#include "engine/draw/renderers.h"
#include "framework/views/ui_utils.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/view/board/field_view.h"

namespace lumora {
namespace {

struct FreeBoard : ::testing::TestWithParam<Vec2> {
  // The board with its rim, in pixels.
  static Rect Seen(TestBoard& board) {
    // Starts inside out, with `low` at the far corner and `high` at zero, so that the first part
    // on the screen sets both. Parts beyond an edge still widen the result, which is what the test
    // has to notice.
    Vec2 low = GetParam(), high;
    for (const SpriteRenderer* part : board.world.Find("Board/Field/Cells")->All<SpriteRenderer>()) {
      const Rect bounds = part->Bounds();
      const Vec2 from = Camera::Main(board.world)->WorldToScreen({bounds.Min(), 0});
      const Vec2 to = Camera::Main(board.world)->WorldToScreen({bounds.Max(), 0});
      low = {std::min(low.x, from.x), std::min(low.y, from.y)};
      high = {std::max(high.x, to.x), std::max(high.y, to.y)};
    }
    return Rect::Between(low, high);
  }
};

TEST_P(FreeBoard, IsCoveredByNothingInAnyLevel) {
  // One world serves all levels, and its screen has the right size before a board is laid out.
  const auto world = TestBoard::WorldWithContent();
  world->Use<Drawing>().SetScreenSize(GetParam());
  std::set<std::pair<int, int>> sizes;
  for (const std::filesystem::path& file : puzzle::LevelsOfGame()) {
    const auto level = puzzle::LevelSource(file).Make(0);
    // The layout is checked once for each width and height: a second level of 9 by 9 is skipped.
    if (!sizes.emplace(level->Width(), level->Height()).second) continue;
    SCOPED_TRACE(file);
    TestBoard board = TestBoard::WithContent(level, {}, world);
    board.Rest();
    board.Step();
    const Rect seen = Seen(board);
    const auto panel = [&](const char* name) {
      return UIUtils::RectOnScreen(*board.world.Find("Board/Canvas")->FindChild(name));
    };
    EXPECT_GE(seen.Min().x, 0);
    EXPECT_LE(seen.Max().x, GetParam().x);
    EXPECT_GE(seen.Min().y, panel("Boosters").Max().y);
    for (const char* above : {"Top", "StarMeter", "StarMeter/BonusStar"})
      EXPECT_LE(seen.Max().y, panel(above).Min().y) << above;
    EXPECT_LE(panel("StarMeter/SuperStar").Max().y, panel("Top/Goals/Item/Amount").Min().y) << "a number";
    // Panels are found by their path in the shared world, so this board must go before the next
    // one comes.
    board.Leave();
  }
}
INSTANTIATE_TEST_SUITE_P(Screens, FreeBoard,
                         ::testing::Values(Vec2{1080, 1920}, Vec2{1080, 2400}, Vec2{1920, 1080}, Vec2{1536, 2048},
                                           Vec2{2048, 1536}));

// Somebody may turn the phone while he looks whether a few more moves will do.
TEST(FieldScaler, KeepsTheBoardInItsFrameWhileTheScreenTurns) {
  TestBoard board = TestBoard::WithContent(puzzle::LevelSource(puzzle::LevelsOfGame().front()).Make(0));
  auto& scaler = *board.world.First<FieldScaler>();
  const auto expectAt = [&](const Object& frame) {
    for (const Vec2 screen : {Vec2{1080, 1920}, Vec2{1920, 1080}}) {
      board.world.Use<Drawing>().SetScreenSize(screen);
      // The scaler gets 30 frames to arrive; then its centre must be less than a pixel from that
      // of the frame.
      for (int frames = 0; frames < 30; ++frames) board.Step();
      const Vec2 at = Camera::Main(board.world)->WorldToScreen(scaler.Owner().Position());
      EXPECT_LT((at - UIUtils::RectOnScreen(frame).Center()).Length(), 1) << frame.name << ' ' << screen.x;
    }
  };
  Object& panels = *board.world.Find("Board/Canvas");
  scaler.MoveInto(*panels.FindChild("Top"));
  expectAt(*panels.FindChild("Top"));
  // After this the board belongs in "Bounds" again, and must follow that frame through both turns
  // as well.
  scaler.ResetScale();
  expectAt(*panels.FindChild("Bounds"));
}

}  // namespace
}  // namespace lumora
