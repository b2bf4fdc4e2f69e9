#include "modules/coupons/coupon_manager.h"

#include "framework/utilities/failures.h"

namespace lumora {

void CouponManager::Inject(Injector& needs) {
  needs(couponMapper);
  needs(couponsContainerMapper);
  needs(inventoryManager);
}

ICouponManager::Coupons CouponManager::GetCoupons() { return couponsContainerMapper->Map(QVCoupons::Coupons()); }

void CouponManager::Claim(const std::string& code, OnSuccess<Inventory> success, OnFailure failure) {
  Claim(code, "", std::move(success), std::move(failure));
}

void CouponManager::Claim(const std::string& code, const std::string& targetBucket, OnSuccess<Inventory> success,
                          OnFailure failure) {
  const auto onSuccess = [inventory = inventoryManager, success](const QVUserInventory&) {
    Call(success, inventory->GetInventory());
  };
  QVCoupons::Claim(code, targetBucket, onSuccess, Telling(failure));
}

void CouponManager::Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                             OnSuccess<std::shared_ptr<BaseCoupon>> success, OnFailure failure) {
  Purchase(couponTemplateId, recipients, "", std::move(success), std::move(failure));
}

void CouponManager::Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                             const std::string& costBucket, OnSuccess<std::shared_ptr<BaseCoupon>> success,
                             OnFailure failure) {
  const auto onSuccess = [mapper = couponMapper, success](const QVTargetedCoupon& coupon) {
    Call(success, mapper->Map(coupon));
  };
  QVCoupons::Purchase(couponTemplateId, recipients, costBucket, onSuccess, Telling(failure));
}

void CouponManager::RetrieveServerCoupons(OnSuccess<Coupons> success, OnFailure failure) {
  const auto onSuccess = [mapper = couponsContainerMapper, success](const QVCouponsContainer& coupons) {
    Call(success, mapper->Map(coupons));
  };
  QVCoupons::RetrieveServerCoupons(onSuccess, Telling(failure));
}

}  // namespace lumora
