#include "backend/api/augury.h"
#include "backend/local/test_player.h"

namespace lumora::backend::augury {
namespace {

using Client = AuguryProblemServiceClient;

struct PredictionHost : TwoPlayers {
  PredictionHost() { server.Store().PromoteProblems({Problem()}); }

  Json Problem() const {
    Json problem = Json::Parse(R"({"updatedAt": "2026-01-01T00:00:00.000Z", "version": 1, "learn": {"NoLearning": {}},
      "inputs": {"flow": [], "events": [], "traits": []},
      "general": {"name": "", "tags": [], "exposure": 1, "target": {"raw": "", "expression": {"lb": {"value": true}}}},
      "outputs": {"outputs": [
        {"config": {"path": "a", "values": {"cooptions": {"coos": {"options": [{"val": "x"}, {"val": "y"}]}}}}},
        {"trait": {"name": "b", "values": {"corange": {"cordo": {"start": {"val": 0.5}, "end": {"val": 1.5}}}}}},
        {"segment": {"name": "c", "values": {"cooptions": {"coob": {}}}}}]}})");
    problem["id"] = id.ToString();
    problem["flow"] = pelagon::common::FlowID{7, 1}.ToString();
    return problem;
  }
  std::string Predicted(TestPlayer& player) {
    const Json answer = Json::Parse(ToJson(player.Ask("augury", &Client::Predict, id, PredictInputs()).GetRight()));
    std::string values;
    for (const Json& output : answer.At("outputs").Items()) values += output.Members()[0].value.At("value").Write();
    return values;
  }
  auto Teach() {
    return ann.Ask("augury", &Client::Learn, id, PredictInputs(), PredictOutputs(),
                   PredictLearn(PredictLearn::reward{{1}}));
  }
  DateTime Stamp() { return ann.Ask("augury", &Client::Check).GetRight().UpdatedAt; }

  const AuguryInternalID id{Guid::New(), Guid::New()};
};

TEST_F(PredictionHost, EachLessonMovesItsPlayerOnToTheNextOptions) {
  Teach();
  EXPECT_EQ(Predicted(bob),
            R"({"NodeVarString":{"val":"x"}}{"NodeVarDouble":{"val":0.5}}{"NodeVarBool":{"val":true}})");
  EXPECT_EQ(Predicted(ann),
            R"({"NodeVarString":{"val":"y"}}{"NodeVarDouble":{"val":1.5}}{"NodeVarBool":{"val":false}})");
  Teach();
  EXPECT_EQ(Predicted(ann), Predicted(bob));
}

TEST_F(PredictionHost, TheListsDateRisesOnlyWhenItChanges) {
  const DateTime first = Stamp();
  server.Store().PromoteProblems({Problem()});
  EXPECT_EQ(Stamp(), first);
  server.Store().PromoteProblems({});
  EXPECT_GT(Stamp(), first);
  EXPECT_EQ(Teach().GetLeft().Code, shared::GenericFailureCode::EntityNotFound);
}

TEST_F(PredictionHost, TheProblemsAreNoFileToDownload) {
  ASSERT_TRUE(std::filesystem::exists(server.Store().folder / "problems.json"));
  EXPECT_FALSE(server.Store().Read("./problems.json"));
}

}  // namespace
}  // namespace lumora::backend::augury
