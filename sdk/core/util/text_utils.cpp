#include "sdk/core/util/text_utils.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <memory>

#include "base/ordered_map.h"
#include "base/text.h"

namespace lumora {

namespace Tools {

std::string StringUtils::AppendLines(const std::vector<std::string>& lines) {
  return lines.empty() ? "" : Join(lines, "\n") + '\n';
}

std::string StringUtils::CombineUrl(const std::vector<std::string>& parts) {
  std::vector<std::string> bare;
  for (const std::string& part : parts)
    if (const size_t first = part.find_first_not_of('/'); first != part.npos)
      bare.push_back(part.substr(first, part.find_last_not_of('/') + 1 - first));
  return Join(bare, "/");
}

std::string StringUtils::GetValidJsonDataPath(std::string_view path) {
  std::string dotted;
  const auto isBlank = [](char letter) { return std::isspace(static_cast<unsigned char>(letter)); };
  for (bool isFirst = true;; isFirst = false) {
    const size_t bracket = path.find("['");
    std::string_view before = path.substr(0, bracket);
    if (bracket == path.npos) return Replace(Replace(dotted.append(before), ".[", "["), "']", "");
    while (!before.empty() && isBlank(before.back())) before.remove_suffix(1);
    if (!isFirst || !before.empty()) dotted.append(before) += '.';
    for (path.remove_prefix(bracket + 2); !path.empty() && isBlank(path.front());) path.remove_prefix(1);
  }
}

std::string StringUtils::ColorToHex(Color color) {
  const auto byte = [](float channel) { return static_cast<uint8_t>(std::clamp(channel, 0.f, 1.f) * 255); };
  char text[8];
  std::snprintf(text, sizeof(text), "#%02x%02x%02x", byte(color.r), byte(color.g), byte(color.b));
  return text;
}

Color StringUtils::HexToColor(std::string_view text) {
  Color color;
  if (text.size() < 7 || !Color::Parse('#' + std::string(text.substr(1, 6)), color))
    throw std::invalid_argument('"' + std::string(text) + "\" is not a colour.");
  return color;
}

}  // namespace Tools

std::string QueryExtensions::UrlEncode(std::string_view text) {
  std::string encoded;
  for (const unsigned char byte : text) {
    if ((byte < 128 && std::isalnum(byte)) || std::string_view("-._~").find(byte) != text.npos)
      encoded += byte;
    else if (byte == ' ')
      encoded += '+';
    else
      encoded += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
  }
  return encoded;
}

std::string QueryExtensions::ToQueryString(const std::vector<std::pair<std::string, std::string>>& pairs) {
  OrderedMap<std::string, std::vector<std::string>> byName;
  for (const auto& [name, value] : pairs) byName[name].push_back(value);
  std::vector<std::string> parts;
  for (const auto& [name, values] : byName) parts.push_back(UrlEncode(name) + '=' + UrlEncode(Join(values, ",")));
  return Join(parts, "&");
}

bool EmailValidator::Validate(std::string_view address) {
  static const std::unique_ptr<pcre2_code, void (*)(pcre2_code*)> pattern(
      [] {
        constexpr const char* text =
            R"(^(?!\.)("([^"\r\\]|\\["\r\\])*"|([-a-z0-9!#$%&'*+/=?^_`{|}~]|(?<!\.)\.)*)(?<!\.))"
            R"(@[a-z0-9][\w\.-]*[a-z0-9]\.[a-z][a-z\.]*[a-z]$)";
        int error = 0;
        PCRE2_SIZE where = 0;
        return pcre2_compile(reinterpret_cast<PCRE2_SPTR>(text), PCRE2_ZERO_TERMINATED,
                             PCRE2_CASELESS | PCRE2_UTF | PCRE2_UCP | PCRE2_DOLLAR_ENDONLY, &error, &where, nullptr);
      }(),
      pcre2_code_free);
  const std::unique_ptr<pcre2_match_data, void (*)(pcre2_match_data*)> match(pcre2_match_data_create(1, nullptr),
                                                                             pcre2_match_data_free);
  const auto* letters = reinterpret_cast<PCRE2_SPTR>(address.data());
  return !address.empty() && pcre2_match(pattern.get(), letters, address.size(), 0, 0, match.get(), nullptr) >= 0;
}

int EnumUtils::Find(std::span<const std::string_view> names, std::string_view text, bool ignoreCase) {
  text = Trim(text);
  for (size_t at = 0; at < names.size() && !text.empty(); ++at)
    if (ignoreCase ? EqualsIgnoreCase(names[at], text) : names[at] == text) return static_cast<int>(at);
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error == std::errc() && end == text.data() + text.size()) return number;
  throw std::invalid_argument("Requested value \"" + std::string(text) + "\" was not found.");
}

}  // namespace lumora
