#pragma once
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lumora {

std::vector<std::string> Split(std::string_view text, char separator);  // "a,,b" has three parts; "" has one
std::string Join(std::span<const std::string> parts, std::string_view separator);
std::string_view Trim(std::string_view text);  // without white space at both ends
std::string ToLower(std::string_view text);    // ASCII letters only
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
std::string Replace(std::string_view text, std::string_view from, std::string_view to);

// Puts the arguments in place of "{0}", "{1}" ...; "{{" and "}}" stand for single braces. Throws std::invalid_argument
// for a brace without its partner or an argument that is not there.
std::string Compose(std::string_view format, std::span<const std::string> arguments);
inline std::string Compose(std::string_view format, std::initializer_list<std::string> arguments) {
  return Compose(format, std::span(arguments.begin(), arguments.size()));
}

// UTF-8: reads the letter at `position` and moves past it. A broken sequence reads as U+FFFD, one byte at a time.
char32_t NextLetter(std::string_view text, size_t& position);
void AppendLetter(std::string& text, char32_t letter);

std::string ToBase64(std::string_view bytes);
// Gives nothing but false when the text is not Base64.
bool FromBase64(std::string_view text, std::string& bytes);

}  // namespace lumora
