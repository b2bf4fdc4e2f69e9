// How fast typed values read and write: an analytics event of 2 kB and a configuration tree of 1 MB, with its keys in
// the usual order and in another.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "backend/api/pelagon_common.h"
#include "backend/api/whirlo.h"
#include "backend/wire/codec.h"
#include "base/json.h"

namespace lumora::backend {
namespace {

using pelagon::common::Node;
using pelagon::common::NodeGroup;
using pelagon::common::NodeVar;
using whirlo::ClientEvent;

ClientEvent Event() {
  ClientEvent event{.DeviceSessions = 41,
                    .DeviceIdType = "androidId",
                    .DeviceDays = 12,
                    .Online = true,
                    .Timezone = 180,
                    .AppVersion = "4.17.2",
                    .EventAt = DateTime(2024, 3, 5, 14, 7, 9, 123, DateTime::Kind::Utc),
                    .EventID = 1207,
                    .EventDate = {2024, 3, 5},
                    .DeviceId = "0f8fad5b-d9cb-469f-a165-70867728950e"};
  for (const char* name :
       {"level_name", "screen", "source", "placement", "segment", "ab_group", "country", "language"}) {
    event.Varchars[name] = "a value of " + std::string(name);
    event.Varchars[name + std::string("_details")] = "something longer that is said about the " + std::string(name);
  }
  for (int i = 0; i < 20; ++i) event.Int4s["counter_" + std::to_string(i)] = i * 977;
  for (int i = 0; i < 12; ++i) event.Int8s["balance_" + std::to_string(i)] = int64_t{i} * 1'000'000'007;
  for (int i = 0; i < 10; ++i) event.Doubles["duration_" + std::to_string(i)] = i * 0.25;
  event.Datetimes["installed_at"] = event.EventAt;
  return event;
}

NodeGroup Tree() {
  NodeGroup tree{.Name = "root", .Id = "0"};
  for (int g = 0; g < 230; ++g) {
    NodeGroup group{.Name = "module_" + std::to_string(g), .Id = std::to_string(g * 100)};
    for (int i = 0; i < 50; ++i) {
      const NodeVar values[] = {NodeVar::nin{{i}}, NodeVar::nst{{"text of the setting"}}, NodeVar::ndb{{i * 0.25}},
                                NodeVar::nbo{{i % 2 == 0}}, NodeVar::nlo{{int64_t{i} * 10'000'000'000}}};
      group.Children.push_back(Node::va{{.Name = "setting_" + std::to_string(i),
                                         .Hidden = i % 10 == 0 ? std::optional(true) : std::nullopt,
                                         .Id = std::to_string(g * 100 + i),
                                         .Value = values[i % 5]}});
    }
    tree.Children.push_back(Node::gr{std::move(group)});
  }
  return tree;
}

void Shuffle(Json& json, std::minstd_rand& random) {
  if (json.IsList()) {
    for (Json& item : json.Items()) Shuffle(item, random);
  } else if (json.IsObject()) {
    std::ranges::shuffle(json.Members(), random);
    for (Json::Member& member : json.Members()) Shuffle(member.value, random);
  }
}

template <class T>
void Reading(benchmark::State& state, const T& value, bool isShuffled) {
  std::string json = ToJson(value);
  if (isShuffled) {
    Json tree = Json::Parse(json);
    std::minstd_rand random;
    Shuffle(tree, random);
    json = tree.Write();
  }
  for (auto _ : state) benchmark::DoNotOptimize(FromJson<T>(json));
  state.SetBytesProcessed(state.iterations() * json.size());
}

template <class T>
void Writing(benchmark::State& state, const T& value) {
  for (auto _ : state) benchmark::DoNotOptimize(ToJson(value));
  state.SetBytesProcessed(state.iterations() * ToJson(value).size());
}

BENCHMARK_CAPTURE(Reading, event, Event(), false)->Name("wire/event/read");
BENCHMARK_CAPTURE(Reading, shuffledEvent, Event(), true)->Name("wire/event/read shuffled");
BENCHMARK_CAPTURE(Writing, event, Event())->Name("wire/event/write");
BENCHMARK_CAPTURE(Reading, tree, Tree(), false)->Name("wire/tree/read");
BENCHMARK_CAPTURE(Reading, shuffledTree, Tree(), true)->Name("wire/tree/read shuffled");
BENCHMARK_CAPTURE(Writing, tree, Tree())->Name("wire/tree/write");

}  // namespace
}  // namespace lumora::backend
