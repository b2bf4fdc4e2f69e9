/*
 * Publishes small source folders into a store on a test disk and looks at what devices would find
 * there. The fixture Publishing ships a build before each test; a test then writes or removes
 * files under live/, moves the clock `now`, publishes again and compares the lists, bundles and
 * versions. Editions builds on it and sets the clock to days of March 2027, to follow an event
 * through its repetitions. The state that lasts between two publications is the store, the ledger
 * beside it and the build's own ledger, and several tests damage or remove one of these on
 * purpose.
 */
#include <gmock/gmock.h>

#include <cerrno>
#include <set>

#include "base/test_disk.h"
#include "tools/live/sources/reading.h"
#include "tools/live/testing.h"

namespace lumora::live {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// The smallest flow: it starts at its end and so needs no nodes. It lacks a variable "predict",
// which a case of the last test relies on.
constexpr const char* IdleFlow = R"({"variables": {"n": 0}, "start": "end", "nodes": {}})";

// Writes one configuration file and one flow and ships them, so that each test begins with a build
// but an empty store.
struct Publishing : testing::Test, TestSources {
  Publishing() {
    Write("shipped/config/offer.json", R"({"moves": 5, "price": {"item": {"$item": "Crystal"}, "amount": 10}})");
    Write("shipped/flows/Idle.json", IdleFlow);
    Ship();
  }
  std::vector<std::string> Publish() const { return TestSources::Publish(store); }
  Json List(const std::string& kind) const { return Json::Parse(store.Read(kind + "/promoted.json").value()); }
  // Reads the version that the store offers, while Shipped reads the one that the build brings
  // along. Most version checks compare these two, since their values depend on the clock.
  int64_t Promoted() const { return List("config").At("version").Int64(); }
  std::string Config() const { return store.Read("config/" + std::to_string(Promoted()) + "/config.json").value(); }
  Json Settings() const { return Json::Parse(ReadFile(places.made / "resources/QVSettings.json").value()); }
  int64_t Shipped() const { return Settings().At("Bundles").At("DefaultConfigVersion").Int64(); }

  // The name matters: the ledger is "store.ledger.json" in the folder above, and some tests open
  // it by that path.
  const ContentStore store{folder.path / "store"};
};

TEST_F(Publishing, NeedsNoRoomOnTheDiskWhenNothingIsNew) {
  Publish();
  const auto longAgo = std::filesystem::file_time_type::clock::now() - 1h;
  // Makes a new iterator for each loop, as one can be walked through only once. It starts above
  // the store, so that the ledger is looked at too.
  const auto files = [this] { return std::filesystem::recursive_directory_iterator(store.folder.parent_path()); };
  // All times are set back by an hour. A file written again, or a folder in which one was made or
  // removed, would then show a later time.
  for (const auto& file : files()) std::filesystem::last_write_time(file, longAgo);
  EXPECT_THAT(Publish(), IsEmpty());
  for (const auto& file : files()) EXPECT_EQ(file.last_write_time(), longAgo) << file;
}

// Or after a power cut another change would get the same version, and no device would take it.
TEST_F(Publishing, NothingIsOfferedBeforeTheDiskHasTheVersionThatItGot) {
  Publish();
  const int64_t before = Promoted();
  Write("live/config/offer.json", R"({"moves": 6})");
  // Called with the descriptor of a file that is about to be synced. The link under /proc/self/fd
  // tells its path, and every path with "ledger" in it gets an input/output error, while others go
  // through.
  const BeforeSync refusing([](int file) {
    const std::string path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file));
    return path.find("ledger") == path.npos ? 0 : EIO;
  });
  EXPECT_THROW(Publish(), std::runtime_error);
  // Saving the ledger failed, which comes before promoting, so the list still names the old
  // version.
  EXPECT_EQ(Promoted(), before);
}

TEST_F(Publishing, OnlyWhatChangedGetsANewVersionAndWhatLeftLeavesItsList) {
  Publish();
  EXPECT_EQ(Promoted(), Shipped()) << "nothing to download";
  EXPECT_EQ(List("flows").At("flows").Items().size(), 1u) << "or devices would remove the shipped one";

  Write("live/config/offer.json", R"({"moves": 6})");
  Write("live/flows/Other.json", IdleFlow);
  // The new flow is in neither ledger, so its version is the greater of 0 and 0, plus 1.
  EXPECT_THAT(Publish(), ElementsAre(StartsWith("published config"), "published flows/Other: version 1"));
  EXPECT_EQ(Promoted(), Shipped() + 1);
  // Two days without a change in the sources bring no new version: the date alone is not news.
  now = now + 48h;
  EXPECT_THAT(Publish(), IsEmpty());
  const std::string ledger = store.folder.string() + ".ledger.json";
  std::filesystem::rename(ledger, ledger + ".lost");
  EXPECT_THROW(Publish(), std::runtime_error) << "no device would take versions that begin anew";
  std::filesystem::rename(ledger + ".lost", ledger);

  Remove("live/config/offer.json");
  Remove("live/flows/Other.json");
  // A flow that is taken away gets no line of news; it is just missing from the next list.
  EXPECT_THAT(Publish(), ElementsAre(StartsWith("published config")));
  EXPECT_EQ(Promoted(), Shipped() + 2) << "those who have the change must be rid of it";
  EXPECT_EQ(List("flows").At("flows").Items().size(), 1u);
}

TEST_F(Publishing, ANewBuildIsAboveAllThatWasPublishedOnTheOldOneAndTheChangesFollowIt) {
  // Six changes, with moves from 6 to 11, raise the published version to six above the shipped
  // one.
  for (int moves = 6; moves < 12; ++moves) {
    Write("live/config/offer.json", R"({"moves": )" + std::to_string(moves) + '}');
    Publish();
  }
  const int64_t first = Shipped();
  now = now + 1s;
  Ship();
  // Shipping the same content a second later keeps its version; only changed content takes the new
  // time.
  EXPECT_EQ(Shipped(), first);

  Write("shipped/config/lives.json", R"({"most": 5})");
  Ship();
  EXPECT_GT(Shipped(), Promoted());
  Publish();
  EXPECT_GT(Promoted(), Shipped());
  // The new build's file and the last change of the folder are both in it: the change is laid over
  // the new build, not over the one that it was written for.
  EXPECT_THAT(Config(), testing::AllOf(HasSubstr("most"), HasSubstr(R"({"val":11})")));

  // Takes away the build's ledger, so the shipped content gets its version from the clock anew, as
  // nothing tells when it changed.
  std::filesystem::remove_all(places.made);  // another machine, a day later
  now = now + 24h;
  Ship();
  EXPECT_GT(Shipped(), Promoted());
}

TEST_F(Publishing, TheStoreKeepsOnlyWhatDevicesMayStillAskFor) {
  Write("live/note.txt", "note");
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+7d", "content": {"note": {"$file": "note.txt"}}})");
  std::vector<int64_t> versions;
  // Four publications make four versions of the configuration. The second brings a delayed file,
  // before the third the event is taken away, and before the fourth a week passes.
  for (int moves = 6; moves < 10; ++moves) {
    Write("live/config/offer.json", R"({"moves": )" + std::to_string(moves) + '}');
    Write("live/config/note.json", R"({"text": {"$file": "note.txt"}})");
    if (moves == 7) {
      Write("live/map.txt", "map");
      Write("live/config/map.json", R"({"$file": "map.txt", "delayed": true})");
    }
    if (moves == 8) Remove("live/events/Fair.json");
    // The event was withdrawn, but its edition lasts seven days from the first publication. Until
    // that has passed, its bundle has to stay, as the event could be put back under the same id.
    if (moves == 9) now = now + 7 * 24h;  // until then it might have come back
    Publish();
    versions.push_back(Promoted());
  }
  const auto filesOf = [this](const std::string& place) {
    std::vector<std::string> files;
    if (std::filesystem::exists(store.folder / place))
      for (const auto& entry : std::filesystem::recursive_directory_iterator(store.folder / place))
        if (entry.is_regular_file()) files.push_back(ReadFile(entry.path()).value());
    return files;
  };
  const auto files = [&](int i) { return filesOf("config/" + std::to_string(versions[i])); };
  EXPECT_THAT(files(0), IsEmpty());
  // Of the second version the delayed file is left and an archive, known by the "PK" with which
  // zip files begin. The first version had no delayed file, so nothing of it remains.
  EXPECT_THAT(files(1), testing::UnorderedElementsAre("map", StartsWith("PK"))) << "and the manifest";
  // The third version was offered until the fourth replaced it and is still there in full.
  EXPECT_EQ(files(2).size(), files(3).size()) << "somebody may be fetching it";
  EXPECT_THAT(filesOf("gameevents"), ElementsAre(HasSubstr("[]")));

  // A list that cannot be read must not stop publishing; it is written anew.
  store.Put("gameevents/promoted.json", "{damaged");
  Publish();
  EXPECT_THAT(filesOf("gameevents"), ElementsAre(HasSubstr("[]")));
}

TEST_F(Publishing, WhatTheStoreHasLostIsThereAgain) {
  Write("live/note.txt", "note");
  Write("live/config/note.json", R"({"$file": "note.txt"})");
  Write("shipped/map.txt", "map");
  Write("shipped/config/map.json", R"({"$file": "map.txt", "delayed": true})");
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+7d", "content": {"note": {"$file": "note.txt"}}})");
  Ship();
  Publish();
  // After this second run the store holds just what a further run would keep, so the loop below
  // does not wait for a file that would have been cleared anyway.
  Publish();  // the next one removes what no device asks for
  std::map<std::filesystem::path, std::string> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(store.folder))
    if (entry.is_regular_file() && !entry.path().filename().string().starts_with("manifest"))
      files[entry.path()] = ReadFile(entry.path()).value();
  // Guards the loop: with few or no files it would pass without showing much.
  ASSERT_GT(files.size(), 12u);
  // Each file is lost once and once damaged by cutting off its first byte; both times one
  // publication must bring back the same bytes. The ledger lies outside this folder and stays
  // whole.
  for (const auto& [file, bytes] : files) {
    std::filesystem::remove(file);
    Publish();
    EXPECT_EQ(ReadFile(file), bytes) << file;
    WriteFile(file, bytes.substr(1));
    Publish();
    EXPECT_EQ(ReadFile(file), bytes) << file;
  }
}

TEST_F(Publishing, AMisspeltFolderIsRefused) {
  const auto live = folder.path / "live";
  Write("live/events/Fair.json",
        R"({"starts": "-1d", "ends": "+7d", "content": {"note": {"$file": "notes/fair.txt"}}})");
  Write("live/notes/fair.txt", "note");
  // A level that nothing names is no mistake: the publication after it goes through. A folder
  // whose name means nothing is one.
  Write("live/levels/later.json", "{}");
  Publish();
  std::filesystem::rename(live / "events", live / "event");
  std::filesystem::remove_all(live / "notes");
  const std::string told = (live / "event").string() + ": error: nothing reads this";
  EXPECT_THAT([&] { Publish(); }, testing::ThrowsMessage<std::runtime_error>(StartsWith(told)));
  // The event is still offered, although its sources are gone from where they belong: the error
  // came before any list was written.
  EXPECT_EQ(List("gameevents").At("gameevents").Items().size(), 1u);
}

TEST_F(Publishing, NewBytesGetANewLocationThatEndsInAHigherVersion) {
  Write("live/config/note.json", R"({"$file": "note.txt"})");
  const auto location = [&](const std::string& bytes) {
    Write("live/note.txt", bytes);
    Publish();
    // The node added last is the note, and "nbi" holds the description of its file.
    const Json binary = Json::Parse(Config()).At("nodes").Items().back().At("va").At("value").At("nbi").At("val");
    EXPECT_EQ(store.Read("config/" + std::to_string(Promoted()) + '/' + binary.At("loc").Text()), bytes);
    EXPECT_TRUE(binary.At("loc").Text().ends_with('/' + binary.At("ver").Number()));
    return std::filesystem::path(binary.At("loc").Text());
  };
  // The versions are 1,000,001, 1,000,002 and 1,000,003. The third has the bytes of the first but
  // not its location, as the ledger knows only the bytes before. All have seven digits, so
  // comparing the names as text gives their order.
  const auto first = location("one"), second = location("two"), third = location("one");
  EXPECT_EQ(first.parent_path(), third.parent_path());
  EXPECT_TRUE(first.filename() < second.filename() && second.filename() < third.filename());
  // The same bytes published again keep version and location.
  EXPECT_EQ(location("one"), third);
}

TEST_F(Publishing, DatesCountFromTheDayOfPublishing) {
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+36h", "content": {}})");
  // Days are counted from midnight, not from the half past three of the clock: "-1d" is 28
  // February at 0:00, and "+36h" is 2 March at 12:00.
  now = DateTime(2027, 3, 1, 15, 30, 0, 0, DateTime::Kind::Utc);
  Publish();
  const Json listed = List("gameevents").At("gameevents").Items().at(0);
  EXPECT_EQ(listed.At("startsAt").Text(), "2027-02-28T00:00:00.000Z");
  EXPECT_EQ(listed.At("endsAt").Text(), "2027-03-02T12:00:00.000Z");
}

// What is published on some days of a month, all at three in the afternoon.
struct Editions : Publishing {
  std::vector<std::string> PublishOn(int day) {
    now = DateTime(2027, 3, day, 15, 0, 0, 0, DateTime::Kind::Utc);
    return Publish();
  }
  Json PublishOn(int day, const std::string& dates) {
    // The prize has a date relative to the edition's day. If that day moved with each publication,
    // the content would change, and comparing listings or news would show it.
    Write("live/events/Fair.json", '{' + dates + R"(, "content": {"prize": {"$date": "+1d"}}})");
    PublishOn(day);
    return First("gameevents");
  }
  std::vector<Json> All(const std::string& kind) const { return List(kind).At(kind).Items(); }
  Json First(const std::string& kind) const { return All(kind).at(0); }
  // Cuts the days of the month out of texts such as "2027-03-01T00:00:00.000Z", which gives "01 to
  // 06".
  static std::string Dates(const Json& listed) {
    return listed.At("startsAt").Text().substr(8, 2) + " to " + listed.At("endsAt").Text().substr(8, 2);
  }
};

TEST_F(Editions, KeepIdAndDatesWhileTheyAreOnAndComeAgainAsOthers) {
  const std::string dates = R"("starts": "-1d", "ends": "+4d")";
  const Json first = PublishOn(2, dates);
  EXPECT_EQ(Dates(first), "01 to 06");
  // On 5 March "+4d" still counts from the 2nd, the day on which this edition was first published.
  EXPECT_THAT(PublishOn(5), IsEmpty()) << "also what the content tells is as it was";
  // A later end makes the edition longer and does not begin another: 2 March and five days is the
  // 7th, and the id stays.
  const Json longer = PublishOn(5, R"("starts": "-1d", "ends": "+5d")");
  EXPECT_EQ(Dates(longer), "01 to 07");
  EXPECT_EQ(longer.At("id"), first.At("id"));

  // The end on the 7th at midnight has passed by three in the afternoon, so a new edition counts
  // from this day.
  const Json second = PublishOn(7, dates);
  EXPECT_EQ(Dates(second), "06 to 11");
  EXPECT_NE(second.At("id"), first.At("id"));

  PublishOn(8, R"("starts": "-1d", "ends": "2027-03-09T00:00:00Z")");
  // The end was moved forward to the 9th, which is over by now. Setting it to the 11th afterwards
  // cannot bring the same edition back.
  const Json third = PublishOn(9, R"("starts": "-1d", "ends": "2027-03-11T00:00:00Z")");
  EXPECT_NE(third.At("id"), second.At("id")) << "which would have ended then, but did so early";

  // Who came last has a day, and clocks are behind by twelve hours at most.
  const std::string forEach = R"("starts": "-1d", "ends": "+1d", "duration": "1d", "deviceTime": true)";
  // The entry closes on 13 March, the last player has one more day, and twelve hours are added for
  // clocks that are behind: over on the 14th at 12:00. On the 13th it is thus still the same
  // edition, and on the 14th at 15:00 another.
  const Json fourth = PublishOn(12, forEach);
  EXPECT_EQ(PublishOn(13, forEach), fourth);
  EXPECT_NE(PublishOn(14, forEach).At("id"), fourth.At("id"));
}

TEST_F(Editions, TellConditionsTheirNumber) {
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+7d", "who": "$edition > 0", "content": {"prize": 1},
      "mutations": {"turns": {"path": "content", "segments": {"first":
      {"who": "$edition == 1", "values": {"prize": 2}}}}}})");
  // Each pair is a day and the number expected on it. The first edition ends on the 8th at
  // midnight, the second on the 15th. The third begins on the 20th, as an edition counts only if
  // it was published.
  for (const auto& [day, number] : {std::pair(1, 1), {7, 1}, {8, 2}, {14, 2}, {20, 3}}) {
    PublishOn(day);
    const Json listed = First("gameevents");
    const std::string id = listed.At("id").Text(), version = listed.At("version").Number();
    // The listed id has a prefix up to a colon; the folder in the store is named by what follows
    // it.
    const std::string place = "gameevents/" + id.substr(id.find(':') + 1) + '/' + version;
    const std::string event = store.Read(place + "/config.json").value();
    const std::string compared = R"("left":{"li":{"value":)" + std::to_string(number) + "}}";
    // The number must stand in the event's own condition and in that of the segment. With one
    // place or none, both searches would give the same position.
    EXPECT_NE(event.find(compared), event.rfind(compared)) << "in both, on day " << day;
  }
}

TEST_F(Editions, AreLeftOutOnceTheyAreOverForGood) {
  const Json seenOver = PublishOn(4, R"("starts": "2027-03-01T00:00:00Z", "ends": "2027-03-05T00:00:00Z")");
  EXPECT_THAT(PublishOn(6), ElementsAre("left out gameevents/Fair: it ended at 2027-03-05T00:00:00Z"));
  EXPECT_THAT(All("gameevents"), IsEmpty());
  PublishOn(4);  // the clock was two days ahead
  // The dates are fixed and on the 4th not yet over, but the run on the 6th has settled in the
  // ledger that this edition is over. So the event returns under another id.
  EXPECT_NE(First("gameevents").At("id"), seenOver.At("id"));
  PublishOn(7, R"("starts": "-1d", "ends": "2027-03-09T00:00:00Z")");
  EXPECT_THAT(PublishOn(20), ElementsAre("left out gameevents/Fair: it ended at 2027-03-09T00:00:00Z"));
}

TEST_F(Editions, GoOnWhenASlipIsTakenBack) {
  const std::string dates = R"("starts": "-1d", "ends": "+18d")";
  const Json first = PublishOn(2, dates);
  const auto live = folder.path / "live", fair = live / "events/Fair.json";
  // Three ways to end an event by mistake: the file is gone, its end is a fixed date that has
  // passed, or its relative end is too short, as "+3d" from 2 March is the 5th at midnight.
  const struct {
    const char* dates;  // empty: the file is not there
    std::string told;
  } slips[] = {{"", live.string() + ": warning: gameevents/Fair is missing, and"},
               {R"("starts": "-1d", "ends": "2027-03-05T00:00:00Z")", fair.string() + ": warning: gameevents/Fair"},
               {R"("starts": "-1d", "ends": "+3d")", fair.string() + ": warning: gameevents/Fair"}};
  for (const auto& [slip, told] : slips) {
    SCOPED_TRACE(told);
    if (*slip)
      Write("live/events/Fair.json", '{' + std::string(slip) + R"(, "content": {}})");
    else
      Remove("live/events/Fair.json");
    std::string warning;
    now = DateTime(2027, 3, 5, 15, 0, 0, 0, DateTime::Kind::Utc);
    live::Publish(places, live, store, now, {}, [&](const std::string& line) {
      warning = line;
      // The warning comes while the old list is still in place, so that whoever is asked can stop
      // in time.
      EXPECT_EQ(First("gameevents"), first) << "nothing has changed yet";
    });
    EXPECT_THAT(warning, StartsWith(told + " ends now for its players, not at 2027-03-20T00:00:00Z"));
    EXPECT_THAT(All("gameevents"), IsEmpty());
    // Warnings go by what is offered, and the event has just left the list.
    EXPECT_THAT(Publish(), testing::Not(testing::Contains(HasSubstr("warning")))) << "it is told once";

    Write("live/events/Fair.json", '{' + dates + R"(, "content": {"prize": {"$date": "+1d"}}})");
    // A reader that fails as soon as it is asked for. It shows that an event that is put back is
    // tried again, although its content is the one that was last published.
    const MakeReader reader = [](auto&&...) -> std::unique_ptr<DocumentReader> { throw std::runtime_error("asked"); };
    EXPECT_THROW(live::Publish(places, live, store, now, reader), std::runtime_error) << "what it names may be gone";
    EXPECT_THAT(Publish(), ElementsAre("put back gameevents/Fair"));
    // Id, version and dates are the old ones: the slip did not enter its shorter edition into the
    // ledger, so the one until 20 March goes on.
    EXPECT_EQ(First("gameevents"), first);
  }

  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+4d", "content": {}})");
  // From 2 March, "+4d" is the 6th, which is still to come on the 5th. So the warning names that
  // date instead of "now".
  EXPECT_THAT(Publish(), testing::Contains(HasSubstr("Fair ends at 2027-03-06T00:00:00Z for its players")));
  EXPECT_EQ(PublishOn(5, dates).At("id"), first.At("id"));
}

TEST_F(Editions, ThatBeganBeforeAnybodyCountedThemGoOn) {
  const std::string dates = R"("starts": "-1d", "ends": "+4d")";
  PublishOn(2, dates);
  // Edits the event's entry in the saved ledger between two runs, to make it look like one of an
  // older form.
  const auto changeEntry = [file = store.folder.string() + ".ledger.json"](const auto& change) {
    Json ledger = Json::Parse(ReadFile(file).value());
    change(ledger["gameevents/Fair"]);
    WriteFile(file, ledger.Write());
  };
  const auto forgetEdition = [&] { changeEntry([](Json& entry) { entry.Remove("editions"); }); };
  const Json first = First("gameevents");
  changeEntry([](Json& entry) {  // as it was when a ledger knew only the last one
    entry["edition"] = Json(entry.At("editions").Items()[0]);
    entry.Remove("editions");
  });
  EXPECT_EQ(PublishOn(3, dates), first);
  // Now neither form of edition is there: the id is made of the event's name, and the day is the
  // date of the entry. That is still 2 March, as the content has not changed since.
  forgetEdition();
  const Json old = PublishOn(4, dates);
  EXPECT_EQ(Dates(old), "01 to 06");
  EXPECT_TRUE(old.At("id").Text().ends_with(':' + std::to_string(IdOf("Fair"))));
  EXPECT_NE(PublishOn(7, dates).At("id"), old.At("id"));
  forgetEdition();
  // The entry's date is now the 7th, so the edition is taken to have ended on the 11th.
  EXPECT_NE(PublishOn(20, dates).At("id"), old.At("id")) << "it was over long ago";
}

// Devices never take up again what they have seen over, by whichever clock.
TEST_F(Editions, AreThereWhateverTheClockTells) {
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+7d", "content": {}})");
  const struct {
    const char* story;
    // In "ahead once" the clock tells day 160 by mistake, and b begins. Back at day 101, b goes on
    // as if it had begun then, so it is still on at day 107, and c follows at 108.
    std::vector<std::pair<int, char>> starts;  // the day that the clock tells, and which edition is on
  } cases[] = {
      {"ahead once", {{100, 'a'}, {160, 'b'}, {101, 'b'}, {107, 'b'}, {108, 'c'}, {159, 'd'}, {160, 'd'}, {166, 'e'}}},
      {"ahead by years, many times", {{100, 'a'}, {900, 'b'}, {102, 'b'}, {903, 'b'}, {104, 'b'}, {907, 'c'}}},
      {"ahead by a day, when one ends", {{100, 'a'}, {107, 'b'}, {106, 'b'}, {107, 'b'}, {114, 'c'}}},
      {"behind once", {{100, 'a'}, {40, 'a'}, {102, 'a'}, {106, 'a'}, {107, 'b'}}},
      {"behind by some days", {{100, 'a'}, {96, 'a'}, {101, 'a'}, {107, 'b'}}},
      {"behind until a network is there", {{100, 'a'}, {2, 'a'}, {1, 'a'}, {103, 'a'}, {1, 'a'}, {107, 'b'}}},
      {"behind for weeks", {{100, 'a'}, {40, 'a'}, {46, 'a'}, {47, 'b'}, {111, 'c'}}},
      {"ahead, right, behind, right", {{100, 'a'}, {160, 'b'}, {101, 'b'}, {40, 'b'}, {102, 'b'}, {108, 'c'}}},
      {"behind, ahead, right", {{100, 'a'}, {40, 'a'}, {160, 'b'}, {101, 'b'}, {107, 'b'}, {108, 'c'}}},
  };
  for (const auto& [story, starts] : cases) {
    SCOPED_TRACE(story);
    std::filesystem::remove_all(store.folder);
    // Each story needs a new store and a new ledger, or editions of the one before would be known.
    Remove("store.ledger.json");
    std::vector<std::string> ids;
    for (const auto& [day, edition] : starts) {
      SCOPED_TRACE(std::to_string(day) + ' ' + edition);
      now = DateTime(2027, 1, 1, 15, 0, 0, 0, DateTime::Kind::Utc) + day * 24h;
      EXPECT_THAT(Publish(), testing::Not(testing::Contains(HasSubstr("warning"))));
      const Json listed = First("gameevents");
      const auto known = std::ranges::find(ids, listed.At("id").Text());
      // Letters stand for ids in the order in which they first appear: a known id gives the letter
      // that it had, a new one the next. With no ids yet, the first is 'a'.
      EXPECT_EQ('a' + (known - ids.begin()), edition);
      if (known == ids.end()) ids.push_back(listed.At("id").Text());
      // These texts can be compared as they are, since the dates are written from year to second
      // with fixed widths. Whatever the clock did, the edition is on by the clock of this run and
      // ends within seven days.
      EXPECT_LE(listed.At("startsAt").Text(), now.WireText());
      EXPECT_GT(listed.At("endsAt").Text(), now.WireText());
      EXPECT_LE(listed.At("endsAt").Text(), (now + 7 * 24h).WireText());
    }
  }
}

TEST_F(Editions, AreNamedByTheExperimentsOnThemWhichHaveTheirOwn) {
  Write("live/experiments/Prize.json", R"({"event": "Fair", "starts": "-1d", "ends": "+6d", "variants": {"a": {}}})");
  // Follows the experiment's listing to its bundle in the store and takes from there the id of the
  // event that it is about.
  const auto target = [this] {
    const Json listed = First("experiments");
    const std::string place = "experiments/" + listed.At("id").Number() + '/' + listed.At("version").Number();
    return Json::Parse(store.Read(place + "/config.json").value()).At("general").At("target").At("gameevent").At("id");
  };
  const std::string dates = R"("starts": "-1d", "ends": "+4d")";
  std::set<std::string> events, experiments;
  // The event begins anew on the 5th and the 9th, which makes three editions. The experiment lasts
  // until the 7th and begins anew on the 8th, which makes two. So on the 5th the same experiment
  // has to name another event.
  for (const int day : {1, 4, 5, 6, 8, 9, 12}) {
    const Json fair = PublishOn(day, dates);
    EXPECT_TRUE(fair.At("id").Text().ends_with(':' + target().Number())) << day;
    events.insert(target().Number());
    experiments.insert(First("experiments").At("id").Number());
  }
  EXPECT_EQ(events.size(), 3u);
  EXPECT_EQ(experiments.size(), 2u);
}

TEST_F(Editions, ThatAreShippedGoOnWhenTheyArePublished) {
  now = DateTime(2027, 3, 1, 0, 0, 0, 0, DateTime::Kind::Utc);
  Write("shipped/events/Fair.json", R"({"starts": "-1d", "ends": "+4d", "content": {}})");
  Ship();
  const auto shipped = Settings().At("Bundles").At("BundledGameEventIds").Items().at(0).Number();
  const auto id = [](const Json& listed) {
    return listed.At("id").Text().substr(listed.At("id").Text().find(':') + 1);
  };
  // The event is published for the first time, so the published ledger knows no edition of it. The
  // shipped one, until the 5th, is taken up with its id.
  EXPECT_EQ(id(PublishOn(4, R"("starts": "-1d", "ends": "+4d")")), shipped);
  Remove("live/events/Fair.json");
  PublishOn(4);
  EXPECT_EQ(id(First("gameevents")), shipped);

  PublishOn(6);
  const Json next = First("gameevents");
  EXPECT_NE(id(next), shipped);
  PublishOn(7);
  // Both ledgers now have an edition. The published one has the later day, the 6th against the
  // 1st, so it goes on instead of a third being made.
  EXPECT_EQ(First("gameevents"), next);
}

TEST_F(Publishing, NobodyGetsAPieceBeforeItIsExplained) {
  // A board of three cells with one place for the piece that is asked about.
  const auto level = [](const char* piece) {
    return R"({"name": "", "moves": 9, "goals": {"Red": 2}, "colours": ["Red"], "board": ["xoo"], "legend": {"x": ")" +
           std::string(piece) + "\"}}";
  };
  Write("levels/level_1.json", level("ChipRed"));
  Write("levels/level_2.json", level("Crate_1"));
  Write("levels/level_3.json", level("ChipBarrel"));
  Write("shipped/config/gameplay/levels/zudader.json", R"({"$levels": "../levels"})");
  Ship();

  constexpr const char* Begun = "Progress.HighestLevel_Player > 1";
  // For each piece: the condition of the whole event, the condition of the segment that brings the
  // piece, and the expected complaint. A barrel is explained in level 3, so "> 2" is too early and
  // "> 3" enough. A second condition joined with "&&" keeps that promise, one joined with "||"
  // breaks it, and "< 9" promises nothing. The promise may also come from the event, as with ">=
  // 4".
  const struct {
    const char *piece, *all, *some;
    const char* complaint;  // empty for what may be published
  } cases[] = {
      {"ChipBlue", "true", "true", "is explained in level 1"},
      {"ChipBlue", Begun, "true", ""},
      {"Crate_4", Begun, "true", "CrateComponent is explained in level 2"},
      {"Torch", Begun, "Progress.HighestLevel_Player > 9", "no level of the game explains its Torch"},
      {"ChipBarrel", Begun, "Progress.HighestLevel_Player > 2", "explained in level 3"},
      {"ChipBarrel", Begun, "Progress.HighestLevel_Player > 3", ""},
      {"ChipBarrel", "Progress.HighestLevel_Player >= 4", "$Payments.PaymentCount > 0", ""},
      {"ChipBarrel", Begun, "Progress.HighestLevel_Player > 3 && $Payments.PaymentCount > 0", ""},
      {"ChipBarrel", Begun, "Progress.HighestLevel_Player > 3 || $Payments.PaymentCount > 0", "in level 3"},
      {"ChipBarrel", Begun, "Progress.HighestLevel_Player < 9", "in level 3"},
  };
  Write("live/levels/plain.json", level("ChipRed"));
  for (const auto& [piece, all, some, complaint] : cases) {
    SCOPED_TRACE(std::string(piece) + " for " + some);
    Write("live/levels/special.json", level(piece));
    // The event itself has a plain level; only the segment names the special one, so the complaint
    // depends on both conditions together.
    Write("live/events/Picnic.json", std::string(R"({"starts": "-1d", "ends": "+1d", "who": ")") + all +
                                         R"(", "content": {"level": {"$level": "levels/plain.json"}},
      "mutations": {"special": {"path": "content", "segments": {"some": {"who": ")" +
                                         some + R"(",
        "values": {"level": {"$level": "levels/special.json"}}}}}}})");
    if (*complaint)
      EXPECT_THAT([&] { Publish(); }, testing::ThrowsMessage<std::runtime_error>(
                                          testing::AllOf(HasSubstr("Picnic.json:"), HasSubstr(complaint))));
    else
      EXPECT_NO_THROW(Publish());
  }

  // The special level still has the barrel of the last case. Put in place of level 2, it comes
  // before level 3, which explains barrels.
  Write("live/config/gameplay/levels/zudader.json", R"({"level_2": {"config": {"$level": "levels/special.json"}}})");
  EXPECT_THAT([&] { Publish(); },
              testing::ThrowsMessage<std::runtime_error>(HasSubstr("special.json: error: level 2 has a Barrel")));
}

TEST_F(Publishing, ALevelThatNobodyCanWinIsRefusedWhereverItIsNamed) {
  const auto writeLevel = [this](const std::string& goals, const std::string& board) {
    // The goals begin on the second line of the file, which is where the refusals are expected to
    // point.
    Write("live/hard.json", R"({"name": "", "moves": 15, "colours": ["Red", "Blue", "Green"], "board": [)" + board +
                                R"(], "legend": {"r": "ChipRed", "b": "ChipBlue"},)" + "\n\"goals\": {" + goals + "}}");
  };
  const std::string row = R"("ooooooo")", board = row + ',' + row + ',' + row + ',' + row + ',' + row + ',' + row;

  const std::string level = R"({"$level": "hard.json"})";
  Write("live/config/level.json", level);
  // Two goals that are hard but within reach: these must still be published.
  for (const char* goals : {R"("Red": 100)", R"("RocketPlusRocket": 2)"}) {
    writeLevel(goals, board);
    EXPECT_NO_THROW(Publish()) << goals;
  }

  const auto expectRefusal = [this] {
    EXPECT_THAT([&] { Publish(); }, testing::ThrowsMessage<std::runtime_error>(
                                        testing::AllOf(HasSubstr("hard.json:2:"), HasSubstr("never won"))));
  };
  // In 15 moves, 5000 reds are out of reach, and so are 16 pairs of rockets, which would take more
  // than one pair in a move. The other two fail because of their boards.
  for (const auto& [goals, cells] : {std::pair(R"("Red": 5000)", board),
                                     {R"("RocketPlusRocket": 16)", board},
                                     {R"("Red": 2)", R"("r b r")"},
                                     {R"("Red": 1)", R"("   ", "   ")"}}) {
    SCOPED_TRACE(goals);
    writeLevel(goals, cells);
    expectRefusal();
  }
  // The configuration no longer names the level, so this refusal has to come from the event's
  // content, and the next from the segment of a mutation.
  Write("live/config/level.json", "1");
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+1d", "content": {"level": )" + level + "}}");
  expectRefusal();
  Write("live/events/Fair.json", R"({"starts": "-1d", "ends": "+1d", "content": {"level": {"$file": "hard.json"}},
      "mutations": {"m": {"path": "content", "segments": {"s": {"values": {"level": )" +
                                     level + "}}}}}}");
  expectRefusal();
}

TEST_F(Publishing, AMistakeIsToldWithFileAndLineAndChangesNothing) {
  const auto experiment = [](const std::string& variants) {
    return R"({"starts": "-1d", "ends": "+1d", "variants":)" + variants + '}';
  };
  const auto flow = [](const std::string& node) {
    return R"({"variables": {"n": 0}, "start": "a", "nodes": {"a":)" + node + "}}";
  };
  // Each case has one mistake in an otherwise complete file. Where the complaint is empty, only
  // the place is compared.
  const struct {
    std::string file, text;  // "@" begins line 2, with the mistake
    const char* complaint;
  } cases[] = {
      {"config/offer.json", R"({"moves":@5,,})", ""},
      {"config/offer.json", R"({"moves":@"five"})", "a text cannot stand for a whole number"},
      {"config/offer.json", R"({"price":@3})", "a value cannot stand for a group"},
      {"config/offer.json", R"({"price": {"item": {"$item":@"Crystl"}}})", R"(there is no item "Crystl")"},
      {"config/offer.json", R"({"a.b":@1})", "no dot"},
      {"config/offer.json", R"({"gone":@null})", "to take away"},
      {"config/a.json", R"(@{"$itme": "Coin"})", "unknown mark"},
      {"config/a.json", R"({"$package":@"Huge"})", "there is no package"},
      {"config/a.json", R"({"$flow":@"Busy"})", "there is no flow"},
      {"config/a.json", R"({"$file":@"no.png"})", "there is no file"},
      {"config/a.json", R"({"$bundle":@"no"})", "there is no folder"},
      {"config/a.json", R"({"$date":@"tomorrow"})", "expected a date"},
      {"mutations/a.json", R"({"path":@"ofer", "segments": {}})", R"(there is no node "ofer")"},
      {"mutations/a.json", R"({"path": "offer", "segments": {"s": {"values": {}, "who":@"1 + 1"}}})", "not a Boolean"},
      {"mutations/a.json", R"({"path": "offer", "segments": {"s": {"values": {}, "who":@"A.B"}}})", "no trait"},
      {"experiments/a.json", experiment(R"({"v": {"values": {"offer.movs":@1}}})"), R"(no node "offer.movs")"},
      {"experiments/a.json", experiment(R"({"v": {"values": {"offer.moves": 1, "offer": {"moves":@2}}}})"), "twice"},
      {"experiments/a.json", experiment(R"(@{"v": {"share": 0.5}, "w": {"share": 0.4}})"), "do not add up"},
      {"experiments/a.json", experiment(R"({"v": {}}, "event":@"Fair")"), "there is no game event"},
      {"events/a.json", R"({"starts": "+2d", "content": {}, "ends":@"+1d"})", "ends before it starts"},
      {"events/a.json", R"({"starts": "-1d", "ends": "+1d", "content": {}, "exposur":@1})", "unknown key"},
      {"flows/a.json", flow(R"({"wait": "1s", "then":@"b"})"), R"(there is no node "b")"},
      {"flows/a.json", flow(R"({"then": "end", "set": {"$flow.n":@"'one'"}})"), "gives a text, not a whole number"},
      {"flows/a.json", flow(R"({"then": "end", "set": {"$flow.m":@"1"}})"), "there is no variable"},
      {"flows/a.json", flow(R"({"then": "end", "until":@"$event.level > 1"})"), "cannot be read here"},
      {"flows/a.json", flow(R"({"then": "end", "until":@"$config.offer.price > 1"})"), "has no value"},
      {"flows/a.json", flow(R"({"then": "end", "on": [{"event":@"Levle"}]})"), "there is no analytics event"},
      {"problems/a.json", R"({"inputs": {}, "outputs": {}, "flow":@"Idle"})", R"(its variable "predict")"},
  };
  Publish();
  const std::string before = Config();
  Write("live/config/offer.json", R"({"moves": 6})");
  // Taken as copies, because the text is changed before it is written.
  for (auto [file, text, complaint] : cases) {
    std::ranges::replace(text, '@', '\n');
    Write("live/" + file, text);
    try {
      Publish();
      // Reached only if the mistake went unnoticed. It marks the failure without leaving the loop,
      // so the other cases are still tried.
      ADD_FAILURE() << text;
    } catch (const std::runtime_error& error) {
      EXPECT_THAT(error.what(), testing::AllOf(HasSubstr("live/" + file + ":2:"), HasSubstr(complaint)));
    }
    Remove("live/" + file);
  }
  EXPECT_EQ(Config(), before);
}

}  // namespace
}  // namespace lumora::live
