/*
 * Runs the editor's popups, resource lists and undo history against a small map; popups of plain
 * values and missions need none. What a test adds to its files or scene comes before Load, and
 * things are looked up by id afterwards. Several checks lean on the state left by the call before
 * them, such as a cache already filled or a position already moved off 0, so their order is part
 * of the test.
 */
#include <gmock/gmock.h>

#include "story/groundwork/path_helper.h"
#include "story/map/people/npc_view.h"
#include "story/missions/mission_models.h"
#include "story/shell/editor/editor_gui.h"
#include "story/shell/editor/story_resources.h"
#include "story/shell/editor/undo.h"
#include "story/test_map.h"
#include "story/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;

struct Editing : testing::Test, TestMapScene {};

TEST_F(Editing, APopupSelectsTheLastThatMatchesOrElseTheFirst) {
  Load();
  Room("hall").model.name = "Hall";
  EditorGUIMapGroupPopup rooms;
  EXPECT_EQ(rooms.GetSelectedItem(), nullptr);
  rooms.Initialize({Room("loft"), Room("hall"), Room("hall")}, "", "Room");
  EXPECT_EQ(rooms.itemsContent.at(1), "Room : Hall; hall");
  // Going back to "hall" between the two misses puts the position at 2 again, so that each miss
  // has to bring it back to 0 itself.
  for (const auto& [id, index] : {std::pair{"hall", 2}, {"", 0}, {"hall", 2}, {"cellar", 0}}) {
    rooms.SetSelectedIndex(id);
    EXPECT_EQ(rooms.GetSelectedIndex(), index) << id;
  }

  EditorGUIMapObjectPopup things;
  things.Initialize({Thing("rug"), Thing("chair")}, "", "");
  things.SetSelectedItem(Thing("chair"));
  EXPECT_EQ(things.GetSelectedItem()->Get(), &Thing("chair"));
  // Null becomes an empty reference with an empty id; coming after the chair at 1, it shows the
  // return to 0.
  things.SetSelectedItem(nullptr);
  EXPECT_EQ(things.GetSelectedIndex(), 0);

  EditorGUIObjectPopup<Object*> objects;
  objects.Initialize({&Thing("rug").Owner(), &Thing("chair").Owner()}, "", "");
  objects.SetSelectedItem(&Thing("chair").Owner());
  EXPECT_EQ(objects.GetSelectedIndex(), 1);
  EXPECT_THROW(objects.SetSelectedIndex("chair"), std::logic_error);
}

TEST(EditorPopups, OfValuesAndMissions) {
  EditorGUIValueTypePopup<int> numbers;
  numbers.Initialize({4, 7}, "", "n");
  EXPECT_THAT(numbers.itemsContent, ElementsAre("n : 4", "n : 7"));
  numbers.SetSelectedItem(7);
  EXPECT_EQ(numbers.GetSelectedIndex(), 1);
  numbers.SetSelectedIndex("7");
  EXPECT_EQ(numbers.GetSelectedIndex(), 0);

  EditorGUIMissionDataPopup<> missions;
  missions.Initialize({{"m1", "Knock"}, {"m2", "Wave"}}, "", "");
  missions.SetSelectedIndex("m2");
  EXPECT_EQ(missions.GetSelectedItem()->MissionName, "Wave");
}

TEST_F(Editing, ResourcesAreListedOnceUnlessForced) {
  const std::string people(PathHelper::NPC_FOLDER_PATH);
  files.push_back({people + "/Ada.json", R"({"name": "Ada", "components": [{"class": "NpcView"}]})"});
  files.push_back({people + "/Hat.json", R"({"name": "Hat"})"});
  files.push_back(GraphFile("stories/Short", "", ""));
  Add(R"({"name": "bar", "components": [{"class": "WallBlockerObject", "upgradeData": [{"id": "plain"}],
          "localModel": {"id": "bar", "floorLevel": "Main", "cellPosition": [0, 0]}}]})");
  Load();
  auto& service = game->world.Use<EditorResourceService>();
  // Hat has a file but no NpcView, and Bob has no file; both give null.
  EXPECT_TRUE(service.LoadNpc("Ada") && !service.LoadNpc("Hat") && !service.LoadNpc("Bob"));
  EXPECT_TRUE(service.LoadAllFlowScripts(false).contains("Short"));

  auto& resources = game->world.Use<StoryResources>();
  // The service has Ada in its cache by now, but StoryResources keeps a list of its own, which
  // stays empty until a forced load.
  EXPECT_EQ(resources.Npcs(false).size(), 0u);
  EXPECT_THAT(resources.Npcs(true), ElementsAre(service.LoadNpc("Ada")));
  EXPECT_EQ(resources.GetMapObjectsByGroup(Room("loft")).size(), 1u);
  Thing("rug").Owner().SetParent(&Room("loft").Owner());
  // The list was stored by the call above, so the rug moved into the loft since then shows just in
  // GetPossibleObjects, which looks anew: 1 against 2.
  EXPECT_EQ(resources.GetMapObjectsByGroup(Room("loft")).size(), 1u);
  EXPECT_EQ(StoryResources::GetPossibleObjects(Room("loft")).size(), 2u);
  resources.UpgradableMapObjects = {Thing("rug"), Thing("bar")};
  EXPECT_EQ(resources.GetBlockerMapObjects().at(0).Get(), &Thing("bar"));
  for (const char* action : {"ZoomCamera", "Wait"})
    EXPECT_EQ(std::ranges::count(StoryResources::GetAllActions(), action, &ActionInstanceData::Name), 1);
}

TEST_F(Editing, TheHistoryKeepsCopies) {
  Load();
  // The second round finds the watchers of the first and adds none: 2 in all, not 4.
  for (int i = 0; i < 2; ++i) UndoService::AddUndoBehaviourForBaseMapObjects(Room("loft").Owner());
  const auto watchers = game->world.All<BaseObjectUndoBehavior>();
  ASSERT_EQ(watchers.size(), 2u);
  EXPECT_EQ(watchers[1]->GetUndoTarget(), &Thing("chest"));

  auto& history = game->world.Use<UndoService>();
  for (const char* name : {"first", "second"}) {
    Room("loft").model.name = name;
    history.SaveModelForHistory(*watchers[0]->GetCurrentModel(), "loft");
  }
  // Changes the live record after the last save; the stored copy still has to say "second".
  Room("loft").model.name = "third";
  EXPECT_EQ(dynamic_cast<GroupModel&>(*history.GetHistoricalModel("loft")).name, "second");
  EXPECT_EQ(history.GetHistoricalModel("hall"), nullptr);
}

}  // namespace
}  // namespace lumora
