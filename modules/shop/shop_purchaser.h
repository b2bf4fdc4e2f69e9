#pragma once
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/level_analytics.h"
#include "framework/contracts/shop.h"

namespace lumora {

// Buys store packages. A purchase of an offer tells analytics where in the game it was made, and gets a transaction in
// the inventory's journal. A package that the store does not list fails with std::out_of_range.
class ShopPurchaser : public IShopPurchaser {
 public:
  void Inject(Injector& needs);

  void Purchase(const std::string& packageId, const std::string& bucket, Success success, OnFailure failure) override;
  void Purchase(const OfferPurchaseEntity& purchase, const std::string& bucket, Success success,
                OnFailure failure) override;
  void PurchaseAndDispose(const std::shared_ptr<QVPackage>& package, const std::string& bucket, bool disposeAll,
                          const std::vector<QVInventoryItemAmountPair>& spend, Success success,
                          OnFailure failure) override;

 private:
  QVPaymentsGenerated::AnalyticsData AnalyticsOf(const OfferPurchaseEntity& purchase, const QVPackage& package,
                                                 const Guid& transaction);

  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IAnalyticsLevelsTracker> levelsTracker;  // may be null
};

}  // namespace lumora
