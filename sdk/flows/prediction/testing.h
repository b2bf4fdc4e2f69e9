#pragma once
#include <string>
#include <vector>

#include "backend/api/augury.h"
#include "sdk/flows/testing.h"

namespace lumora {

// For tests: a prediction problem in the form of the wire. Unless it is told otherwise, all players take part, and it
// learns from the score.
//
//   TestProblem::Publish(server.Store(), {TestProblem(1).Predicts("offer.moves", {8, 9})});
class TestProblem {
 public:
  static constexpr int64_t FlowId = 7;

  explicit TestProblem(int number, int64_t flow = FlowId) {
    const Guid id = Guid::Parse("00000000-0000-0000-0000-00000000000" + std::to_string(number)).value();
    document = Json::Parse(R"({"updatedAt": "2026-01-01T00:00:00.000Z", "version": 1, "outputs": {"outputs": []},
      "learn": {"AuguryReinforced": {"start": 0, "end": 1}}, "inputs": {"flow": [], "events": [], "traits": []},
      "general": {"name": "Test", "tags": [], "exposure": 1}})");
    With("id", backend::augury::AuguryInternalID{id, id}.ToString()).With("flow", FlowText(flow));
    For(formula_json::Literal(true));
  }
  Json document;

  TestProblem& With(const char* key, Json value) { return document[key] = std::move(value), *this; }
  TestProblem& For(const std::string& target, double exposure = 1) {
    document["general"]["target"] = Json::Parse(formula_json::FormulaJson(target));
    return document["general"]["exposure"] = exposure, *this;
  }
  TestProblem& Output(const std::string& json) { return document["outputs"]["outputs"].Add(Json::Parse(json)), *this; }
  // Whole numbers, for a path of the configuration or the name of a "trait" or of a "flow" variable.
  TestProblem& Predicts(const std::string& name, const std::vector<int>& numbers, const std::string& kind = "config") {
    Json output = Json::Object({{kind == "config" ? "path" : "name", name}, {"flow", document.At("flow")}});
    Json& options = output["values"]["cooptions"]["cooi"]["options"] = Json::List();
    for (const int number : numbers) options.Add(Json::Object({{"val", number}}));
    return Output(Json::Object({{kind, output}}).Write());
  }

  static std::string FlowText(int64_t id = FlowId) { return backend::pelagon::common::FlowID{id, 1}.ToString(); }
  // With the variables that prediction uses, and as yet no node but its start.
  static TestFlow Flow(int64_t id = FlowId) {
    TestFlow flow(id);
    for (const char* flag : {"predict", "active", "failure", "learn"}) flow.Declare(flag, "teb", false);
    return flow.Declare("score", "ted", 0.5).Declare("moves", "tel", 1);
  }
  static void Publish(const ContentStore& store, const std::vector<TestProblem>& problems) {
    std::vector<Json> all;
    for (const TestProblem& problem : problems) all.push_back(problem.document);
    store.PromoteProblems(all);
  }
};

}  // namespace lumora
