#include "sdk/economy/queue/tallyhold_controller.h"

#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_item_list_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/queue/user_profile_controller.h"
#include "sdk/session/clients/tallyhold_clients.h"

namespace lumora {

using backend::tallyhold::UserProfile;

TallyholdController::TallyholdController(SdkRuntime& sdk, const TallyholdClients& clients) : TallyholdQueue(sdk) {
  userProfile = &sdk.Build<UserProfileController>(clients.UserProfile);

  // payments: the store's controllers

  const PackageLookUp goodsOfPackage = [](Guid) { return std::nullopt; };  // payments: the store's packages
  inventoryController = &sdk.Build<InventoryController>(clients.Inventory, *this, goodsOfPackage);
  inventoryController->OnInventoryUpdated.On([this] { OnInventoryUpdated.Fire(); }).Forever();
  sdk.Build<InventoryItemListController>();
  QVInventory::Inject(sdk, OnInventoryUpdated);

  // payments: coupons
}

void TallyholdController::InitialLoadPackages(Done onSuccess, Done) {
  // payments: retrieve the packages
  if (onSuccess) onSuccess();
}

void TallyholdController::InternalInitialLoadProfile(bool /*loadAllPurchases*/, Done onSuccess, Done onFail) {
  const auto fail = [onFail](std::exception_ptr) {
    if (onFail) onFail();
  };
  const int offset = 0;  // payments: the number of verified ones, unless all are loaded
  userProfile->RetrieveFullUserProfile(
      offset,
      [=, this](const UserProfile& profile) {
        TakeProfile(profile);
        // payments: replace them, add them, or fetch them all
        if (onSuccess) onSuccess();
      },
      fail);
}

void TallyholdController::SafeRetrieveFullUserProfile(Done onSuccess) {
  AddQueueRequest(std::make_shared<RetrieveUserProfileRequest>(std::move(onSuccess)));
}

void TallyholdController::ProcessRetrieveFullUserProfile(Done onSuccess, OnFail onFail) {
  userProfile->RetrieveFullUserProfile(
      0,
      [=, this](const UserProfile& profile) {
        TakeProfile(profile);
        // payments: replace them
        onSuccess();
      },
      std::move(onFail));
}

void TallyholdController::TakeProfile(const UserProfile& profile) {
  inventoryController->SetServerInventory(profile.Inventory, InventoryUpdateEventMode::RaiseIfChanged);
  // payments: coupons, subscriptions and deliveries
}

void TallyholdController::OnRequestsDropped(bool wereAppliedLocally) {
  using enum InventoryUpdateEventMode;
  inventoryController->ActualizeLocalInventory(wereAppliedLocally ? RaiseAnyway : RaiseIfChanged);
}

}  // namespace lumora
