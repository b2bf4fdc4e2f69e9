#include "modules/level_map/view/level_views_factory.h"

#include "base/zembla_logger.h"
#include "framework/contracts/rewards.h"

namespace lumora {
namespace {

// A saved game may hold any number.
std::string NameOfStatus(LevelStatus status) {
  constexpr const char* StatusKinds[] = {"None", "Active", "Passed", "JustUnlocked", "Locked"};
  const auto index = static_cast<size_t>(status);
  return index < std::size(StatusKinds) ? StatusKinds[index] : std::to_string(static_cast<int>(status));
}

}  // namespace

LevelView* LevelViewsFactory::Create(const std::shared_ptr<MapLevelConfigEntity>& level, Object& parent,
                                     const Instantiation& instantiate) const {
  const LevelId& id = level->BaseLevelConfigEntity.levelId;
  const std::string index = std::to_string(level->Index);
  const Level playable = levels->Playable(id);
  if (!playable) return ZemblaLogger::LogError("There is no level to play at place {0} of the map", {index}), nullptr;
  const LevelStatus status = levels->StatusOf(id);
  const std::string* const path = level->TemplateFor(status);
  if (!path) {
    ZemblaLogger::LogError("Template for " + NameOfStatus(status) + "not found. Level index = " + index);
    return nullptr;
  }
  LevelView& view = ViewOn<LevelView>(instantiate(*path, parent));
  view.SetLevel({level, status, level->RewardId, playable});
  return &view;
}

}  // namespace lumora
