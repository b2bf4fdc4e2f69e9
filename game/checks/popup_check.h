#pragma once
#include <set>
#include <string>

#include "base/json.h"

namespace lumora {

// The popups that can be opened: an entry of a list says where its template is, and every other "popupId" of the
// content names such an entry.
class PopupIds {
 public:
  void Add(const Json& document);          // what it lists
  void Check(const Json& document) const;  // throws a JsonError for the first that no list has

 private:
  std::set<std::string> listed;
};

}  // namespace lumora
