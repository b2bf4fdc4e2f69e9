/*
 * Plays a flow that asks the server for a prediction, puts it in place of a config value and
 * reports how well it did. Helper builds the flow, and the server's test problem supplies the
 * values. The test reads the shipped value first, and it must return whenever no prediction is
 * active.
 */
#include "sdk/flows/prediction/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using namespace formula_json;

struct PredictionStory : DriverTest {
  // After a level it asks for the offer's moves, and tells how the next one went. Then it rests for an hour.
  static TestFlow Helper() {
    return TestProblem::Flow()
        .On({{100}})
        .Set("$flow.predict", Literal(true))
        .Until(Member("$flow.active"))
        .On({{100, Literal(true), {{"$flow.score", If(EventField("levelPassed"), Literal(1.0), Literal(0.0))}}}})
        .SetAll({{"$flow.learn", Literal(true)}, {"$flow.active", Literal(false)}})
        .Wait(3600, 1);
  }
  const std::string moves = "gameplay.out_of_moves.first_offer.moves_to_add";
  const DrivenPhone::Lines start{"use-prediction", "init", "login", "wait 1"};
};

TEST_F(PredictionStory, AFlowGetsItsPredictionAndWhatItLearnsWithoutANetworkArrivesLater) {
  TestFlow::Publish(server.Store(), {Helper()});
  // The first prediction is 18 and the second 19, so the value tells which of them is in use.
  TestProblem::Publish(server.Store(), {TestProblem(1).Predicts(moves, {18, 19})});
  DrivenPhone ann(server, start);
  const std::string shipped = ann("config " + moves);
  EXPECT_EQ(ann("problems"), "none");
  ann.Restart(start);
  EXPECT_EQ(ann("problems"), "Test: Collecting inputs");

  ann.Do({"local-event 100"});
  EXPECT_EQ(ann("config " + moves), "18");
  EXPECT_EQ(ann("config-source " + moves), "prediction");
  server.GoDown();
  ann.Do({"local-event 100 levelPassed=true"});
  // The flow gives up its prediction when the level ends, even without the server.
  EXPECT_EQ(ann("config " + moves), shipped);

  ann.Quit();
  server.ComeBack();
  ann.Do(start);
  // The lesson was learned offline and kept over the restart; a passed level scores 1.
  EXPECT_EQ(Kept(ann, "lessons").Items().at(0).At("learn").At("reward").At("score").Double(), 1);
  // Two hours outlast the flow's rest of one, so it listens for an event again.
  PassHours(2, {&ann});
  ann.Do({"wait 1", "local-event 100"});
  EXPECT_EQ(ann("config " + moves), "19");

  TestProblem::Publish(server.Store(), {});
  ann.Do({"download-problems"});
  EXPECT_EQ(ann("apply-problems"), "yes");
  // With its problem withdrawn the prediction of 19 goes too.
  EXPECT_EQ(ann("config " + moves), shipped);
}

}  // namespace
}  // namespace lumora::driver
