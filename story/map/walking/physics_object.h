#pragma once
#include "engine/geometry/vec3int.h"
#include "engine/objects/object.h"
#include "story/groundwork/map_kinds.h"

// What stands in people's way on a floor's physics layer.
namespace lumora {

class MapObject;
class PhysicsLayerController;
class StairsObject;
struct GroupPlaceholder;
struct IServices;
struct MapObjectModel;

// The obstacle of a map object or a locked room, which it goes away with; for a door or stairs also the way through.
// Its "meshObject" is a child with a NavObstacle of size 1.
class PhysicsObject final : public Component {
 public:
  static constexpr const char *START_WALK_LINK_SCENE_OBJECT_NAME = "StartWalkLinke",
                              *END_WALK_LINK_SCENE_OBJECT_NAME = "EndWalkLink";

  Ref<Object> meshObject;

  void Initialize(IServices& services, PhysicsLayerController& layer, MapObject& object);
  void Initialize(IServices& services, PhysicsLayerController& layer, GroupPlaceholder& placeholder);

  void RefreshObstacle();  // to its object's cell and outline
  void SetMeshPosition(Vec3 local);
  void SetMeshScale(Vec3 local);
  void EnableSceneObject(bool blocks);

  // The way is there at once. An end that lies on no free ground moves to the nearest within a few frames, or once its
  // room has been opened.
  void CreateDoorWalkLinks(const MapObjectModel& door);
  void CreateStairsWalkLinks(const StairsObject& stairs);

  void Describe(Fields& fields) override { fields("meshObject", meshObject); }

 private:
  struct LinkEnd {
    Vec3Int cell;
    FloorLevel floor;
    Vec3 offset{};  // from its corner
  };
  void CreateWalkLink(const LinkEnd& start, const LinkEnd& end);
  Object& CreateLinkEnd(const char* name, const LinkEnd& end);

  IServices* appServices = nullptr;
  Ref<PhysicsLayerController> physicLayer;
  Ref<MapObject> mapObject;
};

// The obstacle of one blocked tile.
struct PhysicsObjectForTileMap final : Component {
  void Init(Vec3Int cell, const PhysicsLayerController& layer);
};

}  // namespace lumora
