#pragma once

#include <string>

#include "backend/wire/type.h"

namespace lumora::backend::wire {

// Any value, kept as its text, for who reads the parts of an answer one by one. It is never written or sent.
struct Unread {
  std::string Json;
  static constexpr Type wireType{Kind::Void};
};

}  // namespace lumora::backend::wire
