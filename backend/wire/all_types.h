// Every generated type by name, to test the codec on all of them. Only test programs link this list.
#pragma once

#include <span>

#include "backend/wire/type.h"

namespace lumora::backend::wire {

struct AnyType {
  const char* name;
  const Type* type;
  const Life* life;
};

// One list for each package.
extern const std::span<const std::span<const AnyType>> allTypes;

}  // namespace lumora::backend::wire
