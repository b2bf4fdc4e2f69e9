#include "tools/live/sources/reading.h"

#include <algorithm>
#include <charconv>

#include "base/text.h"
#include "base/version.h"
#include "sdk/core/util/hashing.h"

namespace lumora::live {
namespace {

std::optional<int> ParseSeconds(std::string_view text) {
  constexpr std::string_view units = "smhd";
  constexpr int64_t seconds[] = {1, 60, 3600, 86400};
  if (text.size() < 2 || units.find(text.back()) == units.npos) return {};
  uint32_t count = 0;
  const auto [end, error] = std::from_chars(text.data(), &text.back(), count);
  const int64_t all = count * seconds[units.find(text.back())];
  if (error != std::errc() || end != &text.back() || all > INT32_MAX) return {};
  return all;
}

}  // namespace

std::string Quoted(std::string_view text) { return '"' + std::string(text) + '"'; }

void AllowOnly(const Json& object, std::initializer_list<std::string_view> keys) {
  for (const auto& [key, value] : object.Members())
    if (std::ranges::find(keys, key) == keys.end())
      value.Fail("unknown key " + Quoted(key) + "; here may stand " +
                 Join(std::vector<std::string>(keys.begin(), keys.end()), ", "));
}

bool FlagAt(const Json& object, std::string_view key, bool otherwise) {
  const Json* const flag = object.Find(key);
  return flag ? flag->Bool() : otherwise;
}

std::string TextAt(const Json& object, std::string_view key, std::string_view otherwise) {
  const Json* const text = object.Find(key);
  return text ? text->Text() : std::string(otherwise);
}

double ShareAt(const Json& object, std::string_view key, double otherwise) {
  const Json* const share = object.Find(key);
  if (share && (share->Double() < 0 || share->Double() > 1)) share->Fail("expected a share from 0 to 1");
  return share ? share->Double() : otherwise;
}

const std::vector<Json::Member>& MembersAt(const Json& object, std::string_view key) {
  static const std::vector<Json::Member> none;
  const Json* const found = object.Find(key);
  return found ? found->Members() : none;
}

const std::vector<Json>& ItemsAt(const Json& object, std::string_view key) {
  static const std::vector<Json> none;
  const Json* const found = object.Find(key);
  return found ? found->Items() : none;
}

std::string MinVersionOf(const Json& object) {
  const std::string version = TextAt(object, "minVersion", "0.0");
  if (!TryParseVersion(version)) object.At("minVersion").Fail("expected a version like \"1.2.0\"");
  return version;
}

int SecondsOf(const Json& span) {
  const auto seconds = ParseSeconds(span.Text());
  if (!seconds) span.Fail("expected a time like \"45s\", \"10m\", \"2h\" or \"3d\"");
  return *seconds;
}

DateTime DateOf(const Json& date, DateTime now) {
  const std::string& text = date.Text();
  if (const auto fixed = DateTime::ParseWire(text)) return *fixed;
  const auto seconds = text.starts_with('+') || text.starts_with('-') ? ParseSeconds(text.substr(1)) : std::nullopt;
  if (!seconds) date.Fail("expected a date like \"2027-01-05T18:00:00Z\", or one from today like \"-1d\" or \"+36h\"");
  return now.ToUtc().Date() + std::chrono::seconds(text[0] == '-' ? -*seconds : *seconds);
}

int32_t IdOf(std::string_view name) {
  return std::stoull(SHA256Digest::Get(name).substr(0, 12), nullptr, 16) % 999'999'999 + 1;
}

std::vector<std::filesystem::path> EntriesOf(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> entries;
  if (!std::filesystem::is_directory(folder)) return entries;
  for (const auto& entry : std::filesystem::directory_iterator(folder))
    if (!entry.path().filename().string().starts_with('.')) entries.push_back(entry.path());
  std::ranges::sort(entries);
  return entries;
}

}  // namespace lumora::live
