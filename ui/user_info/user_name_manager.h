#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"

namespace lumora {

struct UserNamePlayerProfileEntity : BasePlayerProfile {
  static constexpr NameOf<UserNamePlayerProfileEntity> FullName =
      "Zembla.Modules.UserInfo.UserName.Entities.UserNamePlayerProfileEntity";
  std::string UserName;

  void Describe(Fields& fields) override { fields("UserName", UserName); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// What the player is called. Whoever has made a figure has its name, also where no figure can show; whoever has chosen
// none is a guest.
class UserNameManager : public IUserNameManager {
 public:
  static constexpr const char* DEFAULT_NAME = "Guest";
  void Inject(Injector& needs) {
    needs(playerProfileManager);
    needs.Optional(figure);
  }

  std::string GetName() override;
  void ChangeName(const std::string& name) override;

 private:
  std::string NameOfFigure() const { return figure ? figure->Name() : ""; }

  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IPlayerCustomizationManager> figure;
};

}  // namespace lumora
