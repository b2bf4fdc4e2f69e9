#pragma once
#include <memory>
#include <variant>
#include <vector>

#include "engine/tiles/tile_map.h"
#include "story/map/layers/content_layers.h"

namespace lumora {

// Remembers what lies on its cell, and shows the first that it has of: the last upgrade sprite, the background sprite,
// the last room, the background colour. Refresh its cell after a change.
class BackgroundTile final : public Tile {
 public:
  static constexpr Color EMPTY_COLOR{0, 0, 0, 0};

  Vec3Int cellPosition;
  std::shared_ptr<Sprite> targetSprite;
  Color tint;  // of that
  Color backgroundColor = EMPTY_COLOR;
  std::shared_ptr<Sprite> emptySprite;  // carries a colour
  Pile<MapGroup> groups;
  Pile<MapObject> objects;
  Pile<MapModifier> modifiers;

  void AddUpgradeSprite(const std::shared_ptr<Sprite>& added);
  void RemoveUpgradeSprite(const std::shared_ptr<Sprite>& removed);
  void Clear();  // all but the two sprites

  MapObject* GetObject(ObjectType type) const;        // the first
  bool IsContainSprite(const Sprite& example) const;  // it shows one of the same texture

  // --- for an editor: these change `sprite` and `color` until the next redraw
  void EnableLightOfOccupation(bool on);  // red, if objects stand on it
  void HideFloor(bool hide) { sprite = hide ? nullptr : targetSprite; }

  TileData GetTileData(Vec3Int cell) override;  // redraws

 private:
  std::vector<std::shared_ptr<Sprite>> upgradeSprites;
};

// One cell of an editor's palette, which shows its share of the last thing that lies on it. Unused in this game.
class PaletteTile final : public Tile {
 public:
  using Thing = std::variant<std::shared_ptr<Sprite>, Ref<MapObject>, Ref<MapModifier>>;

  PaletteTile(Vec3Int cell, Vec3Int pivot) : cellPosition(cell), pivotPosition(pivot) {}
  const Vec3Int cellPosition, pivotPosition;

  void AddObject(const Thing& thing);
  void RemoveObject(const Thing& thing);  // and draws
  void DrawTile();                        // keeps its sprite when the thing has none for this cell

  const std::vector<Thing>& GetObjects() const { return targetObjectList; }
  MapObject* GetMapObject() const;  // the last of each kind
  MapModifier* GetMapModifier() const;

 private:
  std::vector<Thing> targetObjectList;
};

}  // namespace lumora
