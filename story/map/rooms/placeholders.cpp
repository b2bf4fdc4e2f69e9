/*
 * Keeps a modifier's tiles and sorting, and rebuilds the tile map from them whenever the component
 * is enabled. Clearing it first keeps tiles that have left the list from staying visible.
 */
#include "story/map/rooms/placeholders.h"

#include "engine/tiles/tile_map.h"

namespace lumora {

void MapModifierPlaceholder::Describe(Fields& fields) {
  fields("sortingLayerId", sortingLayerId);
  fields("sortingOrder", sortingOrder);
  fields("tiles", tiles);
}

void MapModifierPlaceholder::Enabled() {
  auto& map = Owner().GetOrAdd<TileMap>();
  map.ClearAllTiles();
  map.anchor = {};
  for (const auto& [cell, sprite] : tiles) map.SetTile(cell, std::make_shared<Tile>(sprite));
  auto& renderer = Owner().GetOrAdd<TileMapRenderer>();
  renderer.sortingLayer = sortingLayerId;
  renderer.sortingOrder = sortingOrder;
}

}  // namespace lumora
