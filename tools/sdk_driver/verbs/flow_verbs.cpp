/*
 * Shows and steers flows, reads and sets their variables, and raises local events. FlowNamed finds
 * the flow for each verb that takes one and throws if there is none. Values are typed by how they
 * are written, through VariableWritten, both for flow variables and for the fields of events.
 */
#include <stdexcept>

#include "sdk/flows/qv_flows.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// Blanks split a line into words, so a flow called "Daily Bonus" is found as DailyBonus. The id is
// compared as text: 7 fits, 07 does not. The first match wins.
std::shared_ptr<QVFlow> FlowNamed(const std::string& word) {
  for (const auto& flow : QVFlows::GetAvailableFlows())
    if (word == Replace(flow->Name(), " ", "") || word == std::to_string(flow->Id())) return flow;
  throw std::invalid_argument("There is no flow " + word);
}

std::string FlowPlace(const QVFlow& flow) {
  // Only an active flow is asked for its node, as value() needs one to be there.
  if (flow.State() != FlowStateEnum::Active) return std::string(ToText(flow.State()));
  const QVFlowNode node = flow.CurrentNode().value();
  return "at " + (node.Name.empty() ? std::to_string(node.Id) : node.Name);
}

// Its kind shows in how it is written: 5, 5.0, true, 2027-01-31T18:00:00Z, or any other text.
GenericVariable VariableWritten(const std::string& word) {
  // Tried before JSON, in which a bare time is not valid; it would end up as plain text.
  if (const auto time = DateTime::ParseIso(word)) return {time};
  try {
    const Json json = Json::Parse(word);
    if (json.IsBool()) return {BoolVariable(json.Bool())};
    // The dot alone parts the two kinds of number: 5 becomes an Int64Variable, 5.0 a
    // Float64Variable.
    if (word.find('.') == word.npos) return {Int64Variable(json.Int64())};
    return {Float64Variable(json.Double())};
  } catch (const JsonError&) {
    return {StringVariable(word)};
  }
}

// Calls `use` with the variable in its own kind.
template <class... Kinds, class Use>
bool UseFlowVariable(const Order& order, const Use& use) {
  const QVFlowVariables variables = FlowNamed(order[0])->Variables();
  const auto tryKind = [&](const auto& variable) { return variable && (use(*variable), true); };
  // Stops at the first kind under which the variable exists, so `use` is called once at most.
  // False means that no kind has it.
  return (tryKind(variables.Of<Kinds>(order[1])) || ...);
}

void FlowVariable(Order& order) {
  const auto use = [&]<class T>(QVTypedFlowVariable<T>& variable) {
    if (order[2].empty()) return order.Say(GenericVariable{variable.Value()}.Text());
    // Takes the rest of the line, so a text may contain blanks.
    const GenericVariable value = VariableWritten(order.From(2));
    // Checked before SetValue, so a value that does not fit leaves the variable as it was.
    if (!value.As<std::optional<T>>()) throw std::invalid_argument("The variable is of another kind");
    variable.SetValue(*value.As<std::optional<T>>());
  };
  if (!UseFlowVariable<bool, int64_t, double, std::string, DateTime>(order, use))
    throw std::invalid_argument("There is no variable " + order[1]);
}

void RaiseLocalEvent(Order& order) {
  AnalyticsCustomVariables variables;
  // Word 0 is the event's number, so the fields start at 1. A word past the end reads as empty,
  // which ends the loop.
  for (size_t i = 1; !order[i].empty(); ++i) {
    // In level=3 the sign is at 5, which gives the field "level" and the integer 3. Only the first
    // sign splits, so a value may contain another.
    const size_t sign = order[i].find('=');
    variables.Add(order[i].substr(0, sign), VariableWritten(order[i].substr(sign + 1)), "");
  }
  ApiLocalEventsHelper::InternalSubmitEvent(order.Number(0), variables);
}

}  // namespace

Verbs FlowVerbs() {
  return {
      {"flows", "all that are known, and where each stands",
       [](Order& order) {
         order.Say(Listed(QVFlows::GetAvailableFlows(),
                          [](const auto& flow) { return flow->Name() + ' ' + FlowPlace(*flow); }));
       }},
      {"flow FLOW", "its node, or its state", [](Order& order) { order.Say(FlowPlace(*FlowNamed(order[0]))); }},
      {"flow-variable FLOW NAME [VALUE...]", "tells or sets it", FlowVariable},
      {"start-flow FLOW [anyway]", "from its beginning; anyway: whoever it is meant for",
       [](Order& order) { order.Say(std::string(ToText(FlowNamed(order[0])->Reactivate(!order[1].empty())))); }},
      {"stop-flow FLOW", "until it is started, or a new version comes",
       [](Order& order) { FlowNamed(order[0])->Deactivate(); }},
      {"local-event ID [FIELD=VALUE...]", "only flows and prediction hear it: 100 levelPassed=true level=3",
       RaiseLocalEvent},
      {"download-flows", "as at every start; wait for them", [](Order&) { QVFlows::DownloadRemoteUpdates(); }},
      {"apply-flows", "tells whether any had been downloaded",
       [](Order& order) { order.Say(QVFlows::ApplyLocalUpdates() ? "yes" : "no"); }},
  };
}

}  // namespace lumora::driver
