#pragma once
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/shop.h"

namespace lumora {

// Starts the device's store, and carries out the purchase of one offer: a package for money, or a trade of items.
class ShopManager : public IShopManager {
 public:
  void Inject(Injector& needs);

  bool InitializationInProgress() override { return initializationInProgress; }
  std::vector<std::shared_ptr<QVPayment>> GetLocalPurchaseHistory() override;
  bool IsInitialized() override;
  void InitializeStore(Callback success, OnFailure failure) override;  // neither is called while one runs or after it
  void OfferPurchaseRequest(const OfferPurchaseEntity& purchase) override;

 private:
  void StartStore(Callback success, OnFailure failure);
  void BuyForMoney(const OfferPurchaseEntity& purchase);
  void PurchasePackage(const OfferPurchaseEntity& purchase);
  void BuyForItems(const OfferPurchaseEntity& purchase);
  bool CanPay(const Items& costs);
  void Fail(const Offer& offer, std::shared_ptr<const std::exception> error);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IShopPurchaser> shopPurchaser;
  bool initializationInProgress = false;
  Subscription sdkStarts;
};

}  // namespace lumora
