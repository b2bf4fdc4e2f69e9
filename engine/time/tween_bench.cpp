#include <benchmark/benchmark.h>

#include "engine/objects/world.h"
#include "engine/time/tween.h"

namespace lumora {
namespace {

// One frame of a batch in which 500 pieces fall at the same time, each with its bounce.
void TweenFrame(benchmark::State& state) {
  World world;
  Tweens& tweens = world.Use<Tweens>();
  Object& board = world.Create("board");
  Tween batch = tweens.Timeline();
  for (int i = 0; i < 500; ++i) {
    Object& piece = world.Create("piece", &board);
    Tween fall = tweens.Timeline();
    fall.Append(tween::Move(piece, {1, 1}, 1e9)).Append(tween::Move(piece, {1, 2}, 0.1));
    batch.Insert(0.001 * i, fall);
  }
  for (int i = 0; i < 10; ++i) world.Step(0.1);
  for (auto _ : state) world.Step(0.01);
}
BENCHMARK(TweenFrame)->Name("engine/tween/frame");

// Making such a batch, and everything that happens until it ends.
void TweenBatch(benchmark::State& state) {
  World world;
  Tweens& tweens = world.Use<Tweens>();
  Object& piece = world.Create("piece");
  for (auto _ : state) {
    Tween batch = tweens.Timeline();
    for (int i = 0; i < 500; ++i) {
      Tween fall = tweens.Timeline();
      fall.Append(tween::Move(piece, {1, 1}, 0.05)).Append(tween::Move(piece, {1, 2}, 0.1));
      batch.Insert(0.0001 * i, fall);
    }
    while (batch.IsActive()) world.Step(0.02);
  }
}
BENCHMARK(TweenBatch)->Name("engine/tween/batch");

}  // namespace
}  // namespace lumora
