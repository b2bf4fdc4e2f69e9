#include "story/objects/views/base_object_view.h"

#include "story/shell/config_service.h"
#include "story/shell/services.h"

namespace lumora {

void BaseObjectView::Activate(IServices& services, const MapObjectModel& model, OutdoorStateMachine& outdoors) {
  appServices = &services;
  targetModel = &model;
  outdoorController = &outdoors;
}

void BaseObjectView::Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model) {
  prevUpdateId = std::exchange(updateId, look.id);
  upgradeModel = &look;
  targetModel = &model;
}

void BaseObjectView::PlayFadeEffect(float fadeValue) {
  SetupEffectProperty(GameConfigModel::FADE_PROPERTY_NAME, Clamp01(fadeValue));
}

void BaseObjectView::StopFadeEffect() { StopEffectProperty(GameConfigModel::FADE_PROPERTY_NAME); }

void BaseObjectView::PlaySelectionEffect() {
  const auto& config = appServices->Config;
  if (config && config->gameConfig) SetupEffectMaterial(config->gameConfig->mapObjectSelectMaterial);
}

void BaseObjectView::SetSortingLayer(SortingLayer layer, int order) {
  currentSortingLayerID = layer;
  currentSortingOrder = order;
  OnSetSortLayer.Fire(layer, order);
}

}  // namespace lumora
