#include "modules/reward_particles/particle_animator.h"

#include <gmock/gmock.h>

#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/widgets/canvas.h"
#include "framework/testing.h"

namespace lumora {

ModuleLibrary RewardParticlesModule();

namespace {

struct TakingTurns : IRandomManager {
  double Next(double, double, std::optional<int>) override { return 0.25; }
  int NextInt(int min, int max, std::optional<int>) override { return min + turn++ % (max - min); }
  int turn = 0;
};

class ParticleFlights : public testing::Test {
 protected:
  ParticleFlights() { game.project.Rebind<IRandomManager>().To<TakingTurns>().Single(); }

  void Fly(std::vector<ParticleMoveAnimationSettings> ways, float delay = 0) {
    const auto asset = std::make_shared<ParticleAnimationSettings>();
    asset->moveSettings = std::move(ways);
    game.project.Get<ParticleAnimatorManager>()->Init({asset});
    game.Fire(
        MoveParticlesSignal{{coins},
                            target,
                            delay,
                            [this] { news += "done "; },
                            [this](float left) { news += "first:" + std::to_string(int(left * 10 + 0.5f)) + ' '; }});
  }
  void Wait(double seconds) { game.Steps(int(seconds * 50 + 0.5)); }
  Vec3 Place(size_t coin = 0) { return coins->particles.at(coin).position; }

  TestProject game{{RewardParticlesModule()}};
  Ref<ParticleSystem> coins = [this] {
    auto& system = game.world.Create("Coins").Add<ParticleSystem>();
    system.Stop();
    system.inWorld = true;
    system.particles = {{.position = {0, 0}, .lifetime = 9, .remaining = 9},
                        {.position = {0, 2}, .lifetime = 9, .remaining = 8}};
    return Ref<ParticleSystem>(system);
  }();
  Ref<Object> target = [this] {
    Object& counter = game.world.Create("Counter");
    counter.SetPosition({10, 0});
    return Ref<Object>(counter);
  }();
  std::string news;
};

TEST_F(ParticleFlights, TheyFollowAMovingTargetAndTellTheFirstArrivalAndTheEnd) {
  Fly({{.movementDuration = 0.5f}, {.movementDuration = 1}}, 1.5f);
  Wait(1.4);
  EXPECT_EQ(Place(), Vec3());
  Wait(0.6);
  EXPECT_EQ(news, "first:5 ");
  EXPECT_EQ(Place(), Vec3(10, 0));
  EXPECT_NEAR(Place(1).x, 5, 0.5);
  target->SetPosition({10, 4});
  Wait(0.6);
  EXPECT_EQ(Place(), Vec3(10, 4));
  EXPECT_EQ(Place(1), Vec3(10, 4));
  Wait(1);
  EXPECT_EQ(news, "first:5 done ");
}

TEST_F(ParticleFlights, OneOfTwoCurvesLeadsThemAside) {
  const Curve up{{0, 1}, {1, 1}}, down{{0, -1}, {1, -1}};
  Fly({{.movementDuration = 1,
        .movementCurve = up,
        .secondMovementCurve = down,
        .randomBetweenTwoCurves = true,
        .movementCurveStrength = 0.4f}});
  Wait(0.5);
  EXPECT_NEAR(Place().y, 10 * 0.4 * 0.5, 0.01);
}

TEST_F(ParticleFlights, ATargetOnTheScreenIsWhereTheCameraShowsIt) {
  auto& camera = game.world.Create("Camera").Add<Camera>();
  camera.isMain = true;
  camera.Owner().SetPosition({100, 0});
  auto& canvas = game.world.Create("Hud").Add<Canvas>();
  target->SetParent(&canvas.Owner());
  target->SetPosition(camera.WorldToScreen({101, 2}));
  Fly({{.movementDuration = 0.1f}});
  Wait(0.2);
  EXPECT_LT((Place() - Vec3(101, 2)).Length(), 0.01f);
}

TEST_F(ParticleFlights, NobodyWaitsForATargetThatHasGone) {
  Fly({{.movementDuration = 1}});
  Wait(0.1);
  game.world.DestroyNow(*target);
  Wait(0.1);
  EXPECT_EQ(news, "first:9 done ");
}

TEST_F(ParticleFlights, NobodyWaitsForParticlesThatHaveGone) {
  Fly({{.movementDuration = 1}});
  Wait(0.1);
  game.world.DestroyNow(coins->Owner());
  Wait(0.1);
  EXPECT_EQ(news, "first:9 done ");
  Fly({});
  Wait(0.1);
  EXPECT_EQ(news, "first:9 done first:0 done ");
}

}  // namespace
}  // namespace lumora
