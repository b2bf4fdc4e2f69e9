// What the headers of the generated packages build on.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/wire/all_types.h"
#include "backend/wire/call.h"
#include "backend/wire/mixin.h"
#include "backend/wire/names.h"
#include "backend/wire/type.h"
#include "backend/wire/union.h"

// Short names for generated code, where members such as DateTime may hide a type.
namespace lumora::backend::wire {

using DateTime = lumora::DateTime;
using Duration = lumora::TimeSpan;
using Guid = lumora::Guid;
template <class K, class V>
using Map = OrderedMap<K, V>;

}  // namespace lumora::backend::wire

// Rows of the generated tables. Only an optional text has to say that it is optional.
#define WIRE_KEY(key) \
  ::lumora::backend::wire::Key { "\"" key "\":", sizeof(key) + 2 }
#define WIRE_FIELD(Class, member, key) \
  ::lumora::backend::wire::Member<decltype(Class::member)>::Row(WIRE_KEY(key), offsetof(Class, member), false)
#define WIRE_OPTIONAL(Class, member, key) \
  ::lumora::backend::wire::Member<decltype(Class::member)>::Row(WIRE_KEY(key), offsetof(Class, member), true)
#define WIRE_BRANCH(Class, key)                                               \
  {                                                                           \
    WIRE_KEY(key), ::lumora::backend::wire::TypeOf<decltype(Class::Value)>(), \
        &::lumora::backend::wire::lifeOf<decltype(Class::Value)>              \
  }
#define WIRE_ANY(Class)                                                    \
  {                                                                        \
#Class, ::lumora::backend::wire::TypeOf < ::lumora::backend::Class>(), \
        &::lumora::backend::wire::lifeOf < ::lumora::backend::Class>       \
  }
