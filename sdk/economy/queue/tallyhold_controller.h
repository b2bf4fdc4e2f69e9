#pragma once
#include "sdk/economy/queue/mediators.h"
#include "sdk/economy/queue/tallyhold_queue.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {

namespace backend::tallyhold {
class Payment;
struct UserProfile;
}  // namespace backend::tallyhold
class CouponsController;
class InventoryController;
class PurchaseController;
class StoreController;
class TraitsController;
class UserProfileController;
struct PackageContainer;
struct TallyholdClients;

// The economy: its queue, the controllers that the requests work with, and the loading of all that the server knows of
// the player's goods.
class TallyholdController final : public TallyholdQueue,
                                  public IInventoryMediator,
                                  public ICouponsMediator,
                                  public IStoreMediator {
 public:
  TallyholdController(SdkRuntime& sdk, const TallyholdClients& clients, TraitsController& traits);

  // --- for the login, which tries again after a failure; StartProcessing follows the profile
  using Done = std::function<void()>;
  void InitialLoadPackages(Done onSuccess, Done onFail);
  void InitialLoadUserProfile(Done onSuccess, Done onFail) { InternalInitialLoadProfile(false, onSuccess, onFail); }
  void InternalInitialLoadProfile(bool loadAllPurchases, Done onSuccess, Done onFail);
  // Through the queue, which tries until it succeeds: when the player has become another, say.
  void SafeRetrieveFullUserProfile(Done onSuccess);
  void ProcessRetrieveFullUserProfile(Done onSuccess, OnFail onFail) override;

  // The player's profile is to take the place of those that the server holds, which are news to this device. What waits
  // here and they have not heard of stays only if it is still due; and what they have paid in vain comes back.
  void MeetCopies(IPlayerProfile& own, const IPlayerProfile::Copies& servers);
  bool HasForgotten() const { return State.HasServerForgotten; }
  void KeepForgotten();  // what the server has lost with its profile; it comes back once that has been settled

  // --- the inventory
  Event<> OnInventoryUpdated;  // not by the game's own changes
  int GetItemAmount(const QVInventoryItem& item, const std::string& bucket) const override;
  QVUserInventory GetLocalApiInventory() const override;
  bool IsInventoryOutdated() const override;
  void RetrieveInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) override;
  void GrantItems(const Items& items, const std::string& bucket) override;
  void ExchangeItems(const Items& grantItems, const Items& disposeItems, const std::string& grantToBucket,
                     const std::string& disposeFromBucket) override;
  void DisposeItems(const Items& items, const std::string& bucket) override;
  void DropBucket(const std::string& bucket, bool fromDetached) override;

  // --- the store
  // A receipt has been found sound.
  Event<const backend::tallyhold::Payment&, const PackageContainer&, const AnalyticsCustomVariables&> OnPurchase;
  void InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail) override;
  bool IsStoreInitialized() const override;
  QVStore GetStore() override;
  void PurchasePackage(const Guid& packageId, const std::string& bucket, const AnalyticsCustomVariables* variables,
                       OnBought onSuccess, OnFail onFail) override;
  void PurchasePackageAndDisposeItems(const Guid& packageId, const std::string& bucket,
                                      const AnalyticsCustomVariables* variables, bool disposeAll,
                                      const Items& disposeItems, OnBought onSuccess, OnFail onFail) override;
  std::vector<QVPayment> GetUserPayments() const override;
  QVUserSubsAndDeliveries GetUserSubsAndDeliveries() const override;
  void RetrieveUserSubsAndDeliveries(std::function<void(QVUserSubsAndDeliveries)> onSuccess, OnFail onFail) override;
  void Collect(const Guid& packageId, const std::string& bucket, std::function<void(QVUserInventory)> onSuccess,
               OnFail onFail) override;

  // --- coupons
  QVCouponsContainer GetApiCoupons() const override;
  void ClaimCoupon(const std::string& code, std::function<void(QVUserInventory)> onSuccess, OnFail onFail,
                   const std::string& targetBucket) override;
  void PurchaseCoupon(const Guid& couponTemplateId, const std::vector<Guid>& recipients, const std::string& costBucket,
                      std::function<void(QVTargetedCoupon)> onSuccess, OnFail onFail) override;
  void RetrieveCoupons(std::function<void(QVCouponsContainer)> onSuccess, OnFail onFail) override;

 private:
  void BuildStore(const TallyholdClients& clients, TraitsController& traits);
  using Served = backend::tallyhold::UserProfile;
  void Retrieve(size_t paymentsToLeaveOut, std::function<void(const Served&)> take, OnFail onFail);
  void TakeGoods(const Served& served);  // after its payments, whose goods it holds
  void GiveBack(const std::vector<backend::tallyhold::ItemUnit>& items, const backend::tallyhold::BucketID& bucket,
                const char* claim);
  using Buckets = std::vector<backend::tallyhold::Bucket>;
  Buckets MissingIn(const backend::tallyhold::UserInventory& served) const;  // of what the server is known to have
  void BringBackForgotten(const backend::tallyhold::UserInventory& served);
  void BringHomeStranded();
  void OnRequestsDropped(bool wereAppliedLocally) override;

  UserProfileController* userProfile;
  StoreController* storeController;
  PurchaseController* purchaseController;
  InventoryController* inventoryController;
  CouponsController* couponsController;
};

}  // namespace lumora
