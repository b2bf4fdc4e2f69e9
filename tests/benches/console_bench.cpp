// What a frame costs while a tester scrolls through a tree with 10,000 open rows: the whole frame, up to the lists that
// the graphics card is handed.
#include "engine/device/device.h"
#include "engine/widgets/scroll_view.h"
#include "game/game.h"
#include "sdk/content/config/testing.h"
#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"

namespace lumora {
namespace {

constexpr int Groups = 100, ValuesInEach = 99, ScrolledFrames = 300;

std::shared_ptr<const SpeedConfig> LargeConfig() {
  Json config = Json::Object();
  for (int group = 0; group < Groups; ++group) {
    Json values = Json::Object();
    for (int value = 0; value < ValuesInEach; ++value) values["value_" + std::to_string(value)] = Json(value * 1000);
    config["group_" + std::to_string(group)] = std::move(values);
  }
  return ConfigOf(config);
}

void OpenAll(BaseInfiniteScrollDataProvider& list) {
  for (size_t i = 0; i < list.Items().size(); ++i)
    if (const auto node = std::dynamic_pointer_cast<BaseTreeDataContainer>(list.Items()[i]))
      node->OnTreeNodeClick(true);
}

Frames ScrollTree() {
  Device::Current().shippedFiles = Device::FindShippedFiles();
  Game game({.firstScene = "", .monitoringPasswordHash = "", .config = LargeConfig()});
  World& world = game.world;
  ShowNothing(world);
  QVApi::Init(nullptr, {});
  game.Sdk().Get<MonitoringController>().ShowMonitoringDisplayWindow();
  world.Step(0.02);
  world.Step(0.02);
  InfiniteScrollView& list = *world.First<InfiniteScrollView>();
  OpenAll(*list.Provider());
  if (list.Provider()->Items().size() < 10'000) throw Disappointment("the tree is too small");
  world.Step(0.02);

  Frames frames;
  for (int i = 0; i < ScrolledFrames; ++i) {
    list.ScrollBy(i % 2 ? 150 : 3000);  // by a finger, and by a jump to rows that are all new
    frames.push_back(Watch(world, Player::FrameTime).at(0));
  }
  if (list.ScrollItems().size() < 10) throw Disappointment("the rows do not show");
  return frames;
}

const Measurement scrolling[] = {{"console/scrolling/average_frame", [] { return Average(ScrollTree()); }, 3},
                                 {"console/scrolling/slowest_frame", [] { return Slowest(ScrollTree()); }, 3}};

}  // namespace
}  // namespace lumora
