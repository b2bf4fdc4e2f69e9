/*
 * Lists, claims and gives coupons. Each verb hands its callbacks to the SDK, so its answer comes
 * when one of them is called, as a text or as a failure.
 */
#include "sdk/economy/coupons/qv_coupons.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

std::string CodeOfGift(const QVTargetedCoupon& gift) { return gift.Code; }

// With no coupons at all this reads "waiting: none; claimed: none".
std::string CouponsText(const QVCouponsContainer& coupons) {
  const auto waiting = [](const QVTargetedCoupon& gift) { return gift.Code + " from " + gift.Giver.Id.Text(); };
  const auto claimed = [](const auto& coupon) { return coupon->Name; };
  return "waiting: " + Listed(coupons.UnclaimedCoupons, waiting) +
         "; claimed: " + Listed(coupons.СlaimedCoupons, claimed);
}

}  // namespace

Verbs CouponVerbs() {
  return {
      {"coupons", "asks the server for the player's",
       [](Order& order) { QVCoupons::RetrieveServerCoupons(order.Telling(CouponsText), order.Failed()); }},
      {"claim CODE [BUCKET]", "takes a coupon's goods",
       [](Order& order) { QVCoupons::Claim(order[0], order[1], order.Done(), order.Failed()); }},
      {"give GIFT PLAYER", "buys one of content/backend/gifts.json by its id, and tells the code",
       [](Order& order) {
         // A word that is no id throws while the arguments are built, so nothing is bought then.
         QVCoupons::Purchase(order.Id(0), {order.Id(1)}, order.Telling(CodeOfGift), order.Failed());
       }},
  };
}

}  // namespace lumora::driver
