#pragma once
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/guid.h"
#include "base/interface.h"
#include "engine/assets/asset.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/inventory.h"

// The shop sells store packages for money and packages for game items; configuration says which, in which section and
// group, and how they look.
namespace lumora {

class Object;
struct QVInventoryItem;
struct QVInventoryItemAmountPair;
struct QVPackage;
struct QVPayment;
struct StorePurchaseEvent;

struct SoftCurrencyItemAndAmountEntity {
  std::shared_ptr<const QVInventoryItem> Item;
  int Amount = 0;
};

struct SoftCurrencyPackageEntity {
  std::string SoftCurrencyPackageId;
  std::vector<SoftCurrencyItemAndAmountEntity> Costs, Items;  // what the player pays and gets
  bool IsSoftCurrencyPackageValid() const;                    // both begin with an amount above 0
};

struct OfferConfigEntity {
  std::string AssetBundleConfigPath, TemplateId, SectionId;
  int SortPriority = 0;
  std::string TitleLocalizationKey;
  Guid TallyholdPackageId;  // the store package of an offer for money
  std::shared_ptr<SoftCurrencyPackageEntity> SoftCurrencyPackage;

  bool IsSoftCurrencyOffer() const;
  std::string Id() const;
};
using Offer = std::shared_ptr<OfferConfigEntity>;

struct SectionConfigEntity {
  std::string Id, TemplateId, AssetBundleConfigPath, GroupId;
  int SortPriority = 0;
};
struct SectionDataEntity {
  std::shared_ptr<SectionConfigEntity> Section;
  std::vector<Offer> Offers;
};
struct InstantiatedSectionEntity {
  Ref<Object> Section;
  int SortPriority = 0;
};

struct OfferPurchaseEntity {
  Offer OfferConfigEntity;
  std::string GroupId;
  std::shared_ptr<IAnalyticsShopViewData> AnalyticsShopViewData;
};

struct GroupConfigEntity {
  std::string Id, TemplateId, AssetBundleConfigPath;
  int SortPriority = 0;
};
struct GroupDataEntity {
  lumora::GroupConfigEntity GroupConfigEntity;
  std::vector<SectionDataEntity> SectionDataEntites;
};
struct ShopDataEntity {
  std::vector<GroupDataEntity> GroupDataEntities;
};
struct ShopViewConfigEntity {
  bool Enabled = false;
  std::string PurchaseSucceededTemplateId, PurchaseFailedTemplateId, SpinnerTemplateId;
};
// Unused in this game.
struct PersistentShopViewConfigEntity {
  std::string ShopTemplateId;
};
// Unused in this game.
struct BaseShopContainer {
  virtual ~BaseShopContainer() = default;
};

// Why and which shop opens; every place that opens it holds one.
struct PrecedingActionScriptableObject : Asset, IPrecedingAction {
  std::string description;
  std::string Description() override { return description; }
  void Describe(Fields& fields) override { fields("description", description); }
};
struct ShopOpenDataScriptableObject : Asset, IAnalyticsShopViewData {
  std::shared_ptr<PrecedingActionScriptableObject> precedingAction;
  std::string shopType;
  std::shared_ptr<IPrecedingAction> PrecedingAction() override { return precedingAction; }
  std::string ShopType() override { return shopType; }
  void Describe(Fields& fields) override {
    fields("precedingAction", precedingAction);
    fields("shopType", shopType);
  }
};

// Why nothing was bought. Where the device's store has refused it, the failure is a QVPaymentFailException.
struct ShopPurchaseFailure : std::runtime_error {
  explicit ShopPurchaseFailure(const std::string& package, const std::string& what = "Unknown purchase failure")
      : runtime_error(what + " of package: " + package), PackageId(package) {}
  std::string PackageId;
};
struct ShopPurchaseNoInternetFailure : ShopPurchaseFailure {
  explicit ShopPurchaseNoInternetFailure(const std::string& package)
      : ShopPurchaseFailure(package, "No internet to make purchase") {}
};
struct ShopPurchaseSoftCurrencyFailure : ShopPurchaseFailure {
  explicit ShopPurchaseSoftCurrencyFailure(const std::string& package)
      : ShopPurchaseFailure(package, "Not enough soft currency to make purchase") {}
};

// Answers with signals: started, and then success or failure.
struct IShopManager : Interface {
  virtual bool InitializationInProgress() = 0;
  virtual std::vector<std::shared_ptr<QVPayment>> GetLocalPurchaseHistory() = 0;
  virtual bool IsInitialized() = 0;
  virtual void InitializeStore(Callback success, OnFailure failure) = 0;
  virtual void OfferPurchaseRequest(const OfferPurchaseEntity& purchase) = 0;
};

struct IShopPurchaser : Interface {
  using Success = OnSuccess<std::shared_ptr<StorePurchaseEvent>>;
  virtual void Purchase(const std::string& packageId, const std::string& bucket, Success success,
                        OnFailure failure) = 0;
  virtual void Purchase(const OfferPurchaseEntity& purchase, const std::string& bucket, Success success,
                        OnFailure failure) = 0;
  virtual void PurchaseAndDispose(const std::shared_ptr<QVPackage>& package, const std::string& bucket, bool disposeAll,
                                  const std::vector<QVInventoryItemAmountPair>& spend, Success success,
                                  OnFailure failure) = 0;
};

struct IShopViewManager : Interface {
  virtual std::vector<Object*> GetGroups() = 0;
};

// Why the shop opens, and what to call once it is open.
struct OpenShopSignal {
  std::shared_ptr<ShopOpenDataScriptableObject> ShopOpenData;
  Callback OnShopOpen;
};
using IShopOpenData = OpenShopSignal;

struct IShopViewDisplayHandler : Interface {
  virtual void Initialize() = 0;
  virtual void ShowShop(const IShopOpenData& data) = 0;
  virtual bool IsShopEnabled() = 0;
  virtual bool IsShopOpen() = 0;
};
struct IShopOfferSelector : Interface {
  virtual ShopDataEntity GetShopData() = 0;
};

struct IGroupView : Interface {
  Event<const OfferPurchaseEntity&> OnOfferClicked;
  virtual Object* SectionContainer() = 0;
  virtual std::string Id() = 0;
  virtual std::shared_ptr<IAnalyticsShopViewData> AnalyticsShopViewData() = 0;
  virtual void Set(const GroupConfigEntity& group) = 0;
  virtual void SetAnalyticsData(std::shared_ptr<IAnalyticsShopViewData> data) = 0;
  virtual void OnOfferEntityClicked(const Offer& offer) = 0;
};
struct ISectionView : Interface {
  Event<const Offer&> OnOfferButtonClicked;
  virtual Object* OfferContainer() = 0;
  virtual void OnOfferClicked(const Offer& offer) = 0;
};
struct IOfferView : Interface {
  Event<const Offer&> OnOfferBuyButtonClicked;
  virtual bool Set(const Offer& offer) = 0;  // false without an offer
};

struct IOfferProviderManager : Interface {
  virtual std::vector<SectionDataEntity> GetSectionData() = 0;
};
struct IOfferProviderViewManager : Interface {
  virtual std::vector<InstantiatedSectionEntity> GetSectionDataEntities(const std::string& groupId) = 0;
};

// --- signals

struct OnStoreInitializedSignal {};  // the packages have their prices
struct OnShopViewOpenedSignal {};
struct OnShopViewClosedSignal {};
struct OnPurchaseStartedSignal {};
struct OnHardCurrencyPurchaseInitiatedSignal {
  OfferPurchaseEntity PurchasedOffer;
};
struct OnHardCurrencyPurchaseSuccessSignal {
  OfferPurchaseEntity PurchasedOffer;
};
struct OnSoftCurrencyPurchaseSuccessSignal {
  OfferPurchaseEntity PurchasedOffer;
  std::shared_ptr<TransactionEntity> Transaction;
};
struct OnPurchaseFailSignal {
  std::shared_ptr<const std::exception> Error;  // one of the above, QVPaymentFailException, or null
  Offer PurchasedOffer;
};

}  // namespace lumora
