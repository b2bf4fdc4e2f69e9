/*
 * Tests the components of this folder in a small project whose scenes are JSON texts. A test makes
 * objects with Make, lets frames pass with Wait and then reads the material that a renderer or
 * image shows. The Paint asset is the counter-check: it must stay as it was wherever a component
 * works on a copy. Components do much of their work in Start and Update, so most results are read
 * after a Wait; enabling and disabling a swapper is expected to act at once.
 */
#include "story/ui/scene_effects/scene_effects.h"

#include <gmock/gmock.h>

#include "engine/assets/content.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers.h"
#include "engine/objects/template.h"
#include "engine/widgets/image.h"
#include "framework/testing.h"
#include "story/ui/scene_effects/material_scripts.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A power of two, so the frame times add up without rounding and the tests can compare sums such
// as 16 frames = 1 second exactly.
constexpr double FrameTime = 1.0 / 16;

// Things made of documents that a test writes down, with a material each of them shares.
struct SceneEffects : testing::Test {
  SceneEffects() { AddEngineContent(game.world.Use<Assets>()); }
  static ModuleLibrary Classes() {
    ModuleLibrary library = Library<>("SceneEffects");
    AddSceneEffectClasses(library);
    return library;
  }
  Object& Make(const std::string& document) {
    Assets& assets = game.world.Use<Assets>();
    return Instantiate(game.project, *ReadTemplate(game.world, Json::Parse(document), assets.Sources()));
  }
  // The cast drops a started frame: 0.1 s is 1.6 frames and runs 1, 0.2 s runs 3, 0.5 s runs 8.
  void Wait(double seconds) { game.Steps(static_cast<int>(seconds / FrameTime), FrameTime); }
  std::shared_ptr<Material> Paint() { return game.world.Use<Assets>().Load<Material>("Paint"); }

  // A map of four pixels: the sun shines on the left half.
  static std::string Map() {
    Texture map(2, 2, {128, 128, 128, 128});
    // Index y * 2 + 1 is the right column. Its alpha 0 is the deepest shadow, while 128 of 255 is
    // about the 0.5 that leaves brightness alone; the small rest is why the shadow tests allow
    // 0.01.
    for (int y = 0; y < 2; ++y) map.Change()[y * 2 + 1] = {128, 128, 128, 0};
    return map.EncodePng();
  }
  TestProject game{{Classes()},
                   {{"Paint.json", R"({"class": "Material", "shader": "Old Sprite", "properties": {
                         "numbers": {"_Amount": 0}, "colors": {"_Color": "#ffffff"}}})"},
                    {"dot.png", Texture(2, 2, {255, 255, 255, 255}).EncodePng()},
                    {"map.png", Map()}}};
};

TEST_F(SceneEffects, TwoPicturesOfWhatFlowsAreHalfALoopApart) {
  Object& water = Make(R"({"components": [{"class": "SpriteRenderer", "sprite": "dot", "materials": ["Paint"]},
      {"class": "FlowMapControlScript", "mat": "Paint", "sprRend": "", "timeLoop": 4, "sendWaveTime": true,
       "waveTimeMultiply": 2}]})");
  const auto parameters = [&] {
    const Properties& values = water.Get<SpriteRenderer>()->SharedMaterial().properties;
    const Vec4 now = values.vectors.Find("_parameters") ? *values.vectors.Find("_parameters") : Vec4();
    return std::vector<float>{now.x, now.y, now.z, *values.numbers.Find("_waveTime")};
  };
  // timer1 runs from 0 to 1 and timer2 from 2 to 3; lerp1 = 2 * 1 / 4 = 0.5, and the wave time is
  // 1 s * 2.
  Wait(1);
  EXPECT_THAT(parameters(), ElementsAre(1, 3, 0.5, 2));
  Wait(1);
  EXPECT_THAT(parameters(), ElementsAre(2, 0, 0, 4));
  water.Get<FlowMapControlScript>()->SetShaderColor("_Color", {1, 0, 0});
  EXPECT_EQ(water.Get<SpriteRenderer>()->SharedMaterial().GetColor(), Color(1, 0, 0));
  EXPECT_EQ(Paint()->GetColor(), Color());
  // After four seconds in all timer1 has wrapped to 0 and timer2 is back at 2, while the wave time
  // runs on without wrapping.
  Wait(2);
  EXPECT_THAT(parameters(), ElementsAre(0, 2, 1, 8));
  EXPECT_FALSE(Paint()->properties.Has("_parameters"));  // the others who use it keep theirs
  EXPECT_THAT(game.errors, IsEmpty());

  // The first has no material and complains in Start. The second has nothing to put its copy on
  // and complains once, although DoPresets runs in every frame, as the failed copy clears the
  // flag.
  Make(R"({"components": [{"class": "FlowMapControlScript"}]})");
  Make(R"({"components": [{"class": "FlowMapControlScript", "mat": "Paint"}]})");
  Wait(1);
  EXPECT_THAT(game.errors, ElementsAre("ERROR ! flowMapScript() material is null", "setShaderProperty() img is null"));
}

TEST_F(SceneEffects, WhatFlowsMayBeAPictureOfTheScreenAndTakeOverTheTextureOfASprite) {
  Object& pond =
      Make(R"({"rect": {}, "components": [{"class": "Image"}, {"class": "FlowMapControlScript", "mat": "Paint",
      "img": "", "doInjectTexture": true, "injectFromSprRend": "Sky"}],
      "children": [{"name": "Sky", "components": [{"class": "SpriteRenderer"}]}]})");
  // Sky has no sprite yet, so the injection has to wait over these 8 frames without giving up.
  Wait(0.5);
  auto& sky = *pond.FindChild("Sky")->Get<SpriteRenderer>();
  sky.sprite = game.world.Use<Assets>().Load<Sprite>("dot");  // it comes later
  Wait(0.5);
  const Properties& values = pond.Get<Image>()->material->properties;
  EXPECT_EQ(*values.textures.Find("_BaseTex"), sky.sprite->texture);
  EXPECT_FALSE(Paint()->properties.Has("_BaseTex"));
}

TEST_F(SceneEffects, OnlyPropertiesThatTheMaterialHasAreSet) {
  Object& lamp = Make(R"({"position": [3, 5, 0], "components": [{"class": "SpriteRenderer", "materials": ["Paint"]},
      {"class": "SetShaderProperty", "mat": "Paint", "rendr": "", "propertyFloatName": "_Amount", "isFloatTime": true,
       "timeMul": 4, "sendFloatEveryFrame": true, "propertyColorName": "_Glow", "setColorContinuously": true}]})");
  // 8 frames * 1/16 s * timeMul 4 = 2. Paint has no _Glow, so SetColor returns before it would add
  // one.
  Wait(0.5);
  const Properties& values = lamp.Get<SpriteRenderer>()->SharedMaterial().properties;
  EXPECT_EQ(*values.numbers.Find("_Amount"), 2);
  EXPECT_FALSE(values.Has("_Glow"));
  EXPECT_EQ(*Paint()->properties.numbers.Find("_Amount"), 0);

  // With cloning off the number goes straight into Paint, so this has to come after the check that
  // Paint still has 0. The 5 is the object's y.
  Make(R"({"position": [3, 5, 0], "components": [{"class": "SetShaderProperty", "mat": "Paint", "sendWorldY": true,
      "cloneMaterialToImage": false, "propertyFloatName": "_Amount"}]})");
  Wait(0.1);
  EXPECT_EQ(*Paint()->properties.numbers.Find("_Amount"), 5);
}

// The camera shows 4 units to each side of (1, 2).
TEST_F(SceneEffects, ANumberCanBeAPlaceOrComeWithThePresets) {
  Camera& camera = game.world.Create("Eye").Add<Camera>();
  camera.isMain = true;
  camera.orthographicSize = 4;
  camera.Owner().SetPosition({1, 2, -10});
  // The square screen makes the view as wide as it is high, so its upper right corner is (1 + 4, 2
  // + 4) = (5, 6).
  game.world.Use<Drawing>().SetScreenSize({100, 100});
  // The lamp stands at (3, 5), which is -2 and -1 from the corner. setValueOnStart alone leaves
  // the 0 of Paint, because Start applies no presets; updateOnce does.
  const std::pair<const char*, float> cases[] = {{R"("sendWorldX": true)", 3},
                                                 {R"("sendWorldY": true)", 5},
                                                 {R"("sendOrthoCamRelativeX": true)", 3 - 5},
                                                 {R"("sendOrthoCamRelativeY": true)", 5 - 6},
                                                 {R"("setValueOnStart": true)", 0},
                                                 {R"("setValueOnStart": true, "updateOnce": true)", 7}};
  for (const auto& [mode, number] : cases) {
    Object& lamp = Make(R"({"position": [3, 5, 0], "components": [{"class": "SpriteRenderer", "materials": ["Paint"]},
        {"class": "SetShaderProperty", "mat": "Paint", "sprRend": "", "propertyFloatName": "_Amount",
         "propertyFloatValue": 7, "propertyColorName": "_Color", "propertyColor": "#ff0000", "setColorOnStart": true, )" +
                        std::string(mode) + "}]}");
    Wait(0.2);
    const Material& own = lamp.Get<SpriteRenderer>()->SharedMaterial();
    EXPECT_FLOAT_EQ(*own.properties.numbers.Find("_Amount"), number) << mode;
    // setColorOnStart is on in every case, but red appears only in the one that applies the
    // presets, which the 7 singles out.
    EXPECT_EQ(own.GetColor(), number == 7 ? Color(1, 0, 0) : Color()) << mode;
  }
}

TEST_F(SceneEffects, ShadersAreSwappedWheneverTheSwapperIsEnabledUnlessItIsOff) {
  // Without cloneMaterials nothing is swapped, but Sign is still shown. With the feature off the
  // swapper also deactivates its own object, so isShown stands for both.
  const struct {
    const char* mode;
    bool swaps, isShown;
  } cases[] = {{R"("featureEnabled": true)", true, true},
               {R"("featureEnabled": true, "cloneMaterials": false)", false, true},
               {R"("featureEnabled": false)", false, false}};
  for (const auto& [mode, swaps, isShown] : cases) {
    Object& scene = Make(R"({"children": [{"name": "Sign", "active": false},
        {"name": "Tree", "components": [{"class": "SpriteRenderer", "materials": ["Paint"]}]},
        {"name": "Swapper", "components": [{"class": "ShaderSwapper", "searchRoots": ["Tree"], "tempEnable": "Sign",
         "swapFromShaders": ["old"], "swapToShaders": ["New"], )" +
                         std::string(mode) + "}]}]}");
    Object& swapper = *scene.FindChild("Swapper");
    const auto shader = [&] { return scene.FindChild("Tree")->Get<SpriteRenderer>()->SharedMaterial().shader; };
    Wait(0.1);
    EXPECT_EQ(shader(), swaps ? "New" : "Old Sprite") << mode;
    EXPECT_EQ(scene.FindChild("Sign")->IsActive(), isShown) << mode;
    EXPECT_EQ(swapper.IsActive(), isShown) << mode;
    if (!swaps) continue;
    // Disabled and Enabled act at once, so no frame passes from here on. Paint is put back in
    // between, or the shader would still be New from the earlier swap.
    swapper.SetActive(false);
    EXPECT_FALSE(scene.FindChild("Sign")->IsActive());
    scene.FindChild("Tree")->Get<SpriteRenderer>()->SetMaterial(Paint());
    swapper.SetActive(true);
    EXPECT_EQ(shader(), "New");
  }
}

TEST_F(SceneEffects, ShadersAreSwappedWheneverTheWatchedObjectAppears) {
  Object& scene = Make(R"({"components": [{"class": "ShaderSwapper", "featureEnabled": true, "searchRoots": ["Tree"],
      "swapOnEnable": false, "WatchObjectEnable": "Lamp", "swapFromShaders": ["stone", "sPRITE"],
      "swapToShaders": ["Stone", "New"]}], "children": [{"name": "Lamp", "active": false},
      {"name": "Tree", "components": [{"class": "SpriteRenderer", "materials": ["Paint"]}]}]})");
  Object& lamp = *scene.FindChild("Lamp");
  const auto shader = [&]() -> std::string& {
    return scene.FindChild("Tree")->Get<SpriteRenderer>()->SharedMaterial().shader;
  };
  Wait(0.2);
  EXPECT_EQ(shader(), "Old Sprite");
  lamp.SetActive(true);
  Wait(0.2);
  EXPECT_EQ(shader(), "New");
  EXPECT_EQ(Paint()->shader, "Old Sprite");
  shader() = "Old Sprite";
  Wait(0.2);
  EXPECT_EQ(shader(), "Old Sprite");
  // One frame must see the lamp inactive, or its return would not count as appearing.
  lamp.SetActive(false);
  Wait(0.1);
  lamp.SetActive(true);
  Wait(0.1);
  EXPECT_EQ(shader(), "New");
}

TEST_F(SceneEffects, AnEffectOnTheScreenFollowsTheCamera) {
  Camera& camera = game.world.Create("Eye").Add<Camera>();
  Object& effect = Make(R"({"position": [0, 0, 7], "components": [{"class": "SpriteRenderer"},
      {"class": "GrabPassHelper", "GrabPassRenderer": ""}]})");
  camera.Owner().SetPosition({2, 3, 1});
  Wait(0.1);
  EXPECT_EQ(effect.Position(), Vec3(2, 3, 7));
  Object& broken = Make(R"({"components": [{"class": "GrabPassHelper"}]})");
  Wait(0.1);
  EXPECT_FALSE(broken.IsActive());
  EXPECT_THAT(game.errors, ElementsAre(HasSubstr("GrabPassHelper has null GrabPassRenderer")));
}

TEST_F(SceneEffects, ThingsTakeOnTheShadowAtTheirPlace) {
  // At scale 4 the map spans x from -2 to 2. x = -1 reads at -1 / 4 + 0.5 = 0.25, in the lit half;
  // x = -3 gives -0.25, which wraps to 0.75, in the dark half. There strength 0.5 turns alpha 0
  // into 0.25, which doubled is a brightness of 0.5.
  Make(R"({"scale": [4, 4, 1], "components": [{"class": "ShadowManager", "shadowMapTexture": "map",
      "ShadowStrengthNPC": 0.5}]})");
  const std::string picture = R"("components": [{"class": "SpriteRenderer", "materials": ["Paint"]},
      {"class": "ShadowObject", "damping": 1}]})";
  const auto brightness = [](Object& thing) { return thing.Get<SpriteRenderer>()->SharedMaterial().GetColor().r; };
  Object& sunny = Make(R"({"position": [-1, 0, 0], )" + picture);
  Object& shady = Make(R"({"position": [-3, 0, 0], )" + picture);  // the map goes on there
  // The first frames go to setting up and taking the renderers; with damping 1 the colour is then
  // reached in one step.
  Wait(0.5);
  EXPECT_NEAR(brightness(sunny), 1, 0.01);
  EXPECT_NEAR(brightness(shady), 0.5, 0.01);
  EXPECT_EQ(shady.Get<SpriteRenderer>()->SharedMaterial().GetColor().a, 1);
  sunny.SetPosition({1, 0, 0});
  Wait(0.2);
  EXPECT_NEAR(brightness(sunny), 0.5, 0.01);
  EXPECT_EQ(Paint()->GetColor(), Color());
  EXPECT_THAT(game.errors, IsEmpty());

  // No tintMaterials are listed, so the object logs an error, goes over to automatic mode and is
  // tinted all the same.
  Object& manual = Make(R"({"position": [1, 0, 0], "components": [{"class": "SpriteRenderer", "materials": ["Paint"]},
      {"class": "ShadowObject", "manual_setup": true, "damping": 1}]})");
  Wait(0.5);
  EXPECT_NEAR(brightness(manual), 0.5, 0.01);
  EXPECT_THAT(game.errors, ElementsAre(HasSubstr("defaulting to AUTO mode")));
}

TEST_F(SceneEffects, TheShadowMapDriftsForAllShaders) {
  Object& clouds = Make(R"({"position": [2, 0, 0], "scale": [4, 4, 1], "components": [{"class": "ShadowManager",
      "shadowMapTexture": "map", "scrollingEnabled": true, "scrollXspeed": 0.25}]})");
  // The scroll is 2 s * 0.25 = 0.5, the scale 1 / 4 = 0.25 and the offset 2 / (4 * 0.5) = 1.
  Wait(2);
  const Properties& globals = game.world.Use<Drawing>().globals;
  EXPECT_EQ(*globals.numbers.Find("_ShadowScrollU"), 0.5f);
  EXPECT_EQ(*globals.numbers.Find("_ShadowScaleUv"), 0.25f);
  EXPECT_EQ(*globals.numbers.Find("_ShadowOffsetU"), 1);
  EXPECT_TRUE(globals.Has("_ShadowTex"));
  // Destroying the manager runs its Disabled, which takes the texture out of the globals.
  game.world.DestroyNow(clouds);
  EXPECT_FALSE(globals.Has("_ShadowTex"));
}

}  // namespace
}  // namespace lumora
