/*
 * Text helpers: splitting, joining, trimming, replacing, filling in placeholders, and coding UTF-8
 * and Base64. They keep no state between calls. A caller of NextLetter holds the position itself
 * and must check that it lies before the end of the text ahead of each call.
 */
#include "base/text.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace lumora {
namespace {
// Bytes outside A to Z, including those of longer UTF-8 letters, pass unchanged in any locale.
char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
constexpr std::string_view Base64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}  // namespace

std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (size_t start = 0;;) {
    const size_t end = text.find(separator, start);
    // For the last part end is npos, and substr cuts the oversized length down to what is left.
    parts.emplace_back(text.substr(start, end - start));
    if (end == text.npos) return parts;
    start = end + 1;
  }
}

std::string Join(std::span<const std::string> parts, std::string_view separator) {
  std::string text;
  for (const std::string& part : parts) {
    // Compares addresses, not contents, so a later part equal to the first still gets its
    // separator.
    if (&part != parts.data()) text += separator;
    text += part;
  }
  return text;
}

std::string_view Trim(std::string_view text) {
  constexpr std::string_view white = " \t\r\n\v\f";
  const size_t start = text.find_first_not_of(white);
  return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(white) - start + 1);
}

std::string ToLower(std::string_view text) {
  std::string lower(text);
  std::ranges::transform(lower, lower.begin(), Lower);
  return lower;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return std::ranges::equal(a, b, {}, Lower, Lower); }

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
  std::string result;
  for (size_t start = 0;;) {
    // An empty pattern would match without moving on, forever; the text is returned unchanged
    // instead.
    const size_t found = from.empty() ? text.npos : text.find(from, start);
    result += text.substr(start, found - start);
    if (found == text.npos) return result;
    result += to;
    // Continues behind the match, so inserted text is not searched again: replacing "aa" by "b" in
    // "aaa" gives "ba".
    start = found + from.size();
  }
}

std::string Compose(std::string_view format, std::span<const std::string> arguments) {
  std::string text;
  for (size_t i = 0; i < format.size(); ++i) {
    const char c = format[i];
    if (c != '{' && c != '}') {
      text += c;
    } else if (i + 1 < format.size() && format[i + 1] == c) {
      text += c;
      ++i;
    } else {
      size_t index = 0, end = i + 1;
      // Stops once the index is too large, so a long row of digits cannot overflow it. With two
      // arguments, "{999}" stops after the first 9 and is refused below.
      while (end < format.size() && format[end] >= '0' && format[end] <= '9' && index < arguments.size())
        index = index * 10 + (format[end++] - '0');
      if (c == '}' || end == i + 1 || end >= format.size() || format[end] != '}' || index >= arguments.size())
        throw std::invalid_argument("Input string was not in a correct format: " + std::string(format));
      text += arguments[index];
      i = end;
    }
  }
  return text;
}

char32_t NextLetter(std::string_view text, size_t& position) {
  const unsigned char first = text[position++];
  if (first < 0x80) return first;
  // Continuation bytes, and 0xc0 and 0xc1, which could only begin overlong forms, get 0 and are
  // refused.
  const int more = first >= 0xf0 && first < 0xf5 ? 3 : first >= 0xe0 ? 2 : first >= 0xc2 ? 1 : 0;
  if (more == 0 || first >= 0xf5 || position + more > text.size()) return 0xfffd;
  // Keeps the payload of the first byte: 5, 4 or 3 bits for 1, 2 or 3 more bytes. E2 82 AC becomes
  // 0x20AC.
  char32_t letter = first & (0x3f >> more);
  for (int i = 0; i < more; ++i) {
    const unsigned char next = text[position + i];
    if ((next & 0xc0) != 0x80) return 0xfffd;
    letter = letter << 6 | (next & 0x3f);
  }
  constexpr char32_t Least[] = {0, 0x80, 0x800, 0x10000};
  // Refuses overlong forms, surrogates and values beyond Unicode. The position has moved by one
  // byte only, so the next call starts at the second byte.
  if (letter < Least[more] || letter > 0x10ffff || (letter >= 0xd800 && letter < 0xe000)) return 0xfffd;
  position += more;
  return letter;
}

void AppendLetter(std::string& text, char32_t letter) {
  if (letter < 0x80) {
    text += static_cast<char>(letter);
    return;
  }
  const int more = letter < 0x800 ? 1 : letter < 0x10000 ? 2 : 3;
  constexpr int Lead[] = {0, 0xc0, 0xe0, 0xf0};
  // The reverse of NextLetter: 0x20AC has two more bytes, and gives E2, then 82 and AC.
  text += static_cast<char>(Lead[more] | letter >> (6 * more));
  for (int i = more - 1; i >= 0; --i) text += static_cast<char>(0x80 | ((letter >> (6 * i)) & 0x3f));
}

std::string ToBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4, '\0');
  const auto at = [bytes](size_t i) -> uint32_t { return i < bytes.size() ? uint8_t(bytes[i]) : 0; };
  char* out = text.data();
  for (size_t i = 0; i < bytes.size(); i += 3) {
    const uint32_t group = at(i) << 16 | at(i + 1) << 8 | at(i + 2);
    *out++ = Base64Digits[group >> 18];
    *out++ = Base64Digits[group >> 12 & 63];
    *out++ = Base64Digits[group >> 6 & 63];
    *out++ = Base64Digits[group & 63];
  }
  // Missing bytes were coded as zeros; their digits become padding. Four bytes give 4 % 3 = 1, so
  // two "=", and three bytes give none.
  std::fill(out - (3 - bytes.size() % 3) % 3, out, '=');
  return text;
}

// The number that each letter stands for; none: 64.
static constexpr auto Base64Numbers = [] {
  std::array<uint8_t, 256> numbers;
  numbers.fill(64);
  for (size_t i = 0; i < Base64Digits.size(); ++i) numbers[uint8_t(Base64Digits[i])] = static_cast<uint8_t>(i);
  return numbers;
}();

bool FromBase64(std::string_view text, std::string& bytes) {
  if (text.size() % 4 != 0) return false;
  const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
  std::string result;
  result.reserve(text.size() / 4 * 3);
  uint32_t group = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    // Only the padding at the end counts as zero; "=" anywhere else has the number 64 and is
    // refused.
    const uint32_t number = i + padding < text.size() ? Base64Numbers[uint8_t(text[i])] : 0;
    if (number == 64) return false;
    group = group << 6 | number;
    // The group is not reset: older bits lie above the 24 in use, and the casts drop them.
    if (i % 4 == 3)
      for (int shift = 16; shift >= 0; shift -= 8) result += static_cast<char>(group >> shift);
  }
  // Each "=" stood for one byte that was not there. The caller's bytes change only after the whole
  // text has passed.
  result.erase(result.size() - padding);
  bytes = std::move(result);
  return true;
}

}  // namespace lumora
