// Any text as the document of a flow: it is unreadable, or the flow runs through events, changes and frames without
// throwing, and can go on from what it saves. flow_fuzz_corpus has documents to begin with. Run it at the top of the
// source tree.
#include <cstdlib>

#include "base/log.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/flows/machine/flow_machine.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

std::shared_ptr<ClientFlow> ReadFlow(std::string text) {
  try {
    auto model = std::make_shared<ClientFlow>(std::move(text));
    return model->InitializeFlowNodesAndFormulas() ? model : nullptr;
  } catch (const std::runtime_error&) {
    return nullptr;
  }
}

void Live(FlowMachine& machine, const ClientFlow& model, TestDevice& phone) {
  AnalyticsCustomVariables event;
  event.AddInt64Variable("level", 3, "");
  event.AddBoolVariable("levelPassed", true, "");
  machine.Activate();
  for (const int64_t id : model.GetAllUsedEvents()) machine.EventWasRaised(id, event);
  for (const std::string& member : model.GetAllExpressionMembers()) machine.TraitWasChanged(member);
  for (const int minutes : {1, 0, -1}) {
    phone.ShiftClock(std::chrono::minutes(minutes));
    phone.Use().behaviour.InternalUpdate(60, phone.device.utcNow());
  }
}

void Run(std::string text) {
  const auto model = ReadFlow(std::move(text));
  if (!model) return;
  model->MaxCycleTransitions %= 200;  // long rings would take all the time

  static TestDevice& phone = *new TestDevice;
  phone.setup.aroundWrite = [](const auto&, auto) { return true; };
  if (!SdkRuntime::Current()) phone.Start();
  SdkRuntime& sdk = phone.Use();
  const FlowServices services{sdk, sdk.Get<TraitsController>(), sdk.Get<FormulaCalculator>()};

  const auto first = std::make_shared<FlowMachine>(services, model, nullptr);
  Live(*first, *model, phone);
  const auto saved = PersistenceJsonSerializer.DeserializeText<FlowStateData>(
      PersistenceJsonSerializer.Serialize(first->GetStateData()));
  const auto second = std::make_shared<FlowMachine>(services, model, &saved);
  if (saved.NodeInfo && second->GetStateData().NodeInfo->NodeId != saved.NodeInfo->NodeId) std::abort();
  Live(*second, *model, phone);
  while (sdk.dispatcher.HasWork()) phone.Step();  // what writes in the background must not outlive the program's end
}

}  // namespace
}  // namespace lumora

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  lumora::log::SetPrinting(false);
  lumora::Run(std::string(data, data + size));
  return 0;
}
