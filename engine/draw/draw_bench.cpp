/*
 * Measures whole frames of a world at work: a game board under a HUD, ten thousand loose sprites,
 * and lit figures on a tiled floor. Each benchmark builds its scene before the loop, where no time
 * is taken, and then moves things and steps the world by 0.01 in each iteration. The scenes draw
 * to a test card screen of 1080 by 1920, so the run needs no window of its own.
 */
#include <benchmark/benchmark.h>

#include "base/files.h"
#include "engine/draw/draw.h"
#include "engine/native/test_card/test_card.h"
#include "engine/objects/world.h"
#include "engine/tiles/tile_map.h"
#include "engine/widgets/widgets.h"

namespace lumora {
namespace {

// A HUD of 12 counters: a panel, an icon, a glow and a number each, whose texts change in every frame.
std::vector<Text*> MakeHud(World& world, const std::shared_ptr<Texture>& page) {
  world.Use<Ui>().defaultFont =
      Font::Decode(ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf").value_or(""));
  Object& canvas = world.Create("Hud");
  canvas.Add<Canvas>().referenceSize = {1080, 1920};
  std::vector<Text*> numbers;
  for (int i = 0; i < 12; ++i) {
    Object& counter = world.Create("Counter", &canvas);
    // Four columns, at x from -400 to 350 in steps of 250, and three rows, at y -800, -650 and
    // -500. Counter 5 stands at -150, -650.
    counter.SetPlace({.position = {i % 4 * 250.0f - 400, i / 4 * 150.0f - 800}, .size = {220, 110}});
    for (int picture = 0; picture < 3; ++picture) {
      Object& object = world.Create("Picture", &counter);
      object.SetPlace({.size = {220, 110}});
      auto& image = object.Add<Image>();
      image.sprite = std::make_shared<Sprite>(page, Rect{0, 0, 100, 100});
      // Only the first of the three pictures, the panel, gets a border; each has a sprite object
      // of its own, so the others are not affected.
      if (picture == 0) image.sprite->border = {30, 30, 30, 30};
    }
    Object& label = world.Create("Label", &counter);
    label.SetPlace({.size = {220, 110}});
    // The caller changes these texts in each frame; the world keeps the objects, so the pointers
    // hold only as long as it lives.
    numbers.push_back(&label.Add<Text>());
  }
  return numbers;
}

// A board of 9 by 9 pieces, each a group of a shadow, a body, a face and a glow, all of them moving, under the HUD.
void FullBoard(benchmark::State& state) {
  World world;
  Drawing& drawing = world.Use<Drawing>();
  drawing.display = TestCard::Screen({1080, 1920});
  world.Create("Camera").Add<Camera>();
  const auto page = std::make_shared<Texture>(1024, 1024);
  std::vector<Object*> pieces;
  const auto add = [&](const char* name, Object* parent, int order) {
    auto& renderer = world.Create(name, parent).Add<SpriteRenderer>();
    // Each part has its own sprite, but all of them cut the same area from one page, so the
    // texture gives no reason to split batches.
    renderer.sprite = std::make_shared<Sprite>(page, Rect{0, 0, 100, 100});
    renderer.sortingOrder = order;
  };
  for (int i = 0; i < 81; ++i) {
    Object& piece = world.Create("Piece");
    Object& model = world.Create("Base", &piece);
    model.Add<SortingGroup>();
    for (int part = 0; part < 4; ++part) add("Part", &model, part);
    // Centres the board on the origin: columns and rows both run from -4 to 4.
    piece.SetPosition({i % 9 - 4.0f, i / 9 - 4.0f});
    pieces.push_back(&piece);
  }
  const std::vector<Text*> numbers = MakeHud(world, page);
  float time = 0;
  for (auto _ : state) {
    time += 0.01f;
    // Each piece turns at its own speed: in the first frame piece 0 gets an angle of 0.01 and
    // piece 80 one of 0.81.
    for (size_t i = 0; i < pieces.size(); ++i) pieces[i]->SetLocalEuler({0, 0, time * (i + 1)});
    // Time grows by 0.01 a frame, so the number goes up by about one and the text has to be laid
    // out anew.
    for (Text* number : numbers) number->text = std::to_string(static_cast<int>(time * 100));
    world.Step(0.01);
  }
  // A quad has four vertices, so this counts quads, with those of the HUD among them. Both
  // counters describe only the last frame that was drawn.
  state.counters["sprites"] = drawing.LastFrame().vertices / 4;
  state.counters["drawCalls"] = drawing.LastFrame().batches;
}
BENCHMARK(FullBoard)->Name("engine/draw/full_board")->Unit(benchmark::kMillisecond);

// What the layer itself does for 10,000 moving sprites with four textures.
void ManySprites(benchmark::State& state) {
  World world;
  world.Use<Drawing>().display = TestCard::Screen({1080, 1920});
  world.Create("Camera").Add<Camera>().orthographicSize = 100;
  std::vector<Object*> objects;
  std::vector<std::shared_ptr<Sprite>> sprites;
  for (int i = 0; i < 4; ++i) sprites.push_back(std::make_shared<Sprite>(std::make_shared<Texture>(16, 16)));
  for (int i = 0; i < 10000; ++i) {
    auto& renderer = world.Create("Sprite").Add<SpriteRenderer>();
    renderer.sprite = sprites[i % 4];
    // The order equals the index of the texture, so that sorting by it brings sprites with the
    // same texture together.
    renderer.sortingOrder = i % 4;
    objects.push_back(&renderer.Owner());
  }
  float time = 0;
  for (auto _ : state) {
    time += 0.01f;
    // A hundred sprites to a row, half a unit apart, while y rises by 0.005 from one to the next.
    // They start between 0 and 50 on both axes, well inside a view 200 units high, and drift to
    // the left.
    for (size_t i = 0; i < objects.size(); ++i) objects[i]->SetLocalPosition({i % 100 / 2.0f - time, i / 200.0f});
    world.Step(0.01);
  }
}
BENCHMARK(ManySprites)->Name("engine/draw/sprites_10000")->Unit(benchmark::kMillisecond);

// Six figures of twelve lit and outlined parts, 2,880 triangles each without the outline, turning on a floor of 60 by
// 60 tiles.
void FiguresOnTiles(benchmark::State& state) {
  World world;
  world.Use<Drawing>().display = TestCard::Screen({1080, 1920});
  world.Create("Camera").Add<Camera>();
  const auto sprite = std::make_shared<Sprite>(std::make_shared<Texture>(100, 50));
  TileGrid& grid = world.Create("Floor").Add<TileGrid>();
  grid.shape = TileGrid::Shape::Isometric;
  grid.cellSize = {1, 0.5f, 1};
  grid.Owner().Add<TileMapRenderer>().sortingOrder = -1;
  TileMap& floor = grid.Owner().Add<TileMap>();
  // Cells run from -30 to 29 on both axes. Each gets its own Tile, but all tiles share one sprite.
  for (int i = 0; i < 3600; ++i) floor.SetTile({i % 60 - 30, i / 60 - 30}, std::make_shared<Tile>(sprite));

  Mesh::Piece ball{.outline = Color()};
  // A ball of 11 rings with 12 points each, 18 degrees from ring to ring and 30 from point to
  // point. A unit normal times 0.3 gives the point.
  for (uint32_t i = 0; i < 132; ++i) {
    ball.normals.push_back(Quaternion::FromEuler({i / 12 * 18.0f, i % 12 * 30.0f}) * Vec3(0, 1, 0));
    ball.points.push_back(ball.normals.back() * 0.3f);
    // The next point on the same ring, wrapping at its end: for 23 it is 12, not 24.
    const uint32_t beside = i / 12 * 12 + (i + 1) % 12;
    // The last ring starts no triangles, as none follows it. The other 120 points give two each,
    // so a ball has 240 and twelve balls have 2,880.
    if (i < 120) ball.triangles.insert(ball.triangles.end(), {i, beside, i + 12, beside, beside + 12, i + 12});
  }
  const auto mesh = std::make_shared<Mesh>(std::vector(12, ball));
  std::vector<Object*> figures;
  for (int i = 0; i < 6; ++i) {
    auto& body = world.Create("Figure").Add<MeshRenderer>();
    body.mesh = mesh;
    body.sprite = sprite;
    figures.push_back(&body.Owner());
  }
  for (auto _ : state) {
    // The angle follows the world's clock, at 90 degrees for each unit of its time.
    for (Object* figure : figures) figure->SetLocalEuler({0, static_cast<float>(world.clock.now * 90)});
    world.Step(0.01);
  }
}
BENCHMARK(FiguresOnTiles)->Name("engine/figures_on_tiles/frame")->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
