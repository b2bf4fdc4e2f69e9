#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "sdk/content/bundles/bundle_files_operator.h"
#include "sdk/content/bundles/bundles_downloader_controller.h"
#include "sdk/content/bundles/periodic_bundles_loader.h"
#include "sdk/flows/flow_availability.h"
#include "sdk/flows/runtime_flow.h"

namespace lumora {

using FlowsDownloaderController = BundlesDownloaderController<liveops::FlowsRemote, liveops::FlowPromoted>;
using FlowFilesOperator = BundleListFilesOperator<std::shared_ptr<ClientFlow>>;

struct FlowControllerState : BaseControllerState {
  OrderedMap<std::string, FlowSerializationData> FlowData;  // by id
  void Describe(Fields& fields);
};

// Owns all flows, shipped and downloaded: decides which of them run, feeds these with traits and events, and saves
// where they stand. Where they come from is in flows_updates.cpp.
class FlowsController : public ControllerWithSaveRoutine<FlowControllerState>,
                        public IFlowsController,
                        public IBundlesDownloader {
 public:
  FlowsController(SdkRuntime& sdk, TraitsController& traits, const FormulaCalculator& formulaCalculator,
                  FileStorageController& files);
  ~FlowsController() override;

  void Init(const IVariablesStorage* configStorage);  // loads and judges the flows, but starts none
  void StartProcessing();                             // when the SDK is initialised; until then flows hear nothing
  void AnalyticsEventPreRaised(int64_t eventId, const AnalyticsCustomVariables& variables);

  std::shared_ptr<RuntimeFlow> TryGetFlowById(int64_t id) const;  // or null
  std::shared_ptr<IRuntimeFlow> TryGetIRuntimeFlowById(int64_t id) override { return TryGetFlowById(id); }
  std::vector<std::shared_ptr<QVFlow>> GetAvailableApiFlows() const;

  FlowActivationResult Activate(int64_t id, bool ignoreTargetFormula);
  void Deactivate(int64_t id);
  bool SetFlowVariable(int64_t id, const std::string& name, const GenericVariable& value);
  std::optional<GenericVariable> GetFlowVariable(int64_t id, const std::string& name);

  void DownloadRemoteBundles() override;  // a flow that has left the list ends at once; all else waits
  bool CheckUpdates();                    // applies what waits, and tells whether anything did
  std::vector<int64_t> PreparingFlows() const { return downloader.PreparingIds(); }
  Event<> OnAllFlowsDownloaded, OnCheckUpdatesInvoked;

  struct GameHandlers {
    Event<int64_t, const TerminationArgs&> OnFlowTerminatedDuringInit;
    Event<int64_t> OnFlowDownloaded;
  };

 private:
  friend class RuntimeFlow;
  using Flow = std::shared_ptr<RuntimeFlow>;
  using Record = FlowSerializationData;

  // --- the states of a flow
  void AddAndProcessFlow(Flow flow);
  bool Admit(RuntimeFlow& flow);
  void Judge(RuntimeFlow& flow, bool ignoreTargetFormula);
  void CreateStateMachine(RuntimeFlow& flow);
  void TryToTerminateFlow(RuntimeFlow& flow, FlowTerminationReason reason);
  void HandleTerminate(Record& record, FlowTerminationReason reason);
  void TellEndsDuringInit();
  void ModelUpdated(RuntimeFlow& flow);
  void SetState(Record& record, FlowStateEnum state);
  std::shared_ptr<Record> GetData(int64_t id);
  std::vector<std::shared_ptr<FlowMachine>> Machines() const;
  void ActionBeforeSave() override;

  // --- coming and going
  Flow MakeFlow(std::shared_ptr<ClientFlow> model, bool isBundled);
  void LoadFlowsFromDisk();
  void LoadBundledFlows();
  void HandleLostFlows();
  const BundledFlow* BundledFlowOf(int64_t id) const;
  std::vector<liveops::FlowPromoted> GetItemsToLoad(const std::vector<liveops::FlowPromoted>& listed);
  void RemoveDeletedFlow(Record& record);

  FlowServices services;
  const FlowAvailabilityEvaluator availabilityEvaluator{services};
  FlowsDownloaderController& downloader;
  FlowFilesOperator loader;
  OrderedMap<int64_t, std::shared_ptr<Record>> records;
  OrderedMap<int64_t, Flow> currentFlows;
  std::vector<std::pair<int64_t, TerminationArgs>> untoldEnds;
  bool isProcessingStarted = false;
  Subscription watchingTraits, awaitingInit;
  const std::shared_ptr<FlowsController> self{this, [](FlowsController*) {}};  // to be watched
};

}  // namespace lumora
