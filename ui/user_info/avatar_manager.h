#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

struct UserAvatarPlayerProfileEntity : BasePlayerProfile {
  static constexpr NameOf<UserAvatarPlayerProfileEntity> FullName =
      "Zembla.Modules.UserInfo.UserAvatar.Entities.UserAvatarPlayerProfileEntity";
  std::string CurrentAvatarId;

  void Describe(Fields& fields) override { fields("CurrentAvatarId", CurrentAvatarId); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// A picture that the configuration offers.
struct AvatarConfigEntity : BaseEntity {
  std::string Id;
  std::shared_ptr<const QVConfigBinary> ImageNode;  // null when it names no file
};
struct AvatarConfigMapper : IMapper<QVConfigGroup, AvatarConfigEntity> {
  std::shared_ptr<AvatarConfigEntity> Map(const QVConfigGroup& avatar) override;
};

// The picture of the player's account, one of those that the configuration offers.
class AvatarManager : public IAvatarManager {
 public:
  void Inject(Injector& needs);

  std::string GetCurrentAvatar() override;  // empty when none is offered
  // Calls back when the picture is there, which may take a download.
  void Get(const std::string& avatarId, OnSuccess<std::shared_ptr<Texture>> success) override;
  bool ChangeAvatar(const std::string& avatarId) override;
  std::vector<std::string> GetAllIds() override;

 private:
  std::shared_ptr<AvatarConfigEntity> Find(const std::string& avatarId) const;

  std::shared_ptr<IRepository<AvatarConfigEntity>> avatarConfigRepository;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
};

}  // namespace lumora
