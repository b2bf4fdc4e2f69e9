#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/economy/coupons/qv_coupons.h"

namespace lumora {

struct CouponsState : BaseControllerState {
  std::vector<backend::tallyhold::TargetedCoupon> Unclaimed;
  std::vector<backend::tallyhold::IdentifiedCoupon> Claimed;
  void Describe(Fields& fields);
};

// The player's coupons, and the calls that change them.
class CouponsController : public ControllerWithSaveRoutine<CouponsState> {
 public:
  CouponsController(SdkRuntime& sdk, backend::tallyhold::CouponsServiceClient service);

  QVCouponsContainer GetApiCoupons() const;
  static QVTargetedCoupon ToApiCoupon(const backend::tallyhold::TargetedCoupon& coupon);
  void SetServerCoupons(const backend::tallyhold::UserCouponsResponse& served);

  void ProcessClaimRequest(const std::string& code, const std::string& targetBucket,
                           std::function<void(const backend::tallyhold::CouponClaimResponse&)> onSuccess,
                           OnFail onFail);
  void ProcessPurchaseRequest(const Guid& templateId, const std::vector<Guid>& recipients, const std::string& bucket,
                              std::function<void(const backend::tallyhold::CouponPurchaseResponse&)> onSuccess,
                              OnFail onFail);
  void RetrieveCoupons(std::function<void()> onSuccess, OnFail onFail);

 private:
  std::optional<backend::tallyhold::BucketID> BucketNamed(const std::string& name) const;

  const backend::tallyhold::CouponsServiceClient service;
};

}  // namespace lumora
