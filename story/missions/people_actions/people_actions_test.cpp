#include <gtest/gtest.h>

#include "engine/graphs/graph_asset.h"
#include "engine/graphs/graph_owner.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/people_actions/npc_presence.h"
#include "story/missions/progress/story_progress.h"
#include "story/test_people.h"
#include "story/testing.h"

namespace lumora {
namespace {

class PeopleActionsTest : public testing::Test, public TestPeopleScene {
 protected:
  void TearDown() override { EXPECT_TRUE(game->errors.empty()) << game->errors.front(); }

  // Before the map is loaded.
  void Write(const std::string& name, const std::string& kind, const std::string& values,
             const std::string& more = "") {
    files.push_back(
        GraphFile(name, R"({"id": "act", "class": ")" + kind + "\", " + more + R"("values": {)" + values + "}}", ""));
  }
  BaseActionNode& Node(const std::string& name) {
    GraphOwner& owner = game->world.Create(name).Add<GraphOwner>();
    owner.SetGraph(*game->world.Use<Assets>().Load<GraphAsset>(name));
    Wait();
    BaseActionNode& node = *owner.GetGraph().First<BaseActionNode>();
    game->project.Inject(node);
    node.InjectServices(storyService);
    return node;
  }
  BaseActionNode& Begin(const std::string& name) {
    BaseActionNode& node = Node(name);
    node.Inputs()[FindPort(node.Inputs(), "In", node, "input")].run();
    return node;
  }
  // The seconds that it takes.
  double Play(const std::string& name) {
    double took = 0;
    for (const BaseActionNode& node = Begin(name); node.IsProcessing() && took < 20; took += Frame) Wait();
    return took;
  }
  std::optional<NpcModelEntity> Saved(const std::string& name) {
    return storyService->GetStoryProgress().GetNpc("Cottage", name);
  }
  size_t TakeErrors() { return std::exchange<std::vector<std::string>>(game->errors, {}).size(); }
};

TEST_F(PeopleActionsTest, AWalkLastsThroughDoorAndStairsAndThePersonComesBackOnThatFloor) {
  Write("up", "MoveNpcActionNode", R"("npc_name": "Ada", "position": [3.5, 15.5])");
  Load();
  NpcView& ada = Put("Ada", {2.5f, 2.5f});
  Play("up");
  EXPECT_TRUE(IsAt(ada, {3.5f, 15.5f}));
  const float heading = ada.GetOrientationAngle();

  StoryProgress& progress = storyService->GetStoryProgress();
  progress.UpdateNpcCustomAnimation("Cottage", "Ada", 2);
  progress.Save();
  Load();
  LoadNpc(*storyService, game->project);
  Wait();
  ASSERT_TRUE(Find("Ada"));
  EXPECT_TRUE(IsAt(*Find("Ada"), {3.5f, 15.5f}));
  EXPECT_EQ(Find("Ada")->model.floorLevel, FloorLevel::SecondFloor);
  EXPECT_NEAR(Find("Ada")->GetOrientationAngle(), heading, 10);
  EXPECT_EQ(Find("Ada")->State(), NpcState::PlayCustomAnimation);
}

TEST_F(PeopleActionsTest, HousesAreSeenFromOutsideUntilTheMainCharacterIsThere) {
  Load();
  LoadNpc(*storyService, game->project);
  EXPECT_TRUE(Room("hall").WasShownFromOutside());

  StoryProgress& progress = storyService->GetStoryProgress();
  progress.AddNpc({"Cottage", "Ada", {2.5f, 7.5f}});
  progress.Save();
  Load();
  LoadNpc(*storyService, game->project);
  Wait();
  EXPECT_FALSE(Room("hall").WasShownFromOutside());
}

TEST_F(PeopleActionsTest, SavedPeopleWhoCannotBeMadeDoNotKeepTheOthersAway) {
  Load();
  StoryProgress& progress = storyService->GetStoryProgress();
  progress.AddNpc({"Cottage", "Forgotten", {1, 1}});
  progress.AddNpc({"Cottage", "Ada", {1, 1}, 0, 0, FloorLevel::Basement1});
  progress.AddNpc({"Cottage", "Bo", {1, 1}});
  LoadNpc(*storyService, game->project);
  EXPECT_TRUE(Find("Bo"));
  EXPECT_EQ(TakeErrors(), 2u);
}

TEST_F(PeopleActionsTest, AnInstantWalkIsSavedOnArrivalAndOneWhoseWalkerGoesIsNot) {
  Write("instant", "MoveNpcActionNode", R"("npc_name": "Ada", "position": [0.5, 0.5], "is_instant": true)");
  Write("far", "MoveNpcActionNode", R"("npc_name": "Ada", "position": [8.5, 0.5])");
  Load();
  NpcView& ada = Put("Ada", {2.5f, 2.5f});
  EXPECT_LT(Play("instant"), 0.1);
  EXPECT_EQ(Saved("Ada")->SpawnPosition, Vec3(2.5f, 2.5f));
  Wait(2);
  EXPECT_EQ(Saved("Ada")->SpawnPosition, Vec3(0.5f, 0.5f));

  const BaseActionNode& walk = Begin("far");
  Wait(1);
  game->world.Destroy(ada.Owner());
  Wait(2 * Frame);
  EXPECT_FALSE(walk.IsProcessing());
  EXPECT_EQ(Saved("Ada")->SpawnPosition, Vec3(0.5f, 0.5f));
}

TEST_F(PeopleActionsTest, AWalkWhoseWalkerIsPutElsewhereSavesNothing) {
  Write("walk", "MoveNpcActionNode", R"("npc_name": "Ada", "position": [8.5, 0.5])");
  Write("instant", "MoveNpcActionNode", R"("npc_name": "Ada", "position": [8.5, 0.5], "is_instant": true)");
  Write("set", "SetNpcActionNode", R"("npc_name": "Ada", "position": [3, 15], "flor": "SecondFloor")");
  for (const char* action : {"walk", "instant"}) {
    Load();
    NpcView& ada = Put("Ada", {2.5f, 2.5f});
    const BaseActionNode& walk = Begin(action);
    Wait(0.5);
    Play("set");
    Wait(0.25);
    EXPECT_FALSE(walk.IsProcessing());
    ada.ExecuteMoveToAction({4.5f, 15.5f});  // its end is not that of the first
    Wait(2);
    EXPECT_EQ(Saved("Ada")->SpawnPosition, Vec3(3, 15)) << action;
  }
}

TEST_F(PeopleActionsTest, WhoeverIsPlacedStaysThereAndIsSavedAsHeStands) {
  Write("set", "SetNpcActionNode",
        R"("npc_name": "Bo", "position": [3, 15], "look_at": [9, 15], "flor": "SecondFloor")");
  Write("spawn", "SpawnNpcActionNode",
        R"("npc_name": "Bo", "spawn_position": [3, 15], "orientation_position": [9.7, 15.9], "flor": "SecondFloor")");
  Write("reset", "ResetActionNode", R"("npcs": [
    {"NpcName": "Bo", "Position": [3, 15], "OrientationPosition": [9, 15], "FloorLevel": "SecondFloor"}])");
  for (const std::string action : {"set", "spawn", "reset"})
    for (const double busyFor : {-1.0, 0.0, 1.5, 8.0}) {  // absent, standing, in the door, seated
      if (busyFor < 0 && action == "set") continue;
      SCOPED_TRACE(action + ' ' + std::to_string(busyFor));
      Load();
      if (busyFor >= 0) Put("Bo", {2.5f, 2.5f});
      if (busyFor > 0) Find("Bo")->ExecuteMoveToObjectAction(Thing("chair"));
      Wait(busyFor);
      Play(action);
      Wait(2);
      ASSERT_TRUE(Find("Bo"));
      EXPECT_EQ(game->world.All<NpcView>().size(), 1u);
      EXPECT_TRUE(IsAt(*Find("Bo"), {3, 15}));
      EXPECT_TRUE(AnimatorOf(*Find("Bo")).State().Is("Idle"));
      EXPECT_EQ(Saved("Bo")->SpawnPosition, Vec3(3, 15));
      EXPECT_EQ(Saved("Bo")->FlorLevel, FloorLevel::SecondFloor);
      EXPECT_NEAR(Saved("Bo")->SpawnRotation, 90, 1);
      EXPECT_EQ(TakeErrors(), 0u);
    }
}

TEST_F(PeopleActionsTest, APersonTurnsAndLeavesAndActionsForNobodyEndAtOnce) {
  const std::pair<const char*, size_t> kinds[] = {{"MoveNpcActionNode", 0},    {"RotateNpcActionNode", 0},
                                                  {"SetNpcActionNode", 0},     {"SpawnNpcActionNode", 1},
                                                  {"DespawnNpcActionNode", 0}, {"StopAnimationNpcActionNode", 1}};
  for (const auto& [kind, errors] : kinds) Write(kind, kind, "");
  Write("turn", "RotateNpcActionNode",
        R"("npc": "Bo", "look_at": [-9, 2.5], "rotation_mode": "SetDuration", "duration": 1)");
  Write("leave", "DespawnNpcActionNode", R"("npc_name": "Bo")");
  Load();
  Put("Bo", {2.5f, 2.5f});
  for (const auto& [kind, errors] : kinds) {
    EXPECT_LT(Play(kind), 0.1) << kind;
    EXPECT_EQ(TakeErrors(), errors) << kind;
  }
  EXPECT_NEAR(Play("turn"), 1, 0.15);
  EXPECT_NEAR(Saved("Bo")->SpawnRotation, -90, 1);
  EXPECT_LT((Saved("Bo")->SpawnPosition - Vec3(2.5f, 2.5f)).Length(), 0.01f);
  Play("leave");
  EXPECT_FALSE(Find("Bo"));
  EXPECT_FALSE(Saved("Bo"));
}

TEST_F(PeopleActionsTest, ASkippedMissionLeavesPeopleWhereItWouldHavePutThem) {
  Write("enter", "SpawnNpcActionNode", R"("npc_name": "Ada", "spawn_position": [1, 1])");
  Write("put", "SetNpcActionNode", R"("npc_name": "Ada", "position": [3, 15], "flor": "SecondFloor")");
  Write("leave", "DespawnNpcActionNode", R"("npc_name": "Bo")");
  Load();
  Put("Bo", {2.5f, 2.5f});
  for (const char* name : {"enter", "put", "leave"}) dynamic_cast<LastingActionNode&>(Node(name)).CatchUp();
  EXPECT_TRUE(IsAt(*Find("Ada"), {3, 15}));
  EXPECT_EQ(Saved("Ada")->FlorLevel, FloorLevel::SecondFloor);
  EXPECT_FALSE(Find("Bo") || Saved("Bo"));
}

TEST_F(PeopleActionsTest, QueuesOfGesturesPlaySideBySideAndALoopedOneStays) {
  Write("act", "PlayAnimationMultiNpcActionNode", R"("shouldBeEnableAfterRestart": true, "npc_animations": [
    {"NpcName": "Ada", "AnimationsQueue": [{"Animation": 1, "Duration": 1}, {"Animation": 9}, {"Animation": 2, "Duration": 2}]},
    {"NpcName": "Bo", "AnimationsQueue": [{"Animation": 4, "Duration": 7, "AnimationLooped": true}]}])");
  Write("rest", "StopAnimationNpcActionNode", R"("npc_name": "Bo")");
  Load();
  const NpcView &ada = Put("Ada", {1, 1}), &bo = Put("Bo", {3, 1});
  const BaseActionNode& act = Begin("act");
  std::string numbers;
  for (int second = 0; second < 4; ++second) {
    Wait(0.5);
    numbers += std::to_string(AnimatorOf(ada).GetInt("AnimationNumber"));
    EXPECT_EQ(act.IsProcessing(), second < 3);
    Wait(0.5);
  }
  EXPECT_EQ(numbers, "1220");
  EXPECT_EQ(TakeErrors(), 1u);  // the endless one in the middle
  EXPECT_EQ(AnimatorOf(bo).GetInt("AnimationNumber"), 4);
  EXPECT_EQ(Saved("Bo")->CustomAnimation, 4);

  Play("rest");
  Wait(1);
  EXPECT_EQ(bo.State(), NpcState::Idle);
}

TEST_F(PeopleActionsTest, AResetSetsObjectsPassesOverMistakesAndIsUndoneWithoutForgetting) {
  Write("reset", "ResetActionNode", R"(
    "npcs": [{"NpcName": "Ada", "StartBehavior": "Despawn"}, {"NpcName": "Bo", "Position": [1, 1], "Animation": 3}],
    "map_objects": [{"MapObjectId": "nothing"}, {"MapObjectId": "chest", "MapObjectLevel": 8, "MapObjectHiddenState": "HideObject"},
                    {"MapObjectId": "chair", "MapObjectLevel": 1, "MapObjectHiddenState": "HideObject"}])");
  Load();
  Put("Ada", {2, 2});
  BaseActionNode& reset = Begin("reset");
  Wait(0.25);
  EXPECT_FALSE(Find("Ada") || Saved("Ada"));
  EXPECT_EQ(Find("Bo")->State(), NpcState::PlayCustomAnimation);
  EXPECT_EQ(Thing("chair").ProgressModel->upgradeId, "brown");
  EXPECT_EQ(Thing("chair").ProgressModel->hiddenState, HiddenState::HideObject);
  EXPECT_EQ(Thing("chest").ProgressModel->hiddenState, HiddenState::Default);
  EXPECT_EQ(TakeErrors(), 2u);

  reset.ResetNode();
  EXPECT_FALSE(Find("Bo"));
  EXPECT_EQ(Saved("Bo")->CustomAnimation, 3);
}

}  // namespace
}  // namespace lumora
