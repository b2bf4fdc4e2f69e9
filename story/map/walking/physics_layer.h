#pragma once
#include <memory>
#include <vector>

#include "story/map/layers/layer.h"

namespace lumora {

class MapGroup;
class MapObject;
class NavSurface;
class NpcPhysicsController;
class NpcView;
class PhysicsObject;
class Template;
struct GroupPlaceholder;

// The hidden ground of a floor, on which people's bodies walk around obstacles. Its object has a grid of its own, flat
// in x and z. All that it makes lies below its tile map, and goes when it is initialised again.
class PhysicsLayerController final : public BaseLayerController {
 public:
  static constexpr float Z_DEPTH_MULTIPLIER = 100;  // from one floor's height down to the next higher one's

  NpcPhysicsController& AddNpc(NpcView& npc);  // at the corner of the person's cell
  void BindNpcToLayer(NpcPhysicsController& body);

  PhysicsObject* CreateMapObjectObstacle(MapObject& object);  // null for one that wants none
  std::vector<PhysicsObject*> CreateGroupPlaceholderObstacles(GroupPlaceholder& placeholder,
                                                              const std::vector<Vec3Int>& sizes, Vec3Int cell);
  void CreateTileObstacle(Vec3Int cell);
  void ClearTileObastacles();

  // Unless the scene gives it a `navigationMesh`, one can walk wherever its floor has rooms.
  void SetRooms(const std::vector<MapGroup*>& rooms);

  void UpdateSortingOrder(FloorLevel level) override;
  void Describe(Fields& fields) override;

 private:
  void InitializeTileMap() override;
  template <class T>
  T& Make(const std::shared_ptr<Template>& source);  // without one, a bare object
  Vec2 Extent(Vec3Int size) const;                   // along x and z

  Ref<NavSurface> navigationMesh;
  std::shared_ptr<Template> objectTemplate, playerTemplate;
};

// For an editor, on a tile map: makes an obstacle of every cell that shows something. Unused in this game.
struct TileMapPhysicsConnector final : Component {
  Ref<PhysicsLayerController> physicsLayer;

  void GenerateObstacles();
  void ClearObstacles();
  void Describe(Fields& fields) override;
};

}  // namespace lumora
