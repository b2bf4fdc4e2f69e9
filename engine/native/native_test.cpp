#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/draw/draw.h"
#include "engine/native/window.h"
#include "engine/objects/world.h"

namespace lumora {

// What really shows, drawn in memory by the OpenGL that the machine has.
class Pixels : public testing::Test {
 protected:
  Pixels() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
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

TEST_F(Pixels, ACameraDrawsIntoATextureWithAlpha) {
  auto board = std::make_shared<Texture>(16, 16);
  auto& inner = world.Create("Inner").Add<Camera>();
  inner.target = board;
  inner.orthographicSize = 8;
  inner.background = {0, 0, 0, 0};
  inner.Owner().SetPosition({1000, 0});
  Square({1004, 4}, 8, {1, 0, 0});  // its upper right quarter
  auto& shown = world.Create("Shown").Add<SpriteRenderer>();
  shown.sprite = std::make_shared<Sprite>(board, Rect(), Vec2{0.5f, 0.5f}, 0.5f);  // twice as large
  EXPECT_EQ(At(8, 8), "#ff0000");
  EXPECT_EQ(At(-8, 8), "#0000ff");
  EXPECT_EQ(At(8, -8), "#0000ff");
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

TEST_F(Pixels, AChangedTextureShowsAtOnce) {
  SpriteRenderer& square = Square({}, 20, {1, 1, 1});
  EXPECT_EQ(At(0, 0), "#ffffff");
  std::ranges::fill(square.sprite->texture->Change(), Pixel{0, 255, 0, 255});
  EXPECT_EQ(At(0, 0), "#00ff00");
  square.sprite->texture->Unload();
  EXPECT_EQ(At(0, 0), "#0000ff");
}

}  // namespace lumora
