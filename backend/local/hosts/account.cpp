/*
 * Keeps a player's goods, payments, subscriptions and claimed coupons as journal entries under his
 * key. A change reads the whole entry, alters the copy and puts it back; nothing here locks or
 * commits, which is left to the code around it. Changed buckets go through Keep, which gives them
 * their new version. What a subscription has to deliver is not stored but worked out by DeliveryOf
 * at each reading, from its start, its last claim and the clock.
 */
#include "backend/local/hosts/account.h"

#include <algorithm>
#include <climits>
#include <ranges>

#include "backend/local/hosts/deliveries.h"

namespace lumora::backend::tallyhold {
namespace {

// The main bucket can be meant in three ways: by no id, by an empty name, or by this name itself.
constexpr const char* mainBucket = "@";

std::string NameOf(const std::optional<BucketID>& id) {
  return id && !id->Bucket.empty() ? std::string(id->Bucket) : mainBucket;
}

auto IsNamed(std::string name) {
  return [name](const Bucket& bucket) { return bucket.Id.Bucket == name; };
}

// The id is copied into the lambda, which outlives this call. Only the item's id decides, not the
// amount.
auto IsStackOf(const ItemUnit& unit) {
  return [id = unit.Item.Id](const ItemUnit& stack) { return stack.Item.Id == id; };
}

// Takes whatever has a Package, so it serves for subscriptions and for deliveries.
auto IsOfPackage(const PackageID& package) {
  return [id = package.Id](const auto& one) { return one.Package.Id == id; };
}

template <class T>
void AppendTo(Journal& journal, const std::string& key, T value) {
  auto list = journal.Get<std::vector<T>>(key);
  list.push_back(std::move(value));
  journal.Put(key, list);
}

}  // namespace

// ---- Goods

UserInventory Account::Inventory() const {
  // A player without an entry gets an empty main bucket, which is not written until something is
  // kept.
  return state.journal.Find<UserInventory>(Key("inventory"))
      .value_or(UserInventory{.Primary = {.Id = {.App = app, .User = player, .Bucket = mainBucket}}});
}

// Hands out a copy, so a change to it counts only after Keep. The main bucket is always found;
// only the others can be missing.
std::optional<Bucket> Account::Find(const std::optional<BucketID>& id) const {
  const UserInventory inventory = Inventory();
  if (NameOf(id) == mainBucket) return inventory.Primary;
  const auto found = std::ranges::find_if(inventory.Additional, IsNamed(NameOf(id)));
  return found == inventory.Additional.end() ? std::nullopt : std::optional(*found);
}

InventoryTransactionSuccess Account::Grant(const Goods& goods, const std::optional<BucketID>& id) {
  Bucket bucket = Find(id).value_or(Bucket{.Id = {.App = app, .User = player, .Bucket = NameOf(id)}});
  for (const ItemUnit& unit : goods) {
    // A unit pushed below is found again by the next one of its item, so repeats within one grant
    // share a stack.
    const auto stack = std::ranges::find_if(bucket.Goods, IsStackOf(unit));
    if (stack == bucket.Goods.end()) {
      bucket.Goods.push_back(unit);
    } else {
      // Adds no more than the room left, worked out before the sum so that it cannot overflow: a
      // stack of 2,147,483,600 that is granted 100 grows by 47.
      stack->Amount += std::min(unit.Amount, INT32_MAX - stack->Amount);
    }
  }
  return Keep(std::move(bucket));
}

std::optional<InventoryTransactionSuccess> Account::Spend(const Goods& goods, const std::optional<BucketID>& id) {
  // Works on a copy, so leaving half-way changes nothing in the journal. Repeats add up: from a
  // stack of 5, a cost of 3 and again 3 fails at the second, which finds only 2.
  std::optional<Bucket> bucket = Find(id);
  if (!bucket) return std::nullopt;
  for (const ItemUnit& unit : goods) {
    // Asking for none of an item must not fail for want of a stack.
    if (unit.Amount == 0) continue;
    const auto stack = std::ranges::find_if(bucket->Goods, IsStackOf(unit));
    if (stack == bucket->Goods.end() || stack->Amount < unit.Amount) return std::nullopt;
    stack->Amount -= unit.Amount;
    if (stack->Amount == 0) bucket->Goods.erase(stack);
  }
  return Keep(std::move(*bucket));
}

bool Account::Drop(const BucketID& id) {
  UserInventory inventory = Inventory();
  // The main bucket lies in Primary, not in this list, so it is never found and cannot be dropped.
  if (!std::erase_if(inventory.Additional, IsNamed(NameOf(id)))) return false;
  state.journal.Put(Key("inventory"), inventory);
  return true;
}

InventoryTransactionSuccess Account::Keep(Bucket bucket) {
  bucket.Version = Guid::New();
  // Read afresh, so that the other buckets are written back as they are and only this one is
  // replaced or added.
  UserInventory inventory = Inventory();
  const auto old = std::ranges::find_if(inventory.Additional, IsNamed(bucket.Id.Bucket));
  if (bucket.Id.Bucket == mainBucket) {
    inventory.Primary = bucket;
  } else {
    (old == inventory.Additional.end() ? inventory.Additional.emplace_back() : *old) = bucket;
  }
  state.journal.Put(Key("inventory"), inventory);
  return {.BucketId = bucket.Id, .BucketVersion = bucket.Version};
}

// ---- Payments and subscriptions

std::optional<Guid> Account::PayerOf(const PaymentID& id) const {
  const auto payer = state.journal.Find<Guid>("payment/" + ToJson(id.Id));
  return payer ? std::optional(state.Current(*payer)) : std::nullopt;
}

void Account::AddPayment(const Payment& payment) {
  // Two entries belong together: this one finds the payer by the payment's id, the list below
  // shows the player his purchases.
  state.journal.Put("payment/" + ToJson(payment.Id().Id), player);
  AppendTo(state.journal, Key("payments"),
           NakedPayment{payment.Package(), payment.Amount(), payment.At(), payment.Id(), payment.Currency()});
}

UserPurchases Account::Purchases(const std::optional<shared::OffsetLimit>& page) const {
  const auto all = state.journal.Get<std::vector<NakedPayment>>(Key("payments"));
  // The count is of all payments, not of the page: offset 2 and limit 2 out of 5 give the third
  // and fourth, and a count of 5. Without a page the limit is 32,767.
  UserPurchases purchases{.PaymentsCount = static_cast<int32_t>(all.size()),
                          .Iterator = page.value_or(shared::OffsetLimit{.Limit = INT16_MAX})};
  for (size_t i = std::max(purchases.Iterator.Offset, 0); i < all.size(); ++i) {
    if (std::ssize(purchases.Payments) < purchases.Iterator.Limit) purchases.Payments.push_back(all[i]);
  }
  return purchases;
}

UserSubsAndDeliveries Account::Subscriptions() const {
  UserSubsAndDeliveries all{.Subs = state.journal.Get<std::vector<Subscription>>(Key("subscriptions"))};
  // LatestSubscriptionTo relies on this order, as it returns the first match.
  std::ranges::stable_sort(all.Subs, std::greater(), &Subscription::SubscribedAt);
  for (Subscription& subscription : all.Subs) {
    const PackageDelivery due = DeliveryOf(subscription, state.catalogue, state.Now());
    // The stored status is overwritten at each reading: a subscription is active as long as
    // another delivery lies ahead.
    subscription.Status = due.Next.empty() ? SubscriptionStatus::Inactive : SubscriptionStatus::Active;
    // Several subscriptions to one package are joined into a single delivery entry.
    const auto same = std::ranges::find_if(all.Deliveries, IsOfPackage(subscription.Package));
    PackageDelivery& delivery = same == all.Deliveries.end() ? all.Deliveries.emplace_back() : *same;
    delivery.Package = due.Package;
    std::ranges::copy(due.Goods, std::back_inserter(delivery.Goods));
    std::ranges::copy(due.Next, std::back_inserter(delivery.Next));
  }
  return all;
}

PurchaseSubsAndDeliveries Account::LatestSubscriptionTo(const PackageID& package) const {
  for (const Subscription& latest : Subscriptions().Subs | std::views::filter(IsOfPackage(package)))
    return {{latest}, {DeliveryOf(latest, state.catalogue, state.Now())}};
  return {};
}

void Account::Subscribe(const PackageID& package) {
  auto subscriptions = Subscriptions().Subs;
  // An old subscription goes only when it has nothing left to collect. Whether one is still active
  // is for the caller to check first.
  std::erase_if(subscriptions, [&](const Subscription& old) {
    return IsOfPackage(package)(old) && DeliveryOf(old, state.catalogue, state.Now()).Goods.empty();
  });
  // A last claim in 1970 lies before the start, so no delivery counts as claimed yet.
  subscriptions.push_back({.LastClaimAt = DateTime::FromUnixSeconds(0),
                           .SubscribedAt = state.Now(),
                           .Status = SubscriptionStatus::Active,
                           .Package = package});
  state.journal.Put(Key("subscriptions"), subscriptions);
}

bool Account::Collect(const PackageID& package, const std::optional<BucketID>& id) {
  auto subscriptions = Subscriptions().Subs;
  // One time for both the reckoning and the claim; with two, a delivery that ripened in between
  // would be lost.
  const DateTime now = state.Now();
  Goods ripe;
  for (Subscription& subscription : subscriptions | std::views::filter(IsOfPackage(package))) {
    std::ranges::copy(DeliveryOf(subscription, state.catalogue, now).Goods, std::back_inserter(ripe));
    subscription.LastClaimAt = now;
  }
  // Returns before the entry is written, so a vain attempt does not move the last claim.
  if (ripe.empty()) return false;
  Grant(ripe, id);
  state.journal.Put(Key("subscriptions"), subscriptions);
  return true;
}

// ---- Coupons

UserCouponsResponse Account::Coupons() const {
  UserCouponsResponse coupons{.Claimed = state.journal.Get<std::vector<IdentifiedCoupon>>(Key("coupons"))};
  const auto isPlayer = [this](const Guid& recipient) { return state.Current(recipient) == player; };
  // Gifts are kept under their codes, not by player, so all of them are looked through.
  for (const TargetedCoupon& gift : state.journal.All<TargetedCoupon>("gift/")) {
    if (std::ranges::any_of(gift.Recipients, isPlayer) && !HasClaimed(gift.Id)) coupons.Unclaimed.push_back(gift);
  }
  return coupons;
}

bool Account::HasClaimed(const CouponID& id) const {
  return std::ranges::any_of(state.journal.Get<std::vector<IdentifiedCoupon>>(Key("coupons")),
                             [&](const IdentifiedCoupon& coupon) { return coupon.Id().Id == id.Id; });
}

// Does not look for duplicates; whoever adds must ask HasClaimed first.
void Account::AddClaimed(const IdentifiedCoupon& coupon) { AppendTo(state.journal, Key("coupons"), coupon); }

// ---- Two players become one

void Account::TakeOver(const Guid& guest) {
  // The guest must be another player than this one, or the last line would erase what was just
  // gathered.
  Account other(state, guest, app);
  // The last claim comes along, so what the guest has collected does not ripen again.
  for (const Subscription& subscription : other.Subscriptions().Subs)
    AppendTo(state.journal, Key("subscriptions"), subscription);
  const UserInventory inventory = other.Inventory();
  // Goods join the bucket of the same name. An empty main bucket is skipped, which spares this
  // player's a new version.
  if (!inventory.Primary.Goods.empty()) Grant(inventory.Primary.Goods, {});
  for (const Bucket& bucket : inventory.Additional) Grant(bucket.Goods, bucket.Id);
  // Also makes this player the payer of the guest's payments.
  for (const Payment& payment : other.Purchases({}).Payments) AddPayment(payment);
  for (const IdentifiedCoupon& coupon : other.Coupons().Claimed) {
    if (!HasClaimed(coupon.Id())) AddClaimed(coupon);
  }
  for (const char* what : {"inventory", "payments", "subscriptions", "coupons"}) state.journal.Erase(other.Key(what));
}

}  // namespace lumora::backend::tallyhold
