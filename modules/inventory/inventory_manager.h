#pragma once
#include "engine/services/signals.h"
#include "modules/inventory/item_catalogue.h"
#include "modules/inventory/qv_inventory_wrapper.h"

namespace lumora {

struct UserInventoryEntity : BaseUserInventoryEntity, QVUserInventory {
  explicit UserInventoryEntity(QVUserInventory snapshot) : QVUserInventory(std::move(snapshot)) {}
};

// A change that is announced, but of which the SDK knows nothing yet.
struct PreProcessedInventoryItems {
  Guid Id;  // of the transaction that announced it
  lumora::Items Items;
  std::string Bucket;
  bool AffectInterface = false;
};

// The game's one way to the player's items. The SDK keeps the amounts; this adds what is announced or frozen for the
// screen, a journal of this run, and InventoryUpdatedSignal after every change, the server's too. It does not ask
// whether the SDK has accepted a spending: look at the amount first. An item that the catalogue lacks throws.
class InventoryManager : public ItemCatalogue, public IInventoryManager, public IItemsManager {
 public:
  using Snapshot = std::shared_ptr<BaseUserInventoryEntity>;
  using Bucket = const std::string&;

  void Inject(Injector& needs);

  // --- amounts
  Snapshot GetInventory() override { return std::make_shared<UserInventoryEntity>(sdk->Inventory()); }
  void RetrieveFromServer(OnSuccess<Snapshot> success, OnFailure failure) override;
  TransactionEntity::Amounts GetCurrencyBalance() override;
  std::optional<BaseInventoryItemEntity> GetItem(const Guid& id) override;
  int SpendableAmountOf(const Guid& id) override;
  void LockItems(const std::vector<Guid>& ids) override;
  void UnlockItem(const Guid& id) override;

  // --- changes
  std::vector<Transaction> TransactionEntities() override { return transactionEntities; }
  Transaction GrantItem(const BaseInventoryItemEntity& item, Bucket bucket) override;
  Transaction GrantItems(const Items& items, Bucket bucket, bool lock) override;
  Transaction DisposeItem(const BaseInventoryItemEntity& item, Bucket bucket) override;
  Transaction DisposeItems(const Items& items, Bucket bucket, std::optional<Guid> id) override;
  Transaction Trade(const Items& grant, const Items& spend, Bucket grantBucket, Bucket spendBucket) override;
  void DropBucket(Bucket bucket) override;
  Callback AddPendingPaymentTransaction(const Items& items, const Guid& transactionId) override;

  // --- changes in two steps
  Transaction PreGrantItems(const Items& items, bool applyToInterface, Bucket bucket) override;
  bool ApplyPreGrantToInterface(const Guid& id) override;
  Transaction ConfirmPreGrantedItems(const Guid& id) override;
  Transaction ConfirmPreGrantedItems(const std::vector<Guid>& ids) override;
  Transaction PreDisposeItems(const Items& items, bool applyToInterface, Bucket bucket) override;
  bool ApplyPreDisposeToInterface(const Guid& id) override;
  Transaction ConfirmPreDisposeItems(const Guid& id, std::optional<Guid> transactionId) override;
  void HideAnnounced();  // of a mission that was broken off: reward and cost come with its next try

 private:
  using Announced = std::vector<PreProcessedInventoryItems>;

  Transaction MakeTransaction(const TransactionEntity::Amounts& before, const Items& gained, const Items& spent,
                              std::optional<Guid> id);
  Transaction Record(const std::function<void()>& change, const Items& gained, const Items& spent,
                     std::optional<Guid> id = {});
  void Gain(const Items& items, Bucket bucket);
  Transaction Announce(Announced& list, PreProcessedInventoryItems change);
  bool ApplyToInterface(Announced& list, const Guid& id, const std::string& complaint);
  void TellUpdate() { signalBus->Fire(InventoryUpdatedSignal{}); }

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IQVInventory> sdk;
  Announced preGrantedItems, predisposedItems;
  OrderedMap<Guid, int> lockedItems;
  std::vector<Transaction> transactionEntities;
  Subscription following;
};

}  // namespace lumora
