// How long the program takes for its first frame, which shows a picture, and for the loading screen, which is the next;
// and a bare window of SDL for its own: all from the start to the end of a process. tests/benches/waits_bench.cpp tells
// the way to the map.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <vector>

namespace lumora {
namespace {

double SecondsOf(const std::string& program, int lastFrame = 1) {
  const std::filesystem::path folder = std::filesystem::relative("/proc/self/exe").parent_path();
  const std::string command = "LAST_FRAME=" + std::to_string(lastFrame) +
                              " LD_PRELOAD=" + (folder / "libfirst_frame_ends.so ").string() +
                              (folder / program).string();
  const auto start = std::chrono::steady_clock::now();
  if (std::system(command.c_str()) != 0) throw std::runtime_error("the program failed");
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

struct Starts {
  double game = 0, loading = 0, bare = 0;
};

// In turns, so that all find the machine equally busy.
const Starts& Medians() {
  static const Starts medians = [] {
    constexpr int Turns = 15;
    const std::filesystem::path data = std::filesystem::temp_directory_path() / "lumora_start_bench";
    const std::string program = "lumora --headless --size 1080x1920 --frames 1 --data " + data.string();
    std::vector<double> game, loading, bare;
    for (int turn = 0; turn < Turns; ++turn) {
      game.push_back(SecondsOf(program));
      loading.push_back(SecondsOf(program, 2));
      bare.push_back(SecondsOf("bare_window"));
    }
    std::filesystem::remove_all(data);
    for (auto* all : {&game, &loading, &bare}) std::ranges::sort(*all);
    return Starts{game[Turns / 2], loading[Turns / 2], bare[Turns / 2]};
  }();
  return medians;
}

template <double Starts::*which>
void Start(benchmark::State& state) {
  for (auto _ : state) state.SetIterationTime(Medians().*which);
}
void Once(benchmark::internal::Benchmark* bench) {
  bench->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
}
BENCHMARK(Start<&Starts::game>)->Name("start/first_frame")->Apply(Once);
BENCHMARK(Start<&Starts::loading>)->Name("start/loading_screen")->Apply(Once);
BENCHMARK(Start<&Starts::bare>)->Name("start/bare_window")->Apply(Once);

}  // namespace
}  // namespace lumora
