#include "tests/players/sight.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"
#include "engine/widgets/pointer.h"
#include "engine/widgets/text.h"

namespace lumora {
namespace {

// A text on a panel in the middle of the screen.
struct Poster {
  Poster() {
    world.Use<Ui>().defaultFont = Font::Decode(*ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf"));
    canvas.Add<Canvas>();
    panel.SetSize({800, 200});
    label.SetSize({800, 200});
    text.text = "It's <b>20</b>,\nor so_-.";
  }
  Image& Veil(float alpha, Vec2 size = {1080, 1920}, Object* parent = nullptr) {
    Object& veil = world.Create("Veil", parent ? parent : &canvas);
    veil.SetSize(size);
    Image& image = veil.Add<Image>();
    image.color.a = alpha;
    return image;
  }
  Object& CanvasAt(int order) {
    Object& other = world.Create("Other");
    other.Add<Canvas>().sortingOrder = order;
    return other;
  }
  void ShowThroughCamera() {
    world.Create("Camera").Add<Camera>();
    canvas.Get<Canvas>()->SetMode(CanvasMode::Camera);
  }
  void Stencilled(Graphic& graphic, Stencil stencil) {
    graphic.material = std::make_shared<Material>();
    graphic.material->stencil = stencil;
  }

  World world;
  Object& canvas = world.Create("Canvas");
  Object& panel = world.Create("Panel", &canvas);
  Object& label = world.Create("Label", &panel);
  Text& text = label.Add<Text>();
};

TEST(Sight, ReadsOnlyWhatShows) {
  using P = Poster&;
  const struct {
    const char* name;
    bool isRead;
    void (*change)(P);
  } cases[] = {
      {"as it is", true, [](P) {}},
      {"through a camera", true, [](P p) { p.ShowThroughCamera(); }},
      {"under a light veil", true, [](P p) { p.Veil(0.3f); }},
      {"beside a picture", true,
       [](P p) {
         p.Veil(1, {100, 100}).Owner().SetLocalPosition({0, 300});
       }},
      {"before a picture", true, [](P p) { p.Veil(1).Owner().SetSiblingIndex(0); }},
      {"before an earlier canvas", true,
       [](P p) {
         p.Veil(1, {1080, 1920}, &p.CanvasAt(-1));
       }},
      {"under a hole in a picture", true,
       [](P p) { p.Veil(1).sprite = std::make_shared<Sprite>(std::make_shared<Texture>(2, 2)); }},
      {"within a clip area", true, [](P p) { p.panel.Add<ClipArea>(); }},
      {"outside no stencil", true, [](P p) { p.Stencilled(p.text, Stencil::Outside); }},

      {"under a fader", false, [](P p) { p.Veil(0.7f); }},
      {"under two light veils", false, [](P p) { p.Veil(0.3f), p.Veil(0.3f); }},
      {"under what takes no touches", false, [](P p) { p.Veil(1).takesTouches = false; }},
      {"partly covered", false,
       [](P p) {
         p.Veil(1, {40, 200});
       }},
      {"under a later canvas", false,
       [](P p) {
         p.Veil(1, {1080, 1920}, &p.CanvasAt(1));
       }},
      {"under a later camera", false,
       [](P p) {
         p.ShowThroughCamera();
         Object& other = p.world.Create("Other");
         other.SetPosition({100, 0});
         other.Add<Camera>().depth = 1;
       }},
      {"transparent", false, [](P p) { p.text.color.a = 0.15f; }},
      {"tinted away", false, [](P p) { p.text.tint.a = 0; }},
      {"in a faded group", false, [](P p) { p.panel.Add<CanvasGroup>().alpha = 0.1f; }},
      {"transparent by a tag", false, [](P p) { p.text.text = "It's <color=#ffffff00>20</color>, or so_-."; }},
      {"not yet written out", false, [](P p) { p.text.visibleLetters = 5; }},
      {"scaled to nothing", false,
       [](P p) {
         p.panel.SetLocalScale({0, 0, 1});
       }},
      {"tiny", false,
       [](P p) {
         p.panel.SetLocalScale({0.1f, 0.1f, 1});
       }},
      {"off the screen", false,
       [](P p) {
         p.panel.SetLocalPosition({0, 1100});
       }},
      {"partly off the screen", false,
       [](P p) {
         p.panel.SetLocalPosition({520, 0});
       }},
      {"clipped", false,
       [](P p) {
         p.panel.Add<ClipArea>(), p.label.SetLocalPosition({0, 300});
       }},
      {"inside no stencil", false, [](P p) { p.Stencilled(p.text, Stencil::Inside); }},
      {"on a canvas that is off", false, [](P p) { p.canvas.Get<Canvas>()->SetEnabled(false); }},
      {"switched off", false, [](P p) { p.text.SetEnabled(false); }},
  };
  for (const auto& [name, isRead, change] : cases) {
    Poster poster;
    change(poster);
    poster.world.Step(0.02);
    const std::shared_ptr<Material> material = poster.text.material;
    EXPECT_EQ(Sight(poster.world).Reads(poster.text, "It's 20, or so_-."), isRead) << name;
    EXPECT_EQ(poster.text.material, material) << name;
  }
}

TEST(Sight, MissesWhatHidesAPartOfAText) {
  using P = Poster&;
  const struct {
    const char* missed;
    void (*change)(P);
  } cases[] = {
      {"", [](P) {}},
      {"", [](P p) { p.Veil(1); }},
      {"It's20,",
       [](P p) {
         p.Veil(1, {800, 100}).Owner().SetLocalPosition({0, 50});
       }},
      {"It's20,",
       [](P p) {
         p.panel.SetLocalPosition({0, 960});
       }},
      {"",
       [](P p) {
         p.panel.Add<ClipArea>(), p.label.SetLocalPosition({0, 100});
       }},
  };
  for (const auto& [missed, change] : cases) {
    Poster poster;
    change(poster);
    poster.world.Step(0.02);
    EXPECT_EQ(Sight(poster.world).Misses(poster.text), missed);
  }
}

TEST(Sight, NumbersMatchAsAWhole) {
  using Pair = std::pair<const char*, const char*>;
  for (const auto& [text, words] : {Pair{"20", "20"},
                                    {"20 or 0", "0"},
                                    {"3/5", "5"},
                                    {"+5", "5"},
                                    {"x5", "5"},
                                    {"Level 1.", "Level 1"},
                                    {"1-5", "5"},
                                    {"-5", "-5"},
                                    {"1,000", "1,000"}})
    EXPECT_NE(FindWords(text, words), std::string::npos) << words << " in " << text;
  for (const auto& [text, words] : {Pair{"20", "0"},
                                    {"20", "2"},
                                    {"Level 12", "Level 1"},
                                    {"1,000", "1"},
                                    {"2.5", "5"},
                                    {"0:15", "15"},
                                    {"-5", "5"},
                                    {"15 moves", "5 moves"}})
    EXPECT_EQ(FindWords(text, words), std::string::npos) << words << " in " << text;
}

}  // namespace
}  // namespace lumora
