#pragma once
#include <memory>
#include <optional>

#include "sdk/flows/flow_interfaces.h"
#include "sdk/flows/machine/flow_machine.h"
#include "sdk/flows/qv_flows.h"

namespace lumora {

class FlowsController;

// What is saved of one flow, through all its models.
struct FlowSerializationData {
  int64_t Id = 0;
  FlowStateEnum StateEnum = FlowStateEnum::NotDefined;
  bool IsDeletedFromServer = false;
  std::optional<int64_t> CheckedWithTraitsVersion, CheckedWithAnalyticsVersion;
  std::optional<FlowStateData> StateMachineState;
  // Of the model that was judged: tells of an update that was applied just before the game was killed.
  std::optional<uint32_t> ModelVersion;
  void Describe(Fields& fields);
};

// A model with its record, and with a machine while it is active. Whoever calls it holds it meanwhile.
class RuntimeFlow : public IRuntimeFlow, public std::enable_shared_from_this<RuntimeFlow> {
 public:
  RuntimeFlow(std::weak_ptr<FlowsController> controller, std::shared_ptr<FlowSerializationData> record,
              std::shared_ptr<ClientFlow> model, bool isBundled);

  const std::weak_ptr<FlowsController> controller;
  const std::shared_ptr<FlowSerializationData> StateData;
  const std::shared_ptr<ClientFlow> Model;
  const bool IsBundledFlow;
  std::shared_ptr<QVFlow> GetApiFlow() { return {shared_from_this(), &api}; }

  int64_t Id() const override { return Model->Id; }
  uint32_t Version() const override { return Model->Version; }
  FlowStateEnum StateEnum() const override { return StateData->StateEnum; }
  bool SetFlowVariable(const std::string& name, const GenericVariable& value) override;
  std::optional<GenericVariable> TryGetVariable(const std::string& name) override;
  void AddVariablesOverrider(std::shared_ptr<IFlowVariablesOverrider> overrider) override;
  void RemoveVariablesOverrider(const IFlowVariablesOverrider& overrider) override;

  void CreateMachine(const FlowServices& services);  // it goes on where the record says, and waits for its Activate
  std::shared_ptr<FlowMachine> Machine() const { return machine; }  // or null
  std::shared_ptr<FlowMachine> RequiredMachine() const;             // the same, with an error in the log
  void StopAndRemoveFlowMachine(FlowTerminationReason reason);
  void UpdateSerializedCurrentNodeInfo();
  void DropMachine();  // tells nobody

 private:
  void Listen();
  void EndRun(FlowTerminationArgs args);
  void Save() const;

  QVFlow api{*this};
  std::shared_ptr<FlowMachine> machine;
  std::vector<Subscription> listening;
};

}  // namespace lumora
