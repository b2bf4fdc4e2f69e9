/*
 * Plays the story from its first mission to its last in several ways and checks what must hold on
 * the way: that restarts lose nothing, that stray taps choose nothing, that a mission's changes
 * are kept only with its end, and that testers who jump to a mission find the right map. Restart
 * gives each test a running game and notes the completed missions, Jump moves to a mission, and
 * most tests then loop until no mission is offered any more. Signals of the game tell the tests
 * when missions start and end. The last test plays nothing, but searches files for the kinds of
 * graph nodes.
 */
#include <filesystem>

#include "base/files.h"
#include "engine/assets/assets.h"
#include "engine/draw/drawing.h"
#include "engine/graphs/graph.h"
#include "engine/objects/scenes.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/story.h"
#include "framework/loading/loading_popup.h"
#include "framework/utilities/variables.h"
#include "game/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/profile/player_profile_serializer.h"
#include "story/map/objects/map_object.h"
#include "story/map/objects/object_profile.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/group_profile.h"
#include "story/map/rooms/map_group.h"
#include "story/missions/graph_queries.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/missions/progress/story_profile.h"
#include "story/missions/script_controller.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

class WholeStory : public GameTest {
 protected:
  // Game and players are made anew, while completed belongs to the test and goes on growing over
  // restarts. The subscription hangs on the bus of the new game, so it has to be made each time,
  // and before the tap that sets the story going.
  void Restart() {
    Kill();
    Launch();
    player = std::make_unique<Player>(*game);
    onMap = std::make_unique<StoryPlayer>(*player, game->world);
    Get<SignalBus>()
        ->On<OnMissionCompletedSignal>([this](const auto& signal) { completed.push_back(signal.CommonModel->UID()); })
        .Forever();
    player->Tap("Let's go!");
  }

  // All that should outlast a restart.
  std::set<std::string> Map() {
    // Looks without a parent state are left out, so an object shows up here only once it has got a
    // further look.
    std::set<std::string> facts{game->world.Use<Scenes>().ActiveName(), std::to_string(Stars())};
    for (const UpgradableMapObject* object : game->world.All<UpgradableMapObject>())
      if (!object->CurrentLook().parentStateId.empty())
        facts.insert(object->model.id + " looks " + object->CurrentLook().id);
    for (const NpcView* person : game->world.All<NpcView>()) facts.insert(person->model.npcName);
    return facts;
  }
  void Jump(const std::string& id) {  // to a mission, as testers do
    auto& story = *game->world.First<VarovUvazedeScriptController>();
    const auto missions = CanvasUtils::GetAllNodesOfType<MissionBaseNode>(&story.GetGraph());
    // The id has to exist in the graph, since the result of the search is used as it is.
    story.ReloadProgressForMission(**std::ranges::find(missions, id, &MissionBaseNode::UniqueId));
    // An empty text ends the waiting; the other one is the complaint if the loading popup stays.
    player->Until([&] { return game->world.First<LoadingPopup>() ? "the map is loaded for ever" : ""; });
  }
  int Stars() { return Get<IInventoryManager>()->AmountOf(QVInventoryItemsGenerated::Star_Id); }

  std::unique_ptr<Player> player;
  std::unique_ptr<StoryPlayer> onMap;
  std::vector<std::string> completed;
};

TEST_F(WholeStory, ItIsPlayedToItsEndWithARestartAfterEveryMission) {
  Restart();
  // Enough for the whole story; the last check reads from the rest what the missions have cost.
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Star_Id, 60}, "");
  for (std::string mission; !(mission = onMap->OfferedMission()).empty();) {
    SCOPED_TRACE(mission);
    // A completed mission that is offered again would keep this loop going for ever.
    ASSERT_THAT(completed, testing::Not(testing::Contains(mission)));
    onMap->PlayMission(mission);
    const std::set<std::string> before = Map();
    Restart();
    // Talks that begin after the start have to be over before the map is compared.
    onMap->Listen();
    ASSERT_EQ(Map(), before);
  }
  Restart();
  player->Wait(3);
  player->SeeNoPopup();  // the end was told when it came
  for (const auto& file : fs::recursive_directory_iterator("content/story")) {
    const std::string id = file.path().stem();
    // Mission files have _m in their names; those that repeat may end more than once and are not
    // counted.
    if (id.find("_m") == id.npos || ReadFile(file)->find("\"repeats\"") != id.npos) continue;
    EXPECT_EQ(std::ranges::count(completed, id), 1) << id;
  }
  EXPECT_THAT(60 - Stars(), testing::AllOf(testing::Ge(55), testing::Le(60)));
}

// Who taps a talk away has not seen the choice yet that comes behind it.
TEST_F(WholeStory, AFingerThatTapsOnePlaceAtAnyPaceChoosesNothing) {
  Restart();
  int answers = 0;
  // Counts answers to questions. Picking a look does not add to it, which is why the Pick further
  // down leaves it at 0.
  const Subscription watching = Get<SignalBus>()->On<StartChoiceSignal>([&](const auto&) { ++answers; });
  // Taps until the choice has been open after five taps, a hundred at most. The choice must still
  // be there then, or one of the taps has taken it.
  const auto tapOn = [&](Vec2 place, double pace) {
    int tapsAtChoice = 0;
    for (int taps = 0; taps < 100 && tapsAtChoice < 5; ++taps) {
      player->Touch(place);
      // The touch itself takes 0.1 of the pace: at 0.3 the wait is 0.2.
      player->Wait(pace - 0.1);
      tapsAtChoice += player->CanTap("Look2");
    }
    EXPECT_TRUE(player->CanTap("Look2"));
  };

  // Upright and across, because the widgets lie elsewhere on each screen and a talk may be tapped
  // right where a button will be.
  for (const Vec2 screen : {Vec2{540, 960}, Vec2{1400, 800}}) {
    game->world.Use<Drawing>().SetScreenSize(screen);
    Jump("r01_m03");
    ASSERT_TRUE(onMap->Listen());
    player->Wait(1);
    // Measured once per screen while the choice is open. The tapping later starts during the talk,
    // when these widgets are not there yet.
    std::map<std::string, Vec2> places{{"the talk", screen / 2}};
    for (const char* widget : {"Look1", "Look2", "Look3", "Confirm"}) places[widget] = player->PlaceToTap(widget);
    for (const auto& [name, place] : places)
      for (const double pace : {0.3, 0.5, 0.9, 1.6, 2.0}) {
        SCOPED_TRACE(name + " every " + std::to_string(pace) + " seconds");
        Jump("r01_m03");
        tapOn(place, pace);
        // The first choice is made on purpose here, so that the tapping meets the talk and the
        // question behind it.
        Jump("r01_m08");
        ASSERT_TRUE(onMap->Listen());
        onMap->Pick(1);
        tapOn(place, pace);
      }
  }
  EXPECT_EQ(answers, 0);
}

TEST_F(WholeStory, AWrongAnswerDoesNotEndTheMissionThatAsks) {
  // Takes the place of the game's rewards modifier, to catch the cost that a mission reports with
  // its rewards.
  struct CostOfMission : IRewardsModifier {
    void SetCustomParameters(const std::string&,
                             const OrderedMap<std::string, std::shared_ptr<BaseVariable>>& told) override {
      // A reference cast throws if the cost comes as another type, so a change of type cannot pass
      // as 0.
      cost = dynamic_cast<FlowValues::LongVariable&>(**told.Find("mission_cost")).Value;
    }
    int64_t cost = 0;
  };
  Restart();
  const auto modifier = std::make_shared<CostOfMission>();
  // After Restart, because each game has its own container and a binding made earlier would be
  // lost.
  game->world.PersistentScene().container->Rebind<IRewardsModifier>().Instance(modifier);
  // A copy, since the signal is gone once its handlers have run.
  OnMissionCompletedSignal end;
  const Subscription ending = Get<SignalBus>()->On<OnMissionCompletedSignal>([&](const auto& signal) { end = signal; });
  const auto people = [&] {
    std::map<std::string, Vec2> places;
    for (const NpcView* person : game->world.All<NpcView>())
      places[person->model.npcName] = person->Owner().Position().XY();
    return places;
  };

  Jump("r01_m08");
  for (int choice = 0; choice < 2; ++choice) {  // of a look, and then a wrong answer
    ASSERT_TRUE(onMap->Listen());
    onMap->Pick(1);
  }
  ASSERT_TRUE(onMap->Listen());
  const auto before = people();
  // A long press on an object asks for a change of its look, which must not open while the mission
  // is waiting for an answer.
  onMap->PressObject("lantern_stand", 3);
  // Had the wrong answer ended the mission, people would have moved within this time.
  player->Wait(30);
  EXPECT_EQ(people(), before);
  // An object without a state machine cannot be changing its look, so it passes.
  for (const UpgradableMapObject* object : game->world.All<UpgradableMapObject>())
    EXPECT_FALSE(object->StateMachine() && object->StateMachine()->CurrentState() == ObjectState::ChangeSkin)
        << object->model.id;
  // The right answer this time; only with it may the mission end.
  onMap->Pick(2);
  onMap->Listen();
  EXPECT_EQ(end.CommonModel->UID(), "r01_m08");
  EXPECT_GT(end.AvgFPS, 0);
  EXPECT_GT(end.MinFPS, 0);
  EXPECT_EQ(modifier->cost, 1);
}

// A level that began now would take the map away under the mission.
TEST_F(WholeStory, PlayCannotBeTappedBeforeAMissionThatStartsByItself) {
  Restart();
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Star_Id, 60}, "");
  bool wasTappable = false;  // since the last mission's end
  int frames = 0;            // for which it can be tapped: a finger that comes in one leaves in another
  std::vector<std::string> safe;
  const auto bus = Get<SignalBus>();
  const auto watch = [&] {
    // Counts frames in a row in which Play can be tapped, and falls back to 0 as soon as it
    // cannot. A single frame gives 1 and is let pass; the second gives 2 and sets wasTappable,
    // which then stays until a mission ends.
    frames = !wasTappable && player->CanTap("Play") ? frames + 1 : 0;
    wasTappable = wasTappable || frames > 1;
  };
  const Subscription watching[] = {game->world.On(Phase::Input, watch),
                                   bus->On<OnMissionCompletedSignal>([&](const auto&) { wasTappable = false; }),
                                   bus->On<OnMissionStartedSignal>([&](const auto& signal) {
                                     const std::string id = signal.CommonModel->UID();
                                     // Missions with these endings start by themselves. One is
                                     // noted only if Play was out of reach all the time since the
                                     // mission before, so one that is missing from the list below
                                     // had a gap.
                                     if ((id.ends_with("_m01") || id.ends_with("_m99")) && !wasTappable)
                                       safe.push_back(id);
                                   })};
  for (std::string mission; !(mission = onMap->OfferedMission()).empty();) onMap->PlayMission(mission);
  EXPECT_THAT(safe, testing::ElementsAre("r01_m01", "r02_m01", "r03_m01", "r03_m99"));
}

// Whoever saves in between, and whenever the player leaves: the next start finds what was before the mission.
TEST_F(WholeStory, WhatAMissionChangesBelongsToTheProfileOnlyWithItsEnd) {
  const std::set<std::string> countAtOnce{
      "CompletedChoices",                         // a wrong answer stays known
      "ChestsInSlot",       "ChestsOutsideSlot",  // chests are the player's as they are shown
      "AppliedItems",       "CustomizationCounter", "Name",        "UserName",  // as is the own figure
      "PickedRewards",      "ProcessedRewards",     "PickedItems",              // so that the next try gives the same
      "ReceivedRegionItems"};
  Restart();
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Star_Id, 60}, "");
  // Flattens the profile into texts under keys such as "Part Name", so that two states can be
  // compared field by field. Parts that are not objects are left out.
  const auto fields = [profile = Get<IPlayerProfileManager>()->GetInstance()] {
    std::map<std::string, std::string> found;
    const Json parts = AdvancedPlayerProfileSerializer().GetJson(*profile).stored;
    for (const auto& [part, content] : parts.Members())
      if (content.IsObject())
        for (const auto& [name, value] : content.Members()) found[part + ' ' + name] = value.Write();
    return found;
  };
  std::map<std::string, std::string> before;  // empty while no mission runs
  std::set<std::string> changed;
  const auto bus = Get<SignalBus>();
  const Subscription watching[] = {
      bus->On<OnMissionStartedSignal>([&](const auto&) { before = before.empty() ? fields() : before; }),
      bus->On<OnMissionNodeCompletedSignal>([&](const auto&) {
        // The end of an inner mission is not enough: the watch goes on until no mission is
        // running.
        if (!Get<IMissions>()->Running()) before.clear();
      }),
      game->world.On(Phase::Input, [&, frame = 0]() mutable {
        // The counter moves only while a mission runs, and one frame in ten gets through.
        if (before.empty() || ++frame % 10) return;
        // The name behind the last blank decides about exceptions. A field that was not there
        // before compares with an empty text and so counts as changed.
        for (const auto& [field, value] : fields())
          if (before[field] != value && !countAtOnce.contains(field.substr(field.rfind(' ') + 1)))
            changed.insert(field);
      })};
  for (std::string mission; !(mission = onMap->OfferedMission()).empty();) onMap->PlayMission(mission);
  EXPECT_THAT(changed, testing::IsEmpty());
  // Guards against a loop that ended early and so found no changes.
  EXPECT_GT(completed.size(), 30u);
}

// From a fresh game: whatever they skip, the rooms are open, and the objects there, with the looks that come first.
TEST_F(WholeStory, TestersStartEachMissionOnTheMapThatPlayersBringToIt) {
  using Facts = std::map<std::string, std::string>;
  // One word for each room and each object, so that the map before and after a mission can be
  // compared.
  const auto facts = [this] {
    Facts found;
    for (const MapGroup* room : game->world.All<MapGroup>())
      found[room->model.id] = room->IsFaded() ? "locked" : "open";
    for (const UpgradableMapObject* object : game->world.All<UpgradableMapObject>())
      found[object->model.id] = !object->AppServices() ? "missing"
                                : object->IsHidden()   ? "hidden"
                                                       : object->CurrentLook().id;
    return found;
  };
  Restart();
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Star_Id, 60}, "");
  std::string running;
  Facts before;                          // that one
  std::map<std::string, Facts> changes;  // by mission
  const auto bus = Get<SignalBus>();
  const Subscription watching[] = {bus->On<OnMissionStartedSignal>([&](const auto& signal) {
                                     if (!running.empty()) return;  // it is an answer
                                     running = signal.CommonModel->UID();
                                     before = facts();
                                   }),
                                   bus->On<OnMissionNodeCompletedSignal>([&](const auto& signal) {
                                     if (signal.CommonModel->UID() != running) return;
                                     // Only what differs from the start is kept, as the mission's
                                     // own share in the map.
                                     for (const auto& [thing, state] : facts())
                                       if (before[thing] != state) changes[running][thing] = state;
                                     running.clear();
                                   })};
  for (std::string mission; !(mission = onMap->OfferedMission()).empty();) {
    onMap->TapBubble(mission);
    // The first option in each choice, so that the looks are those a tester's jump should bring.
    onMap->SeeMissionThrough(1);
  }

  auto& story = *game->world.First<VarovUvazedeScriptController>();
  // The order of playing is kept for later, when the changes are laid over one another.
  const std::vector<std::string> played = std::exchange(completed, {});
  std::string wrong;
  int started = 0;
  for (const ChapterNode* chapter : CanvasUtils::GetAllNodesOfType<ChapterNode>(&story.GetGraph())) {
    for (MissionBaseNode* mission : VarovUvazedeNavigationUtil::GetChapterMissions(*chapter)) {
      const auto profile = Get<IPlayerProfileManager>();
      const auto progress = profile->GetOrEmpty<StoryProgressPlayerProfile>();
      *progress = {};
      *profile->GetOrEmpty<GroupProgressPlayerProfile>() = {};
      *profile->GetOrEmpty<MapObjectProgressPlayerProfile>() = {};
      // The jump before may still be loading the map.
      player->Until([&] { return game->world.First<LoadingPopup>() ? "the map is loaded for ever" : ""; });
      // The handler ignores a start while running is set, so without this it would keep the map of
      // the mission before.
      running.clear();
      story.ReloadProgressForMission(*mission);
      // By now the handler has also put the map at this start into before.
      player->Until([&] { return running == mission->UniqueId() ? "" : "the mission does not start"; });

      // From r01_m08 this leaves r01.
      const std::string chapterId = running.substr(0, running.find('_'));
      // The changes of those missions of this chapter that the jump has marked completed, laid
      // over one another in the order of playing, so the latest state of a thing wins. Things that
      // no such mission touched are not compared.
      Facts expected;
      for (const std::string& id : played)
        if (id.starts_with(chapterId) && std::ranges::count(progress->CompletedMissions, id))
          for (const auto& [thing, state] : changes[id]) expected[thing] = state;
      // Deviations are gathered rather than reported one by one, so a single run shows them for
      // all missions.
      for (const auto& [thing, state] : expected)
        if (before[thing] != state) wrong += running + ": " + thing + " is " + before[thing] + ", not " + state + '\n';
      ++started;
    }
  }
  EXPECT_EQ(wrong, "");
  // Makes sure that the loops reached the missions at all, as an empty list of deviations would
  // also come from none.
  EXPECT_EQ(started, 37);
}

// Though the map still has what they gave it the first time, and also after a restart.
TEST_F(WholeStory, MissionsThatTestersPlayAgainAskTheSameAgain) {
  Restart();
  // Outside the lambda, because the handler books each request under the mission being played.
  std::string mission;
  std::map<std::string, int> asked;
  const auto playToTheEnd = [&] {
    const auto watching = Get<SignalBus>()->On<OnExecutorExecuteSignal>([&](const auto&) { ++asked[mission]; });
    Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Star_Id, 60}, "");
    while (!(mission = onMap->OfferedMission()).empty()) {
      onMap->TapBubble(mission);
      onMap->SeeMissionThrough(1);
    }
    // Hands the counts over and leaves none behind for the second run.
    return std::exchange(asked, {});
  };
  const auto before = playToTheEnd();
  EXPECT_GT(before.size(), 25u);
  // The map is sorted by id, so this is the first mission that asked for something.
  Jump(before.begin()->first);
  player->Wait(1);
  // The second run starts from what the jump has saved, not from what is in memory.
  Restart();
  EXPECT_EQ(playToTheEnd(), before);
}

TEST_F(WholeStory, EveryKindOfNodeIsInAGraphOfTheStoryOrOfATest) {
  Launch();
  // All texts go into one string, since it matters only that a kind is used, not where.
  std::string graphs;
  for (const fs::path& folder :
       {Device::Current().shippedFiles / "../made/story", fs::path("content/bundles"), fs::path("content/resources"),
        fs::path("story"), fs::path("engine/graphs"), fs::path("tests")})
    for (const auto& file : fs::recursive_directory_iterator(folder))
      if (file.path().extension() == ".json" || file.path().filename().string().find("test") != graphs.npos)
        graphs += file.is_regular_file() ? *ReadFile(file) : "";
  const auto kinds = game->world.Use<Assets>().classes.DerivedFrom<GraphNode>();
  // If the classes were not found, the loop below would pass without checking anything.
  ASSERT_GT(kinds.size(), 40u);
  for (const ClassInfo* kind : kinds) {
    // Searched for within quotes, as graphs in JSON have it, or within the call by which tests add
    // a node. The bare name would also match inside longer names.
    const std::string name(kind->shortName);
    EXPECT_TRUE(graphs.find('"' + name + '"') != graphs.npos || graphs.find("Graph().Add<" + name + '>') != graphs.npos)
        << name;
  }
}

}  // namespace
}  // namespace lumora
