#include "tests/players/map_player.h"

#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/widgets/widgets.h"
#include "modules/level_map/view/level_view.h"
#include "tests/players/sight.h"

namespace lumora {
namespace {

constexpr const char* StatusWords[] = {"none", "open", "passed", "new", "locked"};

}  // namespace

LevelView* MapPlayer::Find(int number) const {
  for (LevelView* level : world.All<LevelView>()) {
    const auto& config = level->Entity().LevelConfigEntity;
    if (config && config->Index == number && Sight::Now(world).Sees(level->Owner(), MiddleOf(*level))) return level;
  }
  return nullptr;
}

Vec2 MapPlayer::MiddleOf(const LevelView& level) {
  if (Canvas::Topmost(level.Owner())) return Player::MiddleOf(level.Owner());
  return Camera::Main(level.GetWorld())->WorldToScreen(level.Owner().Position());
}

void MapPlayer::SeeLevel(int number, const std::string& status) {
  player.Until([&]() -> std::string {
    const LevelView* const level = Find(number);
    if (!level) return "level " + std::to_string(number) + " cannot be seen";
    const char* const shown = StatusWords[static_cast<int>(level->Entity().Status)];
    return shown == status ? "" : "level " + std::to_string(number) + " looks " + shown;
  });
}

void MapPlayer::TapLevel(int number) {
  Vec2 place;
  player.Until([&]() -> std::string {
    const LevelView* const level = Find(number);
    if (!level) return "level " + std::to_string(number) + " cannot be seen";
    const Vec2 now = MiddleOf(*level);
    if (std::exchange(place, now) != now) return "it does not hold still";
    const auto hits = world.Use<Ui>().HitsAt(now);
    const bool isFree = hits.empty() || hits[0].object->InParents<LevelView>() == level;
    return isFree ? "" : hits[0].object->name + " would get the tap";
  });
  player.Touch(place);
}

}  // namespace lumora
