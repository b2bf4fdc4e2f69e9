#include "game/checks/shop_check.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "base/text.h"
#include "modules/shop_view/shop_templates.h"

namespace lumora {
namespace {

ShopTemplates Templates() {
  return {{{"crystal_shelf"}, {"special_shelf"}, {"booster_shelf"}},
          {{"pairs"}, {"rows"}},
          {{"goods"}, {"pouch"}, {"hoard"}, {"bundle"}}};
}

TEST(ShopContent, CannotOfferWhatNobodyCouldBuyOrShow) {
  const std::string config = *ReadFile("content/shipped/config/shop_module_config.json");
  CheckShop(Json::Parse(config), Templates());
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
    ASSERT_THAT(config, testing::HasSubstr(slip.text));
    EXPECT_THAT([&] { CheckShop(Json::Parse(Replace(config, slip.text, slip.with)), Templates()); },
                testing::ThrowsMessage<JsonError>(testing::HasSubstr(slip.told)));
  }
}

TEST(ShopContent, IsCheckedWithItsLiveChanges) {
  const Json changed = WithChanges(Json::Parse(R"({"a": {"b": {"$item": "Coin"}, "c": 1}, "d": 2})"),
                                   Json::Parse(R"({"a": {"b": {"$item": "Star"}, "e": {"f": 3}}, "d": null})"));
  EXPECT_EQ(changed, Json::Parse(R"({"a": {"b": {"$item": "Star"}, "c": 1, "e": {"f": 3}}})"));
}

}  // namespace
}  // namespace lumora
