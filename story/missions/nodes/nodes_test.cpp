#include <gmock/gmock.h>

#include "base/text.h"
#include "base/time_zone.h"
#include "engine/graphs/macro.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/missions/map_object_tags.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/missions/nodes/query_nodes.h"
#include "story/missions/nodes/resource_pack_node.h"
#include "story/missions/progress/story_progress.h"
#include "story/missions/resource_pack.h"
#include "story/testing.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using KnownItems = QVInventoryItemsGenerated;

// These nodes stand in a chapter that plays in the garden, beside the actions "x" and "y".
struct InGarden : TestStory {
  InGarden(const std::string& nodes, const std::string& connections)
      : TestStory(
            {GraphFile("MainStory", R"({"id": "start", "class": "EventStartNode"}, )" + MacroUse("one"),
                       R"(["start.Start", "one.In"])"),
             ChapterFile("one", "Garden",
                         nodes + R"(, {"id": "x", "class": "TestActionNode"}, {"id": "y", "class": "TestActionNode"})",
                         connections),
             {std::string(ResourceMapObjectsTagsConfigModel::Path) + ".json",
              R"({"class": "ResourceMapObjectsTagsConfigModel", "tags": []})"}}) {
    Play();
    News();
  }
  std::string Enter(const std::string& node, const std::string& input) {
    const GraphNode& found = Node<GraphNode>(node);
    found.Inputs()[FindPort(found.Inputs(), input, found, "input")].run();
    return Wait(), News();
  }
  template <class T>
  T Pull(const GraphNode& node) {
    T value{};
    node.Outputs().back().give(&value);
    return value;
  }
};

TEST(StoryNodes, AStoryNeedsOneStartThatLeadsSomewhere) {
  const std::string start = R"({"id": "start", "class": "EventStartNode"})";
  const std::string unconnected =
      "You call EventStartNode before it's graph was validated, or event node is not connected";
  const std::pair<std::string, std::string> cases[] = {
      {"", "StartNode not found"},
      {start, unconnected},
      {start + R"(, {"id": "other", "class": "EventStartNode"})", "It must be only one startNode\n" + unconnected},
  };
  for (const auto& [nodes, errors] : cases) {
    TestStory test({GraphFile("MainStory", nodes, "")});
    test.Launch();
    EXPECT_FALSE(test.story->ProgressLoaded());
    test.Wait();
    EXPECT_TRUE(test.story->ProgressLoaded());
    EXPECT_EQ(Join(test.game->errors, "\n"), errors);
  }
}

TEST(StoryNodes, AJoinGoesOnOnceUntilItIsReset) {
  InGarden test(
      R"({"id": "all", "class": "WaitAllNode", "inputDefinitions": [{"name": "a"}, {"ID": "b", "name": "B"}]})",
      R"(["all.All Complete", "x.In"])");
  std::string seen;
  for (const char* input : {"a", "a", "b", "b", "a"}) seen += test.Enter("all", input) + '|';
  test.Node<WaitAllNode>("all").ResetNode();
  for (const char* input : {"b", "a"}) seen += test.Enter("all", input) + '|';
  EXPECT_EQ(seen, "||x||||x|");
}

TEST(StoryNodes, QueriesSteerTheFlow) {
  InGarden test(R"({"id": "who", "class": "SelectNpcNode", "npcName": "Ada"},
    {"id": "state", "class": "GetMissionStateNode", "values": {"mission_id": "m"}},
    {"id": "switch", "class": "SwitchMissionStateNode"},
    {"id": "here", "class": "IsCurrentSceneNode", "values": {"Required Scene": {"name": "Garden"}}},
    {"id": "nowhere", "class": "IsCurrentSceneNode"}, {"id": "if", "class": "BranchNode"},
    {"id": "thing", "class": "SceneObjectDataNode", "objectData": {"GroupID": "yard", "ObjectId": "well"}})",
                R"(["state.Mission State", "switch.Value"], ["switch.Available", "x.In"], ["switch.Completed", "if.In"],
    ["here.is_current_scene", "if.Condition"], ["if.True", "y.In"], ["who.NPC Id", "y.text"])");
  EXPECT_EQ(test.Enter("switch", "In"), "");
  test.service->GetStoryProgress().SetAvailableMissionId("m", test.now);
  EXPECT_EQ(test.Enter("switch", "In"), "x");
  test.service->GetStoryProgress().AddCompletedMissionId("m", test.now);
  EXPECT_EQ(test.Enter("switch", "In"), "Ada");
  EXPECT_FALSE(test.Node<IsCurrentSceneNode>("nowhere").IsCurrentScene());
  EXPECT_EQ(test.Pull<ObjectData>(test.Node<GraphNode>("thing")).ObjectId, "well");
}

TEST(StoryNodes, TheEndAsksOnlyForASceneThatIsNotThere) {
  InGarden test(R"({"id": "here", "class": "StoryEndNode", "values": {"Scene": {"name": "Garden"}}},
                   {"id": "there", "class": "StoryEndNode", "values": {"Scene": {"name": "Attic"}}})",
                "");
  std::string asked;
  for (const char* id : {"here", "there"}) {
    test.Node<StoryEndNode>(id).RequestSceneLoading.On([&](const std::string& scene) { asked += scene; }).Forever();
    test.Enter(id, "In");
  }
  EXPECT_EQ(asked, "Attic");
}

TEST(StoryNodes, AMissionThatIsAddedLaterGetsAnIdAndIsManagedOnce) {
  InGarden test(R"({"id": "unused", "class": "SelectNpcNode"})", "");
  test.story->ReloadProgressForMission(test.Mission("one"));
  test.Wait();
  EXPECT_EQ(test.News(), "@Garden");
  auto& mission = test.Mission("one").GetGraph().Add<MissionNodeOndrelle>();
  EXPECT_TRUE(Guid::Parse(mission.UniqueId()));
  EXPECT_TRUE(mission.IsWaitingForManualStart()) << "the player begins it";
  mission.Start();
  test.Wait();
  EXPECT_EQ(test.News(), '+' + mission.UniqueId());

  MissionCommonModel& model = *mission.CommonModel();
  model.AddSubModel(MissionModelOndrelle{.CountProgress = false});
  EXPECT_TRUE(model.GetSubModel<MissionModelOndrelle>()->CountProgress);
  EXPECT_EQ(model.GetSubModel<ChapterModel>(), nullptr);
  EXPECT_THAT(test.game->errors,
              ElementsAre(HasSubstr("subModels: MissionModelOndrelle,MissionConcreteModel, but it")));
}

TEST(ResourcePacks, ANodeFindsItsItemsByNameAndFollowsTheCatalogue) {
  InGarden test(R"({"id": "cost", "class": "ResourcePackModelNode", "values": {"Minigame": 3, "Old": 1},
    "inputDefinitions": [{"name": "Minigame"}, {"name": "Unheard of"}],
    "inputDefinitionsWithId": [{"PortDefinition": {"name": "Old"}, "Id": "0f8fad5b-d9cb-469f-a165-70867728950e"}]})",
                "");
  InitSdk();
  test.Wait();
  auto& node = test.Node<ResourcePackModelNode>("cost");
  using Pack = std::shared_ptr<ResourcePackModel>;
  EXPECT_EQ(test.Pull<Pack>(node)->GetResourceAsText("free"), "ShellGame: 3");
  EXPECT_THAT(test.game->errors, ::testing::Contains("ResourcePackModel containt unknown resource"));

  node.UpdatePorts();
  const size_t items = QVInventoryItems::GetAllAvailableItems().size();
  EXPECT_EQ(node.Inputs().size(), items);
  EXPECT_EQ(node.Inputs()[0].id, "Minigame");
  EXPECT_EQ(node.InputDefinitionsWithId()[0].ItemId, KnownItems::ShellGame_Id);
  EXPECT_EQ(test.Pull<Pack>(node)->GetResourceAmount(KnownItems::ShellGame_Id), 3);

  const Pack fresh = test.Pull<Pack>(node.GetGraph().Add<ResourcePackModelNode>());
  EXPECT_EQ(fresh->Entries().size(), items);
  EXPECT_EQ(fresh->GetResourceAsText("free"), "free");
  EXPECT_THAT(ResourceMapObjectsTagsConfigModel::Instance(test.game->world.Use<Assets>())->tags,
              ElementsAre("Default"));
}

TEST(ResourcePacks, AmountsAreComparedChangedAndTakenBack) {
  const Guid star = KnownItems::Star_Id, coin = KnownItems::Coin_Id;
  ResourcePackModel needed;
  FieldReader reader;
  Json written;
  for (const auto& [id, amount] : Items{{star, 1}, {coin, 2}, {star, 5}})
    written["resourcePackItemList"].Add(Json::Object({{"serializedId", id.Text()}, {"serializedAmount", amount}}));
  LayoutOf<ResourcePackModel>().Read(&needed, written, reader);

  TransactionResourcePackModel purse;
  int changes = 0;
  const Subscription listening = purse.OnChange.On([&] { ++changes; });
  purse.AddResource(star, 3, false);
  purse.Commit();
  EXPECT_TRUE(purse.HasResource(coin, 0));
  EXPECT_FALSE(purse.HasResources(needed));
  EXPECT_EQ(purse.GetNotEnoughResource(needed)->Entries(), Items({{star, 2}, {coin, 2}}));
  purse.SubstractResources(needed);
  EXPECT_EQ(purse.Entries(), Items({{star, -2}, {coin, -2}}));
  EXPECT_TRUE(purse.IsEmpty());
  purse.Rollback();
  EXPECT_EQ(purse.Entries(), Items({{star, 3}, {coin, 0}}));
  EXPECT_EQ(changes, 2);
  purse.AddResources(needed);
  purse.SubstractResource(star, 1);
  EXPECT_EQ(purse.Entries(), Items({{star, 7}, {coin, 2}}));
  EXPECT_EQ(changes, 4);
  const std::string id = purse.GetUniqueID();
  EXPECT_TRUE(Guid::Parse(id) && purse.GetUniqueID() == id);
}

// Open for two minutes, then closed for one; also for a clock that has been put back.
TEST(RepeatableMission, OpensAgainAfterEachCooldownAndACompletionBeginsOne) {
  const RepeatableMissionModel mission{.Repeatable = true, .Cooldown = 60, .AvailableDuration = 120};
  const DateTime first(2030, 3, 31, 0, 59, 0, 0, DateTime::Kind::Utc);
  const TimeZone paris("Europe/Paris");  // summer time begins a minute later
  const struct {
    int now;  // seconds from then
    std::optional<int> completed;
    double sinceOpen;
  } cases[] = {{0, {}, 0},      {119, {}, 119},  {181, {}, 1},  {-10, {}, 170},
               {500, 500, 120}, {559, 500, 179}, {561, 500, 1}, {490, 500, 110}};
  for (const auto& [now, completed, sinceOpen] : cases) {
    const auto after = [&](int seconds) { return first + std::chrono::seconds(seconds); };
    const DateTime last = after(completed.value_or(0));
    for (const DateTime& time : {after(now), after(now).ToLocal()})
      EXPECT_DOUBLE_EQ(mission.SinceAvailable(time, first, completed ? &last : nullptr), sinceOpen) << time.IsoText();
  }
}

}  // namespace
}  // namespace lumora
