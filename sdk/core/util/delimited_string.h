#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace lumora {

// Texts joined by a delimiter that may itself occur in them, behind an escape character.
struct DelimitedString {
  char escapeChar, delimiter;
  std::vector<std::string> otherEscapedChars;

  std::string Escape(std::string_view text) const;
  std::string UnEscapeString(std::string_view text) const;
  std::vector<std::string> SplitAndUnEscape(std::string_view source) const;  // an empty text has no pieces
};

}  // namespace lumora
