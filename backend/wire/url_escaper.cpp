#include "backend/wire/url_escaper.h"

#include <cctype>
#include <charconv>
#include <cstdint>

#include "base/json_text.h"
#include "base/text.h"

namespace lumora::backend {

std::string UrlEscaper::Escape(std::string_view text) {
  if (!IsUtf8(text)) return Escape(MendUtf8(text));
  static constexpr char Digits[] = "0123456789abcdef";
  std::string escaped;
  escaped.reserve(text.size());
  for (const char c : text) {
    const auto byte = static_cast<uint8_t>(c);
    if ((byte < 0x80 && std::isalnum(byte)) || (c && std::string_view("-_.!*()").find(c) != std::string_view::npos)) {
      escaped += c;
    } else if (c == ' ') {
      escaped += '+';
    } else {
      escaped += {'%', Digits[byte >> 4], Digits[byte & 15]};
    }
  }
  return escaped;
}

std::string UrlEscaper::UnEscape(std::string_view text) {
  // Reads exactly `count` hex digits at a place, or gives -1.
  const auto hex = [&](size_t at, size_t count) {
    int value = 0;
    if (at + count > text.size()) return -1;
    const char* end = text.data() + at + count;
    return std::from_chars(end - count, end, value, 16).ptr == end && text[at] != '-' ? value : -1;
  };
  std::string plain;
  plain.reserve(text.size());
  char32_t high = 0;  // a first half of a letter that takes two units
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    int value = -1;
    if (c == '%' && i + 1 < text.size() && text[i + 1] == 'u' && (value = hex(i + 2, 4)) >= 0) {
      i += 5;
      const auto unit = static_cast<char32_t>(value);
      if (high && unit >= 0xDC00 && unit < 0xE000) {
        AppendLetter(plain, 0x10000 + ((high - 0xD800) << 10) + (unit - 0xDC00));
        high = 0;
        continue;
      }
      if (high) AppendLetter(plain, 0xFFFD);
      high = unit >= 0xD800 && unit < 0xDC00 ? unit : 0;
      if (!high) AppendLetter(plain, unit >= 0xDC00 && unit < 0xE000 ? 0xFFFD : unit);
      continue;
    }
    if (high) AppendLetter(plain, 0xFFFD);
    high = 0;
    if (c == '%' && (value = hex(i + 1, 2)) >= 0) {
      plain += static_cast<char>(value);
      i += 2;
    } else {
      plain += c == '+' ? ' ' : c;
    }
  }
  if (high) AppendLetter(plain, 0xFFFD);
  return IsUtf8(plain) ? plain : MendUtf8(plain);
}

}  // namespace lumora::backend
