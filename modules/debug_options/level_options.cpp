#include "modules/debug_options/level_options.h"

#include "modules/level_progress/game_level_manager.h"
#include "ui/hud/hud_buttons.h"

namespace lumora {

void LevelOptions::Initialize() {
  Panel().Add({.category = "Story Builder",
               .name = "ZudaDerLevel",
               .kind = DebugOption::Kind::Number,
               .read = [this] { return std::to_string(level); },
               .write =
                   [this](const std::string& value) {
                     if (level != -1) level = std::stoi(value);
                   },
               .least = 1});
  visibility = Panel().visibilityChanged.On([this](bool visible) { visible ? Read() : Apply(); });
}

std::shared_ptr<GameFieldPlayerProfile> LevelOptions::Profile() const {
  const auto profiles = Find<IPlayerProfileManager>();
  return profiles ? profiles->Get<GameFieldPlayerProfile>() : nullptr;
}

void LevelOptions::Read() {
  const auto profile = Profile();
  if (!profile) return;
  const std::vector<LevelId> completed = profile->GameFieldPlayerProfileEntity.GetCompletedLevels("");
  level = previousLevel = completed.empty() ? 1 : completed.back().Index + 1;
}

void LevelOptions::Apply() {
  const auto profile = Profile();
  if (!profile || level == previousLevel) return;
  GameFieldPlayerProfileEntity& progress = profile->GameFieldPlayerProfileEntity;
  const int last = level - 1;
  for (auto& collection : progress.CompletedLevels)
    if (collection.Context == LevelId::CONTEXT_MAIN)
      std::erase_if(collection.Indexes, [last](int index) { return index >= last; });
  if (last != 0) progress.AddCompletedLevel({last});
  if (auto* const play = world->First<HudPlayButtonContainerView>()) play->UpdateLevelIndex();
}

}  // namespace lumora
