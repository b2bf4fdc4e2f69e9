#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/contracts/services.h"

namespace lumora {

struct UserNamePlayerProfileEntity : BasePlayerProfile {
  static constexpr NameOf<UserNamePlayerProfileEntity> FullName =
      "Zembla.Modules.UserInfo.UserName.Entities.UserNamePlayerProfileEntity";
  std::string UserName;

  void Describe(Fields& fields) override { fields("UserName", UserName); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// The name of the player's account. Whoever has not chosen one is a guest.
class UserNameManager : public IUserNameManager {
 public:
  static constexpr const char* DEFAULT_NAME = "Guest";
  void Inject(Injector& needs) { needs(playerProfileManager); }

  std::string GetName() override;
  void ChangeName(const std::string& name) override;

 private:
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
};

}  // namespace lumora
