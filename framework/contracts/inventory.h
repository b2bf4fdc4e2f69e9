#pragma once
#include <any>
#include <memory>
#include <string>
#include <vector>

#include "base/guid.h"
#include "base/interface.h"
#include "base/ordered_map.h"
#include "engine/geometry/math.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/services.h"

// Currencies, boosters and collectables, and the small economy around them: lives, time bonus, coupons, game events.
namespace lumora {

class Object;
class Sprite;
class Template;
struct BaseRewardResult;

// An item and how many of it. Stored with the id as text; a text that is no GUID leaves the id as it was.
struct BaseInventoryItemEntity {
  Guid Id;
  int Amount = 0;
  void Describe(Fields& fields);
  bool operator==(const BaseInventoryItemEntity&) const = default;
};
using Items = std::vector<BaseInventoryItemEntity>;

struct BaseUserInventoryEntity {
  virtual ~BaseUserInventoryEntity() = default;
};

// One item of the catalogue.
struct ItemInformation {
  Guid Id;
  std::string Name, NameForDisplay, Description;
  int InitialAmount = 0;
  std::string IconName;
  OrderedMap<std::string, std::string> Meta;
  std::shared_ptr<Sprite> Icon;
};

// One change of the inventory. Granted amounts are positive, spent ones negative; items that did not change are left
// out.
struct TransactionEntity {
  using Amounts = OrderedMap<Guid, int>;

  TransactionEntity(Amounts balanceBefore, Amounts balanceAfter, Amounts currencySource, Amounts currencySink,
                    std::optional<Guid> id = {});

  const Guid Id;
  Amounts BalanceBefore, BalanceAfter, CurrencySource, CurrencySink;

  // JSON objects for analytics; nothing for an empty map.
  std::optional<std::string> GetCurrencyBalanceText() const;
  std::optional<std::string> GetCurrencySourceText() const;
  std::optional<std::string> GetCurrencySinkText() const;

  static Amounts GetCurrencySource(const Amounts& before, const Amounts& after);
  static Amounts GetCurrencySink(const Amounts& before, const Amounts& after);
};
using Transaction = std::shared_ptr<TransactionEntity>;

struct BaseGameEventEntity {
  virtual ~BaseGameEventEntity() = default;
  int64_t Id = 0;
};
struct BaseCoupon {
  virtual ~BaseCoupon() = default;
};
struct BaseCouponsContainer {
  virtual ~BaseCouponsContainer() = default;
};
struct BaseTimeBonusConfigEntity {
  virtual ~BaseTimeBonusConfigEntity() = default;
};
struct BaseTimeBonusViewEntity {
  virtual ~BaseTimeBonusViewEntity() = default;
};

struct BaseAnalyticsDataEntity {
  virtual ~BaseAnalyticsDataEntity() = default;
  std::string Key;
  virtual std::any GetValue() const = 0;
};
// Unused in this game.
template <class T>
struct AnalyticsDataEntity : BaseAnalyticsDataEntity {
  AnalyticsDataEntity(std::string key, T value) : ValueToLog(std::move(value)) { Key = std::move(key); }
  T ValueToLog;
  std::any GetValue() const override { return ValueToLog; }
};
struct AnalyticsEventEntity {
  std::string Key;
  std::vector<std::shared_ptr<BaseAnalyticsDataEntity>> DataToLog;
};

// Shown amounts: of a locked item the amount at its locking, less what was traded away since, else what the backend
// has, plus pending grants and minus pending spendings that were applied to the interface.
struct IInventoryManager : virtual IRetriveableFromServer<std::shared_ptr<BaseUserInventoryEntity>> {
  virtual std::shared_ptr<BaseUserInventoryEntity> GetInventory() = 0;
  virtual TransactionEntity::Amounts GetCurrencyBalance() = 0;
  virtual void DropBucket(const std::string& bucket) = 0;
  virtual std::optional<BaseInventoryItemEntity> GetItem(const Guid& id) = 0;
  int AmountOf(const Guid& id) {  // 0 for an item that is not there
    const auto item = GetItem(id);
    return item ? item->Amount : 0;
  }
  // What a price is tested against: a reward shows before it is granted, and a locked amount is an old one.
  virtual int SpendableAmountOf(const Guid& id) { return AmountOf(id); }
  virtual void LockItems(const std::vector<Guid>& ids) = 0;
  virtual void UnlockItem(const Guid& id) = 0;
};

// Grants and spends. A "pre" operation only notes the change and returns its transaction, whose id names it; it may be
// applied to the shown amounts, and counts for good once it is confirmed.
struct IItemsManager : Interface {
  virtual std::vector<Transaction> TransactionEntities() = 0;  // of this run, in order
  virtual Transaction GrantItem(const BaseInventoryItemEntity& item, const std::string& bucket) = 0;
  virtual Transaction GrantItems(const Items& items, const std::string& bucket, bool lock) = 0;
  virtual Transaction PreGrantItems(const Items& items, bool applyToInterface, const std::string& bucket) = 0;
  virtual bool ApplyPreGrantToInterface(const Guid& id) = 0;
  virtual Transaction ConfirmPreGrantedItems(const Guid& id) = 0;
  virtual Transaction ConfirmPreGrantedItems(const std::vector<Guid>& ids) = 0;
  virtual Transaction DisposeItem(const BaseInventoryItemEntity& item, const std::string& bucket) = 0;
  virtual Transaction DisposeItems(const Items& items, const std::string& bucket, std::optional<Guid> id = {}) = 0;
  virtual Transaction PreDisposeItems(const Items& items, bool applyToInterface, const std::string& bucket) = 0;
  virtual bool ApplyPreDisposeToInterface(const Guid& id) = 0;
  virtual Transaction ConfirmPreDisposeItems(const Guid& id, std::optional<Guid> transactionId = {}) = 0;
  virtual Transaction Trade(const Items& grant, const Items& spend, const std::string& grantBucket,
                            const std::string& spendBucket) = 0;
  // For goods that the SDK delivers: call what it returns once they have arrived.
  virtual Callback AddPendingPaymentTransaction(const Items& items, const Guid& transactionId) = 0;
};

struct IInventoryItemsInfoManager : Interface {
  virtual std::vector<ItemInformation> GetAllAvailableItems() = 0;
  virtual std::optional<ItemInformation> GetItemById(const Guid& id) = 0;
  virtual std::optional<ItemInformation> GetItemByName(const std::string& name) = 0;
};

struct IItemsIconsManager : Interface {
  virtual std::shared_ptr<Sprite> GetIconSprite(const Guid& id) = 0;
};

// What a floating text tells of items.
struct CurrencyTextEntity {
  enum class Space { ViewSpace, WorldSpace, CameraSpace };

  std::vector<Guid> ItemsIds;
  std::vector<int> Amounts = {};  // one for each item, or none
  Space Mode = Space::ViewSpace;
  Vec2 Position{0.5f, 0.5f};  // shares of the screen, or a point of the world
  bool AmountsAdded = false;  // else they are taken away
};
// A text that is asked for while another of its kind shows ends that one, whose caller hears of it.
struct ICurrencyTextViewManager : Interface {
  virtual void ShowText(const CurrencyTextEntity& text, Callback onComplete) = 0;  // no amounts: they are lacking
  virtual void ShowCostCallout(const CurrencyTextEntity& cost, Callback onComplete) = 0;
  virtual void ShowRewardCallout(const CurrencyTextEntity& reward, Object& parent,
                                 const std::shared_ptr<Template>& callout) = 0;
};

struct IInventoryViewManager : Interface {
  virtual void OpenInventory() = 0;
};

struct ILivesManager : Interface {
  virtual void CheckNewLives() = 0;
  virtual bool TryToDecreaseLives() = 0;  // false: there is none, and the player was told
  virtual void IncreaseLives() = 0;
};
struct ILivesViewManager : Interface {
  virtual void Open() = 0;
};
struct ITimeBonusViewManager : Interface {
  virtual void ShowAllAvailablePopups() = 0;
};

// Unused in this game.
struct ICouponManager : Interface {
  using Coupons = std::shared_ptr<BaseCouponsContainer>;
  using Inventory = std::shared_ptr<BaseUserInventoryEntity>;
  virtual Coupons GetCoupons() = 0;
  virtual void Claim(const std::string& code, OnSuccess<Inventory> success, OnFailure failure) = 0;
  virtual void Claim(const std::string& code, const std::string& bucket, OnSuccess<Inventory> success,
                     OnFailure failure) = 0;
  virtual void Purchase(const Guid& couponTemplate, const std::vector<Guid>& recipients,
                        OnSuccess<std::shared_ptr<BaseCoupon>> success, OnFailure failure) = 0;
  virtual void Purchase(const Guid& couponTemplate, const std::vector<Guid>& recipients, const std::string& costBucket,
                        OnSuccess<std::shared_ptr<BaseCoupon>> success, OnFailure failure) = 0;
  virtual void RetrieveServerCoupons(OnSuccess<Coupons> success, OnFailure failure) = 0;
};

using GameEvent = std::shared_ptr<BaseGameEventEntity>;
struct IGameEventsManager : Interface {
  virtual std::vector<GameEvent> GetEvents(const std::string& type) = 0;
  virtual std::vector<GameEvent> GetEvents() = 0;
  virtual void Finish(const GameEvent& event) = 0;
  virtual void FinishAndRemove(const GameEvent& event) = 0;
  virtual bool IsFinished(const GameEvent& event) = 0;
};
// A module that presents the events of one type.
struct IGameEventSubject : Interface {
  virtual std::string GameEventType() = 0;
  virtual void Notify(const GameEvent& event) = 0;
  virtual void NotifyEnd(const GameEvent& event) = 0;  // of one that it knows, also in a game that is left open
};
struct QVGameEvent;
template <class T>
using IGameEventMapper = IMapper<QVGameEvent, T>;

struct IRelicTrailsManager : Interface {
  virtual bool IsTutorialCondition() = 0;
};

// Something that a module adds to the HUD, below the object that its path names.
struct IHudElement : Interface {
  virtual void Init() = 0;
  virtual std::string HierarchyPath() = 0;
  virtual Object* GetInstance() = 0;
  virtual std::shared_ptr<Template> GetTemplate() = 0;
  virtual void SetInstantiatedObject(Object& object) = 0;
};

using RewardResults = std::vector<std::shared_ptr<BaseRewardResult>>;
// Unused in this game.
struct IExtraBonusesManager : Interface {
  virtual void OnExtraBonus(const RewardResults& rewards) = 0;
};

// Unused in this game.
struct IAnalyticsManager : Interface {
  // Throws std::out_of_range for an event or a value that the reports have no place for.
  virtual void Log(const AnalyticsEventEntity& event) = 0;
};
struct IPrecedingAction : Interface {
  virtual std::string Description() = 0;
};
struct IAnalyticsShopViewData : Interface {
  virtual std::shared_ptr<IPrecedingAction> PrecedingAction() = 0;
  virtual std::string ShopType() = 0;
};

// --- signals

struct InventoryUpdatedSignal {};
struct LockInventoryItemsSignal {
  std::vector<Guid> Items;
};
struct UnlockInventoryItemSignal {
  Guid Item;
};
struct OpenInventoryButtonClickedSignal {};
struct OnLivesUpdatedSignal {};
struct OnTimeBonusCollectedSignal {
  std::shared_ptr<BaseTimeBonusConfigEntity> TimeBonusConfigEntity;
  RewardResults Rewards;
};
struct OnRelicTrailsVisibleSignal {
  bool IsVisible = false;
};
struct OnRelicTrailsDataUpdateSignal {};

}  // namespace lumora
