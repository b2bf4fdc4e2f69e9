/*
 * Runs the controller, holder and nodes together in a test scene and observes them through
 * animation numbers and people's states. Each test writes its graphs as files, loads the scene,
 * places people and then calls Begin, which binds the two repertoires and opens the map for
 * behaviours. Watch then turns the following seconds into a string of digits, one for each second.
 * Most of the expected strings follow from the one-second countdown, the delay and the one-second
 * gesture.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/files.h"
#include "base/text.h"
#include "engine/device/input.h"
#include "engine/graphs/graph_asset.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/camera/game_input.h"
#include "story/missions/behaviours/behavior_controller.h"
#include "story/test_people.h"
#include "story/testing.h"

namespace lumora {
namespace {

// The fixed seed gives the same draws in each run. Dividing by two to the 32nd yields a fraction
// from 0 up to but not including 1, so the upper bound is not meant to be reached.
struct SeededChance : IRandomManager {
  double Next(double from, double to, std::optional<int>) override { return from + (to - from) * dice() / 0x1p32; }
  int NextInt(int min, int, std::optional<int>) override { return min; }
  std::mt19937 dice{7};
};

class BehavioursTest : public testing::Test, public TestPeopleScene {
 protected:
  BehavioursTest() {
    for (const std::string name :
         {"resources/AmbientBehavior/BehaviorHolder", "bundles/ambient_behavior_assetbundle/pastime"})
      files.push_back({name.substr(name.starts_with("res") ? 10 : name.rfind('/') + 1) + ".json",
                       ReadFile("content/" + name + ".json").value()});
  }
  // An error that a test expects must be cleared there, or the test fails here.
  void TearDown() override { EXPECT_TRUE(game->errors.empty()) << game->errors.front(); }

  // Builds a graph of three nodes: the start leads to the act, and the act's output named by done
  // leads to the end. A false condition bypasses the act and enters the end by its other input.
  void Write(const std::string& name, const std::vector<std::string>& people, const std::string& act,
             const std::string& done, const std::string& condition = "true") {
    std::vector<std::string> names;
    for (const std::string& person : people) names.push_back(R"({"NpcName": ")" + person + "\"}");
    files.push_back(GraphFile(name,
                              R"({"id": "start", "class": "BehaviorStartNode", "values": {"npc_names": [)" +
                                  Join(names, ",") + R"(], "condition": )" + condition +
                                  R"(}}, {"id": "end", "class": "BehaviorEndNode"}, {"id": "act", )" + act + "}",
                              R"(["start.Start", "act.In"], ["start.Skip If Completed", "end.In On Skipped"], ["act.)" +
                                  done + R"(", "end.In On Complete"])"));
  }
  // Ada makes this gesture for a second.
  void WriteGesture(const std::string& number, const std::vector<std::string>& people = {"Ada"},
                    const std::string& condition = "true") {
    // The number serves both as the graph's name and as the animation's number, so a digit from
    // Watch tells which behaviour is playing.
    Write(number, people,
          R"("class": "PlayAnimationMultiNpcActionNode", "values": {"npc_animations": [
             {"NpcName": "Ada", "AnimationsQueue": [{"Duration": 1, "Animation": )" +
              number + "}]}]}",
          "Completed", condition);
  }
  BehaviorEntity Entry(const std::string& name, float weight = 1, float timeout = -1, float delta = 0) {
    return {game->world.Use<Assets>().Load<GraphAsset>(name), weight, timeout, delta};
  }
  void Begin(std::vector<BehaviorEntity> idle, std::vector<BehaviorEntity> tap = {}) {
    // The bindings must be in place before Create, which injects the controller and reads both
    // containers.
    game->project.Rebind<IRandomManager>().Instance(std::make_shared<SeededChance>());
    game->project.Rebind<IMissions>().To<LoneMission>().Single();
    game->project.Bind<BehaviorContainer>("Idle").Value({2, std::move(idle)});
    // A default delay of 0 lets an answer to a tap begin without a wait.
    game->project.Bind<BehaviorContainer>("Tap").Value({0, std::move(tap)});
    BehaviorController::Create(game->project);
    for (auto* served : game->world.All<IStoryServiceInjectable>()) served->InjectServices(storyService);
    // Nothing suspends behaviours at this point, so this signal starts the countdown of one
    // second.
    game->Fire(OnPreloaderCompletePopupClosedSignal{});
  }
  // The number of Ada's gesture in the middle of each second.
  std::string Watch(int seconds) {
    std::string numbers;
    while (seconds-- > 0) {
      // Looks half a second into each second, well away from the moments at which gestures begin
      // and end.
      Wait(0.5);
      numbers += std::to_string(AnimatorOf(*Find("Ada")).GetInt("AnimationNumber"));
      Wait(0.5);
    }
    return numbers;
  }
};

TEST_F(BehavioursTest, ABehaviourWaitsItsDelayAndComesAgainButNotForTheAbsentOrAgainstItsCondition) {
  WriteGesture("1");
  WriteGesture("2", {"Ada", "Bo"});
  WriteGesture("3", {}, "false");
  Load();
  Put("Ada", {1, 1});
  // The heavy entry is drawn first almost every time, but it needs Bo, who is absent, and so it
  // does not book Ada.
  Begin({Entry("2", 1000), Entry("1"), Entry("3", 1, 5.5f)});
  // One second of countdown and two of delay put the gesture between seconds 3 and 4, the fourth
  // digit. It ends at 4, and the same three seconds later it plays again from 7 to 8.
  EXPECT_EQ(Watch(9), "000100010");
}

TEST_F(BehavioursTest, OfBehavioursThatShareAPersonOneRunsAtATimeByWeight) {
  for (const char* number : {"1", "2", "3"}) WriteGesture(number);
  Load();
  Put("Ada", {1, 1});
  // A timeout of 0.01 is just large enough to be used in place of the default 2, which makes for
  // many rounds within the two minutes.
  Begin({Entry("1", 1, 0.01f), Entry("2", 5, 0.01f), Entry("3", 0)});
  const std::string seen = Watch(120);
  EXPECT_GT(std::ranges::count(seen, '1'), 0);
  // With weights 5 and 1 the second is drawn first in about five of six rounds. Asking for more
  // than twice as many leaves room for chance.
  EXPECT_GT(std::ranges::count(seen, '2'), 2 * std::ranges::count(seen, '1'));
  EXPECT_EQ(std::ranges::count(seen, '3'), 0);
  // The first draw removes the weightless entry from the repertoire, so later rounds do not log it
  // again.
  EXPECT_EQ(game->errors.size(), 1u);  // for the one without weight
  game->errors.clear();
}

TEST_F(BehavioursTest, MissionsAndLevelsHoldBehavioursBackUntilTheMapIsFreeAgain) {
  WriteGesture("1");
  Load();
  Put("Ada", {1, 1});
  Begin({Entry("1")});
  // The behaviour has started at second 1 and would gesture at 3. The mission begins at 2 and
  // interrupts it during its wait.
  EXPECT_EQ(Watch(2), "00");
  LoneMission::Of(*game).Start();
  EXPECT_EQ(Watch(4), "0000");
  game->Fire(OnLoadingStartedSignal{});
  game->Fire(OnLoadingCompleteSignal{{"zudaDer"}});
  // The mission is over, but the level that was loaded is not the map, so behaviours stay
  // suspended.
  LoneMission::Of(*game).Complete();
  EXPECT_EQ(Watch(4), "0000");
  game->Fire(OnLoadingCompleteSignal{{"map"}});
  // Back on the map, countdown and delay begin anew and take three seconds together, hence the
  // fourth digit.
  EXPECT_EQ(Watch(5), "00010");
}

TEST_F(BehavioursTest, ATapOnAPersonIsAnsweredButNotOneBesideOrInAMission) {
  WriteGesture("4");
  files.push_back(GraphFile("empty", "", ""));
  Load();
  const Vec3 place = Put("Ada", {1, 1}).Owner().Position();
  Begin({Entry("empty")}, {Entry("4")});
  EXPECT_EQ(game->errors.size(), 2u);  // it lacks both ends
  game->errors.clear();

  // Two units to the side is outside her figure, so nobody is hit.
  input->OnWorldClick.Fire(place + Vec3(2, 0));
  EXPECT_EQ(Watch(1), "0");
  input->OnWorldClick.Fire(place);
  // The gesture fills the first second and is over by the second sample.
  EXPECT_EQ(Watch(2), "40");
  // The handler for objects takes the place of the tap from the pointer and not from the object,
  // so the pointer has to be over her first.
  game->world.Use<Input>().MovePointer(services->Camera->WorldToScreenPoint(place));
  Wait();
  input->OnObjectClick.Fire(Thing("rug"));  // on which she stands
  EXPECT_EQ(Watch(2), "40");
  LoneMission::Of(*game).Start();
  input->OnWorldClick.Fire(place);
  EXPECT_EQ(Watch(1), "0");
}

TEST_F(BehavioursTest, LeftAlonePeopleStrollSitUseThingsAndGestureInTheirRoomAndNeverShareASeat) {
  for (const std::string name : {"Ada", "Bo"})
    Write("idle/" + name, {name},
          R"("class": "MacroNode", "macro": "pastime", "values": {"gestures": [1, 2], "who": ")" + name + "\"}", "Out");
  AddThing("shelf", R"("cellPosition": [0, 10], "interactionPoint": "DownRight")");
  Load();
  const NpcView &ada = Put("Ada", {2.5f, 7.5f}), &bo = Put("Bo", {3.5f, 9.5f});
  // Each wait is 1 second plus up to 2 more, so the two people do not move in step.
  Begin({Entry("idle/Ada", 1, 1, 2), Entry("idle/Bo", 1, 1, 2)});
  // Checks every half second for five minutes, so a breach is caught when it occurs and not just
  // at the end.
  for (int i = 0; i < 600; ++i) {
    Wait(0.5);
    ASSERT_TRUE(ada.Room() == &Room("hall") && bo.Room() == &Room("hall"));
    // Both may be without a goal at once, so equal pointers count as sharing only when they are
    // not null.
    ASSERT_TRUE(!ada.GoalObject() || ada.GoalObject() != bo.GoalObject());
  }
  const std::string states = States();
  for (const char* state : {"Move", "Sit", "Use", "Gesture"}) EXPECT_NE(states.find(state), states.npos) << state;
}

}  // namespace
}  // namespace lumora
