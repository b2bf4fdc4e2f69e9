/*
 * Records which objects, rooms and modifiers cover the cells of a floor, and answers questions
 * about a cell from that. A thing is entered in each cell of its footprint and must leave the same
 * cells later. Objects and modifiers work those out from the model again, so their place, size and
 * flip must not change in between; a room's cells are remembered, so it may change.
 */
#include "story/map/layers/content_layers.h"

#include "engine/objects/world.h"
#include "story/map/layers/tiles.h"
#include "story/map/objects/map_object.h"
#include "story/map/rooms/map_group.h"

namespace lumora {

// --- objects

MapObject* FirstOfType(const Pile<MapObject>& objects, ObjectType type) {
  // Goes up from the bottom, so of two objects of one type, A and then B, it gives A, while
  // GetObjectByPosition() gives B.
  for (MapObject* object : objects.All())
    if (object->model.type == type) return object;
  return nullptr;
}

static std::vector<Vec3Int> FootprintAt(const MapObject& object, Vec3Int cell) {
  const Vec3Int size = object.model.GetFlippedSize();
  // A negative side counts as 0: a size of -1 by 2 becomes 0 by 2.
  return CellsSpanned(cell, Vec3Int{std::max(size.x, 0), std::max(size.y, 0)});
}

void ObjectLayerController::AddMapObject(MapObject& object) {
  AddMapObjectInPosition(object, object.model.cellPosition);
}

void ObjectLayerController::AddMapObjectInPosition(MapObject& object, Vec3Int at) {
  for (const Vec3Int cell : FootprintAt(object, at)) objectContentMap.AddTileContent(cell, object);
  HandSortingTo(object);
}

void ObjectLayerController::RemoveMapObject(MapObject& object) {
  for (const Vec3Int cell : FootprintAt(object, object.model.cellPosition))
    objectContentMap.RemoveTileContent(cell, object);
}

// Moving from (2, 2) to (5, 2) clears the cells at (2, 2), where the model still has the object.
// The caller then has to set the model to (5, 2), or a later removal would miss it.
void ObjectLayerController::ReplaceMapObject(MapObject& object, Vec3Int cell) {
  RemoveMapObject(object);
  AddMapObjectInPosition(object, cell);
}

MapObject* ObjectLayerController::GetObjectByPosition(Vec3Int cell) const {
  return objectContentMap.GetTileContentList(cell).Top();
}

std::vector<MapObject*> ObjectLayerController::GetObjectsByPosition(Vec3Int cell) const {
  return objectContentMap.GetTileContentList(cell).All();
}

MapObject* ObjectLayerController::GetObject(Vec3Int cell, ObjectType type) const {
  return FirstOfType(objectContentMap.GetTileContentList(cell), type);
}

std::vector<MapObject*> ObjectLayerController::GetNeighbours(Vec3Int cell, ObjectType type) const {
  std::vector<MapObject*> objects;
  // An object that covers two of the neighbouring cells is listed twice.
  for (const Vec3Int next : NeighboursOf(cell))
    if (MapObject* object = GetObject(next, type)) objects.push_back(object);
  return objects;
}

// --- rooms

void GroupLayerController::AddMapGroup(MapGroup& group) {
  // Clears the cells of the former shape, taken from groupMap, before they are calculated anew; a
  // new room has none there. The room also comes on top of its piles again, and so answers for
  // cells that it shares.
  RemoveMapGroup(group);
  group.RecalculateTiles();
  for (const Vec3Int cell : group.model.groupTiles) mapGroupContentMap.AddTileContent(cell, group);
  groupMap[group.Owner().Id()] = group.model.groupTiles;
  groups.Add(group);
}

void GroupLayerController::RemoveMapGroup(MapGroup& group) {
  for (const Vec3Int cell : groupMap[group.Owner().Id()]) mapGroupContentMap.RemoveTileContent(cell, group);
  groups.Remove(group);
}

MapGroup* GroupLayerController::GetGroupByPosition(Vec3Int cell) const {
  return mapGroupContentMap.GetTileContentList(cell).Top();
}

std::vector<MapGroup*> GroupLayerController::GetNeighbours(Vec3Int cell) const {
  std::vector<MapGroup*> found;
  for (const Vec3Int next : NeighboursOf(cell))
    if (MapGroup* group = GetGroupByPosition(next)) found.push_back(group);
  return found;
}

std::vector<MapGroup*> GroupLayerController::Groups() const { return groups.All(); }

void GroupLayerController::UpdateSortingOrder(FloorLevel level) {
  SortAs(level, GetWorld().isPlaying ? "MODIFIER" : "GROUP");
}

// --- modifiers

static std::vector<Vec3Int> CellsOfModifier(const MapModifier& modifier) {
  return CellsSpanned(modifier.model.cellPosition, modifier.model.GetFlippedComplexSize());
}

void MapModifierLayerController::FindPlaceInHierarchy(MapModifier& modifier) {
  for (const Vec3Int cell : CellsOfModifier(modifier)) GetOrCreateTile(cell).modifiers.Add(modifier);
  HandSortingTo(modifier);
}

void MapModifierLayerController::RemoveModifier(MapModifier& modifier) {
  // Cells without a tile are skipped, where adding would create one.
  for (const Vec3Int cell : CellsOfModifier(modifier))
    if (BackgroundTile* tile = TileAt(cell)) tile->modifiers.Remove(modifier);
}

MapModifier* MapModifierLayerController::GetMapModifier(Vec3Int cell) const {
  const BackgroundTile* tile = TileAt(cell);
  return tile ? tile->modifiers.Top() : nullptr;
}

}  // namespace lumora
