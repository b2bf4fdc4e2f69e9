/*
 * Checks type names, events, ordered maps, guids, dates and spans of time, text, files, thread
 * pools, random numbers and logs, mostly by sending values there and back or by recording the
 * order of calls. Tests that provoke log lines turn printing off and must turn it on again for
 * those that follow. Tests that write files use a temporary folder with the process id in its name
 * and remove it at the end. Work on other threads is waited for, by the end of the pool or by
 * ThreadPool::Settle, before its results are read.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "base/date_time.h"
#include "base/event.h"
#include "base/files.h"
#include "base/guid.h"
#include "base/log.h"
#include "base/log_recorder.h"
#include "base/ordered_map.h"
#include "base/random.h"
#include "base/saved_json.h"
#include "base/test_disk.h"
#include "base/text.h"
#include "base/thread_pool.h"
#include "base/time_zone.h"
#include "base/type_name.h"
#include "base/zembla_logger.h"

namespace lumora {

namespace puzzle {
// Has no FullName, so its name must come from C++: the outer namespace goes and "::" becomes a
// dot, which gives "puzzle.Star".
struct Star {};
}  // namespace puzzle
struct Lives {
  static constexpr NameOf<Lives> FullName = "Zembla.Modules.Lives.Entities.Lives";
};
// Inherits FullName, but that constant is still a NameOf<Lives>. The test expects "MoreLives", so
// an inherited name must not pass for the class's own.
struct MoreLives : Lives {};

namespace {

using std::string;
using std::vector;

TEST(TypeName, ComesFromTheClassOrFromItsCppName) {
  EXPECT_EQ(TypeName<Lives>(), "Zembla.Modules.Lives.Entities.Lives");
  EXPECT_EQ(ShortTypeName<Lives>(), "Lives");
  EXPECT_EQ(TypeName<MoreLives>(), "MoreLives");
  EXPECT_EQ(TypeName<puzzle::Star>(), "puzzle.Star");
  EXPECT_EQ(TypeName(typeid(puzzle::Star)), "puzzle.Star");
}

// In the first firing, a ends b before its turn and adds L, which has to wait for the next firing:
// "ac". The second firing appends a, c and L: "acacL".
TEST(Event, HandlersRunInOrderAndMayChangeTheListMeanwhile) {
  Event<> event;
  string calls;
  // Declared ahead of the first handler, which captures both by reference and changes them while
  // the event fires.
  Subscription second, late;
  auto first = event.On([&] {
    calls += 'a';
    second.End();
    // The text is one letter long only in the first firing, so L is added once. By the second
    // firing it is already "aca" here.
    if (calls.size() < 2) late = event.On([&] { calls += 'L'; });
  });
  second = event.On([&] { calls += 'b'; });
  event.On([&] { calls += 'c'; }).Forever();
  event.Fire();
  EXPECT_EQ(calls, "ac");
  event.Fire();
  EXPECT_EQ(calls, "acacL");
}

// The first handler destroys the event in the middle of its own firing. The second must still be
// called with 3, so the list of handlers has to outlast the object.
TEST(Event, OutlivesItsOwnDestructionWhileFiring) {
  auto event = std::make_unique<Event<int>>();
  int sum = 0;
  event->On([&](int) { event.reset(); }).Forever();
  event->On([&](int value) { sum += value; }).Forever();
  event->Fire(3);
  EXPECT_EQ(sum, 3);
}

// Every handler holds a copy of the shared pointer, so the use count shows how many ended handlers
// are still stored. The limit of 10 lets a few linger, but not a thousand that wait for a firing
// to be swept out.
TEST(Event, LetsGoOfEndedHandlersEvenIfItNeverFires) {
  Event<> event;
  const auto held = std::make_shared<int>();
  for (int i = 0; i < 1000; ++i) event.On([held] {}).End();
  EXPECT_LT(held.use_count(), 10);
}

TEST(OrderedMap, KeepsTheOrderOfFirstInsertion) {
  OrderedMap<string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
  // Assigning to a key that is there changes the value and not the place: b, a, c loses b and
  // gains d, which leaves a, c, d.
  map["a"] = 5;
  map["d"] = 4;
  EXPECT_TRUE(map.Remove("b"));
  EXPECT_FALSE(map.Remove("b"));
  EXPECT_EQ(*map.Find(std::string_view("d")), 4);
  EXPECT_EQ(map.Find("b"), nullptr);
  EXPECT_THAT(vector(map.begin(), map.end()),
              testing::ElementsAre(std::pair("a", 5), std::pair("c", 3), std::pair("d", 4)));
}

TEST(Guid, ReadsItsFormsAndNothingElse) {
  const string text = "0f8fad5b-d9cb-469f-a165-70867728950e";
  // The same guid in upper and lower case, with and without hyphens, in braces, in parentheses,
  // between white space and as a nested list of hex numbers. A form that fails to parse becomes
  // the default Guid, so the comparison reports it instead of reading an empty optional.
  for (const char* form : {text.c_str(), "{0F8FAD5B-D9CB-469F-A165-70867728950E}", "0f8fad5bd9cb469fa16570867728950e",
                           "(0f8fad5b-d9cb-469f-a165-70867728950e)", " 0f8fad5b-d9cb-469f-a165-70867728950e\n",
                           "{0xf8fad5b, 0xd9cb, 0X469F, {0xa1,0x65,0x70,0x86,0x77,0x28,0x95,0x0e}}"})
    EXPECT_EQ(Guid::Parse(form).value_or(Guid()).Text(), text) << form;
  // In turn: nothing, too short, a letter that is no hex digit, the right length with a hyphen
  // missing, brackets that do not match, a part too big for its byte, and too few bytes.
  for (const char* bad : {"", "0f8fad5b", "0f8fad5b-d9cb-469f-a165-70867728950g",
                          "0f8fad5bd9cb-469f-a165-70867728950e1", "(0f8fad5b-d9cb-469f-a165-70867728950e}",
                          "{0x1,0x2,0x3,{0x100,0x5,0x6,0x7,0x8,0x9,0xa,0xb}}", "{0x1,0x2,0x3,{0x4}}"})
    EXPECT_FALSE(Guid::Parse(bad)) << bad;
  EXPECT_NE(Guid::New(), Guid::New());
}

// Local times depend on the time zone of the process, so these tests name theirs: Paris, unless a
// test puts another TimeZone on top.
class DateTimes : public testing::Test {
 protected:
  const TimeZone paris{"Europe/Paris"};
};

// Paris is two hours ahead of UTC in July, so 12:30 UTC reads 14:30 there. The text with -01:30
// tells 11:00, and 11:00 plus 1:30 is 12:30 again.
TEST_F(DateTimes, WireFormsOfEveryKindMeanTheSameInstant) {
  const DateTime noon(2024, 7, 5, 12, 30, 1, 250, DateTime::Kind::Utc);
  EXPECT_EQ(noon.WireText(), "2024-07-05T12:30:01.250Z");
  EXPECT_EQ(noon.ToLocal().WireText(), "2024-07-05T14:30:01.250+02:00");
  EXPECT_EQ(noon.ToLocal().ToUtc(), noon);
  for (const char* text : {"2024-07-05T12:30:01.25Z", "2024-07-05T12:30:01.250000000Z", "2024-07-05T14:30:01.250+02:00",
                           "2024-07-05T11:00:01.2500-01:30"})
    EXPECT_EQ(DateTime::ParseWire(text), noon) << text;
  // This is tick 0, the earliest moment there is, and must not be mistaken for a failure.
  EXPECT_TRUE(DateTime::ParseWire("0001-01-01T00:00:00Z"));
  // Among these are a text without a zone, a day that February lacks, hour 24, a point without
  // digits, ten digits of fraction and a space at the end.
  for (const char* bad : {"", "2024-07-05", "2024-07-05T12:30:01", "2024-02-30T12:30:01Z", "2024-07-05T24:00:00Z",
                          "2024-07-05T12:30:01.Z", "2024-07-05T12:30:01.0123456789Z", "2024-07-05T12:30:01Z ",
                          "2024-7-5T12:30:01Z", "2024-07-05T12:30:01.12345678xZ"})
    EXPECT_FALSE(DateTime::ParseWire(bad)) << bad;
}

TEST_F(DateTimes, EveryInstantAroundAClockChangeSurvivesLocalTime) {
  using namespace std::chrono_literals;
  // Where clocks go back, a clock face comes twice: in Paris 00:30Z and 01:30Z both read 02:30 on
  // that October day. Lord Howe moves its clocks by only half an hour. The cases of 1800 come
  // before standard zones, with offsets that have odd minutes and seconds or, in Manila, pass the
  // 14 hours that a text can tell.
  const struct {
    const char* zone;
    const char* change;
  } cases[] = {{"Europe/Paris", "2024-10-27T01:00:00Z"},        {"Europe/Paris", "2024-03-31T01:00:00Z"},
               {"Europe/London", "2024-10-27T01:00:00Z"},       {"America/New_York", "2024-11-03T06:00:00Z"},
               {"Australia/Lord_Howe", "2024-04-06T15:00:00Z"}, {"Europe/Paris", "1800-01-01T00:00:00Z"},
               {"Asia/Manila", "1800-01-01T00:00:00Z"}};
  for (const auto& [zone, change] : cases) {
    const TimeZone there(zone);
    // Seventeen instants for each change, from two hours before it to two hours after.
    for (auto shift = -120min; shift <= 120min; shift += 15min) {
      const DateTime instant = *DateTime::ParseWire(change) + shift, local = instant.ToLocal();
      SCOPED_TRACE(zone + (' ' + instant.WireText()));
      EXPECT_EQ(local.GetKind(), DateTime::Kind::Local);
      EXPECT_EQ(local.ToUtc(), instant);
      // Neither a second ToLocal nor adding a span may lose which of two equal clock faces is
      // meant.
      EXPECT_EQ((local.ToLocal() + 1s).ToUtc(), instant + 1s);
      EXPECT_EQ(DateTime::ParseWire(local.WireText()), instant);
    }
  }
}

TEST_F(DateTimes, NothingLeavesTheCalendar) {
  using namespace std::chrono_literals;
  const DateTime first(0, DateTime::Kind::Utc), last(9999, 12, 31, 23, 59, 59, 999, DateTime::Kind::Utc);
  // In this notation the sign after the name counts westward, so "-2" is two hours ahead of UTC,
  // and the "5" further down is five hours behind.
  const TimeZone east("<+02>-2");
  EXPECT_EQ(last.ToLocal().WireText(), "9999-12-31T23:59:59.999+02:00");
  // The first local midnight lies two hours before the calendar starts in UTC, so it is held at
  // the first tick.
  EXPECT_EQ(DateTime().ToUtc(), first);
  EXPECT_EQ(DateTime::ParseWire(DateTime().WireText()), first);
  const TimeZone west("<-05>5");
  EXPECT_EQ(first.ToLocal().WireText(), "0001-01-01T00:00:00.000-05:00");
  // Each value passes the end in its own way: by the offset, by adding a span, and from numbers
  // that would overflow if they were multiplied or converted as they are.
  for (const DateTime late : {last.As(DateTime::Kind::Local).ToUtc(), last + 24h, DateTime::FromUnixSeconds(1e300),
                              DateTime::FromUnixMilliseconds(INT64_MAX)})
    EXPECT_EQ(late.WireText(), "9999-12-31T23:59:59.999Z");
  for (const DateTime early :
       {first - 1s, DateTime::FromUnixSeconds(-1e300), DateTime::FromUnixMilliseconds(INT64_MIN)})
    EXPECT_EQ(early.WireText(), "0001-01-01T00:00:00.000Z");
}

TEST_F(DateTimes, PatternsWriteAndReadTheSameText) {
  const DateTime time(2024, 3, 5, 14, 7, 9, 123, DateTime::Kind::Local);
  for (const auto& [pattern, text] :
       {std::pair("MM-dd-yyyy HH-mm-ss", "03-05-2024 14-07-09"),
        std::pair("yyyy-MM-ddTHH:mm:ss.fffzzz", "2024-03-05T14:07:09.123+01:00"), std::pair("HH:mm", "14:07")}) {
    EXPECT_EQ(time.Text(pattern), text);
    // Texts are compared and not times, because "HH:mm" drops the date and reading it back gives a
    // day in the year 1.
    EXPECT_EQ(DateTime::Parse(text, pattern)->Text(pattern), text);
  }
  EXPECT_FALSE(DateTime::Parse("2024-13-05", "yyyy-MM-dd"));
  EXPECT_FALSE(DateTime::Parse("2024-03-05x", "yyyy-MM-dd"));
  EXPECT_EQ(time.Split().weekday, 2);
}

TEST(TimeSpans, GeneralForm) {
  using namespace std::chrono_literals;
  // These go both ways. 26 hours and a second are one day, two hours and a second, and the sign
  // stands once in front of the whole.
  for (const auto& [span, text] : {std::pair<TimeSpan, string>(90min, "01:30:00"),
                                   {-(26h + 1s), "-1.02:00:01"},
                                   {1500ms, "00:00:01.5000000"},
                                   {0s, "00:00:00"},
                                   {TimeSpan::max(), "10675199.02:48:05.4775807"}}) {
    EXPECT_EQ(TimeSpanText(span), text);
    EXPECT_EQ(ParseTimeSpan(text), span);
  }
  // Forms that are only read. Without a day part the hours may pass 23, so "49:00:00" is accepted
  // although it would be written "2.01:00:00".
  for (const auto& [span, text] : {std::pair<TimeSpan, string>(49h, "49:00:00"),
                                   {62min, "1:2"},
                                   {-(26h + 30min), "-1.02:30"},
                                   {1h, "+01:00:00"},
                                   {256204778h, "256204778:00:00.000"}})
    EXPECT_EQ(ParseTimeSpan(text), span) << text;
  // The sixth text is one tick more than a TimeSpan holds. With a day part, 24 hours are refused.
  for (const char* bad : {"", "1", "1:", "1:2:", "1:2.5", "10675199.02:48:05.4775808", "999999999.00:00", "01:60:00",
                          "1.24:00:00", "01:00:00.", "01:00:00 "})
    EXPECT_FALSE(ParseTimeSpan(bad)) << bad;
}

TEST(Text, ComposePutsArgumentsIn) {
  // Doubled braces stand for single ones and take no argument.
  EXPECT_EQ(Compose("{1} of {0}, {{kept}}", {"ten", "three"}), "three of ten, {kept}");
  // Besides lone braces, an index past the last argument and anything but a plain number between
  // the braces must throw.
  for (const char* bad : {"{0", "0}", "{}", "{2}", "{x}", "{0,5}"})
    EXPECT_THROW(Compose(bad, {"a", "b"}), std::invalid_argument) << bad;
}

TEST(Text, LettersAndBase64SurviveTheWayThereAndBack) {
  string copy, bytes;
  // One letter each of one, two, three and four bytes in UTF-8.
  const string text = "aé€\U0001f680";
  // The loop has no step of its own: NextLetter moves i past the letter that it reads.
  for (size_t i = 0; i < text.size();) AppendLetter(copy, NextLetter(text, i));
  EXPECT_EQ(copy, text);
  // Lengths from 0 to 3 meet each kind of padding. The last value needs its length spelled out, or
  // it would end at its zero byte.
  for (const string& value : {string(), string("a"), string("ab"), string("abc"), string("\0\xff", 2)}) {
    EXPECT_TRUE(FromBase64(ToBase64(value), bytes));
    EXPECT_EQ(bytes, value);
  }
  EXPECT_EQ(ToBase64("light work"), "bGlnaHQgd29yaw==");
  EXPECT_FALSE(FromBase64("bGl", bytes));
  EXPECT_FALSE(FromBase64("b*==", bytes));
}

TEST(Files, AFileIsReplacedAsAWhole) {
  const auto folder = std::filesystem::temp_directory_path() / ("lumora-files-" + std::to_string(getpid()));
  const auto path = folder / "deep" / "file.txt";
  EXPECT_FALSE(ReadFile(path));
  EXPECT_TRUE(WriteFile(path, "one"));
  // The second text must replace the first and not follow it, so the size is 100,000 and not
  // 100,003.
  EXPECT_TRUE(WriteFile(path, string(100'000, 'x')));
  EXPECT_EQ(ReadFile(path)->size(), 100'000u);
  // A file stands where a folder would be needed, so the write has to fail.
  EXPECT_FALSE(WriteFile(path / "below a file", "no"));
  std::filesystem::remove_all(folder);
}

TEST(Files, WhatIsSavedIsSyncedWithItsFolderWhileTheCallerGoesOn) {
  const auto folder = std::filesystem::temp_directory_path() / ("lumora-synced-" + std::to_string(getpid()));
  std::vector<std::filesystem::path> synced;
  // The callback gets a file descriptor, and its link under /proc/self/fd tells the path. Syncs on
  // the calling thread are left out, so work done there would show up as a missing entry.
  const BeforeSync listening([&, caller = std::this_thread::get_id()](int file) {
    if (std::this_thread::get_id() != caller)
      synced.push_back(std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)));
    return 0;
  });
  EXPECT_TRUE(SaveFile(folder / "file.txt", "one"));
  ThreadPool::Settle();
  // The file comes before its folder, so the folder's entry never reaches the disk ahead of the
  // contents.
  EXPECT_THAT(synced, testing::ElementsAre(folder / "file.txt", folder));
  std::filesystem::remove_all(folder);
}

TEST(Files, WhatCannotBeReadIsNotOverwrittenByTheNextSave) {
  const auto folder = std::filesystem::temp_directory_path() / ("lumora-saved-" + std::to_string(getpid()));
  const auto file = folder / "saved.json", aside = folder / "aside";
  const log::Errors errors;
  log::SetPrinting(false);
  int coins = 0;
  const auto read = [&] { ReadSavedJson(file, aside, [&](const Json& saved) { coins = saved.At("coins").Int(); }); };
  read();
  EXPECT_THAT(errors, testing::IsEmpty()) << "the first run has saved nothing yet";
  // Makes saved.json itself a folder, which exists but cannot be read as a file. The next read has
  // to move it aside, or the write after it could not succeed.
  std::filesystem::create_directories(file / "cannot be opened as a file");
  read();
  EXPECT_TRUE(std::filesystem::exists(aside / "cannot be opened as a file"));
  EXPECT_TRUE(WriteFile(file, R"({"coins": 3})"));
  read();
  log::SetPrinting(true);
  EXPECT_EQ(coins, 3);
  // Only the read of the unreadable file counts as an error, neither the missing file nor the good
  // one.
  EXPECT_EQ(errors.size(), 1u);
  std::filesystem::remove_all(folder);
}

TEST(ThreadPool, RunsWhatItsActionsGiveItWhileItEnds) {
  int done = 0;
  {
    ThreadPool pool(2);
    pool.Run([&] {
      // Gives the pool's destructor time to begin, so that the inner action is handed in while the
      // pool is ending. The plain int is enough because it is read after the pool is gone.
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
      pool.Run([&] { ++done; });
    });
  }
  EXPECT_EQ(done, 1);
}

// The outer action is over long before the inner one, which sleeps. Settle must wait for that one
// too, while the pool itself lives on.
TEST(ThreadPool, SettlesOnceAllIsDoneThatItsActionsGiveIt) {
  std::atomic<int> done = 0;
  ThreadPool pool(2);
  pool.Run([&] {
    pool.Run([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
      ++done;
    });
  });
  ThreadPool::Settle();
  EXPECT_EQ(done, 1);
}

TEST(SeededRandom, NeverDrawsItsLimit) {
  SeededRandom random(801560);
  // Skips fifteen draws, as it is the sixteenth of this seed that comes so near to 1.
  for (int i = 0; i < 15; ++i) random.NextDouble();
  EXPECT_LT(random.NextFloat(0, 30), 30);  // the share is so near to 1 that a float rounds it up
}

TEST(ThreadPool, WhatRunsNextOvertakesWhatWaits) {
  std::string order;
  {
    // With a single thread neither inner action can start before the outer one ends. Both are
    // waiting by then, so the order shows the queue and not a race.
    ThreadPool pool(1);
    pool.Run([&] {
      pool.Run([&] { order += 'b'; });
      pool.RunNext([&] { order += 'a'; });
    });
  }
  EXPECT_EQ(order, "ab");
}

TEST(Log, AnErrorTellsInWhichFunctionsItCameAbout) {
  std::string stackTrace;
  log::SetPrinting(false);
  const auto hearing = log::OnMainThread([&](const log::Line& line) { stackTrace = line.stackTrace; });
  log::Error("lost");
  log::SetPrinting(true);
  // GoogleTest makes a class of each test, and its TestBody is where the error is raised. The
  // middle of the pattern lets any number of frames stand between it and main.
  EXPECT_THAT(stackTrace,
              testing::ContainsRegex("  at lumora::.*Log_AnErrorTells.*::TestBody\\(\\)\n(.*\n)*  at main\n"));
}

TEST(ZemblaLogger, ErrorsGoOutBareAndTheirDetailsToTheCrashReport) {
  log::SetPrinting(false);
  vector<string> lines, report;
  string printed;
  auto hearing = log::OnMainThread([&](const log::Line& line) {
    lines.push_back(line.text);
    printed += line.printed;
  });
  ZemblaLogger::LogError("alone");  // nobody listens to the report yet
  auto reporting = ZemblaLogger::CrashlyticsLogRequired().On([&](const string& line) { report.push_back(line); });
  ZemblaLogger::LogError("level {0} of {1}", {"7", "12"});
  ZemblaLogger::Log("level {0}", {"7"});
  log::SetPrinting(true);
  // A listener sees the error's template with its places unfilled, while the plain log line
  // arrives filled in and with a time in front.
  EXPECT_THAT(lines, testing::ElementsAre("alone", "level {0} of {1}",
                                          testing::MatchesRegex("....-..-..T..:..:..\\.......:.. level 7")));
  // Of the three lines only the error with arguments adds to this text, where they are filled in.
  EXPECT_EQ(printed, "level 7 of 12");
  EXPECT_THAT(report, testing::ElementsAre("arg 0: \"7\"", "arg 1: \"12\"", testing::StartsWith("stacktrace: ")));
}

}  // namespace
}  // namespace lumora
