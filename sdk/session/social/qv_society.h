#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/guid.h"
#include "base/ordered_map.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

class IPlayerProfile;
enum class AliasIdType;

struct QVCofferData {
  std::string SecondaryId;  // as it was asked for
  Guid PrimaryId;
  std::shared_ptr<IPlayerProfile> Profile;  // of the game's class, with only its public fields filled
};

// Other players, such as friends. Those whom the backend does not know, or who show nothing, are left out.
struct QVSociety {
  using PrimaryIds = OrderedMap<std::string, Guid>;

  static void GetUsersData(const std::vector<std::string>& ids, AliasIdType idType,
                           std::function<void(const std::vector<QVCofferData>&)> onSuccess, OnFail onFail);
  static void GetPrimaryIdByFb(const std::string& facebookId, std::function<void(Guid)> onSuccess, OnFail onFail);
  static void GetPrimaryIdByFb(const std::vector<std::string>& facebookIds,
                               std::function<void(const PrimaryIds&)> onSuccess, OnFail onFail);
};

// What an outside service keeps with the player's identity, under a key of its own.
struct QVVendorUserData {
  using Content = OrderedMap<std::string, std::string>;

  static std::optional<Content> GetVendorUserData(const std::string& key);  // as the device last saw it
  static void GetVendorUserDataRemote(const std::string& key, std::function<void(const Content&)> onSuccess,
                                      OnFail onFail);
  static void SetVendorUserData(const std::string& key, const Content& content, std::function<void()> onSuccess,
                                OnFail onFail);
};

enum class FacebookGender { unknown, male, female };

// The player's profile at Facebook. Nothing in the SDK fills it. Unused in this game.
struct QVFacebook {
  static std::optional<std::string> Name();
  static std::optional<std::string> Id();
  static std::optional<std::string> Email();
  static FacebookGender Gender();
  static int FriendsCount();
};

}  // namespace lumora
