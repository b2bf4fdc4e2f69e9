/*
 * Tests the state machine that is driven by its owner and the animation behaviour that reports
 * transitions. Both write what happens into a string, which is compared as a whole, so a missing,
 * extra or misplaced call shows. The animation part builds a small controller from JSON and steps
 * a world by hand.
 */
#include "framework/states/state_machine.h"

#include <gtest/gtest.h>

#include "engine/animation/animator.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/states/enhanced_state_machine_behaviour.h"

namespace lumora {
namespace {

enum class Hud { Normal, Shop, Hidden };

struct Machine : BaseStateMachine<Hud> {
  // In the journal ">n" is a start, "<n" an end and a bare "n" one step of processing. The two
  // flags let a test decide when the state may be left or entered.
  struct State : BaseStateEntity {
    State(std::string& journal, char name) : journal(journal), name(name) {}
    void StartState() override { journal += {'>', name}; }
    void EndState() override { journal += {'<', name}; }
    void ProcessState() override { journal += name; }
    bool IsReadyForExit() override { return mayExit; }
    bool IsReadyForActivation() override { return mayStart; }
    std::string& journal;
    char name;
    bool mayExit = false, mayStart = false;
  };
  void Initialize() override {
    stateHandlers = {{Hud::Normal, normal}, {Hud::Shop, shop}, {Hud::Hidden, hidden}};
    // Hidden stands before Shop, so it wins when both are ready. Shop and Hidden have no entry and
    // cannot be left.
    stateTransitions = {{Hud::Normal, {Hud::Hidden, Hud::Shop}}};
    OnStateChangedAction = [this](Hud state) { journal += state == Hud::Hidden ? "!h" : "!s"; };
  }
  // Declared before the states, which keep a reference to it.
  std::string journal;
  std::shared_ptr<State> normal = std::make_shared<State>(journal, 'n'), shop = std::make_shared<State>(journal, 's'),
                         hidden = std::make_shared<State>(journal, 'h');
};

TEST(StateMachine, GoesToTheFirstReadyStateOnceAStep) {
  Machine machine;
  machine.Initialize();
  machine.Start();
  machine.Process();
  machine.normal->mayExit = true;
  machine.Process();  // nowhere to go
  // One start and two steps; the state may be left by now, but neither target is ready.
  EXPECT_EQ(machine.journal, ">nnn");
  machine.shop->mayStart = machine.hidden->mayStart = true;
  machine.Process();
  // The step adds "n" for processing, "<n" for the end, ">h" for the start and "!h" for the
  // action. Hidden is not processed until the next step.
  EXPECT_EQ(machine.journal, ">nnnn<n>h!h");
  EXPECT_EQ(machine.CurrentStateType(), Hud::Hidden);
  machine.hidden->mayExit = true;
  machine.Process();  // it has no transitions
  EXPECT_EQ(machine.journal, ">nnnn<n>h!hh");
}

// File-wide because the animator creates the Door itself from its class name.
std::string heard;

struct Door : EnhancedStateMachineBehaviour {
  void EnterTransitionStarted(Animator&) override { heard += "opening "; }
  void EnterTransitionFinished(Animator&) override { heard += "open "; }
  void ExitTransitionStarted(Animator&) override { heard += "closing "; }
  void ExitTransitionFinished(Animator&) override { heard += "closed "; }
  void Update() override { ++updates; }
  int updates = 0;
};

TEST(AnimationStates, HearWhenTheWaysInAndOutBeginAndEnd) {
  World world;
  ClassTable classes;
  classes.Add<Door>();
  const auto clip = ReadClip(Json::Parse(R"({"length": 1})"), {classes, {}, {}});
  // Any clip name gets the same clip of one second, as only the transitions matter here.
  const TemplateSources sources{classes, {}, [&](std::string_view, const auto&) { return clip; }};
  auto& animator = world.Create("door").Add<Animator>();
  animator.controller = ReadController(Json::Parse(R"({"layers": [{"states": {
    "Shut": {"clip": "any"}, "Open": {"clip": "any", "behaviours": [{"class": "Door"}]}}}]})"),
                                       sources);
  const auto run = [&](int frames) {
    for (int i = 0; i < frames; ++i) world.Step(0.02);
    // Hands out what was heard and empties it, so each expectation covers its own frames only.
    return std::exchange(heard, "");
  };
  run(2);
  // The second visit shows that entering again resets both flags.
  for (int visit = 0; visit < 2; ++visit) {
    // The fade takes 0.1 seconds: three frames of 0.02 make 0.06 and are still inside it, five
    // more make 0.16 and are past its end.
    animator.CrossFade("Open", 0.1f);
    EXPECT_EQ(run(3), "opening ");
    EXPECT_EQ(run(5), "open ");
    animator.CrossFade("Shut", 0.1f);
    EXPECT_EQ(run(3), "closing ");
    EXPECT_EQ(run(5), "closed ");
  }
  animator.CrossFade("Open", 0.1f);
  run(3);
  animator.Play("Shut");  // before it was open
  // Play jumps without a transition, so "open" never comes, yet both notices of leaving do.
  EXPECT_EQ(run(2), "closing closed ");
  EXPECT_GT(animator.Behaviour<Door>()->updates, 10);
}

}  // namespace
}  // namespace lumora
