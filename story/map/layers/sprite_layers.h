#pragma once
#include <map>
#include <memory>
#include <vector>

#include "story/map/layers/layer.h"

// The layers that show pictures, cell by cell.
namespace lumora {

class MapModifier;
class Sprite;
struct BaseObjectUpgradeModel;
struct MapModifierElementModel;

// The ground; a scene paints it with the patches of its tile map. Every cell is available, and a neighbour is marked
// where it has a picture.
class FloorLayerController : public BaseLayerController {
 public:
  virtual void AddSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell);
  void ChangeSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell);
  virtual void RemoveSprite(Vec3Int cell) { RemoveSpriteByPos(cell); }
  virtual void RemoveSpriteByPos(Vec3Int cell);
  virtual void ReplaceSprite(Vec3Int from, Vec3Int to);  // moves it

  std::shared_ptr<Sprite> GetSpriteByPosition(Vec3Int cell) const;
  std::vector<BackgroundTile*> GetNeighbours(Vec3Int cell) const { return MarkedTilesAround(cell); }

  bool IsPositionAvailable(Vec3Int, ObjectType = {}) const override { return true; }
  void UpdateSortingOrder(FloorLevel level) override { SortAs(level, "BG"); }

 protected:
  void OnInitialized() override;

 private:
  std::optional<bool> NeighbourRule(Vec3Int cell, ObjectType) const override { return !!GetSpriteByPosition(cell); }
  void Paint(std::shared_ptr<Sprite> sprite, Vec3Int cell);
};

// The tiles of a modifier's look, over the ground.
class FloorUpgradeLayerController final : public BaseLayerController {
 public:
  void AddUpgradeSprite(const BaseObjectUpgradeModel& state, Vec3Int parentCell);
  void RemoveUpgradeSprite(const BaseObjectUpgradeModel& state, Vec3Int parentCell);
  void RemoveModifierSprite(Vec3Int cell, MapModifier& modifier);
};

// Where an editor paints a modifier's tiles. It is the ground of the floor Editor; a cell with a tile is available.
class TemporaryModifyTemplateLayerController final : public FloorLayerController {
 public:
  void FillLayer(const std::vector<MapModifierElementModel>& elements);  // in place of its tiles; the cache grows
  std::vector<MapModifierElementModel> GetTileMapData() const;
  const std::map<Vec3Int, std::shared_ptr<Sprite>>& GetSpriteCache() const { return spriteList; }
  // Marks in green what these sizes span from the origin, or else the origin, and wipes what lies outside.
  void SetLimits(const std::vector<Vec3Int>& limits);

  Event<Vec3Int, const std::shared_ptr<Sprite>&> OnSpriteAdded;
  Event<Vec3Int> OnSpriteRemoved;  // by RemoveSprite only

  void AddSprite(std::shared_ptr<Sprite> sprite, Vec3Int cell) override;
  void RemoveSprite(Vec3Int cell) override;
  void RemoveSpriteByPos(Vec3Int cell) override;
  void ReplaceSprite(Vec3Int from, Vec3Int to) override;
  bool IsPositionAvailable(Vec3Int cell, ObjectType = {}) const override { return TileAt(cell); }
  void Destroyed() override;

 private:
  void OnInitialized() override;

  std::map<Vec3Int, std::shared_ptr<Sprite>> spriteList;
};

}  // namespace lumora
