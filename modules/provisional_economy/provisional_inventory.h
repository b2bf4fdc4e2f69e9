/*
 * Answers four inventory contracts with one class, so that changing items, counting them and
 * looking up their names and icons are served by the same object. Grants, disposals and trades,
 * single or in bulk, are all turned into one call of Change, which takes a list to add and a list
 * to take away and returns the transaction. The amounts live in a player profile of their own, as
 * a map from item id to count.
 */
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"

namespace lumora {

class World;

struct ProvisionalInventoryProfile : BasePlayerProfile {
  static constexpr NameOf<ProvisionalInventoryProfile> FullName = "Lumora.ProvisionalInventoryProfile";
  OrderedMap<std::string, int> Amounts;  // by item id; an item that was never changed is not in it
  void Describe(Fields& fields) override { fields("Amounts", Amounts); }
  // Takes nothing over from the other profile: the amounts stay as they are, and the answer is
  // false whatever is passed.
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// Counts the player's items. Every change is saved at once; nothing is ever noted for later.
class ProvisionalInventory : public IItemsManager,
                             public IInventoryManager,
                             public IInventoryItemsInfoManager,
                             public IItemsIconsManager {
 public:
  using Inventory = std::shared_ptr<BaseUserInventoryEntity>;
  using Id = std::optional<Guid>;
  void Inject(Injector& needs);

  std::optional<BaseInventoryItemEntity> GetItem(const Guid& id) override;
  TransactionEntity::Amounts GetCurrencyBalance() override;

  // Hands out a copy of the list, so what a caller holds does not grow with later changes.
  std::vector<Transaction> TransactionEntities() override { return transactions; }
  // The text has no effect. One item becomes a list of one, so that single and bulk calls take the
  // same way.
  Transaction GrantItem(const BaseInventoryItemEntity& item, const std::string&) override { return Change({item}, {}); }
  // Neither the text nor the flag changes what happens: the items go to Change as they are.
  Transaction GrantItems(const Items& items, const std::string&, bool) override { return Change(items, {}); }
  Transaction DisposeItem(const BaseInventoryItemEntity& item, const std::string&) override {
    return Change({}, {item});
  }
  Transaction DisposeItems(const Items& items, const std::string&, Id) override { return Change({}, items); }
  // Both lists go into one call, so a trade is a single transaction and not a grant followed by a
  // disposal.
  Transaction Trade(const Items& grant, const Items& spend, const std::string&, const std::string&) override {
    return Change(grant, spend);
  }

  std::vector<ItemInformation> GetAllAvailableItems() override;
  std::optional<ItemInformation> GetItemById(const Guid& id) override;
  std::optional<ItemInformation> GetItemByName(const std::string& name) override;
  std::shared_ptr<Sprite> GetIconSprite(const Guid& id) override;

  // --- not here yet
  Inventory GetInventory() override { return nullptr; }
  void RetrieveFromServer(OnSuccess<Inventory>, OnFailure) override {}
  void DropBucket(const std::string&) override {}
  void LockItems(const std::vector<Guid>&) override {}
  void UnlockItem(const Guid&) override {}
  Transaction PreGrantItems(const Items&, bool, const std::string&) override { return {}; }
  bool ApplyPreGrantToInterface(const Guid&) override { return false; }
  Transaction ConfirmPreGrantedItems(const Guid&) override { return {}; }
  Transaction ConfirmPreGrantedItems(const std::vector<Guid>&) override { return {}; }
  Transaction PreDisposeItems(const Items&, bool, const std::string&) override { return {}; }
  bool ApplyPreDisposeToInterface(const Guid&) override { return false; }
  Transaction ConfirmPreDisposeItems(const Guid&, Id) override { return {}; }
  Callback AddPendingPaymentTransaction(const Items&, const Guid&) override { return {}; }

 private:
  // Either list may be empty: grants pass nothing to spend, disposals nothing to grant, and a
  // trade passes both.
  Transaction Change(const Items& grant, const Items& spend);  // an amount never falls below 0

  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::vector<Transaction> transactions;
};

}  // namespace lumora
