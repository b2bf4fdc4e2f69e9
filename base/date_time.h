#pragma once
#include <chrono>
#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace lumora {

// Spans of time count in steps of 100 ns, as saved files and the wire do; every std::chrono duration converts to it.
using TimeSpan = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;

// A point in time between the years 1 and 9999 that remembers whether it was told in UTC, in the device's local time,
// or without saying so (which counts as local). What conversions would carry past an end of the calendar stays at that
// end.
class DateTime {
 public:
  enum class Kind : uint8_t { Unspecified, Utc, Local };

  constexpr DateTime() = default;
  constexpr explicit DateTime(int64_t ticks, Kind kind = Kind::Unspecified) : ticks(ticks), kind(kind) {}
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0,
           Kind kind = Kind::Unspecified);

  static DateTime UtcNow();
  static DateTime Now();
  static DateTime FromUnixSeconds(double seconds);  // in UTC
  static DateTime FromUnixMilliseconds(int64_t milliseconds);

  // Patterns are made of yyyy MM dd HH mm ss, f to fffffffff (digits of the second's fraction), zzz (offset from UTC as
  // +01:00); every other letter stands for itself.
  std::string Text(std::string_view pattern) const;
  // Reads a text that follows the pattern exactly. A text with zzz gives local time, one with a final Z in the pattern
  // UTC, any other the kind that is given.
  static std::optional<DateTime> Parse(std::string_view text, std::string_view pattern, Kind kind = Kind::Unspecified);

  // The form of the wire: "2024-03-05T14:07:09.123Z", or with an offset for a time that is not UTC.
  std::string WireText() const;
  // Reads 0 to 9 digits of fraction and either Z or an offset; the result is in UTC or in local time.
  static std::optional<DateTime> ParseWire(std::string_view text, Kind kind = Kind::Utc);

  // ISO 8601 that keeps every tick and the kind: as much fraction as it takes, then Z, an offset, or nothing. Reading
  // also takes a date alone.
  std::string IsoText() const;
  static std::optional<DateTime> ParseIso(std::string_view text);

  DateTime ToUtc() const;
  DateTime ToLocal() const;                // keeps the instant, also in the hour that comes twice when summer time ends
  std::chrono::minutes UtcOffset() const;  // how far this clock face is ahead of UTC
  double UnixSeconds() const;

  struct Fields {
    int year, month, day, hour, minute, second, fraction;  // fraction in steps of 100 ns
    int weekday;                                           // 0 is Sunday
  };
  Fields Split() const;
  DateTime Date() const;  // midnight of the same day

  constexpr int64_t Ticks() const { return ticks; }  // steps of 100 ns since the start of the year 1
  constexpr Kind GetKind() const { return kind; }
  constexpr DateTime As(Kind other) const {
    return DateTime(ticks, other, likelyOffset);
  }  // the same clock face, told otherwise

  constexpr DateTime operator+(TimeSpan span) const { return DateTime(ticks + span.count(), kind, likelyOffset); }
  constexpr DateTime operator-(TimeSpan span) const { return DateTime(ticks - span.count(), kind, likelyOffset); }
  // Differences and comparisons look at the clock faces only; bring both to one kind first.
  constexpr TimeSpan operator-(const DateTime& other) const { return TimeSpan(ticks - other.ticks); }
  constexpr auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
  constexpr bool operator==(const DateTime& other) const { return ticks == other.ticks; }

 private:
  constexpr DateTime(int64_t ticks, Kind kind, int16_t likelyOffset)
      : ticks(ticks), kind(kind), likelyOffset(likelyOffset) {}
  static DateTime FromInstant(int64_t utcTicks, Kind kind);

  int64_t ticks = 0;
  Kind kind = Kind::Unspecified;
  int16_t likelyOffset = 0;  // minutes; of two instants with this clock face, it tells which one is meant
};

// "[-][d.]hh:mm:ss[.fffffff]", the general form of a time span. Reading also takes it without seconds, and
// with more than 23 hours in place of days.
std::string TimeSpanText(TimeSpan span);
std::optional<TimeSpan> ParseTimeSpan(std::string_view text);

}  // namespace lumora
