#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_meter.h"
#include "puzzle/pieces/boosters/bomb_drops.h"
#include "puzzle/pieces/boosters/stars.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

// As wide as the wand believes every board to be.
std::vector<std::string> BoosterBoard() {
  // Cells are {x, y} and y counts from the bottom row, so {2, 3} is the first of the two
  // neighbouring R in "GPRRYGB" and {0, 1} begins the three R in "RRRYGPG".
  return {"RGBYRPG",  //
          "BRYGBRY",  //
          "GPRRYGB",  //
          "YBGPRBR",  //
          "RRRYGPG",  //
          "BGYBRYB"};
}

// In swap-and-match levels the star meter has its turn after a move; here the script says when.
class StarPhase : public puzzle::ManagerComponent {
 public:
  static void Describe(puzzle::ComponentClass& is) {
    is.Named("Showcase.StarPhase");
    is.Handles<&StarPhase::Begin>();
  }
  bool isDue = false;

 private:
  void Begin(const puzzle::GameBoardProcessFinishedEvent&) {
    // Reading the flag also clears it, so one request starts the star state once, however often
    // the board finishes processing afterwards.
    if (std::exchange(isDue, false)) Queue<puzzle::StartGlintStarStateEvent>();
  }
};

// For boosters that need a target: the action runs first, and the tap after the wait picks the
// cell. The cell is captured by value because the script is played after this function has
// returned.
template <class Action>
Showcase Aimed(const char* name, Vec2Int cell) {
  return {.name = name, .board = BoosterBoard(), .script = [=](Show& show) {
            show.Do(Action());
            show.Wait(1);
            show.Tap(cell);
          }};
}

template <class Action>
Showcase AtOnce(const char* name) {
  return {.name = name, .board = BoosterBoard(), .script = [](Show& show) { show.Do(Action()); }};
}

}  // namespace

// The taps take a group along, so that star and bomb find pieces gone.
Showcase SuperStarShowcase() { return Aimed<puzzle::SuperGlintStarActivateAction>("super_star", {2, 3}); }
Showcase SuperBombShowcase() { return Aimed<puzzle::SuperGlintBombActivateAction>("super_bomb", {2, 3}); }
// Unlike the two above it, this tap hits a lone Y, with no equal neighbour.
Showcase SuperArrowShowcase() { return Aimed<puzzle::SuperGlintArrowActivateAction>("super_arrow", {4, 3}); }
Showcase SuperVolleyShowcase() { return AtOnce<puzzle::SuperGlintVolleyActivateAction>("super_volley"); }

Showcase PreGameWandShowcase() { return AtOnce<puzzle::PreGameWandActivateAction>("pre_game_wand"); }
Showcase PreGameVolleyShowcase() { return AtOnce<puzzle::PreGameArrowVolleyActivateAction>("pre_game_volley"); }

Showcase StarMeterShowcase() {
  return {.name = "star_meter",
          .board = BoosterBoard(),
          .managers =
              [](puzzle::Match3Core& core) {
                // Both are needed: the first is the star meter's own manager, the second queues
                // the event that gives it its turn.
                core.RegisterManager<puzzle::GlintStarManager>();
                core.RegisterManager<StarPhase>();
              },
          .script =
              [](Show& show) {
                // The pair of R in the fourth row from the bottom goes first and then the three in
                // the second row. The second match lies below the first, so its cells have not
                // moved.
                show.Move(show.Match({{2, 3}, {3, 3}}, "", 45));
                show.Move(show.Match({{0, 1}, {1, 1}, {2, 1}}, "", 55));
                show.Wait(0.3);
                // Set only after both moves and the wait, so that a board that finishes during
                // them does not start the stars early.
                show.board.controller->GetCore().Manager<StarPhase>().isDue = true;
                show.Happen([](auto&, auto&) {});
              }};
}

Showcase BombDropShowcase() {
  return {.name = "bomb_drop", .board = BoosterBoard(), .script = [](Show& show) {
            show.Hand(BombDropResult{.Pos = {3, 2}});
          }};
}

Showcase StarOverlayShowcase() {
  return {.name = "star_overlay", .board = BoosterBoard(), .script = [](Show& show) {
            // The same five R that the star meter's script matches, in two groups.
            const Vec2Int cells[] = {{0, 1}, {1, 1}, {2, 1}, {2, 3}, {3, 3}};
            show.Hand(SlotsOverlayBySuperGlintStarResult{.Slots = cells});
            show.Hand(SlotsOverlayBySuperGlintStarResult{.Delay = 500});
          }};
}

}  // namespace lumora
