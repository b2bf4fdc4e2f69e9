/*
 * Plays the booster animations on a small test stage and checks what is on show at chosen moments
 * of the stage's own clock. The fixtures and tests first register the templates that the effects
 * need, then play one animation, let time pass with Wait or Step, and count the live views by
 * type. Expected moments lie a little before or after a change, so that the granularity of the
 * steps does not matter. The mishap test goes another way: it sends actions through the whole
 * controller and looks at the log and the state of the game.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "base/log_recorder.h"
#include "engine/widgets/controls.h"
#include "puzzle/pieces/boosters/arrows.h"
#include "puzzle/pieces/boosters/bomb_drops.h"
#include "puzzle/pieces/boosters/star_meter.h"
#include "puzzle/pieces/boosters/stars.h"
#include "puzzle/pieces/test_stage.h"
#include "puzzle/play/game.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {
namespace {

// --- stars

struct Stars : ::testing::Test {
  // The meter goes under the canvas because the star animations look for it among the children of
  // the view's UI layer. Animators, slider backgrounds and the moving parts of the bonus star are
  // left out, which the meter's code puts up with.
  Stars() {
    stage.RegisterView("GlintFlyingStar");
    stage.RegisterView("SuperGlintFlyingStar");
    stage.RegisterView("SuperGlintStarExplosion");
    const Json meterTemplate = Json::Parse(R"({
      "name": "Meter",
      "components": [{"class": "GlintStarMeterView", "bonusStar": "Star", "superStar": "Super",
                      "effectLayer": "Effects", "slider": "Slider"}],
      "children": [{"name": "Star", "components": [{"class": "BonusStar"}]}, {"name": "Super"}, {"name": "Effects"},
                   {"name": "Slider", "components": [{"class": "Slider", "max": 100}]}]})");
    const auto read = ReadTemplate(stage.world, meterTemplate, stage.world.Use<Assets>().Sources());
    meter = Instantiate(*stage.container, *read, stage.world.Find("Board/Canvas"));
  }
  float Shown() { return meter->FindChild("Slider")->Get<Slider>()->value; }
  template <class T>
  size_t Seen() {
    return stage.world.All<T>().size();
  }

  Stage stage;
  Ref<Object> meter;
};

// The fill starts 0.2 seconds in and takes half a second, so the slider still shows 0 at 0.2 and
// has reached 40 by 0.7. The second look comes at 0.8.
TEST_F(Stars, FillTheMeter) {
  stage.Play<PlayGlintStarFiller>({.Percents = 40}, 0.2);
  stage.Wait(0.2);
  EXPECT_EQ(Shown(), 0);
  stage.Wait(0.6);
  EXPECT_EQ(Shown(), 40);
}

TEST_F(Stars, FlyFromTheMeterAndBurst) {
  const Tween batch = stage.Play<PlayShootStarGlintsAnimation>({.TargetSlotPos = {2, 3}}, 0, 0.4);
  EXPECT_DOUBLE_EQ(batch.Duration(), 1.8);
  // The star leaves the pool switched off and is turned on when its flight starts, so nothing
  // counts before the clock moves.
  EXPECT_EQ(Seen<GlintFlyingStar>(), 0);
  stage.Wait(0.1);
  ASSERT_EQ(Seen<GlintFlyingStar>(), 1);
  EXPECT_EQ(Seen<SuperGlintStarExplosion>(), 0);
  // This makes it 0.5 seconds, past the landing at 0.4. The star stays on its target beside the
  // explosion until both go back to the pool.
  stage.Wait(0.4);
  const Vec3 star = stage.world.First<GlintFlyingStar>()->Owner().Position();
  EXPECT_LT((star - stage.PlaceOf({2, 3})).XY().Length(), 0.01f);
  EXPECT_EQ(Seen<SuperGlintStarExplosion>(), 1);
  stage.Wait(1);
  EXPECT_EQ(Seen<GlintFlyingStar>() + Seen<SuperGlintStarExplosion>(), 0);
}

TEST_F(Stars, LeaveTheSuperStarOneAfterTheOther) {
  // The first flight is short, the second one long.
  meter->FindChild("Super")->SetPosition(stage.PlaceOf({0, 0}) + Vec3(0, std::sqrt(35.0f)));
  const std::vector<Vec2Int> slots{{0, 0}, {4, 0}};
  const double begun = stage.world.clock.now, far = stage.PlaceOf({4, 0}).x - stage.PlaceOf({0, 0}).x;
  stage.Play<PlaySuperGlintStarEnchance>({slots});
  std::vector<double> hits;
  // Explosions are counted as they stand at the moment, so the second hit is noticed only because
  // the first explosion is still out. The limit of five seconds ends the loop when a hit never
  // comes.
  while (hits.size() < 2 && stage.world.clock.now < begun + 5) {
    stage.Step();
    if (Seen<SuperGlintStarExplosion>() > hits.size()) hits.push_back(stage.world.clock.now - begun);
  }
  ASSERT_EQ(hits.size(), 2);
  // The expected flight time is the squared distance over 70. The super star hangs sqrt(35) above
  // the first slot, which gives 35 / 70 = 0.5. The second slot lies further to the side by far, so
  // its squared distance is 35 + far * far. The stars set out 0.08 seconds apart.
  EXPECT_NEAR(hits[0], 0.08 + 0.5, 0.02);
  EXPECT_NEAR(hits[1], 0.16 + 0.5 + far * far / 70, 0.02);
}

// --- arrows

TEST(Arrows, OfAVolleyComeOneByOneAndGoTogether) {
  Stage stage;
  stage.RegisterView("ArrowShot");
  const std::vector<Vec2Int> slots{{0, 0}, {7, 3}, {6, 4}};
  EXPECT_DOUBLE_EQ(stage.Play<PlayArrowVolley>({slots}, 2).Duration(), 1.4) << "from the start of the batch";
  // The waits add up to 0.1, 0.3, 0.5, 1.35 and 1.45 seconds. All three arrows are thus still
  // there just before the batch ends at 1.4, and gone just after it.
  for (const auto& [wait, arrows] : {std::pair{0.1, 1u}, {0.2, 2u}, {0.2, 3u}, {0.85, 3u}, {0.1, 0u}}) {
    stage.Wait(wait);
    EXPECT_EQ(stage.world.All<ArrowShot>().size(), arrows);
  }
}

// --- whatever goes wrong costs one line in the log

TEST(Mishaps, CostOneLineAndTheBoardTakesTheNextTap) {
  using Mishap = void (*)(Stage&);
  // No arrow template is registered here. The volley is set off twice with a rest between, yet the
  // test expects a single error for both.
  const Mishap noTemplate = [](Stage& stage) {
    stage.controller->ApplyAction(std::make_shared<puzzle::SuperGlintVolleyActivateAction>());
    stage.Rest();
    stage.controller->ApplyAction(std::make_shared<puzzle::SuperGlintVolleyActivateAction>());
  };
  // The exchange empties the slot's reference before the view is destroyed, while the game core
  // still has its chip. The action then destroys a chip that has nothing to show for it.
  const Mishap noView = [](Stage& stage) {
    stage.Field().DestroyMatch3ChipView(std::exchange(stage.Field().GetSlotViewBySlot({3, 7})->Chip, nullptr).Get());
    stage.controller->ApplyAction(std::make_shared<puzzle::DestroyChipAction>(Vec2Int{3, 7}));
  };
  const Mishap callbackThrows = [](Stage& stage) {
    stage.controller->ApplyAction(std::make_shared<puzzle::DestroyChipAction>(Vec2Int{3, 7}));  // is heard
  };
  // The flag is set before the throw, so that later sounds pass quietly and only one error can
  // come from here.
  struct BreaksOnce : SilentAudio {
    void PlaySound(const std::string&) override {
      if (!std::exchange(hasBroken, true)) throw std::runtime_error("The loudspeaker is broken");
    }
    bool hasBroken = false;
  };
  for (const Mishap mishap : {noTemplate, noView, callbackThrows}) {
    Stage stage([=](Container& scene) {
      TestBoard::GameAnimations(scene);
      // The cases are plain function pointers, made from lambdas without captures, and can
      // therefore be compared.
      if (mishap == callbackThrows) scene.Bind<IAudioManager>().Instance(std::make_shared<BreaksOnce>());
    });
    const log::Recorder silence;
    log::Errors errors;
    mishap(stage);
    ASSERT_TRUE(stage.Rest());
    EXPECT_THAT(errors, ::testing::SizeIs(1));
    // A changed fingerprint proves that the tap reached the game, so the mishap has not left the
    // board waiting.
    const uint64_t before = stage.controller->GetCore().Fingerprint();
    stage.Tap(puzzle::GreedyPlayer(stage.Board()));
    EXPECT_NE(stage.controller->GetCore().Fingerprint(), before);
  }
}

// --- bombs

struct Bombs : ::testing::Test {
  Bombs() {
    const auto effect = [&](const char* name, const char* children) {
      stage.Register(std::string(R"({"name": "Effect", "components": [{"class": ")") + name + R"("}], "children": [)" +
                     children + "]}");
    };
    effect("SuperGlintChipBombedEffect", R"({"name": "bomb"})");
    effect("SuperGlintBombDropEffect", "");
    effect("SuperGlintChipDestroyedInBlastwaveEffect", R"({"name": "mushroom"})");
    effect("SuperGlintBombStar", R"({"name": "ColorBomb_streak", "children": [
                                     {"name": "sprite", "components": [{"class": "SpriteRenderer"}]}]})");
    effect("BombDropEffectView", "");
    effect("BombStardustTileView", "");
  }
  Stage stage;
};

TEST_F(Bombs, SendAStarAndAWaveToEveryPieceOfTheColour) {
  const std::vector<Vec2Int> others{{0, 0}, {1, 3}, {4, 4}};
  const Tween batch = stage.Play<PlaySuperGlintBombDropAnimation>({others, puzzle::ChipMatching::Red, {2, 2}});
  EXPECT_DOUBLE_EQ(batch.Duration(), 2.7);
  // A wave carries its piece by becoming its parent, so a piece rides as long as such an effect is
  // found above it.
  const auto riding = [&] {
    return std::ranges::count_if(others, [&](Vec2Int slot) {
      return stage.ChipAt(slot)->Owner().InParents<SuperGlintChipDestroyedInBlastwaveEffect>() != nullptr;
    });
  };
  struct Moment {
    double time;
    size_t bombs, stars;
    long waves;
  };
  double time = 0;
  for (const Moment& moment :
       {Moment{0.1, 1, 0, 0}, {1.45, 1, 0, 0}, {1.6, 0, 3, 0}, {2, 0, 3, 3}, {2.2, 0, 0, 3}, {3.2, 0, 0, 0}}) {
    // Moments are absolute, while Wait takes a difference: the step from 0.1 to 1.45 waits 1.35
    // seconds. The exchange hands over the old time and stores the new one.
    stage.Wait(moment.time - std::exchange(time, moment.time));
    EXPECT_EQ(stage.world.All<SuperGlintChipBombedEffect>().size(), moment.bombs) << time;
    EXPECT_EQ(stage.world.All<SuperGlintBombStar>().size(), moment.stars) << time;
    EXPECT_EQ(riding(), moment.waves) << time;
  }
  // The wave must give the piece back to exactly the place it took it from.
  EXPECT_EQ(stage.ChipAt({1, 3})->Owner().Position(), stage.PlaceOf({1, 3}));
}

TEST_F(Bombs, ExplodeAsLateAsTheyAreTold) {
  for (const auto& [delay, length] : {std::pair{0.0f, 2.0}, {2.0f, 3.6}}) {
    const Tween batch = stage.Play<PlayBombDropAnimation>({.ExplodeDelay = delay, .Pos = {2, 2}});
    EXPECT_DOUBLE_EQ(batch.Duration(), length);
    // The bomb goes between 1.15 and 1.25 seconds after its delay, whatever the delay is. The last
    // wait leaves the stage empty for the next round.
    stage.Wait(delay + 1.15);
    EXPECT_EQ(stage.world.All<SuperGlintChipBombedEffect>().size(), 1);
    stage.Wait(0.1);
    EXPECT_EQ(stage.world.All<SuperGlintChipBombedEffect>().size(), 0);
    stage.Wait(2);
    EXPECT_EQ(stage.world.All<BombDropEffectView>().size() + stage.world.All<BombStardustTileView>().size(), 0);
  }
}

}  // namespace
}  // namespace lumora
