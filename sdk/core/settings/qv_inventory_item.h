#pragma once
#include <string>

#include "base/guid.h"
#include "base/ordered_map.h"

namespace lumora {

class Json;

// A kind of thing that a player can own: an entry of the catalogue in the settings.
struct QVInventoryItem {
  Guid Id;
  std::string Name;
  int InitialAmount = 0;
  OrderedMap<std::string, std::string> Meta;

  static QVInventoryItem FromJson(const Json& json);  // throws with the place of what is missing or wrong
  Json ToJson() const;
  bool operator==(const QVInventoryItem& other) const { return Id == other.Id; }
};

}  // namespace lumora
