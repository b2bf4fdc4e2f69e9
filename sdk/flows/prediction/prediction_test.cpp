/*
 * Drives the prediction feature end to end, from a simulated phone to a local backend. A test
 * publishes problems through Run, which launches the phone or downloads anew and then puts the
 * list into force. It then plays the flow's part by setting Boolean variables such as predict,
 * learn and active, and reads the outcome from the config, the traits, the flow's variables, the
 * problems' steps and the calls that the server has received. The fixture shares one phone and one
 * server within a test, and compares the logged errors with expectedErrors at the very end.
 */
#include <gmock/gmock.h>

#include "base/files.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/flows/flows_controller.h"
#include "sdk/flows/prediction/augury_controller.h"
#include "sdk/flows/prediction/augury_service.h"
#include "sdk/flows/prediction/qv_augury.h"
#include "sdk/flows/prediction/testing.h"
#include "sdk/flows/qv_flows.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using namespace formula_json;
using testing::HasSubstr;
namespace Progress = QVTraitsGenerated::Progress;

class Prediction : public OnlineTest {
 protected:
  // The config's own value for offer.moves is 5, so in the tests below a 5 means that no
  // prediction is in force on that path, while 8 is the first value that Moves predicts.
  Prediction() {
    phone.settings->General.AuguryEnabled = true;
    phone.setup.config = ConfigOf(Json::Parse(R"({"offer": {"moves": 5, "price": 9}})"));
    TestProblem::Flow().Rest().Ship(*phone.settings);
  }
  // Runs after the test's body, so a test may set expectedErrors as late as its last line. An
  // error that was expected but did not come fails the test just as one too many does.
  ~Prediction() { EXPECT_EQ(errors.size(), expectedErrors) << quiet.Text(); }

  // Of the two values, the first prediction brings 8 and the next one 9.
  static TestProblem Moves(int number = 1) { return TestProblem(number).Predicts("offer.moves", {8, 9}); }
  void Run(const std::vector<TestProblem>& problems) {
    TestProblem::Publish(server.Store(), problems);
    // The first Run of a test launches the phone, which fetches the list by itself; a later one
    // has to ask for it. Either way the list waits until ApplyLocalUpdates, and as that must
    // answer true, each Run has to bring some change.
    phone.Use().isInitialized ? QVAugury::DownloadRemoteProblems() : phone.Launch();
    Pass();
    EXPECT_TRUE(QVAugury::ApplyLocalUpdates());
  }
  void SetUp() override { phone.Open(); }
  void Restart() {
    phone.Quit();
    phone.Launch();
    Pass();
  }
  // Lets requests under way get their answers. Set and Restart end with it, so tests that need to
  // act before the answer call SetValue directly instead.
  void Pass() { phone.Wait(0.2); }

  // Looks the flow up anew at each call, as a restart or an update may have replaced the object,
  // and throws rather than hand a null to the callers, which use the result unchecked.
  static std::shared_ptr<QVFlow> Flow(int64_t id = TestProblem::FlowId) {
    for (const auto& flow : QVFlows::GetAvailableFlows())
      if (flow->Id() == id) return flow;
    throw std::logic_error("There is no such flow");
  }
  static bool Flag(const char* name) { return Flow()->Variables().Of<bool>(name)->Value().value(); }
  void Set(const char* name, bool value = true, int64_t flow = TestProblem::FlowId) {
    Flow(flow)->Variables().Of<bool>(name)->SetValue(value);
    Pass();
  }
  static int OfferedMoves() { return QVConfig::TryGetInt("offer.moves").value_or(-1); }

  std::string Steps() {
    std::vector<std::string> steps;
    for (const auto& problem : phone.Use().Get<AuguryController>().CurrentProblems())
      steps.emplace_back(problem->Status());
    return Join(steps, ", ");
  }
  // The values of a list of inputs.
  static std::string Values(const Json& list) {
    std::vector<std::string> values;
    for (const Json& input : list.Items()) {
      // Goes down through the first member of each object until one has a "value", then pairs that
      // value with the outermost key: {"ti": {"value": 2}} gives "ti 2".
      const Json* record = &input;
      while (!record->Find("value")) record = &record->Members().at(0).value;
      values.push_back(input.Members()[0].key + ' ' + record->At("value").Write());
    }
    return Join(values, ", ");
  }
  // Needs at least one earlier predict call, since back() of an empty list is undefined.
  Json LastInputs() { return Json::Parse(server.Calls("predict").back().body).At("inputs"); }
  std::vector<Json> Lessons() {
    const Json player = server.Player(QVApi::UserId());
    return player.Find("lessons") ? player.At("lessons").Items() : std::vector<Json>();
  }

  size_t expectedErrors = 0;
};

TEST_F(Prediction, APredictionHoldsWhileItsFlowWantsItAndTheServerLearnsFromIt) {
  Run({Moves()
           .Predicts("moves", {3}, "flow")
           .Predicts("Progress.MissionsCompleted", {4}, "trait")
           .Predicts("offer.price", {})});
  EXPECT_EQ(Steps(), "Collecting inputs");
  Set("predict");
  EXPECT_EQ(server.Calls("predict").size(), 1u);
  // The answer has cleared predict and set active, in that order, as Conclude does it.
  EXPECT_TRUE(!Flag("predict") && Flag("active"));
  EXPECT_EQ(OfferedMoves(), 8);
  // This path was predicted with no values at all, and it then reads as having no int, though the
  // config itself says 9.
  EXPECT_FALSE(QVConfig::TryGetInt("offer.price"));
  EXPECT_EQ(Flow()->Variables().Of<int64_t>("moves")->Value(), 3);

  Set("learn");
  EXPECT_FALSE(Flag("learn"));
  ASSERT_EQ(Lessons().size(), 1u);
  EXPECT_EQ(Lessons()[0].At("learn").Write(), R"({"reward":{"score":0.5}})");
  EXPECT_THAT(Lessons()[0].At("outputs").Write(), HasSubstr(R"({"NodeVarInt":{"val":8}})"));

  // Ending the prediction uncovers what lay beneath: the config's 5 and the flow's own 1. The
  // trait stays at 4, because a trait is written and not merely overlaid.
  Set("active", false);
  EXPECT_EQ(OfferedMoves(), 5);
  EXPECT_EQ(Flow()->Variables().Of<int64_t>("moves")->Value(), 1);
  EXPECT_EQ(Progress::MissionsCompleted.Get(), 4);
  Set("predict");
  EXPECT_EQ(OfferedMoves(), 9);
}

TEST_F(Prediction, InputsAreWhatTheDeviceKnowsOrElseTheirDefaults) {
  // The first three entries ask for one trait under three types. Its value will be 4294967298,
  // whose low 32 bits are 2: as Int it passes the options [2], as Long it does not and gives way
  // to the default 1. The last default, "soon", is no date and ends as the year 1.
  const std::string traits = R"([
    {"name": "Progress.HighestLevel_Player", "dataType": "Int", "hash": "", "options": {"ioi": {"default": 0, "options": [2]}}},
    {"name": "Progress.HighestLevel_Player", "dataType": "Long", "hash": "", "options": {"iol": {"default": 1, "options": [2]}}},
    {"name": "Progress.HighestLevel_Player", "dataType": "Double", "hash": "", "options": {"ios": {"default": "no"}}},
    {"name": "Custom.PreloadingTime", "dataType": "Double", "hash": "", "options": {"iod": {"default": 1.5}}},
    {"name": "No.Trait", "dataType": "DateTime", "hash": "", "options": {"iodt": {"default": "soon"}}}])";
  // This tail closes a flow entry as well as an event entry, and its default of -1 shows where
  // nothing was known: for flow 99, which does not exist, and for event 101, which is not sent.
  const std::string moves =
      R"(, "hash": "", "fields": [{"name": "moves", "dataType": "Long", "options": {"iol": {"default": -1}}}]})";
  const std::string flows = R"([{"flowId": ")" + TestProblem::FlowText() + '"' + moves + R"(, {"flowId": ")" +
                            TestProblem::FlowText(99) + '"' + moves + ']';
  // The allowed date is written with an offset of two hours and is the same instant as midnight
  // UTC, which is what the event below carries. Were the texts compared, the default from 2000
  // would come out.
  const std::string events = R"([{"event": 100, "hash": "", "fields": [
      {"name": "won", "dataType": "Boolean", "options": {"iob": {"default": false}}},
      {"name": "name", "dataType": "String", "options": {"ios": {"default": "none"}}},
      {"name": "at", "dataType": "DateTime", "options": {"iodt": {"default": "2000-01-01T00:00:00.000Z", "options": ["2026-05-05T02:00:00.000+02:00"]}}}]},
    {"event": 101)" + moves + ']';
  const std::string both = R"({"traits": )" + traits + R"(, "flow": )" + flows;
  Run({Moves()
           .With("inputs", Json::Parse(both + R"(, "events": )" + events + '}'))
           .With("learn", Json::Parse(R"({"AuguryCustomLearning": )" + both + "}}"))});

  phone.Use().Get<TraitsController>().SetIntTrait("Progress.HighestLevel_Player", (int64_t(1) << 32) + 2,
                                                  UpdateTraitType::OverrideIfExists);
  // Both go out as event 100, and the later one replaces the earlier as a whole. The name in the
  // first is therefore lost, and the input falls back to "none" instead of mixing two events.
  AnalyticsCustomVariables first, second;
  first.AddStringVariable("name", "forgotten", "");
  second.AddBoolVariable("won", true, "");
  second.AddDateTimeVariable("at", DateTime(2026, 5, 5, 0, 0, 0, 0, DateTime::Kind::Utc), "");
  ApiLocalEventsHelper::InternalSubmitEvent(100, first);
  ApiAnalyticsHelper::InternalSubmitEvent(100, second, {});
  Set("predict");
  const std::string noDate = R"(, tt "0001-01-01T00:00:00.000+00:00")";
  EXPECT_EQ(Values(LastInputs().At("traits")), R"(ti 2, tl 1, ts "no", td 1.5)" + noDate);
  EXPECT_EQ(Values(LastInputs().At("flow")), "FlowValueLong 1, FlowValueLong -1");
  EXPECT_EQ(
      Values(LastInputs().At("events")),
      R"(EventValueBoolean true, EventValueString "none", EventValueDatetime "2026-05-05T00:00:00.000Z", EventValueLong -1)");

  Set("learn");  // which takes what the options do not allow
  EXPECT_EQ(Values(Lessons().at(0).At("learn").At("custom").At("values").At("traits")),
            R"(ti 2, tl 4294967298, ts "no", td 1.5)" + noDate);
}

// Each round sets failure back to false at its end, which returns the problem to collecting, so
// the next fault meets the same starting point.
TEST_F(Prediction, AFailureOfAnyKindIsToldToTheFlowAndNotTriedAgain) {
  Run({Moves()});
  for (const Fault& fault : {Fault::Failure(), Fault::Status(500), Fault::Html()}) {
    server.ForgetCalls();
    server.FailNext("predict", fault);
    Set("predict");
    // Long enough for a repeated request to show up in the count below.
    phone.Wait(2);
    EXPECT_TRUE(Flag("failure") && !Flag("predict") && !Flag("active"));
    EXPECT_EQ(server.Calls("predict").size(), 1u);
    EXPECT_EQ(Steps(), "Failure");
    Set("failure", false);
    EXPECT_EQ(Steps(), "Collecting inputs");
  }
  expectedErrors = 1;  // the transport's, of the answer that it cannot read
}

TEST_F(Prediction, ABadProblemTakesOutOnlyItself) {
  TestProblem::Flow(8).Rest().Ship(*phone.settings);
  // Each problem is bad in its own way. The first has a number for a target and stays undecided;
  // the second names offer.moves twice, so its answer is turned down and the path keeps 5; the
  // third has two traits that are skipped, while the one after them is still set.
  Run({TestProblem(1, 9).For(Literal(1)), Moves(2).Predicts("offer.moves", {7}),
       TestProblem(3, 8)
           .Predicts("No.Trait", {1}, "trait")
           .Predicts("Custom.PreloadingTime", {1}, "trait")
           .Predicts("Progress.MissionsCompleted", {4}, "trait")});
  Restart();
  EXPECT_EQ(errors.size(), 2u);  // the target that is no Boolean, each time
  Set("predict");
  Set("predict", true, 8);
  EXPECT_EQ(Steps(), "Undecided, Failure, Active");
  EXPECT_EQ(OfferedMoves(), 5);
  EXPECT_EQ(Progress::MissionsCompleted.Get(), 4);
  // Two for the target, counted above, and three more once the flows have asked.
  expectedErrors = 5;
}

TEST_F(Prediction, AProblemThatCannotBeReadIsLeftOutAndAskedForAgain) {
  // The first problem has a kind of learning that this program does not know, as a list from a
  // newer server might.
  const std::vector problems{TestProblem(2, 8).With("learn", Json::Parse(R"({"NextYearsKind": {}})")), Moves()};
  TestProblem::Publish(server.Store(), {Moves()});
  Json list = server.Store().Problems();
  list["all"] = Json::List({problems[0].document, problems[1].document});
  // Replaces one answer only, with a list made by hand that holds both problems. The store itself
  // has just the readable one, so the second download succeeds in the ordinary way.
  server.FailNext("availableProblems", Fault::Body(Json::Object({{"Success", list}}).Write()));
  phone.Launch();
  Pass();
  EXPECT_THAT(errors, testing::ElementsAre(HasSubstr("is left out")));
  expectedErrors = 1;

  Restart();  // perhaps as a newer app
  Set("predict");
  EXPECT_EQ(OfferedMoves(), 8);
  // After a list that was read in full, a restart makes no second call, as EveryStartBeginsAnew
  // shows. The problem left out is what causes this one.
  EXPECT_EQ(server.Calls("availableProblems").size(), 2u);
}

TEST_F(Prediction, AScoreThatIsNoNumberHoldsUpNoOtherLesson) {
  Run({Moves()});
  Set("predict");
  // With the server away, the three lessons have to queue up, with the two odd scores ahead of the
  // good one.
  server.GoDown();
  for (const double score : {std::nan(""), HUGE_VAL, 0.75}) {
    Flow()->Variables().Of<double>("score")->SetValue(score);
    Set("learn");
  }
  // This one is not learned but left in the flow, so that the flow's own saved state has to carry
  // a NaN through the restart. That active is still set afterwards shows that the state could be
  // read.
  Flow()->Variables().Of<double>("score")->SetValue(std::nan(""));
  Pass();
  server.ComeBack();
  Restart();
  phone.Wait(2);
  EXPECT_TRUE(Flag("active"));
  ASSERT_FALSE(Lessons().empty());
  EXPECT_EQ(Lessons().back().At("learn").At("reward").At("score").Double(), 0.75);
}

// No list that can be read has such a problem.
TEST_F(Prediction, AnInputWithoutOptionsMakesItFail) {
  phone.Launch();
  ApiController& sdk = phone.Use();
  // Such a problem would be dropped while its list is read, so it is built here from a good model
  // and run without the controller.
  auto model = backend::FromJson<augury::AuguryClientProblem>(Moves().document.Write());
  model.Inputs.Traits.push_back({.Name = "Custom.PreloadingTime"});
  AuguryProblemsTree tree;
  // It must be a shared_ptr before the state machine starts: During takes weak_from_this, and
  // without an owner none of the handlers would ever run.
  const auto problem = std::make_shared<RuntimeAuguryProblem>(
      model, sdk.Get<AuguryProblemStatesStorage>().GetState(model.Id.Id),
      AuguryServices{sdk.Get<FlowsController>(), sdk.Get<TraitsController>(), tree,
                     sdk.Get<AuguryLearnQueueController>(), sdk.Get<AuguryPredictor>()});
  // Has to come first, since InitializeStateMachine leaves a problem alone unless it takes part.
  problem->SetParticipation(ProblemParticipationEnum::Participate);
  problem->InitializeStateMachine();
  Set("predict");
  // The inputs could not be collected, so the predictor was given none and reported a failure
  // without calling the server.
  EXPECT_TRUE(Flag("failure") && server.Calls("predict").empty());
  expectedErrors = 1;
}

TEST_F(Prediction, AProblemFollowsItsFlowThroughItsRuns) {
  Run({Moves(), TestProblem(2, 99)});
  // Set would wait for the answer; here the flow has to end while the request is still under way.
  Flow()->Variables().Of<bool>("predict")->SetValue(true);
  Flow()->Deactivate();
  EXPECT_EQ(Steps(), "Not active flow, Nonexistent flow");
  Flow()->Activate(true);
  Pass();
  EXPECT_FALSE(Flag("active"));  // the answer was for the run before
  Set("predict");
  EXPECT_EQ(OfferedMoves(), 8);

  // Only flow 99 is published now, so the usual flow disappears as 99 arrives, and the two
  // problems change places. The prediction in force goes with its flow.
  TestFlow::Publish(server.Store(), {TestProblem::Flow(99).Rest()});
  QVFlows::DownloadRemoteUpdates();
  phone.Wait(1);
  QVFlows::ApplyLocalUpdates();
  EXPECT_EQ(Steps(), "Nonexistent flow, Collecting inputs");
  EXPECT_EQ(OfferedMoves(), 5);
}

TEST_F(Prediction, AFlowMayEndInTheMiddleOfTheAnswer) {
  const std::string asked = Member("$flow.predict");
  // Three flows that end at three points of one answer. This one ends as soon as predict is
  // cleared, before active is set.
  TestProblem::Flow(11).Until(asked).Until(Op("!", asked)).End().Ship(*phone.settings);
  // Ends at the setting of active, before the problem has entered its active state.
  TestProblem::Flow(12).Until(Member("$flow.active")).End().Ship(*phone.settings);
  // Ends through its own prediction: the trait becomes 13 while the outputs are being applied.
  TestProblem::Flow(13).Until(Op(Member("Progress.MissionsCompleted"), "==", Literal(13))).End().Ship(*phone.settings);
  std::vector<TestProblem> problems;
  for (const int flow : {11, 12, 13})
    problems.push_back(TestProblem(flow - 10, flow)
                           .Predicts("offer.moves", {8})
                           .Predicts("Progress.MissionsCompleted", {flow}, "trait"));
  Run(problems);
  for (const int flow : {11, 12, 13}) Set("predict", true, flow);
  EXPECT_EQ(Steps(), "Not active flow, Not active flow, Not active flow");
  EXPECT_EQ(OfferedMoves(), 5);
}

TEST_F(Prediction, OfTwoPredictionsForOnePathTheNewerProblemHolds) {
  for (const int flow : {8, 9}) TestProblem::Flow(flow).Rest().Ship(*phone.settings);
  // The flows ask in the order 7, 8, 9, so if the latest answer won, the path would read 3. The
  // later updatedAt of the first problem makes it 8.
  Run({Moves().With("updatedAt", "2026-02-01T00:00:00.000Z"), TestProblem(2, 8).Predicts("offer.moves", {2}),
       TestProblem(3, 9).Predicts("offer.moves", {3})});
  for (const int flow : {7, 8, 9}) Set("predict", true, flow);
  EXPECT_EQ(OfferedMoves(), 8);
  Set("active", false);
  EXPECT_EQ(OfferedMoves(), 3);  // of equally old ones, the last
}

TEST_F(Prediction, WhoTakesPartIsDecidedOnceAndForOneProblemOfAFlow) {
  const std::string isPast5 = Op(Member("Progress.HighestLevel_Player"), ">", Literal(5));
  // The first problem's target is true, but the 0 beside it admits nobody. The other two share a
  // flow and wait for a level above 5.
  Run({Moves(1).For(Literal(true), 0), Moves(2).For(isPast5), Moves(3).For(isPast5)});
  EXPECT_EQ(Steps(), "Not taking part, Undecided, Undecided");
  // Looking again at undecided problems changes nothing while the level is not past 5, and so the
  // answer is false.
  EXPECT_FALSE(QVAugury::ApplyLocalUpdates());
  Progress::HighestLevel_Player.Set(6);
  EXPECT_TRUE(QVAugury::ApplyLocalUpdates());
  // At level 6 both targets hold, but a flow takes only one problem, the first that is listed.
  EXPECT_EQ(Steps(), "Not taking part, Collecting inputs, Undecided");

  // The new versions turn the targets round: the first would now admit the player and the second
  // would not. Both earlier decisions stand, also after the restart.
  Run({Moves(1).With("version", 2), Moves(2).With("version", 2).For(Literal(false)), Moves(3)});
  Restart();
  EXPECT_EQ(Steps(), "Not taking part, Collecting inputs, Undecided");
}

TEST_F(Prediction, AFlowStaysWithItsProblemThoughAnotherIsListedFirst) {
  Run({Moves(1).For(Op(Member("Progress.HighestLevel_Player"), ">", Literal(5))), Moves(2)});
  Progress::HighestLevel_Player.Set(6);
  // The second round is the harder one: after the restart the first problem is looked at first and
  // its target now holds, yet the saved participation of the second keeps the flow.
  for (int starts = 0; starts < 2; ++starts) {
    EXPECT_EQ(Steps(), "Undecided, Collecting inputs");
    Restart();
  }
}

TEST_F(Prediction, ANewListWaitsAndRestartsOnlyWhatHasChanged) {
  int downloads = 0;
  // Subscribed before the first launch, so that the download of the launch counts as well.
  const Subscription counting = QVAugury::OnProblemsDownloaded().On([&] { ++downloads; });
  Run({Moves()});
  Set("predict");
  Run({Moves(), TestProblem(2, 99)});
  EXPECT_EQ(Steps(), "Active, Nonexistent flow");

  TestProblem::Publish(server.Store(), {Moves().With("version", 2)});
  for (int twice = 0; twice < 2; ++twice) QVAugury::DownloadRemoteProblems(), Pass();
  // One for each Run and one for version 2. The second request for the same list reports nothing.
  EXPECT_EQ(downloads, 3);
  // The downloaded version changes nothing until it is applied.
  EXPECT_EQ(OfferedMoves(), 8);
  QVAugury::ApplyLocalUpdates();
  Pass();
  EXPECT_EQ(Steps(), "Collecting inputs");
  EXPECT_EQ(OfferedMoves(), 5);
  // The second problem is no longer listed, and its record's file has gone with it.
  EXPECT_EQ(
      std::ranges::distance(std::filesystem::directory_iterator(phone.Use().paths.User.AuguryProblemStatesFolder)), 1);
}

TEST_F(Prediction, EveryStartBeginsAnewButAFlowThatStillAsksGetsItsAnswer) {
  Run({Moves()});
  Set("predict");
  Restart();
  EXPECT_EQ(Steps(), "Collecting inputs");
  EXPECT_EQ(OfferedMoves(), 5);
  EXPECT_EQ(server.Calls("availableProblems").size(), 1u);

  // Quits before the answer can come, so the flow is saved with predict still true. After the
  // restart the problem finds it so when the flow starts, and asks again.
  Flow()->Variables().Of<bool>("predict")->SetValue(true);
  Restart();
  EXPECT_FALSE(Flag("predict"));
}

TEST_F(Prediction, ADamagedRecordCostsOnlyItsOwnDecision) {
  Run({Moves(1).For(Literal(true), 0), TestProblem(2, 8).For(Literal(true), 0)});
  // Both problems are now open to everyone, so only a saved decision can still keep the player
  // out.
  Run({Moves(1), TestProblem(2, 8)});
  const auto folder = phone.Use().paths.User.AuguryProblemStatesFolder;
  phone.Quit();
  // Records are named by the problem's id. The first problem loses its decision and is decided
  // afresh, while the second keeps its own.
  WriteFile(folder / "00000000-0000-0000-0000-000000000001", "damaged");
  phone.Start();
  EXPECT_EQ(Steps(), "Collecting inputs, Not taking part");
  expectedErrors = 1;
}

TEST_F(Prediction, ADamagedListCostsNoDecision) {
  Run({Moves().For(Literal(true), 0)});
  const auto list = phone.Use().paths.User.AuguryProblems;
  phone.Quit();
  WriteFile(list, "damaged");
  phone.Launch();
  // Without a readable list there are no problems, but their records stay on disk. That is why the
  // old decision still holds once the list is back, though the problem now admits everyone.
  EXPECT_EQ(Steps(), "");
  Run({Moves()});
  EXPECT_EQ(Steps(), "Not taking part");
  expectedErrors = 1;
}

TEST_F(Prediction, OnlyFailuresOfTheTransportRepeatADownloadAndOnlyThrice) {
  Run({Moves()});
  // Four calls are the first and three repeats. An answer that reports a failure, or that cannot
  // be read, is not asked for again.
  const std::pair<Fault, size_t> cases[] = {{Fault::Status(500), 4}, {Fault::Failure(), 1}, {Fault::Html(), 1}};
  // The server's list has to differ from the phone's, or the check would find nothing new and
  // availableProblems would not be called.
  TestProblem::Publish(server.Store(), {});
  for (const char* method : {"AuguryProblemService/check", "availableProblems"}) {
    for (const auto& [fault, calls] : cases) {
      // Takes away the fault of the case before, which would otherwise last for good.
      server.Heal();
      server.ForgetCalls();
      server.FailNext(method, fault, LocalBackend::Always);
      // The second request comes while the first is under way and must add no calls of its own.
      for (int twice = 0; twice < 2; ++twice) QVAugury::DownloadRemoteProblems();
      phone.Wait(70);
      EXPECT_EQ(server.Calls(method).size(), calls) << method;
    }
  }
  EXPECT_FALSE(QVAugury::ApplyLocalUpdates());
  expectedErrors = 2;  // the transport's, of the answers that it cannot read
}

TEST_F(Prediction, LessonsOutliveTheProgramAndKeepTheirOrder) {
  Run({Moves()});
  Set("predict");
  server.GoDown();
  for (const double score : {0.25, 0.5, 0.75}) {
    Flow()->Variables().Of<double>("score")->SetValue(score);
    Set("learn");
  }
  // Unlike Quit, leaves no chance to save at the end, so each lesson must already be on disk.
  phone.Kill();
  server.ComeBack();
  server.FailNext("learn", Fault::Failure("CodecFailed"));  // drops the first
  // This failure and the next leave the lesson in the queue. Each costs a wait, which is why
  // nothing has arrived after 5 seconds and both remaining lessons have after 7.
  server.FailNext("learn", Fault::Failure());
  server.FailNext("learn", Fault::Status(500));
  phone.Launch();
  phone.Wait(5);
  EXPECT_TRUE(Lessons().empty());
  phone.Wait(2);
  ASSERT_EQ(Lessons().size(), 2u);
  EXPECT_EQ(Lessons()[0].At("learn").At("reward").At("score").Double(), 0.5);
  // Lessons that were delivered are not sent again at the next start.
  Restart();
  EXPECT_EQ(Lessons().size(), 2u);
}

TEST_F(Prediction, SwitchedOffItDoesNothing) {
  // The fixture switches prediction on; this puts back the value that the settings ship with.
  phone.settings->General.AuguryEnabled = ShippedSettings()->General.AuguryEnabled;
  TestProblem::Publish(server.Store(), {Moves()});
  phone.Launch();
  QVAugury::DownloadRemoteProblems();
  Set("predict");
  EXPECT_FALSE(QVAugury::ApplyLocalUpdates());
  EXPECT_TRUE(server.Calls("AuguryProblemService/check").empty());
}

// Records written by one version must be readable by the next, so reading and writing has to give
// back the very same text. The records here have no FlowVersion, and none may appear. A state with
// an unknown key has to throw, not turn into some default state.
TEST(ProblemRecord, KeepsItsForm) {
  const JsonSerializer& serializer = PersistenceJsonSerializer;
  for (const std::string state :
       {R"({"collectingInputs":{"collectedEvents":{"100":{"level":{"Type":"int","Value":3}}}}})",
        R"({"active":{"inputs":{"flow":[],"events":[],"traits":[]},"outputs":[]}})", R"({"notActiveFlow":{}})"}) {
    const std::string text = R"({"AuguryId":"00000000-0000-0000-0000-000000000001","Participation":1,)"
                             R"("ParticipateState":{"AuguryVersion":2,"State":)" +
                             state + "}}";
    EXPECT_EQ(serializer.Serialize(serializer.Deserialize<AuguryProblemSerializedData>(Json::Parse(text))), text);
    EXPECT_ANY_THROW(
        serializer.Deserialize<ParticipateProblemSerializedState>(Json::Parse(R"({"State":{"other":{}}})")));
  }
}

}  // namespace
}  // namespace lumora
