/*
 * Collects the friends who play the game and then adds what they show of it. SyncFriends fills
 * friendsList page by page through ReadPage; SyncFriendsPublicCofferData sends the keys of that
 * list to QVSociety and writes the profiles into the same entities, so it is of use only after the
 * first has run. Each of the two has its own flag, and IsSyncing is true while either is set.
 * Results go out through the callbacks and through signals on the bus.
 */
#include "modules/social_network/facebook_friends_manager.h"

#include "base/log.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "framework/utilities/failures.h"
#include "modules/social_network/facebook_entities.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/social/qv_society.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

// An empty text means that this was the last page.
std::string NextPageOf(const Json& page) {
  const Json* paging = page.Find("paging");
  return paging ? TextIn(*paging, "next") : "";
}

}  // namespace

void FacebookFriendsManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(errorHandling);
}

void FacebookFriendsManager::SyncFriends(Callback onSuccess, Callback onFail) {
  using Settings = FacebookSettingsDataEntity;
  SocialNetwork& network = *Device::Current().socialNetwork;
  if (!network.IsLoggedIn()) return;
  log::Info("[FB] SyncFriends Begin");
  // Stays set over all pages; ReadPage clears it at the last page or at the first failure.
  isSyncingFriends = true;
  const std::string path =
      Compose("me/friends?fields=id,name,first_name,picture.width({0}).height({1})&limit={2}",
              {std::to_string(Settings::PROFILE_PICTURE_WIDTH), std::to_string(Settings::PROFILE_PICTURE_HEIGHT),
               std::to_string(Settings::FRIENDS_REQUEST_PAGE_SIZE)});
  network.Request(path, SocialNetwork::Method::Get, [=, this](const SocialAnswer& page) {
    log::Info("[FB] SyncFriends End");
    ReadPage(page, onSuccess, onFail);
  });
}

// Reads one page and asks for the next with itself as the handler, so onSuccess and the signal
// come once, after the last page. If a later page fails, the friends from the earlier ones stay in
// the list.
void FacebookFriendsManager::ReadPage(const SocialAnswer& page, const Callback& onSuccess, const Callback& onFail) {
  if (page.isCancelled || !page.error.empty() || !page.dictionary) {
    // Cleared before the callback, so that a callback which asks IsSyncing no longer sees this
    // run.
    isSyncingFriends = false;
    Call(onFail);
    return errorHandling->HandleResultError(FacebookBaseResponseDataEntity(page));
  }
  if (const Json* friends = page.dictionary->Find("data"); friends && friends->IsList()) {
    for (const Json& one : friends->Items()) {
      if (!one.IsObject()) {
        log::Error("[FB] The entry of a friend is not a dictionary");
        continue;
      }
      const auto known = std::make_shared<FacebookIdentityDataEntity>(one);
      // A friend who is already listed gets a new entity, so Profile and KorvoId are empty again
      // until the coffer data is synced once more.
      friendsList[known->FacebookId] = known;
    }
  }
  if (const std::string next = NextPageOf(*page.dictionary); !next.empty()) {
    return Device::Current().socialNetwork->Request(
        next, SocialNetwork::Method::Get,
        [=, this](const SocialAnswer& nextPage) { ReadPage(nextPage, onSuccess, onFail); });
  }
  isSyncingFriends = false;
  Call(onSuccess);
  signalBus->Fire(OnSocialFriendsRetrieved{});
}

void FacebookFriendsManager::SyncFriendsPublicCofferData(Callback onSuccess, Callback onFail) {
  if (!QVApi::IsLogin()) {
    log::Error("Not logged into QV, can get public coffers");
    return Call(onFail);
  }
  if (friendsList.Empty()) {
    log::Info("No in-game friends for leaderboard");
    // No friends counts as success, but no signal is fired because nothing was retrieved.
    return Call(onSuccess);
  }
  isSyncingData = true;
  std::vector<std::string> ids;
  for (const auto& [id, known] : friendsList) ids.push_back(id);
  QVSociety::GetUsersData(
      ids, AliasIdType::Facebook,
      [=, this](const std::vector<QVCofferData>& shown) {
        for (const QVCofferData& data : shown) {
          // SecondaryId is compared with the Facebook ids that were sent as keys; an entry that
          // matches none is skipped.
          const Identity* known = friendsList.Find(data.SecondaryId);
          if (!known) continue;
          // The cast holds because ReadPage alone fills the list, and with this type. Whoever adds
          // another kind of Identity has to change this line.
          auto& person = static_cast<FacebookIdentityDataEntity&>(**known);
          person.Profile = data.Profile;
          person.KorvoId = data.PrimaryId;
        }
        isSyncingData = false;
        Call(onSuccess);
        signalBus->Fire(OnSocialFriendCoffersRetrieved{});
      },
      Telling([=, this](const std::exception& error) {
        isSyncingData = false;
        log::Warning("Failed to QVApi.GetUsersData: " + log::TextOf(error));
        Call(onFail);
      }));
}

}  // namespace lumora
