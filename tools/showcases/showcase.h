#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "puzzle/animations/animation.h"
#include "puzzle/core/matching/match_pattern.h"
#include "puzzle/pieces/testing.h"

// A showcase shows what no tile-tap level can: a small board and a script, played by the real rules on the real board
// view. It is one function in a file of this folder, and one line in the list of showcases.cpp:
//
//   Showcase SwapShowcase() {
//     return {.name = "swap",
//             .board = {"RGB",  //
//                       "GBR"},
//             .script = [](Show& show) { show.Do(puzzle::SwipeAction({0, 0}, {1, 0})); }};
//   }
//
// `film --showcase swap OUT.png` draws it.
namespace lumora {

class Show;

struct Showcase {
  std::string name;

  // --- its level, in the short form of puzzle/level/sources/level_source.h. R G B Y P are pieces of these colours.
  std::vector<std::string> board;
  std::string legend = "";             // for further letters: R"("*": "Bomb", "n": ["ChipRed", "Net"])"
  std::string goals = R"("Red": 99)";  // what can be enchanted, too
  std::function<void(puzzle::Match3Core&)> managers = {};  // registers those that tile-tap levels lack

  std::function<void(Show&)> script;
  bool isOnlyShown = false;  // it hands results to the view that leave another board there than the rules hold
};

const std::vector<Showcase>& Showcases();
std::vector<std::string> ShowcaseNames();
const Showcase& FindShowcase(const std::string& name);  // throws std::runtime_error, which lists the names

// One showcase on its way. Every step of a script returns when the board is at rest again, and throws
// std::runtime_error when it never is.
class Show {
 public:
  explicit Show(const Showcase& showcase, const TestBoard::Bindings& bind = TestBoard::GameAnimations,
                std::shared_ptr<World> world = TestBoard::WorldWithContent());

  // The whole script, and a moment for what still flies. `afterFrame` may throw to end it early.
  void Play(std::function<void()> afterFrame = {});

  // --- through the rules
  template <std::derived_from<puzzle::IAction> Action>
  void Do(Action action) {
    Apply(std::make_shared<Action>(std::move(action)));
  }
  void Tap(Vec2Int cell) { Do(puzzle::ChipClickAction(cell)); }
  void Hit(Vec2Int cell) { Do(puzzle::DestroyChipAction(cell)); }

  // --- as in swap-and-match levels
  using Events = std::function<void(puzzle::Match3GameBoard&, puzzle::GameBoardResults&)>;
  void Happen(Events queue);     // any events of the board, as one action
  void Move(Events queue = {});  // the same as a successful move: the managers hear it begin and settle
  // For both: show.Move(show.Match({{0, 0}, {1, 0}, {2, 0}})). The points are those for the star meter.
  Events Match(std::vector<Vec2Int> cells, std::string shape = "", int points = 0);

  // --- straight to the view; times in milliseconds
  template <class Result>
  void Hand(Result result, int start = 0, int duration = 0, BaseAnimation* instead = nullptr) {
    HandOver(puzzle::ViewResultOf<Result>{{&puzzle::ViewResultOf<Result>::kType, start, duration}, result}, instead);
  }

  void Wait(double seconds);

  TestBoard board;

 private:
  void Apply(std::shared_ptr<puzzle::IAction> action);
  void HandOver(const puzzle::ViewResult& result, BaseAnimation* instead);
  void StepWhile(const std::function<bool()>& isBusy);

  const Showcase& showcase;
  std::function<void()> afterFrame;
  puzzle::MatchPattern pattern;
  int matchId = 0;
};

}  // namespace lumora
