#pragma once
#include "engine/objects/describe.h"

namespace lumora {

// The saved profile holds enumerations as numbers, not by their names:
//
//   template <> struct FieldTraits<AudioVolume> : SavedAsNumber<AudioVolume> {};
template <class E>
struct SavedAsNumber {
  static void Read(E& field, const Json& json, FieldReader&) { field = static_cast<E>(json.Int64()); }
  static void Write(const E& field, JsonWriter& out) { out.Int(static_cast<int64_t>(field)); }
};

}  // namespace lumora
