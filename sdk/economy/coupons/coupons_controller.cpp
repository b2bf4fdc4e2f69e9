#include "sdk/economy/coupons/coupons_controller.h"

#include <algorithm>

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

namespace tallyhold = backend::tallyhold;

template <class Told, class Coupon>
Told CommonPartOf(const Coupon& coupon) {
  Told told;
  told.Id = coupon.Id.Id;
  told.Name = coupon.Name;
  told.Code = coupon.Code;
  told.ValidTill = coupon.ValidTill;
  told.ValidFrom = coupon.ValidFrom;
  told.Claims = coupon.Claims;
  told.Message = coupon.Message;
  told.Disabled = coupon.Disabled;
  for (const auto& good : coupon.Goods) told.Goods.emplace_back(good);
  return told;
}

}  // namespace

void CouponsState::Describe(Fields& fields) {
  BaseControllerState::Describe(fields);
  fields("Unclaimed", Unclaimed);
  fields("Claimed", Claimed);
}

CouponsController::CouponsController(SdkRuntime& sdk, tallyhold::CouponsServiceClient service)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Coupons}), service(std::move(service)) {
  Load();
}

QVTargetedCoupon CouponsController::ToApiCoupon(const tallyhold::TargetedCoupon& coupon) {
  auto told = CommonPartOf<QVTargetedCoupon>(coupon);
  told.Recipients = coupon.Recipients;
  if (coupon.Giver) told.Giver = {coupon.Giver->From};
  return told;
}

QVCouponsContainer CouponsController::GetApiCoupons() const {
  QVCouponsContainer told;
  auto& [unclaimed, claimed] = told;
  for (const auto& coupon : State.Unclaimed) unclaimed.push_back(ToApiCoupon(coupon));
  for (const auto& coupon : State.Claimed) {
    if (const auto* targeted = coupon.As<tallyhold::TargetedCoupon>()) {
      claimed.push_back(std::make_shared<QVTargetedCoupon>(ToApiCoupon(*targeted)));
    } else if (const auto* mass = coupon.As<tallyhold::MassCoupon>()) {
      const auto made = std::make_shared<QVMassCoupon>(CommonPartOf<QVMassCoupon>(*mass));
      made->Limit = mass->Limit;
      claimed.push_back(made);
    }
  }
  return told;
}

void CouponsController::SetServerCoupons(const tallyhold::UserCouponsResponse& served) {
  State.Unclaimed = served.Unclaimed;
  State.Claimed = served.Claimed;
  Save();
}

std::optional<tallyhold::BucketID> CouponsController::BucketNamed(const std::string& name) const {
  if (name.empty()) return std::nullopt;
  return tallyhold::BucketID{sdk.Settings().AppId(), sdk.LocalUserId(), name};
}

void CouponsController::ProcessClaimRequest(const std::string& code, const std::string& targetBucket,
                                            std::function<void(const tallyhold::CouponClaimResponse&)> onSuccess,
                                            OnFail onFail) {
  using Answer = tallyhold::CouponsService::OutClaim;
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* response = answer.As<Answer::CouponClaimResponse>()) {
      const tallyhold::IdentifiedCoupon& coupon = response->Value.Coupon;
      std::erase_if(State.Unclaimed, [&](const auto& waiting) { return waiting.Id.Id == coupon.Id().Id; });
      State.Claimed.push_back(coupon);
      Save();
      return onSuccess(response->Value);
    }
    if (answer.As<Answer::BadCouponFailure>()) return FailWith(onFail, BadCouponException());
    if (answer.As<Answer::UnknownItemsFailure>()) return FailWith(onFail, Coupons::UnknownItemsException());
    const auto& failure = answer.As<Answer::CommonFailure>()->Value;
    QVDebug::Tallyhold.LogError("CouponsController:: Claim coupon code \"{0}\" fail. Code: {1}. Error: \"{2}\"",
                                {code, std::to_string(failure.Code), failure.Message});
    FailWith(onFail, CommonFailureTallyholdException(failure.Message));
  };
  service.Claim(code, BucketNamed(targetBucket), onAnswer, onFail);
}

void CouponsController::ProcessPurchaseRequest(const Guid& templateId, const std::vector<Guid>& recipients,
                                               const std::string& bucket,
                                               std::function<void(const tallyhold::CouponPurchaseResponse&)> onSuccess,
                                               OnFail onFail) {
  using Answer = tallyhold::CouponsService::OutPurchase;
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* response = answer.As<Answer::CouponPurchaseResponse>()) {
      if (std::ranges::count(recipients, sdk.LocalUserId()) > 0) {
        State.Unclaimed.push_back(response->Value.Coupon);
        Save();
      }
      return onSuccess(response->Value);
    }
    if (answer.As<Answer::UnknownItemsFailure>()) return FailWith(onFail, Coupons::UnknownItemsException());
    if (answer.As<Answer::NotEnoughItemsFailure>()) return FailWith(onFail, Coupons::NotEnoughItemsException());
    const auto& failure = answer.As<Answer::CommonFailure>()->Value;
    QVDebug::Tallyhold.LogError("CouponsController:: Purchasing coupon \"{0}\" fail. Code: {1}. Error: \"{2}\"",
                                {templateId.Text(), std::to_string(failure.Code), failure.Message});
    FailWith(onFail, CommonFailureTallyholdException(failure.Message));
  };
  service.Purchase({.Id = templateId, .App = sdk.Settings().AppId()}, recipients, BucketNamed(bucket), onAnswer,
                   onFail);
}

void CouponsController::RetrieveCoupons(std::function<void()> onSuccess, OnFail onFail) {
  using Answer = tallyhold::CouponsService::OutGetCoupons;
  const auto onAnswer = [=, this](const Answer& answer) {
    if (const auto* response = answer.As<Answer::UserCouponsResponse>()) {
      SetServerCoupons(response->Value);
      return onSuccess();
    }
    const auto& failure = answer.As<Answer::CommonFailure>()->Value;
    QVDebug::Tallyhold.LogError("CouponsController:: Getting coupons fail. Code: {0}. Error: \"{1}\"",
                                {std::to_string(failure.Code), failure.Message});
    FailWith(onFail, CommonFailureTallyholdException(failure.Message));
  };
  service.GetCoupons(onAnswer, onFail);
}

}  // namespace lumora
