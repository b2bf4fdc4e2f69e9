/*
 * Keeps the floors by level and answers questions about cells through the layers of the floor
 * concerned. A floor is looked up in two ways: GetFloor yields null, which suits teardown and
 * optional layers, and Floor throws where the level must exist. Points and cells are converted
 * with the grid of the last floor, so one must be registered before that. When a room is added or
 * removed, the group layer learns of it first, and the physics layer then gets the full list of
 * rooms again.
 */
#include "story/map/map_navigation.h"

#include <stdexcept>
#include <utility>

#include "base/text.h"
#include "story/groundwork/math_utils.h"
#include "story/map/layers/content_layers.h"
#include "story/map/layers/floor.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/rooms/map_group.h"
#include "story/map/walking/physics_layer.h"

// Floors, places and rooms; map_navigation_objects.cpp has what stands on them.
namespace lumora {

MapNavigationService::MapNavigationService(std::shared_ptr<WorldService> worldService)
    : worldService(std::move(worldService)) {}
MapNavigationService::~MapNavigationService() = default;

// --- floors

void MapNavigationService::RegisterFloor(FloorController& floor) { floors[floor.model.floorLevel] = floor; }

// A floor takes out its own entry or a dead one, but not that of a successor. If a new Main floor
// registers before the old one is destroyed, the new entry stays.
void MapNavigationService::DestroyFloor(FloorController& floor) {
  const FloorController* registered = GetFloor(floor.model.floorLevel);
  if (!registered || registered == &floor) floors.Remove(floor.model.floorLevel);
}

FloorController* MapNavigationService::GetFloor(FloorLevel level) const {
  const Ref<FloorController>* floor = floors.Find(level);
  return floor ? floor->Get() : nullptr;
}

FloorController& MapNavigationService::Floor(FloorLevel level) const {
  if (FloorController* floor = GetFloor(level)) return *floor;
  throw std::invalid_argument("The map has no floor " + NameOfKind(level));
}

FloorController& MapNavigationService::GetLastAvailableFloor() const {
  if (floors.Empty()) throw std::invalid_argument("The map has no floor");
  // Goes by the order of registration, not by height, and counts the editor's floor too, which
  // FindAvailableFloors leaves out.
  return *std::prev(floors.end())->second;
}

std::vector<FloorLevel> MapNavigationService::FindAvailableFloors() const {
  std::vector<FloorLevel> levels;
  for (const auto& [level, floor] : floors)
    if (floor && level != FloorLevel::Editor) levels.push_back(level);
  return levels;
}

BaseLayerController* MapNavigationService::GetLayerController(FloorLevel level, LayerType type) const {
  return Floor(level).GetLayer(type);
}

FloorLayerController* MapNavigationService::GetBackgroundLayer(FloorLevel level) const {
  return GetFloor(level) ? Floor(level).BackgroundLayer() : nullptr;
}

PhysicsLayerController& MapNavigationService::GetPhysicsLayer(FloorLevel level) const {
  return *Ref(Floor(level).PhysicsLayer());
}

FloorLevel MapNavigationService::GetHighestFloorLevel(Vec3Int cell) const {
  std::vector<FloorLevel> levels = FindAvailableFloors();
  // The levels come in order of registration, so they are sorted from the highest down: with rooms
  // at the cell on two floors, the upper one is found first.
  std::ranges::sort(levels, std::greater());
  for (const FloorLevel level : levels)
    if (const MapGroup* group = GetGroupByPosition(cell, level)) return group->model.floorLevel;
  return FloorLevel::Main;
}

bool MapNavigationService::SetMainCharacterFloorLevel(FloorLevel level) {
  // Stores the level in either case and compares the old one with it, so that the result tells
  // whether anything changed.
  return std::exchange(mainCharacterFloorLevel, level) != level;
}

FloorLevelVisibility MapNavigationService::GetFloorLevelVisibility(FloorLevel level) const {
  // The settings come from the floor on which the main character is, not from the one asked about.
  // While that floor is not registered, every level counts as normal.
  const FloorController* here = GetFloor(mainCharacterFloorLevel);
  if (!here || level == mainCharacterFloorLevel) return FloorLevelVisibility::Normal;
  return level > mainCharacterFloorLevel ? here->model.aboveFloorVisibility : here->model.bellowFloorVisibility;
}

void MapNavigationService::RegisterEditorLayer(BaseLayerController& layer) {
  if (FloorController* floor = GetFloor(FloorLevel::Editor)) floor->RegisterLayer(layer);
}

void MapNavigationService::DestroyEditorLayer(BaseLayerController& layer) {
  if (FloorController* floor = GetFloor(FloorLevel::Editor)) floor->DestroyLayer(layer);
}

Object* MapNavigationService::GatActiveTileMapTarget() const {
  const FloorController* floor = GetFloor(FloorLevel::Editor);
  const BaseLayerController* layer = floor ? floor->GetLayer(LayerType::Default) : nullptr;
  return layer ? &layer->Owner() : nullptr;
}

// --- places

BaseLayerController& MapNavigationService::Grid() const {
  return *Ref(GetLastAvailableFloor().GetLayer(LayerType::Object));
}

Vec3Int MapNavigationService::WorldToCell(Vec3 world) const { return Flat(Grid().WorldToCell(world)); }
Vec3 MapNavigationService::WorldToCellInterpolated(Vec3 world) const {
  return Grid().WorldToCellInterpolated(world).XY();
}
Vec3 MapNavigationService::CellToWorld(Vec3Int cell) const { return Grid().CellToWorld(cell); }
Vec3 MapNavigationService::CellToWorldInterpolated(Vec3 cell) const { return Grid().CellToWorldInterpolated(cell); }
Vec3 MapNavigationService::WorldToLocal(Vec3 world) const { return Grid().WorldToLocal(world); }
Vec3 MapNavigationService::LocalToWorld(Vec3 local) const { return Grid().LocalToWorld(local); }
Vec3 MapNavigationService::GetCellSize() const { return Grid().GetCellSize(); }

Vec3 MapNavigationService::CellCenterToWorld(Vec3Int cell) const {
  return CellToWorld(Flat(cell)) + GetPhysicsLayer(GetLastAvailableFloor().model.floorLevel).GetHalfCellSize();
}

// Both go by the fractional cell, and carry over what the way there and back loses.
Vec3 MapNavigationService::ConvertPositionFromGameToPhysicsLayer(Vec3 world, FloorLevel level) const {
  const Vec3 cell = WorldToCellInterpolated(world.XY());
  // The cell is turned back into a point and compared with the original. The difference is an
  // offset in the picture, so it is turned into the physics plane before it is added, with x and z
  // exchanged.
  const Vec3 lost = SimpleMathUtils::IsometricToCartesian((CellToWorldInterpolated(cell) - world).XY(), {0, 1, 0}, 90);
  return GetPhysicsLayer(level).CellToWorldInterpolated(cell) + Vec3(lost.z, 0, lost.x);
}

Vec3 MapNavigationService::ConvertPositionFromPhysicsToGameLayer(Vec3 physics, FloorLevel level) const {
  const PhysicsLayerController& layer = GetPhysicsLayer(level);
  const Vec3 cell = layer.WorldToCellInterpolated(physics);
  // The height is dropped from the loss, since each floor's physics layer has its own y, which
  // must not shift the point in the picture.
  const Vec3 back = (layer.CellToWorldInterpolated(cell) - physics) * Vec3(1, 0, 1);
  const Vec3 lost = SimpleMathUtils::CartesianToIsometric(back, {0, 1, 0}, 90);
  return CellToWorldInterpolated(cell) + Vec3(-lost.x, lost.y, 0);
}

Quaternion MapNavigationService::GetIsometricWorldRotation() {
  return QuaternionExtensions::GetBasisRotation3dTo2d(29.999926f, 45);
}

Vec3Int MapNavigationService::ConvertInteractionPointToCellOffset(NeighbourPointType side) {
  // Indexed by the number of the side, so the order must match NeighbourPointType: 3 gives (0,
  // -1). The straight sides come before the diagonals, and the loop in CalculateBlockedStatus
  // relies on that.
  static constexpr Vec3Int offsets[] = {{}, {1, 0}, {0, 1}, {0, -1}, {-1, 0}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}};
  const auto index = static_cast<size_t>(side);
  // A number outside the table means no offset. That includes a negative one, which the cast to
  // size_t makes huge.
  return index < std::size(offsets) ? offsets[index] : Vec3Int();
}

Vec3Int MapNavigationService::ConvertInteractionPointToCellOffset(InteractionPointType side) {
  // Holds only while both enums number their sides alike.
  return ConvertInteractionPointToCellOffset(static_cast<NeighbourPointType>(side));
}

// --- rooms

static void LayGround(const FloorController& floor) {
  // The group layer is used without a check, as both callers have gone through it just before.
  if (PhysicsLayerController* physics = floor.PhysicsLayer()) physics->SetRooms(floor.GroupLayer()->Groups());
}

void MapNavigationService::AddMapGroup(MapGroup& group) {
  const FloorController& floor = Floor(group.model.floorLevel);
  Ref(floor.GroupLayer())->AddMapGroup(group);
  LayGround(floor);
}

void MapNavigationService::RefreshMapGroup(MapGroup& group) {
  Ref(Floor(group.model.floorLevel).GroupLayer())->RefreshMapGroup(group);
}

void MapNavigationService::RemoveMapGroup(MapGroup& group) {
  const FloorController* floor = GetFloor(group.model.floorLevel);
  if (!floor || !floor->GroupLayer()) return;
  floor->GroupLayer()->RemoveMapGroup(group);
  LayGround(*floor);
}

void MapNavigationService::AlignGroupInHierarchy(MapGroup& group) {
  Object& object = group.Owner();
  Object& container = Floor(group.model.floorLevel).GroupContainer();
  // Changing the parent keeps the place in the world. The local z is dropped only afterwards,
  // since it has to be measured against the new container.
  if (object.Parent() != &container) object.SetParent(&container, Placement::World);
  object.SetLocalPosition(object.LocalPosition().XY());
}

MapGroup* MapNavigationService::GetGroupByPosition(Vec3Int cell, FloorLevel level) const {
  const FloorController* floor = GetFloor(level);
  if (!floor)
    throw std::invalid_argument(
        Compose("Try get group by pos {0} and floor {1}, but floor is null!", {cell.Text(), NameOfKind(level)}));
  const GroupLayerController* layer = floor->GroupLayer();
  return layer ? layer->GetGroupByPosition(cell) : nullptr;
}

MapGroup* MapNavigationService::GetGroupByPosition(Vec3Int cell) const {
  // The available floors leave out the editor's already, so this exclusion takes away nothing more
  // and all of them are searched.
  return GetGroupByPositionWithExclusion(cell, FloorLevel::Editor);
}

MapGroup* MapNavigationService::GetGroupByPositionWithExclusion(Vec3Int cell, FloorLevel excluded) const {
  for (const FloorLevel level : FindAvailableFloors())
    if (MapGroup* group = level == excluded ? nullptr : GetGroupByPosition(cell, level)) return group;
  return nullptr;
}

bool MapNavigationService::IsFloorPositionValid(FloorLevel level, Vec3Int cell) const {
  // The floor is tested first because GetGroupByPosition throws without one.
  return GetFloor(level) && GetGroupByPosition(cell, level) && !GetObjectByCellPosition(cell, LayerType::Object, level);
}

bool MapNavigationService::CalculateBlockedStatus(
    Vec3Int cell, FloorLevel level, const std::function<void(GroupState, GroupState)>& fadeGroupStatusAction,
    std::vector<Subscription>& listening) const {
  const auto action = fadeGroupStatusAction;  // it may be one of those that end here
  // Old subscriptions end before the early returns below, so that none of them outlives a call
  // that finds no room at the cell.
  listening.clear();
  std::vector<MapGroup*> touched{GetGroupByPosition(cell, level)};
  if (!touched[0]) return true;
  for (int side = 1; side <= static_cast<int>(NeighbourPointType::Down); ++side) {
    MapGroup* next = GetGroupByPosition(cell + ConvertInteractionPointToCellOffset(NeighbourPointType(side)), level);
    // One side without a room is enough to block the cell. Rooms met on earlier sides stay
    // subscribed.
    if (!next) return true;
    // The cell's own room opens the list and so is not subscribed to, and a neighbour met on two
    // sides is subscribed once.
    if (std::ranges::count(touched, next)) continue;
    touched.push_back(next);
    if (!next->model.bIsOutside && action) listening.push_back(next->OnStateChangedAction.On(action));
  }
  const auto isLockedIndoors = [](const MapGroup* group) { return !group->model.bIsOutside && group->IsFaded(); };
  // A cell whose sides all lie in its own room is on no border and counts as open, even if that
  // room is faded. With one side in an outdoor room, the same faded indoor room blocks it.
  return touched.size() > 1 && std::ranges::any_of(touched, isLockedIndoors);
}

// --- the ground's pictures

std::shared_ptr<Sprite> MapNavigationService::GetSpriteByCellPosition(Vec3Int cell, FloorLevel level) const {
  const FloorLayerController* ground = GetBackgroundLayer(level);
  return ground ? ground->GetSpriteByPosition(cell) : nullptr;
}

void MapNavigationService::AddSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell, FloorLevel level) {
  if (FloorLayerController* ground = GetBackgroundLayer(level)) ground->AddSprite(std::move(sprite), cell);
}

void MapNavigationService::ChangeSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell, FloorLevel level) {
  if (FloorLayerController* ground = GetBackgroundLayer(level)) ground->ChangeSprite(std::move(sprite), cell);
}

void MapNavigationService::RemoveSprite(Vec3Int cell, FloorLevel level) {
  if (FloorLayerController* ground = GetBackgroundLayer(level)) ground->RemoveSprite(cell);
}

}  // namespace lumora
