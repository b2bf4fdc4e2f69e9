#include <charconv>
#include <cmath>
#include <cstring>

#include "backend/wire/codec.h"
#include "backend/wire/generated.h"
#include "backend/wire/scalars.h"
#include "base/json_text.h"

namespace lumora::backend::wire {
namespace {

// Short pieces: cheaper here than a call.
inline char* Copy(char* out, const char* in, size_t size) {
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
inline bool ArePlain(uint64_t bytes) {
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

// Every operation takes the place where the text ends and gives the next, so that it stays in a register; Room makes
// sure of the memory behind it. Each thread keeps its memory for the next text.
class Writer {
 public:
  Writer() : memory(std::move(kept)) { end = memory.data() + memory.size(); }
  ~Writer() {
    if (memory.size() <= MostKept) kept = std::move(memory);
  }

  std::string_view All(const Type& type, const void* value) {
    // Only inside another value is an unset union null.
    if (type.kind == Kind::Union && !*static_cast<const Union*>(value)) {
      throw WireError("Unknown " + std::string(static_cast<const UnionType&>(type).name) + " type: ");
    }
    const char* out = Value(memory.data(), type, value);
    return {memory.data(), static_cast<size_t>(out - memory.data())};
  }

 private:
  static constexpr size_t MostKept = 4 << 20;
  static thread_local std::string kept;

  char* Room(char* out, size_t size) { return static_cast<size_t>(end - out) >= size ? out : Grow(out, size); }
  [[gnu::noinline]] char* Grow(char* out, size_t size) {
    const size_t used = out - memory.data();
    memory.resize(std::max(memory.size() * 2, used + size) + 1024);
    end = memory.data() + memory.size();
    return memory.data() + used;
  }

  char* Value(char* out, const Type& type, const void* value) {
    out = Room(out, MaxScalarLength + 2);
    switch (type.kind) {
      case Kind::Bool:
        return *static_cast<const bool*>(value) ? Copy(out, "true", 4) : Copy(out, "false", 5);
      case Kind::Int8:
        return Number(out, int{*static_cast<const int8_t*>(value)});
      case Kind::UInt8:
        return Number(out, int{*static_cast<const uint8_t*>(value)});
      case Kind::Int16:
        return Number(out, int{*static_cast<const int16_t*>(value)});
      case Kind::UInt16:
        return Number(out, int{*static_cast<const uint16_t*>(value)});
      case Kind::Int32:
        return Number(out, *static_cast<const int32_t*>(value));
      case Kind::UInt32:
        return Number(out, *static_cast<const uint32_t*>(value));
      case Kind::Int64:
        return Number(out, *static_cast<const int64_t*>(value));
      case Kind::UInt64:
        return Number(out, *static_cast<const uint64_t*>(value));
      case Kind::Float:
        return Fraction(out, *static_cast<const float*>(value), PutFloat);
      case Kind::Double:
        return Fraction(out, *static_cast<const double*>(value), PutDouble);
      case Kind::Text: {
        const Text& string = *static_cast<const Text*>(value);
        return string ? Quoted(out, string) : Copy(out, "null", 4);
      }
      case Kind::String:
        return Quoted(out, *static_cast<const std::string*>(value));
      case Kind::Guid:
        return Scalar(out, *static_cast<const Guid*>(value), PutGuid);
      case Kind::DateTime:
        return Scalar(out, *static_cast<const DateTime*>(value), PutDateTime);
      case Kind::Date:
        return Scalar(out, *static_cast<const Date*>(value), PutDate);
      case Kind::Duration:
        return Scalar(out, *static_cast<const TimeSpan*>(value), PutDuration);
      case Kind::Enum:
        return Member(out, static_cast<const EnumType&>(type), *static_cast<const uint32_t*>(value));
      case Kind::Id:
        return Quoted(out, IdText(static_cast<const IdType&>(type), value));
      case Kind::Record:
        return Record(out, static_cast<const RecordType&>(type), static_cast<const char*>(value));
      case Kind::Union:
        return Choice(out, *static_cast<const Union*>(value));
      case Kind::Mixin:
        return AnyRecord(out, static_cast<const MixinType&>(type), *static_cast<const Mixin*>(value));
      case Kind::Either:
        return Side(out, static_cast<const EitherType&>(type), value);
      case Kind::List:
        return List(out, static_cast<const ListType&>(type), value);
      case Kind::Map:
        return Map(out, static_cast<const MapType&>(type), value);
      case Kind::Void:
        return Copy(out, "{}", 2);
    }
    return out;
  }

  // ---- values of one piece, for which there is room ----

  template <class T>
  [[gnu::noinline]] static char* Number(char* out, T number) {
    return std::to_chars(out, out + MaxScalarLength, number).ptr;
  }
  template <class T, class F>
  [[gnu::noinline]] static char* Fraction(char* out, T value, F put) {
    if (std::isfinite(value)) return put(out, value);
    const std::string_view name = std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"";
    return Copy(out, name.data(), name.size());
  }
  template <class T, class F>
  [[gnu::noinline]] static char* Scalar(char* out, const T& value, F put) {
    *out++ = '"';
    out = put(out, value);
    *out++ = '"';
    return out;
  }
  [[gnu::noinline]] char* Member(char* out, const EnumType& type, uint32_t number) {
    if (number < type.count) return Quoted(out, type.members[number]);
    return Scalar(out, static_cast<int32_t>(number), Number<int32_t>);
  }

  [[gnu::noinline]] char* Quoted(char* out, std::string_view string) {
    constexpr size_t Most = 4096;
    out = Room(out, std::min(string.size(), Most) * 6 + 2);  // every letter might become \u00XX
    *out++ = '"';
    for (; string.size() > Most; string.remove_prefix(Most)) {
      out = Room(Escape(out, string.data(), Most), Most * 6 + 2);
    }
    out = Escape(out, string.data(), string.size());
    *out++ = '"';
    return out;
  }
  static char* Escape(char* out, const char* in, size_t size) {
    uint64_t bytes;
    for (; size >= 8; size -= 8, in += 8) {
      std::memcpy(&bytes, in, 8);
      if (ArePlain(bytes)) {
        std::memcpy(out, &bytes, 8);
        out += 8;
      } else {
        out = EscapeSlowly(out, in, 8);
      }
    }
    if (size >= 4) {
      uint32_t first, last;  // they may overlap
      std::memcpy(&first, in, 4);
      std::memcpy(&last, in + size - 4, 4);
      if (!ArePlain(uint64_t{last} << 32 | first)) return EscapeSlowly(out, in, size);
      std::memcpy(out, &first, 4);
      std::memcpy(out + size - 4, &last, 4);
      return out + size;
    }
    return EscapeSlowly(out, in, size);
  }
  static char* EscapeSlowly(char* out, const char* in, size_t size) {
    for (const char* const end = in + size; in != end; ++in) {
      const bool isPlain = static_cast<uint8_t>(*in) >= 0x20 && *in != '"' && *in != '\\';
      if (isPlain)
        *out++ = *in;
      else
        out = Escaped(out, *in);
    }
    return out;
  }

  // ---- values of many pieces ----

  [[gnu::noinline]] char* Record(char* out, const RecordType& type, const char* record) {
    char before = '{';
    for (const Field* field = type.fields; field != type.fields + type.count; ++field) {
      const void* value = record + field->offset;
      if (field->isOptional) {
        value = field->optional ? field->optional->get(value) : *static_cast<const Text*>(value) ? value : nullptr;
        if (!value) continue;
      }
      out = Room(out, field->key.length + 1);
      *out++ = before;
      out = Copy(out, field->key.text, field->key.length);
      before = ',';
      const bool isText = field->type->kind == Kind::Text && *static_cast<const Text*>(value);
      out = isText ? Quoted(out, *static_cast<const Text*>(value)) : Value(out, *field->type, value);
    }
    out = Room(out, 2);
    if (before == '{') *out++ = '{';
    *out++ = '}';
    return out;
  }

  [[gnu::noinline]] char* Wrapped(char* out, std::string_view key, const Type& type, const void* value) {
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

  [[gnu::noinline]] char* Choice(char* out, const Union& choice) {
    const Branch* branch = choice.GetBranch();
    if (!branch) return Copy(out, "null", 4);
    out = Room(out, branch->key.length + 1);
    *out++ = '{';
    out = Copy(out, branch->key.text, branch->key.length);
    out = Room(Value(out, *branch->type, choice.Raw()), 1);
    *out++ = '}';
    return out;
  }
  [[gnu::noinline]] char* AnyRecord(char* out, const MixinType& type, const Mixin& mixin) {
    if (!mixin) throw WireError("No value for " + std::string(type.name));
    return Wrapped(out, mixin.GetFullClassName(), *mixin.Record(), mixin.Raw());
  }
  [[gnu::noinline]] char* Side(char* out, const EitherType& type, const void* either) {
    bool isRight;
    const void* side = type.get(either, isRight);
    return Wrapped(out, isRight ? "Success" : "Failure", isRight ? *type.right : *type.left, side);
  }

  [[gnu::noinline]] char* List(char* out, const ListType& type, const void* list) {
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

  [[gnu::noinline]] char* Map(char* out, const MapType& type, const void* map) {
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

  std::string memory;
  char* end;  // of the memory
};

thread_local std::string Writer::kept;

}  // namespace

void Write(std::string& out, const Type& type, const void* value) {
  Writer writer;
  const std::string_view json = writer.All(type, value);
  if (IsUtf8(json))
    out += json;
  else
    out += MendUtf8(json);
}

}  // namespace lumora::backend::wire
