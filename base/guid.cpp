#include "base/guid.h"

#include <charconv>
#include <cstring>

#include "base/chance.h"
#include "base/text.h"

namespace lumora {
namespace {

std::optional<Guid> ParseGuidInitialiser(std::string_view text) {
  Guid guid;
  uint8_t* next = guid.bytes.data();
  // A digit stands for a number of so many bytes.
  for (const char expected : std::string_view("{4,2,2,{1,1,1,1,1,1,1,1}}")) {
    text = Trim(text);
    if (expected < '0' || expected > '9') {
      if (!text.starts_with(expected)) return std::nullopt;
      text.remove_prefix(1);
      continue;
    }
    if (!text.starts_with("0x") && !text.starts_with("0X")) return std::nullopt;
    const int bits = 8 * (expected - '0');
    uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), number, 16);
    if (error != std::errc() || number >> bits) return std::nullopt;
    text.remove_prefix(end - text.data());
    for (int shift = bits - 8; shift >= 0; shift -= 8) *next++ = static_cast<uint8_t>(number >> shift);
  }
  return text.empty() ? std::optional(guid) : std::nullopt;
}

}  // namespace

Guid Guid::New() {
  Guid guid;
  for (size_t i = 0; i < guid.bytes.size(); i += 4) {
    const uint32_t word = Chance();
    std::memcpy(&guid.bytes[i], &word, 4);
  }
  guid.bytes[6] = (guid.bytes[6] & 0x0f) | 0x40;
  guid.bytes[8] = (guid.bytes[8] & 0x3f) | 0x80;
  return guid;
}

std::optional<Guid> Guid::Parse(std::string_view text) {
  text = Trim(text);
  if (text.ends_with('}') && text.find(',') != text.npos) return ParseGuidInitialiser(text);
  if ((text.starts_with('{') && text.ends_with('}')) || (text.starts_with('(') && text.ends_with(')')))
    text = text.substr(1, text.size() - 2);
  const bool dashed = text.size() == 36;
  if (!dashed && text.size() != 32) return std::nullopt;
  Guid guid;
  int digits = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (dashed && (i == 8 || i == 13 || i == 18 || i == 23)) {
      if (c != '-') return std::nullopt;
      continue;
    }
    int value;
    if (c >= '0' && c <= '9') {
      value = c - '0';
    } else if ((c | 0x20) >= 'a' && (c | 0x20) <= 'f') {
      value = (c | 0x20) - 'a' + 10;
    } else {
      return std::nullopt;
    }
    guid.bytes[digits / 2] = static_cast<uint8_t>(guid.bytes[digits / 2] << 4 | value);
    ++digits;
  }
  return guid;
}

std::string Guid::Text() const {
  static constexpr char Digits[] = "0123456789abcdef";
  std::string text;
  text.reserve(36);
  for (size_t i = 0; i < bytes.size(); ++i) {
    if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
    text += Digits[bytes[i] >> 4];
    text += Digits[bytes[i] & 15];
  }
  return text;
}

}  // namespace lumora

size_t std::hash<lumora::Guid>::operator()(const lumora::Guid& guid) const noexcept {
  uint64_t halves[2];
  std::memcpy(halves, guid.bytes.data(), 16);
  return halves[0] ^ (halves[1] * 0x9e3779b97f4a7c15u);
}
