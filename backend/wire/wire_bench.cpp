// How fast typed values read and write, beside what one would write by hand with RapidJSON: an analytics event of 2 kB
// and a configuration tree of 1 MB, with its keys in the usual order and in another.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "backend/wire/codec.h"
#include "backend/wire/hand_written.h"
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

template <class T, class F>
void Reading(benchmark::State& state, const T& value, bool isShuffled, F read) {
  std::string json = ToJson(value);
  if (isShuffled) {
    Json tree = Json::Parse(json);
    std::minstd_rand random;
    Shuffle(tree, random);
    json = tree.Write();
  }
  // Maps keep the order of the text.
  if (ToJson(read(json)).size() != ToJson(FromJson<T>(ToJson(value))).size())
    state.SkipWithError("reads something else");
  for (auto _ : state) benchmark::DoNotOptimize(read(json));
  state.SetBytesProcessed(state.iterations() * json.size());
}

template <class T, class F>
void Writing(benchmark::State& state, const T& value, F write) {
  if (FromJson<T>(write(value)).wireType.count == 0) state.SkipWithError("writes something else");
  for (auto _ : state) benchmark::DoNotOptimize(write(value));
  state.SetBytesProcessed(state.iterations() * write(value).size());
}

const auto toJson = [](const auto& value) { return ToJson(value); };
const auto byHand = [](const auto& value) { return hand_written::Write(value); };

BENCHMARK_CAPTURE(Reading, event, Event(), false, FromJson<ClientEvent>)->Name("wire/event/read");
BENCHMARK_CAPTURE(Reading, eventByHand, Event(), false, hand_written::ReadEvent)->Name("wire/event/read by hand");
BENCHMARK_CAPTURE(Reading, shuffledEvent, Event(), true, FromJson<ClientEvent>)->Name("wire/event/read shuffled");
BENCHMARK_CAPTURE(Reading, shuffledEventByHand, Event(), true, hand_written::ReadEvent)
    ->Name("wire/event/read shuffled by hand");
BENCHMARK_CAPTURE(Writing, event, Event(), toJson)->Name("wire/event/write");
BENCHMARK_CAPTURE(Writing, eventByHand, Event(), byHand)->Name("wire/event/write by hand");
BENCHMARK_CAPTURE(Reading, tree, Tree(), false, FromJson<NodeGroup>)->Name("wire/tree/read");
BENCHMARK_CAPTURE(Reading, treeByHand, Tree(), false, hand_written::ReadTree)->Name("wire/tree/read by hand");
BENCHMARK_CAPTURE(Reading, shuffledTree, Tree(), true, FromJson<NodeGroup>)->Name("wire/tree/read shuffled");
BENCHMARK_CAPTURE(Reading, shuffledTreeByHand, Tree(), true, hand_written::ReadTree)
    ->Name("wire/tree/read shuffled by hand");
BENCHMARK_CAPTURE(Writing, tree, Tree(), toJson)->Name("wire/tree/write");
BENCHMARK_CAPTURE(Writing, treeByHand, Tree(), byHand)->Name("wire/tree/write by hand");

}  // namespace
}  // namespace lumora::backend
