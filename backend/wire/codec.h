// JSON text to typed values and back.
#pragma once

#include <string>
#include <string_view>

#include "backend/wire/type.h"

namespace lumora::backend {

namespace wire {

// Both ways, U+FFFD takes the place of what is not UTF-8.

// Appends the value's JSON, in one line. Throws WireError for a value that has no JSON form (an empty mixin value).
void Write(std::string& out, const Type& type, const void* value);

// Reads the whole text into a fresh value. Throws WireError when it does not fit; the value is then half read.
void Read(std::string_view json, const Type& type, void* value);

}  // namespace wire

template <class T>
std::string ToJson(const T& value) {
  std::string json;
  wire::Write(json, *wire::TypeOf<T>(), &value);
  return json;
}

template <class T>
T FromJson(std::string_view json) {
  T value{};
  wire::Read(json, *wire::TypeOf<T>(), &value);
  return value;
}

}  // namespace lumora::backend
