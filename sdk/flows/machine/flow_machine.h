#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "sdk/flows/flow_types.h"
#include "sdk/flows/machine/client_flow.h"
#include "sdk/flows/machine/flow_machine_state.h"

namespace lumora {

class SdkRuntime;
class TraitsController;
struct AnalyticsCustomVariables;

// What all machines of an SDK work with.
struct FlowServices {
  SdkRuntime& sdk;
  TraitsController& traits;
  const FormulaCalculator& formulaCalculator;
  const IVariablesStorage* configStorage = nullptr;  // "$config"
};

// One run of a flow. It stands at one node, and goes from node to node for as long as they finish at once. Where the
// model lacks a node or a formula, or has a node that cannot run, the run ends as incompatible.
//
// Handlers may do anything in the middle of a step, also end the run and drop the machine: whoever calls a machine
// holds it meanwhile. Its nodes are the records of the model, which it holds itself.
class FlowMachine : public std::enable_shared_from_this<FlowMachine> {
 public:
  static constexpr uint32_t MostTransitionsInAFrame = 100'000;  // whatever the model allows
  static constexpr size_t LongestText = 64 * 1024;              // a ring that doubles a text would fill any memory

  // The model is read. Without a saved state, or with one that doesn't fit, it stands at the start node.
  FlowMachine(const FlowServices& services, std::shared_ptr<const ClientFlow> model, const FlowStateData* saved);

  void Activate();  // once
  void Deactivate(FlowTerminationReason reason);
  bool IsRunning() const { return phase == Phase::Running; }

  void TraitWasChanged(const std::string& path);
  void VariableWasChanged(const std::string& name);
  void EventWasRaised(int64_t eventId, const AnalyticsCustomVariables& variables);

  FlowMachineState state;
  std::optional<QVFlowNode> CurrentNode() const;
  FlowStateData GetStateData() const;

  Event<> OnBeforeStart;
  Event<const QVFlowNode&> OnNodeTransitedTo;
  Event<> OnWaitCorrected;  // it began at another time than was saved
  Event<FlowTerminationArgs> OnTerminated;

 private:
  enum class Phase { Made, Starting, Running, Over };
  using Transformations = std::vector<liveops::FlowVariableAction>;
  using Decisions = std::vector<liveops::FlowDecisionOutput>;

  // All that is known of the stay at one node.
  struct Stay {
    uint16_t id = 0;
    const liveops::FlowNode* node = nullptr;
    bool isFinishing = false;        // it has taken an event, and takes no other
    std::optional<uint16_t> output;  // it is done

    std::vector<std::string> watched;  // the members of a filter's formula
    float secondsSinceCheck = 0;       // for a formula that time can change

    std::optional<DateTime> startedAt;  // of a wait, perhaps in an earlier run of the game
    bool isDue = false;

    Subscription frames, corrections;  // of the clock
  };

  // --- from node to node
  void Restore(const FlowStateData& saved);
  bool Place(uint16_t id);  // false, and nothing changes, when that node cannot run
  void Finish(uint16_t output);
  void Run();
  void GiveUp(const std::string& why);

  // --- what each kind of node does, in flow_nodes.cpp
  bool CanRun(const liveops::FlowNode& node) const;
  void Execute();
  void Execute(const liveops::FlowStart& node);
  void Execute(const liveops::FlowEnd& node);
  void Execute(const liveops::FlowActionTransform& node);
  void Execute(const liveops::FlowActionWait& node);
  void Execute(const liveops::FlowFilterFormula& node);
  void Execute(const liveops::FlowFilterEvent&) {}
  void Execute(const liveops::FlowActionExecute&) {}  // never placed
  void CheckFilter();
  void EachFrame(std::function<void(float seconds)> step);

  bool Holds(uint16_t formula, const IVariablesStorage* event = nullptr) const;
  uint16_t Decide(const Decisions& decisions, uint16_t otherwise) const;
  void Transform(const Transformations& transformations, const IVariablesStorage* event = nullptr);
  void Write(const std::string& variable, const GenericVariable& value);

  const FlowServices services;
  const std::shared_ptr<const ClientFlow> model;
  Phase phase = Phase::Made;
  Stay stay;
  bool isStepping = false;
  int frameIndex = 0;
  uint32_t oneFrameTransitionsCount = 0;
};

}  // namespace lumora
