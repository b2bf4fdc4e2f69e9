#include <map>

#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "game/game.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {
namespace {

void Swipe(GameRun& run, const std::string& direction) {
  static const std::map<std::string, Vec2> Ways{
      {"up", {0, 1}}, {"down", {0, -1}}, {"left", {-1, 0}}, {"right", {1, 0}}};
  constexpr int Moves = 6;
  World& world = run.GetGame().world;
  const Vec2 middle = world.Use<Drawing>().ScreenSize() / 2, way = Ways.at(direction) * middle.x / Moves;
  Input& input = world.Use<Input>();
  input.TouchDown(0, middle - way * 3);
  for (int move = -2; move <= 3; ++move) {
    run.GetPlayer().Wait(0.02);
    input.TouchMove(0, middle + way * move);
  }
  input.TouchUp(0, middle + way * 3);
  run.GetPlayer().Wait(0.2);
}

}  // namespace

std::span<const Word> ConsoleWords() {
  static constexpr Word All[] = {
      {"console password TEXT", "lets the testers' console open; stands where profile may",
       [](GameRun& run, const Blanks& with) { run.SetConsolePassword(with.Text()); }, Word::Setting},
      {"swipe WORD", "up, down, left or right, quickly, through the middle of the screen",
       [](GameRun& run, const Blanks& with) { Swipe(run, with.Text()); }},
  };
  return All;
}

}  // namespace lumora
