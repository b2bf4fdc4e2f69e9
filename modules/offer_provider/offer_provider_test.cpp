#include <gmock/gmock.h>

#include "framework/testing.h"
#include "modules/offer_provider/offer_mappers.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {
namespace {

constexpr const char *Crystal = "bb36a225-dda1-420b-95a5-533d607ac43b",
                     *SmallCrystals = "11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3";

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

}  // namespace
}  // namespace lumora
