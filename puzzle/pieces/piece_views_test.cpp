#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/animation/animator.h"
#include "engine/assets/content_check.h"
#include "engine/draw/particles.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/bonuses/bonus_views.h"
#include "puzzle/pieces/bonuses/lightning_view.h"
#include "puzzle/pieces/boosters/bomb_drops.h"
#include "puzzle/pieces/obstacles/crate_and_ore.h"
#include "puzzle/pieces/plain/enchanted.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/view/board/view_factory.h"
#include "puzzle/view/effects/effects.h"
#include "puzzle/view/panels/banners.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct PieceViews : ::testing::Test {
  template <class T>
  T& Take(std::string_view key = T::POOL_KEY) {
    return *board.pool->GetFromPool<T>(key);
  }
  template <class T>
  T& Take(const std::string& document, std::string_view key) {
    board.Register(document);
    for (;;)
      if (T& view = Take<T>(key); !view.Owner().name.starts_with("View"))
        return view;  // not the plain one of all tests
  }
  PieceViews() { board.Rest(); }
  // Builds the views of a piece as the board does.
  ChipViewContainer& Build(puzzle::Match3Chip& chip) {
    return *board.Field().CreateMatch3ChipView(&chip, board.Field().FieldLayer(), {1, 1});
  }
  static std::shared_ptr<AnimationClip> LongClip() {
    const auto clip = std::make_shared<AnimationClip>();
    clip->length = 9;
    return clip;
  }
  void Wait(double seconds) {
    for (double time = 0; time < seconds - 1e-9; time += 0.05) board.Step(0.05);
  }
  TestBoard board{puzzle::GenerateTestLevel("PlainLevel_3x3")};
};

// --- coloured pieces

TEST_F(PieceViews, AnEnchantedPieceShowsItsOverlayInstead) {
  puzzle::Match3Chip& chip = *board.Board()[Vec2Int{1, 1}]->Chip();
  const std::string colour(ToString(chip.GetComponent<puzzle::ColorPieceMatchingComponent>()->MatchingType));
  chip.GetOrAddComponent<puzzle::EnchantedComponent>().Enchanted = true;

  const ChipViewContainer& view = Build(chip);
  EXPECT_EQ(view.ViewCache.GetView<RegularPieceView>()->PoolKey(), "RegularPieceView" + colour);
  EXPECT_EQ(view.ViewCache.GetView<EnchancedPieceView>()->PoolKey(), "EnhancedPieceView" + colour);
}

TEST_F(PieceViews, AnEnchantmentShinesUntilItIsStopped) {
  auto& overlay = Take<EnchancedPieceView>(R"({"name": "Overlay", "components": [
      {"class": "EnchancedPieceView", "colorID": "Barrel", "animation": "", "animator": ""},
      {"class": "ClipPlayer"}, {"class": "Animator", "enabled": false}]})",
                                           "EnhancedPieceViewBarrel");
  overlay.Owner().Get<ClipPlayer>()->AddClip("Shine", LongClip());
  for (const bool isShining : {true, false}) {
    isShining ? overlay.PlayEnchance() : overlay.StopEnchance();
    EXPECT_EQ(overlay.Owner().Get<ClipPlayer>()->IsPlaying(), isShining);
    EXPECT_EQ(overlay.Owner().Get<Animator>()->IsEnabled(), isShining);
  }
}

constexpr const char* Piece = R"({
  "name": "Piece",
  "components": [
    {"class": "RegularPieceView", "colorID": "Barrel", "indicatorRenderer": "Base/Mark", "animationController": "",
     "indicators": [null, null]},
    {"class": "ClipPlayer"}],
  "children": [{"name": "Base", "children": [{"name": "Mark", "components": [{"class": "SpriteRenderer"}]}]},
               {"name": "FX", "active": false}]})";

TEST_F(PieceViews, TheIndicatorTurnsWithTheRocketAndIsGoneForTheNextPiece) {
  auto& piece = Take<RegularPieceView>(Piece, "RegularPieceViewBarrel");
  const auto& mark = *piece.Owner().FindChild("Base/Mark");

  piece.UpdateIndicator(RegularPieceView::IndicatorType::Rocket, true);
  EXPECT_NEAR(mark.LocalRotation().Euler().z, 270, 0.01);
  board.pool->PushToPool(&piece);
  EXPECT_NEAR(Take<RegularPieceView>("RegularPieceViewBarrel").Model->FindChild("Mark")->LocalRotation().Euler().z, 0,
              0.01);
}

TEST_F(PieceViews, AnIndicatorThatChangesWhileItTremblesKeepsItsSize) {
  auto& piece = Take<RegularPieceView>(Piece, "RegularPieceViewBarrel");
  Object& mark = *piece.Owner().FindChild("Base/Mark");
  for (int changes = 0; changes < 4; ++changes) {
    mark.Get<SpriteRenderer>()->sprite = std::make_shared<Sprite>();
    piece.UpdateIndicator(RegularPieceView::IndicatorType::Rocket);
    Wait(0.1);
    EXPECT_NE(mark.LocalScale(), Vec3(1, 1, 1));
  }
  Wait(0.5);
  EXPECT_EQ(mark.LocalScale(), Vec3(1, 1, 1));
}

TEST_F(PieceViews, AHintEndsWithThePieceInItsOwnSize) {
  auto& piece = Take<RegularPieceView>("RegularPieceViewRed");
  piece.StartPlayHint(-0.3f);
  Wait(1);
  EXPECT_GT(piece.Model->LocalScale().x, 1.001f);
  piece.StopPlayHint();
  Wait(0.3);
  EXPECT_EQ(piece.Model->LocalScale(), Vec3(1, 1, 1));
}

TEST_F(PieceViews, ATemplateMayShowABodyOrALargeText) {
  const char* const base = R"({"name": "Body", "components": [{"class": "$", "spriteRenderer": "Base"}],
      "children": [{"name": "Base", "components": [{"class": "SpriteRenderer"}]}]})";
  auto& part = Take<PartOfSolidBodyView>(Replace(base, "$", "PartOfSolidBodyView"), "PartOfBody");
  part.SetColor({1, 0, 0});
  EXPECT_EQ(part.Owner().InChildren<SpriteRenderer>()->color, Color(1, 0, 0));
  ChipViewContainer& chip = Build(*board.Board()[Vec2Int{1, 1}]->Chip());
  part.StandOn(chip);
  auto& clips = *chip.Container().Get<ClipPlayer>();
  clips.AddClip("PieceAnimations-Destroy", LongClip());
  part.StartPlayDestroy();
  chip.Container().SetLocalScale({3, 3, 3});
  EXPECT_TRUE(clips.IsPlaying("PieceAnimations-Destroy"));
  part.StopPlayDestroy();
  EXPECT_FALSE(clips.IsPlaying());
  EXPECT_EQ(chip.Container().LocalScale(), Vec3(1, 1, 1));

  const auto comeAndGo = [&](const char* name, auto& view) {
    EXPECT_TRUE(view.Owner().IsActive()) << name;
    board.pool->PushToPool(&view);
    EXPECT_FALSE(view.Owner().IsActive()) << name;
  };
  const auto document = [&](const char* name) {
    return Replace(Replace(base, "$", name), R"(, "spriteRenderer": "Base")", "");
  };
  comeAndGo("a body", Take<SolidBodyView>(document("SolidBodyView"), "SolidBody"));
  comeAndGo("the end", Take<GameOverWindow>(document("GameOverWindow"), "GameOverWindow"));
  comeAndGo("a victory", Take<VictoryAnimation>(document("VictoryAnimation"), "VictoryAnimation"));
}

TEST_F(PieceViews, WithoutABaseThereIsAnError) {
  log::Recorder log;
  board.Register(R"({"name": "Bare", "components": [{"class": "BombPlusBombView"}]})");
  EXPECT_THAT(log.Text(), HasSubstr("View templates should be a variant of BaseChipView template"));
}

// --- obstacles

struct Obstacles : PieceViews {
  CrateChipView& Crate(int strength) {
    auto& crate = Take<CrateChipView>();
    crate.ConstructTiers<CrateObstacleTier>(*board.pool, strength);
    return crate;
  }
  static std::vector<int> Shown(const CrateChipView& crate) {
    std::vector<int> tiers;
    for (const auto* tier : crate.Owner().All<CrateObstacleTier>())
      tiers.push_back(static_cast<int>(tier->CurrentTier()) + 1);
    return tiers;
  }
};

TEST_F(Obstacles, ShowTheTierOfTheirStrength) {
  const CrateChipView& crate = Crate(3);
  EXPECT_EQ(crate.Owner().ChildCount(), 3u + 2);  // three tiers, beside what every view of these tests has
  EXPECT_THAT(Shown(crate), ElementsAre(3));
}

TEST_F(Obstacles, TheOldTierBreaksWhileTheNewOneShows) {
  CrateChipView& crate = Crate(3);
  crate.PlayExplode(2);
  EXPECT_THAT(Shown(crate), ElementsAre(2, 3));
  Wait(1.9);
  EXPECT_THAT(Shown(crate), ElementsAre(2, 3));
  Wait(0.2);
  EXPECT_THAT(Shown(crate), ElementsAre(2));
}

TEST_F(Obstacles, ACopyShowsTheLastTierAlone) {
  CrateChipView& crate = Crate(3);
  crate.PlayExplode(2);
  EXPECT_THAT(Shown(*board.world.Clone(crate.Owner()).Get<CrateChipView>()), ElementsAre(1));
}

TEST_F(Obstacles, TheLastHitGivesAllTiersBack) {
  CrateChipView& crate = Crate(2);
  const size_t free = board.pool->CountFree();
  crate.PlayExplode(0);
  Wait(2.1);
  EXPECT_EQ(board.pool->CountFree(), free + 2);
  EXPECT_TRUE(crate.Owner().IsActive());
}

TEST_F(Obstacles, MoreStrengthThanTiersIsLoggedAndShowsAsTheLastTier) {
  log::Recorder log;
  CrateChipView& crate = Crate(6);
  EXPECT_THAT(log.Text(), HasSubstr("Component strength 5 is greater than max RockView tier levels amount 4"));
  crate.PlayExplode(5);
  Wait(2.1);
  EXPECT_THAT(Shown(crate), ElementsAre(5));
}

// --- bonuses

TEST_F(PieceViews, ARocketTurnsOver) {
  auto& rocket = Take<RocketView>();
  const auto angle = [&] { return std::lround(rocket.Model->LocalRotation().Euler().z); };
  rocket.RotateRocket(true);
  Wait(0.15);
  EXPECT_EQ(angle(), 90);
  rocket.SetOrientation(false);
  EXPECT_EQ(angle(), 0);
}

TEST_F(PieceViews, RocketsComeInTheirWaves) {
  auto& view = Take<BombPlusRocketView>(R"({
    "name": "Both",
    "components": [{"class": "BombPlusRocketView", "delayBeforeRockets": 0.2, "wave1Delay": 0.1, "wave2Delay": 0.3,
                    "horizontalRockets": ["Row"], "verticalRockets": ["Column"]}],
    "children": [{"name": "Base"}, {"name": "Row", "active": false}, {"name": "Column", "active": false}]})",
                                        "BombPlusRocketView");
  view.SetWaves(true, true);
  view.PlayActivateAnimation();
  const auto shown = [&] {
    return std::pair(view.Owner().FindChild("Row")->IsActive(), view.Owner().FindChild("Column")->IsActive());
  };
  Wait(0.25);
  EXPECT_EQ(shown(), std::pair(false, false));
  Wait(0.15);
  EXPECT_EQ(shown(), std::pair(true, false));
  Wait(0.35);
  EXPECT_EQ(shown(), std::pair(true, true));
  board.pool->PushToPool(&view);
  EXPECT_FALSE(view.Owner().FindChild("Row")->IsActiveSelf());
}

constexpr const char* Lightning = R"({
  "name": "Lightning",
  "components": [{"class": "SimpleLightningView", "lineRenderer": "", "startPoint": "Start", "finalPoint": "End"},
                 {"class": "LineRenderer"}],
  "children": [{"name": "Start"}, {"name": "End"}]})";

TEST_F(PieceViews, TheLightningOfABulbComesAndGoes) {
  board.Register(Lightning);
  auto& bulb = Take<BulbView>(R"({
    "name": "Bulb", "children": [{"name": "Base"}],
    "components": [{"class": "BulbView", "startBoltsDelay": 0.3, "boltsAnimationLength": 0.5}]})",
                              "BulbView");
  bulb.behaviourPool = *board.pool;
  auto& burst = Take<RegularPieceView>("RegularPieceViewRed");
  burst.StartPlayDestroy();
  bulb.Init({{{1, 1}}, {{2, 2}}, {{3, 3}}, {{4, 4}, burst}});
  bulb.PlayActivateAnimation();
  const auto bolts = [&] { return board.world.All<SimpleLightningView>().size(); };
  Wait(0.2);
  EXPECT_EQ(bolts(), 0u);
  Wait(0.2);
  EXPECT_EQ(bolts(), 3u);
  board.pool->PushToPool(&bulb);  // which doesn't matter to them
  Wait(0.6);
  EXPECT_EQ(bolts(), 0u);
}

TEST_F(PieceViews, LightningHasAPointForEachSegment) {
  auto& bolt = Take<SimpleLightningView>(Lightning, SimpleLightningView::POOL_KEY);
  const auto& points = bolt.Owner().Get<LineRenderer>()->points;
  bolt.Init({0, 0}, {0.5f, 0});
  EXPECT_EQ(points.size(), 3u);
  bolt.Init({0, 0}, {2.6f, 0});
  EXPECT_EQ(points.size(), 10u);
  EXPECT_NEAR(points.back().x, 2.6f, 0.11f);
}

TEST(BulbSprites, EachColourHasItsPlace) {
  BulbSprites bulbs;
  for (int i = 0; i < 8; ++i) bulbs.sprites.push_back(std::make_shared<Sprite>());
  EXPECT_EQ(bulbs.Of(puzzle::ChipMatching::Blue), bulbs.sprites[0]);
  EXPECT_EQ(bulbs.Of(puzzle::ChipMatching::Orange), bulbs.sprites[5]);
  EXPECT_EQ(bulbs.Of(puzzle::ChipMatching::Fruit), bulbs.sprites[7]);
  log::Recorder log;
  EXPECT_EQ(bulbs.Of(puzzle::ChipMatching::Barrel), nullptr);
  EXPECT_THAT(log.Text(), HasSubstr("[ColorBombView] Could not find corresponding color"));
}

// --- effects

TEST_F(PieceViews, EffectsTakeTheColourOfAPiece) {
  auto& star = Take<SuperGlintBombStar>(R"({
    "name": "Star",
    "components": [
      {"class": "SuperGlintBombStar", "colorSwappers": [""]},
      {"class": "ChipFXcolorSwapper", "renderers": [":SpriteRenderer", ":ParticleSystem", ":TrailRenderer"],
       "trailEndBrightnessMultiply": 0.5},
      {"class": "SpriteRenderer"}, {"class": "ParticleSystem"}, {"class": "TrailRenderer"}]})",
                                        SuperGlintBombStar::POOL_KEY);
  EXPECT_FALSE(star.Owner().IsActive());
  star.SwapColorsAndMaterials(puzzle::ChipMatching::Red);
  EXPECT_EQ(star.Owner().Get<SpriteRenderer>()->color, Color(1, 0, 0, 1));
  EXPECT_EQ(star.Owner().Get<ParticleSystem>()->startColor, Color(1, 0, 0, 1));
  EXPECT_EQ(star.Owner().Get<TrailRenderer>()->endColor, Color(0.5f, 0, 0, 0));
}

TEST_F(PieceViews, ASortingAxisHoldsWhileItsCameraIsThere) {
  const auto camera = Json::Parse(
      R"({"name": "Eye", "components": [{"class": "CustomTransparentSortingAxis", "customAxis": [0, 1, 0]}]})");
  Object& eye = Instantiate(*board.container, *ReadTemplate(board.world, camera, board.world.Use<Assets>().Sources()));
  EXPECT_EQ(board.world.Use<Drawing>().sortAxis, Vec3(0, 1, 0));
  board.world.Destroy(eye);
  board.Step();
  EXPECT_EQ(board.world.Use<Drawing>().sortAxis, Vec3(0, 0, 1));
}

TEST_F(PieceViews, AViewThatComesBackIsTriggeredAndStandsInItsPoseAtOnce) {
  const auto bundle = board.world.Use<Assets>().OpenBundle(
      "spare", WriteZip({{"Small.json", R"({"class": "AnimationClip", "tracks": {".scale": [[0, [0.5, 0.5, 0.5]]]}})"},
                         {"Big.json", R"({"class": "AnimationClip", "tracks": {".scale": [[0, [2, 2, 2]]]}})"},
                         {"States.json", R"({"class": "AnimatorController", "parameters": {"grow": "Trigger"},
      "layers": [{"states": {"Idle": {"clip": "Small"}, "Grown": {"clip": "Big"}},
                  "transitions": [{"from": "Idle", "to": "Grown", "when": ["grow"]}]}]})"},
                         {"View.json", R"({"components": [{"class": "Animator", "controller": "States"},
      {"class": "SetTriggerOnEnable", "animator": "", "triggerName": "grow"}, {"class": "AnimatorFixer"}]})"}}));
  Object& view = Instantiate(*board.container, *bundle->Load<Template>("View"));
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(view.LocalScale(), Vec3(2, 2, 2));
    view.SetActive(false);
    view.Get<Animator>()->Rebind();
    view.SetLocalScale({1, 1, 1});
    view.SetActive(true);
  }
}

TEST(TemplateNeeds, ATemplateIsRefusedForWhatItLacks) {
  TestBoard board = TestBoard::WithContent(puzzle::GenerateTestLevel("PlainLevel_3x3"));
  const std::string blast = R"({"class": "Animator", "controller": "Game/Boosters/BlastStates"})";
  const std::pair<std::string, std::vector<std::string>> cases[] = {
      {R"({"class": "SuperGlintBombDropEffect"}, )" + blast, {}},
      {R"({"class": "SuperGlintChipBombedEffect"})", {R"(SuperGlintChipBombedEffect needs the child "bomb")"}},
      {R"({"class": "ArrowShot"}, )" + blast,
       {R"(ArrowShot needs the parameter "AutoPlayOutro")", R"(ArrowShot needs the state "Outro")"}},
      {R"({"class": "GlintFlyingStar"})",
       {R"(GlintFlyingStar needs the field "animator")", R"(GlintFlyingStar needs the trigger "hit")"}}};
  for (const auto& [components, expected] : cases) {
    const Json document = Json::Parse(R"({"name": "View", "components": [)" + components + "]}");
    const auto read = ReadTemplate(board.world, document, board.world.Use<Assets>().Sources());
    ContentCheck check(document, [](const std::string&) { return nullptr; });
    read->Top().Get<IPoolable>()->CheckContent(check);
    std::vector<std::string> reasons;
    for (const JsonError& mistake : check.Mistakes()) reasons.push_back(mistake.reason);
    EXPECT_EQ(reasons, expected);
  }
}

TEST_F(PieceViews, AnAnimatorTellsOfItsStateOnce) {
  AnimationStateInfoHelper helper;
  Animator animator;
  int calls = 0;
  helper.OnExitEvent = [&] { ++calls; };
  for (int i = 0; i < 2; ++i) {
    helper.Enter(animator, {}, 0);
    helper.Exit(animator, {}, 0);
  }
  EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace lumora
