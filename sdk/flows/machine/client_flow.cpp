#include "sdk/flows/machine/client_flow.h"

#include <type_traits>

#include "backend/wire/codec.h"
#include "base/log.h"
#include "sdk/content/formulas/expressions_helper.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {
namespace {

liveops::Flow FlowWithoutItsGraph(const std::string& text) {
  Json document = Json::Parse(text);
  document["variables"].Items().clear();
  document["nodes"].Members().clear();
  document["formulas"].Members().clear();
  return backend::FromJson<liveops::Flow>(document.Write());
}

template <class T>
GenericVariable DeclaredDefault(const T& value) {
  if constexpr (std::is_same_v<T, backend::wire::Text>) {
    return {value ? StringVariable(value) : StringVariable()};
  } else if constexpr (std::is_same_v<T, int32_t>) {
    return {Int64Variable(value)};
  } else {
    return {std::optional<T>(value)};
  }
}

}  // namespace

ClientFlow::ClientFlow(std::string text) : Flow(FlowWithoutItsGraph(text)), document(std::move(text)) {}

bool ClientFlow::InitializeFlowNodesAndFormulas() {
  if (initializeHeavyItemsResult) return *initializeHeavyItemsResult;
  initializeHeavyItemsResult = false;
  try {
    Flow whole = backend::FromJson<Flow>(std::exchange(document, {}));
    Variables = std::move(whole.Variables);
    Nodes = std::move(whole.Nodes);
    Formulas = std::move(whole.Formulas);
    initializeHeavyItemsResult = true;
  } catch (const std::exception& error) {
    QVDebug::Flows.LogError(
        "FlowModel:: Can't deserialize flow model \"{0}\" ({1}) with exception: \"{2}\". Stacktrace:\n{3}",
        {Name, std::to_string(Id), error.what(), log::StackTrace()});
  }
  return *initializeHeavyItemsResult;
}

std::string ClientFlow::Write() const { return backend::ToJson<Flow>(*this); }

std::optional<uint16_t> ClientFlow::StartNodeId() const {
  for (const auto& [id, node] : Nodes)
    if (node.As<liveops::FlowNode::Start>()) return id;
  return std::nullopt;
}

FlowVariables ClientFlow::DefaultVariables() const {
  FlowVariables variables;
  for (const auto& declaration : Variables)
    if (declaration)
      declaration.Visit([&](const auto& kind) { variables[kind.Value.Name] = DeclaredDefault(kind.Value.Default); });
  return variables;
}

std::vector<int64_t> ClientFlow::GetAllUsedEvents() const {
  std::vector<int64_t> events;
  for (const auto& [id, node] : Nodes)
    if (const auto* filters = node.As<liveops::FlowNode::FilterEvent>())
      for (const liveops::EventFilter& filter : filters->Value.Events) events.push_back(filter.EventID);
  return events;
}

std::vector<std::string> ClientFlow::GetAllExpressionMembers() const {
  std::vector<std::string> members;
  for (const auto& [id, formula] : Formulas) ExpressionsHelper::GetExpressionTraits(formula, members);
  return members;
}

}  // namespace lumora
