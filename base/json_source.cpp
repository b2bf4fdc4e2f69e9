#include "base/json_source.h"

#include <algorithm>

#include "base/read_number.h"
#include "base/text.h"

namespace lumora {

std::string Quoted(std::string_view text) { return '"' + std::string(text) + '"'; }

void AllowOnly(const Json& object, const std::vector<std::string_view>& keys) {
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

std::optional<int> ParseSeconds(std::string_view text) {
  constexpr std::string_view units = "smhd";
  constexpr int64_t seconds[] = {1, 60, 3600, 86400};
  if (text.size() < 2 || units.find(text.back()) == units.npos) return {};
  const auto count = ReadNumber<uint32_t>(text.substr(0, text.size() - 1));
  const int64_t all = count.value_or(0) * seconds[units.find(text.back())];
  return count && all <= INT32_MAX ? std::optional(static_cast<int>(all)) : std::nullopt;
}

int SecondsOf(const Json& span) {
  const auto seconds = ParseSeconds(span.Text());
  if (!seconds) span.Fail("expected a time like \"45s\", \"10m\", \"2h\" or \"3d\"");
  return *seconds;
}

std::vector<std::filesystem::path> EntriesOf(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> entries;
  if (!std::filesystem::is_directory(folder)) return entries;
  for (const auto& entry : std::filesystem::directory_iterator(folder))
    if (!entry.path().filename().string().starts_with('.')) entries.push_back(entry.path());
  std::ranges::sort(entries);
  return entries;
}

}  // namespace lumora
