#include "sdk/economy/inventory/qv_inventory_items.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "base/text.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

TEST(ItemList, TheLaterOfTwoDefinitionsStandsInThePlaceOfTheEarlier) {
  const QVInventoryItem first{Guid::New(), "Old"}, second{Guid::New(), "Other"},
      third{first.Id, "New", 7, {{"k", "v"}}};
  TestDevice phone;
  phone.settings->Items.InventoryItems = Json::List({first.ToJson(), second.ToJson(), third.ToJson()});
  phone.Start();
  ASSERT_EQ(QVInventoryItems::GetAllAvailableItems().size(), 2u);
  EXPECT_EQ(QVInventoryItems::GetAllAvailableItems()[0]->ToJson().Write(),
            R"({"id":")" + first.Id.Text() + R"(","name":"New","initialAmount":7,"meta":{"k":"v"}})");
  EXPECT_EQ(QVInventoryItems::GetItemByName("Other")->Id, second.Id);
  EXPECT_FALSE(QVInventoryItems::TryGetItemByName("Old"));
  EXPECT_THROW(QVInventoryItems::GetItemByName("other"), QVNotFoundValueException);
  EXPECT_THROW(QVInventoryItemsGenerated::Crystal(), QVNotFoundValueException);
}

TEST(ItemList, TheSettingsHoldEveryItemThatTheCodeNames) {
  using G = QVInventoryItemsGenerated;
  TestDevice phone;
  phone.Start();
  std::string names;
  for (const auto get : {G::RocketPreGameBooster,
                         G::BombPreGameBooster,
                         G::LightbulbPreGameBooster,
                         G::PlusXMovesPreGameBooster,
                         G::Gear,
                         G::Crystal,
                         G::Coin,
                         G::Star,
                         G::ShellGame,
                         G::BombQuest,
                         G::ScarabBeetle,
                         G::PricklyPlum,
                         G::Glasses,
                         G::ZuzuFruit,
                         G::BoarBristle,
                         G::Blueblossom,
                         G::RedClay,
                         G::Truffle,
                         G::RainDrop,
                         G::Veggiemite})
    names += get()->Name + ' ';
  EXPECT_EQ(names,
            "RocketPreGameBooster BombPreGameBooster LightbulbPreGameBooster PlusXMovesPreGameBooster Gear Crystal "
            "Coin Star ShellGame BombQuest ScarabBeetle PricklyPlum Glasses ZuzuFruit BoarBristle Blueblossom RedClay "
            "Truffle RainDrop Veggiemite ");
}

TEST(ItemList, MistakesInTheSettingsAreRefused) {
  const struct {
    const char *text, *with, *told;
  } slips[] = {{R"("Icon": "art/coin")", R"("Ikon": "art/coin")", "Icon"},
               {R"("name": "Coin")", R"("name": "Crystal")", "another item"},
               {R"("initialAmount": 20)", R"("initialAmount": -1)", "below 0"}};
  for (const auto& slip : slips) {
    const Json document = Json::Parse(Replace(*ReadFile("content/resources/QVSettings.json"), slip.text, slip.with));
    EXPECT_THAT([&] { ShippedSettings()->Check(document); },
                testing::ThrowsMessage<JsonError>(testing::HasSubstr(slip.told)));
  }
}

}  // namespace
}  // namespace lumora
