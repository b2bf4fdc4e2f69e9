// The host "tallyhold". It never answers CommonFailure: the game takes that for a passing trouble and asks for ever.
#include <algorithm>

#include "backend/api/tallyhold_server.h"
#include "backend/local/hosts/account.h"

namespace lumora::backend::tallyhold {
namespace {

using BucketName = std::optional<BucketID>;

// A failure given back as an answer is no exception, so Gate::Use commits after it. The methods of
// this host therefore check before they change anything.
struct Inventories : Hosted<InventoryServiceServer> {
  using Hosted::Hosted;

  std::optional<InventoryService::OutRetrieve> Retrieve(const ICallContext& call) override {
    return InventoryService::OutRetrieve::UserInventory{Account(state, call).Inventory()};
  }

  std::optional<InventoryService::OutGrant> Grant(const ICallContext& call, Goods goods, BucketName bucket) override {
    using Out = InventoryService::OutGrant;
    // Only the items are checked; a bucket that does not exist is made by the grant.
    if (!catalogue.Knows(goods)) return Out::UnknownItemsFailure();
    return Out::InventoryTransactionSuccess{Account(state, call).Grant(goods, bucket)};
  }

  std::optional<InventoryService::OutDispose> Dispose(const ICallContext& call, Goods goods,
                                                      BucketName bucket) override {
    using Out = InventoryService::OutDispose;
    Account account(state, call);
    if (!catalogue.Knows(goods)) return Out::UnknownItemsFailure();
    // Asked separately, because Spend gives the same empty result for a missing bucket as for
    // missing goods.
    if (!account.Find(bucket)) return Out::UnknownBucketFailure();
    const auto spent = account.Spend(goods, bucket);
    if (!spent) return Out::NotEnoughItemsFailure();
    return Out::InventoryTransactionSuccess{*spent};
  }

  std::optional<InventoryService::OutTrade> Trade(const ICallContext& call, Goods gain, Goods cost, BucketName to,
                                                  BucketName from) override {
    using Out = InventoryService::OutTrade;
    Account account(state, call);
    if (!catalogue.Knows(gain) || !catalogue.Knows(cost)) return Out::UnknownItemsFailure();
    if (!account.Find(from)) return Out::UnknownBucketFailure();
    // The cost goes first, so that what is gained cannot help to pay for it. A refusal here leaves
    // both buckets as they were.
    const auto spent = account.Spend(cost, from);
    if (!spent) return Out::NotEnoughItemsFailure();
    const InventoryTransactionSuccess granted = account.Grant(gain, to);
    // Within one bucket the grant has already replaced the version that the spending made, so the
    // later one is reported for both sides.
    return Out::TradeTransactionSuccess{{granted, granted.BucketId == spent->BucketId ? granted : *spent}};
  }

  std::optional<InventoryService::OutDrop> Drop(const ICallContext& call, BucketID bucket) override {
    // What the bucket held goes with it.
    if (!Account(state, call).Drop(bucket)) return InventoryService::OutDrop::UnknownBucketFailure();
    return InventoryService::OutDrop::CommonSuccess();
  }
};

struct Packages : Hosted<PackageServiceServer> {
  using Hosted::Hosted;

  std::optional<PackageService::OutRetrieve> Retrieve(const ICallContext&) override {
    return PackageService::OutRetrieve::AppPackages{catalogue.packages};
  }
  std::optional<PackageService::OutCheck> Check(const ICallContext&) override {
    // The same UpdatedAt that Retrieve sends along with the packages, without the packages
    // themselves.
    return PackageService::OutCheck::AppPackagesCheck{{catalogue.packages.UpdatedAt}};
  }
};

// There is no store to ask about a receipt: the device has checked it.
struct Payments : Hosted<PaymentServiceServer> {
  using Hosted::Hosted;

  std::optional<PaymentService::OutPurchase> Purchase(const ICallContext& call, Payment payment, BucketName bucket,
                                                      std::optional<int32_t>) override {
    using Out = PaymentService::OutPurchase;
    Account account(state, call);
    // A payment sent again by its payer succeeds without granting anything twice. It shows the
    // inventory as it is now, and no subscription.
    if (IsRepeated(call, payment)) return Out::PurchaseResponse{{{}, payment.Id(), account.Inventory()}};
    if (const auto failure = PayOut(account, payment, bucket)) return Out::PurchaseFailure{*failure};
    return Out::PurchaseResponse{{account.LatestSubscriptionTo(payment.Package()), payment.Id(), account.Inventory()}};
  }

  // What was paid for stays when the disposal is refused.
  std::optional<PaymentService::OutPurchaseAndDispose> PurchaseAndDispose(const ICallContext& call, Payment payment,
                                                                          bool disposeAll, Goods cost,
                                                                          BucketName bucket,
                                                                          std::optional<int32_t>) override {
    using Out = PaymentService::OutPurchaseAndDispose;
    Account account(state, call);
    // A repeated payment ends here, so its disposal is not done again either.
    if (IsRepeated(call, payment)) return Out::PurchaseResponse{{{}, payment.Id(), account.Inventory()}};
    if (const auto failure = PayOut(account, payment, bucket)) return Out::PurchaseFailure{*failure};
    // PayOut has refused unknown packages, so the pointer is not null here. The caller's own list
    // of costs is replaced by the goods the package has just granted.
    if (disposeAll) cost = catalogue.Package(payment.Package().Id)->Goods;
    if (!catalogue.Knows(cost)) return Out::UnknownItemsFailure();
    if (!account.Spend(cost, bucket)) return Out::NotEnoughItemsFailure();
    return Out::PurchaseResponse{{account.LatestSubscriptionTo(payment.Package()), payment.Id(), account.Inventory()}};
  }

  std::optional<PaymentService::OutGetPurchases> GetPurchases(const ICallContext& call,
                                                              std::optional<shared::OffsetLimit> page) override {
    return PaymentService::OutGetPurchases::UserPurchases{Account(state, call).Purchases(page)};
  }

 private:
  bool IsRepeated(const ICallContext& call, const Payment& payment) {
    // An unknown payment has no payer and so equals nobody. One that belongs to another player is
    // not a repeat either, and PayOut refuses it as invalid.
    return Account(state, call).PayerOf(payment.Id()) == Who(call).player;
  }

  // All refusals come before the first change, except that Subscribe stands inside the check for
  // subscriptions, after its loop; nothing behind it can refuse any more.
  std::optional<PurchaseFailure> PayOut(Account& account, const Payment& payment, const BucketName& bucket) {
    if (payment.Id().Id.empty() || account.PayerOf(payment.Id())) return PurchaseFailure::InvalidPaymentFailure();
    const MultiStorePackage* package = catalogue.Package(payment.Package().Id);
    if (!package) return PurchaseFailure::UnknownPackageFailure();
    if (package->Type == PackageType::Subscription) {
      for (const Subscription& running : account.Subscriptions().Subs) {
        // The status is fresh from the clock, so a subscription that has ended does not stand in
        // the way of a new one, even with goods still to collect.
        if (running.Package.Id == package->Id.Id && running.Status == SubscriptionStatus::Active)
          return PurchaseFailure::ActiveSubscriptionFailure();
      }
      account.Subscribe(payment.Package());
    }
    // A subscription grants the package's own goods at once, too; its deliveries come on top,
    // through Collect.
    account.Grant(package->Goods, bucket);
    // From here on the payment's id is taken, for this player and for others.
    account.AddPayment(payment);
    return std::nullopt;
  }
};

// Only the server's clock counts, whatever time the caller names.
struct Subscriptions : Hosted<SubscriptionServiceServer> {
  using Hosted::Hosted;

  std::optional<SubscriptionService::OutRetrieve> Retrieve(const ICallContext& call, std::optional<int32_t>,
                                                           std::optional<DateTime>) override {
    return SubscriptionService::OutRetrieve::UserSubsAndDeliveries{Account(state, call).Subscriptions()};
  }

  std::optional<SubscriptionService::OutCollect> Collect(const ICallContext& call, PackageID package, BucketName bucket,
                                                         std::optional<int32_t>, std::optional<DateTime>) override {
    using Out = SubscriptionService::OutCollect;
    Account account(state, call);
    if (!catalogue.Package(package.Id)) return Out::PackageNotFoundException();
    // Nothing ripe is a refusal, not an empty success; the last claim then stays where it was.
    if (!account.Collect(package, bucket)) return Out::CollectNotAvailableFailure();
    return Out::UserInventory{account.Inventory()};
  }
};

// Two kinds of coupon share one way of claiming. A mass coupon stands in the catalogue, and the
// journal holds only its number of claims; a gift is made by Purchase and lies in the journal as a
// whole. A code is looked for among the mass coupons first.
struct Coupons : Hosted<CouponsServiceServer> {
  using Hosted::Hosted;
  using OutClaim = CouponsService::OutClaim;

  std::optional<OutClaim> Claim(const ICallContext& call, wire::Text code, BucketName bucket) override {
    Account account(state, call);
    // A copy on purpose: the number of claims is filled in from the journal, and the catalogue's
    // entry stays as it is.
    for (MassCoupon coupon : catalogue.massCoupons) {
      if (coupon.Code != code) continue;
      const std::string key = "claims/" + coupon.Id.Id.Text();
      coupon.Claims = journal.Get<int64_t>(key);
      // With a limit of 100, the claim that finds 100 is refused.
      if (coupon.Limit && coupon.Claims >= *coupon.Limit) return Bad(BadCouponType::CouponLimitReached);
      const OutClaim answer = Redeem(account, coupon, bucket);
      // Redeem raises the number only on success, so after a refusal the old one is written back.
      journal.Put(key, coupon.Claims);
      return answer;
    }
    auto gift = journal.Find<TargetedCoupon>(GiftKey(code));
    const auto isCaller = [&](const Guid& recipient) { return state.Current(recipient) == Who(call).player; };
    // An unknown code and a gift for somebody else get the same answer.
    if (!gift || std::ranges::none_of(gift->Recipients, isCaller)) return Bad(BadCouponType::CouponDisabled);
    const OutClaim answer = Redeem(account, *gift, bucket);
    // Stored again because Redeem has counted the claim on this copy.
    journal.Put(GiftKey(code), *gift);
    return answer;
  }

  std::optional<CouponsService::OutPurchase> Purchase(const ICallContext& call, CouponTemplateID id,
                                                      std::vector<Guid> recipients, BucketName bucket) override {
    using Out = CouponsService::OutPurchase;
    Account account(state, call);
    const CouponTemplate* offer = catalogue.CouponTemplate(id.Id);
    if (!offer || offer->Data.Disabled()) return Out::UnknownItemsFailure();
    // The last step that can refuse. The price leaves the giver's bucket now, whether or not the
    // gift is ever claimed.
    if (!account.Spend({offer->Price}, bucket)) return Out::NotEnoughItemsFailure();
    // Serves as the coupon's id and as the end of its code, so two gifts from one template have
    // different codes and thus different keys.
    const Guid fresh = Guid::New();
    const TargetedCoupon gift{.AutoRespondCouponID = offer->AutoRespondCouponID,
                              .Name = offer->Data.Name(),
                              .Recipients = recipients,
                              .ValidTill = offer->Data.ValidTill(),
                              .ValidFrom = offer->Data.ValidFrom(),
                              .Code = offer->Data.Code() + '-' + fresh.Text(),
                              .Id = {.Id = fresh, .App = id.App},
                              .Goods = offer->Data.Goods(),
                              .Message = offer->Data.Message(),
                              .Giver = TargetedCouponGiver{offer->Price, Who(call).player}};
    journal.Put(GiftKey(gift.Code), gift);
    return Out::CouponPurchaseResponse{{gift, account.Inventory()}};
  }

  std::optional<CouponsService::OutGetCoupons> GetCoupons(const ICallContext& call) override {
    return CouponsService::OutGetCoupons::UserCouponsResponse{Account(state, call).Coupons()};
  }

 private:
  // Account::Coupons looks through the same prefix "gift/", so the two must change together.
  static std::string GiftKey(const wire::Text& code) { return "gift/" + ToJson(code); }
  static OutClaim Bad(BadCouponType kind) { return OutClaim::BadCouponFailure{{kind}}; }

  OutClaim Redeem(Account& account, auto& coupon, const BucketName& bucket) {
    // A missing bound is replaced by now, so neither comparison holds and that side is open. Both
    // bounds are included: at the very moment of ValidTill the coupon still works. One whose time
    // has not begun is answered as disabled.
    const DateTime now = state.Now();
    if (coupon.Disabled || now < coupon.ValidFrom.value_or(now).ToUtc()) return Bad(BadCouponType::CouponDisabled);
    if (coupon.ValidTill.value_or(now).ToUtc() < now) return Bad(BadCouponType::CouponExpired);
    // A player gets a coupon once; a second try gets the same answer as a mass coupon that is used
    // up.
    if (account.HasClaimed(coupon.Id)) return Bad(BadCouponType::CouponLimitReached);
    // Counted before the coupon is added to the player's list and to the answer, so that both show
    // the new number. The caller has to store it.
    ++coupon.Claims;
    account.Grant(coupon.Goods, bucket);
    account.AddClaimed(coupon);
    return OutClaim::CouponClaimResponse{{coupon, account.Inventory()}};
  }
};

struct Profiles : Hosted<UserProfileServiceServer> {
  using Hosted::Hosted;

  std::optional<UserProfileService::OutRetrieve> Retrieve(const ICallContext& call, std::optional<int32_t>,
                                                          std::optional<DateTime>,
                                                          std::optional<shared::OffsetLimit> page) override {
    // Built from the same readings that the single services give, so the parts agree with them.
    // The page narrows the purchases only.
    const Account account(state, call);
    return UserProfileService::OutRetrieve::UserProfile{
        {account.Coupons(), account.Subscriptions(), account.Inventory(), account.Purchases(page)}};
  }
};

}  // namespace

// A service of this host has to stand in this list to be offered.
void AddEconomy(Dispatcher& host, HostState& state) {
  AddServices<Inventories, Packages, Payments, Subscriptions, Coupons, Profiles>(host, state);
}

}  // namespace lumora::backend::tallyhold
