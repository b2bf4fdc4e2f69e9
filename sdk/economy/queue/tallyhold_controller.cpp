#include "sdk/economy/queue/tallyhold_controller.h"

#include <set>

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

namespace lumora {

using backend::tallyhold::UserProfile;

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
  PaymentsController& payments = storeController->payments;
  const auto fail = [onFail](std::exception_ptr) {
    if (onFail) onFail();
  };
  const auto onAllPurchases = [=, this] {
    inventoryController->ActualizeLocalInventory(InventoryUpdateEventMode::RaiseIfDifferent);
    if (onSuccess) onSuccess();
  };
  const auto onProfile = [=, this, &payments](const UserProfile& profile) {
    const auto& served = profile.Purchases.Payments;
    // One that is known already shows that the device's list is not the start of the server's.
    const bool linesUp = loadAllPurchases || payments.AllVerifiedServerPaymentsPaymentsAreNotExisted(served);
    if (linesUp)
      loadAllPurchases ? payments.SetVerifiedServerPayments(served) : payments.AddVerifiedServerPayments(served);
    TakeProfile(profile);
    if (!linesUp) return payments.RetrieveAllPurchases(onAllPurchases, fail);
    if (onSuccess) onSuccess();
  };
  const int offset = loadAllPurchases ? 0 : static_cast<int>(payments.VerifiedServerPayments().Size());
  userProfile->RetrieveFullUserProfile(offset, onProfile, fail);
}

void TallyholdController::SafeRetrieveFullUserProfile(Done onSuccess) {
  AddQueueRequest(std::make_shared<RetrieveUserProfileRequest>(std::move(onSuccess)));
}

void TallyholdController::ProcessRetrieveFullUserProfile(Done onSuccess, OnFail onFail) {
  userProfile->RetrieveFullUserProfile(
      0,
      [=, this](const UserProfile& profile) {
        storeController->payments.SetVerifiedServerPayments(profile.Purchases.Payments);
        TakeProfile(profile);
        onSuccess();
      },
      std::move(onFail));
}

void TallyholdController::Settle(IPlayerProfile& merged, IPlayerProfile& other,
                                 const IPlayerProfile::History& history) {
  std::set<std::string> waiting;
  DropRequests([&](const Request& request) {
    const auto* const change = dynamic_cast<const InventoryChangeRequest*>(request.get());
    if (!change || change->Claim.empty()) return false;
    waiting.insert(change->Claim);
    return !merged.IsDue(change->Claim, other, history);
  });
  for (const auto& [claim, goods] : merged.PaidInVain(other)) {
    if (waiting.contains(claim)) continue;
    const auto grant = std::make_shared<GrantItemsRequest>();
    for (const auto& [item, amount] : goods) grant->Items.push_back({amount, {item, sdk.Settings().AppId()}});
    grant->Bucket = inventoryController->GenerateMainBucketId();
    grant->Claim = claim;
    AddQueueRequest(grant);
  }
}

void TallyholdController::TakeProfile(const UserProfile& profile) {
  inventoryController->SetServerInventory(profile.Inventory, InventoryUpdateEventMode::RaiseIfChanged);
  couponsController->SetServerCoupons(profile.Coupons);
  storeController->subscriptions.SetSubsAndDeliveries(profile.SubsAndDeliveries);
}

void TallyholdController::OnRequestsDropped(bool wereAppliedLocally) {
  using enum InventoryUpdateEventMode;
  inventoryController->ActualizeLocalInventory(wereAppliedLocally ? RaiseAnyway : RaiseIfDifferent);
}

}  // namespace lumora
