#include <charconv>
#include <cmath>
#include <cstring>

#include "backend/wire/codec.h"
#include "backend/wire/generated.h"
#include "backend/wire/scalars.h"

namespace lumora::backend::wire {
namespace {

// Short pieces: cheaper here than a call.
char* Copy(char* out, const char* in, size_t size) {
  if (size > 64) {
    std::memcpy(out, in, size);
  } else if (size >= 8) {
    for (size_t i = 0; i + 8 < size; i += 8) std::memcpy(out + i, in + i, 8);
    std::memcpy(out + size - 8, in + size - 8, 8);
  } else if (size >= 4) {
    std::memcpy(out, in, 4);
    std::memcpy(out + size - 4, in + size - 4, 4);
  } else {
    for (size_t i = 0; i < size; ++i) out[i] = in[i];
  }
  return out + size;
}

// Whether all eight bytes may stand in a JSON text as they are.
bool ArePlain(uint64_t bytes) {
  constexpr uint64_t ones = 0x0101010101010101, tops = 0x8080808080808080;
  const auto hasZero = [](uint64_t word) { return (word - ones) & ~word & tops; };
  return !(hasZero(bytes ^ (ones * '"')) | hasZero(bytes ^ (ones * '\\')) | ((bytes - ones * 0x20) & ~bytes & tops));
}

char* Escaped(char* out, char c) {
  static constexpr char Digits[] = "0123456789abcdef";
  static constexpr std::string_view From = "\"\\\b\f\n\r\t", To = "\"\\bfnrt";
  *out++ = '\\';
  if (const size_t place = From.find(c); place != std::string_view::npos) {
    *out++ = To[place];
    return out;
  }
  std::memcpy(out, "u00", 3);
  out[3] = Digits[c >> 4 & 15];
  out[4] = Digits[c & 15];
  return out + 5;
}

// Writes into the string's own memory, which is larger than the text until the end. Every operation takes the place
// where the text ends and gives the next, so that it stays in a register; Room makes sure of the memory behind it.
class Writer {
 public:
  explicit Writer(std::string& text) : text(text), kept(text.size()) { end = text.data() + kept; }
  ~Writer() { text.resize(kept); }  // on an error the text is as it was

  void All(const Type& type, const void* value) { kept = Value(end, type, value) - text.data(); }

 private:
  char* Room(char* out, size_t size) {
    return static_cast<size_t>(end - out) >= size ? out : Grow(out, size);
  }
  char* Grow(char* out, size_t size) {
    const size_t used = out - text.data();
    text.resize(std::max(used * 2, used + size) + 512);
    end = text.data() + text.size();
    return text.data() + used;
  }

  char* Value(char* out, const Type& type, const void* value) {
    out = Room(out, MaxScalarLength + 2);
    switch (type.kind) {
      case Kind::Bool: return *static_cast<const bool*>(value) ? Copy(out, "true", 4) : Copy(out, "false", 5);
      case Kind::Int8: return Number(out, int{*static_cast<const int8_t*>(value)});
      case Kind::UInt8: return Number(out, int{*static_cast<const uint8_t*>(value)});
      case Kind::Int16: return Number(out, int{*static_cast<const int16_t*>(value)});
      case Kind::UInt16: return Number(out, int{*static_cast<const uint16_t*>(value)});
      case Kind::Int32: return Number(out, *static_cast<const int32_t*>(value));
      case Kind::UInt32: return Number(out, *static_cast<const uint32_t*>(value));
      case Kind::Int64: return Number(out, *static_cast<const int64_t*>(value));
      case Kind::UInt64: return Number(out, *static_cast<const uint64_t*>(value));
      case Kind::Float: return Fraction(out, *static_cast<const float*>(value), PutFloat);
      case Kind::Double: return Fraction(out, *static_cast<const double*>(value), PutDouble);
      case Kind::Text: {
        const Text& string = *static_cast<const Text*>(value);
        return string ? Quoted(out, string) : Copy(out, "null", 4);
      }
      case Kind::String: return Quoted(out, *static_cast<const std::string*>(value));
      case Kind::Guid: return Scalar(out, *static_cast<const Guid*>(value), PutGuid);
      case Kind::DateTime: return Scalar(out, *static_cast<const DateTime*>(value), PutDateTime);
      case Kind::Date: return Scalar(out, *static_cast<const Date*>(value), PutDate);
      case Kind::Duration: return Scalar(out, *static_cast<const TimeSpan*>(value), PutDuration);
      case Kind::Enum: return Member(out, static_cast<const EnumType&>(type), *static_cast<const uint32_t*>(value));
      case Kind::Id: return Quoted(out, IdText(static_cast<const IdType&>(type), value));
      case Kind::Record: return Record(out, static_cast<const RecordType&>(type), static_cast<const char*>(value));
      case Kind::Union: {
        const Union& choice = *static_cast<const Union*>(value);
        const Branch* branch = choice.GetBranch();
        if (!branch) throw WireError("Unknown " + std::string(static_cast<const UnionType&>(type).name) + " type: ");
        return Wrapped(out, branch->key, *branch->type, choice.Raw());
      }
      case Kind::Mixin: {
        const Mixin& mixin = *static_cast<const Mixin*>(value);
        if (!mixin) throw WireError("No value for " + std::string(static_cast<const MixinType&>(type).name));
        return Wrapped(out, mixin.GetFullClassName(), *mixin.Record(), mixin.Raw());
      }
      case Kind::Either: {
        const auto& either = static_cast<const EitherType&>(type);
        bool isRight;
        const void* side = either.get(value, isRight);
        return Wrapped(out, isRight ? "Success" : "Failure", isRight ? *either.right : *either.left, side);
      }
      case Kind::List: return List(out, static_cast<const ListType&>(type), value);
      case Kind::Map: return Map(out, static_cast<const MapType&>(type), value);
      case Kind::Void: return Copy(out, "{}", 2);
    }
    return out;
  }

  // ---- values of one piece, for which there is room ----

  template <class T>
  static char* Number(char* out, T number) {
    return std::to_chars(out, out + MaxScalarLength, number).ptr;
  }
  template <class T, class F>
  static char* Fraction(char* out, T value, F put) {
    if (std::isfinite(value)) return put(out, value);
    const std::string_view name = std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
    return Copy(out, name.data(), name.size());
  }
  template <class T, class F>
  static char* Scalar(char* out, const T& value, F put) {
    *out++ = '"';
    out = put(out, value);
    *out++ = '"';
    return out;
  }
  char* Member(char* out, const EnumType& type, uint32_t number) {
    if (number < type.count) return Quoted(out, type.members[number]);
    return Scalar(out, static_cast<int32_t>(number), Number<int32_t>);
  }

  char* Quoted(char* out, std::string_view string) {
    constexpr size_t Most = 4096;
    out = Room(out, 1);
    *out++ = '"';
    for (; string.size() > Most; string.remove_prefix(Most)) out = Escape(out, string.substr(0, Most));
    out = Escape(out, string);
    out = Room(out, 1);
    *out++ = '"';
    return out;
  }
  char* Escape(char* out, std::string_view string) {
    out = Room(out, string.size() * 6 + 1);  // every letter might become \u00XX
    const char* in = string.data();
    const char* const last = in + string.size();
    uint64_t bytes;
    while (in != last) {
      while (last - in >= 8 && (std::memcpy(&bytes, in, 8), ArePlain(bytes))) {
        std::memcpy(out, &bytes, 8);
        in += 8;
        out += 8;
      }
      for (int i = 0; i < 8 && in != last; ++i, ++in) {
        const bool isPlain = static_cast<uint8_t>(*in) >= 0x20 && *in != '"' && *in != '\\';
        if (isPlain) *out++ = *in;
        else out = Escaped(out, *in);
      }
    }
    return out;
  }

  // ---- values of many pieces ----

  char* Record(char* out, const RecordType& type, const char* record) {
    char before = '{';
    for (const Field* field = type.fields; field != type.fields + type.count; ++field) {
      const void* value = record + field->offset;
      if (field->isOptional) {
        value = field->optional ? field->optional->get(value) : *static_cast<const Text*>(value) ? value : nullptr;
        if (!value) continue;
      }
      out = Room(out, field->length + 1);
      *out++ = before;
      out = Copy(out, field->key, field->length);
      before = ',';
      out = Value(out, *field->type, value);
    }
    out = Room(out, 2);
    if (before == '{') *out++ = '{';
    *out++ = '}';
    return out;
  }

  char* Wrapped(char* out, std::string_view key, const Type& type, const void* value) {
    out = Room(out, key.size() + 4);
    *out++ = '{';
    *out++ = '"';
    out = Copy(out, key.data(), key.size());
    *out++ = '"';
    *out++ = ':';
    out = Room(Value(out, type, value), 1);
    *out++ = '}';
    return out;
  }

  char* List(char* out, const ListType& type, const void* list) {
    size_t count;
    const char* item = static_cast<const char*>(type.items(list, count));
    *out++ = '[';
    for (size_t i = 0; i < count; ++i, item += type.stride) {
      if (i > 0) *out++ = ',';
      out = Room(Value(out, *type.item, item), 1);
    }
    *out++ = ']';
    return out;
  }

  char* Map(char* out, const MapType& type, const void* map) {
    size_t count;
    const char* entry = static_cast<const char*>(type.entries(map, count));
    const bool isNumber = type.key->kind < Kind::Text;
    *out++ = '{';
    for (size_t i = 0; i < count; ++i, entry += type.stride) {
      if (i > 0) *out++ = ',';
      out = Room(out, MaxScalarLength + 2);
      if (isNumber) *out++ = '"';
      out = Room(Value(out, *type.key, entry), 2);
      if (isNumber) *out++ = '"';
      *out++ = ':';
      out = Room(Value(out, *type.value, entry + type.valueOffset), 1);
    }
    *out++ = '}';
    return out;
  }

  std::string& text;
  size_t kept;
  char* end;  // of the memory
};

}  // namespace

void Write(std::string& out, const Type& type, const void* value) { Writer(out).All(type, value); }

}  // namespace lumora::backend::wire
