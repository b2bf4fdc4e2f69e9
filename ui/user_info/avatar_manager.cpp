/*
 * Offers the avatars of the configuration and keeps the player's choice among them. The mapper
 * turns a configuration group into an entity; the manager looks entities up by id in the
 * repository and stores just the chosen id in the player's profile. Pictures are fetched on
 * demand, and a failure there is logged while the caller's callback stays uncalled.
 */
#include "ui/user_info/avatar_manager.h"

#include "base/zembla_logger.h"
#include "engine/draw/texture.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {

std::shared_ptr<AvatarConfigEntity> AvatarConfigMapper::Map(const QVConfigGroup& avatar) {
  auto entity = std::make_shared<AvatarConfigEntity>();
  entity->Id = avatar.GetString("id");
  // Null for a missing image and for a value of another kind; Get checks for it.
  entity->ImageNode = std::dynamic_pointer_cast<const QVConfigBinary>(avatar.TryGetVariable("image"));
  return entity;
}

void AvatarManager::Inject(Injector& needs) {
  needs(avatarConfigRepository);
  needs(playerProfileManager);
}

std::shared_ptr<AvatarConfigEntity> AvatarManager::Find(const std::string& avatarId) const {
  return avatarConfigRepository->Get([&](const AvatarConfigEntity& avatar) { return avatar.Id == avatarId; });
}

std::vector<std::string> AvatarManager::GetAllIds() {
  std::vector<std::string> ids;
  for (const auto& avatar : avatarConfigRepository->GetAll()) ids.push_back(avatar->Id);
  return ids;
}

std::string AvatarManager::GetCurrentAvatar() {
  const auto first = avatarConfigRepository->Get();
  const auto profile = playerProfileManager->Get<UserAvatarPlayerProfileEntity>();
  if (!profile) {
    ZemblaLogger::LogError("Player profile for UserAvatarPlayerProfileEntity not found");
    return first ? first->Id : "";
  }
  if (!first) return "";  // what was chosen stays saved
  // A choice that is no longer offered gives way to the first avatar, and that is saved.
  // ChangeAvatar writes to the same profile object, so with "a3" saved and "a1" first the return
  // below gives "a1".
  if (profile->CurrentAvatarId.empty() || !Find(profile->CurrentAvatarId)) ChangeAvatar(first->Id);
  return profile->CurrentAvatarId;
}

bool AvatarManager::ChangeAvatar(const std::string& avatarId) {
  const auto profile = playerProfileManager->Get<UserAvatarPlayerProfileEntity>();
  if (!profile) {
    ZemblaLogger::LogError("Player profile not found");
    return false;
  }
  if (!Find(avatarId)) {
    ZemblaLogger::LogError("Avatar id {0} not found in config", {avatarId});
    return false;
  }
  profile->CurrentAvatarId = avatarId;
  playerProfileManager->Save();
  return true;
}

void AvatarManager::Get(const std::string& avatarId, OnSuccess<std::shared_ptr<Texture>> success) {
  const auto avatar = Find(avatarId);
  if (!avatar) return ZemblaLogger::LogError("Avatar {0} not found", {avatarId});
  // Holds its own copy of the id, since the caller's string may be gone when the download ends.
  const auto complain = [avatarId](const std::string& why) {
    ZemblaLogger::LogError("The picture of avatar {0} cannot be shown: {1}", {avatarId, why});
  };
  if (!avatar->ImageNode) return complain("the configuration names no file");
  avatar->ImageNode->Value.GetBinaryAsync(
      [=, success = std::move(success)](const std::string& file) {
        std::shared_ptr<Texture> picture;
        try {
          picture = Texture::Decode(file);
        } catch (const std::exception& error) {
          return complain(error.what());
        }
        // Outside the try, so that an exception from the caller's own code is not taken for a bad
        // picture.
        Call(success, picture);
      },
      [=](std::exception_ptr error) { complain(FailureAs<std::exception>(error)->what()); });
}

}  // namespace lumora
