// The super boosters as a player uses them, with the game's own panels and templates.
#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "engine/draw/renderers.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/boosters/star_meter.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/play/game.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {
namespace {

using ::testing::IsEmpty;

// Stands in for the player's progress, so that a test can choose which boosters are known.
struct AtLevel : PlaceholderGameLevelManager {
  explicit AtLevel(int index) : index(index) {}
  int GetCurrentLevelIndex() override { return index; }
  const int index;
};

// A whole game with its real panels on a board that is the same every time. Tests press its
// buttons by touch and then look at the pieces, the panels and the state of the core.
struct BoosterGame {
  explicit BoosterGame(int level = 60, bool wantsColours = true)
      : board(TestBoard::WithContent(Seeded(wantsColours), [=](Container& scene) {
          TestBoard::GameAnimations(scene);
          scene.Bind<ILevelManager>().Instance(std::make_shared<AtLevel>(level));
        })) {
    board.Rest();
  }
  // The fixed seed makes every game start alike, which lets tests compare two of them. Targets of
  // 999 keep the level from being won halfway through a test. Without colours, tickets become the
  // only goal, so boosters that need coloured targets find none. The cast is to a reference and
  // throws if the generated level ever has another kind of goal.
  static std::shared_ptr<puzzle::Match3Level> Seeded(bool wantsColours = true) {
    const auto level = puzzle::GenerateTestLevel("TopLineGenericLevel_8x8", 7);
    level->UseCustomSeed = true;
    level->CustomSeed = 7;
    for (const auto& goal : level->QuestTargets)
      dynamic_cast<puzzle::GameBoardCollectableTarget&>(*goal).TargetAmount = 999;
    if (!wantsColours) level->QuestTargets = {std::make_shared<puzzle::TicketCollectedTarget>(9)};
    return level;
  }

  Object& Part(const std::string& path) { return *board.Field().UILayer()->FindChild(path); }
  // Goes in whole frames and may therefore run up to one frame longer than asked.
  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += TestBoard::Frame) board.Step();
  }
  // Goes the way of a finger: the button's place is turned into a point on the screen, and touch
  // down and touch up come in separate frames. A button that is covered or disabled thus behaves
  // as it would for a player.
  void Press(const std::string& button) {
    const Object& object = Part("Boosters/" + button);
    const Vec2 at = Canvas::Topmost(object)->ToScreen(object.Position());
    board.world.Use<Input>().TouchDown(1, at);
    Wait(0.05);
    board.world.Use<Input>().TouchUp(1, at);
    Wait(0.05);
    board.Rest();
  }
  // Taps the first group of at least two whose piece counts for a goal. A single piece would not
  // do, as tapping it changes nothing. If there is no such group, no tap happens.
  void TapGoalGroup() {
    for (const puzzle::Move& move : puzzle::Moves(board.Board()))
      if (move.size > 1 && board.Field().GetSlotViewBySlot(move.cell)->Chip->IsCollectable())
        return board.Tap(move.cell);
  }
  // The overlay has to be nearly faded in: one that is enabled but still below 0.59 does not count
  // as dark.
  bool IsDark() { return board.Field().OverlayLayer()->IsEnabled() && board.Field().OverlayLayer()->color.a > 0.59f; }
  // Inactive renderers are searched as well, because a piece that went back to the pool with its
  // layer unchanged would come out again above the overlay.
  int Lifted() {  // in the pool, too
    return std::ranges::count_if(
        board.controller->Owner().Parent()->All<SpriteRenderer>(Include::Inactive),
        [](auto* part) { return part->sortingLayer == "ChipsAboveOverlay" || part->sortingLayer == "Boost"; });
  }
  // Holds what a booster could cost the player, so equal strings mean that no piece changed and no
  // move was used.
  std::string Pieces() {  // and the moves
    return board.Board().ToString() +
           std::to_string(board.controller->GetCore().Manager<puzzle::MovesCounterManager>().MovesAmount);
  }
  uint64_t State() { return board.controller->GetCore().Fingerprint(); }

  // Declared before the board and so constructed first, which lets it catch errors logged while
  // the board is being set up.
  log::Errors errors;
  TestBoard board;
};

TEST(SuperBoosters, ShowFromTheirLevelOnWhereTheyHaveTargets) {
  // Levels 13 and 14 lie on either side of the arrow's threshold, 37 and 38 on either side of the
  // star's. The last case keeps level 38 but has only tickets for a goal, so the volley and the
  // star drop out.
  const struct {
    int level;
    bool wantsColours;
    const char* shown;
  } cases[] = {{13, true, ""},
               {14, true, "Arrow"},
               {29, true, "ArrowVolley"},
               {37, true, "ArrowVolleyBomb"},
               {38, true, "ArrowVolleyBombStar"},
               {38, false, "ArrowBomb"}};
  for (const auto& [level, wantsColours, expected] : cases) {
    BoosterGame game(level, wantsColours);
    std::string shown;
    for (const Button* button : game.board.world.All<Button>()) shown += button->Owner().name;
    EXPECT_EQ(shown, expected);
  }
}

TEST(SuperBoosters, TheMeterComesAndGoesWithTheStar) {
  BoosterGame game;
  const auto isThere = [&] { return game.Part("StarMeter").IsActive(); };
  EXPECT_FALSE(isThere());
  // Disarming has to come first. It leaves the star unspent for the second round, whereas the tap
  // on a group uses it up.
  for (const auto& finish : {std::function([&] { game.Press("Star"); }), std::function([&] { game.TapGoalGroup(); })}) {
    game.Press("Star");
    game.Wait(2);
    EXPECT_TRUE(isThere());
    finish();
    game.board.Rest();
    // The meter switches itself off only after its slider has gone back, its colour has turned and
    // its effects have left, which takes longer than the board needs to rest.
    game.Wait(2);
    EXPECT_FALSE(isThere());
  }
}

// Within one sorting layer the order decides, so both have to be compared.
TEST(SuperBoosters, LetPiecesFlyToTheirGoalsInFrontOfTheMeter) {
  BoosterGame game;
  const SortingGroup& piece = LiftForFlight(game.board.world.Create("Piece"));
  const auto& meter = *game.Part("StarMeter").Get<Canvas>();
  EXPECT_EQ(piece.sortingLayer, meter.sortingLayer);
  EXPECT_GT(piece.sortingOrder, meter.sortingOrder);
}

// The volley is missing from the list because it works as soon as it is pressed and cannot be
// disarmed.
TEST(SuperBoosters, AreArmedAndDisarmedForFreeAndWorkOnce) {
  for (const std::string name : {"Arrow", "Bomb", "Star"}) {
    SCOPED_TRACE(name);
    BoosterGame game;
    const Object& mark = game.Part("Boosters/" + name + "/Check");
    const std::string before = game.Pieces();
    game.Press(name);
    // The second press takes back the first. The pieces, the moves, the check mark, the dark and
    // the super star must all be as they were.
    game.Press(name);
    game.Wait(1.5);
    EXPECT_EQ(game.Pieces(), before);
    EXPECT_FALSE(mark.IsActive() || game.IsDark() || game.Part("StarMeter/SuperStar").IsActive());

    game.Press(name);
    game.Wait(1);
    // Another booster is armed, so this press must be refused without disarming that one. The
    // check at the end makes sure that the volley was not spent by it either.
    game.Press("Volley");
    EXPECT_TRUE(mark.IsActive() && game.IsDark() && game.Lifted() > 0);
    EXPECT_EQ(game.Part("StarMeter/SuperStar").IsActive(), name == "Star");
    // The tap uses the booster up. Afterwards no piece may be left on a raised layer, not even in
    // the pool.
    game.TapGoalGroup();
    ASSERT_TRUE(game.board.Rest());
    game.Wait(1);
    EXPECT_NE(game.Pieces(), before);
    EXPECT_EQ(game.Lifted(), 0);

    // The booster is spent by now, so this press must neither set the mark nor darken the board.
    game.Press(name);
    game.Wait(1);
    EXPECT_FALSE(mark.IsActive() || game.IsDark());
    EXPECT_TRUE(game.Part("Boosters/Volley").Get<Button>()->CanInteract()) << "a refused press costs nothing";
    EXPECT_THAT(game.errors, IsEmpty());
  }
}

TEST(SuperBoosters, TheVolleyWorksOnce) {
  BoosterGame game;
  // The first press must change the state of the core, and the second must leave exactly the state
  // that the first one made.
  const uint64_t before = game.State();
  game.Press("Volley");
  const uint64_t after = game.State();
  game.Press("Volley");
  EXPECT_NE(after, before);
  EXPECT_EQ(game.State(), after);
}

TEST(SuperBoosters, PiecesThatGatherToABonusComeOutOfThePoolAsNew) {
  BoosterGame game;
  const auto moves = puzzle::Moves(game.board.Board());
  const puzzle::Move largest = std::ranges::max(moves, {}, &puzzle::Move::size);
  // The group has to be large enough to make a bonus. Its pieces are lifted above the overlay when
  // the bomb is armed, then gather and go to the pool, and must have lost the raised layer by
  // then.
  ASSERT_GE(largest.size, 5);
  game.Press("Bomb");
  game.board.Tap(largest.cell);
  ASSERT_TRUE(game.board.Rest());
  EXPECT_EQ(game.Lifted(), 0);
  EXPECT_THAT(game.errors, IsEmpty());
}

// The tap is an ordinary one as well: it sets off bonuses and makes new ones while the booster is on its way.
TEST(SuperBoosters, BearWhateverTheirTapSetsOff) {
  const std::shared_ptr<puzzle::IAction> boosters[] = {std::make_shared<puzzle::SuperGlintArrowActivateAction>(),
                                                       std::make_shared<puzzle::SuperGlintBombActivateAction>()};
  BoosterGame game;
  for (int move = 0; move < 12 && game.board.Rest(); ++move) {
    // The actions go straight to the controller because each button works only once in a game.
    // Moves 0, 3, 6 and 9 take the bomb, the others the arrow.
    game.board.controller->ApplyAction(boosters[move % 3 == 0]);
    game.board.Rest();
    game.board.Tap(puzzle::GreedyPlayer(game.board.Board()));
    ASSERT_TRUE(game.board.Rest());
    ASSERT_THAT(game.errors, IsEmpty()) << "move " << move;
    // Whenever the board rests, each chip must have an active view with the same id, standing on
    // its own cell.
    for (const puzzle::Match3Slot* slot : game.board.Board().AllSlots()) {
      if (!slot->Chip()) continue;
      const Ref<ChipViewContainer> shown = game.board.Field().GetSlotViewBySlot(slot->Pos)->Chip;
      ASSERT_TRUE(shown && shown->Owner().IsActive() && shown->ChipId == slot->Chip()->ChipId)
          << "move " << move << " at " << slot->Pos.ToString();
      EXPECT_LT((shown->Owner().Position() - game.board.Field().SlotPositionToWorldPosition(slot->Pos)).Length(),
                0.01f);
    }
  }
  // Effects may outlast the board's rest, so they get time to finish. A view whose id no chip has
  // any more was forgotten on the way.
  game.Wait(4);
  for (const ChipViewContainer* shown : game.board.world.All<ChipViewContainer>())
    EXPECT_TRUE(std::ranges::any_of(game.board.Board().AllSlots(),
                                    [&](auto* slot) { return slot->Chip() && slot->Chip()->ChipId == shown->ChipId; }))
        << shown->ToString() << " is left over";
}

// It is an ordinary tap, and other pieces fall into the cells that the booster waits on.
TEST(SuperBoosters, LightTheirCellsAgainAfterATapBesideThem) {
  BoosterGame game;
  // The largest group makes a bonus, whose cell the bomb does not wait on. This gives the test a
  // cell to tap that does not set the bomb off.
  const puzzle::Move largest = std::ranges::max(puzzle::Moves(game.board.Board()), {}, &puzzle::Move::size);
  game.board.Tap(largest.cell);
  game.board.Rest();
  game.Press("Bomb");
  game.Wait(1);
  const auto isArmed = [](const puzzle::Match3Slot* slot) {
    return slot->HasComponent<puzzle::SuperGlintBombComponent>();
  };
  const auto bonus = std::ranges::find_if_not(game.board.Board().AllSlots(), isArmed);
  game.board.Tap((*bonus)->Pos);
  // The light comes back while pieces fall, since the raised ones no longer match the armed cells.
  // After the rest, the pieces that now lie in those cells are raised, and no others.
  game.Wait(0.2);
  EXPECT_FALSE(game.IsDark()) << "while the pieces move";
  game.board.Rest();
  game.Wait(1);
  EXPECT_TRUE(game.IsDark());
  for (const puzzle::Match3Slot* slot : game.board.Board().AllSlots()) {
    const Object& piece = game.board.Field().GetSlotViewBySlot(slot->Pos)->Chip->Owner();
    EXPECT_EQ(piece.InChildren<SpriteRenderer>()->sortingLayer == "ChipsAboveOverlay", isArmed(slot))
        << slot->Pos.ToString();
  }
}

TEST(SuperBoosters, TheVolleyBeforeTheGameLeavesTheButtonAlone) {
  BoosterGame game;
  // This volley is a different action from the button's. It must not use up the one the player
  // still has.
  game.board.controller->ApplyAction(std::make_shared<puzzle::PreGameArrowVolleyActivateAction>());
  game.board.Rest();
  EXPECT_TRUE(game.Part("Boosters/Volley").Get<Button>()->CanInteract());
}

TEST(SuperBoosters, TheWandDarkensTheBoardWhileItSweeps) {
  BoosterGame game;
  game.board.controller->ApplyAction(std::make_shared<puzzle::PreGameWandActivateAction>());
  // The sweep still holds the dark at 2.9 seconds. By 3.7 the overlay must be switched off
  // entirely, not just faded.
  game.Wait(2.9);
  EXPECT_TRUE(game.IsDark());
  game.Wait(0.8);
  EXPECT_FALSE(game.board.Field().OverlayLayer()->IsEnabled());
}

TEST(Hint, ComesToAPlayerWhoWaitsAndChangesNothing) {
  BoosterGame game;
  // A twin without hints, from the same level and seed, which gets the same taps. Equal
  // fingerprints after each move show that the hint left the core untouched.
  puzzle::Game unhinted(BoosterGame::Seeded(), 7);
  const auto swelling = [&] {
    return std::ranges::count_if(game.board.world.All<RegularPieceView>(),
                                 [](auto* piece) { return !piece->HasBurst() && piece->Model->LocalScale().x > 1; });
  };
  for (int move = 0; move < 2; ++move) {
    // Nothing swells after 2.9 idle seconds, but by 4.2 at least two pieces do.
    game.Wait(2.9);
    EXPECT_EQ(swelling(), 0);
    game.Wait(1.3);
    EXPECT_GE(swelling(), 2);
    const auto cells = unhinted.Core().GameBoard().AllSlots();
    // A group of one cannot be played. Tapping it must not make the player wait for the hint all
    // over again, so 0.3 seconds are enough.
    const auto lone = std::ranges::find_if(
        cells, [](const auto* slot) { return slot->CurrentGroup && slot->CurrentGroup->Slots.size() == 1; });
    ASSERT_NE(lone, cells.end());
    unhinted.Tap((*lone)->Pos);
    game.board.Tap((*lone)->Pos);
    game.board.Rest();
    game.Wait(0.3);
    EXPECT_GE(swelling(), 2) << "after a tap that did nothing";
    const Vec2Int cell = puzzle::GreedyPlayer(unhinted);
    unhinted.Tap(cell);
    game.board.Tap(cell);
    // No frame has passed since the tap: the hint has to stop at once.
    EXPECT_EQ(swelling(), 0);
    game.board.Rest();
    EXPECT_EQ(game.State(), unhinted.Core().Fingerprint());
  }
  game.Press("Arrow");
  // As long as it took the hint to show above, so its absence is due to the armed booster.
  game.Wait(4.2);
  EXPECT_EQ(swelling(), 0) << "while a booster is armed";
}

}  // namespace
}  // namespace lumora
