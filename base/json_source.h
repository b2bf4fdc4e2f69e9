#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

// For reading what people write in JSON. A mistake is thrown as a JsonError at its place.
namespace lumora {

Json ParseJsonSource(std::string_view text);  // refuses a key that stands twice in one object
std::string Quoted(std::string_view text);
void AllowOnly(const Json& object, const std::vector<std::string_view>& keys);

// What an object has under a key that it may lack.
bool FlagAt(const Json& object, std::string_view key, bool otherwise = false);
std::string TextAt(const Json& object, std::string_view key, std::string_view otherwise);
const std::vector<Json::Member>& MembersAt(const Json& object, std::string_view key);
const std::vector<Json>& ItemsAt(const Json& object, std::string_view key);

std::optional<int> ParseSeconds(std::string_view text);  // "45s", "10m", "2h", "3d"
int SecondsOf(const Json& span);

std::vector<std::filesystem::path> EntriesOf(const std::filesystem::path& folder);  // sorted; none without the folder
}  // namespace lumora
