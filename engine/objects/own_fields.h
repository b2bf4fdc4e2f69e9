#pragma once
#include <algorithm>
#include <initializer_list>
#include <string_view>

#include "engine/objects/describe.h"

namespace lumora {

// Reads the fields of an object from a document that says more about it, under the other keys. Documents are large, and
// copying one to remove a key from it takes longer than reading.
inline void ReadOwnFields(const Layout& layout, void* object, const Json& document, FieldReader& reader,
                          std::initializer_list<std::string_view> otherKeys) {
  for (const Json::Member& member : document.Members()) {
    if (std::ranges::find(otherKeys, member.key) != otherKeys.end()) continue;
    if (const Layout::Field* field = layout.FindField(member.key))
      detail::ReadInner(*field->type, field->In(object), member.value, reader);
    else
      layout.Read(object, Json::Object({member}), reader);  // tells what is known here
  }
}

}  // namespace lumora
