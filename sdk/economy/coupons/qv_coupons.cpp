#include "sdk/economy/coupons/qv_coupons.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/economy/queue/tallyhold_controller.h"

namespace lumora {

QVCouponsContainer QVCoupons::Coupons() {
  const ICouponsMediator* mediator = AfterInit<TallyholdController>("get unclaimed coupons");
  return mediator ? mediator->GetApiCoupons() : QVCouponsContainer();
}

void QVCoupons::RetrieveServerCoupons(std::function<void(QVCouponsContainer)> onSuccess, OnFail onFail) {
  if (ICouponsMediator* mediator = AfterLogin<TallyholdController>("retrieve server coupons", onFail))
    mediator->RetrieveCoupons(SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

void QVCoupons::Claim(const std::string& code, std::function<void(QVUserInventory)> onSuccess, OnFail onFail) {
  Claim(code, "", onSuccess, onFail);
}

void QVCoupons::Claim(const std::string& code, const std::string& targetBucket,
                      std::function<void(QVUserInventory)> onSuccess, OnFail onFail) {
  if (ICouponsMediator* mediator = AfterLogin<TallyholdController>("claim coupon", onFail))
    mediator->ClaimCoupon(code, SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail), targetBucket);
}

void QVCoupons::Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                         std::function<void(QVTargetedCoupon)> onSuccess, OnFail onFail) {
  Purchase(couponTemplateId, recipients, "", onSuccess, onFail);
}

void QVCoupons::Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                         const std::string& costBucket, std::function<void(QVTargetedCoupon)> onSuccess,
                         OnFail onFail) {
  if (ICouponsMediator* mediator = AfterLogin<TallyholdController>("claim coupon", onFail)) {
    mediator->PurchaseCoupon(couponTemplateId, recipients, costBucket, SafeCallback::Wrap(onSuccess),
                             SafeCallback::Wrap(onFail));
  }
}

}  // namespace lumora
