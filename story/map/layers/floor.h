#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "story/map/layers/layer.h"
#include "story/map/map_models.h"

namespace lumora {

class CarpetLayerController;
class FloorLayerController;
class FloorUpgradeLayerController;
class GroupLayerController;
class MapModifierLayerController;
class ObjectLayerController;
class PhysicsLayerController;
class Template;

struct FloorModel : ISerializableModel {
  static constexpr std::string_view FLOOR_LEVEL_PROPERTY_NAME = "floorLevel";

  std::string id;
  FloorLevel floorLevel = FloorLevel::Main;
  // How the other floors show while the main character is on this one.
  FloorLevelVisibility aboveFloorVisibility{}, bellowFloorVisibility{};

  void Describe(Fields& fields);
  std::string GetGUID() const override { return id; }
  std::shared_ptr<ISerializableModel> GetClone() const override { return std::make_shared<FloorModel>(*this); }
  int GetHashString() const override;
};

// One floor of a map, with its layers below it. The template "Map/Floor" has them all.
class FloorController final : public Component, public IActivatableObject, public IUndoObject {
 public:
  FloorModel model;

  // Each initialises the layers, and enters the floor into the navigation service.
  void DefaultActivate(IServices& services) override;
  void DefaultActivateByModel(const ISerializableModel& floor, IServices& services) override;
  void DefaultDeactivateByModel(const ISerializableModel& floor) override;
  ISerializableModel& GetSerializableModel() override { return model; }

  // --- layers; null for one that it lacks, std::bad_cast for one of another class
  BaseLayerController* GetLayer(LayerType type) const;
  template <class T>
  T* GetLayer(LayerType type) const {
    BaseLayerController* layer = GetLayer(type);
    return layer ? &dynamic_cast<T&>(*layer) : nullptr;
  }
  FloorLayerController* BackgroundLayer() const;
  FloorUpgradeLayerController* BackgroundUpgradeLayer() const;
  PhysicsLayerController* PhysicsLayer() const;
  GroupLayerController* GroupLayer() const;
  ObjectLayerController* ObjectLayer() const;
  CarpetLayerController* CarpetLayer() const;
  MapModifierLayerController* ModifierLayer() const;
  ObjectLayerController* GetLayerForObject(ObjectType type) const;

  void RegisterLayer(BaseLayerController& layer) { layers[layer.layerType] = layer; }
  void DestroyLayer(BaseLayerController& layer) { layers.erase(layer.layerType); }
  bool IsContainLayer(LayerType type) const { return GetLayer(type); }
  void UpdateSortingLayers();

  Object& GroupContainer() const { return groupsContainer ? *groupsContainer : Owner(); }  // its rooms' parent

  bool VisibleInEditor() const { return visibleInEditor; }
  void SetVisibilityInEditor(bool visible);  // switches all renderers below

  void Describe(Fields& fields) override;
  void Destroyed() override;

 private:
  IServices* appServices = nullptr;
  Ref<Object> groupsContainer;
  std::map<LayerType, Ref<BaseLayerController>> layers;
  bool visibleInEditor = true;
};

// What an editor's floor tools keep. Unused in this game.
struct FloorContainer final : Component {
  static constexpr const char *FLOOR_LIST_PROPERTY_NAME = "floorList", *FLOOR_TEMPLATE_PROPERTY_NAME = "floorTemplate";
  std::vector<FloorModel> floorList;
  std::shared_ptr<Template> floorTemplate;
  void Describe(Fields& fields) override;
};

// Which floors an editor shows:  world.Use<VisibleFloorUtils>()
// Unused in this game.
class VisibleFloorUtils {
 public:
  explicit VisibleFloorUtils(World&) {}
  void SetFloorVisibilty(bool all, FloorLevel level) { isVisibleAllFloorLayers = all, currentFloorLevel = level; }
  bool IsAllFloorVisible() const { return isVisibleAllFloorLayers; }
  bool IsFloorLayerVisible(FloorLevel level) const { return isVisibleAllFloorLayers || level == currentFloorLevel; }
  FloorLevel GetCurrentFloorLevel() const { return isVisibleAllFloorLayers ? FloorLevel::Main : currentFloorLevel; }

 private:
  bool isVisibleAllFloorLayers = true;
  FloorLevel currentFloorLevel = FloorLevel::Main;
};

}  // namespace lumora
