#include "ui/user_info/user_name_manager.h"

#include "base/zembla_logger.h"

namespace lumora {

std::string UserNameManager::GetName() {
  const auto profile = playerProfileManager->Get<UserNamePlayerProfileEntity>();
  if (!profile) {
    ZemblaLogger::LogError("Player profile not found for UserNamePlayerProfileEntity");
    return DEFAULT_NAME;
  }
  if (profile->UserName.empty()) ChangeName(DEFAULT_NAME);
  return profile->UserName;
}

void UserNameManager::ChangeName(const std::string& name) {
  const auto profile = playerProfileManager->Get<UserNamePlayerProfileEntity>();
  if (!profile) return ZemblaLogger::LogError("Player profile not existed for UserNamePlayerProfileEntity type");
  profile->UserName = name;
  playerProfileManager->Save();
}

}  // namespace lumora
