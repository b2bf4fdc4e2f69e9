#include <gmock/gmock.h>

#include "base/files.h"
#include "base/log.h"
#include "puzzle/animations/animation_factory.h"
#include "puzzle/core/colour.h"
#include "puzzle/level/document.h"
#include "puzzle/level/test_levels.h"
#include "puzzle/play/game.h"
#include "puzzle/view/chip_views.h"
#include "puzzle/view/testing.h"
#include "tools/levels/level_source.h"

namespace lumora {
namespace {

using ::testing::IsEmpty;

// Whole levels are played on the screen. After each move the screen shows
// what the rules say, and nothing else.
struct Playthrough : ::testing::TestWithParam<const char*> {
  static std::shared_ptr<puzzle::Match3Level> Level() {
    const std::string name = GetParam();
    const auto source = ReadFile("content/levels/" + name + ".json");
    auto level = source ? puzzle::ReadAnyLevel(Json::Parse(*source)) : puzzle::GenerateTestLevel(name, 7);
    level->UseCustomSeed = true;
    level->CustomSeed = 7;
    return level;
  }

  // What is wrong with the picture.
  std::vector<std::string> Faults() {
    std::vector<std::string> faults;
    const Vec2Int size = board.Field().FieldSize();
    size_t pieces = 0;
    for (int x = 0; x < size.X; ++x) {
      for (int y = 0; y < size.Y; ++y) {
        const puzzle::Match3Slot* slot = board.Board()(x, y);
        const puzzle::Match3Chip* chip = slot ? slot->Chip() : nullptr;
        const ChipViewContainer* view = board.Field().GetSlotViewByCoord(x, y)->Chip.Get();
        pieces += chip != nullptr;
        const std::string fault = Fault(chip, view, {x, y});
        if (!fault.empty()) faults.push_back("cell " + Vec2Int{x, y}.ToString() + ": " + fault);
      }
    }
    return faults;
  }
  std::string Fault(const puzzle::Match3Chip* chip, const ChipViewContainer* view, Vec2Int place) {
    if (!chip) return view ? "shows piece " + std::to_string(view->ChipId) + " where none is" : "";
    if (!view) return "does not show piece " + std::to_string(chip->ChipId);
    if (view->ChipId != chip->ChipId)
      return "shows piece " + std::to_string(view->ChipId) + ", not " + std::to_string(chip->ChipId);
    const Vec3 off = view->Owner().Position() - board.Field().SlotPositionToWorldPosition(place);
    if (off.Length() > 0.01f) return "the piece lies beside its place by " + std::to_string(off.Length());
    const auto* colour = chip->GetComponent<puzzle::ColorPieceMatchingComponent>();
    const auto* piece = view->ViewCache.GetView<RegularPieceView>();
    if (piece && (!colour || piece->ColorID() != colour->MatchingType)) return "the piece has a wrong colour";
    if (piece && !piece->Owner().IsActive()) return "the piece is switched off";
    return "";
  }

  std::vector<std::string> errors;
  Subscription listening = log::OnMainThread([this](const log::Line& line) {
    if (line.level >= log::Level::Error) errors.push_back(line.text);
  });
  std::shared_ptr<puzzle::Match3Level> level = Level();
  puzzle::Game reference{puzzle::CopyLevel(*level), level->CustomSeed};
  TestBoard board = TestBoard::WithContent(
      level, [](Container& scene) { scene.Bind<IAnimationFactory>().To<AnimationFactory>().Single(); });
};

TEST_P(Playthrough, ShowsWhatTheRulesSay) {
  ASSERT_TRUE(board.Rest());
  ASSERT_THAT(Faults(), IsEmpty()) << "at the start";
  while (!reference.IsOver()) {
    const Vec2Int cell = puzzle::GreedyPlayer(reference);
    reference.Tap(cell);
    board.Tap(cell);
    ASSERT_TRUE(board.Rest()) << "after " << reference.Taps() << " taps";
    ASSERT_EQ(board.controller->GetCore().Fingerprint(), reference.Core().Fingerprint());
    ASSERT_THAT(Faults(), IsEmpty()) << "after tap " << reference.Taps() << " at " << cell.ToString();
  }
  EXPECT_THAT(errors, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Board, Playthrough,
                         ::testing::Values("TopLineGenericLevel_8x8", "ShuffleTestLevel_4x3", "CratesLevel", "level_01",
                                           "level_02", "level_03", "level_04", "level_05", "level_06", "level_07",
                                           "level_08", "level_09", "level_10", "level_11", "level_12"),
                         [](const auto& level) { return std::string(level.param); });

}  // namespace
}  // namespace lumora
