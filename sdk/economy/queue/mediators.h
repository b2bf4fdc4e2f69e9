#pragma once
#include <functional>
#include <string>
#include <vector>

#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

// What the economy's facades ask of TallyholdController. An empty name of a bucket means the main one.
namespace lumora {

struct AnalyticsCustomVariables;
struct QVCouponsContainer;
struct QVPayment;
struct QVStore;
struct QVTargetedCoupon;
struct QVUserSubsAndDeliveries;
struct StorePurchaseEvent;

class IInventoryMediator {
 public:
  using Items = std::vector<QVInventoryItemAmountPair>;

  virtual int GetItemAmount(const QVInventoryItem& item, const std::string& bucket) const = 0;
  virtual QVUserInventory GetLocalApiInventory() const = 0;
  virtual bool IsInventoryOutdated() const = 0;
  virtual void RetrieveInventory(std::function<void(QVUserInventory)> onSuccess, OnFail onFail) = 0;
  virtual void GrantItems(const Items& items, const std::string& bucket) = 0;
  virtual void ExchangeItems(const Items& grantItems, const Items& disposeItems, const std::string& grantToBucket,
                             const std::string& disposeFromBucket) = 0;
  virtual void DisposeItems(const Items& items, const std::string& bucket) = 0;
  virtual void DropBucket(const std::string& bucket, bool fromDetached) = 0;

 protected:
  ~IInventoryMediator() = default;
};

class ICouponsMediator {
 public:
  virtual QVCouponsContainer GetApiCoupons() const = 0;
  virtual void ClaimCoupon(const std::string& code, std::function<void(QVUserInventory)> onSuccess, OnFail onFail,
                           const std::string& targetBucket) = 0;
  virtual void PurchaseCoupon(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                              const std::string& costBucket, std::function<void(QVTargetedCoupon)> onSuccess,
                              OnFail onFail) = 0;
  virtual void RetrieveCoupons(std::function<void(QVCouponsContainer)> onSuccess, OnFail onFail) = 0;

 protected:
  ~ICouponsMediator() = default;
};

class IStoreMediator {
 public:
  using OnBought = std::function<void(const StorePurchaseEvent&)>;

  virtual void InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail) = 0;
  virtual bool IsStoreInitialized() const = 0;
  virtual QVStore GetStore() = 0;
  // The variables may be null.
  virtual void PurchasePackage(const Guid& packageId, const std::string& bucket,
                               const AnalyticsCustomVariables* variables, OnBought onSuccess, OnFail onFail) = 0;
  virtual void PurchasePackageAndDisposeItems(const Guid& packageId, const std::string& bucket,
                                              const AnalyticsCustomVariables* variables, bool disposeAll,
                                              const IInventoryMediator::Items& disposeItems, OnBought onSuccess,
                                              OnFail onFail) = 0;
  virtual std::vector<QVPayment> GetUserPayments() const = 0;
  virtual QVUserSubsAndDeliveries GetUserSubsAndDeliveries() const = 0;
  virtual void RetrieveUserSubsAndDeliveries(std::function<void(QVUserSubsAndDeliveries)> onSuccess, OnFail onFail) = 0;
  virtual void Collect(const Guid& packageId, const std::string& bucket, std::function<void(QVUserInventory)> onSuccess,
                       OnFail onFail) = 0;

 protected:
  ~IStoreMediator() = default;
};

}  // namespace lumora
