#include <benchmark/benchmark.h>

#include "engine/navigation/test_house.h"

namespace lumora {
namespace {

// From one corner of the house to the opposite one upstairs.
void PathThroughTheHouse(benchmark::State& state) {
  TestHouse house;
  house.Furnish(1);
  const auto walk = [&] { return house.navigation.Path(house.At(0, 0), house.At(59, 59, house.Up)); };
  if (!walk().arrives) return state.SkipWithError("there is no way");
  for (auto _ : state) benchmark::DoNotOptimize(walk());
}
BENCHMARK(PathThroughTheHouse)->Name("engine/navigation/path")->Unit(benchmark::kMillisecond);

void MeshAfterAChange(benchmark::State& state) {
  TestHouse house;
  house.Furnish(1);
  for (auto _ : state) {
    house.furniture[0]->SetActive(!house.furniture[0]->IsActive());
    benchmark::DoNotOptimize(house.navigation.Nearest(house.At(0, 0), 2));
  }
}
BENCHMARK(MeshAfterAChange)->Name("engine/navigation/mesh_made_anew")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
