/*
 * Keeps the running prediction problems in step with a saved list of them. State holds what is
 * listed, currentProblems what runs. The constructor builds the problems from the restored list; a
 * download later replaces State and raises updateAvailable, and ApplyLocalUpdates then carries the
 * difference over to the running ones. Added and removed flows are passed on to the problems that
 * name their id. Downloads do nothing until StartQueueAndDownloadRemoteProblems has been called.
 */
#include "sdk/flows/prediction/augury_controller.h"

#include <algorithm>

#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/util/random_utils.h"
#include "sdk/flows/flow_interfaces.h"
#include "sdk/flows/prediction/augury_service.h"

namespace lumora {

void AuguryControllerState::Describe(Fields& fields) {
  fields("ActualProblems", ActualProblems);
  fields("UpdatedAt", UpdatedAt);
}

AuguryController::AuguryController(SdkRuntime& sdk, IFlowsController& flows, TraitsController& traits,
                                   const FormulaCalculator& formulaCalculator,
                                   const augury::AuguryProblemServiceClient& client)
    : ControllerWithSave(sdk, {sdk.paths.User.AuguryProblems}),
      formulaCalculator(formulaCalculator),
      problemStatesStorage(sdk.Build<AuguryProblemStatesStorage>()),
      downloader(sdk.Build<AugurysDownloaderController>(client)),
      services{flows, traits, auguryProblemsTree, sdk.Build<AuguryLearnQueueController>(client),
               sdk.Build<AuguryPredictor>(client)} {
  // CurrentProblems() returns a copy, so the loop stays valid even if a problem's reaction changes
  // currentProblems.
  addingFlows = flows.OnFlowAdded.On([this](std::shared_ptr<IRuntimeFlow> flow) {
    for (const auto& problem : CurrentProblems())
      if (problem->Problem.Flow.Id == flow->Id()) problem->OnFlowCreated(flow);
  });
  removingFlows = flows.OnFlowRemoved.On([this](int64_t flowId) {
    for (const auto& problem : CurrentProblems())
      if (problem->Problem.Flow.Id == flowId) problem->OnFlowRemoved();
  });
  // Has to come before the check below, which builds the problems from the State that is restored
  // here.
  Load();
  const Measured timer("InitialLoad()");
  CheckUpdatesWithUpdatedList();
}

void AuguryController::StartQueueAndDownloadRemoteProblems() {
  // The exchange sets the flag and tests its old value in one step, so a second call only logs.
  // The flag must be set before DownloadRemoteProblems, which returns at once without it.
  if (std::exchange(isProcessingStarted, true))
    return QVDebug::Augury.LogError("AuguryController:: Augury Controller already initialized.");
  services.learner.StartLearnQueue();
  DownloadRemoteProblems();
}

void AuguryController::DownloadRemoteProblems() {
  if (!isProcessingStarted) return;
  downloader.StartDownload(State.UpdatedAt, [this](const augury::AvailableAuguryProblems& list) {
    // Starts from an empty map, so problems that are no longer listed drop out. Of two entries
    // with the same id, the later one stays.
    State = {.UpdatedAt = list.UpdatedAt};
    for (const augury::AuguryClientProblem& problem : list.All) State.ActualProblems[problem.Id.Id.Text()] = problem;
    Flush();
    // Raised before the event, so a listener that calls ApplyLocalUpdates straight away already
    // gets the new list.
    updateAvailable = true;
    SafeCallback::Fire(sdk.Use<AuguryEvents>().OnProblemsDownloaded);
  });
}

bool AuguryController::ApplyLocalUpdates() {
  const Measured timer("AuguryController.ApplyLocalUpdates()");
  // Reading the flag also clears it, so each download is applied once. The result is true even if
  // the new list equals the old one.
  if (std::exchange(updateAvailable, false)) {
    const Measured checking("CheckUpdatesWithUpdatedList()");
    CheckUpdatesWithUpdatedList();
    return true;
  }
  const Measured checking("CheckUpdatesWithoutUpdatedList()");
  bool hasChanged = false;
  // The list is unchanged here, but a target that did not hold before may hold now. Only problems
  // that are still undecided can get past the check.
  for (const auto& problem : CurrentProblems()) {
    if (!CalculateParticipation(*problem)) continue;
    problem->InitializeStateMachine();
    hasChanged = true;
  }
  return hasChanged;
}

void AuguryController::AnalyticsEventPreRaised(int64_t eventId, const AnalyticsCustomVariables& variables) {
  for (const auto& problem : currentProblems) problem->AnalyticsEventPreRaised(eventId, variables);
}

// All are there before the first is decided: one that has a flow already may be listed behind others.
void AuguryController::CheckUpdatesWithUpdatedList() {
  const auto isListed = [this](Guid id) { return State.ActualProblems.Contains(id.Text()); };
  // Goes over a copy, because Remove erases from currentProblems.
  for (const auto& problem : CurrentProblems())
    if (!isListed(problem->Problem.Id.Id)) Remove(problem);
  std::vector<std::shared_ptr<RuntimeAuguryProblem>> added;
  for (const auto& [key, model] : State.ActualProblems) {
    const auto running = std::ranges::find(currentProblems, model.Id.Id, [](auto& one) { return one->Problem.Id.Id; });
    if (running != currentProblems.end()) {
      // Any difference in version replaces the problem, a lower number too: with 3 running and 2
      // listed, 3 is removed and 2 is built anew.
      if ((*running)->Problem.Version == model.Version) continue;
      Remove(*running);
    }
    currentProblems.push_back(added.emplace_back(
        std::make_shared<RuntimeAuguryProblem>(model, problemStatesStorage.GetState(model.Id.Id), services)));
  }
  // CalculateParticipation stands first so that it is called for each problem, new ones included.
  // A new problem is then initialized whatever the result; one that was already running only if it
  // has just been decided, so its state machine is not restarted for nothing.
  for (const auto& problem : CurrentProblems())
    if (CalculateParticipation(*problem) || std::ranges::count(added, problem)) problem->InitializeStateMachine();
  // A list that was never had, or was damaged, says of none that it is over.
  if (State.UpdatedAt != DateTime()) problemStatesStorage.RemoveRedundantStates(isListed);
}

void AuguryController::Remove(std::shared_ptr<RuntimeAuguryProblem> problem) {
  problem->Dispose();
  std::erase(currentProblems, problem);
}

// A draw decides, once the target holds and no other problem has the flow. True when it has just decided.
bool AuguryController::CalculateParticipation(RuntimeAuguryProblem& problem) {
  using enum ProblemParticipationEnum;
  const auto hasTheFlow = [&](const auto& other) {
    return other->SerializedData().Participation == Participate && other->Problem.Flow.Id == problem.Problem.Flow.Id;
  };
  // Anything but NotAvailable is a decision already made and is not drawn again. The problem is in
  // currentProblems itself but cannot block itself, since it is not at Participate when the search
  // runs.
  if (problem.SerializedData().Participation != NotAvailable || std::ranges::any_of(currentProblems, hasTheFlow))
    return false;
  const augury::ProblemGeneral& general = problem.Problem.General;
  if (!formulaCalculator.IsTrue(general.Target)) return false;
  // The comparison is strict: with an Exposure of 0.3, a draw of 0.29 takes part and one of 0.3
  // does not. With 0, no draw from zero upwards takes part.
  problem.SetParticipation(RandomUtils::Double() < general.Exposure ? Participate : NotParticipate);
  return true;
}

}  // namespace lumora
