#include "puzzle/view/field_mediator.h"

#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "engine/widgets/image.h"
#include "puzzle/core/events/action.h"
#include "puzzle/level/level_builder.h"
#include "puzzle/pieces/testing.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;

// Rows of a board, the top one first; a blank is a hole.
std::shared_ptr<puzzle::Match3Level> Level(const std::vector<std::string>& rows) {
  const int width = static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
  return puzzle::GameBoardHelper::GetTestLevel(width, height, [&](int x, int y) -> std::unique_ptr<puzzle::Match3Slot> {
    if (rows[static_cast<size_t>(height - 1 - y)][static_cast<size_t>(x)] == ' ') return nullptr;
    auto slot = std::make_unique<puzzle::Match3Slot>();
    puzzle::GameBoardHelper::AddCommonSlotComponents(*slot);
    return slot;
  });
}

// The rules complain about boards without pieces.
using Quiet = log::Recorder;

// --- border

// A cell with all parts of its border, named by their side.
constexpr const char* SlotWithBorder = R"({"name": "Slot",
  "components": [{"class": "Match3SlotView", "outline": {
    "edges": {"top": {"left": "top left", "center": "top", "right": "top right"},
              "right": {"center": "right"}},
    "inner": {"topRight": "inner"}, "outer": {"topRight": "outer", "topLeft": "outer left"}}}],
  "children": [{"name": "top left"}, {"name": "top"}, {"name": "top right"}, {"name": "right"}, {"name": "inner"},
               {"name": "outer"}, {"name": "outer left"}]})";

struct Border : ::testing::Test, Quiet {
  // What a cell of the board shows above it and to its right.
  std::vector<std::string> Of(const std::vector<std::string>& rows, Vec2Int at) {
    TestBoard board(Level(rows), {}, SlotWithBorder);
    board.Rest();
    std::vector<std::string> shown;
    board.Field().GetSlotViewBySlot(at)->Owner().ForEachChild([&](Object& part) {
      if (part.IsActive()) shown.push_back(part.name);
    });
    return shown;
  }
};

TEST_F(Border, RunsAroundAllCells) {
  EXPECT_THAT(Of({"#"}, {0, 0}), ElementsAre("top", "right", "outer", "outer left"));
  EXPECT_THAT(Of({"###"}, {1, 0}), ElementsAre("top left", "top", "top right"));
  EXPECT_THAT(Of({"###"}, {0, 0}), ElementsAre("top", "top right", "outer left"));
  EXPECT_THAT(Of({"# ", "##"}, {0, 0}), ElementsAre("inner")) << "around an inner corner";
  EXPECT_THAT(Of({"# ", " #"}, {0, 0}), ElementsAre("inner")) << "a hole between two cells";
  EXPECT_THAT(Of({"#  ", "  #", "## "}, {1, 1}), ElementsAre());
}

// --- taps

struct Field : ::testing::Test, Quiet {
  Field() {
    board.Rest();
    listening = board.Field().ActionApplied.On(
        [this](const auto& action) { tapped.push_back(dynamic_cast<const puzzle::ChipClickAction&>(*action).Coord); });
  }
  TestBoard board{Level({"## ", "###"})};
  std::vector<Vec2Int> tapped;
  Subscription listening;
};

TEST_F(Field, TellsWhichCellIsTapped) {
  board.Tap({0, 0});
  board.Tap({2, 1});  // a hole: the rules refuse it
  board.Tap({3, 0});  // beside the board
  board.Tap({0, -1});
  EXPECT_THAT(tapped, ElementsAre(Vec2Int{0, 0}, Vec2Int{2, 1}));
}

TEST_F(Field, HearsAFingerWhileAnotherRests) {
  for (int finger = 0; finger < 2; ++finger) {
    const Vec3 cell = board.Field().SlotPositionToWorldPosition({finger, 0});
    board.world.Use<Input>().TouchDown(finger, Camera::Main(board.world)->WorldToScreen(cell));
  }
  for (int frame = 0; frame < 5; ++frame) board.Step();
  EXPECT_THAT(tapped, ElementsAre(Vec2Int{0, 0}, Vec2Int{1, 0}));
}

TEST_F(Field, LeavesTapsOnTheUserInterfaceAlone) {
  Object& panel = board.world.Create("Panel", board.world.Find("Board/Canvas"));
  panel.SetPlace({.anchorMin = {0, 0}, .anchorMax = {1, 1}});
  panel.Add<Image>();
  board.Tap({0, 0});
  EXPECT_THAT(tapped, ElementsAre());
}

// --- camera

struct CameraFit : ::testing::TestWithParam<Vec2>, Quiet {};

TEST_P(CameraFit, FillsItsRectangleOnEveryScreen) {
  TestBoard board(Level({"########", "########"}));
  board.world.Use<Drawing>().SetScreenSize(GetParam());
  board.Rest();
  board.Step();
  const Camera& camera = *Camera::Main(board.world);
  const Vec2 low = camera.WorldToScreen(board.Field().WorldLeftBotCorner());
  const Vec2 high = camera.WorldToScreen(board.Field().WorldRightTopCorner());

  const Object& bounds = *board.world.Find("Board/Canvas/Bounds");
  const Vec2 from = camera.WorldToScreen(bounds.WorldCorners().bottomLeft);
  const Vec2 to = camera.WorldToScreen(bounds.WorldCorners().topRight);
  EXPECT_NEAR(low.x, from.x, 1);
  EXPECT_NEAR(high.x, to.x, 1);
  EXPECT_NEAR(low.y + high.y, from.y + to.y, 1);

  const float zoom = camera.orthographicSize;
  for (int i = 0; i < 5; ++i) board.Step();
  EXPECT_EQ(camera.orthographicSize, zoom) << "it rests";
}
INSTANTIATE_TEST_SUITE_P(Screens, CameraFit, ::testing::Values(Vec2{1080, 2340}, Vec2{1080, 1920}, Vec2{1536, 2048}));

TEST(CameraFit, LeavesTinyBoardsSmall) {
  const Quiet quiet;
  TestBoard board(Level({"#"}));
  board.Rest();
  EXPECT_FLOAT_EQ(Camera::Main(board.world)->orthographicSize, 4 / 1.25f);
}

}  // namespace
}  // namespace lumora
