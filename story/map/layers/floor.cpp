/*
 * Sets up one floor: finds the layers below it, initialises them, files them by type and enters
 * the floor into the navigation service. The typed getters then find a layer through GetLayer().
 * Taking the floor out again has one path, Destroyed(), used both by deactivation and by the end
 * of the component.
 */
#include "story/map/layers/floor.h"

#include "engine/draw/renderers.h"
#include "engine/objects/template.h"
#include "story/groundwork/services.h"
#include "story/map/layers/content_layers.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/map_navigation.h"
#include "story/map/walking/physics_layer.h"

namespace lumora {

void FloorModel::Describe(Fields& fields) {
  fields("id", id);
  fields("floorLevel", floorLevel);
  fields("aboveFloorVisibility", aboveFloorVisibility);
  fields("bellowFloorVisibility", bellowFloorVisibility);
}

int FloorModel::GetHashString() const {
  // The enums go in by name, so their numbers do not matter. A new field has to be added here as
  // well, or changes to it leave the hash as it was.
  return HashOf({id, NameOfKind(floorLevel), NameOfKind(aboveFloorVisibility), NameOfKind(bellowFloorVisibility)});
}

void FloorContainer::Describe(Fields& fields) {
  fields(FLOOR_LIST_PROPERTY_NAME, floorList);
  fields(FLOOR_TEMPLATE_PROPERTY_NAME, floorTemplate);
}

void FloorController::Describe(Fields& fields) {
  fields("localModel", model);
  fields("groupsContainer", groupsContainer);
}

void FloorController::DefaultActivate(IServices& services) {
  appServices = &services;
  // A second activation starts afresh; of two layers of one type the one found later stays.
  layers.clear();
  for (BaseLayerController* layer : Owner().All<BaseLayerController>()) {
    layer->Initialize(services);
    RegisterLayer(*layer);
  }
  // Comes after the loop, so that the floor has its layers when the service gets it.
  services.MapNavigation->RegisterFloor(*this);
  UpdateSortingLayers();
}

void FloorController::DefaultActivateByModel(const ISerializableModel& floor, IServices& services) {
  model = dynamic_cast<const FloorModel&>(floor);
  DefaultActivate(services);
}

void FloorController::DefaultDeactivateByModel(const ISerializableModel& floor) {
  // The model is set first, since DestroyFloor() is handed the floor with it. The component stays,
  // so DestroyFloor() may be called again when that is destroyed.
  model = dynamic_cast<const FloorModel&>(floor);
  Destroyed();
}

void FloorController::Destroyed() {
  if (appServices) appServices->MapNavigation->DestroyFloor(*this);
}

void FloorController::UpdateSortingLayers() {
  for (BaseLayerController* layer : Owner().All<BaseLayerController>()) layer->UpdateSortingOrder(model.floorLevel);
}

void FloorController::SetVisibilityInEditor(bool visible) {
  visibleInEditor = visible;
  for (Renderer* renderer : Owner().All<Renderer>()) renderer->SetEnabled(visible);
}

BaseLayerController* FloorController::GetLayer(LayerType type) const {
  const auto found = layers.find(type);
  // Null too if the layer was destroyed after it had been registered.
  return found == layers.end() ? nullptr : found->second.Get();
}

FloorLayerController* FloorController::BackgroundLayer() const {
  return GetLayer<FloorLayerController>(LayerType::Floor);
}
FloorUpgradeLayerController* FloorController::BackgroundUpgradeLayer() const {
  return GetLayer<FloorUpgradeLayerController>(LayerType::FloorUpgrade);
}
PhysicsLayerController* FloorController::PhysicsLayer() const {
  return GetLayer<PhysicsLayerController>(LayerType::Physics);
}
GroupLayerController* FloorController::GroupLayer() const { return GetLayer<GroupLayerController>(LayerType::Group); }
ObjectLayerController* FloorController::ObjectLayer() const {
  return GetLayer<ObjectLayerController>(LayerType::Object);
}
CarpetLayerController* FloorController::CarpetLayer() const {
  return GetLayer<CarpetLayerController>(LayerType::Carpet);
}
MapModifierLayerController* FloorController::ModifierLayer() const {
  return GetLayer<MapModifierLayerController>(LayerType::Modifier);
}
ObjectLayerController* FloorController::GetLayerForObject(ObjectType type) const {
  // Carpets have a layer of their own, so a query for the objects of a cell leaves out the carpet
  // below them.
  return type == ObjectType::Carpet ? CarpetLayer() : ObjectLayer();
}

}  // namespace lumora
