#include "sdk/economy/queue/tallyhold_controller.h"

#include <algorithm>

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/coupons/coupons_controller.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_item_list_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/queue/user_profile_controller.h"
#include "sdk/economy/store/store_controller.h"
#include "sdk/session/clients/tallyhold_clients.h"
#include "sdk/session/profile/player_profile_data_controller.h"

namespace lumora {

TallyholdController::TallyholdController(SdkRuntime& sdk, const TallyholdClients& clients, TraitsController& traits)
    : TallyholdQueue(sdk) {
  userProfile = &sdk.Build<UserProfileController>(clients.UserProfile);
  BuildStore(clients, traits);

  const PackageLookUp goodsOfPackage = [this](Guid id) {
    const PackageContainer* container = storeController->packages.GetPackageById(id);
    return container ? std::optional(container->Package.Goods) : std::nullopt;
  };
  inventoryController = &sdk.Build<InventoryController>(clients.Inventory, *this, goodsOfPackage);
  inventoryController->OnInventoryUpdated.On([this] { OnInventoryUpdated.Fire(); }).Forever();
  sdk.Build<InventoryItemListController>();
  QVInventory::Inject(sdk, OnInventoryUpdated);
  couponsController = &sdk.Build<CouponsController>(clients.Coupons);
}

void TallyholdController::InitialLoadPackages(Done onSuccess, Done onFail) {
  storeController->packages.RetrievePackages(onSuccess, [=](std::exception_ptr failure) {
    SafeCallback::Call(FailureAs<backend::TransportMarshallingException>(failure) ? onSuccess : onFail);
  });
}

void TallyholdController::InternalInitialLoadProfile(bool loadAllPurchases, Done onSuccess, Done onFail) {
  const auto fail = [onFail](std::exception_ptr) { onFail(); };
  if (loadAllPurchases) return ProcessRetrieveFullUserProfile(onSuccess, fail);
  PaymentsController& payments = storeController->payments;
  const auto take = [=, this, &payments](const Served& served) {
    const auto takeGoods = [=, this] {
      TakeGoods(served);
      onSuccess();
    };
    // One that is known already shows that the device's list is not the start of the server's.
    if (!payments.AllVerifiedServerPaymentsPaymentsAreNotExisted(served.Purchases.Payments))
      return payments.RetrieveAllPurchases(takeGoods, fail);
    payments.AddVerifiedServerPayments(served.Purchases.Payments);
    takeGoods();
  };
  Retrieve(payments.VerifiedServerPayments().Size(), take, fail);
}

void TallyholdController::SafeRetrieveFullUserProfile(Done onSuccess) {
  AddQueueRequest(std::make_shared<RetrieveUserProfileRequest>(std::move(onSuccess)));
}

void TallyholdController::ProcessRetrieveFullUserProfile(Done onSuccess, OnFail onFail) {
  const auto take = [=, this](const Served& served) {
    storeController->payments.SetVerifiedServerPayments(served.Purchases.Payments);
    TakeGoods(served);
    onSuccess();
  };
  Retrieve(0, take, std::move(onFail));
}

// When an answer is missing, or the server lacks what it was known to have, the player's profile tells why: another
// device has played, or the server has come back from an older backup.
void TallyholdController::Retrieve(size_t paymentsToLeaveOut, std::function<void(const Served&)> take, OnFail onFail) {
  const auto believe = [=, this](const Served& served) {
    if (!HasUnanswered() && MissingIn(served.Inventory).empty()) return take(served);
    const auto caughtUp = [=, this](bool isAnother) {
      if (isAnother && HasUnanswered()) return FailWith(onFail, UserDataNotSyncedException());
      take(served);
    };
    progress.CatchUp(caughtUp, onFail);
  };
  userProfile->RetrieveFullUserProfile(static_cast<int>(paymentsToLeaveOut), believe, onFail);
}

// What becomes of a change that waits here? One that is being sent, or bears no stamp, stays. For the others the first
// line that fits decides.
//
//   another copy awaits it                                it stays
//   another copy has settled it                           it goes
//   it pays for something that the profile counts         it stays; what others have paid for that comes back
//   it was to come back where copies have met before,
//   or to a server that had forgotten it                  it goes, and is reckoned anew
//   it belongs to nothing that a profile counts           it stays
//   it is not due, as when another copy counts the same   it goes
//   none of these                                         it stays
void TallyholdController::MeetCopies(IPlayerProfile& own, const IPlayerProfile::Copies& servers) {
  const IPlayerProfile::Payments costs = own.Costs();
  OrderedMap<Guid, int> comesBack;
  const auto reckon = [&comesBack](const IPlayerProfile::Payments& paid, int sign) {
    for (const auto& [claim, goods] : paid)
      for (const auto& [item, amount] : goods) comesBack[item] += sign * amount;
  };
  for (const auto& copy : servers) reckon(copy->Costs(), 1);
  reckon(costs, -1);

  std::vector<std::shared_ptr<GrantItemsRequest>> stillForgotten;
  const auto mustGo = [&](const Request& request) {
    auto* const change = dynamic_cast<InventoryChangeRequest*>(request.get());
    if (!change || change->IsCurrentRequest()) return false;
    change->MeetOthers();
    if (change->Stamp.empty()) return false;
    const auto isInAny = [&](StampState state) {
      return std::ranges::any_of(servers, [&](const auto& copy) { return change->StateIn(*copy) == state; });
    };
    if (isInAny(StampState::Awaited)) return false;
    if (isInAny(StampState::Settled)) return true;
    if (costs.Contains(change->Claim)) {
      for (const auto& [place, amount] : change->Changes()) comesBack[place.second] -= static_cast<int>(amount);
      return false;
    }
    if (change->Claim == InventoryChangeRequest::GivenBack) return true;
    if (change->Claim == InventoryChangeRequest::BroughtBack) {
      if (const auto grant = std::dynamic_pointer_cast<GrantItemsRequest>(request)) stillForgotten.push_back(grant);
      return true;
    }
    if (change->Claim.empty()) return false;
    return !std::ranges::all_of(servers, [&](const auto& copy) { return own.IsDue(change->Claim, *copy); });
  };
  TallyholdRequests queue = State.RequestsQueue;  // which stays whole if the profile throws
  const size_t dropped = std::erase_if(queue, mustGo);
  State.RequestsQueue = std::move(queue);
  for (const auto& grant : stillForgotten) inventoryController->ExpectOnServer(grant->Items, grant->Bucket);
  if (!stillForgotten.empty()) KeepForgotten();

  InventoryExtensions::Goods items;
  for (const auto& [item, amount] : comesBack)
    if (amount > 0) items.push_back({amount, {item, sdk.Settings().AppId()}});
  GiveBack(items, inventoryController->GenerateMainBucketId(), InventoryChangeRequest::GivenBack);
  inventoryController->MarkOutdated();
  // What goes is told with the progress, or another copy of this device's data may still take it for due.
  progress.NoteArrival(WaitingStamps());

  Save();
  using enum InventoryUpdateEventMode;
  if (dropped > 0 || !items.empty())
    inventoryController->ActualizeLocalInventory(sdk.isInitialized ? RaiseAnyway : NonRaise);
}

// Once the server has the profile, so that no other device gives back the same.
void TallyholdController::GiveBack(const InventoryExtensions::Goods& items, const backend::tallyhold::BucketID& bucket,
                                   const char* claim) {
  if (items.empty()) return;
  const auto grant = std::make_shared<GrantItemsRequest>();
  grant->Items = items;
  grant->Bucket = bucket;
  grant->Claim = claim;
  AddQueueRequest(grant, true);
}

void TallyholdController::KeepForgotten() {
  if (std::exchange(State.HasServerForgotten, true)) return;
  Save();
  // Before anything that is won from now on gets there, and before payments, which wait for this.
  AddQueueRequest(std::make_shared<RetrieveUserProfileRequest>(nullptr), true);
}

auto TallyholdController::MissingIn(const backend::tallyhold::UserInventory& served) const -> Buckets {
  Buckets missing = inventoryController->ServerInventory().Additional;
  missing.push_back(inventoryController->ServerInventory().Primary);
  for (auto& bucket : missing) {
    const auto* const left = InventoryExtensions::FindBucket(served, bucket.Id.Bucket);
    for (auto& [amount, item] : bucket.Goods) amount -= left ? InventoryExtensions::AmountOf(*left, item.Id) : 0;
    std::erase_if(bucket.Goods, [](const auto& one) { return one.Amount <= 0; });
  }
  std::erase_if(missing, [](const auto& bucket) { return bucket.Goods.empty(); });
  return missing;
}

void TallyholdController::BringBackForgotten(const backend::tallyhold::UserInventory& served) {
  for (const auto& bucket : MissingIn(served)) GiveBack(bucket.Goods, bucket.Id, InventoryChangeRequest::BroughtBack);
  State.HasServerForgotten = false;
  Save();
}

// All that can tell what became of a change without an answer passes here: the queue sends nothing else before.
void TallyholdController::TakeGoods(const Served& served) {
  NoteWhatWasMade(served.Inventory);
  if (State.HasServerForgotten) BringBackForgotten(served.Inventory);
  inventoryController->SetServerInventory(served.Inventory, InventoryUpdateEventMode::RaiseIfChanged);
  couponsController->SetServerCoupons(served.Coupons);
  storeController->subscriptions.SetSubsAndDeliveries(served.SubsAndDeliveries);
  BringHomeStranded();
}

// What a device has left on its way, in a bucket of its own. That stays, and so tells the device if it goes on.
void TallyholdController::BringHomeStranded() {
  for (const auto& bucket : Buckets(inventoryController->ServerInventory().Additional)) {
    const auto isOwn = [&](const Request& request) { return request->GoesThrough(bucket.Id.Bucket); };
    if (!IsPassageId(bucket.Id.Bucket) || bucket.Goods.empty() || std::ranges::any_of(State.RequestsQueue, isOwn))
      continue;
    const auto move = std::make_shared<TradeRequest>();
    move->GrantItems = move->DisposeItems = bucket.Goods;
    move->ToBucket = inventoryController->GenerateMainBucketId();
    move->FromBucket = bucket.Id;
    AddQueueRequest(move);
  }
}

void TallyholdController::OnRequestsDropped(bool wereAppliedLocally) {
  using enum InventoryUpdateEventMode;
  inventoryController->ActualizeLocalInventory(wereAppliedLocally ? RaiseAnyway : RaiseIfDifferent);
}

}  // namespace lumora
