// The requests, and TallyholdController as the facade of coupons sees it.
#include "sdk/economy/coupons/coupon_requests.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/economy/coupons/coupons_controller.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/queue/tallyhold_controller.h"

namespace lumora {

void ClaimCouponRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  const auto succeed = [this, outcome, &sdk](const backend::tallyhold::CouponClaimResponse& response) {
    auto& inventory = sdk.Get<InventoryController>();
    inventory.SetServerInventory(response.Inventory, InventoryUpdateEventMode::RaiseAnyway);
    if (OnSuccess) OnSuccess(inventory.GetUserInventory());
    outcome.Succeed();
  };
  sdk.Get<CouponsController>().ProcessClaimRequest(CouponCode, TargetBucket, succeed, Failing(outcome));
}

bool PurchaseCouponRequest::OnAddedToQueue(SdkRuntime& sdk) {
  if (sdk.connection.IsOnline()) return true;
  FailWith(OnFail, backend::BadConnectionException("Can't claim coupon in offline."));
  return false;
}

// Changes of goods may bring what it costs.
bool PurchaseCouponRequest::MustFollow(const TallyholdQueueRequestBase& earlier, SdkRuntime&) const {
  return dynamic_cast<const InventoryChangeRequest*>(&earlier);
}

void PurchaseCouponRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  const auto succeed = [this, outcome, &sdk](const backend::tallyhold::CouponPurchaseResponse& response) {
    sdk.Get<InventoryController>().SetServerInventory(response.Inventory, InventoryUpdateEventMode::RaiseAnyway);
    if (OnSuccess) OnSuccess(CouponsController::ToApiCoupon(response.Coupon));
    outcome.Succeed();
  };
  sdk.Get<CouponsController>().ProcessPurchaseRequest(CouponTemplateId, Recipients, CostBucket, succeed,
                                                      Failing(outcome));
}

void RetrieveCouponsRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  auto& coupons = sdk.Get<CouponsController>();
  const auto succeed = [this, outcome, &coupons] {
    outcome.Succeed();
    if (OnSuccess) OnSuccess(coupons.GetApiCoupons());
  };
  coupons.RetrieveCoupons(succeed, Failing(outcome));
}

QVCouponsContainer TallyholdController::GetApiCoupons() const { return couponsController->GetApiCoupons(); }

void TallyholdController::ClaimCoupon(const std::string& code, std::function<void(QVUserInventory)> onSuccess,
                                      OnFail onFail, const std::string& targetBucket) {
  const auto request = std::make_shared<ClaimCouponRequest>();
  request->CouponCode = code;
  request->TargetBucket = targetBucket;
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  AddQueueRequest(request);
}

void TallyholdController::PurchaseCoupon(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                                         const std::string& costBucket, std::function<void(QVTargetedCoupon)> onSuccess,
                                         OnFail onFail) {
  const auto request = std::make_shared<PurchaseCouponRequest>();
  request->CouponTemplateId = couponTemplateId;
  request->Recipients = recipients;
  request->CostBucket = costBucket;
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  AddQueueRequest(request);
}

void TallyholdController::RetrieveCoupons(std::function<void(QVCouponsContainer)> onSuccess, OnFail onFail) {
  const auto request = std::make_shared<RetrieveCouponsRequest>();
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  AddQueueRequest(request);
}

}  // namespace lumora
