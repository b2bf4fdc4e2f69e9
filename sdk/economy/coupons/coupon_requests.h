#pragma once
#include <string>
#include <vector>

#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

struct ClaimCouponRequest : FailFastRequest<QVUserInventory> {
  bool TellsInventory() const override { return true; }
  std::string CouponCode, TargetBucket;

  bool GoesThrough(std::string_view bucket) const override { return TargetBucket == bucket; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct PurchaseCouponRequest : FailFastRequest<QVTargetedCoupon> {
  bool TellsInventory() const override { return true; }
  Guid CouponTemplateId;
  std::vector<Guid> Recipients;
  std::string CostBucket;

  bool MustFollow(const TallyholdQueueRequestBase& earlier, SdkRuntime& sdk) const override;
  bool GoesThrough(std::string_view bucket) const override { return CostBucket == bucket; }
  bool OnAddedToQueue(SdkRuntime& sdk) override;  // only online
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct RetrieveCouponsRequest : FailFastRequest<QVCouponsContainer> {
  bool IsForceExecute() const override { return true; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

}  // namespace lumora
