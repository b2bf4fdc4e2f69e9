/*
 * Deep copies values that are known only by their type tables: a switch on the kind either assigns
 * a plain value or walks what is inside and calls itself for each piece. Records and ids go field
 * by field at the tables' offsets. A mixin comes back here through its copy constructor, which
 * clones the record it owns. The same field walk also moves the members that two different records
 * share. The target must be a constructed value other than the source, since lists and maps clear
 * it first.
 */
#include <algorithm>
#include <span>

#include "backend/wire/generated.h"

namespace lumora::backend::wire {
namespace {

// One offset serves both sides, so from and to must have the same layout, the one that the fields
// describe.
void CopyFields(const Field* fields, int count, const void* from, void* to) {
  for (const Field* field = fields; field != fields + count; ++field) {
    const void* value = static_cast<const char*>(from) + field->offset;
    void* place = static_cast<char*>(to) + field->offset;
    if (field->optional) {
      value = field->optional->get(value);
      if (!value) {
        // Without this, a value left in the target from before would survive the copy.
        field->optional->reset(place);
        continue;
      }
      place = field->optional->emplace(place);
    }
    Copy(*field->type, value, place);
  }
}

template <class T>
void Assign(const void* from, void* to) {
  *static_cast<T*>(to) = *static_cast<const T*>(from);
}

}  // namespace

void Copy(const Type& type, const void* from, void* to) {
  switch (type.kind) {
    // Signedness does not matter to an assignment, so integers are grouped by width alone; an enum
    // counts as 32 bits.
    case Kind::Bool:
    case Kind::Int8:
    case Kind::UInt8:
      Assign<uint8_t>(from, to);
      break;
    case Kind::Int16:
    case Kind::UInt16:
      Assign<uint16_t>(from, to);
      break;
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Enum:
      Assign<uint32_t>(from, to);
      break;
    case Kind::Int64:
    case Kind::UInt64:
      Assign<uint64_t>(from, to);
      break;
    case Kind::Float:
      Assign<float>(from, to);
      break;
    case Kind::Double:
      Assign<double>(from, to);
      break;
    case Kind::Text:
      Assign<Text>(from, to);
      break;
    case Kind::String:
      Assign<std::string>(from, to);
      break;
    case Kind::Guid:
      Assign<Guid>(from, to);
      break;
    case Kind::DateTime:
      Assign<DateTime>(from, to);
      break;
    case Kind::Date:
      Assign<Date>(from, to);
      break;
    case Kind::Duration:
      Assign<TimeSpan>(from, to);
      break;
    case Kind::Union:
      Assign<Union>(from, to);
      break;
    case Kind::Mixin:
      Assign<Mixin>(from, to);
      break;
    case Kind::Void:
      break;
    case Kind::Id: {
      const auto& id = static_cast<const IdType&>(type);
      CopyFields(id.parts, id.count, from, to);
      break;
    }
    case Kind::Record: {
      const auto& record = static_cast<const RecordType&>(type);
      CopyFields(record.fields, record.count, from, to);
      break;
    }
    case Kind::List: {
      const auto& list = static_cast<const ListType&>(type);
      size_t count;
      const char* item = static_cast<const char*>(list.items(from, count));
      // Needed because append only adds at the end.
      list.clear(to);
      for (; count > 0; --count, item += list.stride) Copy(*list.item, item, list.append(to));
      break;
    }
    case Kind::Map: {
      const auto& map = static_cast<const MapType&>(type);
      size_t count;
      const char* entry = static_cast<const char*>(map.entries(from, count));
      map.clear(to);
      // The entry's own address goes to add as the key; the value lies valueOffset bytes further
      // on.
      for (; count > 0; --count, entry += map.stride) Copy(*map.value, entry + map.valueOffset, map.add(to, entry));
      break;
    }
    case Kind::Either: {
      const auto& either = static_cast<const EitherType&>(type);
      bool isRight;
      // Has to come before the call below, since it also sets isRight, which picks the type and
      // the side to build.
      const void* side = either.get(from, isRight);
      Copy(isRight ? *either.right : *either.left, side, either.reset(to, isRight));
      break;
    }
  }
}

// Both records must have every field of shared, matched by name, because find does not expect a
// miss.
void CopyShared(const RecordType& shared, const RecordType& fromType, const void* from, const RecordType& toType,
                void* to) {
  const auto find = [](const RecordType& type, const Field& wanted) -> const Field& {
    return *std::find_if(type.fields, type.fields + type.count,
                         [&](const Field& field) { return field.Name() == wanted.Name(); });
  };
  for (const Field& field : std::span(shared.fields, shared.count)) {
    Field moved = find(fromType, field);
    const void* source = static_cast<const char*>(from) + moved.offset;
    void* target = static_cast<char*>(to) + find(toType, field).offset;
    // CopyFields adds one offset to both sides, but here they differ: with a member at 8 in one
    // record and 24 in the other, source and target already point there, so what is left to add is
    // 0.
    moved.offset = 0;
    CopyFields(&moved, 1, source, target);
  }
}

void CopyShared(const RecordType& shared, const Mixin& from, const RecordType& toType, void* to) {
  if (!from) throw WireError("No value for " + std::string(shared.package));
  CopyShared(shared, *from.Record(), from.Raw(), toType, to);
}

// The caller owns the copy and frees it through the same life, as Mixin's destructor does.
void* Clone(const Type& type, const Life& life, const void* value) {
  void* copy = life.make();
  Copy(type, value, copy);
  return copy;
}

}  // namespace lumora::backend::wire
