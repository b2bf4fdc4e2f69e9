#pragma once
#include <string>
#include <vector>

#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

struct ClaimCouponRequest : FailFastRequest<QVUserInventory> {
  bool BringsGoods() const override { return true; }
  std::string CouponCode, TargetBucket;

  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct PurchaseCouponRequest : FailFastRequest<QVTargetedCoupon> {
  bool BringsGoods() const override { return true; }
  Guid CouponTemplateId;
  std::vector<Guid> Recipients;
  std::string CostBucket;

  bool OnAddedToQueue(SdkRuntime& sdk) override;  // only online
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct RetrieveCouponsRequest : FailFastRequest<QVCouponsContainer> {
  bool IsForceExecute() const override { return true; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

}  // namespace lumora
