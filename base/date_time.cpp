/*
 * Turns clock faces, instants and texts into one another, counting in ticks of 100 ns from the
 * start of the year 1. Texts are read piece by piece from the front of a view, and TicksOf then
 * judges whether the numbers name a real moment. Conversions between UTC and local time end in
 * FromInstant, which holds the result inside the calendar and notes the offset it used. UtcOffset
 * starts from that note to find the way back. Local results depend on the time zone of the process
 * at the time of the call.
 */
#include "base/date_time.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>

namespace lumora {
namespace {

constexpr int64_t TicksPerSecond = 10'000'000;
constexpr int64_t TicksPerMinute = 60 * TicksPerSecond;
constexpr int64_t TicksPerDay = 86400 * TicksPerSecond;
constexpr int64_t UnixEpoch = 719162 * TicksPerDay;  // 1970-01-01
// The last tick of 9999-12-31, one short of the midnight that would begin the year 10000.
constexpr int64_t MaxTicks = 3652059 * TicksPerDay - 1;

// Rounds down also below zero, where plain division rounds towards it: -1 by 10 gives -1 and not
// 0. The divisor must be positive.
int64_t FloorDivide(int64_t a, int64_t b) { return a / b - (a % b < 0); }

int64_t InCalendar(int64_t ticks) { return std::clamp<int64_t>(ticks, 0, MaxTicks); }

// The device's offset from UTC at a moment. Before there were zones it had seconds and could pass 14 hours; no text
// can say that, so it is cut to what one can.
int16_t LocalOffsetMinutes(int64_t utcTicks) {
  // Half a second before 1970 belongs to second -1. Rounded towards zero, it would be looked up as
  // second 0.
  const time_t seconds = FloorDivide(utcTicks - UnixEpoch, TicksPerSecond);
  tm local{};
  tzset();  // the player may have travelled, which the next line would not notice
  localtime_r(&seconds, &local);
  return static_cast<int16_t>(std::clamp<long>(local.tm_gmtoff / 60, -14 * 60, 14 * 60));
}

bool TakeSign(std::string_view& text, char sign) {
  if (!text.starts_with(sign)) return false;
  text.remove_prefix(1);
  return true;
}

size_t DigitCount(std::string_view text) {
  size_t count = 0;
  while (count < text.size() && text[count] >= '0' && text[count] <= '9') ++count;
  return count;
}

// Reads exactly `count` digits, or gives -1.
int Digits(std::string_view& text, size_t count) {
  if (text.size() < count) return -1;
  int value = 0;
  for (size_t i = 0; i < count; ++i) {
    if (text[i] < '0' || text[i] > '9') return -1;
    value = value * 10 + (text[i] - '0');
  }
  text.remove_prefix(count);
  return value;
}

// Fraction digits beyond the seventh are read and dropped.
int Fraction(std::string_view& text, size_t count) {
  // The value comes from at most seven digits, the finest that a tick can tell.
  const std::string_view kept = text.substr(0, count < 7 ? count : 7);
  std::string_view rest = kept;
  int value = Digits(rest, kept.size());
  std::string_view dropped = text.size() >= count ? text.substr(kept.size(), count - kept.size()) : std::string_view();
  // Dropped digits must still be digits, and a text shorter than `count` is refused.
  if (value < 0 || text.size() < count || (!dropped.empty() && Digits(dropped, dropped.size()) < 0)) return -1;
  text.remove_prefix(count);
  // Brings shorter fractions to ticks: "25" is read as 25 and becomes 2,500,000, a quarter of a
  // second.
  for (size_t i = kept.size(); i < 7; ++i) value *= 10;
  return value;
}

// "+01:30" in ticks.
std::optional<int64_t> Offset(std::string_view& text) {
  // A failure further on can leave part of the text taken, so a caller has to give up on the whole
  // text then.
  if (text.empty() || (text[0] != '+' && text[0] != '-')) return std::nullopt;
  const int sign = text[0] == '-' ? -1 : 1;
  text.remove_prefix(1);
  const int hours = Digits(text, 2);
  if (hours < 0 || text.empty() || text[0] != ':') return std::nullopt;
  text.remove_prefix(1);
  const int minutes = Digits(text, 2);
  if (hours > 14 || minutes < 0 || minutes > 59) return std::nullopt;
  return sign * (hours * 3600 + minutes * 60) * TicksPerSecond;
}

// The pattern must not be empty, since its first letter is what gets counted.
size_t RunLength(std::string_view pattern) {
  size_t length = 1;
  while (length < pattern.size() && pattern[length] == pattern[0]) ++length;
  return length;
}

// The one check that all the parts pass through. A part that could not be read arrives as -1 and
// is refused here like February 30.
std::optional<int64_t> TicksOf(int year, int month, int day, int hour, int minute, int second, int fraction) {
  using namespace std::chrono;
  const year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  if (year < 1 || year > 9999 || !date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 ||
      second > 59 || fraction < 0)
    return std::nullopt;
  // Days before 1970 count as negative, and the epoch lifts them: 0001-01-01 is day -719162 and
  // comes out as tick 0.
  return UnixEpoch + sys_days(date).time_since_epoch().count() * TicksPerDay +
         (hour * 3600 + minute * 60 + second) * TicksPerSecond + fraction;
}

void Append(std::string& out, int value, int width) {
  char digits[12];
  out.append(digits, std::snprintf(digits, sizeof digits, "%0*d", width, value));
}

}  // namespace

// Numbers that name no real moment, such as month 13, give tick 0, the same as a default DateTime.
DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond, Kind kind)
    : ticks(TicksOf(year, month, day, hour, minute, second, millisecond * 10'000).value_or(0)), kind(kind) {}

DateTime DateTime::UtcNow() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return DateTime(UnixEpoch + std::chrono::duration_cast<TimeSpan>(now).count(), Kind::Utc);
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::FromUnixSeconds(double seconds) {
  // The limits leave room for adding the epoch without overflow. fmax and fmin prefer a number to
  // a NaN, so a NaN ends up at the start of the calendar.
  const double ticks = std::fmin(std::fmax(seconds * TicksPerSecond, -4e18), 4e18);  // what an integer holds
  return FromInstant(UnixEpoch + static_cast<int64_t>(ticks), Kind::Utc);
}

DateTime DateTime::FromUnixMilliseconds(int64_t milliseconds) {
  // Clamped ahead of the multiplication, which could overflow otherwise. A whole calendar's length
  // either way reaches past both ends from 1970, so FromInstant still sees what lies outside.
  constexpr int64_t Most = MaxTicks / 10'000;
  return FromInstant(UnixEpoch + std::clamp(milliseconds, -Most, Most) * 10'000, Kind::Utc);
}

// The instant itself may lie outside the calendar: east of UTC, that of the first local midnight does.
DateTime DateTime::FromInstant(int64_t utcTicks, Kind kind) {
  if (kind == Kind::Utc) return DateTime(InCalendar(utcTicks), kind);
  const int16_t offset = LocalOffsetMinutes(utcTicks);
  // The offset goes along as likelyOffset. When Paris turns its clocks back, 00:30Z and 01:30Z
  // both become 02:30, and only the 120 or 60 kept here tells them apart.
  return DateTime(InCalendar(utcTicks + offset * TicksPerMinute), Kind::Local, offset);
}

// For 14:30 on a July day in Paris with a likelyOffset of 0, the guess 14:30Z finds 120 minutes.
// That differs from 0, so 12:30Z is looked up and gives 120 as well.
std::chrono::minutes DateTime::UtcOffset() const {
  if (kind == Kind::Utc) return {};
  // The offset goes by the instant, which takes the offset to find: a guess is right if it leads to itself, and else a
  // second look mends it.
  const int16_t found = LocalOffsetMinutes(ticks - likelyOffset * TicksPerMinute);
  return std::chrono::minutes(found == likelyOffset ? found : LocalOffsetMinutes(ticks - found * TicksPerMinute));
}

std::string DateTime::IsoText() const {
  std::string text = Text("yyyy-MM-ddTHH:mm:ss.fffffff");
  // Stops at the point at the latest, so zeros of the seconds stay: "10:00:00.0000000" becomes
  // "10:00:00." and then loses the point too.
  text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  return text + (kind == Kind::Utc ? "Z" : kind == Kind::Local ? Text("zzz") : "");
}

std::optional<DateTime> DateTime::ParseIso(std::string_view text) {
  // An offset in the text gives its instant in the device's local time, not in the zone that the
  // text came from.
  if (const auto zoned = ParseWire(text, text.ends_with('Z') ? Kind::Utc : Kind::Local)) return zoned;
  // A text without a zone is completed to a UTC one, so that no offset shifts its clock face:
  // "2024-03-05" is read as "2024-03-05T00:00:00Z". As then takes the claim of UTC back.
  const auto plain = ParseWire(std::string(text) + (text.find('T') == text.npos ? "T00:00:00Z" : "Z"));
  return plain ? std::optional(plain->As(Kind::Unspecified)) : std::nullopt;
}

DateTime DateTime::ToUtc() const { return FromInstant((*this - UtcOffset()).ticks, Kind::Utc); }

// A time of unspecified kind counts as local already, so only its kind changes and its clock face
// stays.
DateTime DateTime::ToLocal() const { return kind == Kind::Utc ? FromInstant(ticks, Kind::Local) : As(Kind::Local); }

double DateTime::UnixSeconds() const { return static_cast<double>(ToUtc().ticks - UnixEpoch) / TicksPerSecond; }

DateTime::Fields DateTime::Split() const {
  using namespace std::chrono;
  // Adding a span can carry the ticks past the calendar, as operator+ does not clamp. The fields
  // then show the nearest end.
  const int64_t face = InCalendar(ticks);
  const sys_days days{std::chrono::days(face / TicksPerDay - UnixEpoch / TicksPerDay)};
  const year_month_day date(days);
  const int64_t time = face % TicksPerDay;
  // Seconds since midnight, from which the rest follows: 50829 is 14 hours, 7 minutes and 9
  // seconds.
  const int seconds = static_cast<int>(time / TicksPerSecond);
  return {
      int(date.year()), int(unsigned(date.month())), int(unsigned(date.day())),      seconds / 3600, seconds / 60 % 60,
      seconds % 60,     int(time % TicksPerSecond),  int(weekday(days).c_encoding())};
}

// The result has a likelyOffset of 0 again, so midnight's own offset is looked up. On a day when
// the clocks change it can differ from that of a later hour.
DateTime DateTime::Date() const { return DateTime(FloorDivide(ticks, TicksPerDay) * TicksPerDay, kind); }

std::string DateTime::Text(std::string_view pattern) const {
  const Fields fields = Split();
  std::string text;
  text.reserve(pattern.size() + 8);
  while (!pattern.empty()) {
    const size_t run = RunLength(pattern);
    const int width = static_cast<int>(run);
    switch (pattern[0]) {
      case 'y':
        Append(text, run <= 2 ? fields.year % 100 : fields.year, width);
        break;
      case 'M':
        Append(text, fields.month, width);
        break;
      case 'd':
        Append(text, fields.day, width);
        break;
      case 'H':
        Append(text, fields.hour, width);
        break;
      case 'm':
        Append(text, fields.minute, width);
        break;
      case 's':
        Append(text, fields.second, width);
        break;
      case 'f': {
        std::string digits;
        Append(digits, fields.fraction, 7);
        // Cuts the seven digits to the length of the run or fills up with zeros. Nothing is
        // rounded, so 0.9999999 s shows as 999 with fff.
        digits.resize(run, '0');
        text += digits;
        break;
      }
      case 'z': {
        // A run of z of any length gives the same form, sign and hh:mm.
        const int64_t offset = UtcOffset().count();
        const int minutes = static_cast<int>(std::abs(offset));
        text += offset < 0 ? '-' : '+';
        Append(text, minutes / 60, 2);
        text += ':';
        Append(text, minutes % 60, 2);
        break;
      }
      default:
        text.append(pattern.substr(0, run));
    }
    pattern.remove_prefix(run);
  }
  return text;
}

std::optional<DateTime> DateTime::Parse(std::string_view text, std::string_view pattern, Kind kind) {
  // Parts that the pattern does not name keep these values, so "HH:mm" gives a time on 0001-01-01.
  int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, fraction = 0;
  std::optional<int64_t> offset;
  // The final Z of the pattern is still matched as a letter below. Here it only settles that the
  // clock face is UTC, whatever kind was asked for.
  if (pattern.ends_with('Z')) offset = 0, kind = Kind::Utc;
  while (!pattern.empty()) {
    const size_t run = RunLength(pattern);
    switch (pattern[0]) {
      case 'y':
        // A failed read gives -1 and the loop goes on. TicksOf turns the number away at the end.
        year = Digits(text, run);
        break;
      case 'M':
        month = Digits(text, run);
        break;
      case 'd':
        day = Digits(text, run);
        break;
      case 'H':
        hour = Digits(text, run);
        break;
      case 'm':
        minute = Digits(text, run);
        break;
      case 's':
        second = Digits(text, run);
        break;
      case 'f':
        fraction = Fraction(text, run);
        break;
      case 'z':
        offset = Offset(text);
        if (!offset) return std::nullopt;
        kind = Kind::Local;
        break;
      default:
        if (!text.starts_with(pattern.substr(0, run))) return std::nullopt;
        text.remove_prefix(run);
    }
    pattern.remove_prefix(run);
  }
  const auto ticks = TicksOf(year, month, day, hour, minute, second, fraction);
  if (!ticks || !text.empty()) return std::nullopt;
  // With an offset the face is first brought to UTC and FromInstant tells it in the right kind.
  // Without one it is kept as it reads.
  return offset ? FromInstant(*ticks - *offset, kind) : DateTime(*ticks, kind);
}

std::string DateTime::WireText() const {
  return Text(kind == Kind::Utc ? "yyyy-MM-ddTHH:mm:ss.fffZ" : "yyyy-MM-ddTHH:mm:ss.fffzzz");
}

std::optional<DateTime> DateTime::ParseWire(std::string_view text, Kind kind) {
  const auto literal = [&](char sign) { return TakeSign(text, sign); };
  // Each of these lines takes its part off the front of the text, so their order is the order of
  // the format. A missing separator makes its part -1.
  const int year = Digits(text, 4);
  const int month = literal('-') ? Digits(text, 2) : -1;
  const int day = literal('-') ? Digits(text, 2) : -1;
  const int hour = literal('T') ? Digits(text, 2) : -1;
  const int minute = literal(':') ? Digits(text, 2) : -1;
  const int second = literal(':') ? Digits(text, 2) : -1;
  int fraction = 0;
  if (literal('.')) {
    const size_t count = DigitCount(text);
    fraction = count >= 1 && count <= 9 ? Fraction(text, count) : -1;
  }
  // Outside 0 to 255 the value that a std::chrono month or day keeps is unspecified, so a failed
  // read must not get that far.
  if (month < 0 || day < 0) return std::nullopt;
  const auto ticks = TicksOf(year, month, day, hour, minute, second, fraction);
  const std::optional<int64_t> offset = literal('Z') ? 0 : Offset(text);
  if (!ticks || !offset || !text.empty()) return std::nullopt;
  // Z or an offset only fixes the instant. Whether it is told in UTC or in local time is up to
  // `kind`.
  return FromInstant(*ticks - *offset, kind);
}

std::string TimeSpanText(TimeSpan span) {
  // The size of the most negative span does not fit a signed number, so the sign is turned in
  // unsigned arithmetic.
  const uint64_t ticks = span.count() < 0 ? 0 - static_cast<uint64_t>(span.count()) : span.count();
  const uint64_t days = ticks / TicksPerDay;
  std::string text = span.count() < 0 ? "-" : "";
  if (days > 0) text += std::to_string(days) + '.';
  const int seconds = static_cast<int>(ticks / TicksPerSecond % 86400);
  Append(text, seconds / 3600, 2);
  text += ':';
  Append(text, seconds / 60 % 60, 2);
  text += ':';
  Append(text, seconds % 60, 2);
  if (const int fraction = static_cast<int>(ticks % TicksPerSecond)) {
    text += '.';
    Append(text, fraction, 7);
  }
  return text;
}

std::optional<TimeSpan> ParseTimeSpan(std::string_view text) {
  // Takes a run of 1 to `most` digits. A longer run gives -1 as a whole instead of being split.
  const auto number = [&](size_t most) {
    const size_t count = DigitCount(text);
    return count >= 1 && count <= most ? Digits(text, count) : -1;
  };
  const bool negative = TakeSign(text, '-');
  if (!negative) TakeSign(text, '+');
  int64_t days = 0, hours = number(9);
  // Only the point shows that the first number was days. In "1.02:30" the 1 moves over and 02
  // becomes the hours, which may then not pass 23.
  if (hours >= 0 && TakeSign(text, '.')) {
    days = hours;
    hours = number(2);
    if (hours > 23) return std::nullopt;
  }
  const int minutes = TakeSign(text, ':') ? number(2) : -1;
  int seconds = 0, fraction = 0;
  if (TakeSign(text, ':')) {
    seconds = number(2);
    // Nothing may follow the fraction, so all that is left must belong to it, one to seven
    // characters.
    if (TakeSign(text, '.')) fraction = text.size() >= 1 && text.size() <= 7 ? Fraction(text, text.size()) : -1;
  }
  if (hours < 0 || minutes < 0 || minutes > 59 || seconds < 0 || seconds > 59 || fraction < 0 || !text.empty())
    return std::nullopt;
  const int64_t whole = days * 86400 + hours * 3600 + minutes * 60 + seconds;
  // Checked by division, ahead of the multiplication that could overflow. The limit is
  // 922337203685 s with a fraction of 4775807; one tick more lowers the allowed seconds by one,
  // and the span is refused.
  if (whole > (TimeSpan::max().count() - fraction) / TicksPerSecond) return std::nullopt;
  const int64_t ticks = whole * TicksPerSecond + fraction;
  return TimeSpan(negative ? -ticks : ticks);
}

}  // namespace lumora
