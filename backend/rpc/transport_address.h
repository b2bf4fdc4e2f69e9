#pragma once
#include <string>

#include "base/ordered_map.h"

namespace lumora::backend {

// The headers that a transport sends with its calls.
using HeaderMap = OrderedMap<std::string, std::string>;

// Where the path begins in an address such as "https://host:443/path"; the end when it has none.
inline size_t PathStart(const std::string& address) {
  const size_t scheme = address.find("://");
  return std::min(address.find('/', scheme == address.npos ? 0 : scheme + 3), address.size());
}

// A host's address with at least "/" for its path, so that the path of a service can be appended.
inline std::string AbsoluteUri(const std::string& address) {
  return PathStart(address) < address.size() ? address : address + '/';
}

}  // namespace lumora::backend
