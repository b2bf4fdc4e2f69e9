#include "base/guid.h"
#include "engine/draw/particles.h"
#include "engine/geometry/collider.h"
#include "engine/navigation/navigation.h"
#include "story/map/objects/object_profile.h"
#include "story/map/objects/test_objects.h"
#include "story/map/walking/physics_object.h"

namespace lumora {
namespace {

using testing::HasSubstr;

TEST(ObjectModel, AFlipMirrorsSizesAndItsSideButNotTheSideOfAnAction) {
  MapObjectModel model;
  model.size = {3, 1};
  model.complexSize = {{2, 5}};
  model.interactionPoint = InteractionPointType::DownRight;
  model.flip = true;
  EXPECT_EQ(model.GetFlippedSize(), (Vec3Int{1, 3}));
  EXPECT_EQ(model.GetFlippedComplexSize().at(0), (Vec3Int{5, 2}));
  EXPECT_EQ(model.GetInteractionPoint(), InteractionPointType::DownLeft);
  model.actionInteractionPoint = InteractionPointType::UpRight;
  EXPECT_EQ(model.GetInteractionPoint(), InteractionPointType::UpRight);
}

TEST(ObjectModel, ACloneStillBlocksTheWayAndHasNoListeners) {
  MapObjectModel model;
  model.shouldGenerateObstacle = true;
  const Subscription listening = model.OnModelUpdated.On([] { ADD_FAILURE(); });
  const auto clone = std::dynamic_pointer_cast<MapObjectModel>(model.GetClone());
  clone->SetBorderValue(true);
  EXPECT_TRUE(clone->shouldGenerateObstacle);
  EXPECT_EQ(clone->GetHashString(), model.GetHashString());
  clone->flip = true;
  EXPECT_NE(clone->GetHashString(), model.GetHashString());
}

TEST(ObjectModel, ItsTypeSaysWhetherItSortsByDepthAndCanBeUsed) {
  using enum ObjectType;
  const struct {
    ObjectType type;
    int width;
    bool sorts, isUsed;
  } cases[] = {{Chair, 1, false, true}, {Chair, 2, true, true}, {Wall, 2, true, false}, {Carpet, 2, false, true}};
  for (const auto& [type, width, sorts, isUsed] : cases) {
    MapObjectModel model;
    model.type = type;
    model.size.x = width;
    EXPECT_FALSE(model.IsInteractableObject());
    model.availableForInteraction = true;
    EXPECT_EQ(model.IsSortableByDepth(), sorts) << NameOfKind(type);
    EXPECT_EQ(model.IsInteractableObject(), isUsed) << NameOfKind(type);
  }
}

struct MapObjects : ObjectsTest {
  static std::string Ids(const UpgradableMapObject::States& states) {
    std::string ids;
    for (const auto* state : states) ids += state->id + ' ';
    return ids;
  }
  Object& Obstacle(const std::string& id) const { return Thing(id).PhysicsObstacle()->Owner(); }
  Vec3 Ground(float x, float y, FloorLevel floor = FloorLevel::Main) const {
    return {x / 2, -100 * (static_cast<float>(floor) + 1), y / 2};
  }
  bool IsFree(float x, float y) const {
    const auto nearest = game->world.Use<lumora::Navigation>().Nearest(Ground(x, y), 1);
    return nearest && (*nearest - Ground(x, y)).Length() < 0.02f;
  }
  MapObjectProgressPlayerProfile& Profile() const {
    return *services->PlayerProfile()->GetOrEmpty<MapObjectProgressPlayerProfile>();
  }
};

TEST_F(MapObjects, KnowTheTreeOfTheirLooks) {
  Put("MapObject", "vase", Looks);
  Start();
  UpgradableMapObject& vase = Any("vase");
  EXPECT_EQ(Ids(vase.GetCurrentStateChildsUpgradeModel()), "red blue ");
  EXPECT_EQ(Ids(vase.GetCurrentStateSiblingsUpgradeModel()), "old ");
  vase.ProgressModel->Upgrade("blue", -1);
  EXPECT_EQ(Saved("vase"), "blue 0");
  EXPECT_EQ(Ids(vase.GetCurrentStateChildsUpgradeModel()), "gold ");
  EXPECT_EQ(Ids(vase.GetCurrentStateSiblingsUpgradeModel()), "red blue ");
  EXPECT_EQ(vase.GetUpgradeLevelByUpgradeStateId("gold"), 2);
  EXPECT_EQ(vase.GetUpgradeLevelByUpgradeStateId("lost"), -1);

  std::set<std::string> spread;
  for (uint8_t i = 0; i < 30; ++i) {
    const Guid player{{i, uint8_t(i * 37)}};
    EXPECT_EQ(vase.GetClosestUpgradeToLevel(0, player)->id, "old");
    EXPECT_EQ(vase.GetClosestUpgradeToLevel(5, player)->id, "gold");
    EXPECT_EQ(vase.GetClosestUpgradeToLevel(1, player), vase.GetClosestUpgradeToLevel(1, player));
    spread.insert(vase.GetClosestUpgradeToLevel(1, player)->id);
  }
  EXPECT_THAT(spread, testing::ElementsAre("blue", "red"));
}

TEST_F(MapObjects, TheCheckRefusesABrokenTree) {
  EXPECT_EQ(Mistakes(), "");
  const Json sound = scene;
  const std::pair<const char*, const char*> cases[] = {
      {"", "have no root"},
      {R"({"id": "a", "parentStateId": "a"})", "have no root"},
      {R"({"id": "a"}, {"id": "a", "stateIndex": 1})", "ids of their own"},
      {R"({"id": "a"}, {"id": "b", "parentStateId": "z"})", "lack the parent of \"b\""},
      {R"({"id": "a"}, {"id": "b", "parentStateId": "c"}, {"id": "c", "parentStateId": "b"})", "cycle"},
      {R"({"id": "a"}, {"id": "b", "parentStateId": "a", "stateIndex": 1})", "gap"},
      {R"({"id": "a"}, {"id": "b", "parentStateId": "a"}, {"id": "c", "parentStateId": "a"})", "repeat"}};
  for (const auto& [looks, reason] : cases) {
    scene = sound;
    Put("MapObject", "vase", looks);
    EXPECT_THAT(Mistakes(), HasSubstr(reason)) << looks;
  }
  scene = sound;
  Put("StairsObject", "ladder", Looks);
  EXPECT_THAT(Mistakes(), HasSubstr("Spline"));
}

TEST_F(MapObjects, AreSavedMapByMap) {
  Start();
  auto& entities = Profile().mapObjectEntities;
  entities = {{{}, "swing", "a", 1, 0, 0, "Park"},
              {{}, "chair", "x", 1, 0, 0, ""},
              {{}, "", "b", 0, 0, 0, "Cottage"},
              {{}, "chair", "y", 2, 0, 0, "Cottage"}};
  const ObjectProgressMap read = Profile().GetProgressModels("Cottage");
  EXPECT_EQ(Errors(), "Trying to load object with missing id");
  ASSERT_EQ(read.size(), 1);
  EXPECT_EQ(read.at("chair")->upgradeId, "y");

  Thing("chair").SetHidden(HiddenState::HideObject);
  Profile().SetMapObjects("Cottage", {&Thing("chair"), &Thing("barrel")});
  std::string written;
  JsonWriter out(written);
  LayoutOf<MapObjectProgressPlayerProfile>().Write(static_cast<Described*>(&Profile()), out);
  EXPECT_EQ(Json::Parse(written), Json::Parse(R"({"mapObjectEntities": [
    {"hiddenState": 0, "ObjectId": "swing", "UpgradeId": "a", "UpgradeLevel": 1, "StateName": 0, "StateNormalizedTime": 0.0, "SceneName": "Park"},
    {"hiddenState": 2, "ObjectId": "chair", "UpgradeId": "worn", "UpgradeLevel": 0, "StateName": 0, "StateNormalizedTime": 0.0, "SceneName": "Cottage"},
    {"hiddenState": 0, "ObjectId": "barrel", "UpgradeId": "worn", "UpgradeLevel": 0, "StateName": 0, "StateNormalizedTime": 0.0, "SceneName": "Cottage"}]})"));
}

TEST_F(MapObjects, BlockExactlyTheirFootprintWhileTheyAreThere) {
  AddThing("bench", R"("cellPosition": [1, 1], "size": [3, 1], "flip": true)");
  Start();
  MapObject& bench = Thing("bench");
  bench.Owner().Get<PolygonCollider>()->paths = {{{}, {0.5f, 0.25f}, {-1, 1}, {-1.5f, 0.75f}}};
  bench.UpdateToModel();
  for (const Vec2 in : {Vec2{1.3f, 1.3f}, Vec2{1.7f, 3.7f}}) EXPECT_FALSE(IsFree(in.x, in.y));
  for (const Vec2 out : {Vec2{0.9f, 2}, Vec2{2.1f, 2}, Vec2{1.5f, 0.9f}, Vec2{1.5f, 4.1f}})
    EXPECT_TRUE(IsFree(out.x, out.y));

  bench.Activate(bench.model, bench.ProgressModel, *services);  // leaves no obstacle behind
  bench.SetHidden(HiddenState::HideObject);
  Wait(0.1);
  EXPECT_TRUE(IsFree(1.5f, 2));
  bench.SetHidden(HiddenState::ShowObject);
  bench.OnMouseUpInEditor({3, 1});
  Wait(0.1);
  EXPECT_TRUE(IsFree(1.5f, 2));
  EXPECT_FALSE(IsFree(3.5f, 2));
  bench.Destroy();
  Wait(0.1);
  EXPECT_TRUE(IsFree(3.5f, 2));
  EXPECT_FALSE(services->World->GetMapObjectById("bench"));
}

TEST_F(MapObjects, TheEndsOfLinksFindFreeGroundTogetherAndNotBeforeTheirRoomIsOpen) {
  const char* door = R"(, "shouldGenerateObstacle": true, "interactionPoint": "UpRight", "cellPosition": )";
  Put("DoorObject", "hatch", Looks, door + std::string("[5, 8]"));  // leads into the pantry
  Put("DoorObject", "gate", Looks, door + std::string("[0, 1]"));   // these two off the map
  Put("DoorObject", "stile", Looks, door + std::string("[0, 3]"));
  const auto end = [&](const std::string& id, const char* name) { return Obstacle(id).FindChild(name)->Position(); };
  Start();
  Wait(1);
  EXPECT_EQ(end("door", "StartWalkLinke"), Ground(2.5f, 4.5f));
  EXPECT_EQ(end("door", "EndWalkLink"), Ground(2.5f, 6.5f));
  EXPECT_EQ(end("stairs", "EndWalkLink"), Ground(4, 13, FloorLevel::SecondFloor));
  EXPECT_NEAR(end("gate", "EndWalkLink").x, 0, 0.02);
  EXPECT_EQ(game->world.Use<lumora::Navigation>().TimesMade(), 1);

  EXPECT_EQ(end("hatch", "StartWalkLinke"), Ground(6.5f, 8.5f));
  Room("pantry").FadeGroup(false);
  Wait(1);
  EXPECT_EQ(end("hatch", "StartWalkLinke"), Ground(6.5f, 8.5f));
}

TEST_F(MapObjects, TellWherePeopleGoToUseThem) {
  Start();
  EXPECT_EQ(Thing("chair").GetInteractionWorldPosition(FloorLevel::Main), Vec3(-3.25f, 2.3125f));
  const auto& stairs = Thing<StairsObject>("stairs");
  const Vec3 origin(stairs.Owner().Position().XY());
  EXPECT_EQ(stairs.GetInteractionWorldPosition(FloorLevel::Main), origin + Vec3(0.5f, 0));
  EXPECT_EQ(stairs.GetInteractionWorldPosition(FloorLevel::SecondFloor), origin + Vec3(-2, 1.25f));
  EXPECT_EQ(stairs.GetAvailableInteractionFloorLevel(FloorLevel::SecondFloor), FloorLevel::SecondFloor);
  EXPECT_EQ(stairs.GetAvailableInteractionFloorLevel(FloorLevel::ThirdFloor), FloorLevel::Main);
}

TEST_F(MapObjects, StairsToNowhereAreLogged) {
  Put("StairsObject", "ladder", Looks, R"(, "shouldGenerateObstacle": true, "teleportationLevel": "ThirdFloor")");
  Start();
  EXPECT_EQ(Errors(), "Can't find group for destination floor point. Object name [ladder]");
}

TEST_F(MapObjects, AWallBesideALockedRoomIsSeenFromOutsideUntilThatOpens) {
  AddThing("partition", R"("type": "Wall", "cellPosition": [5, 8])");
  Start();
  EXPECT_TRUE(Thing("partition").IsUpgradableObjectShownFromOutside());
  Room("pantry").FadeGroup(false);
  Wait(4);
  EXPECT_FALSE(Thing("partition").IsUpgradableObjectShownFromOutside());
}

TEST_F(MapObjects, AWallIsShownFromOutsideWhereOnlyItsPictureStandsForIt) {
  const char* looks = R"({"id": "plain", "insideSpriteSet": {"staticView": "grass"},
                          "outsideSpriteSet": {"staticView": "planks"}})";
  Put("MapObject", "bench", looks);
  Put("MapObject", "screen", looks, R"(, "cellPosition": [6, 1], "type": "Wall")");
  Start();
  const auto picture = [this](const char* name) { return game->world.Use<Assets>().Load<Sprite>(name); };
  EXPECT_EQ(Any("bench").GetPlaceholderSprite(), picture("grass"));
  EXPECT_EQ(Any("screen").GetPlaceholderSprite(), picture("planks"));
}

TEST_F(MapObjects, EachKindIsPreviewedByAPictureOfItsOwn) {
  const char* looks = R"({"id": "bare"}, {"id": "both", "parentStateId": "bare",
      "insideSpriteSet": {"staticView": "grass"}, "outsideSpriteSet": {"staticView": "planks"}})";
  Put("MapObject", "bench", looks);
  Put("DoorObject", "gate", looks);
  Put("MapObject3D", "mill", looks, R"(, "object3dPreviewSprite": "planks")");
  Put("WallBlockerObject", "bar", looks, "", R"(, "previewSprite": "planks")");
  Put("MapModifier", "path", looks, R"(, "complexSize": [[1, 1]])");
  Start();
  const std::pair<const char*, const char*> cases[] = {
      {"bench", "grass"}, {"gate", "planks"}, {"mill", "planks"}, {"bar", "planks"}};
  for (const auto& [id, picture] : cases)
    EXPECT_EQ(Any(id).GetPreview(), game->world.Use<Assets>().Load<Sprite>(picture)) << id;
  EXPECT_EQ(Any("path").GetPreview(), nullptr) << "only by its first look";
}

TEST_F(MapObjects, ANewRecordBeginsWithTheFirstLook) {
  Start();
  auto& object = game->world.Create("new").Add<MapObject>();
  object.model.id = "copied";
  object.upgradeList.resize(2);
  int told = 0;
  const Subscription listening = object.OnUpdate.On([&] { ++told; });
  object.ForceCreate();
  EXPECT_EQ(object.model.id + object.ProgressModel->GetGUID(), "");
  EXPECT_EQ(object.ProgressModel->upgradeId, object.upgradeList[0].id);
  EXPECT_EQ(told, 1);
}

TEST_F(MapObjects, ATemplateLetsItsParticlesPlayWhenAnUpgradeHasEnded) {
  Add(R"({"name": "lamp", "children": [{"template": "Sparkling", "name": "it"}]})");
  files.push_back({"Sparkling.json", std::string(R"({"name": "Sparkling", "components": [
      {"class": "ParticleSystem", "playOnStart": false}, {"class": "ParticlesActivatorOnUpgrade", "particlesListToActivate": [""]},
      {"class": "MapObject", "localModel": {"id": "lamp", "floorLevel": "Main"},
       "UpgradeObjectEndEvent": [":ParticlesActivatorOnUpgrade.OnUpgradeComplete"], "upgradeData": [)") +
                                         Looks + "]}]}"});
  Start();
  const auto& sparks = *Thing("lamp").Owner().Get<ParticleSystem>();
  Thing("lamp").UpgradeToState(5, true);
  Wait(0.1);
  EXPECT_FALSE(sparks.IsPlaying());
  Thing("lamp").UpgradeToState(0, true);
  Wait(0.1);
  EXPECT_TRUE(sparks.IsPlaying());
}

}  // namespace
}  // namespace lumora
