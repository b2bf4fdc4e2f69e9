/*
 * Runs the floor's layers inside a loaded test map, in the game world and in the editor world. A
 * test usually adds its own objects first, calls Load, acts through the navigation, a floor or a
 * layer, and then reads back tiles, positions and parents. Expected values depend on the map's
 * content, such as the rooms "hall" and "loft" or the things "bed" and "chest". The fixture also
 * checks the error log after a test, so a test that provokes errors has to clear them itself.
 */
#include <gmock/gmock.h>

#include "engine/navigation/navigation.h"
#include "story/map/layers/floor.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/layers/tiles.h"
#include "story/map/objects/editor_input.h"
#include "story/map/objects/views/base_object_view.h"
#include "story/map/rooms/placeholders.h"
#include "story/map/walking/physics_layer.h"
#include "story/map/walking/physics_object.h"
#include "story/test_map.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct MapLayers : testing::Test, TestMapScene {
  // An unexpected error fails a test even if its own checks pass.
  void TearDown() override { EXPECT_THAT(game->errors, IsEmpty()); }
  std::shared_ptr<Sprite> Picture(const char* name) { return game->world.Use<Assets>().Load<Sprite>(name); }
  FloorController& Ground(FloorLevel level = FloorLevel::Main) { return *Navigation().GetFloor(level); }
  std::string SortingOf(LayerType type) {
    return Ground(FloorLevel::SecondFloor).GetLayer(type)->Owner().Get<TileMapRenderer>()->sortingLayer.Name();
  }
};

TEST_F(MapLayers, EachSortsByItsFloor) {
  Load();
  EXPECT_EQ(SortingOf(LayerType::Floor), "SecondFloor_BG_GENERATED");
  EXPECT_EQ(SortingOf(LayerType::Carpet), "SecondFloor_OBJECT_GENERATED");
  EXPECT_EQ(SortingOf(LayerType::Group), "SecondFloor_MODIFIER_GENERATED");
  // The typed GetLayer casts to a reference, so a layer of another class throws instead of giving
  // null.
  EXPECT_THROW(Ground().GetLayer<ObjectLayerController>(LayerType::Group), std::bad_cast);
  // The same layer type sorts under another name in the editor world: GROUP in place of MODIFIER.
  Load(&IsometricWorld::StartEditorWorld);
  EXPECT_EQ(SortingOf(LayerType::Group), "SecondFloor_GROUP_GENERATED");
}

TEST_F(MapLayers, TheGroundIsPaintedByTheSceneAndCanBeChanged) {
  Load();
  const auto grass = Picture("grass"), planks = Picture("planks");
  FloorLayerController& ground = *Ground().BackgroundLayer();
  const auto shown = [&](int x, int y) { return ground.GetTileMap().Shown({x, y}).sprite; };
  EXPECT_THAT((std::array{shown(1, 2), shown(1, 3), shown(2, 4), shown(-1, 0)}),
              ElementsAre(planks, grass, planks, nullptr));

  // The 3 is dropped when the cell is flattened, so the picture is found at (-1, 0) below.
  Navigation().AddSprite(planks, {-1, 0, 3}, FloorLevel::Main);
  Navigation().ChangeSprite(planks, {0, 0}, FloorLevel::Main);
  Navigation().RemoveSprite({1, 2}, FloorLevel::Main);
  // Nothing is read back from this floor; the call just has to pass without a logged error.
  Navigation().AddSprite(planks, {}, FloorLevel::Basement1);
  // A move: the grass leaves (1, 0), which then shows nothing, and turns up at (-2, 0).
  ground.ReplaceSprite({1, 0}, {-2, 0});
  EXPECT_THAT((std::array{shown(-1, 0), shown(0, 0), shown(1, 2), shown(1, 0), shown(-2, 0)}),
              ElementsAre(planks, planks, nullptr, nullptr, grass));

  FloorUpgradeLayerController& upgrades = *Ground().BackgroundUpgradeLayer();
  const BaseObjectUpgradeModel& look = Thing<MapModifier>("bed").upgradeList[0];
  // Positions in a look are relative to the parent cell: the element at offset (1, 0) lands on (4,
  // 4) + (1, 0) = (5, 4).
  upgrades.AddUpgradeSprite(look, {4, 4});
  EXPECT_EQ(upgrades.GetTileMap().Shown({5, 4}).sprite, grass);
  upgrades.RemoveUpgradeSprite(look, {4, 4});
  EXPECT_EQ(upgrades.GetTileMap().Shown({5, 4}).sprite, nullptr);
  // Removing the look took the picture but not the tile, so the tile can still be fetched here.
  auto& piled = upgrades.GetTileMap().GetTile<BackgroundTile>({5, 4})->modifiers;
  piled.Add(Thing<MapModifier>("bed"));
  // The first cell has no tile and is passed over; the second holds the bed and loses it.
  for (const Vec3Int cell : {Vec3Int{-9, 0}, {5, 4}}) upgrades.RemoveModifierSprite(cell, Thing<MapModifier>("bed"));
  EXPECT_THAT(piled.All(), IsEmpty());
  EXPECT_TRUE(Ground().IsContainLayer(LayerType::Floor));
  static_cast<BaseLayerController&>(ground).DestroyLayer();
  EXPECT_EQ(shown(0, 0), nullptr);
  // Comes last, as the floor gives out no upgrade layer from here on.
  Ground().DestroyLayer(upgrades);
  EXPECT_EQ(Ground().BackgroundUpgradeLayer(), nullptr);
}

// Adds content to one tile step by step. What is added later outranks what was shown before, until
// Clear takes the upgrade away.
TEST_F(MapLayers, ATileShowsTheFirstThatItHas) {
  Load();
  Wait();
  const auto grass = Picture("grass"), planks = Picture("planks");
  BackgroundTile tile;
  // With nothing set there is no sprite, but still a colour, EMPTY_COLOR.
  EXPECT_EQ(tile.GetTileData({}), (TileData{nullptr, BackgroundTile::EMPTY_COLOR}));
  tile.emptySprite = grass;
  tile.backgroundColor = {0, 0, 1, 1};
  EXPECT_EQ(tile.GetTileData({}), (TileData{grass, {0, 0, 1, 1}}));
  // A room on the tile brings its own picture and current colour, ahead of the empty sprite and
  // the background colour.
  tile.groups.Add(Room("pantry"));
  EXPECT_EQ(tile.GetTileData({}), (TileData{planks, Room("pantry").model.currentColor}));
  tile.targetSprite = grass;
  // The upgrade lies over the ground's own picture, so planks win although grass is set too.
  tile.AddUpgradeSprite(planks);
  EXPECT_EQ(tile.GetTileData({}), (TileData{planks, {}}));
  // Clear keeps targetSprite, which is why the painted ground survives when a layer is emptied.
  tile.Clear();
  EXPECT_EQ(tile.GetTileData({}), (TileData{grass, {}}));
  EXPECT_TRUE(tile.IsContainSprite(*grass) && !tile.IsContainSprite(*planks));
  tile.objects.Add(Thing("chair"));
  tile.objects.Add(Thing("door"));
  // The search goes by type, not by order: the chair was added first, yet the door is found.
  EXPECT_EQ(tile.GetObject(ObjectType::Door), &Thing("door"));
  tile.EnableLightOfOccupation(true);
  EXPECT_EQ(tile.color, (Color{1, 0, 0, 1}));
  tile.HideFloor(true);
  EXPECT_EQ(tile.sprite, nullptr);

  // Both tiles name (1, 1) as their second position, but only the first tile lies on it. With a
  // chair and a bed on both, that one shows planks and the other nothing.
  PaletteTile pivot({1, 1}, {1, 1}), beside({2, 1}, {1, 1});
  for (PaletteTile* cell : {&pivot, &beside}) {
    cell->AddObject(Ref(Thing<MapModifier>("bed")));
    cell->AddObject(Ref(Thing("chair")));
    cell->DrawTile();
  }
  EXPECT_THAT((std::array{pivot.sprite, beside.sprite}), ElementsAre(planks, nullptr));
  // Without the chair the bed's grass comes through, and RemoveObject redraws by itself, with no
  // further DrawTile.
  beside.RemoveObject(Ref(Thing("chair")));
  EXPECT_EQ(beside.sprite, grass);
  EXPECT_TRUE(beside.GetMapModifier() && !beside.GetMapObject());
}

TEST_F(MapLayers, StartedAgainAFloorComplainsAndEmptiesItsLayers) {
  Load();
  // The services are the same and no reload was announced, so the layers still count as
  // initialized: they log the error and empty their tiles.
  Ground().DefaultActivate(*services);
  // The physics layer has no neighbour rule, so this call logs the second message, checked below
  // as the last one.
  Ground().PhysicsLayer()->GetNeighboursStatus({});
  Wait();
  EXPECT_EQ(Ground().ModifierLayer()->GetMapModifier({9, 0}), nullptr);
  EXPECT_THAT(Ground().Owner().All<PhysicsObject>(), IsEmpty());
  // Marks and obstacles are gone, but the painted picture of the ground remains.
  EXPECT_NE(Navigation().GetSpriteByCellPosition({}, FloorLevel::Main), nullptr);
  EXPECT_EQ(&Navigation().GetLastAvailableFloor(), &Ground(FloorLevel::SecondFloor));
  EXPECT_EQ(game->errors.front(), "Initialisation of LayerController called, but it is already initialized");
  EXPECT_EQ(game->errors.back(), "BaseLayerController doesn't have tiles and neighbors");
  // Both messages were expected; left in the log they would fail TearDown.
  game->errors.clear();
}

TEST_F(MapLayers, PlaceholdersAndPaintedTilesBecomeObstacles) {
  // Two elements share the cell (2, 2), where the later one, planks, must show. The third lies far
  // out at x = 1000. Together they give a single obstacle.
  Add(R"({"name": "Pond", "components": [{"class": "TileGrid"}, {"class": "TileMapPhysicsConnector", "PhysicsLayerController": "Map/World/Main/Physics"},
          {"class": "MapModifierPlaceholder", "tiles": [{"elementPosition": [2, 2], "elementSprite": "grass"},
              {"elementPosition": [2, 2], "elementSprite": "planks"}, {"elementPosition": [1000, 0], "elementSprite": "grass"}]}]})");
  Load();
  const auto obstacles =
      Ground().PhysicsLayer()->CreateGroupPlaceholderObstacles(*Room("pantry").Placeholder, {{2, 3}, {-2, 1}}, {4, 2});
  ASSERT_EQ(obstacles.size(), 2u);
  EXPECT_EQ(obstacles[1]->Owner().name, "P_Collider_1");
  // A negative size runs back from the start cell: from x = 4 a width of -2 covers cells 2 and 3,
  // with their centre at 3 cells of 0.5, so 1.5. The depth of 1 from cell 2 has its centre at 2.5
  // * 0.5 = 1.25. The scale is the size without its sign: 2 * 0.5 = 1 and 1 * 0.5 = 0.5.
  EXPECT_EQ(obstacles[1]->meshObject->Position(), Vec3(1.5f, -300, 1.25f));
  EXPECT_EQ(obstacles[1]->meshObject->LocalScale(), Vec3(1, 1, 0.5f));

  auto& pond = *game->world.First<TileMapPhysicsConnector>();
  EXPECT_EQ(pond.Owner().Get<TileMap>()->Shown({2, 2}).sprite, Picture("planks"));
  pond.GenerateObstacles();
  EXPECT_EQ(game->world.All<PhysicsObjectForTileMap>().size(), 1u);
  pond.ClearObstacles();
  EXPECT_THAT(game->world.All<PhysicsObjectForTileMap>(), IsEmpty());
}

TEST_F(MapLayers, AnEditorPaintsAModifierWithinItsLimits) {
  Add(R"({"template": "Map/Floor", "name": "Editor", "set": {":FloorController": {"localModel": {"floorLevel": "Editor"}}}})");
  Load(&IsometricWorld::StartEditorWorld);
  Object& sheet = game->world.Create("Sheet", &Ground(FloorLevel::Editor).Owner());
  // The tile map must exist before Initialize, which walks over its cells and then registers the
  // layer with the navigation.
  sheet.Add<TileMap>();
  auto& layer = sheet.Add<TemporaryModifyTemplateLayerController>();
  layer.layerType = LayerType::Floor;
  layer.Initialize(*services);
  // The floor Editor exists by now but is not listed among the available ones.
  EXPECT_THAT(Navigation().FindAvailableFloors(), ElementsAre(FloorLevel::Main, FloorLevel::SecondFloor));
  // The temporary layer is registered, yet it is not the active target; the plain ground layer
  // registered below is.
  EXPECT_EQ(Navigation().GatActiveTileMapTarget(), nullptr);
  Object& target = game->world.Create("Target", &Ground(FloorLevel::Editor).Owner());
  target.Add<TileMap>();
  Navigation().RegisterEditorLayer(target.Add<FloorLayerController>());
  EXPECT_EQ(Navigation().GatActiveTileMapTarget(), &target);

  std::string news;
  layer.OnSpriteAdded.On([&](Vec3Int cell, const auto&) { news += '+' + cell.Text(); }).Forever();
  layer.OnSpriteRemoved.On([&](Vec3Int cell) { news += '-' + cell.Text(); }).Forever();
  layer.FillLayer({{{5, 5}, Picture("grass")}, {{0, -1}, Picture("grass")}});
  Navigation().RemoveSprite({0, -1}, FloorLevel::Editor);
  // ChangeSprite removes through RemoveSpriteByPos, which fires no event, so the news has only a
  // plus for (1, -1).
  Navigation().ChangeSprite(Picture("grass"), {1, -1}, FloorLevel::Editor);
  EXPECT_EQ(news, "+(5, 5, 0)+(0, -1, 0)-(0, -1, 0)+(1, -1, 0)");
  // Left are (5, 5) and (1, -1), as the removal of (0, -1) also took it out of the cache.
  EXPECT_EQ(layer.GetSpriteCache().size(), 2u);

  // The size (2, -3) spans x from 0 to 1 and y from -1 down to -3. The grass at (5, 5) lies
  // outside and is wiped, which leaves one element in the data.
  layer.SetLimits({{2, -3}});
  ASSERT_EQ(layer.GetTileMapData().size(), 1u);
  EXPECT_EQ(layer.GetTileMapData()[0].elementPosition, (Vec3Int{1, -1}));
  // A cell within the limits that has no picture of its own shows the empty sprite, here planks,
  // in green.
  EXPECT_EQ(layer.GetTileMap().Shown({0, -3}), (TileData{Picture("planks"), {0, 1, 0, 1}}));
  layer.ReplaceSprite({1, -1}, {0, -2});
  // Puts two checks in one number: 0 for the old cell plus 10 * 1 for the new one.
  EXPECT_EQ(layer.GetSpriteCache().count({1, -1}) + 10 * layer.GetSpriteCache().count({0, -2}), 10u);
  EXPECT_EQ(layer.GetTileMapData().at(0).elementPosition, (Vec3Int{0, -2}));
  // With a negative height the span starts at y = -1, so the origin never got a tile.
  EXPECT_FALSE(layer.IsPositionAvailable({0, 0}));
  // Destroying the object takes its layer out of the navigation; the reference to the layer must
  // not be used after this.
  game->world.DestroyNow(sheet);
  EXPECT_EQ(Navigation().GetBackgroundLayer(FloorLevel::Editor), nullptr);
}

TEST_F(MapLayers, AnEditorShowsOneFloorAndTakesOneAway) {
  Load(&IsometricWorld::StartEditorWorld);
  auto& shown = game->world.Use<VisibleFloorUtils>();
  // False means not all floors: only the second floor stays visible and becomes the current one.
  shown.SetFloorVisibilty(false, FloorLevel::SecondFloor);
  for (const FloorLevel level : Navigation().FindAvailableFloors())
    Ground(level).SetVisibilityInEditor(shown.IsFloorLayerVisible(level));
  EXPECT_FALSE(shown.IsAllFloorVisible() || Ground().VisibleInEditor());
  EXPECT_FALSE(Ground().Owner().InChildren<Renderer>()->IsEnabled());
  FloorController& upstairs = Ground(shown.GetCurrentFloorLevel());
  EXPECT_TRUE(upstairs.Owner().InChildren<Renderer>()->IsEnabled());
  // A copy, so that the floor can be brought back from the same data after it is deactivated.
  const auto record = upstairs.model.GetClone();
  upstairs.DefaultDeactivateByModel(*record);
  EXPECT_THAT(Navigation().FindAvailableFloors(), ElementsAre(FloorLevel::Main));
  upstairs.DefaultActivateByModel(*record, *services);
  EXPECT_EQ(&Ground(FloorLevel::SecondFloor), &upstairs);
  game->errors.clear();  // its layers have been there before
}

TEST_F(MapLayers, AnEditorDragsARoomWithItsObjects) {
  Load(&IsometricWorld::StartEditorWorld);
  MapGroup& room = Room("loft");
  // Set before the wait, during which the room enters its editor state and takes this colour as
  // its current one.
  room.model.debugColor = {1, 0, 1, 1};
  Wait(0.1);
  EXPECT_EQ(room.State(), GroupState::Editor);
  EXPECT_EQ(room.model.currentColor, room.model.debugColor);

  auto& drag = *room.Owner().Get<BaseInputController>();
  // The room starts at (0, 13) and is gripped at (1, 14), a hold of (1, 1). With the mouse over
  // (21, 14) it therefore lies at (20, 13), and the chest moves by the same 20 cells, from (1, 15)
  // to (21, 15).
  drag.OnMousePressInEditor(Navigation().CellToWorld({1, 14}));
  drag.OnMouseDragInEditor(Middle({21, 14}));
  EXPECT_EQ(room.GetCellPosition(), (Vec3Int{20, 13}));
  EXPECT_EQ(Thing("chest").model.cellPosition, (Vec3Int{21, 15}));
  EXPECT_EQ(Navigation().GetGroupByPosition({25, 16}), &room);
  EXPECT_EQ(Navigation().GetGroupByPosition({0, 13}), nullptr);
  // The room covers x from 20 to 25 and y from 13 to 16, so its far corner is the corner of cell
  // (26, 17).
  EXPECT_EQ(room.Outlines().at(0)[2], Navigation().CellToWorld({26, 17}));

  const auto before = room.model.GetClone();
  // Letting go puts the room on the cell under the mouse itself, without the hold.
  drag.OnMouseUpInEditor(Middle({21, 14}));
  EXPECT_EQ(room.GetCellPosition(), (Vec3Int{21, 14}));
  EXPECT_NE(room.model.GetHashString(), before->GetHashString());
  room.DefaultDeactivateByModel(room.model);
  EXPECT_EQ(services->World->GetGroupById("loft"), nullptr);
  // The copy was made before the mouse was released, so the room returns to (20, 13) and not to
  // (21, 14).
  room.DefaultActivateByModel(*before, *services);
  EXPECT_EQ(Navigation().GetGroupByPosition({20, 13}), &Room("loft"));

  game->world.isPlaying = true;
  Wait(0.1);
  EXPECT_EQ(room.State(), GroupState::Idle);
}

TEST_F(MapLayers, ADragKeepsItsHoldAndALayerPassesItOn) {
  Load(&IsometricWorld::StartEditorWorld);
  const auto drag = [this]<class T>(std::type_identity<T>) {
    T& handle = game->world.Create("Handle").Add<T>();
    std::string heard;
    const auto note = [&](const char* word) { return [&heard, word](Vec3Int cell) { heard += word + cell.Text(); }; };
    // Initialized twice on purpose: the expected text has one call of each kind, so handlers must
    // not pile up.
    for (int i = 0; i < 2; ++i) handle.Initialize(*services, note("over"), note(" on"));
    handle.Owner().SetPosition(Navigation().CellToWorld({2, 2}));
    // The hold is (3, 2) - (2, 2) = (1, 0). A drag to (6, 4) therefore reports (5, 4), while the
    // release reports the plain cell (6, 4).
    handle.OnMousePressInEditor(Middle({3, 2}));  // beside its own cell
    handle.OnMouseDragInEditor(Middle({6, 4}));
    handle.OnMouseUpInEditor(Middle({6, 4}));
    return heard + (handle.IsAllowBubbleDispatching() ? " and on" : "");
  };
  EXPECT_EQ(drag(std::type_identity<ModifierInputController>()), "over(5, 4, 0) on(6, 4, 0)");
  // The layer's controller calls neither handler and lets the event go on to others.
  EXPECT_EQ(drag(std::type_identity<LayerInputController>()), " and on");
}

TEST_F(MapLayers, AnEditorPlacesARoomTakesItUpAndPutsItBack) {
  Load(&IsometricWorld::StartEditorWorld);
  MapGroup& room = Room("loft");
  const Object* upstairs = room.Owner().Parent();
  for (const bool force : {false, true}) {
    room.Owner().SetPosition({});
    // The cell has not changed, so without force the object stays at the wrong position; with
    // force it is put back.
    room.RecalculateWorldPositionByCellPosition(room.GetCellPosition(), force);
    EXPECT_EQ(room.Owner().Position() == Navigation().CellToWorld(room.GetCellPosition()), force);
  }
  // A new cell needs no force, and the room's objects move along.
  room.RecalculateWorldPositionByCellPosition({20, 13}, false);
  EXPECT_EQ(Navigation().GetGroupByPosition({25, 16}), &room);
  EXPECT_EQ(Thing("chest").model.cellPosition, (Vec3Int{21, 15}));

  for (const bool isHidden : {true, false}) {
    Thing("chest").GetView().HideView(isHidden);
    EXPECT_EQ(room.IsAllChildrenHidden(), isHidden);
  }

  room.RemoveFromFloor();
  EXPECT_EQ(Navigation().GetGroupByPosition({25, 16}), nullptr);
  EXPECT_EQ(room.Owner().Parent(), nullptr);
  // Undoes the removal: the room covers its cells again and hangs under the same parent as before.
  room.RecalculateAlignmentInHierarchy();
  EXPECT_EQ(Navigation().GetGroupByPosition({25, 16}), &room);
  EXPECT_EQ(room.Owner().Parent(), upstairs);
}

TEST_F(MapLayers, ARoomThatMovesToAnotherFloorTakesItsObjectsAlong) {
  Load(&IsometricWorld::StartEditorWorld);
  MapGroup& room = Room("loft");
  // The room leaves its floor while its model still names it; only then is the level changed and
  // the room placed anew.
  room.RemoveFromFloor();
  room.model.Set(&GroupModel::floorLevel, FloorLevel::Main);
  room.RecalculateAlignmentInHierarchy();
  const auto found = [this](FloorLevel floor) {
    return Navigation().GetObjectByCellPosition({1, 15}, LayerType::Object, floor);
  };
  EXPECT_EQ(found(FloorLevel::Main), &Thing("chest"));
  EXPECT_EQ(found(FloorLevel::SecondFloor), nullptr);
  EXPECT_EQ(Thing("chest").Owner().Parent(), &room.Owner());

  room.Destroy();
  // The room is destroyed together with the chest in it, and both lookups are made after a wait.
  Wait();
  EXPECT_EQ(Navigation().GetGroupByPosition({1, 15}), nullptr);
  EXPECT_EQ(found(FloorLevel::Main), nullptr);
}

TEST_F(MapLayers, AnObjectOutsideAllRoomsBelongsToItsFloorUntilItIsDroppedIntoOne) {
  AddThing("stray", R"("cellPosition": [30, 30])");
  Load(&IsometricWorld::StartEditorWorld);
  const Object& stray = Thing("stray").Owner();
  EXPECT_EQ(stray.Parent(), &Ground().Owner());
  // The drop takes a cell here, not a world position, and the room that covers the cell becomes
  // the parent.
  Thing("stray").OnMouseUpInEditor({3, 7});
  EXPECT_EQ(stray.Parent(), &Room("hall").Owner());
  EXPECT_EQ(stray.Position(), Navigation().CellToWorld({3, 7}));
}

TEST_F(MapLayers, RoomsAndModifiersMarkTheCellsThatTheyCover) {
  Load();
  const BaseLayerController& rooms = *Ground().GroupLayer();
  EXPECT_TRUE(rooms.IsPositionAvailable({-1, 0}) && !rooms.IsPositionAvailable({0, 0}));
  // Of the eight neighbours of this corner cell three lie in a room.
  EXPECT_THAT(rooms.GetNeighboursStatus({0, 0}), ElementsAre(1, 1, 1, 0, 0, 0, 0, 0));
  // A room is listed once for each neighbouring cell it covers, and cells without a room are left
  // out: five entries for eight neighbours.
  EXPECT_THAT(Ground().GroupLayer()->GetNeighbours({0, 4}),
              ElementsAre(&Room("hall"), &Room("hall"), &Room("garden"), &Room("garden"), &Room("garden")));

  MapModifierLayerController& modifiers = *Ground().ModifierLayer();
  EXPECT_THAT(modifiers.GetNeighboursStatus({10, 1}), ElementsAre(0, 0, 0, 1, 1, 1, 1, 1));
  // Entry 0 is the first marked neighbour; the three unmarked ones before it are skipped.
  EXPECT_EQ(modifiers.GetNeighbours({10, 1}).at(0)->cellPosition, (Vec3Int{9, 2}));
  EXPECT_FALSE(modifiers.IsPositionAvailable({9, 1}));
  modifiers.RemoveModifier(Thing<MapModifier>("bed"));
  EXPECT_TRUE(modifiers.IsPositionAvailable({9, 1}));
}

TEST_F(MapLayers, AnObjectIsFoundWhereItWasPutLast) {
  Load();
  ObjectLayerController& objects = *Ground().ObjectLayer();
  MapObject& chair = Thing("chair");
  // A copy of the cell, taken before the move, so that the old place can be checked afterwards.
  const Vec3Int before = chair.model.cellPosition;
  objects.ReplaceMapObject(chair, {4, 3});
  EXPECT_EQ(objects.GetObjectByPosition(before), nullptr);
  EXPECT_EQ(objects.GetObjectByPosition({4, 3}), &chair);
}

}  // namespace
}  // namespace lumora
