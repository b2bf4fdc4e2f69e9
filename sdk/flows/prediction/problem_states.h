#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "backend/api/augury.h"
#include "sdk/core/generic_variable.h"
#include "sdk/core/persistence/controller_with_save.h"

// What the device remembers of each prediction problem.
namespace lumora {

namespace augury = backend::augury;

using EventFields = OrderedMap<std::string, GenericVariable>;
using CollectedEvents = OrderedMap<std::string, EventFields>;  // by the event's id, in decimal

struct CollectingInputsProblemState {
  CollectedEvents Events;
  void Describe(Fields& fields);
};
struct PredictProblemState {
  augury::PredictInputs Inputs;
  void Describe(Fields& fields);
};
struct ActiveProblemState {
  augury::PredictInputs Inputs;
  std::vector<augury::PredictOutput> Outputs;
  void Describe(Fields& fields);
};
struct FailureProblemState {
  void Describe(Fields&) {}
};
struct NotActiveFlowProblemState {
  void Describe(Fields&) {}
};
struct NonexistentFlowProblemState {
  void Describe(Fields&) {}
};

// In JSON, an object whose one key names the kind.
using ProblemState = std::variant<CollectingInputsProblemState, PredictProblemState, ActiveProblemState,
                                  FailureProblemState, NotActiveFlowProblemState, NonexistentFlowProblemState>;
std::string_view StepName(const ProblemState& state);  // "Collecting inputs"

struct ParticipateProblemSerializedState {
  uint32_t AuguryVersion = 0;
  std::optional<uint32_t> FlowVersion;  // none without a flow
  ProblemState State;
  void Describe(Fields& fields);
};

enum class ProblemParticipationEnum { NotAvailable, Participate, NotParticipate };  // the first: not decided yet

struct AuguryProblemSerializedData {
  Guid AuguryId;
  ProblemParticipationEnum Participation = ProblemParticipationEnum::NotAvailable;
  std::optional<ParticipateProblemSerializedState> ParticipateState;  // while the player takes part
  void Describe(Fields& fields);
};

// One problem's record, in a file of its own.
class LoadedAuguryProblem : public ControllerWithSaveRoutine<AuguryProblemSerializedData> {
 public:
  LoadedAuguryProblem(SdkRuntime& sdk, Guid id);

  using ControllerWithSaveRoutine::Load;
  AuguryProblemSerializedData& Data() { return State; }
  void SetAsDirty() { Save(); }
  void DeleteFileFromDisk();
};

struct AuguryProblemStatesStorageState {
  std::vector<Guid> ProblemStates;
  void Describe(Fields& fields);
};

// Keeps the records, and the list of those that there are.
class AuguryProblemStatesStorage : public ControllerWithSaveRoutine<AuguryProblemStatesStorageState> {
 public:
  explicit AuguryProblemStatesStorage(SdkRuntime& sdk);

  std::shared_ptr<LoadedAuguryProblem> GetState(Guid id);  // a new one for a problem that is not known
  void RemoveRedundantStates(const std::function<bool(Guid)>& isListed);

 private:
  OrderedMap<Guid, std::shared_ptr<LoadedAuguryProblem>> loadedAuguryProblems;
};

}  // namespace lumora
