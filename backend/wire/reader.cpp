/*
 * Parses a JSON text in one pass and writes it straight into memory laid out as a Type table says.
 * Read makes sure of valid UTF-8 and starts a Reader, whose Value chooses by kind and is called
 * again by lists, maps, unions and records for what they hold. They share the place in the text,
 * the depth count and the flag for loose date-times. A key from String() lives only until the next
 * String(), so it is used up before the value behind it is read. Errors leave as WireError, with
 * the target possibly half filled.
 */
#include <cstring>
#include <span>
#include <utility>

#include "backend/wire/codec.h"
#include "backend/wire/generated.h"
#include "backend/wire/scalars.h"
#include "backend/wire/scanner.h"
#include "backend/wire/unread.h"
#include "base/json_text.h"
#include "base/text.h"

namespace lumora::backend::wire {
namespace {

// Goes through the text once and puts each value where its table says.
class Reader : Scanner {
 public:
  using Scanner::Scanner;

  void All(const Type& type, void* out) {
    Value(type, out);
    Blanks();
    // In "1 2" the value ends before the blank, so this fails at character 3.
    if (next != end) Fail("the end of the text");
  }

 private:
  // The kind alone chooses the cast, so out must point to an existing object of the C++ type that
  // the table describes.
  void Value(const Type& type, void* out) {
    switch (type.kind) {
      case Kind::Bool:
        // TakeWord compares at the very next character and passes no blanks itself.
        Blanks();
        if (TakeWord("true"))
          *static_cast<bool*>(out) = true;
        else if (TakeWord("false"))
          *static_cast<bool*>(out) = false;
        else
          Fail("true or false");
        break;
      case Kind::Int8:
        Number<int8_t>(out);
        break;
      case Kind::UInt8:
        Number<uint8_t>(out);
        break;
      case Kind::Int16:
        Number<int16_t>(out);
        break;
      case Kind::UInt16:
        Number<uint16_t>(out);
        break;
      case Kind::Int32:
        Number<int32_t>(out);
        break;
      case Kind::UInt32:
        Number<uint32_t>(out);
        break;
      case Kind::Int64:
        Number<int64_t>(out);
        break;
      case Kind::UInt64:
        Number<uint64_t>(out);
        break;
      case Kind::Float:
        Fraction<float>(out);
        break;
      case Kind::Double:
        Fraction<double>(out);
        break;
      case Kind::Text:
        String(*static_cast<Text*>(out));
        break;
      // Loose where the nearest record was read by Fill, strict where it was read by Record.
      case Kind::DateTime:
        *static_cast<DateTime*>(out) = anyDateTime ? ReadAnyDateTime(String()) : ReadDateTime(String());
        break;
      case Kind::Date:
        *static_cast<Date*>(out) = ReadDate(String());
        break;
      case Kind::Duration:
        *static_cast<TimeSpan*>(out) = ReadDuration(String());
        break;
      case Kind::String:
      case Kind::Guid:
      case Kind::Enum:
      case Kind::Id:
        ReadKey(String(), type, out);
        break;
      case Kind::Record:
        Record(static_cast<const RecordType&>(type), static_cast<char*>(out));
        break;
      case Kind::Union:
        Choice(static_cast<const UnionType&>(type), *static_cast<Union*>(out));
        break;
      case Kind::Mixin:
        AnyRecord(static_cast<const MixinType&>(type), *static_cast<Mixin*>(out));
        break;
      case Kind::Either:
        Side(static_cast<const EitherType&>(type), out);
        break;
      case Kind::List:
        List(static_cast<const ListType&>(type), out);
        break;
      case Kind::Map:
        Map(static_cast<const MapType&>(type), out);
        break;
      // Unread is told from the other empty types by the address of its table. It keeps the raw
      // JSON, while the others have theirs checked and passed over.
      case Kind::Void:
        &type == &Unread::wireType ? Keep(*static_cast<Unread*>(out)) : Skip();
        break;
    }
  }

  [[gnu::noinline]] void Keep(Unread& value) {
    // Skip passes blanks itself, so those that still stand before the value go into Json too.
    const char* const first = next;
    Skip();
    value.Json.assign(first, next);
  }

  [[gnu::noinline]] void List(const ListType& type, void* list) {
    const Level level(*this);
    Expect('[');
    // Comes before the test for the bracket, so that "[]" also drops what the list held.
    type.clear(list);
    if (Take(']')) return;
    do Value(*type.item, type.append(list));
    while (Take(','));
    Expect(']');
  }

  [[gnu::noinline]] void Map(const MapType& type, void* map) {
    const Level level(*this);
    Expect('{');
    type.clear(map);
    if (Take('}')) return;
    size_t expected = 0, count;
    do {
      void* value = type.addText(map, String());
      // Of two equal texts the later value holds, but numbers such as "7" and "07" contradict each other.
      type.entries(map, count);
      // A key that was there already leaves count behind expected. With number keys,
      // {"7":1,"07":2} gives count 1 and expected 1, then count 1 and expected 2, which fails.
      if (count != ++expected && type.key->kind != Kind::String && type.key->kind != Kind::Enum) Fail("another key");
      Expect(':');
      Value(*type.value, value);
    } while (Take(','));
    Expect('}');
  }

  // Of an object whose first key says what it holds, the further keys do not count.
  void EndOfOneKey() {
    while (Take(',')) SkipMember();
    Expect('}');
  }

  [[gnu::noinline]] void Choice(const UnionType& type, Union& choice) {
    const Level level(*this);
    Expect('{');
    // TakeKey compares raw characters, closing quotation mark and colon included, so blanks must
    // be gone first.
    Blanks();
    const Branch* const last = type.branches + type.count;
    const Branch* branch = type.branches;
    while (branch != last && !TakeKey(branch->key)) ++branch;
    if (branch == last) {  // written in another way, or unknown
      // A key with an escaped letter, or with a blank before its colon, ends up here and is
      // compared by its plain name.
      const std::string_view key = String();
      for (branch = type.branches; branch != last && key != branch->key.Name();) ++branch;
      if (branch == last) throw WireError("Unknown " + std::string(type.name) + " type: " + std::string(key));
      Expect(':');
    }
    Value(*branch->type, choice.Reset(*branch));
    EndOfOneKey();
  }

  [[gnu::noinline]] void AnyRecord(const MixinType& type, Mixin& mixin) {
    const Level level(*this);
    Expect('{');
    // Create comes first, because Record() and Raw() below give the table and the memory of what
    // it made.
    mixin.Create(type, String());
    Expect(':');
    Fill(*mixin.Record(), static_cast<char*>(mixin.Raw()));
    EndOfOneKey();
  }

  [[gnu::noinline]] void Side(const EitherType& type, void* either) {
    const Level level(*this);
    Expect('{');
    const std::string_view key = String();
    // Settled before the value is read, because reading it may overwrite the buffer that key
    // points into.
    const bool isRight = key == "Success";
    if (!isRight && key != "Failure") throw WireError("Unknown either Either<L, R> type: " + std::string(key));
    Expect(':');
    Value(isRight ? *type.right : *type.left, type.reset(either, isRight));
    EndOfOneKey();
  }

  // ---- records ----

  [[gnu::noinline]] void Record(const RecordType& type, char* record) {
    // A type without fields takes any well-formed value, even null or 7, and not just an object.
    if (type.count == 0) return Skip();
    const Level level(*this);
    // A record inside a mixin value is strict again, and the outer setting returns at its end. An
    // error skips that, but it ends the Reader as well.
    const bool outerAnyDateTime = std::exchange(anyDateTime, false);
    // One bit for each field, so a table can have at most 64.
    uint64_t seen = 0;
    Expect('{');
    if (!Take('}')) {
      const Field* field = type.fields;
      const Field* const last = type.fields + type.count;
      do {
        // Keys mostly come in the order of the table and without blanks.
        Blanks();
        if (field != last && TakeKey(field->key)) {
          seen |= ReadField(*field, record, seen, field - type.fields);
          ++field;
          // In a do-while loop this goes on to the test for a comma, not past it.
          continue;
        }
        // With fields a, b, c and the keys c, a, b, the search finds c from a on, then a by
        // starting over, and b is again the expected key.
        const Field* found = Find(type, field, String());
        Expect(':');
        if (!found) {
          Skip();
          continue;
        }
        seen |= ReadField(*found, record, seen, found - type.fields);
        field = found + 1;
      } while (Take(','));
      Expect('}');
    }
    anyDateTime = outerAnyDateTime;
    // Runs after the last member, as keys may come in any order. A null for a text or an optional
    // field has set its bit and counts as given. The error names the first gap in table order.
    for (int i = 0; i < type.count; ++i) {
      if (type.fields[i].isOptional || seen >> i & 1) continue;
      throw WireError('"' + std::string(type.fields[i].Name()) + "\" of " + std::string(type.Name()) + " is missing");
    }
  }

  // Looks from the likeliest place on, once around.
  static const Field* Find(const RecordType& type, const Field* from, std::string_view key) {
    const Field* const last = type.fields + type.count;
    for (const Field* field = from; field != last; ++field) {
      if (field->Name() == key) return field;
    }
    // When from is the end of the table, the loop above does nothing and this one goes through
    // every field.
    for (const Field* field = type.fields; field != from; ++field) {
      if (field->Name() == key) return field;
    }
    return nullptr;
  }

  // Gives the field's bit.
  uint64_t ReadField(const Field& field, char* record, uint64_t seen, size_t index) {
    const uint64_t bit = uint64_t{1} << index;
    void* value = record + field.offset;
    if (field.optional) {
      TakeNull() ? field.optional->reset(value) : Value(*field.type, field.optional->emplace(value));
    } else if (field.type->kind == Kind::Text) {
      String(*static_cast<Text*>(value));
    } else {
      // Record leaves fields untouched that its text does not name. Without this,
      // {"r":{"x":1},"r":{}} would keep the x of the first r if x is optional.
      if (seen & bit) Forget(*field.type, value);
      Value(*field.type, value);
    }
    return bit;
  }

  // Of two members with one key the later holds: nothing of the earlier may stay in a record.
  static void Forget(const Type& type, void* value) {
    // Other kinds are replaced as they are read: lists and maps are cleared first, unions and
    // eithers reset.
    if (type.kind != Kind::Record) return;
    const auto& record = static_cast<const RecordType&>(type);
    for (const Field& field : std::span(record.fields, record.count)) {
      char* const member = static_cast<char*>(value) + field.offset;
      if (field.optional)
        field.optional->reset(member);
      else if (field.type->kind == Kind::Text)
        *reinterpret_cast<Text*>(member) = Text();
      else
        Forget(*field.type, member);
    }
  }

  // The record of a mixin value: keys match in any case, and what is missing or null stays as it was made.
  [[gnu::noinline]] void Fill(const RecordType& type, char* record) {
    if (type.count == 0) return Skip();
    const Level level(*this);
    Expect('{');
    if (Take('}')) return;
    // Set only after the early returns, so that each way out of here without an error puts the old
    // setting back.
    const bool outerAnyDateTime = std::exchange(anyDateTime, true);
    do {
      const std::string_view key = String();
      // An exact match goes first; only without one does the loop below take the first name that
      // differs just in case.
      const Field* field = Find(type, type.fields, key);
      for (int i = 0; !field && i < type.count; ++i) {
        if (EqualsIgnoreCase(type.fields[i].Name(), key)) field = &type.fields[i];
      }
      Expect(':');
      // Null is passed over before ReadField could reset an optional. All bits are given as seen,
      // so a record member is emptied before it is read, even the first time.
      if (!field)
        Skip();
      else if (!TakeNull())
        ReadField(*field, record, ~uint64_t{0}, field - type.fields);
    } while (Take(','));
    Expect('}');
    anyDateTime = outerAnyDateTime;
  }

  bool anyDateTime = false;  // in the members of a mixin value
};

}  // namespace

void Read(std::string_view json, const Type& type, void* value) {
  // One look at the whole costs far less than one at each text in it.
  if (IsUtf8(json)) return Reader(json).All(type, value);
  // Needs a name of its own: the Reader keeps pointers into the text, which must live until All is
  // done.
  const std::string mended = MendUtf8(json);
  Reader(mended).All(type, value);
}

}  // namespace lumora::backend::wire
