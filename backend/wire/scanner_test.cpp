// Single values at the edges of what JSON and their types allow.
#include <gtest/gtest.h>

#include "backend/wire/codec.h"
#include "base/time_zone.h"

namespace lumora::backend::wire {
namespace {

// No JSON text reads like this, so it cannot be mistaken for something that ToJson wrote.
constexpr const char* Refused = "refused";

// Reads the text as a T and writes it again, so that values of any type can be compared as texts.
// An exception other than WireError is not caught and fails the test.
template <class T>
std::string Reread(const std::string& json) {
  try {
    return ToJson(FromJson<T>(json));
  } catch (const WireError&) {
    return Refused;
  }
}

struct Reading {
  // An instance of Reread, which lets rows of different types stand in one table.
  std::string (*as)(const std::string& json);
  std::string json, again;
};

void ExpectReadings(std::initializer_list<Reading> readings) {
  for (const auto& [as, json, again] : readings) EXPECT_EQ(as(json), again) << json;
}

TEST(Scanner, WhatIsNotJsonIsRefusedWhetherItIsReadOrSkipped) {
  // The library's from_chars would take 012 as 12, so Number hands such texts to the stricter JSON
  // scan. "1 2" is refused only after its first number, by the check for the end.
  for (const char* number : {"012", "-012", "00", "-00", ".5",  "-.5", "2.",   "-2.", "2.e3", "0.e1", "01.5",
                             "1e",  "1e+",  "+1", "-",   "0x1", "inf", "-inf", "nan", "1 2",  ""}) {
    // Void has its value skipped, which must be as strict as reading it.
    for (const auto as : {Reread<int32_t>, Reread<uint64_t>, Reread<float>, Reread<double>, Reread<Void>})
      EXPECT_EQ(as(number), Refused) << number;
  }
  // At every place of a word of eight bytes, and behind an escaped letter.
  for (const std::string start : {"\"", "\"\\n"}) {
    // Behind the start come 18 letters and the closing mark, 19 bytes: two words of eight, then
    // three bytes that are looked at singly. The control letter visits each place but the mark's.
    for (size_t place = 0; place < 18; ++place) {
      for (const char control : {'\0', '\t', '\n', '\x1f'}) {
        const std::string text = start + std::string(place, ' ') + control + std::string(17 - place, '!') + '"';
        for (const auto as : {Reread<Text>, Reread<Void>}) EXPECT_EQ(as(text), Refused) << text;
      }
    }
  }
}

TEST(Scanner, NumbersAreRightOrRefused) {
  // Halves go to the even neighbour: 0.5 gives 0, 1.5 gives 2, 2.5 gives 2. So
  // 18446744073709551615.5 would round up to 2^64 and is refused, while .4 still fits.
  // 9007199254740993 is 2^53 + 1, which a double cannot hold, so it shows that integers do not
  // pass through one. Fractions too small become zero, those too large are refused.
  ExpectReadings({
      {Reread<int64_t>, "-9223372036854775808", "-9223372036854775808"},
      {Reread<int64_t>, "-9223372036854775809", Refused},
      {Reread<int64_t>, "9007199254740993.0", "9007199254740993"},
      {Reread<int64_t>, "9223372036854775807.0", "9223372036854775807"},
      {Reread<int64_t>, "9.223372036854775808e18", Refused},
      {Reread<uint64_t>, "18446744073709551615.4", "18446744073709551615"},
      {Reread<uint64_t>, "18446744073709551615.5", Refused},
      {Reread<uint8_t>, "-0", "0"},
      {Reread<uint8_t>, "-1", Refused},
      {Reread<std::vector<int32_t>>, "[0,-7,0.5,1.5,2.5,2.51,-3.5,0.05,12E+2,0e99,1e-999]",
       "[0,-7,0,2,2,3,-4,0,1200,0,0]"},
      {Reread<int32_t>, "1e99999999999999999999", Refused},
      {Reread<float>, "1e-60", "0.0"},
      {Reread<float>, "1e39", Refused},
      {Reread<double>, "-1e-999", "-0.0"},
      {Reread<double>, "5e-324", "5e-324"},
      {Reread<double>, "0.001e999", Refused},
  });
}

TEST(Scanner, KeysAndTextsReadInAllTheirStandardForms) {
  // Number keys are read more loosely than number values: a plus, leading zeros and blanks around
  // are fine, but a fraction is not.
  const auto asMap = Reread<OrderedMap<uint16_t, int32_t>>;
  ExpectReadings({
      {asMap, R"({"+7":1,"08":2," 9\t":3,"-0":4})", R"({"7":1,"8":2,"9":3,"0":4})"},
      {asMap, R"({"7.0":1})", Refused},
      {asMap, R"({"65536":1})", Refused},
      {asMap, R"({"+":1})", Refused},
      {Reread<Guid>, R"x("(0f8fad5b-d9cb-469f-a165-70867728950e)")x", R"("0f8fad5b-d9cb-469f-a165-70867728950e")"},
      {Reread<TimeSpan>, R"("01:30")", R"("01:30:00.000")"},
  });
}

TEST(Scanner, BrokenLettersAreMendedBothWays) {
  EXPECT_EQ(FromJson<Text>("\"caf\xc3\""), "caf\uFFFD");
  // The two bytes of a letter cut short become one replacement sign, and the lone byte after the
  // line break another.
  EXPECT_EQ(FromJson<Text>("\"\xe2\x82\\n\xff\""), "\uFFFD\n\uFFFD");
  EXPECT_EQ(ToJson(OrderedMap<std::string, Text>{{"\xf0\x9f", "caf\xc3"}}), "{\"\uFFFD\":\"caf\uFFFD\"}");
  // The single byte ahead puts each turtle across a multiple of four, so blocks cut at such places
  // split letters, which must still come out whole.
  std::string turtles = "!";
  while (turtles.size() < 10'000) turtles += "🐢";
  EXPECT_EQ(ToJson(Text(turtles)), '"' + turtles + '"');
}

TEST(Scanner, TimesKeepTheirInstantAndAllThatIsWrittenReadsBack) {
  // In the first pairs two instants share one clock time and differ only in the offset. Where the
  // local clock would leave the years 1 to 9999, the nearest time within them is expected.
  const struct {
    const char *zone, *read, *written;
  } cases[] = {
      {"Europe/Paris", "2024-10-27T00:30:00Z", "2024-10-27T02:30:00.000+02:00"},
      {"Europe/Paris", "2024-10-27T01:30:00Z", "2024-10-27T02:30:00.000+01:00"},
      {"America/New_York", "2024-11-03T05:30:00Z", "2024-11-03T01:30:00.000-04:00"},
      {"America/New_York", "2024-11-03T06:30:00Z", "2024-11-03T01:30:00.000-05:00"},
      {"<+02>-2", "9999-12-31T23:00:00Z", "9999-12-31T23:59:59.999+02:00"},
      {"<-05>5", "0001-01-01T00:00:00Z", "0001-01-01T00:00:00.000-05:00"},
      {"<-05>5", "9999-12-31T23:00:00-05:00", "9999-12-31T23:00:00.000-05:00"},
      {"Asia/Manila", "1800-01-01T20:00:00Z", "1800-01-01T06:00:00.000-14:00"},
  };
  for (const auto& [zone, read, written] : cases) {
    SCOPED_TRACE(zone);
    // Not used by name: it sets the local zone as long as it lives, so it must stand before the
    // first reading.
    const TimeZone there(zone);
    const auto quoted = [](const std::string& text) { return '"' + text + '"'; };
    EXPECT_EQ(Reread<DateTime>(quoted(read)), quoted(written));
    // What was written must come back unchanged, even where the first reading was moved to the
    // edge of the years.
    EXPECT_EQ(Reread<DateTime>(quoted(written)), quoted(written));
    EXPECT_EQ(Reread<DateTime>(ToJson(DateTime())), ToJson(DateTime()));
  }
}

}  // namespace
}  // namespace lumora::backend::wire
