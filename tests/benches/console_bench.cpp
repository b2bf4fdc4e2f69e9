// What a frame costs while a tester scrolls through a tree with 10,000 open rows: the whole frame, up to the lists that
// the graphics card is handed.
#include <benchmark/benchmark.h>

#include <algorithm>

#include "base/processor_time.h"
#include "engine/device/device.h"
#include "engine/draw/drawing.h"
#include "engine/draw/null_display.h"
#include "engine/widgets/scroll_view.h"
#include "game/game.h"
#include "sdk/content/config/testing.h"
#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/monitoring_controller.h"

namespace lumora {
namespace {

constexpr int Groups = 100, ValuesInEach = 99, ScrolledFrames = 300;

Json LargeConfig() {
  Json config = Json::Object();
  for (int group = 0; group < Groups; ++group) {
    Json values = Json::Object();
    for (int value = 0; value < ValuesInEach; ++value) values["value_" + std::to_string(value)] = Json(value * 1000);
    config["group_" + std::to_string(group)] = std::move(values);
  }
  return ConfigDocument(config);
}

void OpenAll(BaseInfiniteScrollDataProvider& list) {
  for (size_t i = 0; i < list.Items().size(); ++i)
    if (const auto node = std::dynamic_pointer_cast<BaseTreeDataContainer>(list.Items()[i]))
      node->OnTreeNodeClick(true);
}

void ScrollTree(benchmark::State& state, bool isSlowest) {
  Device::Current().shippedFiles = Device::FindShippedFiles();
  for (auto _ : state) {
    Game game({.firstScene = "", .monitoringPasswordHash = "", .config = LargeConfig()});
    World& world = game.world;
    world.Use<Drawing>().display = std::make_shared<NullDisplay>();
    QVApi::Init(nullptr, {});
    game.Sdk().Get<MonitoringController>().ShowMonitoringDisplayWindow();
    world.Step(0.02);
    world.Step(0.02);
    InfiniteScrollView& list = *world.First<InfiniteScrollView>();
    OpenAll(*list.Provider());
    if (list.Provider()->Items().size() < 10'000) state.SkipWithError("The tree is too small");
    world.Step(0.02);

    double sum = 0, slowest = 0;
    for (int frame = 0; frame < ScrolledFrames; ++frame) {
      list.ScrollBy(frame % 2 ? 150 : 3000);  // by a finger, and by a jump to rows that are all new
      const double start = SecondsOfThisThread();
      world.Step(1.0 / 60);
      const double took = SecondsOfThisThread() - start;
      sum += took;
      slowest = std::max(slowest, took);
    }
    if (list.ScrollItems().size() < 10) state.SkipWithError("The rows do not show");
    state.SetIterationTime(isSlowest ? slowest : sum / ScrolledFrames);
  }
}
BENCHMARK_CAPTURE(ScrollTree, average, false)
    ->Name("console/scrolling/average_frame")
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ScrollTree, slowest, true)
    ->Name("console/scrolling/slowest_frame")
    ->UseManualTime()
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
