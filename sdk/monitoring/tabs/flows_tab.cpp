#include "sdk/monitoring/tabs/flows_tab.h"

#include <stdexcept>
#include <utility>

#include "base/text.h"
#include "sdk/flows/qv_flows.h"
#include "sdk/monitoring/tabs/shown_value.h"

namespace lumora {
namespace {

template <class... Kinds>
std::string FlowValueText(const QVAbstractFlowVariable& variable) {
  std::optional<std::string> text;
  const auto tryKind = [&]<class T>(const T* typed) {
    if (typed) text = ShownValue({typed->Value()});
  };
  (tryKind(dynamic_cast<const QVTypedFlowVariable<Kinds>*>(&variable)), ...);
  return text ? *text : throw std::out_of_range("flowVariable");
}

}  // namespace

void MonitoringFlowEntry::SetFlow(std::shared_ptr<QVFlow> shown) {
  flow = std::move(shown);
  entryName->text = std::to_string(flow->Id()) + ". " + flow->Name();
  RefreshState();
  // The flow says so in the middle of its step; what has become of it shows at the end of the frame.
  const auto note = [this](const auto&...) { hasChanged = true; };
  following.push_back(flow->OnTerminated.On(note));
  following.push_back(flow->OnBeforeStart.On(note));
  following.push_back(flow->OnVariableChanged.On(note));
  following.push_back(flow->OnNodeTransitedTo.On(note));
}

void MonitoringFlowEntry::Update() {
  if (std::exchange(hasChanged, false)) RefreshState();
}

void MonitoringFlowEntry::RefreshState() {
  const FlowStateEnum state = flow->State();
  const bool isActive = state == FlowStateEnum::Active;
  statusText->text = ToText(state);
  statusText->color = isActive ? activeColor : restingColor;
  dropDownIcon->SetIsVisible(isActive);
  if (!isActive) return Fold();

  const auto node = flow->CurrentNode();
  std::string text = "Current node: " + (node ? node->Name : "null") + "\nVariables:";
  for (const auto& [name, variable] : flow->Variables()) text += "\n\t" + name + ": " + GetValueString(*variable);
  contentText->text = std::move(text);
}

void MonitoringFlowEntry::OpenClose() {
  if (flow && flow->State() == FlowStateEnum::Active) FoldableEntry::OpenClose();
}

std::string MonitoringFlowEntry::GetValueString(const QVAbstractFlowVariable& flowVariable) {
  return FlowValueText<bool, int64_t, double, std::string, DateTime>(flowVariable);
}

void MonitoringFlowEntry::ResetState() {
  following.clear();
  flow = nullptr;
  hasChanged = false;
  FoldableEntry::ResetState();
}

void MonitoringFlowEntry::Describe(Fields& fields) {
  FoldableEntry::Describe(fields);
  fields("statusText", statusText);
  fields("activeColor", activeColor);
  fields("restingColor", restingColor);
}

void FlowsTab::Open() {
  const auto flows = QVFlows::GetAvailableFlows();
  CreateText(Compose("<color={0}>Available Flows: {1}</color>", {EXPERIMENT_COLOR, std::to_string(flows.size())}));
  for (const auto& flow : flows) Spawn<MonitoringFlowEntry>().SetFlow(flow);
}

}  // namespace lumora
