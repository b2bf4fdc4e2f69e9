#include <gtest/gtest.h>

#include "framework/module_frame/bindings.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

ModuleLibrary InventoryModule();
ModuleLibrary StartCurrencyModule();

namespace {

struct StartHost final : Component {
  void Describe(Fields&) override {}
};

TEST(StartCurrency, ComesOnce) {
  TestProject game({InventoryModule(), StartCurrencyModule()});
  InitSdk();
  const auto profiles = std::make_shared<KeptProfile>();
  game.project.Rebind<IPlayerProfileManager>().Instance(profiles);
  const auto crystalsAfterAStart = [&] {
    const Request request{game.project, typeid(PreloaderCommandSequence)};
    for (const auto& made : game.project.AllFor(request, typeid(ICommand)))
      if (const auto command = std::static_pointer_cast<ICommand>(made);
          command->Description() == "Grand Reward On Start")
        game.world.Create("Start").Add<StartHost>().Run([command] { return command->Execute(); });
    return QVInventory::GetItemAmount(QVInventoryItemsGenerated::Crystal(), "");
  };
  const int once = crystalsAfterAStart();
  ASSERT_GT(once, 0);
  EXPECT_EQ(crystalsAfterAStart(), once);
}

}  // namespace
}  // namespace lumora
