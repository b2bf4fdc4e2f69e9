#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/drawable.h"
#include "engine/objects/bound_event.h"
#include "story/map/objects/base_map_object.h"
#include "story/map/objects/object_models.h"
#include "story/map/objects/upgrade_tree.h"

namespace lumora {

class BaseObjectView;
class MapObjectStateMachine;
class OutdoorStateMachine;
class UpgradeObjectProcess;
struct IUpgradableObjectParent;

struct UpgradeObjectEventModel {
  const BaseObjectUpgradeModel& ObjectUpgradeModel;
  bool IsUpgrade;  // else a change of skin
};
using UpgradeObjectEvent = BoundEvent<const UpgradeObjectEventModel&>;

// An animation that the story asks for by its number.
struct MapObjectAnimationData {
  int Number = 0;
  std::string Name;
  std::string Animation;  // the `Name` of one of a look's `customAnimations`, or a state of a 3D object's animator
  bool IsLooped = false;
  void Describe(Fields& fields);
};

// A thing on a map that shows one of its looks. It is inert until it is activated; from then on its state machine
// decides what its view does. map_object.h has the kinds, and shows a document.
class UpgradableMapObject : public BaseMapObject, public UpgradeTree, public IActivatableObject, public IUndoObject {
 public:
  MapObjectModel model;
  std::vector<MapObjectAnimationData> mapObjectAnimationData;
  Ref<Object> BubbleTarget, FountainTarget;  // may be empty

  // --- each may be repeated, and starts a new state machine. Without progress it has its first look.
  void Activate(const MapObjectModel& data, std::shared_ptr<MapObjectProgressModel> progress, IServices& services);
  void DefaultActivate(IServices& services) override;
  void DefaultActivateByModel(const ISerializableModel& data, IServices& services) override;
  std::shared_ptr<MapObjectProgressModel> NewProgress() const;  // at its first look

  IServices* AppServices() const { return appServices; }  // null until it is activated
  ISerializableModel& GetSerializableModel() override { return model; }
  Vec3Int GetCellPosition() const override { return model.cellPosition; }
  void Destroy() override;

  Event<> OnUpdate;  // whether it is seen from outside may have changed
  Event<> OnCLick;
  void NotifyOnClick() const { OnCLick.Fire(); }
  Event<> OnMapObjectDestroyed, OnMapObjectShifted;

  // --- changing the look; its machine acts at its next step
  bool TryChangeSkin(std::shared_ptr<UpgradeObjectProcess> process);  // to show what the player browses
  void UpgradeToState(int stateIndex, bool currentStateIsParent);
  void UpgradeEndState(const BaseObjectUpgradeModel& state);
  UpgradeObjectEvent UpgradeObjectBeginEvent, UpgradeObjectEndEvent;
  void SetHidden(HiddenState state);  // is saved, and holds until the next upgrade or change of skin
  bool IsHidden() const;              // by that, or else by its look

  MapObjectStateMachine* StateMachine() const { return stateMachine.get(); }  // null until it is activated
  void UpdateStateMachine();                                                  // one step, now
  const MapObjectAnimationData* GetAnimationData(int number) const;

  // --- its view
  BaseObjectView& GetView();  // the one of its scene object, or else a new one for its kind
  OutdoorStateMachine& OutdoorController();
  void HideObject(bool hidden);
  void SetSortingLayer(SortingLayer layer, int order);
  virtual void UpdateToModel();
  std::shared_ptr<Sprite> GetStatePreview(int position) const override;

  // --- its room
  void BindToParent(IUpgradableObjectParent& room);
  void BindToParent(Object& floor);
  bool IsUpgradableObjectFaded() const;
  bool IsParrentGroupHidden() const;
  bool IsOutdoorPreviewMode() const;
  bool IsUpgradableObjectShownFromOutside() const;
  bool IsUpgradableObjectLocked() const { return false; }
  void UpdateBorderValue();

  // --- where a person goes to use it
  virtual Vec3 GetInteractionWorldPosition(FloorLevel targetLevel) const;
  virtual FloorLevel GetAvailableInteractionFloorLevel(FloorLevel) const { return model.floorLevel; }

  // --- for an editor
  virtual void ForceCreate();  // a blank record and new progress
  void UpdateModel() {}        // before its record is written
  void DefaultDeactivateByModel(const ISerializableModel&) override;
  virtual void OnMouseUpInEditor(Vec3Int cell);
  void UpdateObjectAfterEditorsChanges() const { OnUpdatedInEditor.Fire(); }
  Event<> OnUpdatedInEditor;
  std::shared_ptr<Sprite> GetPlaceholderSprite() const;
  Vec3 GetPlaceholderCoordinate() const { return Owner().LocalPosition(); }
  virtual void FindPlace() = 0;  // enters it into its room and its floor's layer, by its record
  virtual void LeavePlace() = 0;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void LateUpdate() override;
  void Destroyed() override;

 protected:
  virtual void Initialize() = 0;
  virtual void Unregister() = 0;
  virtual BaseObjectView& AddView() = 0;
  void InitializeView();
  void StartStateMachine(std::shared_ptr<MapObjectStateMachine> machine);
  BaseObjectUpgradeModel* CurrentState() { return const_cast<BaseObjectUpgradeModel*>(GetCurrentStateUpgradeModel()); }

  IServices* appServices = nullptr;
  std::shared_ptr<MapObjectStateMachine> stateMachine;

 private:
  void EndStateMachine();
  void Bind(IUpgradableObjectParent* room, Object& parent);

  Ref<BaseObjectView> view;
  std::shared_ptr<OutdoorStateMachine> outdoorController;
  Ref<IUpgradableObjectParent> upgradableObjectParent;
  Subscription modelUpdates, parentUpdates;
  std::vector<Subscription> neighbours;
  Matrix lastPlace;
  bool isUpgrade = false;
};

}  // namespace lumora
