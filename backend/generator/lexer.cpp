#include "backend/generator/lexer.h"

#include <cctype>

namespace lumora::backend::schema {
namespace {

bool IsLetter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

}  // namespace

std::vector<Token> Tokens(std::string_view text, const std::string& fileName) {
  std::vector<Token> tokens;
  std::string comment;
  int line = 1;
  size_t lineStart = 0, position = 0;
  bool isFirst = true, isBlank = true;
  const auto place = [&] { return Place{fileName, line, static_cast<int>(position - lineStart) + 1}; };
  while (position < text.size()) {
    const char c = text[position];
    if (c == '\n') {
      if (isBlank) comment.clear();  // an empty line parts a comment from what follows
      ++line;
      lineStart = ++position;
      isFirst = isBlank = true;
    } else if (std::isspace(static_cast<unsigned char>(c))) {
      ++position;
    } else if (text.substr(position, 2) == "//") {
      const size_t end = std::min(text.find('\n', position), text.size());
      std::string_view words = text.substr(position + 2, end - position - 2);
      if (words.starts_with(' ')) words.remove_prefix(1);
      if (isFirst) {
        if (!comment.empty()) comment += '\n';
        comment += words;
      } else {
        tokens.back().comment += tokens.back().comment.empty() ? words : "\n" + std::string(words);
      }
      isBlank = false;
      position = end;
    } else {
      size_t end = position + 1;
      if (IsLetter(c)) {
        // Dots join the words of a package's name.
        while (end < text.size() &&
               (IsLetter(text[end]) || (text[end] == '.' && end + 1 < text.size() && IsLetter(text[end + 1]))))
          ++end;
      } else if (text.substr(position, 2) == "->") {
        ++end;
      } else if (std::string_view("{}[]():,?|=").find(c) == std::string_view::npos) {
        throw SchemaError(place(), std::string("unexpected '") + c + "'");
      }
      tokens.push_back({std::string(text.substr(position, end - position)), place(), std::move(comment), isFirst});
      comment.clear();
      position = end;
      isFirst = isBlank = false;
    }
  }
  tokens.push_back({"", place(), "", true});
  return tokens;
}

}  // namespace lumora::backend::schema
