#pragma once
#include <algorithm>
#include <functional>
#include <vector>

namespace lumora {

// A three-way merge: adds to ours what another copy of the list has added since both were `known`, and drops what it
// has dropped. `key` tells the entries apart. True when ours has changed.
template <class T, class Key = std::identity>
bool MergeLists(std::vector<T>& ours, const std::vector<T>& theirs, Key key = {}, const std::vector<T>& known = {}) {
  const auto isIn = [&](const std::vector<T>& list, const T& entry) {
    return std::ranges::find(list, std::invoke(key, entry), key) != list.end();
  };
  bool hasChanged = std::erase_if(ours, [&](const T& one) { return isIn(known, one) && !isIn(theirs, one); }) > 0;
  for (const T& entry : theirs) {
    if (isIn(ours, entry) || isIn(known, entry)) continue;
    ours.push_back(entry);
    hasChanged = true;
  }
  return hasChanged;
}

}  // namespace lumora
