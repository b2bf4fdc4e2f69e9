#include "base/files.h"
#include "base/text.h"
#include "engine/assets/assets.h"
#include "framework/contracts/inventory.h"
#include "game/checks/item_check.h"
#include "game/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

class GameItems : public GameTest {
 protected:
  int Crystals() { return Get<IInventoryManager>()->AmountOf(QVInventoryItemsGenerated::Crystal_Id); }
};

TEST_F(GameItems, ANewPlayerGetsTheInitialAmountsOnce) {
  Restart();
  EXPECT_EQ(Crystals(), 20);
  EXPECT_EQ(Get<IInventoryManager>()->AmountOf(QVInventoryItemsGenerated::BombPreGameBooster_Id), 1);
  EXPECT_EQ(Get<IItemsManager>()->TransactionEntities().size(), 20u);
  for (const ItemInformation& item : Get<IInventoryItemsInfoManager>()->GetAllAvailableItems())
    EXPECT_TRUE(item.Icon) << item.Name;

  Restart();
  EXPECT_EQ(Crystals(), 20);
  EXPECT_THAT(Get<IItemsManager>()->TransactionEntities(), testing::IsEmpty());
}

TEST_F(GameItems, TheyMustAgreeWithThePicturesAndTheBackend) {
  Launch();
  const std::string settings = *ReadFile("content/resources/QVSettings.json");
  const std::string counted = *ReadFile("content/backend/items.json");
  const struct {
    std::string settings, counted, told;
  } slips[] = {{Replace(settings, "art/items/gear", "art/items/cog"), counted, "no picture \"art/items/cog\""},
               {settings, Replace(counted, "Gear", "Cog"), "no item of this id and name"},
               {settings, Replace(counted, "[", R"([{"id": "1", "name": "Cog"},)"), "\"Cog\" of backend/items.json"}};
  for (const auto& slip : slips)
    EXPECT_THAT([&] { CheckItems(Json::Parse(slip.settings), Json::Parse(slip.counted), game->world.Use<Assets>()); },
                testing::ThrowsMessage<JsonError>(testing::HasSubstr(slip.told)));
}

}  // namespace
}  // namespace lumora
