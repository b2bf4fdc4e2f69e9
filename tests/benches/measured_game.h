#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <numeric>
#include <vector>

#include "base/event.h"
#include "engine/draw/drawing.h"
#include "engine/native/test_card/test_card.h"
#include "engine/objects/world.h"
#include "tests/runs/game_run.h"

// What benches of the whole game share. They measure the processor time of its thread up to the calls to the graphics
// card: a slow card, a slow network and other programs don't count.
namespace lumora {

using Frames = std::vector<double>;  // seconds of each

inline double Average(const Frames& frames) {
  return std::reduce(frames.begin(), frames.end()) / double(frames.size());
}
inline double Slowest(const Frames& frames) { return std::ranges::max(frames); }

// Of two games that went the same way: what is slow in one of them only was other programs' doing.
void KeepQuicker(Frames& best, const Frames& other);

Frames Watch(World& world, double seconds);

// Every frame from now on, whoever steps the game.
class FrameWatch {
 public:
  explicit FrameWatch(World& world);
  const Frames& Seen() const { return state->frames; }

 private:
  struct State {
    double start = 0;
    Frames frames;
  };
  const std::shared_ptr<State> state = std::make_shared<State>();
  Subscription ending;
};

// From now on, on a card that only counts; else a window's driver would paint.
inline void ShowNothing(World& world) {
  Drawing& drawing = world.Use<Drawing>();
  drawing.display = TestCard::Screen(drawing.ScreenSize());
}

// Of this process, in MB, since it was forgotten.
double GreatestMemory();
void ForgetGreatestMemory();

// Plays with a new player's data, which is gone afterwards.
void WithNewPlayer(const std::function<void(GameRun&)>& play);

}  // namespace lumora
