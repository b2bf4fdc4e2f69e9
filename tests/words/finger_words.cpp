#include "engine/device/input.h"
#include "game/game.h"
#include "tests/players/random_player.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {
namespace {

Vec2 Place(const Blanks& with, size_t first) {
  return {static_cast<float>(with.Number(first)), static_cast<float>(with.Number(first + 1))};
}

void TouchBoth(GameRun& run, Vec2 one, Vec2 other) {
  Input& input = run.GetGame().world.Use<Input>();
  input.TouchDown(0, one), input.TouchDown(1, other);
  run.GetPlayer().Wait(0.05);
  input.TouchUp(0, one), input.TouchUp(1, other);
  run.GetPlayer().Wait(0.05);
}

}  // namespace

std::span<const Word> FingerWords() {
  using Run = GameRun&;
  using With = const Blanks&;
  static constexpr Word All[] = {
      {"touch X Y", "this pixel of the screen, from its lower left corner, whatever is there",
       [](Run run, With with) { run.GetPlayer().Touch(Place(with, 0)); }},
      {"touch X Y and X Y", "likewise, with two fingers at once",
       [](Run run, With with) { TouchBoth(run, Place(with, 0), Place(with, 2)); }},
      {"hold X Y", "likewise, for a long press",
       [](Run run, With with) { run.GetPlayer().Touch(Place(with, 0), 1.5); }},
      {"drag X Y to X Y", "likewise", [](Run run, With with) { run.GetPlayer().Drag(Place(with, 0), Place(with, 2)); }},
      {"find a level", "by taps, from wherever the player is: one starts, or he is told that none or no life is left",
       [](Run run, With) { FindALevel(run); }},
  };
  return All;
}

}  // namespace lumora
