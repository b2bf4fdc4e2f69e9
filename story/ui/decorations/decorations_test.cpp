#include <gmock/gmock.h>

#include "engine/animation/animator.h"
#include "engine/assets/content.h"
#include "engine/draw/mesh.h"
#include "engine/objects/scenes.h"
#include "engine/objects/template.h"
#include "engine/widgets/image.h"
#include "framework/testing.h"

#include "story/ui/decorations/controllers.h"
#include "story/ui/decorations/ping_pongs.h"
#include "story/ui/decorations/sheen.h"

namespace lumora {
namespace {

struct Decorations : testing::Test {
  // A new game with an object at 1, 2, twice its size and turned by 10 degrees.
  Object& Start(const std::string& components) {
    ModuleLibrary library = Library<>("Decorations");
    AddDecorationClasses(library);
    game = nullptr;
    game = std::make_unique<TestProject>(
        ModuleLibraries{library},
        std::vector<ZipFile>{{"Thing.json", R"({"name": "Thing", "position": [1, 2, 0], "scale": [2, 2, 2],
                                               "components": [)" +
                                                components + "]}"},
                             {"Shiny.json", R"({"class": "Material", "shader": "Sheen", "properties": {"textures":
                                               {"_AddTex": "glint"}, "numbers": {"_ScrollX": 0, "_ImageWorldX": 0}}})"},
                             {"glint.png", Texture(2, 2, {255, 255, 255, 255}).EncodePng()},
                             {"Counter.json", R"({"class": "AnimatorController", "parameters": {"Count": 0},
                                                 "layers": [{"states": {"Idle": {}}}]})"}});
    AddEngineContent(game->world.Use<Assets>());
    Object& thing = game->world.Clone(game->world.Use<Assets>().Load<Template>("Thing")->Top());
    thing.SetLocalEuler({0, 0, 10});
    return thing;
  }
  void Wait(double seconds) { game->Steps(static_cast<int>(seconds * 16), 1.0 / 16); }
  std::shared_ptr<Material> Shiny() { return game->world.Use<Assets>().Load<Material>("Shiny"); }
  void TearDown() override { EXPECT_THAT(game->errors, testing::IsEmpty()); }

  std::unique_ptr<TestProject> game;
};

TEST_F(Decorations, EachStandsWhereItsRhythmSays) {
  struct Case {
    std::string component;
    double seconds;
    std::vector<float> expected;  // x, y, width, height, degrees
  };
  const Case cases[] = {
      {R"("ScalePingPong")", 0.25, {1, 2, 2.1, 2.1, 10}},
      {R"("ScalePingPong", "speedMul": 3, "frequency2": 5, "scaleMaxMultiply": 0.1)", 0.25, {1, 2, 1.6, 1.6, 10}},
      {R"("ScalePingPong", "timeOffset": 0.25)", 0.5, {1, 2, 1.9, 1.9, 10}},
      {R"("ScalePingPongBubble", "scaleMaxMultiplyY": 0.25)", 0.5, {1, 2, 2, 1.5, 10}},
      {R"("RotatePingPong", "applyToAxis": [0, 0, 20], "scaleMaxMultiply": 0.5)", 0.75, {1, 2, 2, 2, 20}},
      {R"("RotateMe", "speedMul": 2)", 3, {1, 2, 2, 2, 40}},
      {R"("ComboPingPong", "MulAdd": 1)", 0.25, {1, 3.05, 2, 2, 10}},
      {R"("ComboPingPong", "doMovePong": false, "doScalePong": true, "doSwingPong": true, "speedMul": 2,
          "frequency2": 1)",
       0.25,
       {1, 2, 1.9, 1.9, 10.5}},
      {R"("TranslatePingPong")", 0.75, {1, 2.95, 2, 2, 10}},
      {R"("TranslatePingPong", "forcePositive": true)", 0.75, {1, 3.05, 2, 2, 10}},
      {R"("TranslatePingPong", "forcePositive": true, "clampNegativeToZero": true)", 0.75, {1, 3, 2, 2, 10}},
      {R"("TranslatePingPong", "sinBias": 5, "sinMaxClamp": 0)", 0.25, {1, 3.1, 2, 2, 10}},
      {R"("TranslatePingPong", "sinBias": 5)", 0.25, {1, 3.05, 2, 2, 10}},
      {R"("TranslatePingPongLoop", "totalTime": 2, "randomTimeAdd": 0)", 0.5, {26, 2, 2, 2, 10}},
      {R"("TranslatePingPongLoop", "totalTime": 2, "randomTimeAdd": 0)", 3, {51, 2, 2, 2, 10}}};
  for (const auto& [component, seconds, expected] : cases) {
    const Object& thing = Start(R"({"class": )" + component + "}");
    Wait(seconds);
    const Vec3 place = thing.Position(), size = thing.LocalScale();
    EXPECT_THAT((std::vector{place.x, place.y, size.x, size.y, thing.Rotation().Euler().z}),
                testing::Pointwise(testing::FloatNear(0.002f), expected))
        << component;
  }
}

TEST_F(Decorations, SwingsGoOnWhileTheGameStandsStillAndCopiesAreOutOfStep) {
  Object& thing = Start(R"({"class": "ScalePingPong", "randomTimeOffset": true}, {"class": "RotateMe"},
                           {"class": "TranslatePingPong", "mulAdd": 0})");
  const Object& twin = game->world.Clone(thing);
  game->world.clock.scale = 0;
  Wait(0.25);
  const float before = thing.LocalScale().x;
  EXPECT_NE(twin.LocalScale().x, before);
  Wait(0.5);
  EXPECT_NEAR(thing.LocalScale().x, 4 - before, 1e-4);
  EXPECT_EQ(thing.Position(), Vec3(1, 2));
  EXPECT_NEAR(thing.Rotation().Euler().z, 10, 1e-3);
}

TEST_F(Decorations, ColoursReachTheirTargets) {
  struct Case {
    std::string component;
    double seconds;
    float image, material;  // their red
  };
  const Case cases[] = {{R"("ColorPingPong")", 0.5, 0.75, 1},
                        {R"("ColorPingPong", "saturate": 9)", 0.5625, 0.5, 1},
                        {R"("ColorPingPong", "switchHard": true)", 0.125, 0.5, 1},
                        {R"("ColorPingPong", "switchHard": true, "switchBias": -0.9)", 0.125, 1, 1},
                        {R"("ComboPingPong", "DoColorPong": true)", 0.75, 0.5, 0.5},
                        {R"("ComboPingPong", "DoColorPong": true)", 1.0625, 1, 1}};
  for (const auto& [component, seconds, image, material] : cases) {
    const Object& thing = Start(R"({"class": "Image"}, {"class": )" + component +
                                R"(, "imageToAnimate": "", "materialToAnimate": "Shiny"})");
    Wait(seconds);
    EXPECT_NEAR(thing.Get<Image>()->color.r, image, 1e-4) << component;
    EXPECT_NEAR(Shiny()->GetColor().r, material, 1e-4) << component;
  }
}

TEST_F(Decorations, ControllersSteerWhatIsBelowThem) {
  Object& thing = Start(R"({"class": "AnimatorValueSetter", "variable": "Count", "value": -2.7},
      {"class": "Animator", "controller": "Counter"}, {"class": "AnimatorPlaybackController", "PlaybackSpeed": 3},
      {"class": "PingPongPlaybackController", "playbackSpeedMultiplier": 4})");
  const Ref spinner = game->world.Create("Below", &thing).Add<RotateMe>();
  Animator& animator = *thing.Get<Animator>();
  Wait(0.125);
  EXPECT_EQ(animator.speed, 3);
  EXPECT_EQ(spinner->speedMul, 4);

  game->world.DestroyNow(spinner->Owner());
  std::vector<int> counts;
  for (const float value : {3.f, 5.5f, 5.5f}) {
    thing.Get<AnimatorValueSetter>()->value = value;
    game->Steps(1);
    counts.push_back(animator.GetInt("Count"));
  }
  EXPECT_EQ(counts, (std::vector{-2, -2, 5}));
}

TEST_F(Decorations, ACanvasGetsTheNextCameraWhenItsOwnIsGone) {
  const Canvas& canvas = *Start(R"({"class": "Canvas"}, {"class": "CameraToCanvas", "canvas": ""})").Get<Canvas>();
  Camera& first = game->world.Create("First").Add<Camera>();
  game->Steps(1);
  EXPECT_EQ(canvas.camera.Get(), &first);
  game->world.DestroyNow(first.Owner());
  Camera& second = game->world.Create("Second").Add<Camera>();
  game->world.Use<Scenes>().loaded.Fire("Next", {});
  EXPECT_EQ(canvas.camera.Get(), &second);
}

TEST_F(Decorations, ACountdownDestroysItsObjectOnlyIfItWasSet) {
  const Ref timed = Start(R"({"class": "SelfDestroyTimed", "countDownTime": 0.5})");
  const Ref lasting = game->world.Create("Lasting").Add<SelfDestroyTimed>();
  Wait(0.4375);
  EXPECT_TRUE(timed);
  Wait(0.0625);
  EXPECT_TRUE(!timed && lasting);
}

struct Sheens : Decorations {
  scrollMaterialSheen& Shine(const std::string& fields) {
    const Object& thing = Start(R"({"class": "Image"}, {"class": "scrollMaterialSheen", "mat": "Shiny",
                                    "xScrollTime": 0.125, )" +
                                fields + "}");
    image = thing.Get<Image>();
    return *thing.Get<scrollMaterialSheen>();
  }
  std::string Offsets(int frames) {  // "<" at the start, "=" halfway, ">" at the end, "." before any
    std::string seen;
    while (frames--) {
      Wait(0.0625);
      const Vec4* offset = image->material->properties.vectors.Find("_AddTexOffset");
      seen += offset ? "<=>"[std::lround(offset->x) + 1] : '.';
    }
    return seen;
  }
  Image* image = nullptr;
};

TEST_F(Sheens, PassesWaitForTheirTriggerAndTheirDelays) {
  const std::pair<const char*, const char*> cases[] = {
      {R"("loop": true)", "........"},
      {R"("startSheen": true, "loop": false)", "<=>>>>>>"},
      {R"("startSheen": true, "loopScrollDelay": 0.125)", "<=>><<=>"},
      {R"("startSheen": true, "loop": false, "startScrollDelay": 0.125)", "<<<=>>>>"}};
  for (const auto& [fields, expected] : cases) {
    Shine(fields);
    EXPECT_EQ(Offsets(8), expected) << fields;
    EXPECT_TRUE(Shiny()->properties.vectors.Empty());
  }
}

TEST_F(Sheens, EitherTriggerBeginsAPassAnewDuringOneAndAfterIt) {
  scrollMaterialSheen& sheen = Shine(R"("loop": false)");
  for (const int frames : {2, 4, 4}) {
    sheen.startSheen = true;
    EXPECT_EQ(Offsets(frames), std::string("<=>>").substr(0, frames));
  }
  for (const int frames : {2, 4}) {
    sheen.ActivateSheenTrigger();
    EXPECT_EQ(Offsets(frames), std::string("<=>>").substr(0, frames));
  }
}

TEST_F(Sheens, NumbersAreWrittenOnlyWhereTheMaterialHasThem) {
  Shine(R"("startSheen": true, "useScrollNameIfMasked": true, "sendOrthoCamRelativeX": true, "sendWorldY": true)");
  Wait(0.0625);
  const auto& numbers = image->material->properties.numbers;
  EXPECT_EQ(*numbers.Find("_ScrollX"), -1);
  EXPECT_EQ(*numbers.Find("_ImageWorldX"), 1 - 540);
  EXPECT_FALSE(numbers.Contains("_ImageWorldY"));
}

TEST_F(Sheens, AMeshGetsACopyUnlessItHasSeveralMaterials) {
  for (const bool several : {false, true}) {
    const Object& thing =
        Start(std::string(R"({"class": "MeshRenderer", "materials": ["Shiny")") + (several ? R"(, "Shiny")" : "") +
              R"(]}, {"class": "scrollMaterialSheen", "anim": true})");
    Wait(0.0625);
    const Material& shown = thing.Get<MeshRenderer>()->SharedMaterial();
    EXPECT_EQ(shown.name, several ? "Shiny" : "Shiny_cloned");
    EXPECT_TRUE(shown.properties.vectors.Contains("_AddTexOffset"));
  }
}

}  // namespace
}  // namespace lumora
