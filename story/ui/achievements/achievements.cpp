#include "story/ui/achievements/achievements.h"

#include <algorithm>
#include <cmath>

#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void AchievementConfigEntity::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Type", Type);
  fields("Message", Message);
  fields("CountToUnlock", CountToUnlock);
}

void AchievementPlayerProfileEntity::Describe(Fields& fields) {
  fields("AchievementConfigEntity", AchievementConfigEntity);
  fields("CurrentCount", CurrentCount);
  fields("IsCollected", IsCollected);
}

bool AchievementPlayerProfile::Merge(const BasePlayerProfile& other) {
  const auto id = [](const AchievementPlayerProfileEntity& entry) { return entry.AchievementConfigEntity.Id; };
  const auto& theirs = dynamic_cast<const AchievementPlayerProfile&>(other).AchievementPlayerProfileEntities;
  bool hasChanged = MergeLists(AchievementPlayerProfileEntities, theirs, id);
  for (const AchievementPlayerProfileEntity& entry : theirs) {
    const auto own = std::ranges::find(AchievementPlayerProfileEntities, id(entry), id);
    if (std::pair(own->IsCollected, own->CurrentCount) >= std::pair(entry.IsCollected, entry.CurrentCount)) continue;
    *own = entry;
    hasChanged = true;
  }
  return hasChanged;
}

void AchievementsManager::Inject(Injector& needs) {
  needs(achievementsRepository);
  needs(playerProfileManager);
}

std::vector<AchievementPlayerProfileEntity> AchievementsManager::TryToUpdateAchievements(const std::string& type,
                                                                                         double amount) {
  std::vector<AchievementPlayerProfileEntity> changed;
  for (const auto& config : achievementsRepository->GetAll([&](auto& config) { return config.Type == type; })) {
    auto& saved = playerProfileManager->GetOrEmpty<AchievementPlayerProfile>()->AchievementPlayerProfileEntities;
    auto entry = std::ranges::find(saved, config->Id, [](auto& entry) { return entry.AchievementConfigEntity.Id; });
    if (entry == saved.end()) entry = saved.insert(entry, AchievementPlayerProfileEntity{*config});
    if (entry->IsCollected) continue;
    entry->CurrentCount = std::min(entry->CurrentCount + amount, config->CountToUnlock);
    entry->IsCollected = entry->CurrentCount >= config->CountToUnlock;
    changed.push_back(*entry);
  }
  if (!changed.empty()) playerProfileManager->Save();
  return changed;
}

void AchievementPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("message", message);
  fields("count", count);
  fields("progress", progress);
}

void AchievementPopup::Inject(Injector& needs) { needs(localization); }

void AchievementPopup::Initialized() {
  const AchievementPlayerProfileEntity& entry = Data();
  const double goal = entry.IsCollected ? entry.CurrentCount : entry.AchievementConfigEntity.CountToUnlock;
  message->text = localization->GetTranslation(entry.AchievementConfigEntity.Message);
  count->text = std::to_string(std::llround(entry.CurrentCount)) + " / " + std::to_string(std::llround(goal));
  progress->max = static_cast<float>(goal);
  progress->value = static_cast<float>(entry.CurrentCount);
}

}  // namespace lumora
