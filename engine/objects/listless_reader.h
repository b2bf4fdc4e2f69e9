#pragma once
#include <deque>
#include <vector>

#include "engine/objects/describe.h"

namespace lumora {

// Reads fields from a tree that has no lists: where a list is expected, the values of an object are its items.
class ListlessReader : public FieldReader {
 public:
  const std::vector<Json>& ValuesOf(const Json& object) const {
    std::vector<Json>& values = lists.emplace_back();
    for (const Json::Member& member : object.Members()) values.push_back(member.value);
    return values;
  }

 private:
  mutable std::deque<std::vector<Json>> lists;
};

}  // namespace lumora
