#include <GLES3/gl3.h>
#include <SDL.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <utility>

#include "base/thread_pool.h"
#include "engine/assets/assets.h"
#include "engine/draw/draw.h"
#include "engine/native/cover.h"
#include "engine/native/window.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"
#include "engine/widgets/widgets.h"

namespace lumora {

// What really shows, drawn in memory by the OpenGL that the machine has.
class Pixels : public testing::Test {
 protected:
  Pixels() {
    window = std::make_unique<Window>(world, Window::Options{"Test", {64, 64}});
    camera = &world.Create("Main Camera").Add<Camera>();
    camera->orthographicSize = 32;  // one unit is one pixel, 0, 0 the middle
    camera->background = {0, 0, 1};
  }

  // A square of plain colour.
  SpriteRenderer& Square(Vec2 center, float side, Color color) {
    auto texture = std::make_shared<Texture>(8, 8, Pixel{255, 255, 255, 255});
    auto& square = world.Create("Square").Add<SpriteRenderer>();
    square.sprite = std::make_shared<Sprite>(texture);
    square.size = {side, side};
    square.color = color;
    square.Owner().SetPosition(center);
    return square;
  }
  // A flat triangle as a body; its long side runs from the lower left to the upper right.
  MeshRenderer& Wedge(Object& parent, float z, Color color) {
    auto& body = world.Create("Wedge", &parent).Add<MeshRenderer>();
    body.mesh = std::make_shared<Mesh>(std::vector<Mesh::Piece>{
        {.color = color, .points = {{-20, -10, z}, {20, -10, z}, {20, 13, z}}, .triangles = {0, 1, 2}}});
    return body;
  }
  std::string At(int x, int y) { return window->Shoot()->Get(x + 32, y + 32).ToColor().Text(); }

  World world;
  std::unique_ptr<Window> window;
  Camera* camera = nullptr;
};

TEST_F(Pixels, SpritesCoverWhatIsBehindThemAsFarAsTheyAreOpaque) {
  Square({-10, 10}, 10, {1, 0, 0});
  Square({10, -10}, 10, {1, 1, 1, 0.5f});
  EXPECT_EQ(At(-10, 10), "#ff0000");
  EXPECT_EQ(At(10, -10), "#8080ff");
  EXPECT_EQ(At(0, 0), "#0000ff");
}

TEST_F(Pixels, MaterialsChangeHowASpriteIsPainted) {
  SpriteRenderer& square = Square({}, 20, {1, 0, 0});
  auto material = std::make_shared<Material>();
  square.SetMaterial(material);
  material->shader = "Grayscale";
  EXPECT_EQ(At(0, 0), "#4d4d4d");
  material->shader = "NoSuchShader";
  EXPECT_EQ(At(0, 0), "#ff0000");
  material->blend = Blend::Additive;
  EXPECT_EQ(At(0, 0), "#ff00ff");
  square.OwnMaterial().SetColor({0, 1, 1});
  EXPECT_EQ(At(0, 0), "#0000ff");
  EXPECT_EQ(material->GetColor(), Color());
}

TEST_F(Pixels, AStencilShowsOthersOnlyWithinItsShape) {
  SpriteRenderer& mask = Square({-10, 0}, 20, {1, 1, 1});
  mask.OwnMaterial().stencil = Stencil::Write;
  mask.OwnMaterial().SetColor({1, 1, 1, 0});
  SpriteRenderer& masked = Square({}, 30, {0, 1, 0});
  masked.sortingOrder = 1;
  masked.OwnMaterial().stencil = Stencil::Inside;
  EXPECT_EQ(At(-5, 0), "#00ff00");
  EXPECT_EQ(At(5, 0), "#0000ff");
}

TEST_F(Pixels, EachRendererHasItsOwnIntensityAndFade) {
  SpriteRenderer &left = Square({-10, 0}, 10, {1, 0, 0}), &right = Square({10, 0}, 10, {1, 0, 0});
  right.sprite = left.sprite;
  left.block.numbers["_Intensivity"] = right.block.numbers["_Intensivity"] = 0.6f;
  EXPECT_EQ(At(-10, 0), "#990066");
  EXPECT_EQ(world.Use<Drawing>().LastFrame().batches, 1u);  // equal values are painted together
  right.block.numbers["_Intensivity"] = 0;
  EXPECT_EQ(At(-10, 0) + At(10, 0), "#990066#0000ff");

  left.block = {};
  left.color = {1, 1, 1};
  left.OwnMaterial().properties.numbers["_FadeIntensivity"] = 1;
  EXPECT_EQ(At(-10, 0), "#8573a8");
}

TEST_F(Pixels, AMaskCutsItsShapeOutOfABodyWithItsNumber) {
  SpriteRenderer& mask = Square({10, 0}, 16, {1, 1, 1});
  std::ranges::fill(mask.sprite->texture->Change(0, 2), Pixel{});  // its lowest quarter is clear
  mask.OwnMaterial().shader = "Cutout";
  mask.OwnMaterial().stencil = Stencil::Write;
  mask.OwnMaterial().SetColor({1, 1, 1, 0});
  MeshRenderer& body = Wedge(world.Create("Figure"), 0, {0, 1, 0});
  body.OwnMaterial().stencil = Stencil::Outside;
  EXPECT_EQ(At(10, 0) + At(10, -7), "#0000ff#00ff00");
  body.block.numbers["_StencilRef"] = 2;
  EXPECT_EQ(At(10, 0), "#00ff00");
  body.block = {};
  mask.block.numbers["_Intensivity"] = 0;
  EXPECT_EQ(At(10, 0), "#00ff00");
}

TEST_F(Pixels, ASheenLightsWhereItsOffsetHasBroughtIt) {
  Material& material = Square({0, 0}, 32, {1, 0, 0}).OwnMaterial();
  material.shader = "Sheen";
  material.properties.textures["_AddTex"] = std::make_shared<Texture>(2, 2, Pixel{0, 255, 0, 255});
  material.properties.vectors["_AddTexOffset"] = {-0.5f};
  EXPECT_EQ(At(-10, 0) + At(10, 0), "#ff0000#ffff00");
  material.properties.numbers["_ScrollX"] = 1;
  EXPECT_EQ(At(-10, 0) + At(10, 0), "#ffff00#ff0000");
}

std::shared_ptr<Texture> Row(std::initializer_list<Pixel> pixels) {
  auto texture = std::make_shared<Texture>(static_cast<int>(pixels.size()), 1);
  std::ranges::copy(pixels, texture->Change().begin());
  texture->smooth = false;
  texture->repeats = true;
  return texture;
}

TEST_F(Pixels, WhatFlowsIsCarriedAlongItsMapAndShowsAsFarAsThatGoes) {
  SpriteRenderer& water = Square({}, 40, {1, 1, 1});
  water.sprite = std::make_shared<Sprite>(Row({{255, 0, 0, 255}, {0, 255, 0, 255}}));
  Material& material = water.OwnMaterial();
  material.shader = "Flow";
  material.properties.numbers["_Amount"] = 1;
  material.properties.textures["_FlowMap"] = Row({{255, 128, 0, 255}, {255, 128, 0, 255}, {}, {}});
  EXPECT_EQ(At(-15, 0) + At(-6, 0) + At(15, 0), "#ff0000#ff0000#0000ff");
  material.properties.vectors["_parameters"] = {1};  // half of the texture
  EXPECT_EQ(At(-15, 0) + At(-6, 0) + At(15, 0), "#00ff00#00ff00#0000ff");
}

TEST_F(Pixels, TheShadowMapDarkensWhateverLiesBelow) {
  Square({}, 60, {1, 1, 1});
  SpriteRenderer& shadows = Square({}, 60, {0, 0, 0});
  shadows.sortingOrder = 1;
  shadows.OwnMaterial().shader = "Shadows";
  shadows.OwnMaterial().blend = Blend::Multiply;
  Properties& globals = world.Use<Drawing>().globals;
  globals.textures["_ShadowTex"] = Row({{0, 0, 0, 128}, {0, 0, 0, 0}});
  globals.numbers["_ShadowScaleUv"] = 1.0f / 64;
  globals.numbers["_ShadowFloorPower"] = 0.5f;
  EXPECT_EQ(At(-16, 0) + At(16, 0), "#ffffff#808080");
  globals.numbers["_ShadowScrollU"] = 0.5f;
  EXPECT_EQ(At(-16, 0) + At(16, 0), "#808080#ffffff");
}

TEST_F(Pixels, TheEdgesOfABodyAreSmooth) {
  Wedge(world.Create("Figure"), 0, {1, 0, 0});
  std::set<int> reds;
  for (const auto picture = window->Shoot(); const Pixel& pixel : picture->Pixels()) {
    reds.insert(pixel.r);
    ASSERT_NEAR(pixel.r + pixel.b, 255, 1);  // and without a dark seam
  }
  EXPECT_GE(reds.size(), 5u);
}

TEST_F(Pixels, DepthCountsWithinABodyAndThePaintingOrderBetweenBodies) {
  Object& figure = world.Create("Figure");
  figure.Add<SortingGroup>();
  figure.SetPosition({15, 25});  // partly out of sight
  Wedge(figure, -5, {1, 0, 0});
  Wedge(figure, 5, {0, 1, 0}).sortingOrder = 1;
  EXPECT_EQ(At(25, 20) + At(25, 13), "#ff0000#0000ff");
  Object& other = world.Create("Other");
  other.SetPosition({15, 25});
  Wedge(other, 9, {1, 1, 0}).sortingOrder = 1;
  EXPECT_EQ(At(25, 20), "#ffff00");
}

TEST_F(Pixels, ACrowdShowsEachInItsPlace) {
  std::string seen, wanted;
  for (int i = 0; i < 20; ++i) {  // each covers all of the one before but two columns
    Object& figure = world.Create("Figure");
    figure.SetPosition({11.0f - 2 * i, 0});
    Wedge(figure, 0, {1, i / 20.0f, 0}).sortingOrder = i;
    wanted += Color(1, i / 20.0f, 0).Text();
  }
  for (int i = 0; i < 20; ++i) seen += At(30 - 2 * i, -5);
  EXPECT_EQ(seen, wanted);
  EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST_F(Pixels, WhatIsCutOffABodyShowsNowhereElse) {
  for (const float x : {8.0f, -8.0f}) Wedge(world.Create("Figure"), 0, {0, 1, 0}).Owner().SetPosition({x, 0});
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Object& frame = world.Create("Frame", &canvas);
  frame.SetPlace({.size = {16, 16}});
  frame.Add<ClipArea>();
  Object& portrait = world.Create("Portrait", &frame);
  portrait.Add<BodyView>();
  Wedge(portrait, 0, {1, 0, 0});
  world.Step(0.02);
  const auto picture = window->Shoot();
  for (int y = 0; y < 64; ++y)
    for (int x = 0; x < 64; ++x)
      EXPECT_TRUE(picture->Get(x, y).r == 0 || Rect(24, 24, 16, 16).Contains({x + 0.5f, y + 0.5f})) << x << ", " << y;
}

TEST_F(Pixels, AFaintBodyShowsOnlyItsNearSideOverWhatItCovers) {
  Object& figure = world.Create("Figure");
  figure.Add<SortingGroup>();
  MeshRenderer& shell = Wedge(figure, 2, {0, 1, 0});
  std::vector<Mesh::Piece> sides(2, shell.mesh->Parts()[0]);
  for (Vec3& point : sides[1].points) point.z = 1;
  shell.mesh = std::make_shared<Mesh>(std::move(sides));
  shell.block.numbers["_Intensivity"] = 0.6f;
  Wedge(figure, 3, {1, 0, 0});
  EXPECT_EQ(At(10, 0), "#669900");
}

TEST_F(Pixels, ACameraDrawsIntoATextureWithAlpha) {
  auto board = std::make_shared<Texture>(16, 16);
  auto& inner = world.Create("Inner").Add<Camera>();
  inner.target = board;
  inner.orthographicSize = 8;
  inner.background = {0, 0, 0, 0};
  inner.Owner().SetPosition({1000, 0});
  Square({1004, 4}, 8, {1, 0, 0});  // its upper right quarter
  Wedge(world.Create("Figure"), 0, {0, 1, 0}).Owner().SetPosition({980, -12});
  auto& shown = world.Create("Shown").Add<SpriteRenderer>();
  shown.sprite = std::make_shared<Sprite>(board, Rect(), Vec2{0.5f, 0.5f}, 0.5f);  // twice as large
  EXPECT_EQ(At(8, 8), "#ff0000");
  EXPECT_EQ(At(-8, 8), "#0000ff");
  EXPECT_EQ(At(8, -8), "#0000ff");
  EXPECT_EQ(At(-8, -8), "#00ff00");
}

TEST_F(Pixels, ScrolledContentIsCutOffAtItsClip) {
  struct List : Component, Drawable {
    void Enabled() override { Show(Owner(), Space::Screen); }
    void Disabled() override { Hide(); }
    void Draw(DrawList& list) override {
      list.Clip({10, 10, 20, 20});
      list.Use(nullptr);
      list.AddRect({0, 0, 64, 64}, {}, {255, 0, 0, 255});
      list.Unclip();
    }
  };
  world.Create("List").Add<List>();
  const auto picture = window->Shoot();
  EXPECT_EQ(picture->Get(10, 10), (Pixel{255, 0, 0, 255}));
  EXPECT_EQ(picture->Get(29, 29), (Pixel{255, 0, 0, 255}));
  EXPECT_EQ(picture->Get(30, 20), (Pixel{0, 0, 255, 255}));
  EXPECT_EQ(picture->Get(9, 20), (Pixel{0, 0, 255, 255}));
}

TEST_F(Pixels, WhatWasShownSmallIsSharpOnceItIsLarge) {
  SpriteRenderer& square = Square({}, 4, {1, 1, 1});
  Texture& stripes = *square.sprite->texture;
  const std::span<Pixel> pixels = stripes.Change();
  for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = {static_cast<uint8_t>(i % 2 * 255), 0, 0, 255};
  EXPECT_EQ(At(0, 0), "#800000");
  std::ranges::fill(stripes.Change(5, 1), Pixel{0, 255, 0, 255});  // half of what shows there
  EXPECT_EQ(At(0, 0), "#408000");
  square.size = {32, 32};
  const auto picture = window->Shoot();
  EXPECT_GT(picture->Get(22, 26).r, 200);
  EXPECT_LT(picture->Get(26, 26).r, 50);
  EXPECT_GT(picture->Get(26, 38).g, 200);
}

TEST_F(Pixels, AWindowThatNobodyWatchesDrawsOnlyItsPictures) {
  window.reset();
  window = std::make_unique<Window>(world, Window::Options{.size = {64, 64}, .isWatched = false});
  const long& frames = world.Use<Drawing>().LastFrame().drawnFrames;
  const long before = frames;
  Square({}, 20, {1, 0, 0});
  world.Step(0.02);
  EXPECT_EQ(frames, before);
  EXPECT_EQ(At(0, 0), "#ff0000");
  world.Step(0.02);
  EXPECT_EQ(frames, before + 1);
}

TEST_F(Pixels, AHiddenWindowRestsUntilItShowsAgain) {
  for (const bool isWatched : {true, false}) {
    window.reset();
    window = std::make_unique<Window>(world, Window::Options{.size = {64, 64}, .isWatched = isWatched});
    const auto draws = [&, &frames = world.Use<Drawing>().LastFrame().drawnFrames] {
      const long before = frames;
      Square({}, 20, {1, 0, 0});
      window->ReadEvents();
      world.Step(0.02);
      return frames > before;
    };
    EXPECT_EQ(draws(), isWatched);
    SDL_HideWindow(SDL_GL_GetCurrentWindow());
    EXPECT_FALSE(draws());
    EXPECT_EQ(At(0, 0), "#ff0000");
    SDL_ShowWindow(SDL_GL_GetCurrentWindow());
    EXPECT_EQ(draws(), isWatched);
  }
}

TEST_F(Pixels, FramesFollowAScreenThatChangesItsRate) {
  int& rate = world.Use<FramePace>().beat.screenRate;
  const int now = std::exchange(rate, 144);
  window->ReadEvents();
  EXPECT_EQ(rate, now);
}

TEST_F(Pixels, AShotHasAllThatItShows) {
  world.Use<Assets>().usesThreads = true;
  Square({}, 20, {1, 1, 1}).sprite =
      std::make_shared<Sprite>(Texture::DecodeLater(Texture(8, 8, {255, 0, 0, 255}).EncodePng()));
  EXPECT_EQ(At(0, 0), "#ff0000");
}

TEST_F(Pixels, APictureOfAnySizeComesWhole) {
  world.Use<Assets>().usesThreads = true;
  SpriteRenderer& square = Square({}, 20, {1, 1, 1});
  const std::pair<int, int> sizes[] = {{1, 2}, {3, 5}, {5, 4}, {4, 7}, {130, 67}, {6, 8192}, {8192, 70}, {2049, 701}};
  for (const auto& [width, height] : sizes) {
    Texture drawn(width, height, {255, 0, 0, 255});
    std::ranges::fill(drawn.Change(height / 2, height - height / 2), Pixel{0, 255, 0, 255});
    const auto picture = Texture::DecodeLater(drawn.EncodePng());
    square.sprite = std::make_shared<Sprite>(picture);
    for (int i = 0; i < 100 && !picture->IsOnDisplay(); ++i) {
      ThreadPool::Settle();
      world.Step(0.02);
    }
    EXPECT_EQ(At(9, -10) + At(-10, 9), "#ff0000#00ff00") << width << " x " << height;
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR}) << width << " x " << height;
  }
}

TEST_F(Pixels, AChangedTextureShowsAtOnce) {
  SpriteRenderer& square = Square({}, 20, {1, 1, 1});
  EXPECT_EQ(At(0, 0), "#ffffff");
  std::ranges::fill(square.sprite->texture->Change(), Pixel{0, 255, 0, 255});
  EXPECT_EQ(At(0, 0), "#00ff00");
  square.sprite->texture->Unload();
  EXPECT_EQ(At(0, 0), "#0000ff");
}

TEST_F(Pixels, APictureCoversTheWindowFromItsMiddle) {
  Texture wide(8, 4);
  for (int i = 0; i < 32; ++i) wide.Change()[i] = {static_cast<uint8_t>(i), 100, 200, 255};
  CoverWindow(wide, 64, 64);
  const auto at = [](int x, int y) {
    Pixel pixel;
    glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    return pixel;
  };
  EXPECT_EQ(at(0, 0), (Pixel{2, 100, 200, 255}));
  EXPECT_EQ(at(63, 0), (Pixel{5, 100, 200, 255}));
  EXPECT_EQ(at(16, 63), (Pixel{27, 100, 200, 255}));
}

// The old world may still hold its textures.
TEST_F(Pixels, TheNextWorldInTheWindowStartsWithAnEmptyCard) {
  const auto textures = [] {
    int count = 0;
    for (GLuint name = 1; name < 100; ++name) count += glIsTexture(name);
    return count;
  };
  Square({}, 20, {1, 0, 0});
  EXPECT_EQ(At(0, 0), "#ff0000");
  EXPECT_GT(textures(), 0);
  const std::shared_ptr<Screen> screen = window->GetScreen();
  window.reset();
  World next;
  const Window nextWindow(next, {.screen = screen});
  EXPECT_EQ(textures(), 0);
}

}  // namespace lumora
