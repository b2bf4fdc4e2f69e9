#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "base/event.h"
#include "base/ordered_map.h"
#include "engine/objects/alive.h"
#include "story/groundwork/map_kinds.h"

namespace lumora {

class BackgroundTile;
class BaseLayerController;
class FloorController;
class FloorLayerController;
class MapGroup;
class MapModifier;
class MapObject;
class NpcPhysicsController;
class NpcView;
class Object;
class ObjectLayerController;
class PhysicsLayerController;
class PhysicsObject;
class Sprite;
class UpgradableMapObject;
class WorldService;

// Answers by cell and floor, and converts between three spaces: cells; the "world" of the picture, whose diamonds all
// floors share; and the hidden "physics" layers on which people walk, flat in x and z, each floor at its own y.
//
// Whatever is not found is null. To name a floor that the map lacks throws std::invalid_argument, unless said
// otherwise.
class MapNavigationService {
 public:
  explicit MapNavigationService(std::shared_ptr<WorldService> worldService);
  ~MapNavigationService();

  // --- floors
  void RegisterFloor(FloorController& floor);  // takes the place of one of its level
  void DestroyFloor(FloorController& floor);
  FloorController* GetFloor(FloorLevel level) const;  // may be null
  FloorController& GetLastAvailableFloor() const;
  std::vector<FloorLevel> FindAvailableFloors() const;  // as they came; never the editor's
  BaseLayerController* GetLayerController(FloorLevel level, LayerType type) const;
  FloorLayerController* GetBackgroundLayer(FloorLevel level) const;  // null without that floor
  PhysicsLayerController& GetPhysicsLayer(FloorLevel level) const;
  FloorLevel GetHighestFloorLevel(Vec3Int cell) const;  // that has a room there; else Main
  FloorLevel GetHighestFloorLevel(Vec3 world) const { return GetHighestFloorLevel(WorldToCell(world)); }

  bool SetMainCharacterFloorLevel(FloorLevel level);  // false: it was that one
  FloorLevelVisibility GetFloorLevelVisibility(FloorLevel currentGroupFloorLevel) const;

  // --- places
  Vec3Int WorldToCell(Vec3 world) const;
  Vec3 WorldToCellInterpolated(Vec3 world) const;
  Vec3 CellToWorld(Vec3Int cell) const;  // its lowest corner
  Vec3 CellToWorldInterpolated(Vec3 cell) const;
  Vec3 CellCenterToWorld(Vec3Int cell) const;  // that corner and half a cell of the physics layer
  Vec3 GetCellSize() const;
  Vec3 ConvertPositionFromPhysicsToGameLayer(Vec3 physics, FloorLevel level) const;
  Vec3 ConvertPositionFromGameToPhysicsLayer(Vec3 world, FloorLevel level) const;
  static Quaternion GetIsometricWorldRotation();  // turns a model of the physics layer into the picture
  static Vec3Int ConvertInteractionPointToCellOffset(InteractionPointType side);
  static Vec3Int ConvertInteractionPointToCellOffset(NeighbourPointType side);
  static std::array<Vec3Int, 8> GetNeighboursCellPositionFromIsoTo2D(Vec3Int cell) { return NeighboursOf(cell); }

  // --- rooms
  void AddMapGroup(MapGroup& group);
  void RefreshMapGroup(MapGroup& group);
  void RemoveMapGroup(MapGroup& group);  // its floor may be gone
  void AlignGroupInHierarchy(MapGroup& group);
  MapGroup* GetGroupByPosition(Vec3Int cell, FloorLevel level) const;
  MapGroup* GetGroupByPosition(Vec3Int cell) const;  // on the first floor that has one
  MapGroup* GetGroupByPositionWithExclusion(Vec3Int cell, FloorLevel excluded) const;
  // In a room and under no object. False on a floor that the map lacks.
  bool IsFloorPositionValid(FloorLevel level, Vec3Int cell) const;
  bool IsFloorPositionValid(FloorLevel level, Vec3 world) const {
    return IsFloorPositionValid(level, WorldToCell(world));
  }
  // Whether a cell borders on no room at all, or on a border with a locked one. `listening` is filled anew, so that the
  // action hears the changes of state of the neighbouring indoor rooms.
  bool CalculateBlockedStatus(Vec3Int cell, FloorLevel level,
                              const std::function<void(GroupState, GroupState)>& fadeGroupStatusAction,
                              std::vector<Subscription>& listening) const;

  // --- objects
  void ReparentUpgradableObject(UpgradableMapObject& object);  // to its room or else its floor, and onto its cell
  void FindPlaceForObject(MapObject& object);                  // that, and into its layer
  void FindPlaceForObject(MapModifier& modifier);
  void RemoveObject(MapObject& object);  // for these two the floor may be gone
  void RemoveModifier(MapModifier& modifier);

  // The topmost of the layer Object or Modifier; the first of a type.
  UpgradableMapObject* GetObjectByCellPosition(Vec3Int cell, LayerType layer, FloorLevel level) const;
  UpgradableMapObject* GetObjectByCellPosition(Vec3Int cell, ObjectType type, FloorLevel level) const;
  std::vector<MapObject*> FindObjectsByCellPosition(Vec3Int cell, FloorLevel level) const;  // no carpets
  // The first that is a T, in the order of ObjectType, the modifier last.
  template <class T = UpgradableMapObject>
  T* GetUpgradableObjectByPosition(Vec3Int cell, FloorLevel level) const {
    for (auto* object : StackedOn(cell, level, true))
      if (auto* found = dynamic_cast<T*>(object)) return found;
    return nullptr;
  }
  // For the type Floor true where there is ground; for all others true where there is no such object.
  NeighboursStatus GetNeighboursStatus(Vec3Int cell, ObjectType type, FloorLevel level) const;
  std::vector<MapObject*> GetNeighbours(Vec3Int cell, ObjectType type, FloorLevel level) const;

  // --- walking; the points are of the world
  NpcPhysicsController& CreatePhysicsPlayer(NpcView& npc, FloorLevel level);
  PhysicsObject* CreatePhysicsObstacle(MapObject& object);              // null for one that wants none
  std::vector<PhysicsObject*> CreatePhysicsObstacles(MapGroup& group);  // for its placeholder
  MapObject* FindObjectOnPath(Vec3 start, Vec3 end, ObjectType type) const;
  MapObject* FindClosestStairs(Vec3 start, Vec3 end) const;  // start by their first point, end by their last

  // --- the editor's floor
  void RegisterEditorLayer(BaseLayerController& layer);
  void DestroyEditorLayer(BaseLayerController& layer);
  Object* GatActiveTileMapTarget() const;

  // --- unused in this game
  Vec3 WorldToLocal(Vec3 world) const;
  Vec3 LocalToWorld(Vec3 local) const;
  void RemoveObjectByPosition(UpgradableMapObject& object);  // destroys it
  bool IsPositionFree(Vec3Int cell, ObjectType type, FloorLevel level) const;
  bool IsObjectExistInPosition(Vec3Int cell, const UpgradableMapObject* object) const;
  // Goes round through all that is stacked on a cell, on all floors.
  UpgradableMapObject* GetUpgradableObjectByOrder(Vec3Int cell, const UpgradableMapObject* previous) const;
  std::vector<BackgroundTile*> GetNeighbourTiles(Vec3Int cell, FloorLevel level) const;
  // The ground's pictures. Nothing happens where there is no such floor or layer.
  std::shared_ptr<Sprite> GetSpriteByCellPosition(Vec3Int cell, FloorLevel level) const;
  void AddSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell, FloorLevel level);
  void ChangeSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell, FloorLevel level);
  void RemoveSprite(Vec3Int cell, FloorLevel level);

 private:
  FloorController& Floor(FloorLevel level) const;
  BaseLayerController& Grid() const;
  ObjectLayerController& LayerFor(ObjectType type, FloorLevel level) const;
  std::vector<UpgradableMapObject*> StackedOn(Vec3Int cell, FloorLevel level, bool byType) const;

  const std::shared_ptr<WorldService> worldService;
  OrderedMap<FloorLevel, Ref<FloorController>> floors;
  FloorLevel mainCharacterFloorLevel = FloorLevel::Editor;
};

// What an editor holds of it, with floors of its own. Unused in this game.
struct EditorMapNavigationService {
  std::shared_ptr<MapNavigationService> mapNavigationService;
  OrderedMap<FloorLevel, Ref<FloorController>> floors;
};

}  // namespace lumora
