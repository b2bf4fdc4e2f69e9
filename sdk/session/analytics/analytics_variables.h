#pragma once
#include <cstdint>
#include <span>
#include <string>

#include "base/ordered_map.h"
#include "sdk/core/generic_variable.h"

namespace lumora {

struct AnalyticsEventTraitData;

struct AnalyticVariable {
  GenericVariable Variable;
  std::string ColumnName;  // of the backend's table, such as "int13"
};

// What one event tells, by the names under which flows know it. A name that comes twice throws std::invalid_argument.
struct AnalyticsCustomVariables {
  static constexpr std::string_view EVENT_VARIABLE_PREFIX = "$event";
  OrderedMap<std::string, AnalyticVariable> Variables;

  void Add(const std::string& identifier, GenericVariable value, std::string column);
  void AddStringVariable(const std::string& identifier, StringVariable value, std::string column);
  void AddInt64Variable(const std::string& identifier, Int64Variable value, std::string column);
  void AddFloat64Variable(const std::string& identifier, Float64Variable value, std::string column);
  void AddBoolVariable(const std::string& identifier, BoolVariable value, std::string column);
  void AddDateTimeVariable(const std::string& identifier, DateTimeVariable value, std::string column);

  const GenericVariable* TryGetVariable(const std::string& identifier) const;
  std::string Text() const;
};

// One of the game's analytics events.
struct DeclaredEvent {
  std::string Name;
  int16_t Id = 0;
  AnalyticsCustomVariables Fields;
};

struct ApiAnalyticsHelper {
  static void InternalSubmitEvent(int16_t eventId, const AnalyticsCustomVariables& variables,
                                  std::span<const AnalyticsEventTraitData> traits);
};

// Events that only flows and prediction see; they are never sent.
struct ApiLocalEventsHelper {
  static void InternalSubmitEvent(int64_t eventId, const AnalyticsCustomVariables& variables);
};

}  // namespace lumora
