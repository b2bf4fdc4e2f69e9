#pragma once
#include <utility>

#include "story/map/objects/upgradable_map_object.h"

// The kinds of map objects. All but "id", "floorLevel" and one look may be left out:
//
//   {"class": "MapObject",
//    "localModel": {"id": "sofa", "floorLevel": "Main", "cellPosition": [4, 2], "size": [2, 1], "type": "Chair",
//                   "interactionPoint": "DownRight", "availableForInteraction": true, "shouldGenerateObstacle": true},
//    "upgradeData": [{"id": "worn", "insideSpriteSet": {"staticView": "sofa/worn"}},
//                    {"id": "soft", "parentStateId": "worn", "uiView": "sofa/soft", "paths": [[[0, 0], ...]], ...},
//                    {"id": "royal", "parentStateId": "worn", "stateIndex": 1, ...}],
//    "bubbleTarget": "Bubble", "UpgradeObjectEndEvent": [":ParticlesActivatorOnUpgrade.OnUpgradeComplete"]}
//
// An obstacle has the shape of the PolygonCollider beside it, as it is after the flip; without one it blocks nothing.
// Doors and stairs lead somewhere only if they generate an obstacle.
namespace lumora {

class PhysicsObject;
enum class ObjectState;

// Shows a picture or a rig for each look.
class MapObject : public UpgradableMapObject {
 public:
  // --- requests to its machine; false: not now
  bool TryInteract();
  bool StopInteract();
  bool SetAnimationState(const std::string& name);
  bool SetAnimationState(int number);
  bool ResetAnimation();
  Event<ObjectState> OnStateChangedAction;

  PhysicsObject* PhysicsObstacle() const;  // null when it generates none
  void UpdateToModel() override;
  std::shared_ptr<Sprite> GetPreview() const override;

  void FindPlace() override;
  void LeavePlace() override;
  void OnMouseUpInEditor(Vec3Int cell) override;
  void Destroyed() override;

 protected:
  void Initialize() override;
  void Unregister() override;
  BaseObjectView& AddView() override;
  virtual std::shared_ptr<MapObjectStateMachine> MakeStateMachine();
  virtual void CreateWalkLinks(PhysicsObject&) {}

 private:
  Ref<PhysicsObject> physicsObstacle;
};

// Each look is a template, "stateViewTemplate3D".
class MapObject3D final : public MapObject {
 public:
  std::shared_ptr<Sprite> GetPreview() const override { return model.object3dPreviewSprite; }
  void CheckContent(ContentCheck& check) const override;

 private:
  BaseObjectView& AddView() override;
  std::shared_ptr<MapObjectStateMachine> MakeStateMachine() override;
};

// People pass it along its "interactionPoint". It opens only while it is "availableForInteraction".
class DoorObject final : public MapObject {
 public:
  bool OpenDoor() { return TryInteract(); }
  bool CloseDoor() { return StopInteract(); }
  std::shared_ptr<Sprite> GetPreview() const override;

 private:
  BaseObjectView& AddView() override;
  void CreateWalkLinks(PhysicsObject& obstacle) override;
};

class WindowObject final : public MapObject {
 public:
  bool OpenDoor() { return TryInteract(); }
  bool CloseDoor() { return StopInteract(); }

 private:
  BaseObjectView& AddView() override;
};

// Leads along the Spline beside it, from its own floor to its "teleportationLevel".
class StairsObject final : public MapObject {
 public:
  Vec3 GetInteractionWorldPosition(FloorLevel targetLevel) const override;
  FloorLevel GetAvailableInteractionFloorLevel(FloorLevel targetLevel) const override;
  std::vector<Vec3> FindAllSplineWorldPoints() const;
  std::pair<Vec3, Vec3> FindFirstAndLastSplineLocalPoints() const;  // of the world too, with the object's own z

  void CheckContent(ContentCheck& check) const override;

 private:
  void CreateWalkLinks(PhysicsObject& obstacle) override;
};

class WallBlockerObject final : public MapObject {
 public:
  std::shared_ptr<Sprite> previewSprite;
  std::shared_ptr<Sprite> GetPreview() const override { return previewSprite; }
  void Describe(Fields& fields) override;

 private:
  BaseObjectView& AddView() override;
};

// Lays the tiles of each look's "complexView" over the ground.
class MapModifier final : public UpgradableMapObject {
 public:
  const std::vector<MapModifierElementModel>& GetComplexView() const { return upgradeList.at(0).complexView; }
  std::shared_ptr<Sprite> GetPreview() const override { return GetStatePreview(0); }

  void FindPlace() override;
  void LeavePlace() override;
  void ForceCreate() override {}  // it always has a record
  void SwitchStateForEditing(const std::string& stateId) const { OnUpgradeSelectedInEditor.Fire(stateId); }
  Event<const std::string&> OnUpgradeSelectedInEditor;
  void Disabled() override;

 private:
  void Initialize() override;
  void Unregister() override;
  BaseObjectView& AddView() override;
};

}  // namespace lumora
