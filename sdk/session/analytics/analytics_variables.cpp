/*
 * Gathers the named values of an event and hands them to the controller that deals with it. The
 * typed adders wrap their value in a GenericVariable and go through Add, so the rule about names
 * is kept in one place. The two submit helpers ask for their controller first, and without one the
 * event goes nowhere.
 */
#include "sdk/session/analytics/analytics_variables.h"

#include <stdexcept>

#include "sdk/core/sdk_state_checker.h"
#include "sdk/session/analytics/analytics_controller.h"

namespace lumora {

void AnalyticsCustomVariables::Add(const std::string& identifier, GenericVariable value, std::string column) {
  // Without this check the assignment below would replace the earlier value under that name.
  if (Variables.Contains(identifier)) throw std::invalid_argument("The variable \"" + identifier + "\" comes twice.");
  Variables[identifier] = {std::move(value), std::move(column)};
}

void AnalyticsCustomVariables::AddStringVariable(const std::string& name, StringVariable value, std::string column) {
  Add(name, {std::move(value)}, std::move(column));
}
void AnalyticsCustomVariables::AddInt64Variable(const std::string& name, Int64Variable value, std::string column) {
  Add(name, {value}, std::move(column));
}
void AnalyticsCustomVariables::AddFloat64Variable(const std::string& name, Float64Variable value, std::string column) {
  Add(name, {value}, std::move(column));
}
void AnalyticsCustomVariables::AddBoolVariable(const std::string& name, BoolVariable value, std::string column) {
  Add(name, {value}, std::move(column));
}
void AnalyticsCustomVariables::AddDateTimeVariable(const std::string& name, DateTimeVariable value,
                                                   std::string column) {
  Add(name, {value}, std::move(column));
}

// The pointer leads into Variables, so it must not outlive this object; null means that the name
// is unknown.
const GenericVariable* AnalyticsCustomVariables::TryGetVariable(const std::string& identifier) const {
  const AnalyticVariable* found = Variables.Find(identifier);
  return found ? &found->Variable : nullptr;
}

// A space follows the last pair too, and no variables give an empty text.
std::string AnalyticsCustomVariables::Text() const {
  std::string text;
  for (const auto& [identifier, entry] : Variables) text += identifier + ": " + entry.Variable.Text() + ' ';
  return text;
}

void ApiAnalyticsHelper::InternalSubmitEvent(int16_t eventId, const AnalyticsCustomVariables& variables,
                                             std::span<const AnalyticsEventTraitData> traits) {
  if (auto* analytics = AfterInit<AnalyticsController>("submit analytics event"))
    analytics->SubmitEvent(eventId, variables, traits);
}

// The listeners get the id and the variables only; there are no traits here.
void ApiLocalEventsHelper::InternalSubmitEvent(int64_t eventId, const AnalyticsCustomVariables& variables) {
  if (auto* events = AfterInit<LocalEventsController>("submit local event"))
    events->OnLocalEventRaised.Fire(eventId, variables);
}

}  // namespace lumora
