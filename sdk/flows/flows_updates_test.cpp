#include <filesystem>

#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/flows/flows_fixture.h"

namespace lumora {
namespace {

using namespace formula_json;
using testing::ElementsAre;

struct LiveFlows : FlowsFixture {
  // Its variable tells which version runs.
  static TestFlow Waiting(int version, int64_t id = 7) {
    return TestFlow(id, version).Declare("n", "tel", version).On({{LevelEvent}}).Rest();
  }
  void Download(const std::vector<TestFlow>& flows) {
    TestFlow::Publish(server.Store(), flows);
    QVFlows::DownloadRemoteUpdates();
    phone.Wait(0.2);
  }
  std::filesystem::path Bundle() { return phone.Use().paths.Bundles.Current.FlowsFolder / "7"; }
};

TEST_F(LiveFlows, ADownloadWaitsForTheNextStartAndOnlyAHigherVersionIsFetched) {
  Restart();
  std::vector<int64_t> downloaded;
  QVFlows::OnFlowDownloaded().On([&](int64_t id) { downloaded.push_back(id); }).Forever();
  Download({Waiting(2)});
  EXPECT_THAT(downloaded, ElementsAre(7));
  EXPECT_THAT(phone.Use().Get<FlowsController>().PreparingFlows(), ElementsAre(7));
  EXPECT_FALSE(Flow());

  Restart();
  Raise(LevelEvent);
  for (const int version : {2, 1}) {
    Download({Waiting(version)});
    EXPECT_FALSE(QVFlows::ApplyLocalUpdates());
  }
  Download({Waiting(3)});
  EXPECT_EQ(At(), 2);

  server.GoDown();
  Restart();
  ASSERT_EQ(endsDuringInit.size(), 1u);
  EXPECT_EQ(endsDuringInit[0].Reason, Reason::FlowModelUpdated);
  EXPECT_EQ(endsDuringInit[0].Variables.Of<int64_t>("n")->Value(), 2);
  EXPECT_EQ(Number()->Value(), 3);
  EXPECT_EQ(At(), 1);
}

TEST_F(LiveFlows, TheConfigurationNamesAFlowAndTheFlowReadsIt) {
  phone.setup.config = ConfigOf(Json::Parse(R"({"offer": {"moves": 5, "flow": {"nfl": "FlowID#1:7"}}})"));
  Restart();
  EXPECT_FALSE(QVConfig::TryGetFlow("offer.flow"));
  EXPECT_THROW(QVConfig::GetFlow("offer.flow"), QVNotFoundValueException);

  Install({TestFlow().Declare("n", "tel", 0).Set("$flow.n", ConfigValue("Int", "offer.moves")).Rest()});
  EXPECT_EQ(QVConfig::GetFlow("offer.flow"), Flow());
  EXPECT_EQ(Number()->Value(), 5);
}

TEST_F(LiveFlows, OneComesAtAStartThoughTheGameRefusesTheConfigurationThatWasPublishedWithIt) {
  server.Store().PutConfig(2, {ConfigDocument(Json::Object(), 2).Write()});
  server.Store().PromoteConfig(2);
  TestFlow::Publish(server.Store(), {Waiting(1)});
  server.Store().PutBundle(ContentStore::Flows, 7, 1, {Waiting(1).document.Write(), {}, 2});
  for (int start = 0; start < 2; ++start) {
    phone.Open();
    QVConfig::SetCustomAvailabilityChecking([](const QVPreparingConfig&) { return false; });
    phone.Start();
    phone.Wait(1);
    EXPECT_EQ(Flow() != nullptr, start == 1);
    phone.Quit();
  }
}

TEST_F(LiveFlows, TheGameMayApplyThemAtOnce) {
  Install({Waiting(1)});
  const auto old = Flow();
  NoteEnds(*old);
  old->OnTerminated.On([&flow = *old](const auto&) { flow.Activate(true); }).Forever();
  std::string told;
  IFlowsController& flows = phone.Use().Get<FlowsController>();
  const Subscription added = flows.OnFlowAdded.On([&](const auto& flow) { told += '+' + std::to_string(flow->Id()); });
  const Subscription removed = flows.OnFlowRemoved.On([&](int64_t id) { told += '-' + std::to_string(id); });

  Download({Waiting(2)});
  EXPECT_TRUE(QVFlows::ApplyLocalUpdates());
  EXPECT_EQ(told, "-7+7");
  EXPECT_THAT(ends, ElementsAre(Reason::FlowModelUpdated));
  EXPECT_NE(Flow(), old);
  EXPECT_EQ(Number()->Value(), 2);
  Raise(LevelEvent);
  Restart();
  EXPECT_EQ(At(), 2);
  EXPECT_TRUE(endsDuringInit.empty());
}

TEST_F(LiveFlows, OneThatLeavesTheListEndsAtOnceAndMayComeBack) {
  Install({Waiting(1)});
  NoteEnds(*Flow());
  Download({});
  EXPECT_THAT(ends, ElementsAre(Reason::RemovedFromServer));
  EXPECT_FALSE(Flow());
  EXPECT_FALSE(std::filesystem::exists(Bundle()));
  Install({Waiting(1)});
  EXPECT_EQ(At(), 1);
}

TEST_F(LiveFlows, OfShippedOnesThatLeaveTheListOnlyTheStickyStay) {
  Waiting(1, 8).With("sticky", true).Ship(*phone.settings);
  Run(Waiting(1));
  EXPECT_EQ(At(7), 1) << "a server without a list removes nothing";
  Raise(LevelEvent);
  Download({});
  for (int start = 0; start < 2; ++start, Restart()) {
    EXPECT_FALSE(Flow(7));
    EXPECT_EQ(At(8), 2);
  }
  Install({Waiting(1)});
  EXPECT_EQ(At(7), 1);
}

TEST_F(LiveFlows, OfAShippedAndADownloadedModelTheNewerRuns) {
  Run(Waiting(1))->Deactivate();
  Install({Waiting(2)});
  EXPECT_EQ(Number()->Value(), 2) << "and is judged again";
  Raise(LevelEvent);
  Run(Waiting(2));
  EXPECT_EQ(At(), 2);
  Run(Waiting(3));
  EXPECT_EQ(Number()->Value(), 3);
  EXPECT_FALSE(std::filesystem::exists(Bundle()));
}

TEST_F(LiveFlows, AFlowIsJudgedOnceForEachModel) {
  const std::string veteran = Op(Member(Level.path), ">=", Literal(5));
  phone.device.version = "1.2";
  Install({Waiting(1).For(veteran), Waiting(1, 8).With("minVersion", "1.2.0"), Waiting(1, 9).With("minVersion", "2")});
  EXPECT_EQ(Flow(8)->Activate(true), Result::InitialConditionsAreNotSatisfied);
  EXPECT_EQ(At(9), 1) << "a single number is no version";
  Level.Set(5);
  Restart();
  EXPECT_EQ(Flow()->State(), State::NotActive);
  Install({Waiting(2).For(veteran)});
  EXPECT_EQ(Flow()->State(), State::Active);
}

TEST_F(LiveFlows, ADownloadedFlowNeedsItsEventsAndTraitsDeclared) {
  const TestFlow unknownEvent = TestFlow(7).On({{555}});
  TestFlow(11).On({{555}}).Until(Member("$config.open")).With("sticky", true).Ship(*phone.settings);
  Install({unknownEvent, TestFlow(8).Until(Member("Nobody.Knows")), TestFlow(9).Until(Member("$config.open")),
           TestFlow(10).On({{LevelEvent}}).Until(ConfigValue("Boolean", "open"))});
  for (const int id : {7, 8, 9}) {
    EXPECT_EQ(Flow(id)->Activate(true), Result::IncompatibleWithCurrentAppVersion) << id;
    EXPECT_EQ(Flow(id)->State(), State::UsedTraitsOrEventsDoNotExist) << id;
  }
  EXPECT_EQ(At(10), 1);
  EXPECT_EQ(At(11), 1) << "a shipped one is not checked";

  phone.settings->Analytics.EventIds.push_back(555);
  ++phone.settings->Analytics.Version;
  Restart();
  EXPECT_EQ(At(), -1) << "the check of the traits is not repeated, and answers from the state";
  ++phone.settings->Analytics.Version, ++phone.settings->Traits.Version;
  Restart();
  EXPECT_EQ(At(), 1);
}

TEST_F(LiveFlows, ABadFlowTakesOutOnlyItself) {
  phone.settings->Flows.BundledFlows.push_back({.Id = 10, .Content = "no flow", .Sticky = true});
  Install({Waiting(1), TestFlow(8).Node("Teleport", Json::Object()), TestFlow(9).With("segment", 5)});
  EXPECT_EQ(At(7), 1);
  EXPECT_EQ(Flow(8)->State(), State::FlowModelIsIncompatibleWithCurrentAppVersion);
  EXPECT_EQ(Flow(8)->Activate(true), Result::IncompatibleWithCurrentAppVersion);
  EXPECT_EQ(QVFlows::GetAvailableFlows().size(), 2u);
  EXPECT_THAT(errors, testing::Contains(testing::HasSubstr("Can't deserialize flow model")));
  errors.clear();
}

TEST_F(LiveFlows, AnActiveFlowWhoseFilesAreGoneEndsAtTheStartAlsoOnAWorker) {
  Install({Waiting(4)});
  std::filesystem::remove_all(Bundle());
  phone.Quit();
  phone.Open();
  std::optional<TerminationArgs> told;
  QVFlows::OnFlowTerminatedDuringInit().On([&](int64_t, const TerminationArgs& args) { told = args; }).Forever();
  bool isReady = false;
  QVApi::MultiThreadInit(nullptr, [&] { isReady = true; }, {});
  ASSERT_TRUE(phone.Until([&] { return isReady; }));
  ASSERT_TRUE(told);
  EXPECT_EQ(told->Reason, Reason::FlowFilesCorruptedOrNotExists);
  EXPECT_EQ(told->Variables.Of<int64_t>("n")->Value(), 4);
}

TEST_F(LiveFlows, AnUpdateIsJudgedEvenIfTheGameDiesRightAfterApplyingIt) {
  Install({Waiting(1)});
  Flow()->Deactivate();
  Download({Waiting(2)});
  phone.Quit();
  phone.Start();
  phone.Kill();
  phone.Start();
  EXPECT_EQ(At(), 1);
}

}  // namespace
}  // namespace lumora
