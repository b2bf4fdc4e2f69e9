/*
 * Ties one layer of a floor to the tile map on or below its object and gives derived layers their
 * common ground. Initialize stores the services, guards against a second start and then calls the
 * hook OnInitialized. Conversions between places and access to tiles go through GetTileMap.
 * Content lives in BackgroundTile objects, into which GetOrCreateTile turns plain painted tiles on
 * demand. Both neighbour queries rest on NeighbourRule, which a derived layer overrides.
 */
#include "story/map/layers/layer.h"

#include <utility>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "story/groundwork/config_service.h"
#include "story/groundwork/services.h"
#include "story/map/layers/tiles.h"
#include "story/map/objects/upgradable_map_object.h"

namespace lumora {

// Of all that stands on them; the painted ground stays.
static void EmptyTiles(TileMap& map) {
  for (const Vec3Int cell : map.Cells())
    if (auto* tile = map.GetTile<BackgroundTile>(cell)) tile->Clear();
  map.RefreshAllTiles();
}

void BaseLayerController::Describe(Fields& fields) {
  fields("layerType", layerType);
  fields("layerSortingOrder", layerSortingOrder);
}

void BaseLayerController::CheckContent(ContentCheck& check) const {
  if (!Owner().InChildren<TileMap>(Include::Inactive)) check.Refuse(*this, "a layer needs a TileMap");
}

void BaseLayerController::Initialize(IServices& services) {
  // A reload makes the map's services anew, and then starts every layer again.
  if (!appServices)
    Keep(services.OnInitializationComplete.On([this](IServices&) {
      // Resetting the flag here lets the Initialize that follows a reload pass without the error.
      if (std::exchange(isInitialized, false)) EmptyTiles(GetTileMap());
    }));
  // Set before the hook runs, because GetOrCreateTile takes the empty sprite from the services.
  appServices = &services;
  InitializeTileMap();
  OnInitialized();
}

void BaseLayerController::InitializeTileMap() {
  // The first call only sets the flag. A repeated one logs and empties the tiles, and Initialize
  // still goes on to OnInitialized.
  if (!std::exchange(isInitialized, true)) return;
  ZemblaLogger::LogError("Initialisation of LayerController called, but it is already initialized");
  EmptyTiles(GetTileMap());
}

void BaseLayerController::DestroyLayer() { GetTileMap().ClearAllTiles(); }

// --- places

TileMap& BaseLayerController::GetTileMap() const {
  // Looked up on first use and then kept. The dereference relies on CheckContent, which refuses a
  // layer without a TileMap.
  if (!tileMap) tileMap = Owner().InChildren<TileMap>(Include::Inactive);
  return *tileMap;
}

Vec3 BaseLayerController::GetCellSize() const { return GetTileMap().GetGrid().cellSize; }
Vec3Int BaseLayerController::WorldToCell(Vec3 world) const { return GetTileMap().WorldToCell(world); }
Vec3 BaseLayerController::WorldToCellInterpolated(Vec3 world) const {
  return GetTileMap().WorldToCellInterpolated(world);
}
Vec3 BaseLayerController::CellToWorld(Vec3Int cell) const { return GetTileMap().CellToWorld(cell); }
Vec3 BaseLayerController::CellToWorldInterpolated(Vec3 cell) const {
  return GetTileMap().CellToWorldInterpolated(cell);
}
Vec3 BaseLayerController::WorldToLocal(Vec3 world) const { return GetTileMap().Owner().ToLocal(world); }
Vec3 BaseLayerController::LocalToWorld(Vec3 local) const { return GetTileMap().Owner().ToWorld(local); }

// --- content

NeighboursStatus BaseLayerController::GetNeighboursStatus(Vec3Int cell, ObjectType type) const {
  NeighboursStatus status{};
  // The cell itself is asked first, only to learn whether the layer has a rule. Without one the
  // flags stay zero; with one, it must give a value for the neighbours too, as they are
  // dereferenced unchecked.
  if (!NeighbourRule(cell, type).has_value())
    ZemblaLogger::LogError("BaseLayerController doesn't have tiles and neighbors");
  else
    std::ranges::transform(NeighboursOf(cell), status.begin(),
                           [&](Vec3Int next) { return *NeighbourRule(next, type); });
  return status;
}

BackgroundTile* BaseLayerController::TileAt(Vec3Int cell) const { return GetTileMap().GetTile<BackgroundTile>(cell); }

BackgroundTile& BaseLayerController::GetOrCreateTile(Vec3Int cell) {
  if (BackgroundTile* tile = TileAt(cell)) return *tile;
  const auto tile = std::make_shared<BackgroundTile>();
  tile->cellPosition = cell;
  if (appServices) tile->emptySprite = EmptyTileSprite(*appServices);
  // TileAt finds no BackgroundTile where a plain tile is painted, so its sprite and colour are
  // carried over before SetTile replaces it.
  if (const Tile* painted = GetTileMap().GetTile(cell)) {
    tile->targetSprite = painted->sprite;
    tile->tint = painted->color;
  }
  GetTileMap().SetTile(cell, tile);
  return *tile;
}

std::vector<BackgroundTile*> BaseLayerController::MarkedTilesAround(Vec3Int cell) const {
  std::vector<BackgroundTile*> tiles;
  // Unmarked neighbours are left out, so an index in the result is no direction. Without a rule
  // the result is empty.
  for (const Vec3Int next : NeighboursOf(cell))
    if (NeighbourRule(next, {}).value_or(false)) tiles.push_back(TileAt(next));
  return tiles;
}

TileMapRenderer& BaseLayerController::GetRenderer() const { return GetTileMap().Owner().GetOrAdd<TileMapRenderer>(); }

void BaseLayerController::SortAs(FloorLevel level, std::string_view kind) {
  GetRenderer().sortingLayer = SortingLayer(NameOfKind(level) + '_' + std::string(kind) + "_GENERATED");
}

void BaseLayerController::HandSortingTo(UpgradableMapObject& object) const {
  object.SetSortingLayer(GetRenderer().sortingLayer, layerSortingOrder);
}

}  // namespace lumora
