#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "sdk/economy/inventory/qv_user_inventory.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {

struct QVCoupon {
  virtual ~QVCoupon() = default;
  Guid Id;
  std::string Name;
  std::string Code;  // to claim it with
  std::optional<DateTime> ValidTill, ValidFrom;
  int64_t Claims = 0;
  std::string Message;
  bool Disabled = false;
  std::vector<QVGenericInventoryItemAmountPair> Goods;
};

// Many players can claim its code.
struct QVMassCoupon : QVCoupon {
  std::optional<int64_t> Limit;
};

struct QVCouponGiver {
  Guid Id;  // empty when no player gave it
};

// One player has bought it for others.
struct QVTargetedCoupon : QVCoupon {
  std::vector<Guid> Recipients;
  QVCouponGiver Giver;
};

struct QVCouponsContainer {
  std::vector<QVTargetedCoupon> UnclaimedCoupons;
  std::vector<std::shared_ptr<const QVCoupon>> СlaimedCoupons;  // sic: its first letter is the Cyrillic U+0421
};

struct CouponsException : TallyholdException {
 protected:
  explicit CouponsException(const std::string& message) : TallyholdException(message) {}
};

struct BadCouponException : CouponsException {
  BadCouponException() : CouponsException("Can't claim coupon. Bad coupon code.") {}
};

namespace Coupons {

struct UnknownItemsException : CouponsException {
  UnknownItemsException() : CouponsException("Unknown items failure.") {}
};

struct NotEnoughItemsException : CouponsException {
  NotEnoughItemsException() : CouponsException("Not enough items.") {}
};

}  // namespace Coupons

// Coupons give goods. The calls need the server, and are not tried again. An empty name of a bucket means the main one.
struct QVCoupons {
  static QVCouponsContainer Coupons();  // as the server last told them
  static void RetrieveServerCoupons(std::function<void(QVCouponsContainer)> onSuccess, OnFail onFail);

  static void Claim(const std::string& code, std::function<void(QVUserInventory)> onSuccess, OnFail onFail);
  static void Claim(const std::string& code, const std::string& targetBucket,
                    std::function<void(QVUserInventory)> onSuccess, OnFail onFail);
  static void Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients,
                       std::function<void(QVTargetedCoupon)> onSuccess, OnFail onFail);
  static void Purchase(const Guid& couponTemplateId, const std::vector<Guid>& recipients, const std::string& costBucket,
                       std::function<void(QVTargetedCoupon)> onSuccess, OnFail onFail);
};

}  // namespace lumora
