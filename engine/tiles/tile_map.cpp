#include "engine/tiles/tile_map.h"

#include <algorithm>
#include <stdexcept>
#include <tuple>
#include <utility>

#include "engine/assets/content_check.h"

namespace lumora {

// --- the map

void TileMap::Patch::Describe(Fields& fields) {
  fields("sprite", sprite);
  fields("color", color);
  fields("cell", cell);
  fields("size", size);
  fields("rows", rows);
  fields("legend", legend);
}

void TileMap::Describe(Fields& fields) {
  fields("anchor", anchor);
  fields("patches", patches);
}

void TileMap::CheckContent(ContentCheck& check) const {
  for (const Patch& patch : patches) {
    if (patch.size.x < 1 || patch.size.y < 1)
      check.Refuse(*this, "the patch at " + patch.cell.Text() + " covers no cell");
    for (const std::string& row : patch.rows)
      for (const char letter : row)
        if (letter != '.' && letter != ' ' && !patch.legend.Contains(std::string(1, letter)))
          return check.Refuse(*this, "the legend of the patch at " + patch.cell.Text() + " lacks " + letter);
  }
}

const TileGrid& TileMap::GetGrid() const {
  const TileGrid* grid = Owner().InParents<TileGrid>(Include::Inactive);
  if (!grid) throw std::runtime_error("the tile map " + Owner().name + " has no grid");
  return *grid;
}

std::map<Vec3Int, TileMap::Entry>& TileMap::Entries() const {
  if (std::exchange(laid, true)) return entries;
  for (const Patch& patch : patches) Lay(patch);
  return entries;
}

void TileMap::Lay(const Patch& patch) const {
  const auto put = [&](int x, int y, const std::shared_ptr<Sprite>& sprite) {
    entries[patch.cell + Vec3Int{x, y}] = {std::make_shared<Tile>(sprite, patch.color), {sprite, patch.color}};
  };
  for (int y = 0; y < std::ssize(patch.rows); ++y)
    for (int x = 0; x < std::ssize(patch.rows[y]); ++x)
      if (const auto* sprite = patch.legend.Find(std::string(1, patch.rows[y][x]))) put(x, y, *sprite);
  if (!patch.rows.empty()) return;
  for (int x = 0; x < patch.size.x; ++x)
    for (int y = 0; y < patch.size.y; ++y) put(x, y, patch.sprite);
}

void TileMap::SetTile(Vec3Int cell, std::shared_ptr<Tile> tile) {
  if (!tile) {
    version += Entries().erase(cell);
    return;
  }
  Entry& entry = Entries()[cell];
  entry.tile = std::move(tile);
  Refresh(cell, entry);
}

Tile* TileMap::GetTile(Vec3Int cell) const {
  const auto found = Entries().find(cell);
  return found == entries.end() ? nullptr : found->second.tile.get();
}

std::vector<Vec3Int> TileMap::Cells() const {
  std::vector<Vec3Int> cells;
  for (const auto& [cell, entry] : Entries()) cells.push_back(cell);
  return cells;
}

void TileMap::ClearAllTiles() {
  Entries().clear();
  ++version;
}

TileData TileMap::Shown(Vec3Int cell) const {
  const auto found = Entries().find(cell);
  return found == entries.end() ? TileData() : found->second.shown;
}

void TileMap::Refresh(Vec3Int cell, Entry& entry) {
  TileData now = entry.tile->GetTileData(cell);
  if (now == entry.shown) return;
  entry.shown = std::move(now);
  ++version;
}

void TileMap::RefreshTile(Vec3Int cell) {
  if (const auto found = Entries().find(cell); found != entries.end()) Refresh(cell, found->second);
}

void TileMap::RefreshAllTiles() {
  for (auto& [cell, entry] : Entries()) Refresh(cell, entry);
}

// --- its picture

static constexpr size_t ChunkSize = 8;

void TileMapRenderer::Arrange() const {
  TileMap* map = Owner().Get<TileMap>();
  const TileGrid* grid = Owner().InParents<TileGrid>(Include::Inactive);
  Source now;
  if (map && grid)
    now = {map,
           map->version,
           {grid->CellToLocal({1, 0, 0}), grid->CellToLocal({0, 1, 0}), grid->CellToLocal({0, 0, 1}),
            grid->CellToLocal(map->anchor)}};
  if (now.map.Get() == source.map.Get() && now.version == source.version && now.cells == source.cells) return;
  source = now;
  if (last.empty()) last.swap(pictures);
  pictures.clear();
  chunks.clear();
  if (!now.map) return;

  for (const auto& [cell, entry] : map->Entries()) {
    const auto& [sprite, color] = entry.shown;
    if (!sprite || !sprite->IsDrawable() || color.a <= 0) continue;
    const Vec3 foot = now.cells.Point(cell.ToVec3());
    const Rect area = sprite->Area();
    pictures.push_back(
        {sprite, foot, {foot.x + area.x, foot.y + area.y, area.width, area.height}, sprite->Uv(), Pixel::Of(color)});
  }
  std::ranges::stable_sort(pictures, [](const Picture& a, const Picture& b) {
    return std::tie(a.foot.y, a.foot.x) > std::tie(b.foot.y, b.foot.x);
  });
  for (size_t i = 0; i < pictures.size(); ++i) {
    const Rect& place = pictures[i].place;
    if (i % ChunkSize == 0) chunks.push_back(place);
    chunks.back() = chunks.back().With(place);
    all = i ? all.With(place) : place;
  }
}

Rect TileMapRenderer::Bounds() const {
  Arrange();
  return Owner().WorldMatrix().Around(pictures.empty() ? Rect() : all);
}

void TileMapRenderer::Draw(DrawList& list) {
  Arrange();
  const Matrix& matrix = Owner().WorldMatrix();
  const auto add = [&](const Picture& picture) {
    if (!picture.sprite->IsDrawable()) return;
    Use(list, picture.sprite->texture.get());
    list.AddRect(matrix, picture.place, picture.uv, picture.color, picture.foot.z);
  };
  const DrawList::Place start = list.Here();
  for (size_t chunk = 0; chunk < chunks.size(); ++chunk) {
    if (list.sight && !matrix.Around(chunks[chunk]).Overlaps(*list.sight)) continue;
    for (size_t i = chunk * ChunkSize; i < std::min(pictures.size(), (chunk + 1) * ChunkSize); ++i) add(pictures[i]);
  }
  if (!last.empty() && !list.isNew && list.TakeBackIncomplete(start)) {
    std::ranges::for_each(last, add);
  } else if (list.shown) {
    last.clear();
  }
}

}  // namespace lumora
