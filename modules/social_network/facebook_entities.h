#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/guid.h"
#include "engine/device/social_network.h"
#include "framework/contracts/notifications.h"

// What passes between the game and the social network once the player has logged in. This game has no button for that.
namespace lumora {

class IPlayerProfile;

struct FacebookSettingsDataEntity {
  static constexpr int FRIENDS_REQUEST_PAGE_SIZE = 200;
  static constexpr int PROFILE_PICTURE_WIDTH = 32, PROFILE_PICTURE_HEIGHT = 32;
  static constexpr double DEBUG_ACCESS_TOKEN_TIMEOUT = 60;           // seconds of play between two checks
  static constexpr const char* FB_ID_ERROR_TRIM_STRING = "fbtrace";  // the log shows an answer up to here
  static inline const std::vector<std::string> AppOnlyUserFilter{"app_users"};
};

// The player or a friend.
struct FacebookIdentityDataEntity : BaseIdentityEntity {
  FacebookIdentityDataEntity() = default;
  explicit FacebookIdentityDataEntity(const Json& person);

  std::string FacebookId, Name, FirstName, ProfilePhotoUrl, Gender;
  bool Installed = true;
  std::shared_ptr<IPlayerProfile> Profile;  // what a friend shows of the own game, once it is loaded
  Guid KorvoId;
};

struct FacebookBaseResponseDataEntity : BaseResponseEntity {
  explicit FacebookBaseResponseDataEntity(SocialAnswer response) : Response(std::move(response)) {}
  SocialAnswer Response;
};
struct FacebookAppRequestResultDataEntity : FacebookBaseResponseDataEntity {
  using FacebookBaseResponseDataEntity::FacebookBaseResponseDataEntity;
  const SocialAnswer& AppRequestResult() const { return Response; }
};

// An app request that the player has got.
struct FacebookRequestDataEntity : BaseRequestEntity {
  explicit FacebookRequestDataEntity(const Json& request);

  std::string Name, FacebookId;  // of the sender
  std::string RequestId, Message, Data;
  DateTime CreatedTime;
};

// The member as text, whatever plain value it is; empty when it is absent.
std::string TextIn(const Json& object, std::string_view key);

// For the log: the beginning, without what may be a token, an e-mail address or a birthday.
std::string WithoutSecrets(std::string_view text);

}  // namespace lumora
