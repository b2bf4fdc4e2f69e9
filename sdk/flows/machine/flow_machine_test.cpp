/*
 * Runs whole flows on a simulated phone and checks where they stand, what they wrote and how they
 * ended. The tests build a flow node by node, start it with Run, then move it by events, traits,
 * clock shifts or restarts. The first node added after the start is number 1, and At gives -1 once
 * the run is over. Expected errors are taken up by ExpectOneError, which also shows that a problem
 * is logged once and not repeated. The last two tests read and write the documents without a
 * phone.
 */
#include "sdk/flows/flows_fixture.h"
#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {
namespace {

using namespace formula_json;
using namespace std::chrono_literals;
using testing::ElementsAre;

struct RunningFlow : FlowsFixture {
  static constexpr int Knock = 201;  // a local event
  static TestFlow Counting(int64_t id = 7) { return TestFlow(id).Declare("n", "tei", 0); }
  // nPlusOne is built from n, so n has to be declared first.
  const std::string n = Member("$flow.n"), nPlusOne = Op(n, "+", Literal(1));
  const std::string level = Member(Level.path), missions = Member(Missions.path);
};

TEST_F(RunningFlow, GoesThroughEveryKindOfNodeAndTellsTheGame) {
  const auto flow = Run(Counting()
                            .With("tags", Json::Parse(R"([{"key": "offer"}])"))
                            .For(Literal(false))
                            .Until(Op(level, ">=", Literal(2)))
                            .On({{LevelEvent, Literal(true), {{"$flow.deep.n", EventField("level")}}}})
                            .Wait(0)
                            .Set(Missions.path, nPlusOne)
                            .End());
  EXPECT_THAT(flow->Tags(), ElementsAre("offer"));
  std::string told;
  flow->OnBeforeStart.On([&] { told += "start "; }).Forever();
  flow->OnNodeTransitedTo.On([&](const QVFlowNode& node) { told += std::to_string(node.Id) + node.Name + ' '; })
      .Forever();
  flow->OnVariableChanged.On([&](const std::string& name) { told += name + ' '; }).Forever();
  flow->OnTerminated.On([&](const TerminationArgs& args) { told += ToText(args.Reason); }).Forever();

  EXPECT_EQ(flow->Activate(false), Result::InitialConditionsAreNotSatisfied);
  // The argument true passes over the start condition, which is false here and has just refused
  // the call with false.
  EXPECT_EQ(flow->Activate(true), Result::Success);
  const auto kept = Number();
  // The run still stands at the formula filter, so this event is lost and not kept for the event
  // filter behind it. Level 1 then falls short of 2.
  QVAnalyticsGenerated::SubmitLevel({.Level = 1});
  Level.Set(1);
  EXPECT_EQ(At(), 1);
  Level.Set(2);
  // The name "$flow.deep.n" writes n, as the part after the last dot counts. So n becomes 40, the
  // wait of 0 seconds is over on arrival, and Missions gets 40 + 1 = 41.
  QVAnalyticsGenerated::SubmitLevel({.Level = 40});
  EXPECT_EQ(told, "start 1FilterFormula 2FilterEvent n 3ActionWait 4ActionTransform 5End EndNodeReached");
  EXPECT_EQ(Missions.Get(), 41);
  EXPECT_EQ(flow->State(), State::NotActive);

  // A variable kept from a run that is over can still be read with its last value, but a write is
  // refused and logged.
  kept->SetValue(1);
  ExpectOneError("which have state state");
  EXPECT_EQ(kept->Value(), 40);
}

TEST_F(RunningFlow, TheFirstFilterThatHoldsTakesAnEventAndDecisionsDoNotSeeIt) {
  const std::string score = Member("$event.score");
  const auto flow =
      Run(Counting()
              .On({{Knock, Op(score, ">", Literal(10)), {{"$flow.n", score}}},
                   {Knock, Op(score, ">", Literal(5)), {{"$flow.n", Literal(-1)}}}},
                  {{Op(score, ">", Literal(0)), 2}, {Op(n, ">", Literal(0)), 3}, {Op(n, ">", Literal(1)), 2}}, 4)
              .Rest()
              .Rest()
              .Rest());
  // Another event and a score of 5 satisfy no filter. A score of 20 satisfies both, the first one
  // wins and n = 20 leads to node 3, although the decision on the score stands earlier: decisions
  // don't get the event. A score of 6 sets n to -1, no decision holds, and the default 4 is taken.
  for (const auto& [event, given, node, value] :
       {std::tuple(Knock + 1, 20, 1, 0), {Knock, 5, 1, 0}, {Knock, 20, 3, 20}, {Knock, 6, 4, -1}}) {
    flow->Reactivate(false);
    Raise(event, given);
    EXPECT_EQ(At(), node) << given;
    EXPECT_EQ(Number()->Value(), value) << given;
  }
}

TEST_F(RunningFlow, AFormulaOfTheTimeIsCheckedOnlyNowAndThen) {
  const std::string noon = (phone.device.utcNow() + 1h).IsoText().substr(0, 19) + 'Z';
  phone.settings->Flows.WaitIntervalForDynamicFormula = 3;
  Run(TestFlow()
          .Declare("when", "tedt", noon)
          .Until(Op(Op(Call("Now"), ">", Member("$flow.when")), "||", Op(level, ">", Literal(0))))
          .Rest());
  // The formula calls Now, so it is checked by interval and not on trait changes; a level that is
  // 1 just for a moment goes unnoticed.
  Level.Set(1);
  Level.Set(0);
  // Of these 4 seconds 3 are used up by a check and 1 is carried over. One more makes 2, too few
  // for a check although the time has come; another 1.5 makes 3.5, and the filter lets the flow
  // through.
  phone.Wait(4);
  phone.ShiftClock(2h);
  phone.Wait(1);
  EXPECT_EQ(At(), 1);
  phone.Wait(1.5);
  EXPECT_EQ(At(), 2);
}

TEST_F(RunningFlow, KeepsItsPlaceAndVariablesAndWaitsWhileTheGameIsClosed) {
  Run(Counting().Declare("s", "tes", "").Set("$flow.n", nPlusOne).Wait(300).Set("$flow.n", nPlusOne).Wait(300).Rest());
  // A null written by the game has to survive the restart as null, not turn back into the declared
  // default.
  Flow()->Variables().Of<std::string>("s")->SetValue(std::nullopt);
  phone.ShiftClock(90s);
  Restart();
  EXPECT_EQ(Flow()->Variables().Of<std::string>("s")->Value(), std::nullopt);
  // The 90 seconds before the restart and these 205 make 295 of 300, so the wait goes on. The next
  // 5 complete it.
  phone.ShiftClock(205s);
  phone.Wait();
  EXPECT_EQ(At(), 2);
  phone.ShiftClock(5s);
  phone.Wait(0.1);
  EXPECT_EQ(At(), 4);

  phone.Step();
  phone.Kill();
  // The second wait runs out while the game is closed, and is found to be over as soon as the node
  // is executed again. That n is 2 shows that neither Set was repeated by a restart.
  phone.ShiftClock(300s);
  phone.Start();
  EXPECT_EQ(At(), 5);
  EXPECT_EQ(Number()->Value(), 2);
}

TEST_F(RunningFlow, AWaitLastsAsLongWhereTheDevicesClockIsWrongUntilTheServerTellsTheTime) {
  const auto hearTheTime = [this](TimeSpan ahead) {
    phone.Use().clock.SetServerTime(phone.device.utcNow() + ahead);
    phone.Wait(0.1);
  };
  const auto beginAgainAndRestartEarlier = [this] {
    Reinstall();
    Run(TestFlow().Wait(24 * 3600).Rest());
    phone.Step();
    phone.Kill();
    phone.ShiftClock(-240h);
    phone.Start();
  };
  // The device's clock is ten days ahead of the server's in the first round, and ten days behind
  // in the second.
  for (const TimeSpan ahead : {-240h, 240h}) {
    Reinstall();
    Run(TestFlow().Wait(24 * 3600).Rest());
    // The wait began by the device's clock, so its start moves by the same ten days and the time
    // already waited stays as it was. Without that it would end at once in one round and last ten
    // days longer in the other.
    hearTheTime(ahead);
    phone.ShiftClock(23h);
    phone.Wait(0.1);
    EXPECT_EQ(At(), 1);
    phone.ShiftClock(1h);
    phone.Wait(0.1);
    EXPECT_EQ(At(), 2);
  }

  beginAgainAndRestartEarlier();
  // Call the start of the wait T. The device now shows T - 240h, so the server's time is T + 1h:
  // the start is not ahead of it and stays, with 23 hours to go. At 265h the server's time is T +
  // 25h, and the wait is over.
  hearTheTime(241h);
  EXPECT_EQ(At(), 1) << "one that began earlier goes on";
  hearTheTime(265h);
  EXPECT_EQ(At(), 2);

  beginAgainAndRestartEarlier();
  // Here the server confirms T - 240h, so a start at T would lie in the future and is pulled back
  // to now. After 25 more hours the 24 are over, which holds after a restart just because the
  // corrected start was kept.
  hearTheTime(0h);
  phone.Kill();
  phone.ShiftClock(25h);
  phone.Start();
  EXPECT_EQ(At(), 2) << "it does not begin anew with each start";
}

TEST_F(RunningFlow, TransitionsAreCountedForEachFrameAndARingEnds) {
  const auto ring = [&](int64_t limit) {
    return Counting().With("maxCycleTransitions", limit).Set("$flow.n", nPlusOne, 1);
  };
  // The start node counts as the first transition, so a limit of 5 leaves 4 rounds. Limits of 0
  // and 1 both end the run at the first Set before it writes, and four billion is cut to 100,000,
  // which leaves 99,999.
  for (const auto& [limit, rounds] : {std::pair(0l, 0), {1, 0}, {5, 4}, {4'000'000'000, 99'999}}) {
    Reinstall();
    Run(ring(limit));
    ASSERT_EQ(endsDuringInit.size(), 1u);
    EXPECT_EQ(endsDuringInit[0].Reason, Reason::MaxCycleTransitionsOverflow);
    EXPECT_EQ(endsDuringInit[0].Variables.Of<int64_t>("n")->Value(), rounds) << "placing the start node counts";
    endsDuringInit.clear();
  }

  Reinstall();
  Run(Counting().With("maxCycleTransitions", 2).On({{Knock}}, {}, 1));
  // A new frame starts the count again, so two transitions fit in each of the three frames with a
  // limit of 2. The third Knock within the last frame goes over it.
  for (int frame = 0; frame < 3; ++frame) phone.Step(), Raise(Knock), Raise(Knock);
  EXPECT_EQ(At(), 1);
  Raise(Knock);
  EXPECT_EQ(At(), -1);
}

TEST_F(RunningFlow, EndsAsIncompatibleWhenItGetsToWhatCannotRun) {
  const auto after = [] { return TestFlow().On({{Knock}}); };
  // The flow is taken by value, so the caller's stays whole; the comma operator drops the formula
  // and then returns the copy.
  const auto withoutLastFormula = [](TestFlow flow) { return flow.document["formulas"].Members().pop_back(), flow; };
  const std::string text = Member("$flow.s");
  for (const TestFlow& broken :
       {after(), after().Wait(0, 99), after().Node("ActionExecute", Json::Parse(R"({"methods": [], "output": 0})")),
        withoutLastFormula(after().Rest()), withoutLastFormula(after().On({{Knock}})),
        withoutLastFormula(after().Until(Literal(false), {{Literal(true), 0}})),
        withoutLastFormula(after().Set("$flow.n", Literal(1), 1)),
        after().Declare("s", "tes", "x").Set("$flow.s", Op(text, "+", text), 2)}) {
    SCOPED_TRACE(broken.document.Write());
    Reinstall();
    const auto flow = Run(broken);
    // A node is checked when the run gets to it, so the trouble behind the event filter doesn't
    // keep the flow from starting. In the last case the text doubles from 1 character: 65,536 are
    // still allowed, and the next doubling to 131,072 ends the run.
    EXPECT_EQ(At(), 1);
    Raise(Knock);
    EXPECT_EQ(flow->State(), State::FlowModelIsIncompatibleWithCurrentAppVersion);
    ExpectOneError("FlowMachine:: Flow");
  }

  Reinstall();
  // Without nodes there is no start node either, so the run gives up as soon as it is activated.
  EXPECT_EQ(Run(TestFlow().With("nodes", Json::Object()))->State(),
            State::FlowModelIsIncompatibleWithCurrentAppVersion);
  ExpectOneError("FlowMachine:: Flow");
}

TEST_F(RunningFlow, WhatCannotBeComputedOrWrittenIsLoggedAndTheFlowGoesOn) {
  const std::pair<TestFlow, const char*> cases[] = {
      {Counting().Set("$flow.n", Member("Nobody.Knows")), "Can't execute flow formula"},
      {Counting().Set("$flow.n", Literal("five")), "Can't set flow variable"},
      {Counting().Set("Nobody.Knows", Literal(1)), "Can't set a trait"},
      {Counting().Set(Level.path, Literal("five")), "Can't set a trait"},
      {Counting().Until(Literal(true), {{Literal(5), 99}}), ""}};
  for (auto [flow, complaint] : cases) {
    Reinstall();
    // Writing to an undeclared flow variable is passed over without a log, so the single error
    // belongs to the case itself. Reaching node 3 shows that both nodes were left by their usual
    // output; the decision on the number 5 doesn't lead to 99.
    Run(flow.Set("$flow.undeclared", Literal(1)).Rest());
    ExpectOneError(complaint);
    EXPECT_EQ(At(), 3) << complaint;
    EXPECT_EQ(Number()->Value(), 0);
    EXPECT_EQ(Level.Get(), 0);
  }
}

TEST_F(RunningFlow, AConditionThatIsNoBooleanIsFalse) {
  EXPECT_EQ(Run(TestFlow().For(Literal(1)).Until(Literal(1)).End())->State(), State::NotActive);
  ExpectOneError("");
  // The start condition is skipped this time, so the second error comes from the filter, which
  // takes the number 1 for false and holds the flow at node 1.
  Flow()->Activate(true);
  ExpectOneError("");
  EXPECT_EQ(At(), 1);
}

TEST_F(RunningFlow, AHandlerMayEndItAtAnyMoment) {
  const auto flow =
      Run(Counting().For(Literal(false)).SetAll({{"$flow.n", Literal(1)}, {Missions.path, Literal(1)}}).Rest());
  NoteEnds(*flow);
  const auto stop = [&](const auto&...) { flow->Deactivate(); };
  // Ended before the start or on the transition, the run executes no Set. Ended by the change of
  // n, it stops between two writes of the same node, so Missions stays 0 in all three cases.
  const std::function<Subscription()> moments[] = {[&] { return flow->OnBeforeStart.On(stop); },
                                                   [&] { return flow->OnNodeTransitedTo.On(stop); },
                                                   [&] { return flow->OnVariableChanged.On(stop); }};
  for (const auto& listen : moments) {
    // The subscription lasts for one round, so that a handler of an earlier moment can't end the
    // run before the one under test.
    const Subscription listening = listen();
    flow->Activate(true);
    EXPECT_THAT(std::exchange(ends, {}), ElementsAre(Reason::StoppedManually));
    EXPECT_EQ(flow->State(), State::NotActive);
    EXPECT_EQ(Missions.Get(), 0);
  }
}

TEST_F(RunningFlow, GoesOnWhateverItsHandlersThrow) {
  const auto flow =
      Run(Counting().For(Literal(false)).SetAll({{"$flow.n", Literal(1)}, {Missions.path, Literal(1)}}).End());
  const auto fail = [](const auto&...) { throw std::runtime_error("oops"); };
  flow->OnBeforeStart.On(fail).Forever();
  flow->OnNodeTransitedTo.On(fail).Forever();
  flow->OnVariableChanged.On(fail).Forever();
  flow->OnTerminated.On(fail).Forever();
  // This listener joins after the one that throws, and so shows that a failing handler doesn't
  // keep the others from being called.
  NoteEnds(*flow);
  flow->Activate(true);
  EXPECT_THAT(ends, ElementsAre(Reason::EndNodeReached));
  EXPECT_EQ(Missions.Get(), 1);
  // One error comes from the start, two from the transitions to the Set and the End, one from the
  // change of n and one from the end. Missions is a trait and fires no variable event.
  EXPECT_EQ(errors.size(), 5u);
  errors.clear();
}

TEST_F(RunningFlow, AHandlerMayBeginTheNextRunOrRaiseAnEvent) {
  const auto flow = Run(Counting().On({{Knock, Literal(true), {{"$flow.n", nPlusOne}}}}).End());
  const auto first = Number();
  Subscription again = flow->OnTerminated.On([&](const auto&) { flow->Activate(false), Number(); });
  const Subscription echo = flow->OnVariableChanged.On([](const auto&) { Raise(Knock); });
  // Writing n = 1 makes echo raise Knock again in the middle of the transformation. A second count
  // would give 2. The end then begins a new run, whose n is 0 while the kept variable stays at 1.
  Raise(Knock);
  EXPECT_EQ(first->Value(), 1) << "a node that has taken an event takes no other";
  EXPECT_EQ(Number()->Value(), 0);

  // Without this the end would start yet another run, and At could not show -1.
  again.End();
  const Subscription early = flow->OnNodeTransitedTo.On([](const auto&) { Raise(Knock); });
  // Knock comes while node 1 is announced but not yet executed. The output is noted, and the loop
  // that is already running follows it to the end.
  flow->Reactivate(false);
  EXPECT_EQ(At(), -1) << "a node takes an event as soon as the flow is there";
}

TEST_F(RunningFlow, TwoFlowsMoveEachOtherThroughTraits) {
  TestFlow(8).Until(Op(level, ">", missions)).Set(Missions.path, level, 1).Ship(*phone.settings);
  Run(TestFlow()
          .On({{Knock}})
          .Until(Op(level, "==", missions), {{Op(level, "==", Literal(5)), 4}})
          .Set(Level.path, Op(level, "+", Literal(1)), 2)
          .End());
  Raise(Knock);
  // Flow 7 raises the level by one and waits until flow 8 has copied it to Missions. That repeats
  // from 0 until both are 5, where the decision leads flow 7 to its end; flow 8 is back at its
  // filter, as 5 > 5 is false.
  EXPECT_EQ(Missions.Get(), 5);
  EXPECT_EQ(At(7), -1);
  EXPECT_EQ(At(8), 1);
}

TEST_F(RunningFlow, AnOverriderShadowsAVariableAndMovesTheFlow) {
  struct Five : IFlowVariablesOverrider {
    std::optional<GenericVariable> TryGetVariable(std::string_view name) const override {
      return GetVariables().Contains(name) ? std::optional(five) : std::nullopt;
    }
    FlowVariables GetVariables() const override { return {{"n", five}, {"other", five}}; }
    const GenericVariable five{Int64Variable(5)};
  };
  const auto api = Run(Counting().Until(Op(n, "==", Literal(5))).Until(Op(n, "==", Literal(1))).Rest());
  const auto flow = phone.Use().Get<FlowsController>().TryGetIRuntimeFlowById(7);
  const auto five = std::make_shared<Five>();
  flow->AddVariablesOverrider(five);
  // The 1 is stored beneath the overrider, so n still reads as 5 and the filter on 1 holds the
  // flow at node 2. Removing the overrider uncovers the 1 and moves it to node 3.
  Number()->SetValue(1);
  EXPECT_EQ(Number()->Value(), 5);
  EXPECT_EQ(At(), 2);
  flow->RemoveVariablesOverrider(*five);
  EXPECT_EQ(At(), 3);

  flow->AddVariablesOverrider(five);
  QVFlowVariables last;
  const Subscription ending = api->OnTerminated.On([&](const TerminationArgs& args) { last = args.Variables; });
  api->Deactivate();
  // The variables given at the end have the overrider's value for n, but not "other", which the
  // flow doesn't declare.
  EXPECT_EQ(last.Size(), 1u);
  EXPECT_EQ(last.Of<int64_t>("n")->Value(), 5);
}

TEST_F(RunningFlow, StartsAfreshWhenItsSavedPlaceDoesNotFit) {
  // This leaves a saved wait at node 2 with n = 3. The first changed flow has another kind of node
  // there, so neither the place nor the 3 is taken over.
  Run(Counting().Set("$flow.n", Literal(3)).Wait(50));
  for (const TestFlow& changed : {Counting().Rest().Rest(), Counting().Rest().With("version", 2)}) {
    Run(changed);
    EXPECT_EQ(At(), 1);
    EXPECT_EQ(Number()->Value(), 0);
  }
  ExpectOneError("Failed to load state from node id");
}

TEST_F(RunningFlow, MisuseIsLoggedAndAKeptFlowOutlivesTheSdk) {
  const auto flow = Run(Counting().Wait(50));
  EXPECT_EQ(flow->Activate(true), Result::AlreadyActive);
  ExpectOneError("when it is already activated");
  flow->Deactivate();
  EXPECT_FALSE(flow->CurrentNode());
  ExpectOneError("Can't get current node");
  EXPECT_TRUE(flow->Variables().Empty());
  ExpectOneError("Can't get variables");

  flow->Activate(true);
  const auto variable = Number();
  // The game may keep these objects after the SDK is gone. They then answer with null or
  // FlowNotExists, while the name can still be read.
  phone.Kill();
  variable->SetValue(1);
  EXPECT_EQ(variable->Value(), std::nullopt);
  EXPECT_EQ(flow->Reactivate(true), Result::FlowNotExists);
  EXPECT_EQ(flow->Name(), "Test");
}

TEST(FlowDocuments, ANodeInfoHasItsForm) {
  const auto again = [](const char* text) {
    return PersistenceJsonSerializer.Serialize(PersistenceJsonSerializer.DeserializeText<FlowNodeInfo>(text));
  };
  // These texts have to come back unchanged: type 1 is written with its start time even when that
  // is null, type 0 without it.
  for (const char* text :
       {R"({"Type":0,"NodeId":5,"Version":3})", R"({"Type":1,"NodeId":5,"Version":null,"NodeStartedAt":null})"})
    EXPECT_EQ(again(text), text);
  // A time with an offset is stored as UTC, so 02:00 at +02:00 becomes 00:00.
  EXPECT_THAT(again(R"({"Type":1,"NodeId":5,"NodeStartedAt":"2026-01-01T02:00:00+02:00"})"),
              testing::HasSubstr("2026-01-01T00:00:00Z"));
  EXPECT_THROW(again(R"({"Type":2,"NodeId":5})"), JsonError);
}

TEST(FlowDocuments, TheGraphIsReadLateAndOnce) {
  const log::Recorder quiet;
  const auto read = [](const TestFlow& flow) { return ClientFlow(flow.document.Write()); };
  EXPECT_NO_THROW(read(TestFlow().With("updatedAt", "2026-01-01T00:00:00.123456+02:00")));
  EXPECT_ANY_THROW(read(TestFlow().With("updatedAt", "2026-01-01T00:00:00")));
  const TestFlow sound = TestFlow().Declare("n", "tei", 3).Wait(5).End();
  for (const Json::Member& member : sound.document.Members()) {
    TestFlow lacking = sound;
    lacking.document.Remove(member.key);
    EXPECT_ANY_THROW(read(lacking)) << member.key;
  }

  // The ids 65536 and -1 don't fit into 16 bits, "Jump" is no known kind, and "1" and "01" are the
  // same id twice. Reading the flow still succeeds, as the nodes are not looked at until they are
  // initialized.
  for (const char* nodes : {R"({"65536": {"End": {"id": 0}}})", R"({"-1": {"End": {"id": 0}}})",
                            R"({"1": {"Jump": {}}})", R"({"1": {"End": {"id": 0}}, "01": {"End": {"id": 0}}})"}) {
    const log::Errors errors;
    ClientFlow model = read(TestFlow().With("nodes", Json::Parse(nodes)));
    // Both calls have to return false, yet one error is logged: a failed attempt is remembered and
    // not repeated.
    EXPECT_FALSE(model.InitializeFlowNodesAndFormulas() || model.InitializeFlowNodesAndFormulas()) << nodes;
    EXPECT_EQ(errors.size(), 1u);
  }

  ClientFlow model = read(sound);
  model.InitializeFlowNodesAndFormulas();
  ClientFlow copy(model.Write());
  EXPECT_TRUE(copy.InitializeFlowNodesAndFormulas());
  EXPECT_EQ(copy.Nodes.Size(), 3u);
}

}  // namespace
}  // namespace lumora
