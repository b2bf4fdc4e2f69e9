#include "sdk/core/util/delimited_string.h"

#include "base/text.h"

namespace lumora {

std::string DelimitedString::Escape(std::string_view text) const {
  std::string escaped(text);
  const auto guard = [&](std::string_view special) {
    if (escaped.find(special) != escaped.npos) escaped = Replace(escaped, special, escapeChar + std::string(special));
  };
  guard({&escapeChar, 1});
  for (const std::string& other : otherEscapedChars) guard(other);
  guard({&delimiter, 1});
  return escaped;
}

std::string DelimitedString::UnEscapeString(std::string_view text) const {
  std::string plain(text);
  if (plain.find(escapeChar) == plain.npos) return plain;
  const auto free = [&](const std::string& special) { plain = Replace(plain, escapeChar + special, special); };
  free({delimiter});
  for (const std::string& other : otherEscapedChars) free(other);
  free({escapeChar});
  return plain;
}

std::vector<std::string> DelimitedString::SplitAndUnEscape(std::string_view source) const {
  std::vector<std::string> pieces;
  size_t start = 0;
  for (size_t at = 0; at < source.size(); ++at) {
    if (source[at] == escapeChar) {
      ++at;
    } else if (source[at] == delimiter) {
      pieces.push_back(UnEscapeString(source.substr(start, at - start)));
      start = at + 1;
    }
  }
  if (!source.empty()) pieces.push_back(UnEscapeString(source.substr(start)));
  return pieces;
}

}  // namespace lumora
