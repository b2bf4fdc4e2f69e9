/*
 * Answers what the player owns and passes grants, spendings and trades to the SDK, with two screen
 * layers on top of the SDK's numbers: changes that are announced but not confirmed, and amounts
 * that are frozen until they are unlocked. A change that goes through Record is framed by a
 * balance before and after, added to the journal and then told to listeners. An announced change
 * waits in one of two lists and leaves the SDK alone; confirming takes it out of its list and
 * sends it down the same path as a direct change. Inject must run first, because it supplies the
 * signal bus and the SDK handle.
 */
#include "modules/inventory/inventory_manager.h"

#include <algorithm>
#include <climits>

#include "base/zembla_logger.h"
#include "framework/contracts/rewards.h"
#include "framework/utilities/failures.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

int AsAmount(int64_t sum) { return static_cast<int>(std::clamp<int64_t>(sum, INT_MIN, INT_MAX)); }

// Adds up repeated ids and leaves out zero amounts: {coin 1, crystal 0, coin 2} with sign 1 gives
// {coin 3}, and {crystal 5} with sign -1 gives {crystal -5}. The sum is made in 64 bits and
// clamped, so INT_MAX + 1 stays INT_MAX.
TransactionEntity::Amounts ConvertItemsToDictionary(const Items& items, int64_t sign) {
  TransactionEntity::Amounts amounts;
  for (const auto& [id, amount] : items)
    if (amount != 0) amounts[id] = AsAmount(amounts[id] + sign * amount);
  return amounts;
}

IQVInventory::Pairs PairsOf(const Items& items) {
  IQVInventory::Pairs pairs;
  for (const auto& [id, amount] : items) pairs.emplace_back(QVInventoryItems::GetItemById(id), amount);
  return pairs;
}

// The SDK refuses to take nothing of an item that the player does not have.
IQVInventory::Pairs CostsOf(Items items) {
  // The list is a by-value copy, so the caller's own list keeps its zero entries.
  std::erase_if(items, [](const BaseInventoryItemEntity& item) { return item.Amount <= 0; });
  return PairsOf(items);
}

// Counts just the changes that are switched on for the screen; a hidden announcement adds nothing
// until ApplyToInterface sets its flag.
int64_t ShownOf(const std::vector<PreProcessedInventoryItems>& announced, const Guid& id) {
  int64_t sum = 0;
  for (const PreProcessedInventoryItems& change : announced)
    for (const BaseInventoryItemEntity& item : change.Items)
      if (change.AffectInterface && item.Id == id) sum += item.Amount;
  return sum;
}

std::optional<PreProcessedInventoryItems> TakeAnnounced(std::vector<PreProcessedInventoryItems>& list, const Guid& id) {
  const auto found = std::ranges::find(list, id, &PreProcessedInventoryItems::Id);
  if (found == list.end()) return {};
  // Moved out before erase, which invalidates the iterator. As the entry is gone afterwards, a
  // second confirmation with the same id finds nothing.
  PreProcessedInventoryItems change = std::move(*found);
  list.erase(found);
  return change;
}

}  // namespace

void InventoryManager::Inject(Injector& needs) {
  ItemCatalogue::Inject(needs);
  needs(signalBus);
  needs(sdk);
  // Subscribed last, because TellUpdate needs the signal bus. This path reports what the SDK
  // changes by itself, such as a spending that the server turns down later.
  following = QVInventory::OnInventoryUpdated().On([this] { TellUpdate(); });
}

// --- amounts

void InventoryManager::RetrieveFromServer(OnSuccess<Snapshot> success, OnFailure failure) {
  // The answer arrives later, so the lambda holds its own copy of the callback. The wrapped type
  // is also a QVUserInventory, which lets a receiver cast down to reach the buckets.
  const auto onSuccess = [success](QVUserInventory inventory) {
    Call(success, std::make_shared<UserInventoryEntity>(std::move(inventory)));
  };
  sdk->RetrieveServerInventory(onSuccess, Telling(std::move(failure)));
}

// Takes the amounts as the screen shows them, so a frozen item enters a transaction's balance with
// its frozen number and not with what is owned.
TransactionEntity::Amounts InventoryManager::GetCurrencyBalance() {
  TransactionEntity::Amounts balance;
  for (const ItemInformation& item : GetItems()) balance[item.Id] = AmountOf(item.Id);
  return balance;
}

// A frozen value wins over everything else. Otherwise, with 20 owned, a visible announced cost of
// 2 and a visible announced grant of 5, the result is 20 - 2 + 5 = 23.
std::optional<BaseInventoryItemEntity> InventoryManager::GetItem(const Guid& id) {
  if (const int* frozen = lockedItems.Find(id)) return {{id, *frozen}};
  return {{id, AsAmount(SpendableAmountOf(id) + ShownOf(preGrantedItems, id))}};
}

// Visible announced costs are already held back here, but announced grants and frozen values are
// ignored: what has not been confirmed cannot be spent.
int InventoryManager::SpendableAmountOf(const Guid& id) {
  return AsAmount(sdk->GetItemAmount(QVInventoryItems::GetItemById(id), "") - ShownOf(predisposedItems, id));
}

void InventoryManager::LockItems(const std::vector<Guid>& ids) {
  for (const Guid& id : ids) {
    // For an item that is already frozen this returns the frozen number, so locking twice keeps
    // the first value.
    const int shown = AmountOf(id);
    lockedItems[id] = shown;
  }
}

void InventoryManager::UnlockItem(const Guid& id) {
  if (lockedItems.Remove(id)) signalBus->Fire(SetAnimatedAmountModeSignal{});  // counters count up to what has arrived
  TellUpdate();
}

// --- changes

Transaction InventoryManager::MakeTransaction(const TransactionEntity::Amounts& before, const Items& gained,
                                              const Items& spent, std::optional<Guid> id) {
  // Reads the balance after at this very moment, so the change has to be applied before this is
  // called.
  return std::make_shared<TransactionEntity>(before, GetCurrencyBalance(), ConvertItemsToDictionary(gained, 1),
                                             ConvertItemsToDictionary(spent, -1), id);
}

// The order matters: balance before, change, balance after, journal, signal. Listeners thus find
// the transaction already in the journal, and a change that throws leaves neither an entry nor a
// signal.
Transaction InventoryManager::Record(const std::function<void()>& change, const Items& gained, const Items& spent,
                                     std::optional<Guid> id) {
  const auto before = GetCurrencyBalance();
  change();
  // Held as a copy, not as a reference into the vector, since a listener that records another
  // change could make the vector reallocate.
  const Transaction transaction = transactionEntities.emplace_back(MakeTransaction(before, gained, spent, id));
  TellUpdate();
  return transaction;
}

Transaction InventoryManager::GrantItem(const BaseInventoryItemEntity& item, Bucket bucket) {
  return GrantItems({item}, bucket, false);
}

Transaction InventoryManager::GrantItems(const Items& items, Bucket bucket, bool lock) {
  // The freeze goes over the signal bus to LockItems and has to happen before Record, so that both
  // balances show the amount without the new items.
  if (lock) {
    LockInventoryItemsSignal signal;
    for (const BaseInventoryItemEntity& item : items) signal.Items.push_back(item.Id);
    signalBus->Fire(signal);
  }
  return Record([&] { Gain(items, bucket); }, items, {});
}

// Nothing of an item needs no call to the backend. A newcomer gets that of most, and his first win would wait for them.
void InventoryManager::Gain(const Items& items, Bucket bucket) {
  IQVInventory::Pairs gains = PairsOf(items);  // throws for an unknown item
  // Filtered after the lookup, so an unknown id throws even with amount 0.
  std::erase_if(gains, [](const QVInventoryItemAmountPair& item) { return item.Amount == 0; });
  if (!gains.empty()) sdk->GrantItems(gains, bucket);
}

Transaction InventoryManager::DisposeItem(const BaseInventoryItemEntity& item, Bucket bucket) {
  return DisposeItems({item}, bucket, {});
}

// The record lists what was asked for. If the SDK refuses 21 of 20 crystals, the sink still says
// -21, and only the equal balances before and after reveal it.
Transaction InventoryManager::DisposeItems(const Items& items, Bucket bucket, std::optional<Guid> id) {
  return Record([&] { sdk->DisposeItems(CostsOf(items), bucket); }, {}, items, id);
}

Transaction InventoryManager::Trade(const Items& grant, const Items& spend, Bucket grantBucket, Bucket spendBucket) {
  const auto trade = [&] {
    // A price of 0 is dropped by CostsOf, so a free trade works for a player who owns nothing.
    sdk->TradeItems(PairsOf(grant), CostsOf(spend), grantBucket, spendBucket);
    // Done inside the change, so the balance after includes it. Frozen at 20, a trade that gives
    // 10 and costs 15 shows 5 until the unlock, then 15.
    for (const auto& [id, price] : spend)  // only what comes in waits for its flight
      if (int* const frozen = lockedItems.Find(id)) *frozen -= price;
  };
  return Record(trade, grant, spend);
}

// The SDK has one call per list, so the bucket is first looked up in a snapshot. A bucket in
// neither list is left without a signal.
void InventoryManager::DropBucket(Bucket bucket) {
  const auto holdsIt = [&](const std::vector<QVBucket>& list) {
    return std::ranges::count(list, bucket, &QVBucket::Id) > 0;
  };
  const QVUserInventory inventory = sdk->Inventory();
  if (holdsIt(inventory.AdditionalBuckets)) {
    sdk->DropBucketFromAdditionalList(bucket);
  } else if (holdsIt(inventory.DetachedBuckets)) {
    sdk->DropBucketFromDetachedList(bucket);
  } else {
    return;
  }
  TellUpdate();
}

Callback InventoryManager::AddPendingPaymentTransaction(const Items& items, const Guid& transactionId) {
  // The balance before is captured now and the one after when the callback runs, so goods that
  // arrive in between show up as the difference. The callback itself grants nothing and fires no
  // update.
  return [this, items, transactionId, before = GetCurrencyBalance()] {
    transactionEntities.push_back(MakeTransaction(before, items, {}, transactionId));
  };
}

// --- changes in two steps

Transaction InventoryManager::Announce(Announced& list, PreProcessedInventoryItems change) {
  // Announcements stay out of the journal; the transaction is only handed to the caller, whose Id
  // is the key for applying or confirming later.
  const auto before = GetCurrencyBalance();
  list.push_back(change);
  // The list's address decides whether the items count as gained or as spent.
  const Transaction transaction = &list == &preGrantedItems ? MakeTransaction(before, change.Items, {}, change.Id)
                                                            : MakeTransaction(before, {}, change.Items, change.Id);
  TellUpdate();
  return transaction;
}

bool InventoryManager::ApplyToInterface(Announced& list, const Guid& id, const std::string& complaint) {
  const auto found = std::ranges::find(list, id, &PreProcessedInventoryItems::Id);
  if (found == list.end()) ZemblaLogger::LogError(complaint + id.Text());
  // The end check comes first, as it guards the dereference. exchange returns the old flag, so
  // applying a second time returns false and fires nothing.
  if (found == list.end() || std::exchange(found->AffectInterface, true)) return false;
  TellUpdate();
  return true;
}

Transaction InventoryManager::PreGrantItems(const Items& items, bool applyToInterface, Bucket bucket) {
  return Announce(preGrantedItems, {Guid::New(), items, bucket, applyToInterface});
}

bool InventoryManager::ApplyPreGrantToInterface(const Guid& id) {
  return ApplyToInterface(preGrantedItems, id, "Can't find pre granted items with id ");
}

Transaction InventoryManager::ConfirmPreGrantedItems(const Guid& id) {
  // Taken out of the list before the grant, or the items would be counted twice: once as announced
  // and once as owned.
  if (const auto change = TakeAnnounced(preGrantedItems, id)) return GrantItems(change->Items, change->Bucket, false);
  ZemblaLogger::LogError("Can't find pre granted items with this id");
  return nullptr;
}

// Makes one transaction out of several announcements, while each still goes into its own bucket.
// Unknown or repeated ids are logged and skipped; if none is left, an empty transaction is
// recorded, unlike the overload for one id, which returns null.
Transaction InventoryManager::ConfirmPreGrantedItems(const std::vector<Guid>& ids) {
  Announced confirmed;
  Items all;
  for (const Guid& id : ids) {
    if (const auto change = TakeAnnounced(preGrantedItems, id)) {
      confirmed.push_back(*change);
      all.insert(all.end(), change->Items.begin(), change->Items.end());
    } else {
      ZemblaLogger::LogError("Can't find pre granted items with id \"{0}\"", {id.Text()});
    }
  }
  const auto grant = [&] {
    for (const PreProcessedInventoryItems& change : confirmed) Gain(change.Items, change.Bucket);
  };
  return Record(grant, all, {});
}

Transaction InventoryManager::PreDisposeItems(const Items& items, bool applyToInterface, Bucket bucket) {
  return Announce(predisposedItems, {Guid::New(), items, bucket, applyToInterface});
}

bool InventoryManager::ApplyPreDisposeToInterface(const Guid& id) {
  return ApplyToInterface(predisposedItems, id, "Can't find pre disposed items with id ");
}

// The journal entry carries transactionId, not the id of the announcement.
Transaction InventoryManager::ConfirmPreDisposeItems(const Guid& id, std::optional<Guid> transactionId) {
  if (const auto change = TakeAnnounced(predisposedItems, id))
    return DisposeItems(change->Items, change->Bucket, transactionId);
  ZemblaLogger::LogError("Can't find predisposed Items with this id.");
  return nullptr;
}

void InventoryManager::HideAnnounced() {
  // Only the flags are cleared. The entries stay, so they can be applied again or confirmed under
  // the same ids.
  for (Announced* list : {&preGrantedItems, &predisposedItems})
    for (PreProcessedInventoryItems& change : *list) change.AffectInterface = false;
  TellUpdate();
}

}  // namespace lumora
