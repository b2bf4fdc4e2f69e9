/*
 * Runs experiments through the whole SDK against a test server: published, downloaded, applied by
 * an update or a restart, and seen by the game as prices, traits and events. Download leaves the
 * bundles waiting, Apply also updates the configuration, and Restart opens and launches the phone
 * again. The handlers set up in Open collect what the game is told, and Told hands it over and
 * empties it. Most checks therefore depend on the order of these steps within a test.
 */
#include <gmock/gmock.h>

#include "backend/api/whirlo.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/experiments/testing.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct Experiments : OnlineTest {
  // The handlers are registered before the launch, since experiments may already be applied during
  // it.
  void Open() {
    phone.Open();
    const auto applied = [this](const QVExperiment& one, uint16_t variant, const std::string& segment) {
      told.push_back("applied " + std::to_string(one.Id()) + ':' + std::to_string(variant) + segment);
    };
    QVExperiments::OnExperimentApplied().On(applied).Forever();
    QVExperiments::OnExperimentRemoved()
        .On([this](const QVExperiment& one) { told.push_back("removed " + std::to_string(one.Id())); })
        .Forever();
  }
  void Restart() {
    Open();
    phone.Launch();
  }
  // The list stands for everything on the server, so leaving an experiment out withdraws it.
  void Download(const std::vector<TestExperiment>& all) {
    PublishExperiments(server.Store(), all);
    QVExperiments::DownloadRemoteUpdates();
    phone.Wait(1);
  }
  // Only the configuration is updated, so an experiment aimed at game events would go on waiting.
  void Apply(const std::vector<TestExperiment>& all) {
    Download(all);
    QVConfig::ApplyLocalUpdates(true);
    phone.Wait();
  }
  void SetUp() override { Restart(); }

  std::string Told() { return Join(std::exchange(told, {}), ", "); }
  // Zero means that no experiment sets the price.
  int Price() { return QVConfig::TryGetInt("offer.price").value_or(0); }
  std::string Trait(const char* name) {
    return phone.Use().Get<TraitsController>().GetTrait(std::string("$Engagement.") + name).Text();
  }
  ExperimentsController& Controller() { return phone.Use().Get<ExperimentsController>(); }

  std::vector<std::string> told;
};

TEST_F(Experiments, WaitForTheUpdateOfTheirKindOrTheNextStart) {
  std::vector<int64_t> downloaded;
  QVExperiments::OnExperimentDownloaded().On([&](int64_t id) { downloaded.push_back(id); }).Forever();
  TestExperiment several(2, "offer.moves");
  several.General.Target = TestExperiment::Target::multi{};
  Download({TestExperiment(1), several});
  EXPECT_THAT(downloaded, testing::UnorderedElementsAre(1, 2));
  // With false the downloaded experiments are left waiting, and with true they are applied.
  QVConfig::ApplyLocalUpdates(false);
  EXPECT_EQ(Price(), 0);

  QVConfig::ApplyLocalUpdates(true);
  EXPECT_EQ(Price(), 10);
  // Experiment 2 has several targets and so belongs to the update of the game events, even though
  // it sets a configuration value.
  EXPECT_THAT(QVExperiments::PreparingExperiments(), ElementsAre(2));
  QVGameEvents::ApplyLocalUpdates(true);
  EXPECT_EQ(QVConfig::GetInt("offer.moves"), 10);
  EXPECT_EQ(Told(), "applied 1:1, applied 2:1");

  // No update follows, so the third one is applied by the restart. Only it is told, because the
  // other two were decided before.
  Download({TestExperiment(1), several, TestExperiment(3, "offer.price", {30})});
  Restart();
  EXPECT_EQ(Price(), 30) << "the larger id wins";
  EXPECT_EQ(Told(), "applied 3:1");
  EXPECT_EQ(Trait("CurrentExperiments"), R"({"3":"1","2":"1","1":"1"})");
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Experiments, APlayerKeepsVariantAndSegmentThroughRestartsAndUpdates) {
  TestExperiment experiment(1, "offer.price", {10, 20});
  const auto past = [](int level) {
    using namespace formula_json;
    return TestExperiment::Condition(Op(Member("Progress.HighestLevel_Player"), ">=", Literal(level)));
  };
  // Both conditions hold from level 5 on and the first would win, so a player who starts lower is
  // "new" and would become "old" if asked again.
  experiment.General.Segments = {{"", past(5), "old"}, {"", past(0), "new"}};
  // The second value belongs to the second segment. It equals the variant's id, so the price read
  // below tells which variant was drawn.
  for (auto& variant : experiment.Variants) variant.Treatments[0].Values.push_back(experiment.Whole(variant.Id));
  Apply({experiment});
  const int variant = Price();
  EXPECT_EQ(Told(), "applied 1:" + std::to_string(variant) + "new");

  // The level now fits "old", whose prices are 10 and 20, so an unchanged price proves that the
  // segment was kept.
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(9);
  for (int start = 0; start < 3; ++start) {
    Restart();
    EXPECT_EQ(Price(), variant);
  }
  ++experiment.Version;
  // An exposure of 0 would put the player out if he were drawn again, but the new version only
  // brings him the new value, such as 102 for variant 2.
  experiment.General.Exposure = 0;
  for (auto& variant : experiment.Variants) variant.Treatments[0].Values[1] = experiment.Whole(100 + variant.Id);
  Apply({experiment});
  EXPECT_EQ(Price(), 100 + variant);
  // The old instance is reported as removed, but keeping the participation is not reported as a
  // new entry.
  EXPECT_EQ(Told(), "removed 1");
}

TEST_F(Experiments, AreReportedWithTheirSegmentOnlyIfTheyHaveOne) {
  TestExperiment divided(2, "offer.moves");
  divided.General.Segments = {{"", TestExperiment::Condition(formula_json::Literal(true)), "all"}};
  divided.Variants[0].Treatments[0].Values.push_back(TestExperiment::Whole(1));
  // Calls made during the start are dropped, so only those that follow the update are examined.
  server.ForgetCalls();
  Apply({TestExperiment(1), divided});
  phone.Wait(1);
  std::map<int64_t, std::string> texts;
  for (const auto& call : server.Calls("sendEvent")) {
    const auto event = backend::FromJson<backend::whirlo::ClientEvent>(Json::Parse(call.body).At("event").Write());
    // The experiment's id travels in int24 and the segment in char1. Events without int24 are
    // passed over.
    if (const int64_t* experiment = event.Int8s.Find("int24")) texts[*experiment] = backend::ToJson(event.Varchars);
  }
  EXPECT_THAT(texts, ElementsAre(testing::Pair(1, "{}"), testing::Pair(2, R"({"char1":"all"})")));
}

TEST_F(Experiments, WhoWasDrawnOutIsDrawnAgainOnlyForANewVersion) {
  TestExperiment experiment(1);
  Apply({experiment});
  Controller().ChangeParticipation(1, false, 0, {});
  // The version is the same, so neither this update nor the restart draws him again.
  Apply({experiment});
  Restart();
  EXPECT_EQ(Price(), 0);
  EXPECT_EQ(Trait("PastExperiments"), "{}");
  ++experiment.Version;
  Apply({experiment});
  EXPECT_EQ(Price(), 10);

  Controller().ChangeParticipation(1, false, 0, {});
  ++experiment.Version;
  Download({experiment});
  // Apply is not used here, because it would wait for a frame and thereby save the record. After
  // the restart only the old version in the record shows that the bundle is new.
  QVConfig::ApplyLocalUpdates(true);
  Restart();  // the bundle has moved, but no frame has saved the record
  EXPECT_EQ(Price(), 10);
}

TEST_F(Experiments, OneThatIsWithdrawnGoesAtTheNextUpdateButIsRemembered) {
  Apply({TestExperiment(1)});
  // The withdrawal is known after this download, but the price holds until an update acts on it.
  Download({});
  EXPECT_EQ(Price(), 10);
  Apply({});
  EXPECT_EQ(Price(), 0);
  EXPECT_FALSE(std::filesystem::exists(phone.Use().paths.Bundles.Current.ExperimentsFolder / "1"));
  Restart();
  EXPECT_EQ(Trait("CurrentExperiments"), "{}");
  EXPECT_EQ(Trait("PastExperiments"), R"({"1":"1"})");

  // The same version returns to a player whose record was kept, so it applies again without a
  // second "applied".
  Apply({TestExperiment(1)});
  EXPECT_EQ(Price(), 10);
  EXPECT_EQ(Told(), "applied 1:1, removed 1");
}

TEST_F(Experiments, OneThatHasEndedIsNotDownloadedButKeepsItsPlayers) {
  TestExperiment experiment(1);
  experiment.General.EndsAt = server.Now() + std::chrono::hours(1);
  Apply({experiment});
  // The experiment is now an hour past its end. The new version is not fetched, yet the loaded one
  // goes on setting the price.
  phone.ShiftClock(std::chrono::hours(2));
  ++experiment.Version;
  Download({experiment});
  EXPECT_THAT(QVExperiments::PreparingExperiments(), IsEmpty());
  QVConfig::ApplyLocalUpdates(true);
  EXPECT_EQ(Price(), 10);
}

TEST_F(Experiments, OfTwoThatExcludeEachOtherTheOlderIsEntered) {
  TestExperiment older(1), newer(2, "offer.price", {20});
  older.General.Exclusion = {2};
  newer.General.Exclusion = {1};
  // They are published in the opposite order, to show that the id decides and not the place in the
  // list.
  Apply({newer, older});
  EXPECT_EQ(Told(), "applied 1:1");
}

TEST_F(Experiments, ABadOneTakesOutOnlyItself) {
  std::vector<TestExperiment> all{TestExperiment(1)};
  // These have larger ids than the good one, so a price of 99 would win if any of them were
  // applied.
  for (const int id : {2, 3, 4}) all.emplace_back(id, "offer.price", std::vector{99});
  // One has a treatment without values, one has the same treatment twice, and one has a condition
  // that gives a text.
  all[1].Variants[0].Treatments[0].Values.clear();
  all[2].Variants[0].Treatments.push_back(all[2].Variants[0].Treatments[0]);
  all[3].General.TargetSegment = TestExperiment::Condition(formula_json::Literal("yes"));
  Download(all);
  // The first start applies the waiting bundles and the second reads the current ones. Each must
  // log the three errors anew.
  for (int start = 0; start < 2; ++start) {
    errors.clear();
    Restart();
    EXPECT_EQ(Price(), 10);
    EXPECT_EQ(errors.size(), 3u);
  }
}

TEST_F(Experiments, ATesterChoosesAmongTheVariantsAndSegmentsThatThereAre) {
  TestExperiment experiment(1, "offer.price", {10, 20});
  // The draw leaves the player out, so whatever he gets below comes from the tester.
  experiment.General.Exposure = 0;
  Apply({experiment});
  // None of these three has any effect: the variant, the segment and the experiment are each
  // unknown.
  Controller().ChangeParticipation(1, true, 3, {});
  Controller().ChangeParticipation(1, true, 2, "none");
  Controller().ChangeParticipation(2, true, 1, {});
  EXPECT_EQ(Price(), 0);
  Controller().ChangeParticipation(1, true, 2, {});
  EXPECT_EQ(Price(), 20);
  Controller().ChangeParticipation(1, true, 1, {});
  EXPECT_EQ(Price(), 10);
  EXPECT_EQ(Trait("CurrentExperiments"), R"({"1":"1"})");
  // Changing from variant 2 to 1 moves the price at once but is not told, since the player was
  // already in.
  EXPECT_EQ(Told(), "applied 1:2");
  EXPECT_THROW(Controller().CheckUpdates(UpdateExperimentsType::Events, nullptr), std::invalid_argument);
}

TEST_F(Experiments, TheGamesCheckIsTakenOnlyBeforeInitAndItsHandlersHarmNobody) {
  Download({TestExperiment(1), TestExperiment(2, "offer.price", {20})});
  // Open without a launch leaves room for the check, which is accepted only before the SDK is
  // initialized.
  Open();
  QVExperiments::SetCustomAvailabilityChecking([](const QVExperiment& one) { return one.Id() == 1; });
  QVExperiments::OnExperimentApplied().On([](auto&&...) { throw std::runtime_error("Oops"); }).Forever();
  phone.Launch();
  // This attempt to clear the check is refused and logged. Had it worked, experiment 2 would enter
  // at the next update and the price would be 20.
  QVExperiments::SetCustomAvailabilityChecking({});
  Apply({TestExperiment(1), TestExperiment(2, "offer.price", {20})});
  EXPECT_EQ(Price(), 10);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("An error occured in callback"), HasSubstr("after initialization")));
}

TEST_F(Experiments, ThePastOnesAreTheFiftyLatestOfAStoredFile) {
  // Experiment 1 was not entered, and the others started in the year 2080 less their id, so 2 is
  // the latest. Of these 52 the fifty latest are 2 to 51. All are marked as deleted, which does
  // not keep them out of the past.
  Json records = Json::List();
  for (int id = 1; id <= 53; ++id)
    records.Add(Json::Object({{"ExperimentId", id},
                              {"Participation", id == 1 ? 2 : 1},
                              {"IsDeletedFromServer", true},
                              {"ParticipationStartTime", DateTime(2080 - id, 1, 1).IsoText()},
                              {"VariantId", 7}}));
  PersistenceManager(phone.Use(), {phone.Use().paths.Bundles.ExperimentsControllerState})
      .Save(Json::Object({{"Participations", records}}));
  Restart();
  EXPECT_THAT(Trait("PastExperiments"), testing::StartsWith(R"({"2":"7","3":"7",)"));
  EXPECT_THAT(Trait("PastExperiments"), testing::EndsWith(R"(,"51":"7"})"));
}

}  // namespace
}  // namespace lumora
