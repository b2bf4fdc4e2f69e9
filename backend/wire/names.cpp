// Values that stand in JSON as one text: ids and members of enumerations.
#include <algorithm>

#include "backend/wire/codec.h"
#include "backend/wire/generated.h"
#include "backend/wire/scalars.h"
#include "backend/wire/url_escaper.h"
#include "base/text.h"

namespace lumora::backend::wire {
namespace {

// ReadId counts and cuts at this character before it unescapes anything, so a part's own text must
// not hold it bare.
constexpr char IdSplitter = ':';

// Rests on the order of Kind: between Int8 and UInt64 there may be integer kinds only.
bool IsInteger(const Type& type) { return type.kind >= Kind::Int8 && type.kind <= Kind::UInt64; }

// An integer that stands in a text is not one of JSON: it may have a plus sign, leading zeros and white space around
// it, but neither fraction nor exponent.
void ReadDecimal(std::string_view text, const Type& type, void* out) {
  std::string_view digits = Trim(text);
  const bool isNegative = digits.starts_with('-');
  if (isNegative || digits.starts_with('+')) digits.remove_prefix(1);
  // One sign is already gone, so a second one, as in "+-5", is refused here.
  if (digits.empty() || !std::ranges::all_of(digits, [](char c) { return c >= '0' && c <= '9'; }))
    throw WireError("an integer expected, found \"" + std::string(text.substr(0, 60)) + '"');
  while (digits.size() > 1 && digits[0] == '0') digits.remove_prefix(1);
  // JSON allows neither a plus sign nor leading zeros, so " +007 " is passed on as 7 and "-007" as
  // -7, while "000" keeps its last zero.
  isNegative ? Read('-' + std::string(digits), type, out) : Read(digits, type, out);
}

std::string PartText(const Type& type, const void* part) {
  switch (type.kind) {
    case Kind::Text:
      return UrlEscaper::Escape(*static_cast<const Text*>(part));
    case Kind::Id:
      return UrlEscaper::Escape(IdText(static_cast<const IdType&>(type), part));
    case Kind::Guid:
      return static_cast<const Guid*>(part)->Text();
    default:
      break;
  }
  std::string text;
  Write(text, type, part);
  // A value that JSON puts in quotes loses them and is escaped instead; a bare one, such as a
  // number, stays as it is.
  return text.starts_with('"') ? UrlEscaper::Escape(std::string_view(text).substr(1, text.size() - 2)) : text;
}

}  // namespace

// The type's name, then the parts: two integer parts 5 and 7 of a type T give T#5:7. ReadId takes
// this apart again.
std::string IdText(const IdType& type, const void* id) {
  std::string text(type.name);
  for (int i = 0; i < type.count; ++i) {
    const Field& part = type.parts[i];
    text += i == 0 ? '#' : IdSplitter;
    text += PartText(*part.type, static_cast<const char*>(id) + part.offset);
  }
  return text;
}

// Parts are written straight into id, so when a later part throws, the earlier ones have already
// changed.
void ReadId(std::string_view text, const IdType& type, void* id) {
  const std::string name(type.name);
  if (!text.starts_with(name + '#')) {
    throw WireError("Expected identifier for type " + name + ", got " + std::string(text));
  }
  std::string_view rest = text.substr(name.size() + 1);
  // Counted before the loop, so that each part is sure to have a piece, though it may be empty.
  const auto pieces = 1 + std::count(rest.begin(), rest.end(), IdSplitter);
  if (pieces != type.count) {
    throw WireError("Expected identifier for type " + name + " with " + std::to_string(type.count) + " parts, got " +
                    std::to_string(pieces) + " in string " + std::string(text));
  }
  for (int i = 0; i < type.count; ++i) {
    const Field& part = type.parts[i];
    const std::string_view piece = rest.substr(0, rest.find(IdSplitter));
    // The last piece has no splitter after it, hence the min: "5:7" loses 2 characters and leaves
    // "7", which then loses only 1.
    rest.remove_prefix(std::min(piece.size() + 1, rest.size()));
    void* const value = static_cast<char*>(id) + part.offset;
    // Integers skip UnEscape, so ReadDecimal sees a leading plus sign as it stands.
    IsInteger(*part.type) ? ReadDecimal(piece, *part.type, value)
                          : ReadKey(UrlEscaper::UnEscape(piece), *part.type, value);
  }
}

// Takes bare text, without JSON's quotes or escapes.
void ReadKey(std::string_view text, const Type& type, void* out) {
  switch (type.kind) {
    case Kind::Text:
      static_cast<Text*>(out)->Set(text);
      break;
    case Kind::String:
      *static_cast<std::string*>(out) = text;
      break;
    case Kind::Guid:
      *static_cast<Guid*>(out) = ReadGuid(text);
      break;
    case Kind::Id:
      ReadId(text, static_cast<const IdType&>(type), out);
      break;
    case Kind::Enum:
      *static_cast<int32_t*>(out) = MemberFrom(static_cast<const EnumType&>(type), text);
      break;
    default:
      IsInteger(type) ? ReadDecimal(text, type, out) : Read(text, type, out);
  }
}

// The position in the table is the enum's number, so members must count up from 0 without gaps, in
// the table's order.
int32_t MemberFrom(const EnumType& type, std::string_view name) {
  for (int i = 0; i < type.count; ++i) {
    if (name == type.members[i]) return i;
  }
  throw WireError('"' + std::string(name) + "\" is no member of " + std::string(type.name));
}

bool IsMember(const EnumType& type, std::string_view name) {
  // The name is a string_view, so this compares characters and not addresses.
  return std::count(type.members, type.members + type.count, name) > 0;
}

}  // namespace lumora::backend::wire
