#pragma once
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/objects/views/base_object_view.h"

namespace lumora {

// One stay of a map object in one state; what it listens to ends with it. As it is, it is the state Default, which
// shows the current look and wants to be left.
class AbstractObjectState {
 public:
  explicit AbstractObjectState(ObjectStateData& data)
      : data(data), object(data.targetObject), view(data.view), upgradeModel(&object.CurrentLook()) {}
  virtual ~AbstractObjectState() = default;

  virtual void StartState() { Show(*upgradeModel); }
  virtual void ProcessState() { MarkExit(true); }
  virtual void EndState() {}

  bool IsReadyForExit() const { return isReadyForExit; }
  void MarkExit(bool value) { isReadyForExit = value; }

 protected:
  void Show(const BaseObjectUpgradeModel& look) { view.Initialize(look, object.model); }
  void EnableWalkAreaCollider(bool on);
  void RebuildHitArea();  // if the look has one
  float FrameTime() const;

  ObjectStateData& data;
  UpgradableMapObject& object;
  BaseObjectView& view;
  const BaseObjectUpgradeModel* upgradeModel;  // the look that it began with

 private:
  bool isReadyForExit = false;
};

}  // namespace lumora
