#pragma once
#include <memory>

#include "story/objects/upgradable_map_object.h"

// What shows one look of a template while it is edited.
namespace lumora {

class TemporaryModifyTemplateLayerController;

// None of these three draws anything yet.
struct ObjectEditorPreviewer : Component {
  virtual void Initialize(IServices&, UpgradableMapObject&) {}
};
struct MapObjectEditorPreviewer final : ObjectEditorPreviewer {};
struct MapObject3DEditorPreviewer final : ObjectEditorPreviewer {};
struct WallBlockerObjectEditorPreviewer final : ObjectEditorPreviewer {};

// Lets an author paint the tiles of one look of a modifier, on the layer of its child "LayerEditorPreview".
class MapModifierEditorPreviewer final : public Component {
 public:
  void Initialize(IServices& services, UpgradableMapObject& modifier, const BaseObjectUpgradeModel& look, int order);
  bool IsIdEqual(const std::string& id) const { return id == stateId; }
  bool TryActivate(const std::string& id);  // makes its layer the one that is painted on, if that is its look
  void RefreshSize();
  void SaveUpgrade(BaseObjectUpgradeModel& look) const;
  void UnregisterPreviewer();

 private:
  BaseObjectUpgradeModel* UpgradeModel() const;  // null once its look is gone

  IServices* appServices = nullptr;
  Ref<UpgradableMapObject> object;
  std::string stateId;
  Ref<TemporaryModifyTemplateLayerController> layer;
  Subscription added, removed;
};

}  // namespace lumora
