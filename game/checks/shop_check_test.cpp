/*
 * Runs the shop check on the shipped configuration, spoils that in one place at a time, and
 * compares what the packages bring for their price. The files are read by relative paths, so the
 * tests have to run in the folder that holds content/.
 */
#include "game/checks/shop_check.h"

#include <gmock/gmock.h>

#include <map>

#include "base/files.h"
#include "base/text.h"
#include "modules/shop_view/shop_templates.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

// Has to name each template that the shipped configuration uses, or the first check in the test
// below throws.
ShopTemplates Templates() {
  return {{{"crystal_shelf"}, {"special_shelf"}, {"booster_shelf"}},
          {{"pairs"}, {"rows"}},
          {{"goods"}, {"pouch"}, {"hoard"}, {"bundle"}}};
}

TEST(ShopContent, CannotOfferWhatNobodyCouldBuyOrShow) {
  const std::string config = *ReadFile("content/shipped/config/shop_module_config.json");
  CheckShop(Json::Parse(config), Templates());
  // An "amount" of 0 turns a sale for crystals into one for money, which is why the complaint is
  // then about the "Package" that it lacks.
  const struct {
    const char *text, *with, *told;
  } slips[] = {{R"("template_id": "hoard")", R"("template_id": "heap")", "no template \"heap\""},
               {R"("group_id": "specials")", R"("group_id": "special")", "there is no \"special\""},
               {R"("section_id": "crystals")", R"("section_id": "crystal")", "there is no section \"crystal\""},
               {R"({"$item": "Crystal"}, "amount": 15)", R"({"$item": "Coin"}, "amount": 15)", "pay for nothing"},
               {R"("amount": 15)", R"("amount": 0)", "\"Package\""},
               {R"("Package": {"$package": "StarterPack"})", R"("Packet": 1)", "\"Package\""},
               {R"("id": "bombs")", R"("id": "rockets")", "another offer has this id"}};
  for (const auto& slip : slips) {
    // Tells a slip whose text has gone from the shipped file apart from one that the check lets
    // through.
    ASSERT_THAT(config, testing::HasSubstr(slip.text));
    EXPECT_THAT([&] { CheckShop(Json::Parse(Replace(config, slip.text, slip.with)), Templates()); },
                testing::ThrowsMessage<JsonError>(testing::HasSubstr(slip.told)));
  }
}

// What a package brings, in crystals: a booster is worth what it costs in the shop.
double WorthOf(const Json& package) {
  std::map<std::string, double> worth = {{"Crystal", 1}};
  const Json config = Json::Parse(*ReadFile("content/shipped/config/shop_module_config.json"));
  const Json& provider = config.At("offer_providers").At("persistent_offer_provider");
  for (const auto& [name, offer] : provider.At("offers").Members()) {
    const Json& trade = offer.At("soft_currency_package");
    // Only an offer of a single ware gives a price for it: 3 pieces for 15 make one worth 5.
    // Offers for money carry no items and are left out here too.
    if (trade.At("items").Members().size() != 1) continue;
    const Json &ware = trade.At("items").Members()[0].value, &price = trade.At("costs").Members()[0].value;
    worth[ware.At("item").At("$item").Text()] = price.At("amount").Double() / ware.At("amount").Double();
  }
  const auto settings = ShippedSettings();
  const auto worthOf = [&](const Json& good) {
    for (const Json& item : settings->Items.InventoryItems.Items())
      if (good.At("item").Text().ends_with(item.At("id").Text()))
        return good.At("amount").Double() * worth.at(item.At("name").Text());
    good.Fail("there is no such item");
  };
  double sum = 0;
  for (const Json& good : package.At("goods").Items()) sum += worthOf(good);
  // A delivery counts as if it were collected to its limit: a unit worth 5 with a limit of 30 adds
  // 150.
  for (const Json& delivery : package.At("deliveries").Items())
    sum += worthOf(delivery.At("unit")) * delivery.At("limit").Double();
  return sum;
}

// So no number of cheaper packages brings more than a dearer one for the same money.
TEST(ShopContent, TheDearerPackageGivesMoreForTheMoney) {
  const Json packages = Json::Parse(*ReadFile("content/backend/packages.json"));
  for (const Json& one : packages.Items())
    for (const Json& other : packages.Items()) {
      const double price = one.At("anchorCost").Double(), otherPrice = other.At("anchorCost").Double();
      // Leaves out the package itself and those of equal price, and lets each pair count once, the
      // cheaper first. If one for 2 brings 10, one for 5 must bring more than 25.
      if (price >= otherPrice) continue;
      EXPECT_LT(WorthOf(one) / price, WorthOf(other) / otherPrice)
          << one.At("name").Text() << " and " << other.At("name").Text();
    }
}

TEST(ShopContent, IsCheckedWithItsLiveChanges) {
  // "b" is replaced whole, "e" is added and the null takes "d" away, while "c", which no change
  // names, stays.
  const Json changed = WithChanges(Json::Parse(R"({"a": {"b": {"$item": "Coin"}, "c": 1}, "d": 2})"),
                                   Json::Parse(R"({"a": {"b": {"$item": "Star"}, "e": {"f": 3}}, "d": null})"));
  EXPECT_EQ(changed, Json::Parse(R"({"a": {"b": {"$item": "Star"}, "c": 1, "e": {"f": 3}}})"));
}

}  // namespace
}  // namespace lumora
