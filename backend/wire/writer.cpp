#include <charconv>
#include <cmath>
#include <cstring>

#include "backend/wire/codec.h"
#include "backend/wire/generated.h"
#include "backend/wire/scalars.h"

namespace lumora::backend::wire {
namespace {

// Writes into the string's own memory, past its end as far as is reserved.
class Writer {
 public:
  explicit Writer(std::string& out) : text(out), used(out.size()), kept(used) {}
  ~Writer() { text.resize(kept); }
  void Keep() { kept = used; }  // else the text ends up as it was

  void Value(const Type& type, const void* value) {
    switch (type.kind) {
      case Kind::Bool: Raw(*static_cast<const bool*>(value) ? "true" : "false"); break;
      case Kind::Int8: Number<int>(*static_cast<const int8_t*>(value)); break;
      case Kind::UInt8: Number<int>(*static_cast<const uint8_t*>(value)); break;
      case Kind::Int16: Number<int>(*static_cast<const int16_t*>(value)); break;
      case Kind::UInt16: Number<int>(*static_cast<const uint16_t*>(value)); break;
      case Kind::Int32: Number(*static_cast<const int32_t*>(value)); break;
      case Kind::UInt32: Number(*static_cast<const uint32_t*>(value)); break;
      case Kind::Int64: Number(*static_cast<const int64_t*>(value)); break;
      case Kind::UInt64: Number(*static_cast<const uint64_t*>(value)); break;
      case Kind::Float: Fraction(*static_cast<const float*>(value), PutFloat); break;
      case Kind::Double: Fraction(*static_cast<const double*>(value), PutDouble); break;
      case Kind::Text: {
        const Text& string = *static_cast<const Text*>(value);
        string ? Quoted(string) : Raw("null");
        break;
      }
      case Kind::String: Quoted(*static_cast<const std::string*>(value)); break;
      case Kind::Guid: Scalar<true>(*static_cast<const Guid*>(value), PutGuid); break;
      case Kind::DateTime: Scalar<true>(*static_cast<const DateTime*>(value), PutDateTime); break;
      case Kind::Date: Scalar<true>(*static_cast<const Date*>(value), PutDate); break;
      case Kind::Duration: Scalar<true>(*static_cast<const TimeSpan*>(value), PutDuration); break;
      case Kind::Enum: Member(static_cast<const EnumType&>(type), *static_cast<const uint32_t*>(value)); break;
      case Kind::Id: Quoted(IdText(static_cast<const IdType&>(type), value)); break;
      case Kind::Record: Record(static_cast<const RecordType&>(type), static_cast<const char*>(value)); break;
      case Kind::Union: {
        const Union& choice = *static_cast<const Union*>(value);
        const Branch* branch = choice.GetBranch();
        if (!branch) throw WireError(std::string("Unknown ") + static_cast<const UnionType&>(type).name + " type: ");
        Wrapped(branch->key, *branch->type, choice.Raw());
        break;
      }
      case Kind::Mixin: {
        const Mixin& mixin = *static_cast<const Mixin*>(value);
        if (!mixin) throw WireError(std::string("No value for ") + static_cast<const MixinType&>(type).name);
        Wrapped(mixin.GetFullClassName(), *mixin.Record(), mixin.Raw());
        break;
      }
      case Kind::Either: {
        const auto& either = static_cast<const EitherType&>(type);
        bool isRight;
        const void* side = either.get(value, isRight);
        Wrapped(isRight ? "Success" : "Failure", isRight ? *either.right : *either.left, side);
        break;
      }
      case Kind::List: {
        const auto& list = static_cast<const ListType&>(type);
        size_t count;
        const char* item = static_cast<const char*>(list.items(value, count));
        Put('[');
        for (size_t i = 0; i < count; ++i, item += list.stride) {
          if (i > 0) Put(',');
          Value(*list.item, item);
        }
        Put(']');
        break;
      }
      case Kind::Map: {
        const auto& map = static_cast<const MapType&>(type);
        size_t count;
        const char* entry = static_cast<const char*>(map.entries(value, count));
        Put('{');
        for (size_t i = 0; i < count; ++i, entry += map.stride) {
          if (i > 0) Put(',');
          Key(*map.key, entry);
          Put(':');
          Value(*map.value, entry + map.valueOffset);
        }
        Put('}');
        break;
      }
      case Kind::Void: Raw("{}"); break;
    }
  }

 private:
  char* Reserve(size_t size) {
    if (used + size > text.size()) text.resize(std::max(text.size() * 2, used + size + 256));
    return text.data() + used;
  }
  void Put(char c) {
    *Reserve(1) = c;
    ++used;
  }
  void Raw(std::string_view json) {
    std::memcpy(Reserve(json.size()), json.data(), json.size());
    used += json.size();
  }

  template <class T>
  void Number(T number) {
    char* out = Reserve(MaxScalarLength);
    used += std::to_chars(out, out + MaxScalarLength, number).ptr - out;
  }
  template <bool isQuoted, class T, class F>
  void Scalar(const T& value, F put) {
    char* const out = Reserve(MaxScalarLength + 2);
    char* end = out;
    if (isQuoted) *end++ = '"';
    end = put(end, value);
    if (isQuoted) *end++ = '"';
    used += end - out;
  }
  template <class T, class F>
  void Fraction(T value, F put) {
    if (std::isfinite(value)) Scalar<false>(value, put);
    else Raw(std::isnan(value) ? "\"NaN\"" : value > 0 ? "\"Infinity\"" : "\"-Infinity\"");
  }

  void Member(const EnumType& type, uint32_t number) {
    Put('"');
    number < type.count ? Raw(type.members[number]) : Number(static_cast<int32_t>(number));
    Put('"');
  }

  void Key(const Type& type, const void* key) {
    const bool isNumber = type.kind < Kind::Text;
    if (isNumber) Put('"');
    Value(type, key);
    if (isNumber) Put('"');
  }

  void Wrapped(std::string_view key, const Type& type, const void* value) {
    Raw("{\"");
    Raw(key);
    Raw("\":");
    Value(type, value);
    Put('}');
  }

  void Record(const RecordType& type, const char* record) {
    char before = '{';
    for (const Field* field = type.fields; field != type.fields + type.count; ++field) {
      const void* value = record + field->offset;
      if (field->isOptional) {
        value = field->optional ? field->optional->get(value) : *static_cast<const Text*>(value) ? value : nullptr;
        if (!value) continue;
      }
      char* out = Reserve(field->length + 1);
      *out = before;
      std::memcpy(out + 1, field->key, field->length);
      used += field->length + 1;
      before = ',';
      Value(*field->type, value);
    }
    if (before == '{') Put('{');
    Put('}');
  }

  static bool IsPlain(char c) { return static_cast<uint8_t>(c) >= 0x20 && c != '"' && c != '\\'; }

  // Whether all eight bytes may stand in a JSON text as they are.
  static bool ArePlain(uint64_t bytes) {
    constexpr uint64_t ones = 0x0101010101010101, tops = 0x8080808080808080;
    const auto hasZero = [](uint64_t word) { return (word - ones) & ~word & tops; };
    return !(hasZero(bytes ^ (ones * '"')) | hasZero(bytes ^ (ones * '\\')) | ((bytes - ones * 0x20) & ~bytes & tops));
  }

  void Quoted(std::string_view string) {
    constexpr size_t Most = 4096;
    Put('"');
    for (; string.size() > Most; string.remove_prefix(Most)) Escape(string.substr(0, Most));
    Escape(string);
    Put('"');
  }

  void Escape(std::string_view string) {
    char* const start = Reserve(string.size() * 6);  // every letter might become \u00XX
    char* out = start;
    const char* in = string.data();
    const char* const end = in + string.size();
    while (in != end) {
      uint64_t bytes;
      while (end - in >= 8 && (std::memcpy(&bytes, in, 8), ArePlain(bytes))) {
        std::memcpy(out, &bytes, 8);
        in += 8;
        out += 8;
      }
      for (int i = 0; i < 8 && in != end; ++i, ++in) {
        if (IsPlain(*in)) *out++ = *in;
        else out = Escaped(out, *in);
      }
    }
    used += out - start;
  }

  static char* Escaped(char* out, char c) {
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

  std::string& text;
  size_t used, kept;
};

}  // namespace

void Write(std::string& out, const Type& type, const void* value) {
  Writer writer(out);
  writer.Value(type, value);
  writer.Keep();
}

}  // namespace lumora::backend::wire
