// How long the program takes to its first frame and to its end, beside a bare window of SDL. tests/waits_bench.cpp
// tells the way to the map.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

namespace lumora {
namespace {

void Run(benchmark::State& state, const std::string& program) {
  const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  for (auto _ : state)
    if (std::system((folder / program).c_str()) != 0) state.SkipWithError("the program failed");
}

void OneFrame(benchmark::State& state) {
  const std::filesystem::path data = std::filesystem::temp_directory_path() / "lumora_start_bench";
  Run(state, "lumora --headless --size 1080x1920 --frames 1 --data " + data.string());
  std::filesystem::remove_all(data);
}
BENCHMARK(OneFrame)->Name("start/first_frame")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Run, bare, "bare_window")->Name("start/bare_window")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
