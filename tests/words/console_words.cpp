#include <map>

#include "engine/draw/drawing.h"
#include "game/game.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {
namespace {

void Swipe(GameRun& run, const std::string& direction) {
  static const std::map<std::string, Vec2> Ways{
      {"up", {0, 1}}, {"down", {0, -1}}, {"left", {-1, 0}}, {"right", {1, 0}}};
  const Vec2 middle = run.GetGame().world.Use<Drawing>().ScreenSize() / 2, half = Ways.at(direction) * middle.x / 2;
  run.GetPlayer().Drag(middle - half, middle + half);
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
