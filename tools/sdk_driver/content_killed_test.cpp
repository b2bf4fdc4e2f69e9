// What a kill may cost while live content is downloaded and applied: nothing.
#include <map>
#include <set>

#include "sdk/content/experiments/testing.h"
#include "sdk/content/game_events/testing.h"
#include "sdk/flows/testing.h"
#include "tools/sdk_driver/killing.h"

namespace lumora::driver {
namespace {

namespace fs = std::filesystem;
using testing::AnyOf;

// A player has lived with the first edition of everything. The second changes the configuration, experiment 12, event 7
// and flow 8, withdraws event 9, and leaves experiment 13 and flow 7 as they are.
struct KilledWithContent : testing::Test {
  using Sight = std::map<std::string, std::string>;

  KilledWithContent() {
    Publish(1);
    DrivenPhone& phone = original.phone;
    phone.Do({"init", "login"});
    phone.Restart();
    phone.Do({"local-event 100", "wait 1"});
    before = Look(phone);
    phone.Quit();
    Publish(2);

    Stage spared;
    Copy(spared);
    after = Finish(spared);
  }

  void Publish(int edition) {
    const ContentStore& store = original.server.Store();
    const auto fileOf = [](const std::string& name, int version) {
      return ContentStore::File{name + '/' + std::to_string(version), std::string(version * 100, name[0])};
    };
    const auto named = [](const ContentStore::File& file) {
      return ConfigBinary("file", file.location, ContentStore::Sha256(file.bytes));
    };
    const ContentStore::File level = fileOf("level", edition), music = fileOf("music", 1);
    const Json values = Json::Object(
        {{"edition", edition}, {"price", 0}, {"moves", 0}, {"level", named(level)}, {"music", named(music)}});
    const uint32_t version = 4'000'000'000 + edition;
    store.PutConfig(version, {ConfigDocument(values, version).Write(), {level, music}});
    store.PromoteConfig(version);

    TestExperiment prices(12, "price", {10 + edition, 20 + edition, 30 + edition});
    prices.Version = edition;
    PublishExperiments(store, {prices, TestExperiment(13, "moves", {5, 6, 7})});

    std::vector<TestGameEvent> events{TestGameEvent(7, now), TestGameEvent(9, now)};
    events[0].version = edition;
    for (TestGameEvent& event : events) {
      event.files = {fileOf("cup" + std::to_string(event.id), edition)};
      event.values["content"] = Json::Object({{"prize", edition}, {"picture", named(event.files[0])}});
    }
    if (edition == 2) events.pop_back();
    PublishGameEvents(store, events);

    const auto flow = [](int id, int version) {
      return TestFlow(id, version).Declare("edition", "tel", version).On({{100}}).Wait(3 * 3600).End();
    };
    TestFlow::Publish(store, {flow(7, 1), flow(8, edition)});
  }

  static Sight Look(DrivenPhone& phone) {
    const auto ask = [&](const Lines& lines) { return Listed(lines, std::ref(phone)); };
    const auto entry = [&](const char* list, const std::string& id) {
      for (const std::string& one : Split(phone(list), ','))
        if (Trim(one).starts_with(id + ' ')) return std::string(Trim(one));
      return std::string("none");
    };
    return {
        {"config", Split(phone("config-version"), ',')[0] + ", " + ask({"config edition", "file level", "file music"})},
        {"changed experiment", entry("experiments", "12") + ", " + phone("config price")},
        {"kept experiment", entry("experiments", "13") + ", " + phone("config moves")},
        {"changed event", entry("events", "7") + ", " + ask({"event-value 7 prize", "event-file 7 picture"})},
        {"entry", phone("entered 7")},
        {"withdrawn event", entry("events", "9")},
        {"changed flow", ask({"flow-variable 8 edition", "flow 8"})},
        {"kept flow", phone("flow 7")}};
  }

  void Copy(Stage& stage) const {
    fs::copy(original.phone.folder.path, stage.phone.folder.path, fs::copy_options::recursive);
    fs::create_directories(stage.server.Store().folder);
    fs::copy(original.server.Store().folder, stage.server.Store().folder, fs::copy_options::recursive);
  }

  // One start to download what is missing, and one to apply it.
  static Sight Finish(Stage& stage) {
    stage.phone.backend = stage.server.Address();
    stage.phone.Restart({"init"});
    stage.phone.Restart({"init"});
    Sight sight = Look(stage.phone);
    const fs::path folder = stage.phone.folder.path / "files";
    std::set<std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
      if (entry.path().parent_path() != folder && entry.is_regular_file())
        files.insert(entry.path().lexically_relative(folder));
    sight["files"] = Listed(files);
    return sight;
  }

  void Check(Stage& stage) const {
    stage.phone.backend = "none";
    stage.phone.Do({"init"});
    for (const auto& [subject, seen] : Look(stage.phone))
      EXPECT_THAT(seen, AnyOf(before.at(subject), after.at(subject))) << subject;
    EXPECT_EQ(Finish(stage), after);
  }

  void KillIn(const Lines& lines, const Lines& landmarks) {
    KillAtEachPoint({[this](Stage& stage) { Copy(stage); }, lines, landmarks, [this](Stage& stage) { Check(stage); }},
                    {false});
  }

  const DateTime now = DateTime::UtcNow();
  Stage original;
  Sight before, after;
};

TEST_F(KilledWithContent, ButWithoutAKillTheSecondEditionArrives) {
  EXPECT_EQ(before["config"], "4000000001, 1, 100 bytes, 100 bytes");
  EXPECT_EQ(after["config"], "4000000002, 2, 200 bytes, 100 bytes");
  EXPECT_THAT(before["changed experiment"], testing::MatchesRegex("12 Trial v1: in variant [123], [123]1"));
  EXPECT_THAT(after["changed experiment"], testing::MatchesRegex("12 Trial v2: in variant [123], [123]2"));
  EXPECT_EQ(before["changed event"], "7 Cup v1: in, 1, 100 bytes");
  EXPECT_EQ(after["changed event"], "7 Cup v2: in, 2, 200 bytes");
  EXPECT_EQ(before["changed flow"], "1, at ActionWait");
  EXPECT_EQ(after["changed flow"], "2, at FilterEvent");
  EXPECT_EQ(before["withdrawn event"], "9 Cup v1: in");
  EXPECT_EQ(after["withdrawn event"], "none");
  for (const char* subject : {"kept experiment", "entry", "kept flow"}) EXPECT_EQ(after[subject], before[subject]);
  EXPECT_THAT(after["files"], testing::EndsWith(".json, fileStorage/cup7-2, fileStorage/level-2, fileStorage/music-1"));
}

const Lines ApplyingLandmarks{"move-level-2",          "files.qv",
                              "move-current-cfg",      "move-current-experiments-12",
                              "move-current-events-7", "move-current-flows-8",
                              "remove-level-1",        "remove-current-events-9"};

TEST_F(KilledWithContent, WhileItIsDownloadedAndAppliedInOneRun) {
  Lines landmarks = ApplyingLandmarks;
  landmarks.insert(landmarks.end(), {"preparing-cfg-level-2", "/cup7/2", "flowPreparing.qv"});
  KillIn({"init", "apply-config", "apply-events", "apply-flows"}, landmarks);
}

TEST_F(KilledWithContent, WhileAStartAppliesIt) {
  original.phone.Do({"init"});
  original.phone.Quit();
  KillIn({"init"}, ApplyingLandmarks);
}

}  // namespace
}  // namespace lumora::driver
