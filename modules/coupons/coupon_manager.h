#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "modules/coupons/coupon_entities.h"

namespace lumora {

// Claims coupons by their codes, and buys them for other players. All of it needs the server. Unused in this game.
class CouponManager : public ICouponManager {
 public:
  void Inject(Injector& needs);

  Coupons GetCoupons() override;  // as the server last told them
  void Claim(const std::string& code, OnSuccess<Inventory> success, OnFailure failure) override;
  void Claim(const std::string& code, const std::string& targetBucket, OnSuccess<Inventory> success,
             OnFailure failure) override;
  void Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                OnSuccess<std::shared_ptr<BaseCoupon>> success, OnFailure failure) override;
  void Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients, const std::string& costBucket,
                OnSuccess<std::shared_ptr<BaseCoupon>> success, OnFailure failure) override;
  void RetrieveServerCoupons(OnSuccess<Coupons> success, OnFailure failure) override;

 private:
  std::shared_ptr<IMapper<QVCoupon, CouponEntity>> couponMapper;
  std::shared_ptr<IMapper<QVCouponsContainer, CouponsContainerEntity>> couponsContainerMapper;
  std::shared_ptr<IInventoryManager> inventoryManager;
};

}  // namespace lumora
