#pragma once
#include <optional>
#include <string_view>

#include "engine/objects/object.h"
#include "story/groundwork/map_kinds.h"

namespace lumora {

class BackgroundTile;
class TileMap;
class TileMapRenderer;
class UpgradableMapObject;
struct IServices;

// One kind of a floor's content, on the tile map of its object. Its floor initialises it.
class BaseLayerController : public Component {
 public:
  LayerType layerType = LayerType::Default;
  int layerSortingOrder = 0;  // for the objects that are placed on it

  void Initialize(IServices& services);
  void DestroyLayer();  // removes all tiles
  virtual void UpdateSortingOrder(FloorLevel) {}

  // --- places
  TileMap& GetTileMap() const;
  Vec3 GetCellSize() const;
  Vec3 GetHalfCellSize() const { return GetCellSize() / 2; }
  Vec3Int WorldToCell(Vec3 world) const;
  Vec3 WorldToCellInterpolated(Vec3 world) const;
  Vec3 CellToWorld(Vec3Int cell) const;
  Vec3 CellToWorldInterpolated(Vec3 cell) const;
  Vec3 WorldToLocal(Vec3 world) const;
  Vec3 LocalToWorld(Vec3 local) const;

  // --- content; each layer tells what these mean, and only those of objects heed the type
  virtual bool IsPositionAvailable(Vec3Int /*cell*/, ObjectType = ObjectType::Default) const { return false; }
  NeighboursStatus GetNeighboursStatus(Vec3Int cell, ObjectType type = ObjectType::Default) const;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 protected:
  virtual void InitializeTileMap();
  virtual void OnInitialized() {}
  virtual std::optional<bool> NeighbourRule(Vec3Int /*cell*/, ObjectType) const { return std::nullopt; }

  BackgroundTile* TileAt(Vec3Int cell) const;
  BackgroundTile& GetOrCreateTile(Vec3Int cell);
  std::vector<BackgroundTile*> MarkedTilesAround(Vec3Int cell) const;  // by the neighbour rule
  void SortAs(FloorLevel level, std::string_view kind);                // "Main" and "BG": "Main_BG_GENERATED"
  void HandSortingTo(UpgradableMapObject& object) const;

  IServices* appServices = nullptr;

 private:
  TileMapRenderer& GetRenderer() const;

  mutable Ref<TileMap> tileMap;
  bool isInitialized = false;
};

}  // namespace lumora
