/*
 * Keeps the pictures of the ground, of modifier looks over it and of the editor's sheet in the
 * tiles of a tile map. Changes to the ground end in Paint, which flattens the cell, sets the
 * tile's picture and refreshes it. Looks are applied element by element, relative to a parent
 * cell. The editor's layer builds on the ground layer, mirrors its pictures in spriteList, fires
 * events and registers with the navigation for as long as it lives.
 */
#include "story/map/layers/sprite_layers.h"

#include "story/groundwork/services.h"
#include "story/map/layers/tiles.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"

namespace lumora {

// --- the ground

void FloorLayerController::OnInitialized() {
  // Turns the scene's plain tiles into BackgroundTiles; until then GetSpriteByPosition finds no
  // picture in them.
  for (const Vec3Int cell : GetTileMap().Cells()) GetOrCreateTile(cell);
}

void FloorLayerController::Paint(std::shared_ptr<Sprite> sprite, Vec3Int cell) {
  cell = Flat(cell);
  // Removing a picture where there is no tile must not create one.
  if (!sprite && !TileAt(cell)) return;
  BackgroundTile& tile = GetOrCreateTile(cell);
  tile.targetSprite = std::move(sprite);
  // A painted tile's colour belongs to its old picture and is not passed on to the new one.
  tile.tint = {};
  GetTileMap().RefreshTile(cell);
}

void FloorLayerController::AddSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell) { Paint(std::move(sprite), cell); }
void FloorLayerController::RemoveSpriteByPos(Vec3Int cell) { Paint(nullptr, cell); }

void FloorLayerController::ChangeSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell) {
  // Both calls are virtual, so the editor's layer keeps its cache in step. This variant of removal
  // fires no event there.
  RemoveSpriteByPos(cell);
  AddSprite(std::move(sprite), cell);
}

void FloorLayerController::ReplaceSprite(Vec3Int from, Vec3Int to) {
  // Held here before the source is cleared, so a move onto the same cell keeps the picture. An
  // empty source leaves the target as it is.
  const std::shared_ptr<Sprite> sprite = GetSpriteByPosition(Flat(from));
  if (!sprite) return;
  Paint(nullptr, from);
  Paint(sprite, to);
}

std::shared_ptr<Sprite> FloorLayerController::GetSpriteByPosition(Vec3Int cell) const {
  const BackgroundTile* tile = TileAt(cell);
  return tile ? tile->targetSprite : nullptr;
}

// --- looks over it

void FloorUpgradeLayerController::AddUpgradeSprite(const BaseObjectUpgradeModel& state, Vec3Int parentCell) {
  for (const MapModifierElementModel& element : state.complexView)
    GetOrCreateTile(parentCell + element.elementPosition).AddUpgradeSprite(element.elementSprite);
  GetTileMap().RefreshAllTiles();
}

void FloorUpgradeLayerController::RemoveUpgradeSprite(const BaseObjectUpgradeModel& state, Vec3Int parentCell) {
  for (const MapModifierElementModel& element : state.complexView)
    if (BackgroundTile* tile = TileAt(parentCell + element.elementPosition))
      tile->RemoveUpgradeSprite(element.elementSprite);
  GetTileMap().RefreshAllTiles();
}

void FloorUpgradeLayerController::RemoveModifierSprite(Vec3Int cell, MapModifier& modifier) {
  if (BackgroundTile* tile = TileAt(cell)) tile->modifiers.Remove(modifier);
}

// --- the editor's

void TemporaryModifyTemplateLayerController::OnInitialized() {
  FloorLayerController::OnInitialized();
  appServices->MapNavigation->RegisterEditorLayer(*this);
}

void TemporaryModifyTemplateLayerController::Destroyed() {
  // A layer that was never initialized has no services and was never registered.
  if (appServices) appServices->MapNavigation->DestroyEditorLayer(*this);
}

void TemporaryModifyTemplateLayerController::FillLayer(const std::vector<MapModifierElementModel>& elements) {
  GetTileMap().ClearAllTiles();
  for (const MapModifierElementModel& element : elements) AddSprite(element.elementSprite, element.elementPosition);
}

std::vector<MapModifierElementModel> TemporaryModifyTemplateLayerController::GetTileMapData() const {
  std::vector<MapModifierElementModel> elements;
  for (const Vec3Int cell : GetTileMap().Cells())
    if (auto sprite = GetSpriteByPosition(cell)) elements.push_back({cell, std::move(sprite)});
  return elements;
}

void TemporaryModifyTemplateLayerController::SetLimits(const std::vector<Vec3Int>& limits) {
  std::vector<Vec3Int> allowed = CellsSpanned({}, limits);
  for (const Vec3Int cell : GetTileMap().Cells()) {
    if (std::ranges::count(allowed, Flat(cell))) continue;
    BackgroundTile& tile = GetOrCreateTile(cell);
    tile.backgroundColor = BackgroundTile::EMPTY_COLOR;
    tile.targetSprite = nullptr;
  }
  // Done after the wipe: without limits all pictures go, even the one at the origin, and only then
  // is the origin marked.
  if (allowed.empty()) allowed.emplace_back();
  for (const Vec3Int cell : allowed) GetOrCreateTile(cell).backgroundColor = {0, 1, 0, 1};
  GetTileMap().RefreshAllTiles();
}

void TemporaryModifyTemplateLayerController::AddSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell) {
  FloorLayerController::AddSprite(sprite, cell);
  // The cache uses the flattened cell, while the event passes on the cell as it was given.
  spriteList[Flat(cell)] = sprite;
  OnSpriteAdded.Fire(cell, sprite);
}

void TemporaryModifyTemplateLayerController::RemoveSprite(Vec3Int cell) {
  RemoveSpriteByPos(cell);
  OnSpriteRemoved.Fire(cell);
}

void TemporaryModifyTemplateLayerController::RemoveSpriteByPos(Vec3Int cell) {
  FloorLayerController::RemoveSpriteByPos(cell);
  spriteList.erase(Flat(cell));
}

void TemporaryModifyTemplateLayerController::ReplaceSprite(Vec3Int from, Vec3Int to) {
  spriteList.erase(Flat(from));
  // Must come before the base call, which takes the picture from the source cell.
  if (const auto sprite = GetSpriteByPosition(Flat(from))) spriteList[Flat(to)] = sprite;
  FloorLayerController::ReplaceSprite(from, to);
}

}  // namespace lumora
