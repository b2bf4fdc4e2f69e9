/*
 * Turns the small values that sources share, such as shares, versions and dates, into checked
 * ones, and makes numeric ids from names.
 */
#include "tools/live/sources/reading.h"

#include "base/version.h"
#include "sdk/core/util/hashing.h"

namespace lumora::live {

double ShareAt(const Json& object, std::string_view key, double otherwise) {
  const Json* const share = object.Find(key);
  if (share && (share->Double() < 0 || share->Double() > 1)) share->Fail("expected a share from 0 to 1");
  return share ? share->Double() : otherwise;
}

std::string MinVersionOf(const Json& object) {
  const std::string version = TextAt(object, "minVersion", "0.0");
  // Only a version that was written can fail: the default must stay one that parses, or At would
  // look for a missing key.
  if (!TryParseVersion(version)) object.At("minVersion").Fail("expected a version like \"1.2.0\"");
  return version;
}

DateTime DateOf(const Json& date, DateTime day) {
  if (date.IsObject()) return AllowOnly(date, {"$date"}), DateOf(date.At("$date"), day);
  const std::string& text = date.Text();
  if (const auto fixed = DateTime::ParseWire(text)) return *fixed;
  const auto seconds = text.starts_with('+') || text.starts_with('-') ? ParseSeconds(text.substr(1)) : std::nullopt;
  if (!seconds) date.Fail("expected a date like \"2027-01-05T18:00:00Z\", or one from today like \"-1d\" or \"+36h\"");
  // Counts from midnight UTC: with a day of 2027-01-05, "+36h" is noon on the 6th and "-1d" is
  // midnight on the 4th.
  return day.ToUtc().Date() + std::chrono::seconds(text[0] == '-' ? -*seconds : *seconds);
}

std::string DateText(DateTime date) { return date.ToUtc().Text("yyyy-MM-ddTHH:mm:ssZ"); }

int32_t IdOf(std::string_view name) {
  // Twelve hex digits are 48 bits, which fit stoull. The remainder is at most 999,999,998, so
  // adding 1 keeps 0 out.
  return std::stoull(SHA256Digest::Get(name).substr(0, 12), nullptr, 16) % 999'999'999 + 1;
}

}  // namespace lumora::live
