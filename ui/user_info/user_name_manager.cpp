/*
 * Keeps the saved name and the figure's name in step, with the figure's winning whenever the name
 * is read. Reading can therefore change and save the profile.
 */
#include "ui/user_info/user_name_manager.h"

#include "base/zembla_logger.h"

namespace lumora {

std::string UserNameManager::GetName() {
  const auto profile = playerProfileManager->Get<UserNamePlayerProfileEntity>();
  if (!profile) {
    ZemblaLogger::LogError("Player profile not found for UserNamePlayerProfileEntity");
    return DEFAULT_NAME;
  }
  const std::string named = NameOfFigure();
  if (!named.empty() && named != profile->UserName) ChangeName(named);
  if (profile->UserName.empty()) ChangeName(DEFAULT_NAME);
  return profile->UserName;
}

void UserNameManager::ChangeName(const std::string& name) {
  const auto profile = playerProfileManager->Get<UserNamePlayerProfileEntity>();
  if (!profile) return ZemblaLogger::LogError("Player profile not existed for UserNamePlayerProfileEntity type");
  profile->UserName = name;
  playerProfileManager->Save();
  // A missing figure also counts as having an empty name, so this check keeps the null pointer
  // from being used.
  if (!name.empty() && !NameOfFigure().empty()) figure->SetName(name);
}

}  // namespace lumora
