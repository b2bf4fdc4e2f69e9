#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumora {

// Two to four numbers. A shorter version is older than a longer one that begins alike: 1.2 comes before 1.2.0.
using DottedVersion = std::vector<int>;

std::optional<DottedVersion> TryParseVersion(std::string_view text);
DottedVersion ParseVersion(std::string_view text);  // throws std::invalid_argument
std::string VersionText(const DottedVersion& version);

}  // namespace lumora
