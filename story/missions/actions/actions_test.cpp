/*
 * Plays small story graphs frame by frame and compares what happened with a string in which each
 * frame ends in a bar. Most of the action tests use TwoActions, where "b" shows when, or whether,
 * the flow has left "a". The others work directly on executors, on the factory that makes them
 * from models, and on the locks that decide who may take an object from whom.
 */
#include <gmock/gmock.h>

#include "framework/contracts/story.h"
#include "story/missions/actions/behavior_activity.h"
#include "story/missions/actions/choice.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/shell/action_model_factory.h"
#include "story/story_modules.h"
#include "story/testing.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

// The start leads to the action "a", and that to "b".
struct TwoActions : TestStory {
  // The values are pasted into the JSON of "a" as they are, so they must be a list of members
  // without the braces around them.
  explicit TwoActions(const std::string& values, const std::string& kind = "TestActionNode")
      : TestStory({GraphFile("MainStory",
                             R"({"id": "start", "class": "EventStartNode"}, {"id": "b", "class": "TestActionNode"},
                                {"id": "a", "class": ")" +
                                 kind + R"(", "values": {)" + values + "}}",
                             R"(["start.Start", "a.In"], ["a.Completed", "b.In"])")}) {
    Launch();
  }
  // What happens in each of the next frames, of which there are 16 a second.
  std::string Frames(int count) {
    std::string frames;
    while (count--) Wait(1.0 / 16), frames += News() + '|';
    return frames;
  }
  void Enter() { Node<EventStartNode>("start").Start(); }
  BaseActionNode& A() { return Node<BaseActionNode>("a"); }
};

TEST(Actions, TheFlowGoesOnHoweverAnActionEnds) {
  // Each row has the port values of "a", the six frames expected, and the error if one is due. In
  // the instant row "b" comes in the second frame and "a" only in the third, as the flow does not
  // wait for the delay. In the last row the stuck check is switched off, so "b" does not come
  // within these frames.
  const struct {
    std::string values, frames, error;
  } cases[] = {
      {"", "a|b|||||"},
      {R"("delay": 0.125)", "||a|b|||"},
      {R"("seconds": 0.25)", "a||||b||"},
      {R"("delay": 0.125, "seconds": 0.125, "is_instant": true)", "|b|a||||"},
      {R"("text": "cancel")", "cancel|b|||||"},
      {R"("text": "throw")", "|b|||||", "the action has slipped"},
      {R"("seconds": 9, "delay": 0.0625, "delayCheckStuck": 0.125)", "|a|||b||",
       "[Executors] Seems that action with type TestExecutor has been stuck!"},
      {R"("seconds": 9, "delayCheckStuck": 0.125, "tryResolveStuck": false)", "a||||||"},
  };
  for (const auto& [values, frames, error] : cases) {
    TwoActions test(values);
    EXPECT_EQ(test.Frames(6), frames) << values;
    ASSERT_EQ(test.game->errors.size(), error.empty() ? 0u : 1u) << values;
    for (const std::string& line : test.game->errors) EXPECT_THAT(line, HasSubstr(error));
  }
}

TEST(Actions, OneWhoseExecutorCannotBeMadeIsLoggedAndPassed) {
  TwoActions test("", "ChoiceActionNode");
  // The exception is caught when the flow enters "a"; its first update then finds no executor and
  // goes on, so "b" follows a frame later.
  EXPECT_EQ(test.Frames(2), "|b|");
  EXPECT_THAT(test.game->errors, ElementsAre(HasSubstr("The choice \"a\" of MainStory lacks an answer")));
}

TEST(Actions, AChoiceThatCouldTimeOutIsRefused) {
  // The graph is refused while it is being loaded, so the constructor throws before any frame is
  // played.
  EXPECT_THROW(TwoActions(R"("tryResolveStuck": true)", "ChoiceActionNode"), std::runtime_error);
}

TEST(Actions, OnlyWhatWasExecutedIsUndoneAndARunningOneIgnoresTheFlow) {
  // The first reset comes before the delay is over, so there is nothing to undo and no "~a"
  // appears.
  TwoActions test(R"("delay": 0.125, "seconds": 0.125)");
  EXPECT_EQ(test.Frames(1), "|");
  test.A().ResetNode();
  EXPECT_EQ(test.Frames(4), "||||");

  test.Enter();
  EXPECT_EQ(test.Frames(2), "||");
  // Were this second entry heeded, the delay would start again and "a" would not come in the very
  // next frame.
  test.Enter();
  EXPECT_EQ(test.Frames(4), "a||b||");
  test.A().ResetNode();
  // The first reset has cleared the node's flags, so the second finds nothing to do and "~a"
  // appears once.
  test.A().ResetNode();
  EXPECT_EQ(test.News(), "~a");
}

TEST(Actions, OneThatIsResetByWhatItDoesStopsThere) {
  // The node is instant, so without the check in Update the flow would go on in the first frame
  // and "b" would show up. The three empty answers are enough for the executor to be made.
  TwoActions test(R"("choice_1": {}, "choice_2": {}, "choice_4": {}, "is_instant": true)", "ChoiceActionNode");
  const Subscription listening =
      test.game->project.Get<SignalBus>()->On<OnExecutorExecuteSignal>([&](auto&) { test.A().ResetNode(); });
  EXPECT_EQ(test.Frames(3), "|||");
  EXPECT_FALSE(test.A().IsProcessing());
}

// An executor that reaches the given state as soon as it is executed. For InProgress it calls
// neither ending, and so keeps running.
struct EndsAs : BaseExecutor {
  explicit EndsAs(ActionState end) : end(end) {}
  void Execute() override {
    if (end == ActionState::Completed) OnComplete();
    if (end == ActionState::Canceled) OnCancel();
  }
  void TryResolveStuckConflict() override { isForced = true; }
  const ActionState end;
  bool isForced = false;
};

TEST(Actions, AContainerIsAsFarAsItsMainMemberOrItsFirstUnfinishedOne) {
  using enum ActionState;
  // In the third row the second member is the first that is not completed, so its Canceled counts
  // and the running one behind it does not.
  const std::pair<std::vector<ActionState>, ActionState> cases[] = {
      {{}, Completed},
      {{Completed, Completed}, Completed},
      {{Completed, Canceled, InProgress}, Canceled},
      {{Completed, InProgress, Canceled}, InProgress},
  };
  for (const auto& [ends, expected] : cases) {
    std::vector<std::shared_ptr<BaseExecutor>> members;
    for (const ActionState end : ends) members.push_back(std::make_shared<EndsAs>(end));
    ExecutorContainer container(members);
    container.Proccess(0.1f);
    EXPECT_EQ(container.GetActionState(), expected);
    // What follows needs a first and a last member.
    if (members.empty()) continue;
    EXPECT_TRUE(container.ActionRunning());
    // The first member is completed in each row that gets here, so as the main one it outweighs
    // the states of the rest.
    container.SetMainExecutor(members[0]);
    EXPECT_EQ(container.GetActionState(), Completed);
    container.Reset();
    EXPECT_FALSE(members.back()->ActionRunning());
    container.TryResolveStuckConflict();
    EXPECT_TRUE(dynamic_cast<EndsAs&>(*members.back()).isForced);
  }
}

TEST(Actions, TheFactoryMakesTheExecutorOfAModelsKind) {
  TestStory test({GraphFile("MainStory", R"({"id": "start", "class": "EventStartNode"}, )" + MacroUse("one"),
                            R"(["start.Start", "one.In"])"),
                  ChapterFile("one", "Garden", "", "")});
  test.Play();
  const auto factory = test.game->project.Get<Container>(VarovUvazedeModuleContainer)->Get<ActionModelFactory>();
  BehaviorActivityModel model;
  model.NpcName = "Ada";
  // "sweep" is listed twice to show that the later entry wins.
  model.BehaviorActivityData = {{"sweep", false}, {"sweep", true}, {"nap", false}};
  // Clone returns a pointer to the base, so the factory has only the kind to go by.
  const auto executor = factory->Create(*model.Clone(), test.service, TriggeredBy::Mission);
  executor->Proccess(0.1f);
  EXPECT_EQ(executor->GetActionState(), ActionState::Completed);

  LockBehaviorHandler& records = test.service->GetLockManager().GetLockBehaviorHandler();
  EXPECT_TRUE(records.BehaviorsActive("sweep", {"Ada"}));
  EXPECT_FALSE(records.BehaviorsActive("sweep", {"Ada", "Bo"}));
  EXPECT_FALSE(records.GetBehaviorActivity("Ada", "nap"));
  // Ada has a record of "nap", which is off and can be switched; Bo has none, so the same change
  // is turned down for him.
  EXPECT_TRUE(records.TryChangeBehavior({"nap", true, "Ada"}));
  EXPECT_FALSE(records.TryChangeBehavior({"nap", true, "Bo"}));

  EXPECT_EQ(factory->Create(WaitActionModel(), test.service, TriggeredBy::Mission), nullptr);
  EXPECT_THAT(test.game->errors, ElementsAre("Not found action executor for {0}"));
}

TEST(Locks, WhoMayTakeOverFromWhom) {
  // A row for each holder and a column for each who asks, in the order of the enumeration.
  const std::string table[] = {".....", "xx...", "xx.xx", "xx..x", "xx..."};
  for (int holder = 0; holder < 5; ++holder) {
    for (int asker = 0; asker < 5; ++asker) {
      const auto first = TriggeredBy(holder), second = TriggeredBy(asker);
      const bool may = table[holder][asker] == 'x';
      LockObjectHandler locks;
      locks.TryChangeLock(first, {"well", "gate"});
      // Nobody holds "free", so the answer for the pair depends on "well" alone.
      EXPECT_EQ(locks.CanChangeLock(second, {"free", "well"}), may);
      EXPECT_EQ(locks.TryChangeLock("well", second), may);
      EXPECT_EQ(locks.CanProcess(second, {"free", "well"}), may || first == second);
      // "gate" was not part of the takeover and still belongs to the first, so only the same kind
      // can release it.
      EXPECT_EQ(locks.TryRemoveLock("gate", second), first == second);
      EXPECT_EQ(locks.ObjectLocked("gate"), first != second);
      locks.RemoveLock("gate");
      EXPECT_FALSE(locks.ObjectLocked("gate"));
      locks.TryRemoveLock(second, {"free", "well"});
      // By now "well" belongs to the second if it could take over or is of the same kind, and is
      // released; otherwise the first still holds it.
      EXPECT_EQ(locks.ObjectLocked("well"), !may && first != second);
    }
  }
}

}  // namespace
}  // namespace lumora
