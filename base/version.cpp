#include "base/version.h"

#include <charconv>
#include <stdexcept>

#include "base/text.h"

namespace lumora {

std::optional<DottedVersion> TryParseVersion(std::string_view text) {
  DottedVersion version;
  for (const std::string& part : Split(text, '.')) {
    const char* const end = part.data() + part.size();
    int number = -1;
    if (std::from_chars(part.data(), end, number).ptr != end || number < 0) return std::nullopt;
    version.push_back(number);
  }
  if (version.size() < 2 || version.size() > 4) return std::nullopt;
  return version;
}

DottedVersion ParseVersion(std::string_view text) {
  if (auto version = TryParseVersion(text)) return *version;
  throw std::invalid_argument('"' + std::string(text) + "\" is no version");
}

std::string VersionText(const DottedVersion& version) {
  std::string text;
  for (const int number : version) text += (text.empty() ? "" : ".") + std::to_string(number);
  return text;
}

}  // namespace lumora
