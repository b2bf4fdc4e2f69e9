// From the sources, through the build's resources, to what the SDK's facades answer.
#include <gmock/gmock.h>

#include "backend/api/pelagon_common.h"
#include "engine/assets/assets.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/core/settings/content_settings.h"
#include "sdk/flows/qv_flows.h"
#include "sdk/testing_online.h"
#include "tools/live/testing.h"
#include "tools/pack/packer.h"

namespace lumora::live {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

// A test writes sources, makes them a game's resources with Build or the server's content with
// Publish, and asks the facades after Run. One Run downloads what is published and the next start
// puts it into force, which is why several tests call Run twice.
struct Shipping : OnlineTest {
  Shipping() {
    phone.setup.settings = nullptr;  // those of the resources
    sources.Write("shipped/map.txt", "the map");
    sources.Write("shipped/flag.txt", "the flag");
    sources.Write("shipped/rules.txt", "the rules");
    // Greeter below reads moves through its formula, so its n becomes 5 + 1 = 6. The map is
    // delayed, so it is not there before it has been asked for.
    sources.Write("shipped/config/offer.json", R"({"moves": 5, "map": {"$file": "map.txt", "delayed": true}})");
    sources.Write("shipped/events/Fair.json", R"({"starts": "-1d", "ends": "+7d", "content": {
        "prize": 3, "rules": {"$file": "rules.txt"}, "flag": {"$file": "flag.txt", "delayed": true}}})");
    sources.Write("shipped/flows/Greeter.json", R"({"variables": {"n": 0}, "start": "count", "nodes": {
        "count": {"set": {"$flow.n": "$config.offer.moves + 1"}, "then": "rest"},
        "rest": {"wait": "30d", "then": "end"}}})");
  }

  void Build() const {
    sources.Ship();
    PackContent(sources.folder.path / "game", {sources.places.made});
  }
  void Publish() const { sources.Publish(server.Store()); }
  // Until the downloads have ended.
  void Run() {
    // The first call has no running game to quit. A test that reinstalls the phone resets hasRun,
    // so that its next call counts as the first again.
    if (std::exchange(hasRun, true)) phone.Quit();
    phone.Open();
    Assets& assets = phone.GetWorld().Use<Assets>();
    assets.classes.Add<General::Settings>();
    assets.classes.Add<TextScriptableObject>();
    assets.classes.Add<BinariesPackage>();
    assets.OpenResources(sources.folder.path / "game/resources");
    phone.Start();
    phone.Wait(2);
  }

  // Lets the phone run until the bytes are there or the time is up; then the result is empty. The
  // callback shares the buffer's ownership, since it may come after this function has returned.
  std::string Fetched(const QVConfigGroup& group, std::string_view path) {
    const auto bytes = std::make_shared<std::string>();
    group.GetBinaryAsync(path, [bytes](const std::string& came) { *bytes = came; });
    phone.Until([&] { return !bytes->empty(); }, 1);
    return *bytes;
  }
  static QVGameEvent Fair() { return QVGameEvents::GameEvents().at(0); }

  TestSources sources;
  bool hasRun = false;
};

TEST_F(Shipping, EveryKindOfValueReachesTheGameWithoutANetworkAndWhenPublished) {
  // The same text serves as a shipped document, a published one and an experiment's values, so
  // expectAll can judge all three. The long lies beyond 32 bits, and the formula is true only if 7
  // / 2 is divided as integers, giving 3 and not 3.5.
  const std::string kinds = R"({"int": 3, "long": {"$long": 5000000000}, "double": 0.5, "bool": true, "text": "é",
      "date": {"$date": "2027-01-05T18:00:00Z"}, "file": {"$file": "rules.txt"}, "bundle": {"$bundle": "look"},
      "flow": {"$flow": "Greeter"}, "package": {"$package": "StarterPack"}, "item": {"$item": "Crystal"}, "ladder": {"$ladder": "AllTime"},
      "formula": {"$formula": "7 / 2 == 3"}, "segments": {"$segments": {"none": "false"}, "otherwise": "all"}})";
  const auto expectAll = [](const QVConfigGroup& group) {
    EXPECT_EQ(group.GetInt("int"), 3);
    EXPECT_EQ(group.GetLong("long"), 5'000'000'000);
    EXPECT_EQ(group.GetDouble("double"), 0.5);
    EXPECT_TRUE(group.GetBool("bool"));
    EXPECT_EQ(group.GetString("text"), "é");
    EXPECT_EQ(group.GetDateTime("date").ToUtc().WireText(), "2027-01-05T18:00:00.000Z");
    EXPECT_EQ(group.GetBinarySync("file"), "the rules");
    EXPECT_TRUE(group.GetAssetBundleSync("bundle")->Has("heart"));
    EXPECT_EQ(QVConfig::GetFlow(group.GetFullPath("flow"))->Name(), "Greeter");
    EXPECT_EQ(group.GetPackageId("package").Text(), "5848242c-82ef-4c48-8b27-5e04d691fe77");
    EXPECT_EQ(group.GetItemId("item").Text(), "bb36a225-dda1-420b-95a5-533d607ac43b");
    EXPECT_EQ(group.GetLadderId("ladder").Text(), "79ec3cfb-2d89-450a-b940-cd4747f86913");
    EXPECT_TRUE(group.GetFormulaEvaluator("formula").Evaluate());
    EXPECT_EQ(group.GetFormulaSegmentation("segments")->Segments.size(), 1u);
  };
  constexpr const char* Heart = R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"/>)";
  sources.Write("shipped/look/heart.svg", Heart);
  sources.Write("shipped/config/brought.json", kinds);
  Build();
  server.GoDown();
  Run();
  expectAll(QVConfig::GetNode("brought").value());

  // Experiments carry their values in another record than documents do.
  sources.Write("live/rules.txt", "the rules");
  sources.Write("live/look/heart.svg", Heart);
  sources.Write("live/config/sent.json", kinds);
  // A single variant without a share gets 1 / 1 of the players, so this phone is certain to be in
  // it.
  sources.Write("live/experiments/all.json",
                R"({"starts": "-1d", "ends": "+2d", "variants": {"only": {"values": {"brought":)" + kinds + "}}}}");
  Publish();
  server.ComeBack();
  Run();
  Run();
  expectAll(QVConfig::GetNode("sent").value());
  expectAll(QVConfig::GetNode("brought").value());
  // The shipped document has equal values, so only the source tells that they now come from the
  // experiment.
  EXPECT_TRUE(
      std::holds_alternative<ExperimentSource>(*QVConfig::GetRootGroup()->GetRuntimeNode("brought.int").Source));
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Shipping, EventsAndFlowsRunWithoutANetworkAndOutliveThePublishedLists) {
  const auto expectBoth = [] {
    EXPECT_EQ(Fair().Participation(), ParticipationEnum::Participate);
    EXPECT_EQ(Fair().GetInt("prize"), 3);
    EXPECT_EQ(Fair().GetBinarySync("rules"), "the rules");
    // Greeter has set n from the configuration and now rests in its wait of 30 days, so it is
    // still among the available flows.
    EXPECT_EQ(QVFlows::GetAvailableFlows().at(0)->Variables().Of<int64_t>("n")->Value(), 6);
  };
  Build();
  server.GoDown();
  Run();
  expectBoth();

  Publish();
  server.ComeBack();
  Run();
  Run();
  expectBoth();
  // What is published equals what the build holds, so no archive may be downloaded for it.
  for (const auto& call : server.Calls()) EXPECT_FALSE(call.name.ends_with(".zip")) << call.name;

  // The build still holds Fair and Greeter when empty lists are promoted. Once these are in force,
  // neither may come back from the resources.
  server.Store().Promote(ContentStore::GameEvents, {});
  server.Store().Promote(ContentStore::Flows, {});
  Run();
  Run();
  EXPECT_THAT(QVGameEvents::GameEvents(), IsEmpty());
  EXPECT_THAT(QVFlows::GetAvailableFlows(), IsEmpty());
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Shipping, AnEventThatIsPublishedEachDayIsThereOnceInEachEdition) {
  for (const std::string file : {"events/Fair.json", "rules.txt", "flag.txt"}) sources.Remove("shipped/" + file);
  sources.Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+4d", "content": {}})");
  Build();
  std::string days;
  // Each turn publishes, starts twice, notes whether Fair is on and finishes it. The edition of
  // day 0 ends at +4d, so publishing on days 1 to 3 keeps it, and the finished event stays away.
  // On day 4 it is over and a new edition begins, and so again on day 8.
  for (int day = 0; day < 9; ++day) {
    Publish();
    Run();
    Run();
    const auto events = QVGameEvents::GameEvents();
    days += events.empty() ? '.' : 'F';
    for (const QVGameEvent& event : events) event.Finish();
    // The clocks of the sources, the server and the phone move together, so that an edition's
    // dates mean the same day to all three.
    sources.now = sources.now + 24h;
    server.MoveClock(24h);
    phone.ShiftClock(24h);
  }
  EXPECT_EQ(days, "F...F...F");
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Shipping, WhatIsPublishedWithANewConfigurationWaitsForIt) {
  Build();
  Run();
  sources.Write("live/config/offer.json", R"({"moves": 6})");
  sources.Write("live/events/Picnic.json", R"({"starts": "-1d", "ends": "+4d", "content": {}})");
  Publish();
  // The event's own files could be ready first, as only the configuration is held back. The event
  // may still not count as preparing before the new configuration does.
  phone.Use().downloadDelay = [](const std::string& path) { return path.starts_with("config") ? 5 : 0; };
  QVConfig::DownloadRemoteUpdates();
  QVGameEvents::DownloadRemoteUpdates();
  EXPECT_TRUE(phone.Until([] { return !QVGameEvents::PreparingGameEvents().empty(); }, 30));
  EXPECT_TRUE(QVConfig::IsPreparingConfigExists());
}

TEST_F(Shipping, DelayedFilesComeWhenAskedForAlsoWhileNewerContentWaits) {
  Build();
  sources.Write("live/config/offer.json", R"({"moves": 6})");
  sources.Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+7d", "content": {}})");
  for (const TimeSpan afterTheBuild : {0h, 48h}) {
    sources.now = sources.now + afterTheBuild;
    std::filesystem::remove_all(server.Store().folder);
    Publish();
    phone.Reinstall();
    hasRun = false;
    Run();
    // After one Run the newer content only waits, and the build's is in force. The published Fair
    // has no content, so the flag can only be the shipped one. A synchronous read throws until the
    // delayed file has been fetched.
    EXPECT_ANY_THROW(QVConfig::GetBinarySync("offer.map"));
    EXPECT_EQ(Fetched(*QVConfig::GetRootGroup(), "offer.map"), "the map");
    EXPECT_EQ(Fetched(Fair(), "flag"), "the flag");
  }

  server.GoDown();
  Run();
  EXPECT_EQ(QVConfig::GetInt("offer.moves"), 6);
  // The live offer.json names no map, yet the shipped one stays beside the new moves, and its
  // bytes are kept from the earlier download.
  EXPECT_EQ(QVConfig::GetBinarySync("offer.map"), "the map");
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Shipping, ANewBuildDoesNotStartOnAnOldDownload) {
  Build();
  for (const std::string moves : {"6", "7"}) {  // one comes into force, the other waits
    sources.Write("live/config/offer.json", R"({"moves": )" + moves + '}');
    Publish();
    Run();
  }
  EXPECT_EQ(QVConfig::GetInt("offer.moves"), 6);
  EXPECT_TRUE(QVConfig::IsPreparingConfigExists());

  sources.Write("shipped/config/lives.json", R"({"most": 4})");
  Build();
  Run();
  EXPECT_EQ(QVConfig::TryGetInt("lives.most"), 4);
  // The new build wins over both the 6 that was in force and the 7 that waited. The server still
  // has the publication made before lives existed, and that is not offered as an update either.
  EXPECT_EQ(QVConfig::GetInt("offer.moves"), 5);
  EXPECT_FALSE(QVConfig::ApplyLocalUpdates(true));

  Publish();
  Run();
  // Publishing again joins moves of 7 with the new lives, so now an update waits and is applied
  // without another start.
  EXPECT_TRUE(QVConfig::ApplyLocalUpdates(true));
  EXPECT_EQ(QVConfig::TryGetInt("lives.most"), 4);
  EXPECT_EQ(QVConfig::GetInt("offer.moves"), 7);
  EXPECT_EQ(Fetched(*QVConfig::GetRootGroup(), "offer.map"), "the map");
  EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
}  // namespace lumora::live
