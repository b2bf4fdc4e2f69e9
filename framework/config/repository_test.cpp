#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "framework/config/default_scriptable_object_repository.h"
#include "framework/testing.h"
#include "sdk/content/experiments/runtime_experiment_instance.h"

namespace lumora {
namespace {

struct Prize {
  std::string name;
  int amount = 1;
  void Describe(Fields& fields) {
    fields("name", name);
    fields("amount", amount);
  }
};
struct Prizes : ScriptableObjectDataForRepository<Prize> {};

struct OneAsset : IAssetsManagerSync {
  std::shared_ptr<Asset> LoadAny(const std::string&, bool (*)(const Asset&)) override { return prizes; }
  std::shared_ptr<Prizes> prizes = std::make_shared<Prizes>();
};

class Repository : public testing::Test {
 protected:
  Repository() {
    log::SetPrinting(false);
    container->Bind<IAssetsManagerSync>().Instance(assets);
    assets->prizes->Config = {{"built in"}};
    InitSdk();
  }
  ~Repository() override { log::SetPrinting(true); }
  std::shared_ptr<IRepository<Prize>> Make(const char* node) {
    return FromConfigOrAsset<Prize, Prizes>(node, "Prizes")({*container});
  }
  World world;
  ApiController sdk{
      world, OfflineSdk(Json::Parse(R"({"prizes": {"text": "x", "a": {"name": "coin", "amount": 5}, "b": {"name": "gem",
                                        "more": 1}}, "none": {}, "one": {"name": "self"},
                                        "some": {"a": {"amount": "many"}, "b": {"name": "gem"}}})"))};
  std::shared_ptr<OneAsset> assets = std::make_shared<OneAsset>();
  std::shared_ptr<Container> container = Container::New();
};

TEST_F(Repository, ReadsEveryGroupOfItsNode) {
  const auto prizes = Make("prizes");
  ASSERT_EQ(prizes->GetAll().size(), 2u);
  EXPECT_EQ(prizes->Get()->amount, 5);
  EXPECT_EQ(prizes->Get([](const Prize& prize) { return prize.amount == 1; })->name, "gem");
  EXPECT_EQ(prizes->GetAll([](const Prize&) { return false; }).size(), 0u);
  EXPECT_EQ(FromConfig<Prize>("one")({*container})->GetFromRoot()->name, "self");
}

TEST_F(Repository, LeavesOutWhatIsBroken) {
  const auto prizes = FromConfig<Prize>("some")({*container});
  ASSERT_EQ(prizes->GetAll().size(), 1u);
  EXPECT_EQ(prizes->Get()->name, "gem");
}

TEST_F(Repository, KeepsEntitiesUntilTheConfigurationChanges) {
  const auto prizes = Make("prizes");
  const auto first = prizes->Get();
  const auto experiment = std::make_shared<RuntimeExperimentInstance>();
  QVExperiments::OnExperimentApplied().Fire(QVExperiment(experiment), 1, "");
  EXPECT_EQ(prizes->Get(), first) << "it is none on the configuration";
  experiment->Experiment.General.Target = backend::pelagon2::analytics::ExperimentTarget::config{};
  QVExperiments::OnExperimentApplied().Fire(QVExperiment(experiment), 1, "");
  const auto second = prizes->Get();
  EXPECT_NE(second, first);
  QVConfig::OnConfigApplied().Fire(2);
  EXPECT_NE(prizes->Get(), second);
}

TEST_F(Repository, FallsBackToTheBuiltInAsset) {
  EXPECT_EQ(Make("none")->Get()->name, "built in");
  const auto missing = Make("missing");
  EXPECT_EQ(missing->GetFromRoot()->name, "built in");
  assets->prizes = nullptr;
  EXPECT_EQ(missing->Get(), nullptr);
}

}  // namespace
}  // namespace lumora
