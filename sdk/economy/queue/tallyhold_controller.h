#pragma once
#include "sdk/economy/queue/mediators.h"
#include "sdk/economy/queue/tallyhold_queue.h"

namespace lumora {

namespace backend::tallyhold {
struct UserProfile;
}
class InventoryController;
class UserProfileController;
struct TallyholdClients;

// The economy: its queue, the controllers that the requests work with, and the loading of all that the server knows of
// the player's goods.
class TallyholdController final : public TallyholdQueue, public IInventoryMediator {
 public:
  TallyholdController(SdkRuntime& sdk, const TallyholdClients& clients);

  // --- for the login, which tries again after a failure; StartProcessing follows the profile
  using Done = std::function<void()>;
  void InitialLoadPackages(Done onSuccess, Done onFail);
  void InitialLoadUserProfile(Done onSuccess, Done onFail) { InternalInitialLoadProfile(false, onSuccess, onFail); }
  void InternalInitialLoadProfile(bool loadAllPurchases, Done onSuccess, Done onFail);
  // When the player has become another: through the queue, which tries until it succeeds.
  void SafeRetrieveFullUserProfile(Done onSuccess);
  void ProcessRetrieveFullUserProfile(Done onSuccess, OnFail onFail);

  // --- the inventory
  Event<> OnInventoryUpdated;  // not by the game's own changes
  int GetItemAmount(const QVInventoryItem& item, const std::string& bucket) const override;
  QVUserInventory GetLocalApiInventory() const override;
  void RetrieveInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) override;
  void GrantItems(const Items& items, const std::string& bucket) override;
  void ExchangeItems(const Items& grantItems, const Items& disposeItems, const std::string& grantToBucket,
                     const std::string& disposeFromBucket) override;
  void DisposeItems(const Items& items, const std::string& bucket) override;
  void DropBucket(const std::string& bucket, bool fromDetached) override;

 private:
  void TakeProfile(const backend::tallyhold::UserProfile& profile);  // but for its payments
  void OnRequestsDropped(bool wereAppliedLocally) override;

  UserProfileController* userProfile;
  InventoryController* inventoryController;
};

}  // namespace lumora
