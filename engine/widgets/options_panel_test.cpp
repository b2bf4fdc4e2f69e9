#include "engine/widgets/options_panel.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/widgets.h"

namespace lumora {
namespace {

// The panel of the game's content, with plain pictures.
struct OptionsPanelTest : ::testing::Test {
  OptionsPanelTest() {
    world.Use<Drawing>().SetScreenSize({1080, 1920});
    Assets& assets = world.Use<Assets>();
    AddEngineContent(assets);
    std::vector<ZipFile> files{{"Panel.json", *ReadFile("content/resources/debug/OptionsPanel.json")}};
    for (const char* picture : {"art/panel", "art/button", "art/round_red", "art/icon_close", "monitoring/box"})
      files.push_back({picture + std::string(".json"), R"({"class": "Sprite"})"});
    assets.OpenResourceBytes(WriteZip(files));
    world.Clone(assets.Load<Template>("Panel")->Top());
  }
  void Tap(Vec2 at, double seconds = 0) {
    world.Use<Input>().TouchDown(1, at);
    for (; seconds > 0; seconds -= 0.02) world.Step(0.02);
    world.Use<Input>().TouchUp(1, at);
    for (int i = 0; i < 4; ++i) world.Step(0.02);
  }
  void Press(const std::string& path) {
    Object* object = world.Find("Content/" + path);
    ASSERT_TRUE(object) << path;
    const Object::Corners corners = object->WorldCorners();
    Tap((corners.bottomLeft.XY() + corners.topRight.XY()) * 0.5f);
  }
  std::string Shown(const std::string& path) { return world.Find("Content/" + path)->Get<Text>()->text; }

  World world;
  DebugOptions& options = world.Use<DebugOptions>();
};

TEST_F(OptionsPanelTest, ShowsAndChangesOptions) {
  bool isFree = false;
  int coins = 3;
  std::string chest = "Bronze";
  options.Add("Chests", "Is Free", 1, isFree);
  options.Add({.category = "Chests",
               .name = "Chest",
               .order = 2,
               .kind = DebugOption::Kind::Choice,
               .read = [&] { return chest; },
               .write = [&](const std::string& value) { chest = value; },
               .choices =
                   [] {
                     return std::vector<std::string>{"Bronze", "Silver"};
                   }});
  options.Add({.category = "Chests", .name = "Coins", .kind = DebugOption::Kind::Text, .read = [&] {
                 return std::to_string(coins);
               }});
  options.Add("Chests", "+1", 3, [&] { ++coins; });
  options.SetVisible(true);
  EXPECT_FALSE(world.Find("Content/Coins")) << "categories are folded at first";

  Press("Chests");
  EXPECT_EQ(Shown("Coins/Value"), "3");
  Press("/+1");  // in a group without a name
  EXPECT_EQ(Shown("Coins/Value"), "4");
  Press("Is Free/Toggle");
  EXPECT_TRUE(isFree);
  Press("Chest/Next");
  EXPECT_EQ(Shown("Chest/Value"), "Silver");
  Press("Chest/Next");
  EXPECT_EQ(chest, "Bronze");
  Press("Chest/Previous");
  EXPECT_EQ(chest, "Silver");
}

TEST_F(OptionsPanelTest, OpensWhenTheCornerIsHeld) {
  const Vec2 corner{20, 1900};
  for (int times = 0; times < 2; ++times) Tap(corner, 0.8);
  Tap({300, 1900}, 1.2);
  EXPECT_FALSE(options.IsVisible());
  Tap(corner, 1.2);
  EXPECT_TRUE(options.IsVisible());
  EXPECT_TRUE(world.Find("Window"));
  Tap({960, 1760});
  EXPECT_FALSE(world.Find("Window")) << "closed by its button";
}

}  // namespace
}  // namespace lumora
