#pragma once
#include <optional>
#include <string>
#include <vector>

#include "backend/api/tallyhold.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend::tallyhold {

using Goods = std::vector<ItemUnit>;

// What one player owns at the host "tallyhold". Of a bucket's id only the name counts: it is always this player's.
// Without a name, the main bucket is meant.
class Account {
 public:
  Account(HostState& state, const Guid& player, const Guid& app) : state(state), player(player), app(app) {}
  Account(HostState& state, const ICallContext& call) : Account(state, Who(call).player, Who(call).app) {}

  // ---- Goods. Every change gives its bucket a new version.
  UserInventory Inventory() const;
  std::optional<Bucket> Find(const std::optional<BucketID>& id) const;
  // Makes a missing bucket. An amount stops at the largest one.
  InventoryTransactionSuccess Grant(const Goods& goods, const std::optional<BucketID>& id);
  // All or, when something is not there, nothing.
  std::optional<InventoryTransactionSuccess> Spend(const Goods& goods, const std::optional<BucketID>& id);
  bool Drop(const BucketID& id);  // false for an unknown bucket and the main one

  // ---- Payments and subscriptions
  std::optional<Guid> PayerOf(const PaymentID& id) const;
  void AddPayment(const Payment& payment);
  UserPurchases Purchases(const std::optional<shared::OffsetLimit>& page) const;
  // The latest first. One that has ended stays until what it has left is collected, also beside the next one.
  UserSubsAndDeliveries Subscriptions() const;
  PurchaseSubsAndDeliveries LatestSubscriptionTo(const PackageID& package) const;  // with its own deliveries, if any
  void Subscribe(const PackageID& package);
  // Grants what has ripened since the last time; false when nothing has.
  bool Collect(const PackageID& package, const std::optional<BucketID>& id);

  // ---- Coupons
  UserCouponsResponse Coupons() const;
  bool HasClaimed(const CouponID& id) const;
  void AddClaimed(const IdentifiedCoupon& coupon);

  void TakeOver(const Guid& guest);  // all that the other one owns

 private:
  InventoryTransactionSuccess Keep(Bucket bucket);
  std::string Key(std::string_view what) const { return PlayerKey(player, what); }

  HostState& state;
  const Guid player, app;
};

}  // namespace lumora::backend::tallyhold
