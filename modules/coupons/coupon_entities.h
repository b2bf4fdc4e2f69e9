#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "engine/services/container.h"
#include "framework/contracts/inventory.h"
#include "sdk/economy/coupons/qv_coupons.h"

// The player's coupons as the game knows them.
namespace lumora {

struct CouponEntity : BaseCoupon {
  Guid Id;
  std::string Name;
  std::optional<DateTime> ValidTill, ValidFrom;
  int64_t Claims = 0;
  std::string Message;
  bool Disabled = false;
  Items Goods;
};
// For many players.
struct MassCouponEntity : CouponEntity {
  std::optional<int64_t> Limit;  // the most claims
  std::string Code;              // to claim it with
};
// Bought by one player for others.
struct TargetedCouponEntity : CouponEntity {
  std::vector<Guid> Recipients;
  Guid Giver;
};

struct CouponsContainerEntity : BaseCouponsContainer {
  std::vector<std::shared_ptr<lumora::CouponEntity>> CouponEntity;     // those that were claimed
  std::vector<std::shared_ptr<TargetedCouponEntity>> TargetedCoupons;  // those that wait to be
};

// Throws std::out_of_range for a kind that it doesn't know.
struct CouponMapper : IMapper<QVCoupon, CouponEntity> {
  std::shared_ptr<CouponEntity> Map(const QVCoupon& coupon) override;
};

class CouponsContainerMapper : public IMapper<QVCouponsContainer, CouponsContainerEntity> {
 public:
  void Inject(Injector& needs);
  std::shared_ptr<CouponsContainerEntity> Map(const QVCouponsContainer& container) override;

 private:
  std::shared_ptr<IMapper<QVCoupon, CouponEntity>> couponMapper;
};

}  // namespace lumora
