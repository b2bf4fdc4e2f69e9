#pragma once
#include <filesystem>
#include <string>

#include "base/guid.h"
#include "base/json.h"
#include "base/ordered_map.h"
#include "sdk/core/generic_variable.h"

namespace lumora::live {

using Kinds = OrderedMap<std::string, VariableType>;

// What sources may name besides each other.
struct Vocabulary {
  struct AnalyticsEvent {
    int id = 0;
    Kinds fields;
  };

  Guid app;
  int64_t portalApp = 0;
  Kinds traits;  // the SDK's and the game's
  OrderedMap<std::string, AnalyticsEvent> events;
  OrderedMap<std::string, std::string> items, packages, ladders;  // their ids, as documents hold them
  Json palette;

  static Vocabulary Of(const std::filesystem::path& content);
};

std::string KindText(VariableType kind);      // "a whole number"
std::string DataTypeText(VariableType kind);  // as the backend calls it: "Long"

}  // namespace lumora::live
