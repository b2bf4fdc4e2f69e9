/*
 * Gives each problem's record its JSON form and keeps the records on disk, one file for each
 * problem beside a list of their ids. The storage loads the list first and then each file on it,
 * and drops the ids whose file cannot be read. GetState is how a problem gets its record, new or
 * old, and RemoveRedundantStates later discards those that no list mentions. List and files have
 * to agree, so a change to one is followed by a change to the other.
 */
#include "sdk/flows/prediction/problem_states.h"

namespace lumora {
namespace {

template <class State>
ProblemState EmptyProblemState() {
  return State();
}

// In the order of the variant.
const struct {
  // Write and StepName use the variant's index as the row number, so a row out of place would save
  // one state under the key of another. The keys are in files on devices and must not change.
  std::string_view key, stepName;
  ProblemState (*make)();
} problemStateKinds[] = {{"collectingInputs", "Collecting inputs", EmptyProblemState<CollectingInputsProblemState>},
                         {"predict", "Predict", EmptyProblemState<PredictProblemState>},
                         {"active", "Active", EmptyProblemState<ActiveProblemState>},
                         {"failure", "Failure", EmptyProblemState<FailureProblemState>},
                         {"notActiveFlow", "Not active flow", EmptyProblemState<NotActiveFlowProblemState>},
                         {"nonexistentFlow", "Nonexistent flow", EmptyProblemState<NonexistentFlowProblemState>}};

struct ProblemStateConverter {
  static void Read(ProblemState& field, const Json& json, FieldReader& reader) {
    for (const auto& kind : problemStateKinds) {
      // Only the first key counts. An empty object matches no row and ends in the failure below.
      if (json.Members().empty() || json.Members()[0].key != kind.key) continue;
      // The variant must hold the right kind before the visit, which picks the reader by what is
      // in it.
      field = kind.make();
      return std::visit([&]<class T>(T& state) { FieldTypeOf<T>().read(&state, json.At(kind.key), reader); }, field);
    }
    json.Fail("The \"Name\" of this state is out of range.");
  }
  static void Write(const ProblemState& field, JsonWriter& out) {
    out.BeginObject();
    out.Key(problemStateKinds[field.index()].key);
    std::visit([&]<class T>(const T& state) { FieldTypeOf<T>().write(&state, out); }, field);
    out.EndObject();
  }
};

}  // namespace

std::string_view StepName(const ProblemState& state) { return problemStateKinds[state.index()].stepName; }

void CollectingInputsProblemState::Describe(Fields& fields) { fields("collectedEvents", Events); }
void PredictProblemState::Describe(Fields& fields) { fields("inputs", Inputs); }
void ActiveProblemState::Describe(Fields& fields) {
  fields("inputs", Inputs);
  fields("outputs", Outputs);
}

void ParticipateProblemSerializedState::Describe(Fields& fields) {
  fields("AuguryVersion", AuguryVersion);
  fields("FlowVersion", FlowVersion);
  fields.Converted<ProblemStateConverter>("State", State);
}

void AuguryProblemSerializedData::Describe(Fields& fields) {
  fields("AuguryId", AuguryId);
  fields("Participation", Participation);
  fields("ParticipateState", ParticipateState);
}

LoadedAuguryProblem::LoadedAuguryProblem(SdkRuntime& sdk, Guid id)
    : ControllerWithSaveRoutine(sdk, {FolderOfFiles{sdk.paths.User.AuguryProblemStatesFolder}.In(id.Text())}) {
  State.AuguryId = id;
}

void LoadedAuguryProblem::DeleteFileFromDisk() {
  // Otherwise a save that is still pending would write the file again after its deletion.
  needSave = false;
  persistenceManager.Delete();
}

void AuguryProblemStatesStorageState::Describe(Fields& fields) { fields("ProblemStates", ProblemStates); }

AuguryProblemStatesStorage::AuguryProblemStatesStorage(SdkRuntime& sdk)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.AuguryProblemStatesList}) {
  Load();
  // A record that cannot be loaded is forgotten together with its id. When its problem next asks,
  // GetState makes a new one, which is undecided.
  const auto isLost = [&](Guid id) {
    auto record = std::make_shared<LoadedAuguryProblem>(sdk, id);
    if (!record->Load()) return true;
    loadedAuguryProblems[id] = std::move(record);
    return false;
  };
  if (std::erase_if(State.ProblemStates, isLost)) Save();
}

std::shared_ptr<LoadedAuguryProblem> AuguryProblemStatesStorage::GetState(Guid id) {
  // For an unknown id this puts an empty entry into the map, which is filled through the reference
  // below.
  auto& record = loadedAuguryProblems[id];
  if (record) return record;
  record = std::make_shared<LoadedAuguryProblem>(sdk, id);
  // The new file has to be written even if nothing is changed in it, or the id would count as lost
  // at the next start.
  record->SetAsDirty();
  State.ProblemStates.push_back(id);
  Save();
  return record;
}

void AuguryProblemStatesStorage::RemoveRedundantStates(const std::function<bool(Guid)>& isListed) {
  // Goes through a copy, because the loop removes entries from the map itself.
  for (const auto& [id, record] : OrderedMap(loadedAuguryProblems)) {
    if (isListed(id)) continue;
    record->DeleteFileFromDisk();
    loadedAuguryProblems.Remove(id);
    std::erase(State.ProblemStates, id);
    Save();
  }
}

}  // namespace lumora
