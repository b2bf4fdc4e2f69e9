#include <gmock/gmock.h>

#include "story/map/layers/floor.h"
#include "story/map/layers/tiles.h"
#include "story/map/objects/views/tile_animation.h"
#include "story/map/people/npc_view.h"
#include "story/test_map.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum FloorLevel;

struct MapGrid : testing::Test, TestMapScene {
  void TearDown() override { EXPECT_THAT(game->errors, IsEmpty()); }
  static std::string IdOf(const UpgradableMapObject* object) { return object ? object->model.id : ""; }
  std::string At(Vec3Int cell) { return IdOf(Navigation().GetObjectByCellPosition(cell, LayerType::Object, Main)); }
};

TEST_F(MapGrid, PlacesGoBetweenCellsThePictureAndEachFloorsGround) {
  Load();
  EXPECT_EQ(Navigation().CellToWorld({3, 1}), Vec3(1, 1, 0));
  EXPECT_EQ(Navigation().WorldToCell({1, 1.2f, 9}), (Vec3Int{3, 1}));
  EXPECT_EQ(Navigation().CellCenterToWorld({3, 1}), Vec3(1.25f, 1.25f, 0));
  for (const auto& [floor, height] : {std::pair{Main, -300.f}, {SecondFloor, -400.f}}) {
    const Vec3 shown = Navigation().CellToWorldInterpolated({3.5f, -1.25f});
    const Vec3 ground = Navigation().ConvertPositionFromGameToPhysicsLayer(shown, floor);
    EXPECT_LT((ground - Vec3(1.75f, height, -0.625f)).Length(), 1e-4);
    EXPECT_LT((Navigation().ConvertPositionFromPhysicsToGameLayer(ground, floor) - shown).Length(), 1e-4);
  }
  Navigation().GetFloor(SecondFloor)->Owner().SetLocalPosition({0, 3, 0});  // the last floor's is everybody's grid
  EXPECT_EQ(Navigation().LocalToWorld({1, 1, 0}), Vec3(1, 4, 0));
  EXPECT_EQ(Navigation().WorldToLocal({1, 4, 0}), Vec3(1, 1, 0));

  // A step along x on the ground goes up half as far as to the side.
  const Vec3 step = MapNavigationService::GetIsometricWorldRotation() * Vec3(1, 0, 0);
  EXPECT_NEAR(step.y / step.x, 0.5, 1e-4);
}

TEST_F(MapGrid, RoomsAreFoundByCellAndFloor) {
  Add(R"({"name": "roof", "components": [{"class": "MapGroup", "localModel": {"id": "roof", "floorLevel": "SecondFloor",
          "positionX": 1, "positionY": 1, "groupParts": [[-2, 3], {"size": [2, -2]}]}}]})");
  Load();
  EXPECT_EQ(Navigation().GetHighestFloorLevel(Vec3Int{0, 3}), SecondFloor);
  EXPECT_EQ(Navigation().GetHighestFloorLevel(Vec3Int{2, -1}), SecondFloor);
  EXPECT_EQ(Navigation().GetHighestFloorLevel(Vec3Int{1, 1}), Main);
  EXPECT_EQ(Navigation().GetHighestFloorLevel(Vec3Int{50, 50}), Main);
  EXPECT_EQ(Navigation().GetGroupByPosition({0, 3}), &Room("garden"));
  EXPECT_EQ(Navigation().GetGroupByPositionWithExclusion({0, 3}, Main), &Room("roof"));
  EXPECT_THAT(
      [&] {
        Navigation().GetGroupByPosition({1, 2}, Basement1);
      },
      testing::ThrowsMessage<std::invalid_argument>(
          "Try get group by pos (1, 2, 0) and floor Basement1, but floor is null!"));

  EXPECT_TRUE(Navigation().IsFloorPositionValid(Main, Vec3Int{2, 7})) << "a carpet";
  for (const Vec3Int cell : {Vec3Int{1, 8}, {-1, 0}}) EXPECT_FALSE(Navigation().IsFloorPositionValid(Main, cell));
  EXPECT_FALSE(Navigation().IsFloorPositionValid(ThirdFloor, Vec3Int{2, 7}));

  EXPECT_EQ(services->World->GetWorldMinMax(), (CellLimits{{-1, -1}, {12, 17}}));
  EXPECT_EQ(services->World->GetFloorMinMax(Main), (CellLimits{{0, 0}, {12, 11}}));
  EXPECT_EQ(services->World->GetWorldDepth(), 13 * 18);
}

TEST_F(MapGrid, ACellIsBlockedAtTheMapsEdgeAndAtTheBorderOfALockedRoom) {
  Load();
  Wait();
  int heard = 0;
  std::vector<Subscription> listening;
  const auto isBlocked = [&](Vec3Int cell) {
    return Navigation().CalculateBlockedStatus(
        cell, Main, [&](GroupState, GroupState) { ++heard; }, listening);
  };
  for (const Vec3Int cell : {Vec3Int{-3, 0}, {0, 2}, {7, 4}, {6, 8}, {5, 8}})
    EXPECT_TRUE(isBlocked(cell)) << cell.Text();
  for (const Vec3Int cell : {Vec3Int{3, 2}, {2, 5}, {9, 8}}) EXPECT_FALSE(isBlocked(cell)) << cell.Text();

  for (int i = 0; i < 2; ++i) isBlocked({5, 8});
  Room("pantry").FadeGroup(false);
  Wait(3.5);
  EXPECT_EQ(heard, 1);
  EXPECT_FALSE(isBlocked({5, 8}));
}

TEST_F(MapGrid, ObjectsCoverTheirFootprintsAndStack) {
  AddThing("table", R"("cellPosition": [1, 0], "size": [2, 3], "flip": true, "type": "Decor")");
  AddThing("vase", R"("cellPosition": [3, 1], "type": "Window")");
  AddThing("gnome", R"("cellPosition": [9, 1])");
  Load();
  EXPECT_EQ(At({3, 0}) + At({1, 1}) + At({1, 2}) + At({4, 0}), "tabletable");
  EXPECT_EQ(At({3, 1}), "vase");
  EXPECT_EQ(IdOf(Navigation().GetUpgradableObjectByPosition({3, 1}, Main)), "table") << "by the order of types";
  EXPECT_EQ(IdOf(Navigation().GetUpgradableObjectByPosition<MapModifier>({9, 1}, Main)), "bed");
  EXPECT_EQ(IdOf(Navigation().GetObjectByCellPosition({2, 7}, ObjectType::Carpet, Main)), "rug");
  EXPECT_TRUE(Navigation().IsPositionFree({3, 1}, ObjectType::Chair, Main));
  EXPECT_FALSE(Navigation().IsPositionFree({3, 1}, ObjectType::Decor, Main));
  EXPECT_TRUE(Navigation().IsObjectExistInPosition({11, 0}, &Thing<MapModifier>("bed")));
  EXPECT_FALSE(Navigation().IsObjectExistInPosition({10, 1}, &Thing<MapModifier>("bed")));

  std::string round;
  const UpgradableMapObject* last = nullptr;
  for (int i = 0; i < 3; ++i) round += IdOf(last = Navigation().GetUpgradableObjectByOrder({9, 1}, last)) + ' ';
  EXPECT_EQ(round, "gnome bed gnome ");

  Navigation().RemoveObjectByPosition(Thing("vase"));
  Wait();
  EXPECT_EQ(At({3, 1}), "table");
  EXPECT_EQ(services->World->GetMapObjectById("vase"), nullptr);
}

TEST_F(MapGrid, NeighboursComeRowByRow) {
  Load();
  EXPECT_THAT(Navigation().GetNeighboursStatus({2, 5}, ObjectType::Wall, Main), ElementsAre(1, 1, 0, 1, 1, 0, 1, 1));
  EXPECT_THAT(Navigation().GetNeighbours({2, 5}, ObjectType::Wall, Main),
              ElementsAre(&Thing("long wall"), &Thing("wall")));
  EXPECT_THAT(Navigation().GetNeighboursStatus({0, 0}, ObjectType::Floor, Main), ElementsAre(1, 1, 1, 0, 0, 0, 0, 0));
  EXPECT_EQ(Navigation().GetNeighbourTiles({0, 0}, Main).at(1)->cellPosition, (Vec3Int{1, 1}));
}

TEST_F(MapGrid, DoorsAndStairsAreFoundOnAWay) {
  Add(R"({"name": "ladder", "components": [{"class": "Spline", "points": [[0, 0.25, 0], [-2, 1.25, 0]]},
          {"class": "StairsObject", "upgradeData": [{}],
           "localModel": {"id": "ladder", "type": "Stairs", "floorLevel": "Main", "cellPosition": [0, 9]}}]})");
  Load();
  EXPECT_EQ(IdOf(Navigation().FindObjectOnPath(Middle({2, 4}), Middle({2, 6}), ObjectType::Door)), "door");
  EXPECT_EQ(IdOf(Navigation().FindObjectOnPath(Middle({3, 4}), Middle({3, 6}), ObjectType::Door)), "");
  EXPECT_EQ(IdOf(Navigation().FindClosestStairs(Middle({4, 8}), Middle({4, 13}))), "stairs");
  EXPECT_EQ(IdOf(Navigation().FindClosestStairs(Middle({1, 9}), Middle({1, 13}))), "ladder");
}

TEST_F(MapGrid, TheWorldKnowsObjectsByIdTagAndType) {
  Load();
  WorldService& world = *services->World;
  EXPECT_THAT(world.GetUpgradableObjectsByTag("pots"), ElementsAre(&Thing("left pot"), &Thing("right pot")));
  EXPECT_THAT(world.GetUpgradableObjectsByTag("Default"), IsEmpty());
  EXPECT_THAT(world.GetMapObjectsByType(ObjectType::Door), ElementsAre(&Thing("door")));
  EXPECT_EQ(IdOf(world.GetUpgradableObjectById("bed")) + IdOf(world.GetMapObjectById("bed")), "bed");

  // A second one of an id neither comes in nor takes the first along.
  Thing("barrel").model.id = "left pot";
  MapObject& twin = *game->world.Find("barrel")->Get<MapObject>();
  world.RegisterObject(twin);
  world.UnregisterObject(twin);
  EXPECT_EQ(world.GetUpgradableObjectsByTag("pots").size(), 2u);
  world.UnregisterObject(*world.GetMapObjectById("left pot"));
  EXPECT_THAT(world.GetUpgradableObjectsByTag("pots"), ElementsAre(&Thing("right pot")));
}

TEST_F(MapGrid, APersonGetsANewIdEachTimeAndOfNamesakesTheLaterAnswers) {
  Load();
  WorldService& world = *services->World;
  NpcView &first = game->world.Create("Ada").Add<NpcView>(), &second = game->world.Create("Ada").Add<NpcView>();
  first.model.npcName = second.model.npcName = "Ada";
  for (NpcView* npc : {&first, &second}) world.RegisterPlayer(*npc);
  EXPECT_EQ(world.GetNpcByName("Ada"), &second);
  const std::string id = first.model.id;
  world.RegisterPlayer(first);
  EXPECT_NE(first.model.id, id);
  EXPECT_EQ(world.players.Size(), 2u);
  EXPECT_EQ(world.GetNpcByName("Ada"), &first);
}

TEST(TileAnimation, SweepsFromLeftToRight) {
  const auto pattern = TileAnimationService::CalculateAnimationPattern({{0, 0}, {1, 0}, {0, 1}, {2, 1}, {3, 0}});
  for (const auto& [cell, delay] : {std::pair{Vec3Int{0, 1}, 0.f},
                                    {{0, 0}, 0.02f},
                                    {{1, 0}, 0.04f},
                                    {{2, 1}, 0.04f},
                                    {{3, 0}, 0.08f},
                                    {{2, 0}, 0.f}})
    EXPECT_FLOAT_EQ(pattern.GetDelay(cell), delay) << cell.Text();

  MapObjectModel flipped;
  flipped.flip = true;
  EXPECT_FLOAT_EQ(
      TileAnimationService::CalculateAnimationPattern({{{0, 0}, nullptr}, {{2, 0}, nullptr}}, flipped).GetDelay({}),
      0.02f);
}

}  // namespace
}  // namespace lumora
