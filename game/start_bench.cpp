// How long the player waits: from the start of the program to its first frame, and to the map.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "engine/device/device.h"
#include "engine/services/container.h"
#include "framework/contracts/popups.h"
#include "game/game.h"

namespace lumora {
namespace {

int FramesToMap() {
  Device::Current().shippedFiles = Device::FindShippedFiles();
  Game game;
  int frames = 0;
  const auto popups = game.world.PersistentScene().container->Get<IPopupViewManager>();
  while (!popups->IsPopups()) game.world.Step(1.0 / 60), ++frames;  // the welcome, over the map
  return frames;
}

void RunProgram(benchmark::State& state, int frames) {
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "lumora";
  const std::string data = std::filesystem::temp_directory_path() / "lumora_start_bench";
  const std::string command =
      program.string() + " --headless --size 1080x1920 --data " + data + " --frames " + std::to_string(frames);
  for (auto _ : state)
    if (std::system(command.c_str()) != 0) state.SkipWithError("the program failed");
  std::filesystem::remove_all(data);
}
BENCHMARK_CAPTURE(RunProgram, first_frame, 1)->Name("start/first_frame")->Unit(benchmark::kMillisecond);

void ToTheMap(benchmark::State& state) { RunProgram(state, FramesToMap()); }
BENCHMARK(ToTheMap)->Name("start/map")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
