/*
 * Shows the looks of a template in the editor and redraws them as it is edited. The object
 * previewers share one Initialize, which subscribes to edits, shows the first look and draws its
 * hit area; each kind decides how a look is shown, by picture, rig or the object's own view.
 * Modifiers work the other way round as well: tiles painted on their layer are written back into
 * the look. A separate component plays a modifier's upgrade and removes itself at the end.
 */
#include "story/map/editing/editor_previewers.h"

#include <algorithm>

#include "engine/geometry/collider.h"
#include "engine/objects/world.h"
#include "engine/rigs/rig_player.h"
#include "engine/tiles/tile_map.h"
#include "story/groundwork/game_config.h"
#include "story/groundwork/services.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/views/object_3d_view.h"

namespace lumora {

void ObjectEditorPreviewer::Initialize(IServices& services, UpgradableMapObject& edited) {
  appServices = &services;
  object = edited;
  edits = edited.OnUpdatedInEditor.On([this] {
    ShowEdited();
    DrawHitArea();
  });
  ShowFirst();
  DrawHitArea();
}

void ObjectEditorPreviewer::Draw(SpriteRenderer& renderer, std::shared_ptr<Sprite> sprite) const {
  renderer.sprite = std::move(sprite);
  renderer.SetMaterial(GameConfigOf(appServices).GetObjectDefaultMaterial(ObjectType::Default));
  renderer.sortingOrder = SORTING_ORDER;
}

void ObjectEditorPreviewer::DrawHitArea() {
  // The empty list is tested first, since Look(0) would throw on it.
  if (object->upgradeList.empty() || Look(0).paths.empty() || !HasHitArea()) return;
  if (!collider) collider = GetWorld().Create("HitArea", &Owner()).Add<PolygonCollider>();
  collider->paths = Look(0).paths;
}

// --- pictures and rigs

void MapObjectEditorPreviewer::ShowFirst() {
  // The children are made once and reused if the previewer is initialized again. SetPreview(0)
  // needs at least one look.
  if (!animation) animation = GetWorld().Create("AnimationPreview", &Owner()).Add<RigPlayer>();
  if (!picture) picture = GetWorld().Create("SpritePreview", &Owner()).Add<SpriteRenderer>();
  SetPreview(0);
}

void MapObjectEditorPreviewer::SetPreview(size_t look) {
  if (!DrawAnimation(Look(look), Look(look).idleAnimationName)) DrawSprite(Look(look).GetAnyStaticView());
}

bool MapObjectEditorPreviewer::DrawAnimation(const BaseObjectUpgradeModel& look, const std::string& name) {
  // Leaves before touching either child, so a look without this animation keeps what is on show,
  // and SetPreview knows to fall back to a picture.
  if (!look.IsAnimationValid(name)) return false;
  picture->Owner().SetActive(false);
  animation->Owner().SetActive(true);
  animation->SetRig(look.skeletonAnimationTemplate);
  animation->Play(0, name);
  return true;
}

void MapObjectEditorPreviewer::DrawSprite(std::shared_ptr<Sprite> sprite) {
  animation->Owner().SetActive(false);
  picture->Owner().SetActive(true);
  Draw(*picture, std::move(sprite));
}

void WallBlockerObjectEditorPreviewer::ShowFirst() {
  // A blocker may have no picture, and then no renderer is added at first. An edit draws in any
  // case, so taking the picture away clears it.
  if (object->GetPreview()) ShowEdited();
}

void WallBlockerObjectEditorPreviewer::ShowEdited() { Draw(Owner().GetOrAdd<SpriteRenderer>(), object->GetPreview()); }

// --- models

BaseObjectView& MapObject3DEditorPreviewer::ViewOf(size_t look) const {
  // Stands in for the model of an object that is on no map. Being static, it outlives a view that
  // may hold on to it.
  static const MapObjectModel unplaced;
  BaseObjectView& view = object->GetView();
  view.Initialize(Look(look), unplaced);
  return view;
}

void MapObject3DEditorPreviewer::SetPreview(size_t look) {
  if (!object->upgradeList.empty()) ViewOf(look).PlayDefaultView();
}

void MapObject3DEditorPreviewer::SetUpgadeEnd(size_t look) {
  SetPreview(look);
  object->GetView().PlayUpgradeAnimatedView(true);
}

void MapObject3DEditorPreviewer::StartInteraction(size_t look) {
  SetPreview(look);
  object->GetView().PlayInteractionStartView();
}

void ViewRenderModel3DEditorHelper::Initialize(ViewRenderModel3D& model) {
  viewRenderModel3D = model;
  isInitialized = true;
}

// --- modifiers

void MapModifierEditorPreviewer::Initialize(IServices& services, UpgradableMapObject& modifier,
                                            const BaseObjectUpgradeModel& look, int order) {
  appServices = &services;
  object = modifier;
  // Keeps the id and not the look itself: the list may grow and move its elements while the layer
  // is open.
  stateId = look.id;
  Object& child = GetWorld().Create("LayerEditorPreview", &Owner());
  child.Add<TileMap>();
  child.Add<TileMapRenderer>().sortingOrder = order;
  layer = child.Add<TemporaryModifyTemplateLayerController>();
  layer->layerType = LayerType::Floor;
  layer->Initialize(services);
  // Filled before the handlers below are set, or each tile would be written back into the very
  // list that is being read.
  layer->FillLayer(look.complexView);

  added = layer->OnSpriteAdded.On([this](Vec3Int cell, const std::shared_ptr<Sprite>& sprite) {
    if (!UpgradeModel()) return;
    auto& tiles = UpgradeModel()->complexView;
    // Holds one tile for each cell: painting (1, 1) twice replaces its sprite, and a new cell is
    // appended.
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
  // The limits are set on each activation, as the size may have changed since the layer was made.
  appServices->MapNavigation->RegisterEditorLayer(*layer);
  RefreshSize();
  return true;
}

void MapModifierEditorPreviewer::RefreshSize() { layer->SetLimits(object->model.complexSize); }

void MapModifierEditorPreviewer::SaveUpgrade(BaseObjectUpgradeModel& look) const {
  look.complexView = layer->GetTileMapData();
}

void MapModifierEditorPreviewer::UnregisterPreviewer() {
  // The handlers end before the layer goes, so that clearing it cannot erase the painted tiles
  // from the look.
  added.End();
  removed.End();
  if (layer) appServices->MapNavigation->DestroyEditorLayer(*layer);
}

void MapModifierEditorPreviewer::PlayPreviewAnimation(std::function<void()> done) {
  const BaseObjectUpgradeModel* const look = UpgradeModel();
  if (!look) return;
  // Placed under the parent and not under this object, so the animation does not depend on this
  // previewer staying alive. If the look is gone, nothing is made and the callback is not called.
  Object& stage = GetWorld().Create("AnimationPreview", Owner().Parent());
  stage.Add<MapModifierEditorAnimationPreviewer>().Initialize(*appServices, *look, object->model, std::move(done));
}

void MapModifierEditorAnimationPreviewer::Initialize(IServices& services, const BaseObjectUpgradeModel& look,
                                                     const MapObjectModel& model, std::function<void()> done) {
  OnAllAnimationCompleted = std::move(done);
  // Without a valid animation no tiles start, and the first Update finishes at once; the callback
  // comes from there, not from inside this call.
  if (look.IsAnimationValid(look.upgradeAnimationName))
    tiles.Play(Owner(), services, look, model,
               {.name = look.upgradeAnimationName, .isLoop = look.upgradeAnimationLoop});
}

void MapModifierEditorAnimationPreviewer::Update() {
  if (tiles.IsRunning()) return;
  // Moved to a local first, because DestroyNow takes this component with it and no member may be
  // read afterwards. The callback runs last and finds the stage already gone.
  const auto done = std::move(OnAllAnimationCompleted);
  GetWorld().DestroyNow(Owner());
  if (done) done();
}

}  // namespace lumora
