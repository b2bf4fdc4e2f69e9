/*
 * Checks what a repository gives for a node of the configuration: which groups become entities,
 * how long these are kept, and when the built-in asset stands in. The Repository fixture works
 * offline on a fixed JSON. RepositoryInExperiments uses a test server instead and changes one
 * price through experiments, comparing the repository with QVConfig after each step.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "framework/config/default_scriptable_object_repository.h"
#include "framework/testing.h"
#include "sdk/content/config/testing.h"
#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/experiments/testing.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/testing_online.h"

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

// Gives the same asset for every id and ignores the class check; a null prizes plays the missing
// asset.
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

// The plain text beside a and b is no group, so two prizes are left: coin with 5, and gem with the
// default 1.
TEST_F(Repository, ReadsEveryGroupOfItsNode) {
  const auto prizes = Make("prizes");
  ASSERT_EQ(prizes->GetAll().size(), 2u);
  EXPECT_EQ(prizes->Get()->amount, 5);
  EXPECT_EQ(prizes->Get([](const Prize& prize) { return prize.amount == 1; })->name, "gem");
  EXPECT_EQ(prizes->GetAll([](const Prize&) { return false; }).size(), 0u);
  EXPECT_EQ(FromConfig<Prize>("one")({*container})->GetFromRoot()->name, "self");
}

// The word many does not fit an int, so a is dropped as a whole and only gem is left.
TEST_F(Repository, LeavesOutWhatIsBroken) {
  const auto prizes = FromConfig<Prize>("some")({*container});
  ASSERT_EQ(prizes->GetAll().size(), 1u);
  EXPECT_EQ(prizes->Get()->name, "gem");
}

TEST_F(Repository, KeepsEntitiesUntilTheConfigurationChanges) {
  const auto prizes = Make("prizes");
  // While first is held, a new prize cannot get its address, so the comparison at the end is
  // sound.
  const auto first = prizes->Get();
  EXPECT_EQ(prizes->Get(), first);
  QVConfig::OnConfigApplied().Fire(2);
  EXPECT_NE(prizes->Get(), first);
}

// Only some of what happens to an experiment is told as "applied" or "removed".
struct RepositoryInExperiments : OnlineTest {
  struct Offer {
    int price = 0;
    void Describe(Fields& fields) { fields("price", price); }
  };

  RepositoryInExperiments() { phone.setup.config = ConfigOf(Json::Parse(R"({"offer": {"price": 5}})")); }
  // Publishes the whole list anew, so experiments absent from it are withdrawn, and then takes the
  // phone through download, wait and apply.
  void Apply(const std::vector<TestExperiment>& all) {
    PublishExperiments(server.Store(), all);
    QVExperiments::DownloadRemoteUpdates();
    phone.Wait(1);
    QVConfig::ApplyLocalUpdates(true);
    QVGameEvents::ApplyLocalUpdates(true);
  }
  void Move(bool takesPart, uint16_t variant) {
    phone.Use().Get<ExperimentsController>().ChangeParticipation(1, takesPart, variant, {});
  }
};

TEST_F(RepositoryInExperiments, AlwaysHasTheValuesInForce) {
  phone.Launch();
  QVConfigRepository<Offer> offers("offer");
  // Somebody reads whenever there may be news, and so in the middle of a change, too.
  const Subscription reading = offers.Changed.On([&] { offers.GetFromRoot(); });
  // With all of the distribution on the first variant, the phone gets 10 and not 20 until Move
  // puts it elsewhere.
  TestExperiment trial(1, "offer.price", {10, 20}), several(2, "offer.price", {30});
  trial.Variants[0].Distribution = 1;
  trial.Variants[1].Distribution = 0;
  several.General.Target = TestExperiment::Target::multi{};
  // Each step starts from the state the one before has left, so their order matters: the new value
  // 11 belongs to variant 1, into which the phone was put back just before.
  const std::tuple<const char*, std::function<void()>, int> steps[] = {
      {"none yet", [] {}, 5},
      {"published", [&] { Apply({trial}); }, 10},
      {"withdrawn", [&] { Apply({}); }, 5},
      {"published again", [&] { Apply({trial}); }, 10},
      {"moved by a tester", [&] { Move(true, 2); }, 20},
      {"taken out", [&] { Move(false, 2); }, 5},
      {"put back", [&] { Move(true, 1); }, 10},
      {"of a new version",
       [&] { ++trial.Version, trial.Variants[0].Treatments[0].Values = {trial.Whole(11)}, Apply({trial}); }, 11},
      {"beside one with several targets",
       [&] {
         // Both experiments now set offer.price, and the 30 of the second is expected to win over
         // 11.
         Apply({trial, several});
       },
       30}};
  for (const auto& [name, act, price] : steps) {
    act();
    EXPECT_EQ(offers.GetFromRoot()->price, price) << name;
    EXPECT_EQ(QVConfig::GetInt("offer.price"), price) << name;
  }
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Repository, FallsBackToTheBuiltInAsset) {
  EXPECT_EQ(Make("none")->Get()->name, "built in");
  const auto missing = Make("missing");
  EXPECT_EQ(missing->GetFromRoot()->name, "built in");
  // The repository has answered already, yet Get is expected to give null once the asset can no
  // longer be loaded.
  assets->prizes = nullptr;
  EXPECT_EQ(missing->Get(), nullptr);
}

}  // namespace
}  // namespace lumora
