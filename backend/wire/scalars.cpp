/*
 * Turns single values into their texts on the wire and back. Each Put function writes at the given
 * place and returns the new end, so that larger forms are chained from smaller ones; none of them
 * ends the text with a zero or checks for room. The Read functions leave the parsing to the base
 * types, after bringing looser forms into the one these take, and report failure through Fail with
 * the text as it came.
 */
#include "backend/wire/scalars.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "base/text.h"

namespace lumora::backend::wire {
namespace {

constexpr char HexDigits[] = "0123456789abcdef";

[[noreturn]] void Fail(const char* expected, std::string_view text) {
  throw WireError(std::string(expected) + " expected, found \"" + std::string(text.substr(0, 60)) + '"');
}

// Fills the places from the right, so 7 in three places is 007, and digits beyond the width are
// lost. The number must not be negative, as its remainders would be too.
template <int width>
char* PutNumber(char* out, int64_t number) {
  for (int i = width - 1; i >= 0; --i, number /= 10) out[i] = static_cast<char>('0' + number % 10);
  return out + width;
}

char* PutDay(char* out, int year, int month, int day) {
  out = PutNumber<4>(out, year);
  *out++ = '-';
  out = PutNumber<2>(out, month);
  *out++ = '-';
  return PutNumber<2>(out, day);
}

// Keeps a whole number recognisable as a fraction: 4 becomes 4.0, while 0.5 and 1e+22 stay as they
// are. Needs room for two more characters.
char* PutWhole(char* out, char* end) {
  for (const char* c = out; c < end; ++c) {
    if (*c == '.' || *c == 'e') return end;
  }
  *end++ = '.';
  *end++ = '0';
  return end;
}

}  // namespace

char* PutGuid(char* out, const Guid& guid) {
  for (size_t i = 0; i < guid.bytes.size(); ++i) {
    if (i == 4 || i == 6 || i == 8 || i == 10) *out++ = '-';
    *out++ = HexDigits[guid.bytes[i] >> 4];
    *out++ = HexDigits[guid.bytes[i] & 15];
  }
  return out;
}

char* PutDateTime(char* out, const DateTime& time) {
  const DateTime::Fields fields = time.Split();
  out = PutDay(out, fields.year, fields.month, fields.day);
  *out++ = 'T';
  out = PutNumber<2>(out, fields.hour);
  *out++ = ':';
  out = PutNumber<2>(out, fields.minute);
  *out++ = ':';
  out = PutNumber<2>(out, fields.second);
  *out++ = '.';
  // The fraction counts units of 100 ns: 1'234'567 gives 123 milliseconds, cut and not rounded.
  out = PutNumber<3>(out, fields.fraction / 10'000);
  if (time.GetKind() == DateTime::Kind::Utc) {
    *out++ = 'Z';
    return out;
  }
  // The sign comes from the whole offset, so -30 minutes gives -00:30, and -330 gives -05:30.
  const auto minutes = time.UtcOffset().count();
  *out++ = minutes < 0 ? '-' : '+';
  out = PutNumber<2>(out, std::abs(minutes) / 60);
  *out++ = ':';
  return PutNumber<2>(out, std::abs(minutes) % 60);
}

char* PutDate(char* out, const Date& date) { return PutDay(out, date.year, date.month, date.day); }

char* PutDuration(char* out, TimeSpan duration) {
  int64_t milliseconds = duration.count() / 10'000;
  // With the sign written first, the remainders below are not negative. What is shorter than a
  // millisecond is zero by now and gets no minus.
  if (milliseconds < 0) {
    *out++ = '-';
    milliseconds = -milliseconds;
  }
  // Hours are not wrapped into days: a day and a half is 36.
  const int64_t hours = milliseconds / 3'600'000;
  if (hours < 10) *out++ = '0';
  out = std::to_chars(out, out + 20, hours).ptr;
  *out++ = ':';
  out = PutNumber<2>(out, milliseconds / 60'000 % 60);
  *out++ = ':';
  out = PutNumber<2>(out, milliseconds / 1000 % 60);
  *out++ = '.';
  return PutNumber<3>(out, milliseconds % 1000);
}

char* PutDouble(char* out, double value) { return PutWhole(out, std::to_chars(out, out + MaxScalarLength, value).ptr); }
// Not done through PutDouble, which would write 0.1f with the digits of its double,
// 0.10000000149011612.
char* PutFloat(char* out, float value) { return PutWhole(out, std::to_chars(out, out + MaxScalarLength, value).ptr); }

Guid ReadGuid(std::string_view text) {
  const std::optional<Guid> guid = Guid::Parse(text);
  if (!guid) Fail("a GUID", text);
  return *guid;
}

DateTime ReadDateTime(std::string_view text) {
  const std::optional<DateTime> time = DateTime::ParseWire(text, DateTime::Kind::Local);
  if (!time) Fail("a date-time", text);
  return *time;
}

DateTime ReadAnyDateTime(std::string_view text) {
  const DateTime::Kind kind = text.ends_with('Z') ? DateTime::Kind::Utc : DateTime::Kind::Local;
  if (const std::optional<DateTime> time = DateTime::ParseWire(text, kind)) return *time;
  // What may be left out: the seconds, the whole time, the zone.
  std::string full(text);
  // The order counts, as each step relies on the places set before. "2024-03-05 23:30" gets its T,
  // then ":00" at place 16; in "2024-03-05T23:30+02:00" the seconds go in before the offset.
  if (full.size() == 10) full += "T00:00:00";
  if (full.size() > 10 && full[10] == ' ') full[10] = 'T';
  if (full.size() >= 16 && (full.size() == 16 || full[16] != ':')) full.insert(16, ":00");
  if (const std::optional<DateTime> time = DateTime::ParseWire(full, kind)) return *time;
  // The Z only satisfies the parser where no zone was written. As then drops it again, so 03:04
  // stays 03:04 on the local clock.
  const std::optional<DateTime> time = DateTime::ParseWire(full + 'Z');
  if (!time) Fail("a date-time", text);
  return time->As(DateTime::Kind::Unspecified);
}

Date ReadDate(std::string_view text) {
  const std::optional<DateTime> day = DateTime::Parse(text.substr(0, 10), "yyyy-MM-dd");
  if (!day) Fail("a date", text);
  // The rest does not change the day but must be well formed: "2024-03-05Tea" fails here.
  if (text.size() > 10) ReadAnyDateTime(text);
  const DateTime::Fields fields = day->Split();
  return {static_cast<int16_t>(fields.year), static_cast<uint8_t>(fields.month), static_cast<uint8_t>(fields.day)};
}

// Beside the general form it may be whole days alone, or have a colon behind the days, or white space around it.
TimeSpan ReadDuration(std::string_view text) {
  std::string general(Trim(text));
  const auto colons = std::ranges::count(general, ':');
  // "2" becomes "2.00:00", two days. "1.5" becomes "1.5.00:00" and is refused below.
  if (colons == 0) general += ".00:00";
  // "1:02:03:04" becomes "1.02:03:04", a day and some two hours.
  if (colons == 3) general[general.find(':')] = '.';
  const std::optional<TimeSpan> duration = ParseTimeSpan(general);
  if (!duration) Fail("a duration", text);
  return *duration;
}

}  // namespace lumora::backend::wire
