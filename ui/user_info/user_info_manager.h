#pragma once
#include "framework/contracts/services.h"

namespace lumora {

// The ids under which the backend knows the player.
struct UserInfoManager : IUserInfoManager {
  Guid GetPrimaryId() override;
  std::vector<std::string> GetPrimaryIds() override;
  std::vector<std::string> GetFacebook() override;
  std::vector<std::string> GetIos() override;
  std::vector<std::string> GetAndroid() override;
};

}  // namespace lumora
