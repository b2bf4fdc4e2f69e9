#include <gmock/gmock.h>

#include <filesystem>

#include "base/log.h"
#include "engine/draw/renderers.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/constants.h"
#include "puzzle/level/document.h"
#include "puzzle/level/test_levels.h"
#include "puzzle/pieces/animation_factory.h"
#include "puzzle/pieces/bonuses/bonus_views.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/play/game.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/panels/hud.h"
#include "tools/levels/level_source.h"

namespace lumora {
namespace {

using ::testing::IsEmpty;

// Whole levels are played on the screen. After each move the screen shows
// what the rules say, and nothing else.
struct Playthrough : ::testing::TestWithParam<std::string> {
  static std::shared_ptr<puzzle::Match3Level> Level() {
    const std::string file = "content/levels/" + GetParam() + ".json";
    const auto level = puzzle::LevelSource(std::filesystem::exists(file) ? file : GetParam()).Make(7);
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
    if (!chip) return IsLeftOver(view, place) ? "shows piece " + std::to_string(view->ChipId) + " where none is" : "";
    if (!view) return "does not show piece " + std::to_string(chip->ChipId);
    if (view->ChipId != chip->ChipId)
      return "shows piece " + std::to_string(view->ChipId) + ", not " + std::to_string(chip->ChipId);
    if (const float off = Off(*view, place); off > 0.01f)
      return "the piece lies beside its place by " + std::to_string(off);
    const auto* colour = chip->GetComponent<puzzle::ColorPieceMatchingComponent>();
    const auto* piece = view->ViewCache.GetView<RegularPieceView>();
    if (piece && (!colour || piece->ColorID() != colour->MatchingType)) return "the piece has a wrong colour";
    if (piece && !piece->Owner().IsActive()) return "the piece is switched off";
    const puzzle::Group* group = chip->Slot()->CurrentGroup;
    const Object* mark = piece ? piece->Owner().FindChild("Base/Indicator") : nullptr;
    const bool promisesBonus = group && group->Slots.size() >= puzzle::ZudaDerConstants().RocketChipRequirement;
    if (mark && promisesBonus != (mark->Get<SpriteRenderer>()->sprite != nullptr))
      return promisesBonus ? "the piece does not promise a bonus" : "the piece promises a bonus that will not come";
    return "";
  }

  float Off(const ChipViewContainer& view, Vec2Int place) {
    return (view.Owner().Position() - board.Field().SlotPositionToWorldPosition(place)).Length();
  }
  // An emptied cell still knows the view of a bonus that went off there: it may burst on after the turn, and then goes
  // back to the pool.
  bool IsLeftOver(const ChipViewContainer* view, Vec2Int place) {
    if (!view || !view->Owner().IsActive() || Off(*view, place) > 0.01f) return false;
    return burstsAreOver || !view->ViewCache.GetViewWithDerivedTypes<BonusView>();
  }

  // Pieces that are gone, but whose views have not gone back to the pool; seen or not.
  std::vector<std::string> ViewsLeftBehind() {
    std::vector<ChipViewContainer*> views = board.Field().FieldLayer().All<ChipViewContainer>(Include::Inactive);
    for (const puzzle::Match3Slot* slot : board.Board().AllSlots())
      if (slot->Chip()) std::erase(views, board.Field().GetSlotViewBySlot(slot->Pos)->Chip.Get());
    std::vector<std::string> left;
    for (const ChipViewContainer* view : views) left.push_back(view->ToString());
    return left;
  }

  // Goals that show something else than what was collected, after the last flight.
  std::vector<std::string> WrongGoals() {
    std::vector<std::string> wrong;
    for (const auto& [item, target] : board.Field().GetScoresPanel()->Items()) {
      const int shown = std::min(item->GetCurrentScore(), item->GetTargetScore());
      const int collected = std::min(target->CurrentAmount(), target->TargetAmount);
      if (shown == collected) continue;
      wrong.push_back(std::string(target->FullName()) + " shows " + std::to_string(shown) + ", not " +
                      std::to_string(collected));
    }
    return wrong;
  }

  // Two built-in levels have no move at all.
  static bool IsExpected(std::string_view error) { return error.starts_with("Cant reshuffle field"); }

  std::vector<std::string> errors;
  Subscription listening = log::OnMainThread([this](const log::Line& line) {
    if (line.level >= log::Level::Error && !(hasExcuses && IsExpected(line.text + line.printed)))
      errors.push_back(line.text);
    wasExcused |= line.level >= log::Level::Error;
  });
  bool burstsAreOver = false, wasExcused = false;
  bool hasExcuses = !GetParam().starts_with("level_") || GetParam() > "level_12";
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
    if (cell.X < 0) break;  // a level that only shows its pieces
    reference.Tap(cell);
    board.Tap(cell);
    ASSERT_TRUE(board.Rest()) << "after " << reference.Taps() << " taps";
    ASSERT_EQ(board.controller->GetCore().Fingerprint(), reference.Core().Fingerprint());
    ASSERT_THAT(Faults(), IsEmpty()) << "after tap " << reference.Taps() << " at " << cell.ToString();
  }
  for (int frame = 0; frame < 180; ++frame) board.Step();
  burstsAreOver = true;
  EXPECT_THAT(Faults(), IsEmpty()) << "at the end";
  if (!wasExcused) {
    EXPECT_THAT(ViewsLeftBehind(), IsEmpty());
  }
  EXPECT_THAT(WrongGoals(), IsEmpty());
  EXPECT_THAT(errors, IsEmpty());
}

std::vector<std::string> Levels() {
  std::vector<std::string> names;
  for (const puzzle::TestLevel& level : puzzle::TestLevels()) names.emplace_back(level.name);
  for (int number = 1; number <= 60; ++number)
    names.push_back((number < 10 ? "level_0" : "level_") + std::to_string(number));
  return names;
}
INSTANTIATE_TEST_SUITE_P(Board, Playthrough, ::testing::ValuesIn(Levels()),
                         [](const auto& level) { return level.param; });

}  // namespace
}  // namespace lumora
