#include "tests/players/shell_player.h"

#include <algorithm>

#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "modules/shell_game/chest.h"
#include "tests/players/player.h"
#include "tests/players/sight.h"

namespace lumora {
namespace {

Vec2 PlaceOf(const shell_game::Chest& chest) {
  return Camera::Main(chest.GetWorld())->WorldToScreen(chest.Owner().FindChild("Look")->ToWorld({0, 0.5f, 0}));
}

}  // namespace

std::vector<Vec2> ShellPlayer::Places() const {
  std::vector<Vec2> places;
  for (const auto* chest : world.All<shell_game::Chest>()) places.push_back(PlaceOf(*chest));
  return places;
}

bool ShellPlayer::IsOver() const { return player.CanTap("Continue"); }

void ShellPlayer::Watch(double seconds) {
  constexpr double Moment = 0.1;
  for (double time = 0; time < seconds; time += Moment) {
    player.Wait(Moment);
    if (onMoment) onMoment();
  }
}

void ShellPlayer::Begin() {
  player.Tap("Ready");
  player.Until([&] {
    pearls.clear();
    for (const auto* chest : world.All<shell_game::Chest>())
      if (chest->Owner().FindChild("Look/Body/OpenLid")->IsActive() && chest->RewardObject()->IsActive())
        pearls.push_back(PlaceOf(*chest));
    return pearls.empty() ? "the chests do not open" : "";
  });
}

void ShellPlayer::Follow() {
  constexpr double Rest = 1;
  std::vector<Vec2> before = Places();
  double calm = -2;  // they are open for a while
  for (double time = 0; calm < Rest;) {
    if (time > 60) throw Disappointment("the chests are mixed for ever");
    const double moment = player.Frame();
    time += moment;
    const std::vector<Vec2> now = Places();
    for (Vec2& pearl : pearls) pearl = std::ranges::min(now, {}, [&](Vec2 place) { return (place - pearl).Length(); });
    calm = now == before ? calm + moment : 0;
    before = now;
  }
  const Sight& sight = Sight::Now(world);
  for (const auto* chest : world.All<shell_game::Chest>())
    if (const Object& pearl = *chest->RewardObject(); pearl.IsActive())
      for (const Vec3 point : {Vec3(), Vec3(0.3f, 0), Vec3(-0.3f, 0), Vec3(0, 0.3f), Vec3(0, -0.3f)})
        if (sight.Sees(pearl, Camera::Main(world)->WorldToScreen(pearl.ToWorld(point))))
          throw Disappointment("a pearl shows in a closed chest");
}

void ShellPlayer::Play(bool wantsPearls) {
  Begin();
  Follow();
  for (const Vec2 place : Places()) {
    const bool isPearl = std::ranges::count(pearls, place) > 0;
    if (isPearl != wantsPearls || IsOver()) continue;
    player.Touch(place);
    Watch(0.5);
  }
  Watch(2);
  for (const Vec2 place : Places())  // where a frame takes a second, nobody can follow all of them
    if (!IsOver()) player.Touch(place), Watch(2);
  player.Until([&] { return IsOver() ? "" : "the shell game does not end"; });
}

}  // namespace lumora
