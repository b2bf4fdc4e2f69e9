#include "modules/coupons/coupon_entities.h"

#include <stdexcept>

#include "engine/services/container.h"

namespace lumora {
namespace {

std::shared_ptr<CouponEntity> EntityOfKind(const QVCoupon& coupon) {
  if (const auto* mass = dynamic_cast<const QVMassCoupon*>(&coupon)) {
    const auto entity = std::make_shared<MassCouponEntity>();
    entity->Limit = mass->Limit;
    entity->Code = mass->Code;
    return entity;
  }
  if (const auto* targeted = dynamic_cast<const QVTargetedCoupon*>(&coupon)) {
    const auto entity = std::make_shared<TargetedCouponEntity>();
    entity->Recipients = targeted->Recipients;
    entity->Giver = targeted->Giver.Id;
    return entity;
  }
  throw std::out_of_range("This kind of coupon is not known");
}

}  // namespace

std::shared_ptr<CouponEntity> CouponMapper::Map(const QVCoupon& coupon) {
  auto entity = EntityOfKind(coupon);
  entity->Id = coupon.Id;
  entity->Name = coupon.Name;
  entity->ValidFrom = coupon.ValidFrom;
  entity->ValidTill = coupon.ValidTill;
  entity->Claims = coupon.Claims;
  entity->Message = coupon.Message;
  entity->Disabled = coupon.Disabled;
  for (const auto& good : coupon.Goods) entity->Goods.push_back({good.ItemId, good.Amount});
  return entity;
}

void CouponsContainerMapper::Inject(Injector& needs) { needs(couponMapper); }

std::shared_ptr<CouponsContainerEntity> CouponsContainerMapper::Map(const QVCouponsContainer& container) {
  auto entity = std::make_shared<CouponsContainerEntity>();
  for (const QVTargetedCoupon& coupon : container.UnclaimedCoupons)
    entity->TargetedCoupons.push_back(std::dynamic_pointer_cast<TargetedCouponEntity>(couponMapper->Map(coupon)));
  for (const auto& coupon : container.СlaimedCoupons) entity->CouponEntity.push_back(couponMapper->Map(*coupon));
  return entity;
}

}  // namespace lumora
