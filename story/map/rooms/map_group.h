#pragma once
#include <memory>
#include <vector>

#include "story/map/objects/base_map_object.h"
#include "story/map/rooms/group_model.h"

namespace lumora {

class MapGroupStateMachine;
class UpgradableMapObject;
struct GroupPlaceholder;

// A room or an outdoor area, whose objects are its children:
//
//   {"class": "MapGroup", "localModel": {"id": "r01_hall", "positionX": 4, "positionY": 0, "groupParts": [[6, 4]]}}
class MapGroup final : public BaseMapObject,
                       public IUpgradableObjectParent,
                       public IActivatableObject,
                       public IUndoObject {
 public:
  GroupModel model;
  std::shared_ptr<MapGroupProgressModel> ProgressModel;  // null in an editor
  Ref<GroupPlaceholder> Placeholder;                     // while there is one, nobody can walk here

  void Activate(const GroupModel& data, std::shared_ptr<MapGroupProgressModel> progress, IServices& services);
  void DefaultActivate(IServices& services) override;  // at the cell under its object
  ISerializableModel& GetSerializableModel() override { return model; }

  // Locks or opens it. An opened room leaves the state Fade three seconds after its objects have come.
  void FadeGroup(bool faded);
  bool IsFaded() const { return ProgressModel && ProgressModel->IsFaded(); }
  GroupState State() const;
  Event<GroupState /*old*/, GroupState /*new*/> OnStateChangedAction;

  Vec3Int GetCellPosition() const override { return model.CellPosition(); }
  std::vector<Vec3Int> GetSizes() const;
  void RecalculateTiles();

  bool IsAccessToChildrenLocked() const override { return IsFaded(); }
  bool IsChildrenMustBeLocked() const override { return IsFaded(); }
  FloorLevelVisibility GetFloorLevelVisibility() const override { return model.floorLevelVisibility; }
  bool WasShownFromOutside() const override { return model.currentOutsideStatus == OutsideStatus::Outside; }
  bool IsOutdoorPreviewMode() const override { return outdoorPreviewMode; }
  Object& GetTransformForChildren() const override { return Owner(); }
  void SetCurrentOutsideStatus(OutsideStatus status);

  // --- for an editor
  void SetOutdoorPreviewMode(bool on);
  void SetAppServices(IServices& services) { appServices = &services; }
  void RecalculateCellPositionByWorldPosition();
  void RecalculateWorldPositionByCellPosition(Vec3Int cell, bool force);
  void OnMouseDragInEditor(Vec3Int cell);
  void OnMouseUpInEditor(Vec3Int cell);
  void RefreshMapGroup();
  void RemoveFromFloor();
  void RecalculateAlignmentInHierarchy();
  bool IsAllChildrenHidden() const;
  std::vector<std::array<Vec3, 4>> Outlines() const;  // of its parts, in the world
  void SaveObjectsToBundle(const std::string& bundle, const std::vector<UpgradableMapObject*>& objects) const;
  void SaveGroupsToBundle(const std::string& bundle, const std::vector<MapGroup*>& groups = {});  // none: itself
  void DefaultDeactivateByModel(const ISerializableModel& group) override;
  void DefaultActivateByModel(const ISerializableModel& group, IServices& services) override;

  std::shared_ptr<Sprite> GetPreview() const override { return nullptr; }
  void Destroy() override;

  void Describe(Fields& fields) override { fields("localModel", model); }
  void Update() override;
  void Destroyed() override;

 private:
  void Initialize();
  void Leave();
  void SetAnchor(Vec3Int cell);
  void ReplaceChildren();

  IServices* appServices = nullptr;
  std::shared_ptr<MapGroupStateMachine> stateMachine;
  Subscription changingGroup, changingFloor;
  bool outdoorPreviewMode = false;
};

}  // namespace lumora
