/*
 * Frames are timed by the processor time of the calling thread, either by stepping the world here
 * or by listening while somebody else steps it. Each run of a game has a folder named after the
 * process, emptied before and removed after. The peak of memory comes from the kernel and can be
 * set back between measurements.
 */
#include "tests/benches/measured_game.h"

#include <malloc.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "base/processor_time.h"
#include "game/game.h"

namespace lumora {

void KeepQuicker(Frames& best, const Frames& other) {
  std::ranges::transform(best, other, best.begin(), [](double a, double b) { return std::min(a, b); });
}

Frames Watch(World& world, double seconds) {
  Frames frames(static_cast<size_t>(seconds / Player::FrameTime));
  for (double& frame : frames) {
    const double start = SecondsOfThisThread();
    world.Step(Player::FrameTime);
    frame = SecondsOfThisThread() - start;
  }
  return frames;
}

FrameWatch::FrameWatch(World& world) {
  // The callbacks share the state itself, so one that is still posted when the watch is gone
  // writes to living memory. A start of 0 means that no frame has been seen from its beginning
  // yet.
  const auto awaitNext = [&world, state = state] { world.Post([state] { state->start = SecondsOfThisThread(); }); };
  ending = world.On(Phase::End, [state = state, awaitNext] {
    if (state->start > 0) state->frames.push_back(SecondsOfThisThread() - state->start);
    awaitNext();
  });
  awaitNext();
}

double GreatestMemory() {
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
  return 0;
}

void ForgetGreatestMemory() {
  malloc_trim(0);
  std::ofstream("/proc/self/clear_refs") << 5;
}

void WithNewPlayer(const std::function<void(GameRun&)>& play) {
  const auto folder = std::filesystem::temp_directory_path() / ("lumora_bench" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);  // of one who was given up
  {
    GameRun run(folder, DateTime(2026, 1, 1));
    play(run);
  }
  std::filesystem::remove_all(folder);
}

}  // namespace lumora
