/*
 * Works out what a map cell shows from the things that lie on it. A background tile gathers
 * sprites, rooms and colours, and GetTileData picks among them at redraw, storing the chosen
 * sprite and colour in the tile, so that later questions about it see what was last drawn. The
 * palette tile keeps one list of mixed things and draws by the last of them alone.
 */
#include "story/map/layers/tiles.h"

#include "story/map/objects/map_object.h"
#include "story/map/rooms/map_group.h"

namespace lumora {

void BackgroundTile::AddUpgradeSprite(const std::shared_ptr<Sprite>& added) {
  if (!std::ranges::count(upgradeSprites, added)) upgradeSprites.push_back(added);
}

void BackgroundTile::RemoveUpgradeSprite(const std::shared_ptr<Sprite>& removed) {
  std::erase(upgradeSprites, removed);
}

void BackgroundTile::Clear() {
  groups = {};
  objects = {};
  modifiers = {};
  upgradeSprites.clear();
  backgroundColor = EMPTY_COLOR;
}

MapObject* BackgroundTile::GetObject(ObjectType type) const { return FirstOfType(objects, type); }

// Compares textures, not sprites, and against what is drawn now, which may be an upgrade sprite
// instead of targetSprite.
bool BackgroundTile::IsContainSprite(const Sprite& example) const {
  return sprite && sprite->texture == example.texture;
}

void BackgroundTile::EnableLightOfOccupation(bool on) {
  const bool isOccupied = objects.Top();
  if (isOccupied)
    color = on ? Color{1, 0, 0, 1} : backgroundColor;
  else
    backgroundColor = EMPTY_COLOR;
  sprite = isOccupied && on ? emptySprite : targetSprite;
}

TileData BackgroundTile::GetTileData(Vec3Int) {
  const auto show = [this](const std::shared_ptr<Sprite>& shown, Color as) {
    return TileData{sprite = shown, color = as};
  };
  // The last sprite added wins: after A and B, B is shown, and once B is removed the next redraw
  // brings back A. The background's tint is not applied to it.
  if (!upgradeSprites.empty()) return show(upgradeSprites.back(), {});
  if (targetSprite) return show(targetSprite, tint);
  if (const MapGroup* group = groups.Top()) return show(group->model.currentSprite, group->model.currentColor);
  return show(backgroundColor == EMPTY_COLOR ? nullptr : emptySprite, backgroundColor);
}

// --- the palette

void PaletteTile::AddObject(const Thing& thing) {
  if (!std::ranges::count(targetObjectList, thing)) targetObjectList.push_back(thing);
}

void PaletteTile::RemoveObject(const Thing& thing) {
  std::erase(targetObjectList, thing);
  DrawTile();
}

void PaletteTile::DrawTile() {
  if (targetObjectList.empty()) return;
  const Thing& last = targetObjectList.back();
  // Places are relative to the pivot: cell (4, 5) with pivot (3, 5) looks for the modifier's
  // element at (1, 0).
  const Vec3Int offset = cellPosition - pivotPosition;
  if (const auto* picture = std::get_if<std::shared_ptr<Sprite>>(&last)) {
    sprite = *picture;
  } else if (const auto* object = std::get_if<Ref<MapObject>>(&last)) {
    // The preview is drawn by the pivot's cell alone, so that an object over several cells does
    // not repeat its picture in each.
    if (*object && Flat(offset) == Vec3Int()) sprite = (*object)->GetPreview();
  } else if (const auto& modifier = std::get<Ref<MapModifier>>(last); modifier && !modifier->upgradeList.empty()) {
    for (const MapModifierElementModel& element : modifier->GetComplexView())
      if (element.elementPosition == offset) sprite = element.elementSprite;
  }
}

template <class T>
static T* LastOnPalette(const std::vector<PaletteTile::Thing>& things) {
  T* last = nullptr;
  for (const auto& thing : things)
    if (const auto* found = std::get_if<Ref<T>>(&thing); found && *found) last = found->Get();
  return last;
}

MapObject* PaletteTile::GetMapObject() const { return LastOnPalette<MapObject>(targetObjectList); }
MapModifier* PaletteTile::GetMapModifier() const { return LastOnPalette<MapModifier>(targetObjectList); }

}  // namespace lumora
