#include <gmock/gmock.h>

#include "engine/assets/test_content.h"
#include "engine/draw/draw.h"
#include "engine/tiles/tile_map.h"

namespace lumora {
namespace {

struct Tiles : testing::Test {
  Tiles() {
    grid.shape = TileGrid::Shape::Isometric;
    grid.cellSize = {1, 0.5f, 1};
    map.Owner().Add<TileMapRenderer>();
  }
  const DrawList& Drawn() {
    list.Clear();
    world.Use<Drawing>().Collect(camera, list);
    return list;
  }
  std::shared_ptr<Tile> Diamond(Color color = {}) {
    return std::make_shared<Tile>(std::make_shared<Sprite>(page, Rect{0, 0, 100, 50}), color);
  }

  World world;
  Camera& camera = world.Create("Camera").Add<Camera>();
  TileGrid& grid = world.Create("Floor").Add<TileGrid>();
  TileMap& map = world.Create("Layer", &grid.Owner()).Add<TileMap>();
  std::shared_ptr<Texture> page = std::make_shared<Texture>(128, 128);
  DrawList list;
};

TEST_F(Tiles, CellsLieWhereTheirGridSays) {
  EXPECT_EQ(map.CellToWorld({3, 1, 2}), Vec3(1, 1, 2));
  EXPECT_EQ(map.CellToWorldInterpolated({0.5f, 0.5f}), Vec3(0, 0.25f));
  EXPECT_EQ(map.WorldToCellInterpolated({-0.25f, 0}), Vec3(-0.25f, 0.25f));
  EXPECT_EQ(map.WorldToCell({-0.25f, 0}).Text(), "(-1, 0, 0)");

  TileGrid& own = map.Owner().Add<TileGrid>();  // the nearest counts
  own.plane = TileGrid::Plane::XZ;
  own.cellSize = {0.5f, 0.5f, 0};
  map.Owner().SetLocalPosition({0, -300, 0});
  EXPECT_EQ(map.CellToWorld({3, -2}), Vec3(1.5f, -300, -1));
  EXPECT_EQ(map.WorldToCellInterpolated({0.25f, 7, -0.75f}), Vec3(0.5f, -1.5f, 0));
}

TEST_F(Tiles, ACellsPlaceLeadsBackToItHoweverTheMapStands) {
  grid.cellSize = {1.28f, 0.64f, 1};
  grid.Owner().SetPosition({3.3f, -7.1f, 0.7f});
  map.Owner().SetLocalScale({-1, 1, 1});
  for (const TileGrid::Shape shape : {TileGrid::Shape::Isometric, TileGrid::Shape::Rectangle}) {
    grid.shape = shape;
    for (int x = -1000; x < 1000; x += 37)
      for (int y = -1000; y < 1000; y += 41) ASSERT_EQ(map.WorldToCell(map.CellToWorld({x, y, 1})), (Vec3Int{x, y, 1}));
  }
}

TEST_F(Tiles, ATileIsAskedWhatItShowsWhenItIsSetOrRefreshed) {
  struct Lamp : Tile {
    bool lit = false;
    TileData GetTileData(Vec3Int) override { return {sprite, lit ? Color{1, 1, 0} : Color{0, 0, 0}}; }
  };
  const auto lamp = std::make_shared<Lamp>();
  lamp->sprite = Diamond()->sprite;
  map.SetTile({0, 0}, lamp);
  map.SetTile({-1, -1}, lamp);
  const auto colors = [&] {
    Drawn();
    return list.Vertices()[0].color.ToColor().Text() + list.Vertices()[4].color.ToColor().Text();
  };
  map.GetTile<Lamp>({0, 0})->lit = true;
  EXPECT_EQ(colors(), "#000000#000000");
  map.RefreshTile({-1, -1});
  EXPECT_EQ(colors(), "#000000#ffff00");
  map.RefreshAllTiles();
  EXPECT_EQ(colors(), "#ffff00#ffff00");
  map.SetTile({0, 0}, nullptr);
  EXPECT_EQ(Drawn().Vertices().size(), 4u);
  map.ClearAllTiles();
  EXPECT_TRUE(Drawn().Empty());
}

TEST_F(Tiles, WhatIsInSightIsOneBatchPaintedFromTheBack) {
  for (int x = -50; x < 50; ++x)
    for (int y = -50; y < 50; ++y) map.SetTile({x, y}, Diamond());
  ASSERT_EQ(Drawn().Batches().size(), 1u);
  const Rect sight = camera.Sight();
  size_t seen = 0, drawnAndSeen = 0;
  for (const Vec3Int cell : map.Cells()) {
    const Vec3 low = map.CellToWorld(cell);
    seen += sight.Overlaps({low.x - 0.5f, low.y, 1, 0.5f});
  }
  const std::span<const Vertex> corners = list.Vertices();
  for (size_t i = 0; i < corners.size(); i += 4) {
    drawnAndSeen += sight.Overlaps(Rect::Between(corners[i].position.XY(), corners[i + 2].position.XY()));
    ASSERT_TRUE(i == 0 || corners[i].position.y <= corners[i - 4].position.y);
  }
  EXPECT_EQ(drawnAndSeen, seen);
  EXPECT_LT(corners.size() / 4, seen * 4);
}

TEST_F(Tiles, ThePictureFollowsAnchorAndMirror) {
  map.SetTile({2, 0}, Diamond());
  EXPECT_EQ(Drawn().Vertices()[0].position, Vec3(0.5f, 0.5f));
  map.anchor = {};
  map.Owner().SetLocalScale({-1, 1, 1});
  EXPECT_EQ(Drawn().Vertices()[0].position, Vec3(-0.5f, 0.25f));
}

TEST_F(Tiles, ADocumentPaintsPatches) {
  const auto with = [](std::string patches) {
    return R"({"active": false, "components": [{"class": "TileMap", "patches": )" + patches + "}]}";
  };
  EXPECT_EQ(OpenTestContent(
                world,
                {{"grass.png", page->EncodePng()},
                 {"lawn.json",
                  with(R"([{"sprite": "grass", "cell": [-1, 0], "size": [2, 2]}, {"cell": [0, 1], "color": "#f00"}])")},
                 {"maze.json", with(R"([{"rows": ["g.", " x"], "legend": {"g": "grass"}}])")},
                 {"none.json", with(R"([{"cell": [4, 5], "size": [0, 2]}])")}}),
            "maze.json:1: the legend of the patch at (0, 0, 0) lacks x\n"
            "none.json:1: the patch at (4, 5, 0) covers no cell\n");
  const TileMap& lawn = *world.Clone(world.Use<Assets>().Load<Template>("lawn")->Top()).Get<TileMap>();
  EXPECT_EQ(lawn.Cells(), (std::vector<Vec3Int>{{-1, 0}, {-1, 1}, {0, 0}, {0, 1}}));
  EXPECT_EQ(lawn.GetTile({-1, 1})->sprite->name, "grass");
  EXPECT_EQ(lawn.Shown({0, 1}), (TileData{nullptr, {1, 0, 0}}));
}

}  // namespace
}  // namespace lumora
