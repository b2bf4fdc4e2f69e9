/*
 * Turns a Showcase into a level, builds a test board from it and plays the script. Steps go one of
 * two ways: Apply sends an action through the rules and waits for the core, while HandOver gives a
 * result to an animation and waits for its sequence. Both, like Wait, end in StepWhile, where the
 * frames pass and the watcher is called.
 */
#include "tools/showcases/showcase.h"

#include <stdexcept>

#include "puzzle/features/obstacles/testing.h"
#include "puzzle/level/sources/level_source.h"

namespace lumora {
namespace {

// Goals and legend come without their outer braces, which are added here. A colour's first letter
// gets a default only if the board uses it and the legend lacks it: R becomes ChipRed.
std::shared_ptr<puzzle::Match3Level> LevelOf(const Showcase& showcase) {
  Json level = Json::Parse(R"({"moves": 30, "seed": 1, "colours": ["Red", "Green", "Blue", "Yellow", "Purple"]})");
  level["name"] = showcase.name;
  level["goals"] = Json::Parse('{' + showcase.goals + '}');
  level["legend"] = Json::Parse('{' + showcase.legend + '}');
  std::string rows;
  for (const std::string& row : showcase.board) rows += (rows.empty() ? "" : ",") + Json(row).Write();
  level["board"] = Json::Parse('[' + rows + ']');
  for (const std::string colour : {"Red", "Green", "Blue", "Yellow", "Purple"})
    if (const std::string letter = colour.substr(0, 1); rows.find(letter) != rows.npos && !level["legend"].Find(letter))
      level["legend"][letter] = "Chip" + colour;
  return puzzle::ReadAnyLevel(level);
}

}  // namespace

// Keeps a reference to the showcase, not a copy, so the caller's object must outlive the Show.
// SwapCycle is registered here because Move looks it up.
Show::Show(const Showcase& showcase, const TestBoard::Bindings& bind, std::shared_ptr<World> world)
    : board(TestBoard::WithContent(LevelOf(showcase), bind, std::move(world))), showcase(showcase) {
  board.controller->GetCore().RegisterManager<puzzle::SwapCycle>();
  if (showcase.managers) showcase.managers(board.controller->GetCore());
}

void Show::Play(std::function<void()> watch) {
  constexpr double FirstLook = 0.1, LastFlights = 1;
  StepWhile([this] { return board.controller->CoreIsBusy(); });
  // Set after the board has settled, so a first Play does not show that part to the watcher. It
  // stays set afterwards, and later waits call it too.
  afterFrame = std::move(watch);
  Wait(FirstLook);
  showcase.script(*this);
  Wait(LastFlights);
}

void Show::StepWhile(const std::function<bool()>& isBusy) {
  constexpr double Patience = 60;
  // Asks before each step, so a board at rest gets no frame. The 60 seconds are those of the
  // world's clock.
  for (const double end = board.world.clock.now + Patience; isBusy();) {
    if (board.world.clock.now > end) throw std::runtime_error("The showcase " + showcase.name + " never comes to rest");
    board.Step();
    if (afterFrame) afterFrame();
  }
}

void Show::Wait(double seconds) {
  StepWhile([this, end = board.world.clock.now + seconds] { return board.world.clock.now < end; });
}

// --- through the rules

void Show::Apply(std::shared_ptr<puzzle::IAction> action) {
  board.controller->ApplyAction(std::move(action));
  StepWhile([this] { return board.controller->CoreIsBusy(); });
}

void Show::Happen(Events queue) { Do(puzzle::EventsAction<Events>(std::move(queue))); }

void Show::Move(Events queue) {
  // Set before the events are applied, so that they run as part of a move that has begun.
  board.controller->GetCore().Manager<puzzle::SwapCycle>().move = puzzle::SwapCycle::Begins;
  Happen([&](puzzle::Match3GameBoard& cells, puzzle::GameBoardResults& results) {
    if (queue) return queue(cells, results);
    results.AddEvent<puzzle::ChipGone>(cells.AllSlots().front(), 0);  // a turn needs some event
  });
}

// Only prepares the events; Happen or Move runs them later, which is why the cells are copied. The
// event gets a pointer to `pattern`, a member because it must outlive the lambda; the next match
// overwrites it.
Show::Events Show::Match(std::vector<Vec2Int> cells, std::string shape, int points) {
  return [=, this](puzzle::Match3GameBoard& all, puzzle::GameBoardResults& results) {
    std::vector<puzzle::Match3Slot*> slots;
    for (const Vec2Int cell : cells) slots.push_back(all[cell]);
    pattern.Name = shape;
    pattern.MatchMeterPoints = points;
    results.AddEvent<puzzle::SuccessMatchEvent>(slots, 0, &pattern, ++matchId);
    results.AddEvent<puzzle::ChipMatched>(slots, 0);
  };
}

// --- straight to the view

void Show::HandOver(const puzzle::ViewResult& result, BaseAnimation* instead) {
  BaseAnimation* animation = instead ? instead : board.container->Get<IAnimationFactory>()->Create(result);
  // A result for which there is no animation passes without a frame.
  if (!animation) return;
  const Tween batch = CreateAndStoreNewSequence(board.Field());
  animation->AddToSequence(batch, result, board.Field());
  StepWhile([&] { return batch.IsActive(); });
}

}  // namespace lumora
