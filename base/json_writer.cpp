#include <charconv>
#include <cmath>

#include "base/json.h"
#include "base/json_text.h"

namespace lumora {

void JsonWriter::Separate() {
  if (afterKey) {
    afterKey = false;
    return;
  }
  if (!first) out += ',';
  first = false;
  if (pretty && depth > 0) Indent();
}

void JsonWriter::Indent() {
  out += '\n';
  out.append(2 * depth, ' ');
}

void JsonWriter::Open(char bracket) {
  Separate();
  out += bracket;
  ++depth;
  first = true;
}

void JsonWriter::Close(char bracket) {
  --depth;
  if (pretty && !first) Indent();
  first = false;
  out += bracket;
}

void JsonWriter::Key(std::string_view key) {
  Text(key);
  out += pretty ? ": " : ":";
  afterKey = true;
}

void JsonWriter::Raw(std::string_view json) {
  Separate();
  out += json;
}

void JsonWriter::Int(int64_t value) {
  char digits[24];
  Raw({digits, std::to_chars(digits, digits + sizeof digits, value).ptr});
}

void JsonWriter::Double(double value) {
  if (!std::isfinite(value)) return Null();
  char digits[40];
  char* end = std::to_chars(digits, digits + sizeof digits - 2, value).ptr;
  if (std::string_view(digits, end).find_first_of(".e") == std::string_view::npos) {
    *end++ = '.';
    *end++ = '0';
  }
  Raw({digits, end});
}

void JsonWriter::Text(std::string_view text) {
  Separate();
  out += '"';
  size_t kept = 0;
  std::string mended;
  bool isUtf8 = false;
  for (size_t i = 0; i < text.size(); ++i) {
    const unsigned char c = text[i];
    if (static_cast<signed char>(c) >= 0x20 && c != '"' && c != '\\') continue;
    if (c >= 0x80) {
      // One broken letter would make the whole document unreadable.
      if (!isUtf8 && !IsUtf8(text)) text = mended = MendUtf8(text);
      isUtf8 = true;
      continue;
    }
    out += text.substr(kept, i - kept);
    kept = i + 1;
    out += '\\';
    switch (c) {
      case '"':
      case '\\':
        out += static_cast<char>(c);
        break;
      case '\n':
        out += 'n';
        break;
      case '\r':
        out += 'r';
        break;
      case '\t':
        out += 't';
        break;
      case '\b':
        out += 'b';
        break;
      case '\f':
        out += 'f';
        break;
      default:
        out += "u00";
        out += "01"[c >> 4];
        out += "0123456789abcdef"[c & 15];
    }
  }
  out += text.substr(kept);
  out += '"';
}

void JsonWriter::Value(const Json& value) {
  switch (value.GetKind()) {
    case Json::Kind::Null:
      return Null();
    case Json::Kind::Bool:
      return Bool(value.Bool());
    case Json::Kind::Number:
      return Raw(value.Number());
    case Json::Kind::Text:
      return Text(value.Text());
    case Json::Kind::List:
      BeginList();
      for (const Json& item : value.Items()) Value(item);
      return EndList();
    case Json::Kind::Object:
      BeginObject();
      for (const Json::Member& member : value.Members()) {
        Key(member.key);
        Value(member.value);
      }
      return EndObject();
  }
}

}  // namespace lumora
