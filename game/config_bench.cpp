// What the configuration costs: to load it, and to read a value.
#include <benchmark/benchmark.h>

#include "backend/local/local_backend.h"
#include "engine/assets/assets.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/content/experiments/testing.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

// ReadConfigValue cuts this path at its last dot, which leaves the group
// "gameplay.out_of_moves.first_offer".
constexpr std::string_view OfferMoves = "gameplay.out_of_moves.first_offer.moves_to_add";

// The text is returned as a copy, so it outlives the World made here. Missing content throws, so
// that no benchmark measures an empty document.
std::string ShippedConfigText() {
  World world;
  Assets& assets = world.Use<Assets>();
  assets.classes.Add<TextScriptableObject>();
  assets.OpenResources(Device::FindShippedFiles() / "resources");
  const auto config = assets.Load<TextScriptableObject>("Config/DefaultConfig");
  return config ? config->Text : throw std::runtime_error("The game's content is missing");
}

// Fifty modules of twenty groups, each with five values of the usual kinds.
std::string LargeConfigText() {
  const Json values = Json::Parse(
      R"({"amount": 25, "price_amount": 900, "is_enabled": true, "weight": 0.25, "reward_id": "chest_of_the_week"})");
  Json plain;
  // 50 modules with 20 groups of 5 values make the 5000 in the benchmark's name. One of the paths
  // is module_config_3.entries.entry_7.amount.
  for (int module = 0; module < 50; ++module)
    for (int group = 0; group < 20; ++group)
      plain["module_config_" + std::to_string(module)]["entries"]["entry_" + std::to_string(group)] = values;
  return ConfigDocument(plain).Write();
}

// With the end of the document before it.
void LoadConfig(benchmark::State& state, std::string (*makeText)()) {
  // Made once before the loop, so that the time covers parsing, setting up and recalculating, but
  // not the making of the text.
  const std::string text = makeText();
  TestDevice phone;
  phone.Start();
  const auto tree = std::make_shared<ConfigTree>(phone.Use(), nullptr);
  for (auto _ : state) {
    tree->SetupTree(std::make_shared<SpeedConfig>(SpeedConfig::Parse(text)));
    tree->RecalculateMutations();
    // An empty tree would be quick to load and make the time meaningless.
    if (tree->GetRootGroup().Groups().empty()) state.SkipWithError("The tree is empty");
  }
}
BENCHMARK_CAPTURE(LoadConfig, game, ShippedConfigText)->Name("config/load_game")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadConfig, large, LargeConfigText)->Name("config/load_5000_values")->Unit(benchmark::kMillisecond);

// The slowest way: experiment and mutation set the value's neighbours, so that every layer is searched.
void ReadConfigValue(benchmark::State& state) {
  const std::string offer(OfferMoves.substr(0, OfferMoves.rfind('.')));
  // A formula that is simply true, so that the mutation applies without a condition.
  const Json always = Json::Parse(formula_json::FormulaJson(formula_json::Literal(true)));
  Json document = Json::Parse(ShippedConfigText());
  document["mutations"].Add(ConfigMutation("kind", offer, always, Json::Object({{"mutated", 1}})));
  LocalBackend server({});
  // Published before the phone launches, so that the experiment is there to be found.
  PublishExperiments(server.Store(), {TestExperiment(1, offer + ".tried")});
  TestDevice phone(server.Address());
  phone.setup.config = std::make_shared<SpeedConfig>(SpeedConfig::Read(document));
  phone.Launch();
  QVConfig::ApplyLocalUpdates(true);
  // Both neighbours must answer, or the loop would time a shorter search. The loop itself reads
  // OfferMoves, which neither of them sets.
  if (!QVConfig::TryGetInt(offer + ".mutated") || !QVConfig::TryGetInt(offer + ".tried"))
    state.SkipWithError("A layer is not in force");
  for (auto _ : state) benchmark::DoNotOptimize(QVConfig::GetInt(OfferMoves));
}
BENCHMARK(ReadConfigValue)->Name("config/read_value");

}  // namespace
}  // namespace lumora
