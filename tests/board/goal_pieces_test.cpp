/*
 * Checks how pieces fly to their goals. The large test crosses each way to hit with each kind of
 * flying piece: it builds a small board of them, hits it, and lets a GoalWatch look on while they
 * fly. A goal may count only when something lands, and in the end the panel must agree with the
 * rules. The second test compares a bonus piece in flight with the same piece on the board.
 */
#include <gmock/gmock.h>

#include <set>

#include "base/log.h"
#include "engine/draw/renderers.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/view/panels/hud.h"
#include "tests/board/goal_watch.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

using ::testing::IsEmpty;

// How a level writes them. All fly to their goal.
struct FlyingPiece {
  // `piece` is a JSON value that goes into the legend unchanged: a name in quotes, or a list when
  // something lies over or under the piece.
  std::string goal, piece;
};
const FlyingPiece FlyingPieces[] = {{"Blue", R"("ChipBlue")"},
                                    {"Blue", R"(["ChipBlue", "Net"])"},
                                    {"Crate", R"("Crate_1")"},
                                    {"GoldenOre", R"("GoldenOre_1")"},
                                    {"Ticket", R"("MobileBlocker")"},
                                    {"Bubble", R"(["ChipBlue", "Bubble"])"},
                                    {"RadioNote", R"("Radio")"},
                                    {"Sprout", R"(["ChipGreen", "BeanPlot"])"},
                                    {"WishingWellDrop", R"(["ChipBlue", "WishingWell"])"},
                                    {"MagicCarpet", R"(["ChipBlue", "MagicCarpet"])"},
                                    {"RainbowJar", R"("RainbowJar_1")"},
                                    {"HoneyJar", R"("HoneyJar_1")"},
                                    {"DropPiece", R"("DropPiece_1x1")"},
                                    {"Rocket", R"("Rocket_Vertical")"},
                                    {"Bomb", R"("Bomb")"},
                                    {"Bulb", R"("Bulb_Blue")"}};

// In the boards below, Middle is the cell marked l. Above is a T, thus one of the flying pieces;
// as the rows are symmetric there, this holds from whichever side they are counted.
constexpr Vec2Int Middle{2, 2}, Above{2, 3};

// Two pieces in the middle of them, and what happens there.
struct WayToHit {
  // `left` and `right` replace l and r on the board. If no `hit` is given, a tap on the left one
  // sets it off.
  const char *name, *left, *right;
  void (*hit)(Show& show) = [](Show& show) { show.Tap(Middle); };
};
// The booster's action comes first; the tap then chooses the cell where it is used.
template <class Booster>
void UseAbove(Show& show) {
  show.Do(Booster());
  show.Tap(Above);
}
const WayToHit WaysToHit[] = {
    {"Group", "ChipPurple", "ChipPurple"},
    {"Rocket", "Rocket_Horizontal", "ChipRed"},
    {"Bomb", "Bomb", "ChipRed"},
    {"Bulb", "Bulb_Blue", "ChipRed"},
    {"TwoRockets", "Rocket_Horizontal", "Rocket_Vertical"},
    {"BombAndRocket", "Bomb", "Rocket_Vertical"},
    {"TwoBombs", "Bomb", "Bomb"},
    {"BulbAndRocket", "Bulb_Blue", "Rocket_Vertical"},
    {"BulbAndBomb", "Bulb_Green", "Bomb"},
    {"TwoBulbs", "Bulb_Blue", "Bulb_Green"},
    {"SuperStar", "ChipPurple", "ChipRed", UseAbove<puzzle::SuperGlintStarActivateAction>},
    {"SuperArrow", "ChipPurple", "ChipRed", UseAbove<puzzle::SuperGlintArrowActivateAction>},
    {"SuperBomb", "ChipPurple", "ChipRed", UseAbove<puzzle::SuperGlintBombActivateAction>},
    {"SuperVolley", "ChipPurple", "ChipRed", UseAbove<puzzle::SuperGlintVolleyActivateAction>},
    {"Wand", "ChipPurple", "ChipRed", UseAbove<puzzle::PreGameWandActivateAction>},
    {"Volley", "ChipPurple", "ChipRed", UseAbove<puzzle::PreGameArrowVolleyActivateAction>}};

struct GoalPieces : ::testing::TestWithParam<WayToHit> {};

// Each way is one test that goes through all flying pieces, so a failure names the piece by its
// trace.
TEST_P(GoalPieces, CountWhenTheyLandHoweverTheyAreHit) {
  constexpr double LongestFlight = 3;
  const auto [name, left, right, hit] = GetParam();
  const auto world = TestBoard::WorldWithContent();
  std::vector<std::string> errors;
  // Errors in the log fail the test too. The list is declared before the subscription, so it
  // outlives the listener that writes to it.
  const Subscription listening = log::OnMainThread([&](const log::Line& line) {
    if (line.level >= log::Level::Error) errors.push_back(line.text);
  });
  int all = 0;
  for (const FlyingPiece& flying : FlyingPieces) {
    SCOPED_TRACE(flying.goal + " of " + flying.piece);
    // For a bomb hit by a group, the legend ends in "T": "Bomb", "l": "ChipPurple", "r":
    // "ChipPurple". Twelve cells hold T, so a goal of 99 stays open and the level goes on.
    const Showcase showcase{.name = name,
                            .board = {"TRTGT", "YTTTY", "GTlrT", "YTTTY", "dRTRd"},
                            .legend = R"("d": ["ChipRed", "DropPieceReceiver"], "T": )" + flying.piece + R"(, "l": ")" +
                                      left + R"(", "r": ")" + right + '"',
                            .goals = '"' + flying.goal + "\": 99",
                            .script = hit};
    Show show(showcase, TestBoard::GameAnimations, world);
    // Has to be there before the script plays, or it would miss the first frames of the flight.
    GoalWatch watch(show.board);
    show.Play();
    // Pieces may still be on their way when the script ends. Only after this wait can the number
    // on the panel be compared with the rules.
    show.Wait(LongestFlight);
    EXPECT_THAT(watch.faults, IsEmpty());
    // The showcase has a single goal, so the first item is the right one.
    const auto& [item, goal] = show.board.Field().GetScoresPanel()->Items().front();
    EXPECT_EQ(item->GetCurrentScore(), goal->CurrentAmount());
    all += goal->CurrentAmount();
    show.board.Leave();
  }
  // Some ways may not reach a certain piece, and zero is fine there. A way that collects nothing
  // of any kind would pass all checks above without testing them.
  EXPECT_GT(all, 0);
  EXPECT_THAT(errors, IsEmpty());
}

TEST(BonusGoals, TheirPiecesFlyAsTheyStood) {
  // Takes the name of each picture and whether it is wider than high. A horizontal rocket that
  // turned upright in flight would keep its name, but the second value would change from true to
  // false.
  const auto looksOf = [](const Object& thing) {
    std::set<std::pair<std::string, bool>> looks;
    for (const SpriteRenderer* picture : thing.All<SpriteRenderer>())
      looks.emplace(picture->sprite->name, picture->Bounds().width > picture->Bounds().height);
    return looks;
  };
  for (const auto& [goal, piece] :
       {std::pair("Rocket", "Rocket_Horizontal"), {"Bomb", "Bomb"}, {"Bulb", "Bulb_Green"}}) {
    const Showcase showcase{.board = {"RYR", "GbG", "RYR"},
                            .legend = std::string(R"("b": ")") + piece + '"',
                            .goals = std::string("\"") + goal + "\": 9"};
    Show show(showcase);
    ASSERT_TRUE(show.board.Rest());
    // Must be taken before the tap, which sends the piece away.
    const auto looks = looksOf(show.board.Field().GetSlotViewBySlot({1, 1})->Chip->Owner());
    show.board.Tap({1, 1});
    const SortingGroup* flying = nullptr;
    // Looks at each frame and stops at the first one with a flying group, as the flight may be
    // over after 30.
    for (int frames = 0; frames < 30 && !flying; ++frames) {
      show.board.Step();
      for (const SortingGroup* group : show.board.world.All<SortingGroup>())
        if (group->sortingLayer == "FlyingChips") flying = group;
    }
    ASSERT_TRUE(flying) << piece;
    EXPECT_EQ(looksOf(flying->Owner()), looks) << piece;
  }
}

INSTANTIATE_TEST_SUITE_P(Board, GoalPieces, ::testing::ValuesIn(WaysToHit),
                         [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace lumora
