/*
 * Places objects and modifiers on the floors, finds them again by cell, type or path, and sets up
 * what walking needs. Placing goes from parent to layer: an object is bound to its room or floor
 * and moved to its cell, and then the layer for its type takes it in. Lookups go from floor to
 * layer to cell, and StackedOn joins a cell's objects with its modifier. Obstacles and walkers are
 * made by the floor's physics layer, while the searches along a path run over the objects that the
 * world service lists.
 */
#include <limits>
#include <ranges>

#include "story/groundwork/math_utils.h"
#include "story/map/layers/content_layers.h"
#include "story/map/layers/floor.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/rooms/map_group.h"
#include "story/map/rooms/placeholders.h"
#include "story/map/walking/physics_layer.h"
#include "story/map/world_service.h"

namespace lumora {

// --- coming and going

void MapNavigationService::ReparentUpgradableObject(UpgradableMapObject& object) {
  const MapObjectModel& model = object.model;
  if (MapGroup* group = GetGroupByPosition(Flat(model.cellPosition), model.floorLevel))
    object.BindToParent(*group);
  else
    object.BindToParent(Floor(model.floorLevel).Owner());
  // Set after the binding, so that the object ends up on its cell whatever its new parent is.
  object.Owner().SetPosition(CellToWorld(model.cellPosition));
}

void MapNavigationService::FindPlaceForObject(MapObject& object) {
  ReparentUpgradableObject(object);
  LayerFor(object.model.type, object.model.floorLevel).AddMapObject(object);
}

void MapNavigationService::FindPlaceForObject(MapModifier& modifier) {
  ReparentUpgradableObject(modifier);
  Ref(Floor(modifier.model.floorLevel).ModifierLayer())->FindPlaceInHierarchy(modifier);
}

void MapNavigationService::RemoveObject(MapObject& object) {
  // Removal takes the quiet way through GetFloor: with the floor or layer gone, there is nothing
  // left to take the object out of.
  if (const FloorController* floor = GetFloor(object.model.floorLevel))
    if (ObjectLayerController* layer = floor->GetLayerForObject(object.model.type)) layer->RemoveMapObject(object);
}

void MapNavigationService::RemoveModifier(MapModifier& modifier) {
  if (const FloorController* floor = GetFloor(modifier.model.floorLevel))
    if (MapModifierLayerController* layer = floor->ModifierLayer()) layer->RemoveModifier(modifier);
}

void MapNavigationService::RemoveObjectByPosition(UpgradableMapObject& object) { object.Destroy(); }

// --- what stands where

ObjectLayerController& MapNavigationService::LayerFor(ObjectType type, FloorLevel level) const {
  return *Ref(Floor(level).GetLayerForObject(type));
}

bool MapNavigationService::IsPositionFree(Vec3Int cell, ObjectType type, FloorLevel level) const {
  // Modifiers and floor pieces are judged by the ground, not by the objects that stand there.
  if (type == ObjectType::Modifier || type == ObjectType::Floor)
    return Ref(Floor(level).BackgroundLayer())->IsPositionAvailable(cell);
  return LayerFor(type, level).IsPositionAvailable(cell, type);
}

bool MapNavigationService::IsObjectExistInPosition(Vec3Int cell, const UpgradableMapObject* object) const {
  if (!object) return false;
  const FloorLevel level = object->model.floorLevel;
  if (object->model.type == ObjectType::Modifier)
    return GetObjectByCellPosition(cell, LayerType::Modifier, level) == object;
  const std::vector<MapObject*> there = FindObjectsByCellPosition(cell, level);
  return std::find(there.begin(), there.end(), object) != there.end();
}

UpgradableMapObject* MapNavigationService::GetObjectByCellPosition(Vec3Int cell, LayerType layer,
                                                                   FloorLevel level) const {
  const FloorController& floor = Floor(level);
  // A layer that the floor lacks falls through to null, while a missing floor has already thrown.
  if (layer == LayerType::Object && floor.ObjectLayer()) return floor.ObjectLayer()->GetObjectByPosition(cell);
  if (layer == LayerType::Modifier && floor.ModifierLayer()) return floor.ModifierLayer()->GetMapModifier(cell);
  return nullptr;
}

UpgradableMapObject* MapNavigationService::GetObjectByCellPosition(Vec3Int cell, ObjectType type,
                                                                   FloorLevel level) const {
  if (type == ObjectType::Modifier) return GetObjectByCellPosition(cell, LayerType::Modifier, level);
  // Ground is not an object, so the type Floor ends here before any layer is asked.
  return type == ObjectType::Floor ? nullptr : LayerFor(type, level).GetObject(cell, type);
}

std::vector<MapObject*> MapNavigationService::FindObjectsByCellPosition(Vec3Int cell, FloorLevel level) const {
  return LayerFor(ObjectType::Default, level).GetObjectsByPosition(cell);
}

std::vector<UpgradableMapObject*> MapNavigationService::StackedOn(Vec3Int cell, FloorLevel level, bool byType) const {
  std::vector<MapObject*> objects = FindObjectsByCellPosition(cell, level);
  if (byType) {
    const auto type = [](const MapObject* object) { return object->model.type; };
    // Sorting brings equal types together, since unique drops only adjacent repeats. Being stable,
    // it keeps the first of each: types 2, 1, 2 become 1, 2 with the earlier 2 kept.
    std::ranges::stable_sort(objects, {}, type);
    objects.erase(std::ranges::unique(objects, {}, type).begin(), objects.end());
  }
  std::vector<UpgradableMapObject*> stack(objects.begin(), objects.end());
  if (auto* modifier = GetObjectByCellPosition(cell, LayerType::Modifier, level)) stack.push_back(modifier);
  return stack;
}

UpgradableMapObject* MapNavigationService::GetUpgradableObjectByOrder(Vec3Int cell,
                                                                      const UpgradableMapObject* previous) const {
  std::vector<UpgradableMapObject*> all;
  for (const FloorLevel level : FindAvailableFloors())
    for (UpgradableMapObject* object : StackedOn(cell, level, false)) all.push_back(object);
  // Stops one short of the end, so that the last goes round to the first, as does a previous that
  // is null or not in the stack. Of A, B and C, A leads to B and C to A.
  for (size_t i = 0; i + 1 < all.size(); ++i)
    if (all[i] == previous) return all[i + 1];
  return all.empty() ? nullptr : all.front();
}

NeighboursStatus MapNavigationService::GetNeighboursStatus(Vec3Int cell, ObjectType type, FloorLevel level) const {
  // The question about ground goes to the floor layer, and that about any other type to the object
  // layer.
  const LayerType layer = type == ObjectType::Floor ? LayerType::Floor : LayerType::Object;
  return Ref(GetLayerController(level, layer))->GetNeighboursStatus(cell, type);
}

std::vector<MapObject*> MapNavigationService::GetNeighbours(Vec3Int cell, ObjectType type, FloorLevel level) const {
  return LayerFor(ObjectType::Default, level).GetNeighbours(cell, type);
}

std::vector<BackgroundTile*> MapNavigationService::GetNeighbourTiles(Vec3Int cell, FloorLevel level) const {
  return Ref(Floor(level).BackgroundLayer())->GetNeighbours(cell);
}

// --- walking

NpcPhysicsController& MapNavigationService::CreatePhysicsPlayer(NpcView& npc, FloorLevel level) {
  return GetPhysicsLayer(level).AddNpc(npc);
}

PhysicsObject* MapNavigationService::CreatePhysicsObstacle(MapObject& object) {
  return GetPhysicsLayer(object.model.floorLevel).CreateMapObjectObstacle(object);
}

std::vector<PhysicsObject*> MapNavigationService::CreatePhysicsObstacles(MapGroup& group) {
  // The room must have its Placeholder by now, as it is dereferenced here.
  return GetPhysicsLayer(group.model.floorLevel)
      .CreateGroupPlaceholderObstacles(*group.Placeholder, group.GetSizes(), group.GetCellPosition());
}

MapObject* MapNavigationService::FindObjectOnPath(Vec3 start, Vec3 end, ObjectType type) const {
  const std::vector<MapObject*> objects = worldService->GetMapObjectsByType(type);
  for (MapObject* object : objects | std::views::reverse) {
    const Vec3Int cell = object->model.cellPosition;
    // An object counts as the diagonal of its footprint: at cell (2, 3) with a flipped size of (2,
    // 1), it runs from the corner of (2, 3) to that of (4, 4). As the list is walked backwards,
    // the last match in it wins.
    const Vec3 near = CellToWorld(cell), far = CellToWorld(cell + object->model.GetFlippedSize());
    if (SimpleMathUtils::LineSegmentsIntersection(near.XY(), far.XY(), start.XY(), end.XY())) return object;
  }
  return nullptr;
}

MapObject* MapNavigationService::FindClosestStairs(Vec3 start, Vec3 end) const {
  const auto squaredCells = [this](Vec3 from, Vec3 to) {
    // Points become cells first, so distances are in whole cells: 3 along x and 4 along y give 25.
    const Vec3 way = (WorldToCell(from) - WorldToCell(to)).ToVec3();
    return Dot(way, way);
  };
  MapObject* best = nullptr;
  float least = std::numeric_limits<float>::max();
  for (MapObject* object : worldService->GetMapObjectsByType(ObjectType::Stairs)) {
    const auto* stairs = dynamic_cast<const StairsObject*>(object);
    if (!stairs) continue;
    const auto [first, last] = stairs->FindFirstAndLastSplineLocalPoints();
    // Both ends count together, so stairs near the start but far from the goal can lose. With 25
    // at one end and 1 at the other the sum is 26, and among equal sums the later stairs win.
    if (const float distance = squaredCells(start, first) + squaredCells(end, last); distance <= least) {
      best = object;
      least = distance;
    }
  }
  return best;
}

}  // namespace lumora
