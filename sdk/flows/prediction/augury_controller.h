#pragma once
#include <memory>
#include <string>
#include <vector>

#include "sdk/flows/prediction/augury_problems_tree.h"
#include "sdk/flows/prediction/runtime_augury_problem.h"

namespace lumora {

class AugurysDownloaderController;
class FormulaCalculator;

struct AuguryControllerState {
  OrderedMap<std::string, augury::AuguryClientProblem> ActualProblems;  // by their ids
  DateTime UpdatedAt;
  void Describe(Fields& fields);
};

struct AuguryEvents {  // the game's, from before the start
  Event<> OnProblemsDownloaded;
};

// Runs the prediction problems that the service last listed. It is there only if the settings say AuguryEnabled. A
// downloaded list waits for ApplyLocalUpdates or the next start. Every start begins each problem anew, since the flows
// are loaded after this; only whether the player takes part is decided once for all.
class AuguryController : public ControllerWithSave<AuguryControllerState> {
 public:
  AuguryController(SdkRuntime& sdk, IFlowsController& flows, TraitsController& traits,
                   const FormulaCalculator& formulaCalculator, const augury::AuguryProblemServiceClient& client);

  void StartQueueAndDownloadRemoteProblems();  // once, after the login
  void DownloadRemoteProblems();
  bool ApplyLocalUpdates();  // true when something has changed

  void AnalyticsEventPreRaised(int64_t eventId, const AnalyticsCustomVariables& variables);
  const IAuguryTree& Tree() const { return auguryProblemsTree; }
  std::vector<std::shared_ptr<RuntimeAuguryProblem>> CurrentProblems() const { return currentProblems; }

 private:
  void CheckUpdatesWithUpdatedList();
  bool CalculateParticipation(RuntimeAuguryProblem& problem);
  void Remove(std::shared_ptr<RuntimeAuguryProblem> problem);

  const FormulaCalculator& formulaCalculator;
  AuguryProblemStatesStorage& problemStatesStorage;
  AugurysDownloaderController& downloader;
  AuguryProblemsTree auguryProblemsTree;
  const AuguryServices services;
  std::vector<std::shared_ptr<RuntimeAuguryProblem>> currentProblems;
  bool updateAvailable = false, isProcessingStarted = false;
  Subscription addingFlows, removingFlows;
};

}  // namespace lumora
