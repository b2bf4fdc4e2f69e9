#include "story/map/walking/physics_layer.h"

#include "engine/navigation/navigation.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/tiles/tile_map.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"
#include "story/map/walking/npc_physics_controller.h"
#include "story/map/walking/physics_object.h"

namespace lumora {

void PhysicsLayerController::Describe(Fields& fields) {
  BaseLayerController::Describe(fields);
  fields("navigationMesh", navigationMesh);
  fields("objectTemplate", objectTemplate);
  fields("playerTemplate", playerTemplate);
}

void PhysicsLayerController::InitializeTileMap() {
  GetTileMap().ClearAllTiles();
  const Object& ground = GetTileMap().Owner();
  for (auto* obstacle : ground.All<PhysicsObject>(Include::Inactive)) GetWorld().Destroy(obstacle->Owner());
  for (auto* body : ground.All<NpcPhysicsController>(Include::Inactive)) GetWorld().Destroy(body->Owner());
}

void PhysicsLayerController::UpdateSortingOrder(FloorLevel level) {
  Owner().SetLocalPosition({0, -Z_DEPTH_MULTIPLIER * (static_cast<float>(level) + 1), 0});
}

void PhysicsLayerController::SetRooms(const std::vector<MapGroup*>& rooms) {
  if (navigationMesh) return;
  std::vector<Rect>& areas = GetTileMap().Owner().GetOrAdd<NavSurface>().areas;
  areas.clear();
  for (const MapGroup* room : rooms) {
    for (const Vec3Int size : room->GetSizes()) {
      const Vec2 from = Extent(room->GetCellPosition()), to = from + Extent(size);
      areas.push_back(Rect{from.x, from.y}.With({to.x, to.y}));
    }
  }
}

Vec2 PhysicsLayerController::Extent(Vec3Int size) const { return size.ToVec3().XY() * GetCellSize().XY(); }

template <class T>
T& PhysicsLayerController::Make(const std::shared_ptr<Template>& source) {
  Object& ground = GetTileMap().Owner();
  return (source ? GetWorld().Clone(source->Top(), &ground) : GetWorld().Create("Body", &ground)).GetOrAdd<T>();
}

// --- people

NpcPhysicsController& PhysicsLayerController::AddNpc(NpcView& npc) {
  auto& body = Make<NpcPhysicsController>(playerTemplate);
  body.Owner().SetPosition(CellToWorld(appServices->MapNavigation->WorldToCell(npc.Owner().Position())));
  body.Owner().SetRotation({});
  body.Owner().SetLocalScale(npc.Owner().LocalScale());
  body.Initialize(*appServices, *this, npc.model);
  return body;
}

void PhysicsLayerController::BindNpcToLayer(NpcPhysicsController& body) {
  body.Owner().SetParent(&GetTileMap().Owner(), Placement::World);
}

// --- obstacles

PhysicsObject* PhysicsLayerController::CreateMapObjectObstacle(MapObject& object) {
  if (!object.model.shouldGenerateObstacle) return nullptr;
  auto& obstacle = Make<PhysicsObject>(objectTemplate);
  obstacle.Owner().name = "P_" + object.Owner().name;
  obstacle.Initialize(*appServices, *this, object);
  return &obstacle;
}

std::vector<PhysicsObject*> PhysicsLayerController::CreateGroupPlaceholderObstacles(GroupPlaceholder& placeholder,
                                                                                    const std::vector<Vec3Int>& sizes,
                                                                                    Vec3Int cell) {
  std::vector<PhysicsObject*> obstacles;
  for (const Vec3Int size : sizes) {
    auto& obstacle = Make<PhysicsObject>(objectTemplate);
    obstacle.Initialize(*appServices, *this, placeholder);
    obstacle.Owner().name = "P_Collider_" + std::to_string(obstacles.size());
    obstacle.Owner().SetPosition(CellToWorld(Flat(cell)));
    const Vec2 extent = Extent(size);
    obstacle.SetMeshPosition({extent.x / 2, 0, extent.y / 2});
    obstacle.SetMeshScale({std::abs(extent.x), 1, std::abs(extent.y)});
    obstacles.push_back(&obstacle);
  }
  return obstacles;
}

void PhysicsLayerController::CreateTileObstacle(Vec3Int cell) {
  GetWorld().Create("Tile Obstacle", &GetTileMap().Owner()).Add<PhysicsObjectForTileMap>().Init(cell, *this);
}

void PhysicsLayerController::ClearTileObastacles() {
  for (auto* obstacle : GetTileMap().Owner().All<PhysicsObjectForTileMap>(Include::Inactive))
    GetWorld().DestroyNow(obstacle->Owner());
}

void TileMapPhysicsConnector::Describe(Fields& fields) { fields("PhysicsLayerController", physicsLayer); }

void TileMapPhysicsConnector::GenerateObstacles() {
  const TileMap* painted = Owner().Get<TileMap>();
  if (!physicsLayer || !painted) return;
  const auto isInReach = [](int at) { return at >= -1000 && at < 1000; };
  for (const Vec3Int cell : painted->Cells())
    if (isInReach(cell.x) && isInReach(cell.y) && cell.z == 0 && painted->Shown(cell).sprite)
      physicsLayer->CreateTileObstacle(cell);
}

void TileMapPhysicsConnector::ClearObstacles() {
  if (physicsLayer) physicsLayer->ClearTileObastacles();
}

}  // namespace lumora
