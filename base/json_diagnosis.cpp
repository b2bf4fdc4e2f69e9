#include "base/json_diagnosis.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstring>

#include "base/json.h"
#include "base/json_text.h"
#include "base/text.h"

namespace lumora {
namespace {

class JsonDiagnosis {
 public:
  JsonDiagnosis(std::string_view text, int maxDepth) : text(text), maxDepth(maxDepth) {}

  [[noreturn]] void Report() {
    if (text.starts_with("\uFEFF"))  // which no editor shows
      throw JsonError(1, 1, "this begins with a byte order mark: save it as UTF-8 without one");
    if (Value(0) && (Blank(), at != text.size())) Expect("the end of the text");
    if (reason.empty()) reason = "not valid UTF-8", at = BrokenLetter();
    const std::string_view before = text.substr(0, at);
    const size_t lineStart = before.rfind('\n') + 1;  // npos + 1 == 0
    throw JsonError(1 + static_cast<int>(std::ranges::count(before, '\n')), 1 + static_cast<int>(at - lineStart),
                    reason);
  }

 private:
  char Next() const { return at < text.size() ? text[at] : '\0'; }
  void Blank() {
    while (at < text.size() && std::strchr(" \t\r\n", text[at]) && text[at]) ++at;
  }
  bool Expect(const std::string& what) {
    if (!reason.empty()) return false;
    reason = "expected " + what + ", found ";
    if (at >= text.size()) {
      reason += "the end of the text";
    } else if (text[at] == '\n') {
      reason += "the end of the line";
    } else {
      reason +=
          '"' + std::string(text.substr(at, std::min<size_t>(text.find_first_of(" \t\r\n,", at + 1) - at, 16))) + '"';
    }
    return false;
  }
  bool Word(std::string_view word) {
    if (!text.substr(at).starts_with(word)) return Expect("a value");
    at += word.size();
    return true;
  }
  bool String(const char* what) {
    if (Next() != '"') return Expect(what);
    for (++at; Next() != '"' || at >= text.size(); ++at) {
      if (at >= text.size() || static_cast<unsigned char>(text[at]) < 0x20)
        return Expect("'\"' at the end of the text value");
      if (text[at] != '\\') continue;
      if (++at >= text.size() || !text[at] || !std::strchr("\"\\/bfnrtu", text[at]))
        return Expect("a valid escape after '\\'");
      if (text[at] != 'u') continue;
      for (int i = 0; i < 4; ++i)
        if (++at >= text.size() || !std::isxdigit(static_cast<unsigned char>(text[at])))
          return Expect("four hex digits after \"\\u\"");
      const int half = HalfAt(at - 5);
      if (half == 1 && HalfAt(at + 1) == 2)
        at += 6;
      else if (half)
        return at -= 5, Expect("both halves of the letter");
    }
    ++at;
    return true;
  }
  // An escape holds 16 bits, and larger letters take two: 1 or 2 for either half, else 0.
  int HalfAt(size_t start) const {
    const std::string_view escape = text.substr(start, 6);
    uint32_t number = 0;
    if (escape.size() == 6 && escape.starts_with("\\u")) std::from_chars(&escape[2], &escape[2] + 4, number, 16);
    return number >> 10 == 0xd800 >> 10 ? 1 : number >> 10 == 0xdc00 >> 10 ? 2 : 0;
  }
  bool Value(int depth) {
    Blank();
    if (depth > maxDepth) return reason = "too many levels inside each other", false;
    switch (Next()) {
      case '{':
        return Group('}', depth);
      case '[':
        return Group(']', depth);
      case '"':
        return String("a text");
      case 't':
        return Word("true");
      case 'f':
        return Word("false");
      case 'n':
        return Word("null");
      default:
        break;
    }
    const size_t length = JsonNumberLength(text.substr(at));
    if (length == 0) return Expect("a value");
    at += length;
    if (at < text.size() && !std::strchr(" \t\r\n,]}", text[at])) return Expect("the end of the number");
    return true;
  }
  bool Group(char end, int depth) {
    ++at;
    Blank();
    if (Next() == end) return ++at, true;
    while (true) {
      if (end == '}') {
        Blank();
        if (!String("a key in quotation marks")) return false;
        Blank();
        if (Next() != ':') return Expect("':' after the key");
        ++at;
      }
      if (!Value(depth + 1)) return false;
      Blank();
      if (Next() == end) return ++at, true;
      if (Next() != ',') return Expect(end == '}' ? "',' or '}'" : "',' or ']'");
      ++at;
    }
  }
  size_t BrokenLetter() const {
    for (size_t i = 0; i < text.size();) {
      const size_t start = i;
      if (NextLetter(text, i) == 0xfffd && i == start + 1) return start;
    }
    return 0;
  }

  const std::string_view text;
  const int maxDepth;
  size_t at = 0;
  std::string reason;
};

}  // namespace

void ReportJsonMistake(std::string_view text, int maxDepth) { JsonDiagnosis(text, maxDepth).Report(); }

}  // namespace lumora
