#pragma once
#include <memory>
#include <string>

#include "engine/device/social_network.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/notifications.h"

namespace lumora {

// The friends who play the game too, and what they show of it. Nobody is forgotten before the program ends.
class FacebookFriendsManager : public ISocialFriends {
 public:
  void Inject(Injector& needs);

  const OrderedMap<std::string, Identity>& FriendsList() override { return friendsList; }
  bool IsSyncing() override { return isSyncingFriends || isSyncingData; }
  void SyncFriends(Callback onSuccess, Callback onFail) override;
  void SyncFriendsPublicCofferData(Callback onSuccess, Callback onFail) override;

 private:
  void ReadPage(const SocialAnswer& page, const Callback& onSuccess, const Callback& onFail);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISocialErrorHandling> errorHandling;

  OrderedMap<std::string, Identity> friendsList;
  bool isSyncingFriends = false, isSyncingData = false;
};

}  // namespace lumora
