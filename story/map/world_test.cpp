#include <gmock/gmock.h>

#include "base/type_name.h"
#include "engine/draw/drawing.h"
#include "engine/navigation/navigation.h"
#include "engine/objects/scenes.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/map/layers/floor.h"
#include "story/map/people/npc_model.h"
#include "story/map/rooms/group_profile.h"
#include "story/map/rooms/placeholders.h"
#include "story/map/storage/gameplay_models.h"
#include "story/map/storage/storage_service.h"
#include "story/test_map.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct MapWorld : testing::Test, TestMapScene {
  void TearDown() override { EXPECT_THAT(game->errors, IsEmpty()); }
  bool IsActivated(const std::string& id) const { return services->World->GetUpgradableObjectById(id); }
  std::string LookOf(const std::string& id) const { return Thing(id).ProgressModel->upgradeId; }
  bool CanWalk(Vec3Int from, Vec3Int to) {
    const auto ground = [this](Vec3Int cell) {
      return Navigation().ConvertPositionFromGameToPhysicsLayer(Middle(cell), Navigation().GetHighestFloorLevel(cell));
    };
    const NavPath path = game->world.Use<lumora::Navigation>().Path(ground(from), ground(to));
    return !path.corners.empty() && (path.corners.back() - ground(to)).Length() < 0.05f;
  }
  std::vector<GroupEntity>& RoomEntries() {
    return services->PlayerProfile()->GetOrEmpty<GroupProgressPlayerProfile>()->groupEntities;
  }
};

TEST_F(MapWorld, AllIsActivatedBeforeAnybodyIsToldButForWhatStandsInALockedRoomOrInNone) {
  AddThing("stray", R"("cellPosition": [30, 30])");
  Load();
  EXPECT_TRUE(services->IsInitialized);
  EXPECT_EQ(services->World->WorldName, "Cottage");
  for (const char* id : {"door", "chair", "rug", "chest", "bed"}) EXPECT_TRUE(IsActivated(id)) << id;
  for (const char* id : {"barrel", "stray"}) EXPECT_FALSE(IsActivated(id)) << id;
  EXPECT_EQ(LookOf("chair"), "worn");
  EXPECT_EQ(Thing("chest").Owner().Parent(), &Room("loft").Owner());
  EXPECT_EQ(Thing("chest").Owner().Position(), Vec3(-7, 4, 0));
  EXPECT_EQ(saves, 0);
}

TEST_F(MapWorld, OneWalksThroughDoorsAndUpStairsButIntoARoomOnlyOnceItIsOpen) {
  Load();
  Wait(0.2);
  EXPECT_TRUE(CanWalk({0, 0}, {3, 7}));
  EXPECT_TRUE(CanWalk({0, 0}, {0, 16}));
  EXPECT_FALSE(CanWalk({0, 0}, {1, 8})) << "the chair";
  EXPECT_FALSE(CanWalk({0, 0}, {-2, 0})) << "no room";
  EXPECT_FALSE(CanWalk({0, 0}, {8, 7}));
  Room("pantry").FadeGroup(false);
  Wait(0.2);
  EXPECT_TRUE(CanWalk({0, 0}, {8, 7}));
}

TEST_F(MapWorld, AnOpenedRoomLosesItsPlaceholderGetsItsObjectsAndLightens) {
  for (const auto start : {&IsometricWorld::StartWorldWithProgress, &IsometricWorld::StartEditorPlayWorld}) {
    Load(start);
    MapGroup& pantry = Room("pantry");
    pantry.FadeGroup(true);
    Load(start);
    Wait(1);
    MapGroup& room = Room("pantry");
    const Ref<GroupPlaceholder> dust = room.Placeholder;
    EXPECT_EQ(static_cast<bool>(dust), start == &IsometricWorld::StartWorldWithProgress);
    EXPECT_EQ(room.State(), GroupState::Fade);
    EXPECT_EQ(room.model.currentColor.a, 1);
    EXPECT_FALSE(room.ProgressModel->ObjectsLoaded || IsActivated("barrel"));

    std::vector<GroupState> heard;
    const Subscription listening = room.OnStateChangedAction.On([&](auto old, auto now) { heard = {old, now}; });
    room.FadeGroup(false);
    EXPECT_FALSE(IsActivated("barrel"));
    while (!IsActivated("barrel")) Wait();
    EXPECT_EQ(static_cast<bool>(dust), start == &IsometricWorld::StartWorldWithProgress) << "the bare ground shows";
    Wait(1.5);
    EXPECT_FALSE(dust);
    EXPECT_TRUE(room.ProgressModel->ObjectsLoaded && IsActivated("barrel"));
    EXPECT_FALSE(Thing("barrel").ProgressModel->IsHidden(false));
    EXPECT_NEAR(room.model.currentColor.a, 0.5, 0.03);
    EXPECT_THAT(heard, IsEmpty());
    Wait(1.6);
    EXPECT_THAT(heard, ElementsAre(GroupState::Fade, GroupState::Idle));
  }
}

TEST_F(MapWorld, ARoomThatIsOpenedAsItBeginsToDarkenStillLightens) {
  Load();
  Room("hall").FadeGroup(true);
  Wait();
  ASSERT_EQ(Room("hall").State(), GroupState::Fade);
  Room("hall").FadeGroup(false);
  Wait(3.2);
  EXPECT_EQ(Room("hall").State(), GroupState::Idle);
}

TEST_F(MapWorld, OpenRoomsAndLooksComeBackAlsoThoseChosenInARoomJustOpened) {
  Load();
  Room("pantry").FadeGroup(false);
  Wait(0.1);
  Thing("barrel").ProgressModel->Upgrade("green", 1);
  Load();
  EXPECT_FALSE(Room("pantry").IsFaded());
  EXPECT_EQ(LookOf("barrel"), "green");

  // Locked again, it keeps its look while others are saved.
  Room("pantry").FadeGroup(true);
  Load();
  Thing("chair").ProgressModel->Upgrade("brown", 1);
  Load();
  Room("pantry").FadeGroup(false);
  Wait(0.1);
  EXPECT_EQ(LookOf("barrel"), "green");
}

TEST_F(MapWorld, SavingItsRoomsLeavesThoseOfOtherMapsAlone) {
  Load();
  RoomEntries().push_back({"lighthouse", true});
  Room("pantry").FadeGroup(false);
  Load();
  const GroupProgressMap saved = services->Storage->LoadProgressGroupData();
  ASSERT_TRUE(saved.contains("lighthouse"));
  EXPECT_TRUE(saved.at("lighthouse")->IsFaded());
  EXPECT_EQ(RoomEntries().size(), 5u);
}

TEST_F(MapWorld, WhileItIsLockedSavesWaitAndMayBeDropped) {
  Load();
  map->SetSaveLocked(true);
  for (const char* id : {"hall", "loft"}) Room(id).FadeGroup(true);
  for (const char* id : {"chair", "rug"}) Thing(id).ProgressModel->Upgrade("green", 1);
  EXPECT_EQ(saves, 0);
  map->SetSaveLocked(false);
  EXPECT_EQ(saves, 2);

  map->SetSaveLocked(true);
  Thing("chair").ProgressModel->Upgrade("brown", 2);
  Room("hall").FadeGroup(false);
  map->ClearRequestedSaves();
  map->SetSaveLocked(false);
  Load();
  EXPECT_EQ(LookOf("chair"), "green");
  EXPECT_TRUE(Room("hall").IsFaded());
  EXPECT_TRUE(IsActivated("chair")) << "its room has no placeholder";
}

TEST_F(MapWorld, RoomsFollowTheMainCharacter) {
  Load();
  int updates = 0;
  const Subscription listening = Room("hall").OnUpdate.On([&] { ++updates; });
  for (int i = 0; i < 2; ++i)
    services->Dispatcher->DispatchEvent(GameEventType::PlayerChangeGroup, OutsideStatus::Outside);
  EXPECT_TRUE(Room("hall").WasShownFromOutside());
  EXPECT_EQ(updates, 1);

  const auto seenFrom = [this](FloorLevel floor) {
    EXPECT_TRUE(Navigation().SetMainCharacterFloorLevel(floor));
    EXPECT_FALSE(Navigation().SetMainCharacterFloorLevel(floor));
    services->Dispatcher->DispatchEvent(GameEventType::PlayerChangeFloor, floor);
    return NameOfKind(Room("hall").GetFloorLevelVisibility()) + NameOfKind(Room("loft").GetFloorLevelVisibility());
  };
  EXPECT_EQ(seenFrom(FloorLevel::Main), "NormalHide");
  EXPECT_EQ(seenFrom(FloorLevel::SecondFloor), "FadeNormal");
  EXPECT_EQ(seenFrom(FloorLevel::ThirdFloor), "NormalNormal");
}

TEST_F(MapWorld, ItMayGoAtAnyMomentAndGivesTheSortingBack) {
  files.push_back({"scenes/Board.json", R"({"children": []})"});
  Load();
  EXPECT_EQ(game->world.Use<Drawing>().sortAxis, Vec3(0, 1, 1));
  Room("pantry").FadeGroup(false);
  game->world.Use<Scenes>().Load("Board");
  Wait(0.2);
  EXPECT_EQ(game->world.Use<Drawing>().sortAxis, Vec3(0, 0, 1));
  EXPECT_TRUE(services->World->groups.Empty());
  EXPECT_THAT(Navigation().FindAvailableFloors(), IsEmpty());
}

TEST_F(MapWorld, RecordsAreStoredWithNumbersAndNamedCoordinates) {
  Load();
  const auto stored = []<class Model>(const Model& model) {
    const auto write = [](const Model& written) {
      std::string text;
      JsonWriter out(text);
      FieldTraits<Model>::Write(written, out);
      return text;
    };
    Model read;
    FieldReader reader;
    FieldTraits<Model>::Read(read, Json::Parse(write(model)), reader);
    return write(read);
  };
  EXPECT_THAT(stored(Room("loft").model),
              HasSubstr(R"("a":1.0},"floorLevel":3,"floorLevelVisibility":0,"groupParts":[{"size":{"x":6,"y":4}}])"));
  EXPECT_THAT(stored(Thing<MapModifier>("bed").model),
              HasSubstr(R"("cellPosition":{"x":9,"y":0,"z":0},"complexSize":[{"x":3,"y":1},{"x":1,"y":3}])"));

  UserProgressModel all{
      .groupsProgress = {std::make_shared<MapGroupProgressModel>("hall", true), Room("hall").ProgressModel}};
  all.PrepareProgress();
  EXPECT_TRUE(all.groupsProgressMap.at("hall")->IsEqual(MapGroupProgressModel("hall", false)));
}

TEST(MapRecords, HaveTheHashOfTheirCopyUntilOneOfTheTwoChanges) {
  const auto check = []<class Model>(const Model& model, void (*change)(Model&)) {
    SCOPED_TRACE(TypeName(typeid(Model)));
    const auto copy = std::dynamic_pointer_cast<Model>(model.GetClone());
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetGUID(), model.GetGUID());
    EXPECT_EQ(copy->GetHashString(), model.GetHashString());
    change(*copy);
    EXPECT_NE(copy->GetHashString(), model.GetHashString());
  };
  check(
      FloorModel(), +[](FloorModel& floor) { floor.floorLevel = FloorLevel::SecondFloor; });
  check(
      GroupModel(), +[](GroupModel& room) { room.positionX = 1; });
  check(
      MapGroupProgressModel("hall", false), +[](MapGroupProgressModel& progress) { progress.Fade(); });
  check(
      MapObjectProgressModel("rug", "old"), +[](MapObjectProgressModel& progress) { progress.Upgrade("new", 1); });

  NpcModel ada;
  EXPECT_THROW(ada.GetClone(), std::logic_error);
  EXPECT_THROW(FloorModel().IsEqual(FloorModel()), std::logic_error);
  const int before = ada.GetHashString();
  ada.npcName = "Ada";
  EXPECT_NE(ada.GetHashString(), before);
}

TEST_F(MapWorld, TheContentCheckRefusesAMapThatCannotWork) {
  EXPECT_EQ(Mistakes(), "");
  AddThing("stray", R"("cellPosition": [1, 15])");
  AddThing("chair", R"("cellPosition": [3, 7])");
  Add(R"({"name": "a", "components": [{"class": "MapGroup", "localModel": {"id": "hall", "floorLevel": "ThirdFloor"}}]})");
  Add(R"({"name": "b", "components": [{"class": "LockedRooms", "rooms": ["cellar"]}]})");
  scene["children"].Items()[0]["components"].Items()[2]["maxZoomValue"] = 18;
  const std::string told = Mistakes();
  for (const char* mistake :
       {"\"stray\" stands outside every room", "two objects have the id \"chair\"", "two rooms have the id \"hall\"",
        "a floor that the map lacks", "no room \"cellar\"", "more than the soft bounds"})
    EXPECT_THAT(told, HasSubstr(mistake));
}

}  // namespace
}  // namespace lumora
