/*
 * Drives a phone through the life of a server-made flow: download, progress over restarts, its
 * end, replacement and withdrawal. Patience builds the flow, and its version number is what sets
 * two publications of it apart. The tests publish it, start the phone with the same few verbs, and
 * read from the answers at which step the flow stands.
 */
#include "sdk/flows/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using namespace formula_json;

struct FlowStory : DriverTest {
  // Counts levels until there are two, rests for three hours, and then asks the game.
  static TestFlow Patience(int version) {
    // The first event makes levels 1, and as 1 < 2 the flow goes back to listen; the second makes
    // it 2, and the flow goes on to its wait.
    const std::string levels = Member("$flow.levels");
    return TestFlow(7, version)
        .Declare("levels", "tel", 0)
        .Declare("answer", "tes", "")
        .On({{100, Literal(true), {{"$flow.levels", Op(levels, "+", Literal(1))}}}}, {{Op(levels, "<", Literal(2)), 1}})
        .Wait(3 * 3600)
        .Until(Op(Member("$flow.answer"), "==", Literal("yes please")))
        .Set("Progress.MissionsCompleted", levels)
        .End();
  }
  const DrivenPhone::Lines start{"init", "login", "wait 1"};
};

TEST_F(FlowStory, AFlowIsDownloadedAndGoesOnThroughRestartsToItsEnd) {
  TestFlow::Publish(server.Store(), {Patience(1)});
  DrivenPhone ann(server, start);
  // The first start only downloads the flow, which is there from the next start on.
  EXPECT_EQ(ann("flow 7"), "failed: There is no flow 7");
  ann.Restart(start);
  ann.Do({"submit Level first"});
  ann.Restart(start);
  EXPECT_EQ(ann("flow-variable Test levels"), "1");
  ann.Do({"local-event 100 level=2"});
  EXPECT_EQ(ann("flow Test"), "at ActionWait");

  ann.Quit();
  server.GoDown();
  ann.Restart({"shift-clock 2", "init"});
  EXPECT_EQ(ann("flow Test"), "at ActionWait");
  // The three hours are not over with a shift of 2, but they are with one of 4, and no server is
  // needed for it.
  ann.Restart({"shift-clock 4", "init"});
  EXPECT_EQ(ann("flow Test"), "at FilterFormula");
  ann.Do({"flow-variable Test answer yes please"});
  EXPECT_EQ(ann("trait Progress.MissionsCompleted int"), "2");
  ann.Restart({"init"});
  EXPECT_EQ(ann("flow Test"), "NotActive");
}

TEST_F(FlowStory, ANewVersionBeginsAnewAndAWithdrawnFlowGoes) {
  TestFlow::Publish(server.Store(), {Patience(1)});
  DrivenPhone ann(server, start);
  EXPECT_EQ(ann("apply-flows"), "yes");
  ann.Do({"stop-flow Test"});
  TestFlow::Publish(server.Store(), {Patience(2)});
  ann.Do({"download-flows", "wait 1"});
  EXPECT_EQ(ann("flow Test"), "NotActive");
  ann.Restart(start);
  // The new version runs only from this start on, and from its first step, although the old one
  // had been stopped.
  EXPECT_EQ(ann("flow Test"), "at FilterEvent");

  TestFlow::Publish(server.Store(), {});
  ann.Do({"download-flows", "wait 1"});
  EXPECT_EQ(ann("flows"), "NotificationPrompt NotActive, PreloadingScreenSelector NotActive") << "those of the game";
  EXPECT_EQ(ann("start-flow PreloadingScreenSelector"), "InitialConditionsAreNotSatisfied");
  EXPECT_EQ(ann("start-flow PreloadingScreenSelector anyway"), "Success");
}

}  // namespace
}  // namespace lumora::driver
