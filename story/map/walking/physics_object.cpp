#include "story/map/walking/physics_object.h"

#include "base/zembla_logger.h"
#include "engine/geometry/collider.h"
#include "engine/navigation/navigation.h"
#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/factory_service.h"
#include "story/map/objects/map_object.h"
#include "story/map/rooms/map_group.h"
#include "story/map/rooms/placeholders.h"
#include "story/map/walking/physics_layer.h"

namespace lumora {
namespace {

// A question to a mesh that has changed makes it anew, so all ends ask in one frame and move in the next. None asks
// while its room is locked: the nearest free ground would lie outside.
Routine SnapLinkEnd(Ref<Object> end, Ref<MapGroup> room) {
  constexpr float searchRadius = 50, nearEnough = 0.01f;
  while (room && room->Placeholder) co_await NextFrame();
  for (int frame = 0; frame < 3; ++frame) co_await NextFrame();  // for the room's objects to come
  const auto ground = end->GetWorld().Use<Navigation>().Nearest(end->Position(), searchRadius);
  co_await NextFrame();
  if (ground && (*ground - end->Position()).Length() > nearEnough) end->SetPosition(*ground);
}

}  // namespace

void PhysicsObject::Initialize(IServices& services, PhysicsLayerController& layer, MapObject& object) {
  appServices = &services;
  physicLayer = layer;
  mapObject = object;
  Keep(object.OnMapObjectDestroyed.On([this] { FactoryService::Destroy(this); }));
  Keep(object.OnMapObjectShifted.On([this] {
    if (physicLayer) Owner().SetPosition(physicLayer->CellToWorld(mapObject->model.cellPosition));
  }));
  RefreshObstacle();
}

void PhysicsObject::Initialize(IServices& services, PhysicsLayerController& layer, GroupPlaceholder& placeholder) {
  appServices = &services;
  physicLayer = layer;
  Keep(placeholder.OnPlaceholderRemoved.On([this] { FactoryService::Destroy(this); }));
}

void PhysicsObject::RefreshObstacle() {
  if (!mapObject || !physicLayer) return;
  Owner().SetPosition(physicLayer->CellToWorld(Flat(mapObject->model.cellPosition)));

  Vec2 centre;
  Rect box;  // always holds the origin
  const auto* outline = mapObject->Owner().Get<PolygonCollider>();
  if (outline && !outline->paths.empty()) {
    const std::vector<Vec2>& points = outline->paths.front();
    for (const Vec2 point : points) {
      const float up = std::abs(point.y);
      const Vec2 onGround = Vec2{up + point.x / 2, up - point.x / 2} * outline->Owner().LocalScale().XY();
      centre += onGround / points.size();
      box = box.With({onGround.x, onGround.y, 0, 0});
    }
  }
  SetMeshPosition({centre.x, 0, centre.y});
  SetMeshScale(box == Rect() ? Vec3() : Vec3(box.width, 1, box.height));
}

void PhysicsObject::SetMeshPosition(Vec3 local) {
  if (meshObject) meshObject->SetLocalPosition(local);
}

void PhysicsObject::SetMeshScale(Vec3 local) {
  if (meshObject) meshObject->SetLocalScale(local);
}

void PhysicsObject::EnableSceneObject(bool blocks) {
  if (meshObject) meshObject->SetActive(blocks);
}

void PhysicsObject::CreateDoorWalkLinks(const MapObjectModel& door) {
  const Vec3Int size = door.GetFlippedSize();
  const Vec3Int side = MapNavigationService::ConvertInteractionPointToCellOffset(door.GetInteractionPoint());
  const Vec3Int across{side.x * size.x, side.y * size.y};
  const Vec3 half = physicLayer->CellToWorld(size) * Vec3(0.5f, 0, 0.5f);
  const auto endAt = [&](Vec3Int cell) { return LinkEnd{cell, door.floorLevel, half}; };
  CreateWalkLink(endAt(door.cellPosition + across), endAt(door.cellPosition - across));
}

void PhysicsObject::CreateStairsWalkLinks(const StairsObject& stairs) {
  const MapNavigationService& map = *appServices->MapNavigation;
  const auto [first, last] = stairs.FindFirstAndLastSplineLocalPoints();
  const LinkEnd start{map.WorldToCell(first), stairs.model.floorLevel},
      end{map.WorldToCell(last), stairs.model.teleportationLevel};
  if (map.GetFloor(end.floor) && map.GetGroupByPosition(end.cell, end.floor)) return CreateWalkLink(start, end);
  ZemblaLogger::LogError("Can't find group for destination floor point. Object name [" + stairs.Owner().name + "]");
}

void PhysicsObject::CreateWalkLink(const LinkEnd& start, const LinkEnd& end) {
  NavLink& link = Owner().GetOrAdd<NavLink>();
  link.cost = 0;
  link.start = CreateLinkEnd(START_WALK_LINK_SCENE_OBJECT_NAME, start);
  link.end = CreateLinkEnd(END_WALK_LINK_SCENE_OBJECT_NAME, end);
}

Object& PhysicsObject::CreateLinkEnd(const char* name, const LinkEnd& end) {
  const MapNavigationService& map = *appServices->MapNavigation;
  Object& point = GetWorld().Create(name, &Owner());
  point.SetPosition(map.GetPhysicsLayer(end.floor).CellToWorld(end.cell) + end.offset);
  Run([point = Ref(point), room = Ref(map.GetGroupByPosition(end.cell, end.floor))] {
    return SnapLinkEnd(point, room);
  });
  return point;
}

void PhysicsObjectForTileMap::Init(Vec3Int cell, const PhysicsLayerController& layer) {
  Owner().SetPosition(layer.CellToWorld(cell));
  Owner().GetOrAdd<NavObstacle>().size = {layer.GetCellSize().x, 1, layer.GetCellSize().y};
}

}  // namespace lumora
