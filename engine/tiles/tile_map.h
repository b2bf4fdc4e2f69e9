#pragma once
#include <map>
#include <memory>
#include <vector>

#include "engine/draw/renderers.h"
#include "engine/tiles/tile_grid.h"

namespace lumora {

// What a cell shows.
struct TileData {
  std::shared_ptr<Sprite> sprite;
  Color color;
  bool operator==(const TileData&) const = default;
};

// What lies on a cell, or on many. Derive from it to keep more there, or to decide what shows.
class Tile {
 public:
  explicit Tile(std::shared_ptr<Sprite> sprite = nullptr, Color color = {}) : sprite(std::move(sprite)), color(color) {}
  virtual ~Tile() = default;
  // Asked when the tile is set and when its cell is refreshed, never in between. It sets and removes no tiles.
  virtual TileData GetTileData(Vec3Int /*cell*/) { return {sprite, color}; }

  std::shared_ptr<Sprite> sprite;
  Color color;
};

// Tiles by cell, without bounds. The cells are those of the nearest TileGrid at or above its object, laid out in the
// space of its own object. A document paints it with patches of plain tiles, later ones over earlier ones:
//
//   {"class": "TileMap", "patches": [{"sprite": "art/grass", "cell": [-10, -10], "size": [30, 30]},
//                                    {"sprite": "art/stone", "cell": [2, 3], "color": "$sand"},
//                                    {"cell": [5, 0], "rows": ["ss.", "sws"],
//                                     "legend": {"s": "art/stone", "w": "art/well"}}]}
//
// Rows go from the cell towards higher y, their letters towards higher x; "." and " " paint nothing.
class TileMap final : public Component {
 public:
  Vec3 anchor{0.5f, 0.5f, 0};  // where in its cell a sprite's pivot stands

  // --- places; all throw when there is no grid
  const TileGrid& GetGrid() const;
  Vec3 CellToWorld(Vec3Int cell) const { return CellToWorldInterpolated(cell.ToVec3()); }
  Vec3Int WorldToCell(Vec3 point) const { return TileGrid::Whole(WorldToCellInterpolated(point)); }
  Vec3 CellToWorldInterpolated(Vec3 cell) const { return Owner().ToWorld(GetGrid().CellToLocal(cell)); }
  Vec3 WorldToCellInterpolated(Vec3 point) const { return GetGrid().LocalToCell(Owner().ToLocal(point)); }

  // --- tiles
  void SetTile(Vec3Int cell, std::shared_ptr<Tile> tile);  // null removes it
  Tile* GetTile(Vec3Int cell) const;                       // null when there is none
  template <class T>
  T* GetTile(Vec3Int cell) const {
    return dynamic_cast<T*>(GetTile(cell));
  }
  std::vector<Vec3Int> Cells() const;  // those with a tile, in their order
  void ClearAllTiles();

  // --- what they show
  TileData Shown(Vec3Int cell) const;
  void RefreshTile(Vec3Int cell);
  void RefreshAllTiles();

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  friend class TileMapRenderer;
  struct Patch {
    std::shared_ptr<Sprite> sprite;
    Color color;
    Vec3Int cell, size{1, 1};
    std::vector<std::string> rows;
    OrderedMap<std::string, std::shared_ptr<Sprite>> legend;
    void Describe(Fields& fields);
  };
  struct Entry {
    std::shared_ptr<Tile> tile;
    TileData shown;
  };
  std::map<Vec3Int, Entry>& Entries() const;  // with the patches laid
  void Lay(const Patch& patch) const;
  void Refresh(Vec3Int cell, Entry& entry);

  std::vector<Patch> patches;
  mutable std::map<Vec3Int, Entry> entries;
  mutable bool laid = false;
  long version = 0;  // of what shows
};

// Shows the tile map of its object. It sorts as one thing; within it the tiles are painted from the top right down, so
// that what stands in front is drawn in front. Tiles of one atlas are one batch, and those out of sight cost next to
// nothing, however far their sprites reach beyond their cells.
class TileMapRenderer final : public Renderer {
 public:
  void Draw(DrawList& list) override;
  Rect Bounds() const override;

 private:
  struct Picture {
    std::shared_ptr<Sprite> sprite;
    Vec3 foot;  // of the pivot
    Rect place, uv;
    Pixel color;
  };
  // All that the pictures follow from.
  struct Source {
    Ref<TileMap> map;
    long version = 0;
    Matrix cells;  // from a whole cell to its pivot
  };
  void Arrange() const;

  mutable Source source;
  mutable std::vector<Picture> pictures;  // in painting order, in the object's units
  mutable std::vector<Rect> chunks;       // around each ChunkSize of them
  mutable std::vector<Picture> last;      // show until the display has all of those
  mutable Rect all;
};

}  // namespace lumora
