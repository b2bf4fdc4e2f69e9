/*
 * Runs mission actions on a small test map and checks the objects, rooms, people and saved
 * progress they leave behind. A test first writes its scene and one graph per action, calls Start,
 * and then drives the graphs through Act and Node, with Wait to let time pass. Saved gives a look
 * and a number as one string: "old 0" before an upgrade, "blue 1" after the first. The last test
 * uses a whole story instead of the fixture.
 */
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/graph_owner.h"
#include "story/map/objects/test_objects.h"
#include "story/map/people/npc_view.h"
#include "story/map/upgrade_service.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/story_modules.h"
#include "story/testing.h"

namespace lumora {
namespace {

using testing::HasSubstr;

struct ObjectActions : ObjectsTest {
  // --- before the start: an action by itself in a graph of this name
  void Write(const std::string& name, const std::string& kind, const std::string& values) {
    // The values are bare pairs joined by commas, as the braces are added here. The action is the
    // one node that First has to find in Node.
    files.push_back(GraphFile(name,
                              R"({"id": "start", "class": "EventStartNode"}, {"id": "a", "class": ")" + kind +
                                  R"(", "values": {)" + values + "}}",
                              R"(["start.Start", "a.In"])"));
  }
  void WriteUpgrade(const std::string& id) {
    // The graph takes the object's id as its name, so Act("vase") mends the vase.
    Write(id, "UpgradeMapObjectActionNode", R"("tryResolveStuck": false, )" + Target(id));
  }
  static std::string Target(const std::string& id) { return R"("map_object": {"MapObjectId": ")" + id + "\"}"; }
  void AddPerson() {
    Add(R"({"name": "Ada", "position": [0, 0.25, 0], "children": [{"name": "Body", "children": [{"name": "Hand"}]}],
            "components": [{"class": "Animator"}, {"class": "NpcView", "animator": "Map/World/Ada", "localModel": {"npcName": "Ada"}}]})");
  }

  // --- then
  BaseActionNode& Node(const std::string& name) {
    Ref<GraphOwner>& owner = owners[name];
    // The Ref is empty before the first use and after its owner has been destroyed; both times the
    // graph is loaded and injected anew.
    if (!owner) {
      Assets& assets = game->world.Use<Assets>();
      AddGraphContent(assets);
      owner = game->world.Create(name).Add<GraphOwner>();
      owner->SetGraph(*assets.Load<GraphAsset>(name));
      auto& node = *owner->GetGraph().First<BaseActionNode>();
      game->project.Get<Container>(VarovUvazedeModuleContainer)->Inject(node);
      node.InjectServices(storyService);
      Wait();
    }
    return *owner->GetGraph().First<BaseActionNode>();
  }
  bool Act(const std::string& name) {  // whether it still runs after two frames
    const BaseActionNode& node = Node(name);
    node.GetGraph().First<EventStartNode>()->Start();
    Wait(2 * Frame);
    // False covers an action that failed as well as one that finished, so tests look at Errors too
    // where it matters.
    return node.IsProcessing();
  }
  int& Cancels() {
    // Each call adds a subscription for good, so call it once in a test and keep the reference.
    Signals().On<OnExecutorCancelSignal>([this](auto&) { ++cancels; }).Forever();
    return cancels;
  }

  std::map<std::string, Ref<GraphOwner>> owners;
  int cancels = 0;
};

TEST_F(ObjectActions, AllOfATagShowWhatThePlayerBrowsesAndTakeWhatIsConfirmed) {
  for (const char* id : {"vase", "twin"}) Put("MapObject", id, Looks, R"(, "tag": "vases")");
  WriteUpgrade("vase");
  Start();
  EXPECT_TRUE(Act("vase"));
  ASSERT_EQ(offer.size(), 2);
  EXPECT_EQ(offer[0].Icon->name, "grass");
  EXPECT_EQ(View("twin").look, "red");
  offer[1].ChangeUpdateHandler(1);
  EXPECT_EQ(View("twin").look, "blue");
  EXPECT_TRUE(View("twin").isSelected);
  // Browsing changes what is seen; the saved look stays "old 0" until ConfirmHandler is called.
  EXPECT_EQ(Saved("vase"), "old 0");

  offer[1].ConfirmHandler();
  Wait(0.1);
  EXPECT_FALSE(Node("vase").IsProcessing());
  EXPECT_FALSE(View("twin").isSelected);
  Pick(0);  // a late second tap
  Wait(0.1);
  // A second start reads the saved progress, which shows that both looks were stored and that the
  // late tap changed neither.
  Start();
  for (const char* id : {"vase", "twin"}) EXPECT_EQ(Saved(id) + View(id).look, "blue 1blue");
}

TEST_F(ObjectActions, AChosenLookIsTakenWhateverTheObjectIsAndDoes) {
  // Three kinds of object, with and without a choice, in four situations make 24 runs;
  // SCOPED_TRACE names the one that fails.
  const std::pair<const char*, std::function<void()>> doings[] = {
      {"rests", [] {}},
      {"is hidden", [&] { Any("it").SetHidden(HiddenState::HideObject); }},
      {"is used", [&] { Any("it").StateMachine()->ExecuteInteract(); }},
      {"brightens", [&] { Room("garden").FadeGroup(true), Wait(), Room("garden").FadeGroup(false); }}};
  // The scene is put back for each kind, so that just one object has the id "it".
  const Json bare = scene;
  WriteUpgrade("it");
  for (const std::string kind : {"MapObject", "MapObject3D", "MapModifier"}) {
    for (const bool hasChoice : {true, false}) {
      scene = bare;
      // With "red" as the one look after "old" there is nothing to choose, so the action takes it
      // by itself and is over within Act's two frames.
      Put(kind, "it", hasChoice ? Looks : R"({"id": "old"}, {"id": "red", "parentStateId": "old"})");
      for (const auto& [doing, begin] : doings) {
        SCOPED_TRACE(kind + ' ' + doing + (hasChoice ? "" : ", with one look"));
        Start();
        Any("it").Activate(Any("it").model, nullptr, *services);
        // Loading the graph waits, so it is done before the doing begins; otherwise that wait
        // would use up part of it.
        Node("it");
        begin();
        Wait(0.1);
        ASSERT_EQ(Act("it"), hasChoice);
        if (hasChoice) {
          EXPECT_EQ(View("it").look, "red");
          Pick(0);
        }
        for (int half = 0; half < 3; ++half) Wait(), View("it").Complete();
        Wait();
        EXPECT_EQ(Saved("it") + ' ' + State("it"), "red 1 Idle");
        EXPECT_FALSE(View("it").isHidden || View("it").isSelected || View("it").isMasked);
        EXPECT_EQ(Errors(), "");
      }
    }
  }
}

TEST_F(ObjectActions, AResetDiscardsAChoiceOrTakesItBack) {
  WriteUpgrade("left pot");
  Start();
  const int& cancelled = Cancels();
  Act("left pot");
  // Before a pick, a reset cancels the offer. After one, as below, it takes the saved looks back
  // to "worn 0" and hides the right pot again.
  Node("left pot").ResetNode();
  Wait();
  EXPECT_EQ(cancelled, 1);
  EXPECT_EQ(State("right pot"), "Idle");

  Thing("right pot").SetHidden(HiddenState::HideObject);
  Act("left pot");
  Pick(1);
  Wait(0.1);
  EXPECT_EQ(Saved("right pot"), "brown 1");
  EXPECT_FALSE(Thing("right pot").IsHidden());
  Node("left pot").ResetNode();
  EXPECT_EQ(Saved("left pot") + Saved("right pot"), "worn 0worn 0");
  EXPECT_TRUE(Thing("right pot").IsHidden());
}

TEST_F(ObjectActions, AMissionThatIsPlayedAgainOffersItsChoiceAgainOrGoesOn) {
  WriteUpgrade("left pot");
  Start();
  Act("left pot");
  Pick(1);
  Wait(0.1);
  Start();
  EXPECT_FALSE(Act("left pot"));
  EXPECT_THAT(Errors(), HasSubstr("has been stuck"));

  // Validating lets the choice be offered again. The first pick was saved as number 1, so this one
  // is saved as 2.
  Node("left pot").ValidateNode();
  EXPECT_TRUE(Act("left pot"));
  Pick(0);
  Wait(0.1);
  EXPECT_EQ(Saved("right pot"), "green 2");
}

TEST_F(ObjectActions, AChoiceThatCannotBeOfferedIsCancelled) {
  // This one carries the pots' tag but has a single look, so the tag as a whole cannot be offered.
  Put("MapObject", "odd", R"({"id": "plain"})", R"(, "tag": "pots")");
  for (const char* id : {"odd", "chair", "ghost"}) WriteUpgrade(id);
  Start();
  const int& cancelled = Cancels();
  EXPECT_FALSE(Act("odd"));
  EXPECT_EQ(Errors(), "UpgradeMapObjectExecutor :: Not complete; Tag isn't valid; Object = odd");
  EXPECT_EQ(cancelled, 2);
  Room("hall").FadeGroup(true);
  EXPECT_FALSE(Act("chair"));
  EXPECT_THAT(Errors(), testing::AllOf(HasSubstr("current State Fade"), HasSubstr("Complete with error")));
  EXPECT_FALSE(Act("ghost"));
  EXPECT_THAT(Errors(), HasSubstr("Can't find object by id ghost"));
}

TEST_F(ObjectActions, OnlyAMendedObjectInAnOpenRoomChangesItsSkin) {
  Put("MapObject", "vase", Looks);
  Start();
  int finished = 0;
  const auto hold = [&] {
    return Any("vase").TryChangeSkin(services->UpgradeService->CreateChangeSkinProcess("vase", [&] { ++finished; }));
  };
  // The change is refused in turn to an object that has not been upgraded, to one that is switched
  // off and, at the end, to one in a darkened room.
  EXPECT_FALSE(hold());
  Any("vase").UpgradeToState(1, true);
  Wait(0.1);
  Any("vase").model.availableForInteraction = false;
  EXPECT_FALSE(hold());
  Any("vase").model.availableForInteraction = true;

  EXPECT_TRUE(hold());
  Wait();
  EXPECT_EQ(View("vase").look + ' ' + State("vase"), "blue ChangeSkin");
  EXPECT_TRUE(hold());  // in place of the first
  EXPECT_EQ(finished, 1);
  Wait();
  Pick(0);
  Wait(0.1);
  EXPECT_EQ(Saved("vase"), "red 2");

  EXPECT_TRUE(hold());
  offer[0].DiscardHandler();  // before the object has heard of it
  Wait(0.1);
  EXPECT_EQ(State("vase"), "Idle");
  Room("garden").FadeGroup(true);
  EXPECT_FALSE(hold());
}

TEST_F(ObjectActions, ShowHideAndSwitchObjects) {
  // The wall is shown and then hidden, so the later entry wins. The ghost throws, so the door
  // after it in the list stays Idle.
  Write("blockers", "BlockersActivityActionNode", R"("blockers": [
      {"BlockerID": "wall", "HiddenState": "ShowObject"}, {"BlockerID": "wall", "HiddenState": "HideObject"},
      {"BlockerID": "ghost"}, {"BlockerID": "door", "HiddenState": "HideObject"}])");
  Write("hide", "SetSceneObjectActiveNode",
        R"("Object state": "HideObject", "Scene Object Data": {"ObjectId": "rug"})");
  Write("switch", "MapObjectInteractivityActionNode", R"("interactivity": false, )" + Target("chair"));
  Start();
  for (const char* name : {"blockers", "hide", "switch"}) EXPECT_FALSE(Act(name));
  EXPECT_THAT(Errors(), HasSubstr("ghost"));
  EXPECT_EQ(State("wall") + State("door") + State("rug"), "HiddenIdleHidden");
  EXPECT_FALSE(Thing("chair").model.availableForInteraction);
}

TEST_F(ObjectActions, AnAnimationPlaysOnUntilItsActionIsReset) {
  Put("MapObject3D", "mill", Looks, "", R"(, "mapObjectAnimationData": [{"Number": 2, "Animation": "Spin"}])");
  for (const char* id : {"mill", "ghost"})
    Write(id, "PlayObjectAnimationActionNode", R"("ma_object_animation": {"AnimationNumber": 2}, )" + Target(id));
  Start();
  // The action is over while the spin goes on; the reset is what stops it.
  EXPECT_FALSE(Act("mill"));
  Node("mill").ResetNode();
  Wait();
  EXPECT_EQ(View("mill").News(), "Spin stop");
  EXPECT_FALSE(Act("ghost"));
  EXPECT_EQ(Errors(), "Play Object Animation. Target object was not found.");
}

TEST_F(ObjectActions, ARoomOpensOnceAndItsObjectsCanThenBeMended) {
  for (const std::string id : {"pantry", "cellar"}) Write(id, "UnfadeGroupActionNode", "\"group_id\": \"" + id + '"');
  WriteUpgrade("barrel");
  Start();
  EXPECT_TRUE(Act("pantry"));
  Wait(3.2);
  EXPECT_FALSE(Node("pantry").IsProcessing());
  EXPECT_TRUE(Act("barrel"));
  // An unknown room ends its action with no error, so the one error left is that of the pantry,
  // opened a second time.
  EXPECT_FALSE(Act("cellar"));
  EXPECT_FALSE(Act("pantry"));
  EXPECT_EQ(Errors(), "Try unfade group pantry but it already unfaded");
}

TEST_F(ObjectActions, ASkippedMissionOpensItsRoomAndTakesTheFirstLookWhereNoneWasChosen) {
  Write("pantry", "UnfadeGroupActionNode", R"("group_id": "pantry")");
  for (const char* id : {"barrel", "left pot"}) WriteUpgrade(id);
  Start();
  // The first round gives each its first look. Then the left pot is set to "red", and the second
  // round has to keep that and leave the numbers at 1.
  for (const char* looks : {"green 1, green 1, green 1", "green 1, red 1, green 1"}) {
    for (const char* name : {"pantry", "barrel", "left pot"}) {
      dynamic_cast<LastingActionNode&>(Node(name)).CatchUp();
      Wait(2 * Frame);
    }
    EXPECT_FALSE(Room("pantry").IsFaded());
    EXPECT_EQ(Saved("barrel") + ", " + Saved("left pot") + ", " + Saved("right pot"), looks);
    Any("left pot").ProgressModel->Upgrade("red", -1);
  }
  EXPECT_EQ(Errors(), "");
}

TEST_F(ObjectActions, ARoomOpensOnAFloorThatIsHiddenToo) {
  Write("open", "UnfadeGroupActionNode", R"("group_id": "loft")");
  for (const bool hasDarkened : {true, false}) {
    Start();
    // Loaded before the room darkens, because loading waits and would spoil the case without
    // darkening.
    Node("open");
    Room("loft").model.floorLevelVisibility = FloorLevelVisibility::Hide;
    Room("loft").FadeGroup(true);
    if (hasDarkened) Wait(0.1);
    Act("open");
    Wait(3.2);
    EXPECT_FALSE(Node("open").IsProcessing() || Room("loft").IsFaded());
    Room("loft").model.floorLevelVisibility = FloorLevelVisibility::Normal;
    Wait();
    EXPECT_EQ(Room("loft").State(), GroupState::Idle);
  }
}

TEST_F(ObjectActions, AChoiceComesBeforeAPersonWhoArrivesInTheSameFrame) {
  Start();
  // The choice is put up and the pot's use is asked for with no wait between them, and the choice
  // has to win.
  const auto process = services->UpgradeService->CreateUpgradeProcess("left pot");
  process->Process();
  Thing("left pot").TryInteract();
  Wait(0.1);
  Pick(1);
  Wait(0.1);
  EXPECT_EQ(Saved("left pot"), "brown 1");
}

TEST_F(ObjectActions, NoneWaitsForAMapThatHasGoneOrTakesItsProgressAlong) {
  AddPerson();
  WriteUpgrade("left pot");
  Write("open", "UnfadeGroupActionNode", R"("group_id": "pantry")");
  Write("use", "MapObjectInteractActionNode", R"("npc": "Ada", )" + Target("chair"));
  Start();
  Any("chair").ProgressModel->Upgrade("green", 1);
  for (const char* name : {"left pot", "open", "use"}) Act(name);
  // The three actions are left waiting for a pick, a room and a person when the map goes; each
  // must end and bear a reset.
  game->world.Destroy(map->Owner());
  Wait();
  // This pick comes too late to be saved: the left pot is "worn 0" after the new start, while the
  // chair keeps its earlier "green 1".
  Pick(1);
  Wait();
  for (const char* name : {"left pot", "open", "use"}) {
    EXPECT_FALSE(Node(name).IsProcessing()) << name;
    Node(name).ResetNode();
  }
  EXPECT_EQ(Errors(), "");
  Start();
  EXPECT_EQ(Saved("chair") + Saved("left pot"), "green 1worn 0");
}

TEST_F(ObjectActions, APersonSetsOffToTheSideThatTheActionNames) {
  AddPerson();
  Write("use", "MapObjectInteractActionNode", R"("npc": "Ada", "interaction_point": "UpLeft", )" + Target("left pot"));
  Start();
  MapObject& pot = Thing("left pot");
  // Switched off first, to show that the action makes the object available and leaves it so.
  pot.model.availableForInteraction = false;
  Act("use");
  Wait();
  const NpcView& ada = *services->World->GetNpcByName("Ada");
  EXPECT_FALSE(Node("use").IsProcessing());
  EXPECT_TRUE(ada.IsMoving());
  EXPECT_TRUE(pot.model.availableForInteraction);
  // The side is put back as soon as the action ends, yet the person still walks to the cell chosen
  // at the start.
  EXPECT_EQ(pot.model.actionInteractionPoint, InteractionPointType::Default);
  Wait(8);
  EXPECT_EQ(ada.GetCurrentCellPosition(), (Vec3Int{5, 4}));
}

TEST_F(ObjectActions, ASpawnedThingStaysWhereItWasPutForItsTime) {
  AddPerson();
  const auto write = [&](const std::string& name, const std::string& entity) {
    Write(name, "SpawnObjectActionNode", R"("spawn_object_entity": {"template": "Dust", )" + entity + "}");
  };
  // Hand has no Glove, so the clone hangs from Hand, the deepest child found.
  write("hand", R"("npcName": "Ada", "hierarchyPath": "Body/Hand/Glove", "duration": 2)");
  write("nobody", R"("npcName": "Bo")");
  write("tile", R"("spawnDestination": "Tile", "tilePosition": [2.5, 0.5, 0])");
  Start();
  for (const char* name : {"hand", "nobody", "tile"}) EXPECT_FALSE(Act(name));
  const Ref<Object> held = game->world.Find("Ada/Body/Hand/Dust(Clone)"), lying = game->world.Find("/Dust(Clone)");
  // A reset does not remove what was spawned, and without a duration the dust on the tile stays.
  Node("tile").ResetNode();
  Wait(1.5);
  EXPECT_TRUE(held);
  Wait(0.5);
  EXPECT_FALSE(held);
  EXPECT_EQ(lying->Position(), Middle({2, 0}));
}

TEST(UpgradeMissions, AreToldOnceEach) {
  const auto mission = [](const std::string& id, const std::string& nodes) {
    return MissionFile(id, "", nodes, R"(["mission.Start", "done.In On Complete"])");
  };
  TestStory test(
      {mission("mend", R"({"id": "a", "class": "UpgradeMapObjectActionNode"},
                                     {"id": "b", "class": "UpgradeMapObjectActionNode"})"),
       mission("chat", ""),
       GraphFile("MainStory",
                 R"({"id": "start", "class": "EventStartNode"}, )" + MacroUse("chat") + ',' + MacroUse("mend"),
                 R"(["start.Start", "chat.In"], ["chat.Out", "mend.In"])")});
  test.Launch();
  std::string told;
  const Subscription listening =
      test.game->project.Get<SignalBus>()->On<OnMissionsWithUpgradeUpdatedSignal>([&](const auto& signal) {
        for (const MissionModel& model : signal.MissionModels) told += model->UID();
      });
  test.Wait();
  // The mission "mend" holds two upgrade actions but is told once, so the text is not "mendmend";
  // "chat" has none and is left out.
  EXPECT_EQ(told, "mend");
}

}  // namespace
}  // namespace lumora
