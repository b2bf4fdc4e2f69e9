// The signs, texts and numbers of a JSON text. For the codec's own use; all inline, because this is where the time
// goes.
#pragma once

#include <charconv>
#include <cstdint>
#include <cstring>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

#include "backend/wire/type.h"
#include "base/json_text.h"
#include "base/text.h"

namespace lumora::backend::wire {

// Short texts: cheaper here than a call.
inline bool Same(const char* a, const char* b, size_t size) {
  if (size > 32) return std::memcmp(a, b, size) == 0;
  const auto differ = [&](auto word, size_t at) {
    auto other = word;
    std::memcpy(&word, a + at, sizeof word);
    std::memcpy(&other, b + at, sizeof word);
    return word ^ other;
  };
  if (size >= 8) {
    for (size_t i = 0; i + 8 < size; i += 8) {
      if (differ(uint64_t{}, i)) return false;
    }
    return !differ(uint64_t{}, size - 8);
  }
  if (size >= 4) return !(differ(uint32_t{}, 0) | differ(uint32_t{}, size - 4));
  for (size_t i = 0; i < size; ++i) {
    if (a[i] != b[i]) return false;
  }
  return true;
}

// Goes through a text once, which must be valid UTF-8. Whatever is not as expected throws WireError.
class Scanner {
 public:
  explicit Scanner(std::string_view json) : start(json.data()), next(start), end(start + json.size()) {}

 protected:
  static constexpr int MaxDepth = 512;

  // ---- signs and words ----

  [[noreturn, gnu::noinline, gnu::cold]] void Fail(const std::string& expected) const {
    throw WireError(expected + " expected at character " + std::to_string(next - start + 1));
  }
  void Blanks() {
    while (next != end && (*next == ' ' || *next == '\n' || *next == '\r' || *next == '\t')) ++next;
  }
  bool Is(char c) {
    if (next == end) return false;
    if (*next == c) return true;
    if (static_cast<uint8_t>(*next) > ' ') return false;
    Blanks();
    return next != end && *next == c;
  }
  bool Take(char c) {
    if (!Is(c)) return false;
    ++next;
    return true;
  }
  void Expect(char c) {
    if (!Take(c)) FailAt(c);
  }
  [[noreturn, gnu::noinline, gnu::cold]] void FailAt(char c) const { Fail(std::string("'") + c + '\''); }
  bool TakeWord(std::string_view word) {
    if (static_cast<size_t>(end - next) < word.size() || !Same(next, word.data(), word.size())) return false;
    next += word.size();
    return true;
  }
  bool TakeKey(const Key& key) { return TakeWord({key.text, key.length}); }
  bool TakeNull() { return Is('n') && TakeWord("null"); }

  // Counts levels, so that a text of a million brackets is an error and no crash.
  struct Level {
    explicit Level(Scanner& scanner) : depth(scanner.depth) {
      if (++depth > MaxDepth) scanner.Fail("less depth");
    }
    ~Level() { --depth; }
    int& depth;
  };

  // ---- texts ----

  // The first letter that does not stand for itself: a quotation mark, a backslash or a control letter.
  static const char* StringEnd(const char* from, const char* end) {
    constexpr uint64_t ones = 0x0101010101010101, tops = 0x8080808080808080;
    const auto below = [](uint64_t word, uint8_t limit) { return (word - ones * limit) & ~word & tops; };
    uint64_t bytes;
    while (end - from >= 8) {
      std::memcpy(&bytes, from, 8);
      // With one bit flipped the quotation mark comes right behind the control letters, and one test finds both.
      const uint64_t found = below(bytes ^ (ones * 2), ('"' ^ 2) + 1) | below(bytes ^ (ones * '\\'), 1);
      if (found) return from + __builtin_ctzll(found) / 8;
      from += 8;
    }
    while (from != end && *from != '"' && *from != '\\' && static_cast<uint8_t>(*from) >= ' ') ++from;
    return from;
  }

  // Holds until the next call.
  std::string_view String() {
    Expect('"');
    const char* const from = next;
    next = StringEnd(from, end);
    if (next != end && *next == '"') return {from, static_cast<size_t>(next++ - from)};
    return EscapedString(from);
  }
  [[gnu::noinline]] std::string_view EscapedString(const char* from) {
    buffer.assign(from, next);
    while (next != end && *next == '\\') {
      ++next;
      Escape();
      const char* const plain = next;
      next = StringEnd(plain, end);
      buffer.append(plain, next);
    }
    if (next == end || *next != '"') Fail("the end of a text");
    ++next;
    return buffer;
  }

  void String(Text& out) {
    if (TakeNull())
      out = Text();
    else
      out.Set(String());
  }

  void Escape() {
    static constexpr std::string_view From = "\"\\/bfnrt", To = "\"\\/\b\f\n\r\t";
    if (next == end) Fail("an escaped letter");
    const char c = *next++;
    if (c == 'u') {
      char32_t letter = Unit();
      if (letter >= 0xD800 && letter < 0xDC00 && TakeWord("\\u")) {
        const char32_t low = Unit();
        if (low >= 0xDC00 && low < 0xE000)
          letter = 0x10000 + ((letter - 0xD800) << 10) + (low - 0xDC00);
        else
          AppendLetter(buffer, 0xFFFD), letter = low;
      }
      AppendLetter(buffer, letter >= 0xD800 && letter < 0xE000 ? 0xFFFD : letter);
      return;
    }
    const size_t place = From.find(c);
    if (place == std::string_view::npos) Fail("an escaped letter");
    buffer += To[place];
  }
  char32_t Unit() {
    uint32_t unit = 0;
    if (end - next < 4 || std::from_chars(next, next + 4, unit, 16).ptr != next + 4) Fail("four hex digits");
    next += 4;
    return unit;
  }

  // ---- numbers ----

  // The number that comes next, without moving past it.
  std::string_view NumberText(const char* expected = "a number") const {
    const size_t length = JsonNumberLength({next, end});
    if (length == 0) Fail(expected);
    return {next, length};
  }

  template <class T>
  void Number(void* out) {
    Blanks();
    T value{};
    const std::from_chars_result result = std::from_chars(next, end, value);
    const bool hasFraction = result.ptr != end && (*result.ptr == '.' || (*result.ptr | 0x20) == 'e');
    // Of the numbers that begin with a zero or a minus, the library takes more than JSON has.
    if (result.ec == std::errc() && !hasFraction &&
        (*next > '0' || result.ptr == next + 1 || (*next == '-' && next[1] != '0'))) {
      next = result.ptr;
    } else {
      value = Rounded<T>();
    }
    *static_cast<T*>(out) = value;
  }
  // An integer that is written as 12.0, 12.4 or 1e3.
  template <class T>
  [[gnu::noinline]] T Rounded() {
    const std::string_view text = NumberText();
    const std::optional<T> value = NearestInteger(text).As<T>();
    if (!value) Fail("a number in range");
    next += text.size();
    return *value;
  }
  template <class T>
  void Fraction(void* out) {
    T value = 0;
    if (Is('"')) {  // the numbers that JSON has no form for
      const std::string_view name = String();
      constexpr T infinity = std::numeric_limits<T>::infinity();
      if (name == "NaN")
        value = std::numeric_limits<T>::quiet_NaN();
      else if (name == "Infinity")
        value = infinity;
      else if (name == "-Infinity")
        value = -infinity;
      else
        Fail("a number");
    } else {
      const std::string_view text = NumberText();
      if (!ReadJsonNumber(text, value)) Fail("a number in range");
      next += text.size();
    }
    *static_cast<T*>(out) = value;
  }

  // ---- what nobody asked for ----

  void SkipMember() {
    String();
    Expect(':');
    Skip();
  }

  [[gnu::noinline]] void Skip() {
    if (Is('"')) {
      String();
    } else if (Is('{')) {
      const Level level(*this);
      ++next;
      if (Take('}')) return;
      do SkipMember();
      while (Take(','));
      Expect('}');
    } else if (Is('[')) {
      const Level level(*this);
      ++next;
      if (Take(']')) return;
      do Skip();
      while (Take(','));
      Expect(']');
    } else if (!TakeWord("true") && !TakeWord("false") && !TakeWord("null")) {
      next += NumberText("a value").size();
    }
  }

  const char* start;
  const char* next;
  const char* end;

 private:
  std::string buffer;  // of a text with escaped letters
  int depth = 0;
};

}  // namespace lumora::backend::wire
