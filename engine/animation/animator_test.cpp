/*
 * Plays small clips and state machines, written as JSON, in a real World and checks what becomes
 * of its objects. The fixture builds a parent with an animator and a clip player, and a child with
 * a Lamp whose fields the clips change. A clip has to be registered before a controller that names
 * it is read. Lamps and state behaviours write to one shared string, which the tests read and
 * empty as they go.
 */
#include "engine/animation/animator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/animation/rehearsal.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

// Global, because the animator makes the behaviours itself and a test cannot hand them a place to
// write to.
std::string told;

// Something to animate.
struct Lamp : Component {
  float glow = 0.5f;
  Color color;
  std::string label = "none";
  bool isLit = false;
  void Describe(Fields& fields) override {
    fields("glow", glow);
    fields("color", color);
    fields("label", label);
    fields("isLit", isLit);
    fields.Operation("OnAnimationEvent", &Lamp::OnAnimationEvent);
  }
  void OnAnimationEvent(std::string text) { told += text + ' '; }
};

struct StateWitness : StateBehaviour {
  void Enter(Animator&, const StateInfo& state, int) override { told += '+' + state.name.Name() + ' '; }
  void Update(Animator& animator, const StateInfo&, int) override {
    ++updates;
    // Empties next before calling Play, so that the switch is made once and not again in later
    // updates.
    if (!next.empty()) animator.Play(std::exchange(next, ""));
  }
  void Exit(Animator&, const StateInfo& state, int) override { told += '-' + state.name.Name() + ' '; }
  int updates = 0;
  std::string next;
};

class AnimatorTest : public testing::Test {
 protected:
  AnimatorTest() {
    told.clear();
    classes.Add<StateWitness>();
    lamp.glow = 0.5f;
  }
  std::shared_ptr<AnimationClip> Clip(const char* name, const char* text) {
    auto clip = ReadClip(Json::Parse(text), sources);
    clip->name = name;
    clips[name] = clip;
    return clip;
  }
  void Control(const char* text) { animator.controller = ReadController(Json::Parse(text), sources); }
  void Run(double seconds) {
    // Rounds, since a quotient a hair below a whole number would otherwise lose a step; 0.24
    // seconds are 12 steps.
    for (int i = 0; i < std::lround(seconds / 0.02); ++i) world.Step(0.02);
  }
  std::string Now(int layer = 0) { return animator.State(layer).name.Name(); }
  static std::string Told() { return std::exchange(told, ""); }

  World world;
  ClassTable classes;
  std::map<std::string, std::shared_ptr<Asset>, std::less<>> clips;
  // An unknown name gives a null pointer, which the reader reports as a missing asset.
  TemplateSources sources{classes, {}, [this](std::string_view name, const auto&) { return clips[std::string(name)]; }};
  Object& top = world.Create("top");
  Object& child = world.Create("child", &top);
  Lamp& lamp = child.Add<Lamp>();
  Animator& animator = top.Add<Animator>();
  ClipPlayer& player = top.Add<ClipPlayer>();
};

TEST_F(AnimatorTest, ClipsChangeFieldsAndObjects) {
  // The call without a path goes to components of the player's own object, so top needs a Lamp to
  // hear "end".
  top.Add<Lamp>();
  player.AddClip("shine", Clip("shine", R"({
      "tracks": {
        "child:Lamp.glow": [[0, 0, "Linear"], [1, 2]],
        "child:Lamp.color.a": [[0, 1, "Linear"], [1, 0]],
        "child:Lamp.label": [[0, "low"], [0.5, "high"]],
        "child:Lamp.isLit": [[0, false], [0.9, true]],
        "child.position": [[0, [0, 0, 0], "Linear"], [1, [4, 8, 0]]],
        "missing.active": [[0, false]]
      },
      "calls": [{"time": 1, "call": "OnAnimationEvent", "argument": "end"},
                {"time": 0, "call": "child:Lamp.OnAnimationEvent", "argument": "start"}]})"));
  lamp.color = {1, 0, 1, 1};
  EXPECT_TRUE(player.Play("shine"));
  EXPECT_FLOAT_EQ(lamp.glow, 0);
  // Half of the clip: glow is 2 * 0.5 = 1, y is 8 * 0.5 = 4 and the label has just reached its key
  // at 0.5, while isLit waits for 0.9.
  Run(0.5);
  EXPECT_NEAR(lamp.glow, 1, 1e-5);
  EXPECT_NEAR(lamp.color.a, 0.5, 1e-5);
  EXPECT_EQ(lamp.color.g, 0);
  EXPECT_EQ(lamp.label, "high");
  EXPECT_NEAR(child.LocalPosition().y, 4, 1e-4);
  EXPECT_FALSE(lamp.isLit);
  EXPECT_EQ(Told(), "start ");
  // The call at time 1 falls on the very end of the clip and must still go out, though the player
  // stops there.
  Run(0.5);
  EXPECT_TRUE(lamp.isLit);
  EXPECT_FALSE(player.IsPlaying());
  EXPECT_FLOAT_EQ(lamp.glow, 2);
  EXPECT_EQ(Told(), "end ");
}

TEST_F(AnimatorTest, LoopingClipsCallInEveryRound) {
  player.AddClip("loop", Clip("loop", R"({"loop": true, "length": 0.1,
      "calls": [{"time": 0.05, "call": "child:Lamp.OnAnimationEvent", "argument": "tick"}]})"));
  // Set after the player was enabled, so the object is switched off and on to start it.
  player.playsOnEnable = true;
  top.SetActive(false);
  top.SetActive(true);
  // Calls are due at 0.05, 0.15 and 0.25 seconds, so 0.24 seconds hold two of them.
  Run(0.24);
  EXPECT_EQ(Told(), "tick tick ");
  player.Stop();
  Run(0.2);
  EXPECT_EQ(Told(), "");
}

// The start, Hidden, stands second on purpose, so that it differs from the first state. Intro has
// no condition to wait for and leads on when its clip is over. Other names no start and begins in
// its one state.
constexpr const char* Popup = R"({
  "parameters": {"Open": "Trigger", "Visible": true, "Count": 0, "Speed": 1.0},
  "layers": [{"name": "Base", "start": "Hidden",
    "states": {
      "Intro": {"clip": "intro", "speed": "Speed", "behaviours": [{"class": "StateWitness", "label": "intro"}]},
      "Hidden": {"behaviours": [{"class": "StateWitness"}]},
      "Idle": {"length": 0.1, "loop": true},
      "Many": {}
    },
    "transitions": [
      {"from": "Hidden", "to": "Intro", "when": ["Open"]},
      {"from": "Intro", "to": "Idle"},
      {"from": "Idle", "to": "Many", "when": ["Count > 2", "Visible"]},
      {"to": "Hidden", "when": ["!Visible"]}
    ]}, {"name": "Other", "states": {"Still": {}}}]})";

TEST_F(AnimatorTest, ARehearsalTellsWhereTriggersLead) {
  Clip("intro", "{}");
  Control(Popup);
  EXPECT_TRUE(Rehearsal(animator).RestsIn("Hidden"));
  EXPECT_TRUE(Rehearsal(animator).Then({"Open"}).RestsIn("Idle"));
  EXPECT_TRUE(Rehearsal(animator).RestsIn("Still", 1));
  EXPECT_FALSE(Rehearsal(animator).RestsIn("Still", 2));
  EXPECT_FALSE(Rehearsal({}).RestsIn("Hidden"));
  Control(R"({"parameters": {"Go": "Trigger"}, "layers": [{"name": "Base", "states": {"A": {}, "B": {}, "C": {}},
      "transitions": [{"from": "A", "to": "B", "when": ["Go"]}, {"from": "B", "to": "C"}, {"from": "C", "to": "B"}]}]})");
  EXPECT_TRUE(Rehearsal(animator).RestsIn("A"));
  // B and C lead to each other without conditions, so after Go there is no state to rest in, and
  // the rehearsal has to end all the same.
  EXPECT_FALSE(Rehearsal(animator).Then({"Go"}).RestsIn("B"));
}

TEST_F(AnimatorTest, TriggersStaySetUntilATransitionUsesThem) {
  Clip("intro", R"({"tracks": {"child:Lamp.glow": [[0, 3], [0.2, 7]]}})");
  Control(Popup);
  animator.SetTrigger("Open");
  EXPECT_EQ(Now(), "Hidden");
  EXPECT_EQ(Now(1), "Still");
  EXPECT_TRUE(animator.GetBool("Open"));
  world.Step(0.02);
  EXPECT_EQ(Now(), "Intro");
  EXPECT_FALSE(animator.GetBool("Open"));
  EXPECT_FLOAT_EQ(lamp.glow, 3);  // shown before this frame is drawn
  EXPECT_EQ(Told(), "+Hidden -Hidden +Intro ");
  EXPECT_NEAR(animator.State().length, 0.2, 1e-5);
  // No transition from Intro asks for Open, so it stays set until the machine is in Hidden again.
  animator.SetTrigger("Open");
  Run(0.2);
  EXPECT_EQ(Now(), "Idle");
  EXPECT_FLOAT_EQ(lamp.glow, 7);
  EXPECT_EQ(Told(), "-Intro ");
  Run(0.24);
  EXPECT_NEAR(animator.State().time, 2.4, 1e-4);  // grows past the first round
  animator.SetInt("Count", 3);
  Run(0.02);
  EXPECT_EQ(Now(), "Many");
  animator.SetBool("Visible", false);
  // Two steps, one transition in each: !Visible leads to Hidden, then the waiting Open leads to
  // Intro, because it stands before the transition to Hidden. A third step would go back, as
  // Visible is still false.
  Run(0.04);
  EXPECT_EQ(Now(), "Intro");  // by way of Hidden, where the trigger was still waiting
}

TEST_F(AnimatorTest, SpeedsFollowTheirParameter) {
  Clip("intro", R"({"tracks": {"child:Lamp.glow": [[0, 0, "Linear"], [1, 1]]}})");
  Control(Popup);
  animator.SetFloat("Speed", 2);
  animator.Play("Intro");
  // At double speed 0.2 seconds move the clip by 0.4, and its one second lasts 0.5.
  Run(0.2);
  EXPECT_NEAR(lamp.glow, 0.4, 1e-5);
  EXPECT_NEAR(animator.State().length, 0.5, 1e-5);
}

TEST_F(AnimatorTest, StatesCanBeChosenFromWithinABehaviour) {
  Clip("intro", "{}");
  Control(Popup);
  // Behaviours stand in the order of the document, so Intro's is at 0 and Hidden's at 1.
  StateWitness& hidden = *animator.Behaviours<StateWitness>()[1];
  EXPECT_EQ(animator.Behaviour<StateWitness>("intro"), animator.Behaviours<StateWitness>()[0]);
  Run(0.06);
  EXPECT_EQ(hidden.updates, 3);
  hidden.next = "Many";
  Run(0.02);
  EXPECT_EQ(Now(), "Many");
  EXPECT_EQ(Told(), "+Hidden -Hidden ");
}

TEST_F(AnimatorTest, StartsAnewWithItsObject) {
  Clip("intro", R"({"tracks": {"child:Lamp.glow": [[0, 3], [0.2, 7]], "child.active": [[0, true], [0.1, false]]}})");
  Control(Popup);
  animator.Play("Intro");
  Run(0.16);
  EXPECT_GT(lamp.glow, 3);
  EXPECT_FALSE(child.IsActiveSelf());
  animator.SetEnabled(false);
  // Switching the component off and on keeps the state, whereas switching its object off below
  // resets the machine and the animated fields.
  animator.SetEnabled(true);
  EXPECT_EQ(Now(), "Intro");
  const StateWitness* kept = animator.Behaviour<StateWitness>();
  top.SetActive(false);
  EXPECT_EQ(Now(), "Hidden");
  animator.SetTrigger("Open");  // holds for the next time
  EXPECT_FLOAT_EQ(lamp.glow, 0.5f);
  top.SetActive(true);
  EXPECT_TRUE(child.IsActive());
  EXPECT_EQ(animator.Behaviour<StateWitness>(), kept);
  // No time passes, yet the waiting trigger is used and the first key of the new clip is shown.
  animator.Advance(0);
  EXPECT_EQ(Now(), "Intro");
  EXPECT_FLOAT_EQ(lamp.glow, 3);
}

TEST_F(AnimatorTest, AClipMaySwitchItsOwnObjectOff) {
  Clip("outro", R"({"tracks": {"active": [[0, true], [0.1, false]], "child:Lamp.glow": [[0, 1], [0.1, 0]]}})");
  Control(R"({"layers": [{"states": {"Outro": {"clip": "outro"}}}]})");
  Run(0.08);
  EXPECT_TRUE(top.IsActive());
  // The fifth step reaches 0.1 and switches top off from within the clip. That resets the
  // animator, so glow is back at 0.5 and not at the clip's last value, 0.
  Run(0.02);
  EXPECT_FALSE(top.IsActive());
  EXPECT_FLOAT_EQ(lamp.glow, 0.5f);
  top.SetActive(true);
  player.AddClip("hide", Clip("hide", R"({"tracks": {"active": [[0, false]]}})"));
  // A single key at 0 makes a clip of length 0, which Play shows at once, so the object is off
  // when Play returns.
  player.Play("hide");
  EXPECT_FALSE(top.IsActive());
  EXPECT_FALSE(player.IsPlaying());
}

TEST_F(AnimatorTest, RebindingFindsNewChildren) {
  Clip("intro", R"({"loop": true, "tracks": {"new:Lamp.glow": [[0, 3], [0.2, 7]]}})");
  Control(R"({"layers": [{"states": {"Intro": {"clip": "intro"}}}]})");
  Run(0.04);
  // The clip was bound while there was no such child, so the new one stays untouched until Rebind
  // looks again.
  Lamp& added = world.Create("new", &top).Add<Lamp>();
  Run(0.04);
  EXPECT_FLOAT_EQ(added.glow, 0.5f);
  animator.Rebind();
  animator.Advance(0);
  EXPECT_FLOAT_EQ(added.glow, 3);
}

TEST_F(AnimatorTest, BlendsRotationsTheShortWay) {
  Clip("back", R"({"tracks": {"child.rotation": [[0, [-110, 0, 0]], [1, [-110, 0, 0]]]}})");
  Clip("forth", R"({"tracks": {"child.rotation": [[0, [-10, 0, 0]], [1, [-10, 0, 0]]]}})");
  Control(R"({"layers": [{"states": {"Back": {"clip": "back"}, "Forth": {"clip": "forth"}}}]})");
  Run(0.02);
  animator.CrossFade("Forth", 0.2f);
  // Half of the blend: halfway from -110 to -10 degrees is -60. A turned vector is compared, as
  // different angles can describe the same rotation.
  Run(0.1);
  const Vec3 up = lamp.Owner().LocalRotation() * Vec3(0, 1, 0);
  EXPECT_LT((up - Quaternion::FromEuler({-60, 0, 0}) * Vec3(0, 1, 0)).Length(), 1e-3);
}

TEST_F(AnimatorTest, BlendsBetweenStates) {
  Clip("low", R"({"tracks": {"child:Lamp.glow": [[0, 0], [1, 0]]}})");
  Clip("high", R"({"tracks": {"child:Lamp.glow": [[0, 10], [1, 10]]}})");
  Control(R"({"parameters": {"Up": "Trigger"}, "layers": [{
      "states": {"Low": {"clip": "low", "behaviours": [{"class": "StateWitness"}]},
                 "High": {"clip": "high", "behaviours": [{"class": "StateWitness"}]}},
      "transitions": [{"from": "Low", "to": "High", "when": ["Up"], "duration": 0.1}]}]})");
  Run(0.02);
  animator.SetTrigger("Up");
  // Starts the blend: State still tells the old one and NextState the new, which is entered now,
  // while Low is left when the blend is over.
  Run(0.02);
  EXPECT_EQ(Now(), "Low");
  EXPECT_EQ(animator.NextState()->name, "High");
  EXPECT_FLOAT_EQ(animator.TransitionLength(), 0.1f);
  EXPECT_EQ(Told(), "+Low +High ");
  // 0.04 of 0.1 seconds make 40 percent, so glow is 0.6 * 0 + 0.4 * 10 = 4. The step that began
  // the blend does not count.
  Run(0.04);
  EXPECT_NEAR(lamp.glow, 4, 1e-4);
  Run(0.06);
  EXPECT_EQ(Now(), "High");
  EXPECT_FLOAT_EQ(lamp.glow, 10);
  EXPECT_FALSE(animator.NextState());
  EXPECT_EQ(Told(), "-Low ");
}

TEST_F(AnimatorTest, ClipsCanBeReplaced) {
  Clip("placeholder", R"({"length": 1})");
  Control(R"({"layers": [{"states": {"Idle": {}, "Custom": {"clip": "placeholder", "loop": true}}}]})");
  // The key is the name of the clip, not of the state. The replacement decides on length and
  // looping, even against the state's own "loop": true.
  animator.overrides["placeholder"] = Clip("wave", R"({"tracks": {"child:Lamp.glow": [[0, 9], [2, 9]]}})");
  animator.Play("Custom");
  Run(0.02);
  EXPECT_FLOAT_EQ(lamp.glow, 9);
  EXPECT_FLOAT_EQ(animator.State().length, 2);
  EXPECT_FALSE(animator.State().loop);
}

TEST_F(AnimatorTest, StatesCanBeSavedByTheHashOfTheirName) {
  // The usual check value of CRC-32; with another hash, numbers saved earlier would no longer fit
  // their names.
  EXPECT_EQ(AnimatorId("123456789").Hash(), static_cast<int>(0xcbf43926));
  Control(R"({"layers": [{"states": {"Idle": {}, "Sway": {"length": 2, "loop": true, "tag": "Custom"}}}]})");
  const int saved = AnimatorId("Sway").Hash();
  // The time is in rounds: 0.1 of 2 seconds adds 0.05 to 0.25, which gives 0.3.
  animator.Play(AnimatorId::OfHash(saved), 0, 0.25f);
  EXPECT_EQ(Now(), "Sway");
  EXPECT_EQ(animator.State().tag, "Custom");
  Run(0.1);
  EXPECT_NEAR(animator.State().time, 0.3, 1e-5);
}

TEST_F(AnimatorTest, UnknownNamesAreLogged) {
  log::SetPrinting(false);
  std::string lines;
  const Subscription heard = log::OnMainThread([&](const log::Line& line) { lines += line.text + '\n'; });
  Control(R"({"layers": [{"states": {"Idle": {}}}]})");
  animator.SetTrigger("Opne");
  animator.Play("Outro");
  player.Play("wave");
  // HasState merely asks and logs nothing, so no fourth line is expected.
  EXPECT_FALSE(animator.HasState("Outro"));
  EXPECT_TRUE(animator.HasState("Idle"));
  log::SetPrinting(true);
  EXPECT_EQ(lines,
            "The animator of top has no trigger \"Opne\"\nThe animator of top has no state \"Outro\"\n"
            "The clip player of top has no clip \"wave\"\n");
}

TEST_F(AnimatorTest, MistakesInDocumentsNameTheirPlace) {
  // Column 44 is the opening quote of "B", so the error points at the value and not at its key.
  // Animator is unknown here because the fixture added StateWitness alone.
  const struct {
    const char* text;
    const char* message;
  } cases[] = {
      {R"({"layers": [{"states": {"A": {}}, "start": "B"}]})", "column 44: there is no state \"B\""},
      {R"({"layers": [{"states": {"A": {}}, "transitions": [{"from": "A", "to": "A", "when": ["Go"]}]}]})",
       "there is no parameter \"Go\""},
      {R"({"layers": [{"states": {"A": {"clip": "gone"}}}]})", "there is no asset \"gone\""},
      {R"({"layers": [{"states": {"A": {"behaviours": [{"class": "Animator"}]}}}]})", "there is no class \"Animator\""},
      {R"({"parameters": {"A": "trigger"}, "layers": []})", "expected \"Trigger\""},
  };
  for (const auto& [text, message] : cases) {
    try {
      ReadController(Json::Parse(text), sources);
      ADD_FAILURE() << "read without an error: " << text;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.what(), testing::HasSubstr(message));
    }
  }
  EXPECT_THROW(ReadClip(Json::Parse(R"({"tracks": {"child.colour": [[0, 1]]}})"), sources), JsonError);
  // The keys of one track need equally many numbers; here three are followed by one.
  EXPECT_THROW(ReadClip(Json::Parse(R"({"tracks": {"child.scale": [[0, [1, 1, 1]], [1, 2]]}})"), sources), JsonError);
}

}  // namespace
}  // namespace lumora
