#include "story/objects/views/editor_previewers.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "engine/tiles/tile_map.h"
#include "story/shell/services.h"
#include "story/world/layers/sprite_layers.h"
#include "story/world/map_navigation.h"

namespace lumora {

void MapModifierEditorPreviewer::Initialize(IServices& services, UpgradableMapObject& modifier,
                                            const BaseObjectUpgradeModel& look, int order) {
  appServices = &services;
  object = modifier;
  stateId = look.id;
  Object& child = GetWorld().Create("LayerEditorPreview", &Owner());
  child.Add<TileMap>();
  child.Add<TileMapRenderer>().sortingOrder = order;
  layer = child.Add<TemporaryModifyTemplateLayerController>();
  layer->layerType = LayerType::Floor;
  layer->Initialize(services);
  layer->FillLayer(look.complexView);

  added = layer->OnSpriteAdded.On([this](Vec3Int cell, const std::shared_ptr<Sprite>& sprite) {
    if (!UpgradeModel()) return;
    auto& tiles = UpgradeModel()->complexView;
    const auto found = std::ranges::find(tiles, cell, &MapModifierElementModel::elementPosition);
    (found == tiles.end() ? tiles.emplace_back() : *found) = {cell, sprite};
  });
  removed = layer->OnSpriteRemoved.On([this](Vec3Int cell) {
    if (auto* painted = UpgradeModel())
      std::erase_if(painted->complexView, [&](const auto& tile) { return tile.elementPosition == cell; });
  });
}

BaseObjectUpgradeModel* MapModifierEditorPreviewer::UpgradeModel() const {
  return object ? const_cast<BaseObjectUpgradeModel*>(object->GetUpgradeModelById(stateId)) : nullptr;
}

bool MapModifierEditorPreviewer::TryActivate(const std::string& id) {
  if (!IsIdEqual(id)) return false;
  appServices->MapNavigation->RegisterEditorLayer(*layer);
  RefreshSize();
  return true;
}

void MapModifierEditorPreviewer::RefreshSize() { layer->SetLimits(object->model.complexSize); }

void MapModifierEditorPreviewer::SaveUpgrade(BaseObjectUpgradeModel& look) const {
  look.complexView = layer->GetTileMapData();
}

void MapModifierEditorPreviewer::UnregisterPreviewer() {
  added.End();
  removed.End();
  if (layer) appServices->MapNavigation->DestroyEditorLayer(*layer);
}

}  // namespace lumora
