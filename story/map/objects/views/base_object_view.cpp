/*
 * Keeps what the views of map objects share: the current look and model, the services, and the
 * sorting values. Effects are passed on to virtual hooks that do nothing in the base class.
 * Services, model and look are held as plain pointers, so they must outlive their use here.
 */
#include "story/map/objects/views/base_object_view.h"

#include "engine/objects/world.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/services.h"

namespace lumora {

// Falls back at each missing link, so callers can read settings without checking for null.
const GameConfigModel& GameConfigOf(const IServices* services) {
  static const GameConfigModel none;
  return services && services->Config && services->Config->gameConfig ? *services->Config->gameConfig : none;
}

void BaseObjectView::Activate(IServices& services, const MapObjectModel& model, OutdoorStateMachine& outdoors) {
  appServices = &services;
  targetModel = &model;
  outdoorController = &outdoors;
}

void BaseObjectView::Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model) {
  // Going from look A to B leaves A in prevUpdateId; initializing B again makes both ids B.
  prevUpdateId = std::exchange(updateId, look.id);
  upgradeModel = &look;
  targetModel = &model;
}

Object& BaseObjectView::CreateChildSceneObject(std::string name) const {
  return GetWorld().Create(std::move(name), &Owner());
}

void BaseObjectView::PlayFadeEffect(float fadeValue) {
  SetupEffectProperty(GameConfigModel::FADE_PROPERTY_NAME, Clamp01(fadeValue));
}

void BaseObjectView::StopFadeEffect() { StopEffectProperty(GameConfigModel::FADE_PROPERTY_NAME); }

void BaseObjectView::PlaySelectionEffect() { SetupEffectMaterial(Config().mapObjectSelectMaterial); }

void BaseObjectView::SetSortingLayer(SortingLayer layer, int order) {
  currentSortingLayerID = layer;
  currentSortingOrder = order;
  OnSetSortLayer.Fire(layer, order);
}

}  // namespace lumora
