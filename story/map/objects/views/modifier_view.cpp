/*
 * Shows a floor modifier in two ways: at rest as a tile map, and in motion as one rig player per
 * tile. PlayAnimation() has TileAnimations create the players, whose completed events count down a
 * shared number; Update() watches for the end, clears the players and only then reports it. The
 * tile map is created by the first PlayTileMap(), so the methods that touch it have to cope with
 * its absence.
 */
#include "story/map/objects/views/modifier_view.h"

#include <map>

#include "engine/objects/world.h"
#include "engine/rigs/rig_player.h"
#include "engine/tiles/tile_map.h"
#include "story/groundwork/game_config.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/object_parts.h"
#include "story/map/objects/views/render_models.h"
#include "story/map/objects/views/rig_utils.h"
#include "story/map/objects/views/tile_animation.h"

namespace lumora {

void TileAnimations::Play(Object& parent, IServices& services, const BaseObjectUpgradeModel& look,
                          const MapObjectModel& model, const Request& request) {
  Stop();
  const AnimationSettingsModel& settings = look.upgradeAnimationSettings;
  const auto material = GameConfigOf(&services).GetObjectDefaultMaterial(model.type);
  const auto pattern = TileAnimationService::CalculateAnimationPattern(look.complexView, model);
  std::map<const Sprite*, std::shared_ptr<Rig>> dressed;
  for (const MapModifierElementModel& element : look.complexView) {
    // Tiles with the same picture share one rig, so ten tiles with two pictures need two copies at
    // most. The copy is needed because replacing an attachment in the template would change it for
    // its other users too.
    std::shared_ptr<Rig>& rig = dressed[element.elementSprite.get()];
    if (!rig) {
      rig = settings.isReplaceAttachment ? look.skeletonAnimationTemplate->Copy() : look.skeletonAnimationTemplate;
      if (settings.isReplaceAttachment)
        RigUtils::ReplaceAttachmentToSpriteByName(*rig, element.elementSprite, settings.skinName,
                                                  settings.attachmentName, material);
    }
    // These tiles are separate objects, so the flip is applied to each cell: (2, 1) becomes (1,
    // 2).
    const Vec3Int cell = element.GetElementPosition(model.flip);
    Object& tile = parent.GetWorld().Create(
        "AnimationPlayer_(" + std::to_string(cell.x) + ", " + std::to_string(cell.y) + ", 0)", &parent);
    const MapNavigationService& map = *services.MapNavigation;
    // Subtracting the place of cell zero leaves an offset from the parent, whatever the origin of
    // the map.
    tile.SetLocalPosition(map.CellToWorld(cell) - map.CellToWorld({}));
    RigPlayer& player = tile.Add<RigPlayer>();
    player.SetRig(rig);
    player.skin = settings.skinName;
    RigRenderer& renderer = player.GetRenderer();
    renderer.SetMaterial(material);
    renderer.sortingLayer = request.layer;
    renderer.SetEnabled(false);  // until its turn
    renderer.sortingOrder = ANIMATION_TILE_SORTING_ORDER;

    const auto entry = player.Play(request.trackIndex, request.name, request.isLoop);
    entry->delay = pattern.GetDelay(cell);
    tile.Add<AnimationViewController>().Initialize(player, entry);
    // The handler captures this, so the TileAnimations must stay at the same address while its
    // tiles play.
    tiles.push_back({player, entry->completed.On([this](RigEntry&) { --running; })});
  }
  running = tiles.size();
}

void TileAnimations::Stop() {
  running = 0;
  // The list is emptied before anything is destroyed, so code that runs during the destruction
  // finds no half-removed tiles. A player may already be gone, hence the check.
  for (const Playing& tile : std::exchange(tiles, {}))
    if (tile.player) tile.player->GetWorld().Destroy(tile.player->Owner());
}

void MapModifierView::PlayTileMap() {
  if (!tileMap || !tileMapRenderer) {
    Object& grid = CreateChildSceneObject("Tiles");
    tileMap = grid.Add<TileMap>();
    tileMapRenderer = grid.Add<TileMapRenderer>();
    tileMapRenderer->sortingLayer = GetSortingLayerID();
    tileMapRenderer->sortingOrder = DEFAULT_SORTING_ORDER;
    // HideView() may have been called before there was a grid; the flag carries its wish over.
    grid.SetActive(!isViewHidden);
  }
  // Cells go in unflipped, because UpdateToModel() flips the grid as a whole; GetElementPosition()
  // here would flip them twice.
  for (const MapModifierElementModel& element : upgradeModel->complexView)
    tileMap->SetTile(element.elementPosition, std::make_shared<Tile>(element.elementSprite));
  StopEffectMaterial();
  UpdateToModel(*targetModel);
}

void MapModifierView::UpdateToModel(const MapObjectModel& model) {
  if (tileMap) SetFlipOf(tileMap->Owner(), model.flip);
}

void MapModifierView::SetSortingLayer(SortingLayer layer, int order) {
  BaseObjectView::SetSortingLayer(layer, order);
  if (tileMapRenderer) tileMapRenderer->sortingLayer = layer;
}

void MapModifierView::HideView(bool hidden) {
  isViewHidden = hidden;
  if (tileMap) tileMap->Owner().SetActive(!hidden);
}

// Without a tile map the view counts as hidden, even after HideView(false).
bool MapModifierView::IsViewHidden() const { return !tileMap || !tileMap->Owner().IsActive(); }

void MapModifierView::PlayAnimation(int trackIndex, const std::string& name, bool isLoop) {
  // Reports completion at once, before returning, so a caller waiting for the event isn't left
  // hanging. The check also ensures that there is a rig, which TileAnimations::Play() uses without
  // testing.
  if (!upgradeModel->IsAnimationValid(name)) return OnAnimationCompleteAction.Fire();
  animations.Play(Owner(), *appServices, *upgradeModel, *targetModel, {trackIndex, name, isLoop, GetSortingLayerID()});
}

void MapModifierView::Update() {
  if (!animations.HasEnded()) return;
  // Stops before firing, since a listener may start the next animation from within the event and a
  // later stop would remove it.
  StopAnimation();
  OnAnimationCompleteAction.Fire();
}

void MapModifierView::SetupEffectMaterial(const std::shared_ptr<Material>& material) {
  if (tileMapRenderer) tileMapRenderer->SetMaterial(material);
}

void MapModifierView::StopEffectMaterial() {
  if (targetModel) SetupEffectMaterial(Config().GetObjectDefaultMaterial(targetModel->type));
}

void MapModifierView::SetupEffectProperty(std::string_view name, float value) {
  if (name != GameConfigModel::FADE_PROPERTY_NAME || !Config().mapObjectFadetMaterial) return;
  // The material in the config is shared, so the fade is written to a copy, made once and reused
  // for later values.
  if (!cachedEffectMaterial) cachedEffectMaterial = Config().mapObjectFadetMaterial->Copy();
  cachedEffectMaterial->properties.numbers[std::string(name)] = value;
  SetupEffectMaterial(cachedEffectMaterial);
}
}  // namespace lumora
