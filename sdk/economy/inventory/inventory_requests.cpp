#include "sdk/economy/inventory/inventory_requests.h"

#include <algorithm>
#include <tuple>

#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_exceptions.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/session/profile/player_profile_data_controller.h"

namespace lumora {
namespace {

struct LeftOutWhenEmpty : FieldTraits<std::string> {
  static bool IsNull(const std::string& text) { return text.empty(); }
};

InventoryChangeRequest::Deltas ChangesOf(const InventoryChangeRequest::BucketID& bucket,
                                         const InventoryChangeRequest::Goods& goods, int sign,
                                         InventoryChangeRequest::Deltas others = {}) {
  for (const auto& [amount, item] : goods) others[{bucket.Bucket, item.Id}] += sign * int64_t{amount};
  return others;
}

// What the server has of the goods, or would have if these changes were made so many times.
std::vector<int64_t> AmountsIn(const backend::tallyhold::UserInventory& server,
                               const InventoryChangeRequest::Deltas& changes, int timesMade = 0) {
  std::vector<int64_t> amounts;
  for (const auto& [place, change] : changes) {
    const auto& [name, item] = place;
    const auto* const bucket = InventoryExtensions::FindBucket(server, name);
    const int64_t amount = !bucket ? 0 : item.IsEmpty() ? 1 : InventoryExtensions::AmountOf(*bucket, item);
    amounts.push_back(amount + timesMade * change);
  }
  return amounts;
}

}  // namespace

void InventoryChangeRequest::Describe(Fields& fields) {
  fields.Converted<LeftOutWhenEmpty>("Claim", Claim);
  fields.Converted<LeftOutWhenEmpty>("Stamp", Stamp);
  fields("Former", Former);
  fields("Then", Then);
  fields("Before", before);
  TallyholdQueueRequestBase::Describe(fields);
}

bool InventoryChangeRequest::OnAddedToQueue(SdkRuntime& sdk) {
  if (Claim.empty()) Claim = QVInventory::Claim::Current();
  if (!ApplyTo(sdk.Get<InventoryController>().localInventory)) return false;
  Stamp = sdk.Get<PlayerProfileDataController>().Stamp();
  return true;
}

bool InventoryChangeRequest::Renew(SdkRuntime& sdk) {
  auto& data = sdk.Get<PlayerProfileDataController>();
  const auto& profile = data.PlayerProfile();
  if (!profile) return false;
  const bool isLost = profile->StateOf(Stamp) == StampState::Unheard;  // with a damaged profile
  if (!isLost && !data.Awaits(Stamp)) return false;
  Former.push_back(Stamp);
  if (Former.size() > MostFormer) Former.erase(Former.begin());
  Stamp = profile->Renew(Stamp);
  data.SavePlayerProfile();
  return true;
}

StampState InventoryChangeRequest::StateIn(IPlayerProfile& copy) const {
  StampState state = copy.StateOf(Stamp);
  for (auto former = Former.rbegin(); state == StampState::Unheard && former != Former.rend(); ++former)
    state = copy.StateOf(*former);
  return state;
}

void InventoryChangeRequest::NoteSending(SdkRuntime& sdk) {
  const auto& profile = sdk.Get<PlayerProfileDataController>().PlayerProfile();
  if (MayBeMistaken() && profile && profile->AwaitsOthers()) GoByOwnBucket();
  const backend::tallyhold::UserInventory& server = sdk.Get<InventoryController>().ServerInventory();
  ForgiveLack(server);
  before = AmountsIn(server, TellingChanges());
}

void InventoryChangeRequest::GoByOwnBucket(Goods& goods, BucketID& target) {
  const auto move = std::make_shared<TradeRequest>();
  const auto drop = std::make_shared<DropBucketRequest>();
  std::erase_if(goods, [](const auto& one) { return one.Amount == 0; });
  move->GrantItems = move->DisposeItems = goods;
  move->ToBucket = target;
  target.Bucket = NewPassageId();
  move->FromBucket = drop->BucketId = target;
  move->Then = drop;
  Then = move;
}

bool InventoryChangeRequest::GoesThrough(std::string_view bucket) const {
  return std::ranges::any_of(Changes(), [bucket](const auto& change) { return change.first.first == bucket; }) ||
         (Then && Then->GoesThrough(bucket));
}

std::shared_ptr<TallyholdQueueRequestBase> InventoryChangeRequest::Rest() {
  if (Then) std::tie(Then->Claim, Then->Stamp, Then->Former) = std::tie(Claim, Stamp, Former);
  return Then;
}

void InventoryChangeRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  const auto fail = [this, fail = outcome.Fail](std::exception_ptr failure) {
    if (WasRefused(failure) || FailureAs<Inventory::NotEnoughItemsException>(failure)) ForgetSending();
    return fail(failure);
  };
  Send(sdk, {outcome.Succeed, fail});
}

bool InventoryChangeRequest::WasMade(const backend::tallyhold::UserInventory& served) const {
  const Deltas changes = TellingChanges();
  return AmountsIn(served, changes, -1) == before || (AmountsIn(served, changes) != before && !MayBeMistaken());
}

void InventoryChangeRequest::MeetOthers() {
  if (IsUnanswered() && MayBeMistaken()) ForgetSending();
}

auto InventoryChangeRequest::TellingChanges() const -> Deltas {
  if (!Then) return Changes();
  Deltas changes;
  for (const auto& [place, change] : Changes()) {
    if (!IsPassageId(place.first)) continue;
    if (change > 0) {
      changes[{place.first, Guid()}] = 1;  // it stays when another device takes its goods home
    } else {
      changes[place] = change;
    }
  }
  return changes;
}

bool InventoryChangeRequest::MayBeMistaken() const {
  return !Then && std::ranges::any_of(Changes(), [](const auto& change) { return change.second > 0; });
}

// Whatever is ahead may bring what the server lacks.
bool InventoryChangeRequest::MustFollow(const TallyholdQueueRequestBase&, SdkRuntime& sdk) const {
  const auto after = AmountsIn(sdk.Get<InventoryController>().ServerInventory(), Changes(), 1);
  return std::ranges::any_of(after, [](int64_t amount) { return amount < 0; });
}

void GrantItemsRequest::Describe(Fields& fields) {
  fields("Items", Items);
  fields("Bucket", Bucket);
  InventoryChangeRequest::Describe(fields);
}
bool GrantItemsRequest::ApplyTo(LocalInventoryController& local) const {
  return local.GrantAddedToQueue(Items, Bucket);
}
auto GrantItemsRequest::Changes() const -> Deltas { return ChangesOf(Bucket, Items, 1); }
void GrantItemsRequest::Send(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessGrant(Items, Bucket, std::move(outcome));
}

void DisposeItemsRequest::Describe(Fields& fields) {
  fields("Items", Items);
  fields("Bucket", Bucket);
  fields("ForgivesLack", ForgivesLack);
  InventoryChangeRequest::Describe(fields);
}
auto DisposeItemsRequest::PayableIn(const backend::tallyhold::UserInventory& inventory) const -> Goods {
  if (!ForgivesLack) return Items;
  const auto* const bucket = InventoryExtensions::FindBucket(inventory, Bucket.Bucket);
  Goods payable = Items;
  for (auto& [amount, item] : payable)
    amount = std::min(amount, bucket ? InventoryExtensions::AmountOf(*bucket, item.Id) : 0);
  std::erase_if(payable, [](const auto& one) { return one.Amount <= 0; });
  return payable;
}
bool DisposeItemsRequest::ApplyTo(LocalInventoryController& local) const {
  return local.DisposeAddedToQueue(PayableIn(local.GetUserInventory()), Bucket);
}
bool DisposeItemsRequest::IsWorthRetrying(const std::exception_ptr& failure) const {
  if (ForgivesLack && FailureAs<Inventory::NotEnoughItemsException>(failure)) return true;
  return InventoryChangeRequest::IsWorthRetrying(failure);
}
auto DisposeItemsRequest::Changes() const -> Deltas { return ChangesOf(Bucket, Items, -1); }
void DisposeItemsRequest::Send(SdkRuntime& sdk, RequestOutcome outcome) {
  if (Items.empty()) return outcome.Succeed();
  sdk.Get<InventoryController>().ProcessDispose(Items, Bucket, std::move(outcome));
}

void DropBucketRequest::Describe(Fields& fields) {
  fields("BucketId", BucketId);
  fields("FromDetached", FromDetached);
  InventoryChangeRequest::Describe(fields);
}
bool DropBucketRequest::ApplyTo(LocalInventoryController& local) const {
  return local.DropBucketAddedToQueue(BucketId, FromDetached);
}
auto DropBucketRequest::Changes() const -> Deltas { return {{{BucketId.Bucket, Guid()}, -1}}; }
void DropBucketRequest::Send(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessDropBucket(BucketId, FromDetached, std::move(outcome));
}

void TradeRequest::Describe(Fields& fields) {
  fields("GrantItems", GrantItems);
  fields("DisposeItems", DisposeItems);
  fields("ToBucket", ToBucket);
  fields("FromBucket", FromBucket);
  InventoryChangeRequest::Describe(fields);
}
bool TradeRequest::ApplyTo(LocalInventoryController& local) const {
  const auto* const from = InventoryExtensions::FindBucket(local.GetUserInventory(), FromBucket.Bucket);
  if (IsPassageId(FromBucket.Bucket) && (!from || from->Goods.empty())) return false;  // others have brought it home
  return local.TradeAddedToQueue(GrantItems, DisposeItems, ToBucket, FromBucket);
}
auto TradeRequest::Changes() const -> Deltas {
  return ChangesOf(FromBucket, DisposeItems, -1, ChangesOf(ToBucket, GrantItems, 1));
}
void TradeRequest::Send(SdkRuntime& sdk, RequestOutcome outcome) {
  sdk.Get<InventoryController>().ProcessTrade(GrantItems, DisposeItems, ToBucket, FromBucket, std::move(outcome));
}

void RetrieveInventoryRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  auto& inventory = sdk.Get<InventoryController>();
  const auto succeed = [this, outcome, &inventory] {
    outcome.Succeed();
    if (OnSuccess) OnSuccess(inventory.GetUserInventory());
  };
  inventory.ProcessRetrieveInventory(succeed, Failing(outcome));
}

}  // namespace lumora
