// The host "augury" answers from the problems that were published to the content store. It predicts by a plain rule: a
// player gets each output's first option, and the next one, round and round, after each lesson about that problem. The
// options of a range are its start and its end; those of a flag are true and false.
#include <algorithm>
#include <map>

#include "backend/api/augury_server.h"
#include "backend/local/hosts/host.h"
#include "base/json.h"

namespace lumora::backend::augury {
namespace {

// The kind of value that each branch of options and ranges holds.
const std::map<std::string, std::string> predictedKinds = {
    {"coob", "NodeVarBool"},    {"cooi", "NodeVarInt"},       {"cool", "NodeVarLong"},  {"cood", "NodeVarDouble"},
    {"coos", "NodeVarString"},  {"coodt", "NodeVarDateTime"}, {"cooit", "NodeVarItem"}, {"coopa", "NodeVarPackage"},
    {"coobi", "NodeVarBinary"}, {"corin", "NodeVarInt"},      {"corlo", "NodeVarLong"}, {"cordo", "NodeVarDouble"}};

std::vector<Json> OptionsOf(const Json& values) {
  if (const Json* listed = values.Find("options")) return listed->Items();
  if (const Json* start = values.Find("start")) return {*start, values.At("end")};
  return {Json::Object({{"val", true}}), Json::Object({{"val", false}})};
}

// On the wire, a prediction looks like its output with one "value" in place of the "values".
PredictOutput Choose(const AuguryOutput& output, size_t turn) {
  Json json = Json::Parse(ToJson(output));
  Json& record = json.Members()[0].value;
  const auto [branch, values] = record.At("values").Members()[0].value.Members()[0];
  const std::vector<Json> options = OptionsOf(values);
  record.Remove("values");
  record["value"] = options.empty() ? Json::Object({{"NodeEmpty", Json::Object()}})
                                    : Json::Object({{predictedKinds.at(branch), options[turn % options.size()]}});
  return FromJson<PredictOutput>(json.Write());
}

struct Problems : Hosted<AuguryProblemServiceServer> {
  using Hosted::Hosted;

  Answer<AvailableAuguryProblems> AvailableProblems(const ICallContext&) override { return Published(); }
  Answer<AuguryProblemsCheck> Check(const ICallContext&) override { return AuguryProblemsCheck{Published().UpdatedAt}; }

  Answer<PredictOutputs> Predict(const ICallContext& call, AuguryInternalID id, PredictInputs) override {
    const auto problem = Find(id);
    if (!problem) return Refusal(Code::EntityNotFound, "There is no such problem.");
    const size_t turn = journal.Keys(LessonsKey(call, id)).size();
    PredictOutputs answer;
    for (const AuguryOutput& output : problem->Outputs.Outputs) answer.Outputs.push_back(Choose(output, turn));
    return answer;
  }

  Answer<shared::CommonSuccess> Learn(const ICallContext& call, AuguryInternalID id, PredictInputs inputs,
                                      PredictOutputs outputs, PredictLearn learn) override {
    if (!Find(id)) return Refusal(Code::EntityNotFound, "There is no such problem.");
    const std::string lessons = LessonsKey(call, id);
    journal.Put(lessons + std::to_string(1'000'000'000 + journal.Keys(lessons).size()),  // sorts by age
                AuguryProblemService::InLearn{id, std::move(inputs), std::move(outputs), std::move(learn)});
    return shared::CommonSuccess();
  }

  AvailableAuguryProblems Published() const {
    return FromJson<AvailableAuguryProblems>(state.store.Problems().Write());
  }

  std::optional<AuguryClientProblem> Find(const AuguryInternalID& id) const {
    const auto all = Published().All;
    const auto found = std::ranges::find(all, id, &AuguryClientProblem::Id);
    return found == all.end() ? std::nullopt : std::optional(*found);
  }

  static std::string LessonsKey(const ICallContext& call, const AuguryInternalID& id) {
    return PlayerKey(Who(call).player, "lessons/" + id.Id.Text() + '/');
  }
};

}  // namespace

void AddPrediction(Dispatcher& host, HostState& state) { AddServices<Problems>(host, state); }

}  // namespace lumora::backend::augury
