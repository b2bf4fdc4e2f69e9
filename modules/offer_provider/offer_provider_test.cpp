/*
 * Checks how an offer's first cost decides between payment in money and in items, and that the
 * shipped packages are priced fairly against each other. The first test maps small offers built
 * here. The second reads the content's own files, converts every package into crystals by way of
 * the shop's prices, and compares the packages in pairs. It therefore fails on a change of
 * content, not just of code.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "base/files.h"
#include "framework/testing.h"
#include "modules/offer_provider/offer_mappers.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

constexpr const char *Crystal = "bb36a225-dda1-420b-95a5-533d607ac43b",
                     *SmallCrystals = "11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3";

// The costs are pasted in as raw JSON and may be empty. "Package" is there in every offer, so the
// test can tell whether the mapper took it or left it.
Json OfferWith(const std::string& costs, const std::string& more = "") {
  return Json::Parse(R"({"section_id": "s", "sort_priority": 1, "template_id": "t", "title_localization_key": "",
      "Package": {"npk": "PackageID#7c1f4d52-9b3e-4a68-8d27-5e0a6c91b3f4:)" +
                     std::string(SmallCrystals) + R"("}, "soft_currency_package": {"id": "p", "costs": {)" + costs +
                     R"(}, "items": {}})" + more + "}");
}
std::string Cost(const std::string& item, int amount) {
  return R"("c": {"item": {"nit": "ItemID#7c1f4d52-9b3e-4a68-8d27-5e0a6c91b3f4:)" + item + R"("}, "amount": )" +
         std::to_string(amount) + "}";
}

// A first cost of 0 takes the package's id; 5 crystals, or no cost at all, leave it empty. The
// last offer puts a package's id where an item's belongs, so the catalogue does not find it and
// the mapper throws.
TEST(Offers, ArePaidInMoneyWhenTheirFirstCostIsNothing) {
  TestProject game({}, {},
                   Json::Object({{"money", OfferWith(Cost(Crystal, 0))},
                                 {"items", OfferWith(Cost(Crystal, 5))},
                                 {"nothing", OfferWith("")},
                                 {"unknown", OfferWith(Cost(SmallCrystals, 5))}}));
  InitSdk();
  const auto read = [](const char* name) { return OfferConfigEntityMapper().Map(*QVConfig::TryGetNode(name)); };
  EXPECT_EQ(read("money")->TallyholdPackageId.Text(), SmallCrystals);
  EXPECT_TRUE(read("items")->TallyholdPackageId.IsEmpty());
  EXPECT_TRUE(read("nothing")->TallyholdPackageId.IsEmpty());
  EXPECT_THROW(read("unknown"), QVNotFoundValueException);
}

// In crystals: a booster is worth what it costs in the shop.
double CrystalsFor(const Json& package, const Json& offers) {
  // The crystal is the unit. All other prices are derived from it.
  std::map<std::string, double> worth = {{"Crystal", 1}};
  for (const auto& [name, offer] : offers.Members()) {
    const Json& trade = offer.At("soft_currency_package");
    // Only an offer of a single ware tells what that ware is worth. Bundles, and offers for money
    // with their empty items, are passed over.
    if (trade.At("items").Members().size() != 1) continue;
    const Json &ware = trade.At("items").Members()[0].value, &price = trade.At("costs").Members()[0].value;
    // The price is divided by the amount: 3 boosters for 60 crystals make one worth 20.
    worth[ware.At("item").At("$item").Text()] = price.At("amount").Double() / ware.At("amount").Double();
  }
  const auto settings = ShippedSettings();
  const auto worthOf = [&](const Json& good) {
    // The good's text carries more in front of the id, so the ends are compared. An item that is
    // not sold singly has no worth, and at() throws for it.
    for (const Json& item : settings->Items.InventoryItems.Items())
      if (good.At("item").Text().ends_with(item.At("id").Text()))
        return good.At("amount").Double() * worth.at(item.At("name").Text());
    good.Fail("there is no such item");
  };
  double sum = 0;
  for (const Json& good : package.At("goods").Items()) sum += worthOf(good);
  // Deliveries count in full, as if the player fetched every one: 50 crystals with a limit of 30
  // add 1500.
  for (const Json& delivery : package.At("deliveries").Items())
    sum += worthOf(delivery.At("unit")) * delivery.At("limit").Double();
  return sum;
}

// So no number of cheaper packages brings more than a dearer one for the same money, and the dearest is the best buy.
TEST(Offers, GiveMoreForTheMoneyTheDearerTheyAreAndTheBestIsHighlighted) {
  const auto offersIn = [](const char* file) {
    const Json config = Json::Parse(*ReadFile(file));
    // Copied out, because the document it belongs to ends with this function.
    return Json(config.At("offer_providers").At("persistent_offer_provider").At("offers"));
  };
  const Json offers = offersIn("content/shipped/config/shop_module_config.json");
  std::set<std::string> highlighted;
  const Json looks = offersIn("content/live/config/shop_module_config.json");
  // The live file names the offers to highlight; which package each one sells is told by the
  // shipped file under the same name.
  for (const auto& [name, look] : looks.Members())
    highlighted.insert(offers.At(name).At("Package").At("$package").Text());
  // With an empty set the last expectation below would hold without proving anything.
  EXPECT_FALSE(highlighted.empty());

  const Json packages = Json::Parse(*ReadFile("content/backend/packages.json"));
  for (const Json& one : packages.Items())
    for (const Json& other : packages.Items()) {
      const double price = one.At("anchorCost").Double(), otherPrice = other.At("anchorCost").Double();
      // Both orders of a pair come by, and only the one with the cheaper package first is
      // compared. Equal prices are not.
      if (price >= otherPrice) continue;
      // Crystals per unit of money must grow: 500 for 5 is 100 each, so a package for 10 has to
      // hold more than 1000.
      EXPECT_LT(CrystalsFor(one, offers) / price, CrystalsFor(other, offers) / otherPrice)
          << one.At("name").Text() << " and " << other.At("name").Text();
      // Whatever has a dearer package above it must not be highlighted, which leaves only the
      // dearest.
      EXPECT_FALSE(highlighted.contains(one.At("name").Text())) << one.At("name").Text();
    }
}

}  // namespace
}  // namespace lumora
