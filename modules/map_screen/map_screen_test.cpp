#include <gtest/gtest.h>

#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "framework/testing.h"

namespace lumora {

ModuleLibrary MapScreenModule();

namespace {

struct ShopScreen : IBaseScreen {
  std::string Id() override { return "Shop"; }
  void Open() override { isOpen = true; }
  void Close() override { isOpen = false; }
  bool isOpen = false;
};

TEST(MapScreen, ComesInThePlaceOfWhateverScreenIsOpen) {
  TestProject game({ScreenModule(), MapScreenModule()});
  std::string opened;
  const Subscription hearing =
      game.project.Get<SignalBus>()->On<OnScreenOpenedSignal>([&](auto& signal) { opened += signal.ScreenIdentifier; });
  const auto screens = game.project.Get<IScreenManager>();
  ShopScreen shop;
  const int id = screens->Register(shop);
  screens->Show(id);
  game.Fire(OpenScreenSignal{"Attic"});
  EXPECT_TRUE(shop.isOpen);
  game.Fire(OpenScreenSignal{"MapScreen"});
  game.project.Get<IMapScreenManager>()->ShowMap();
  EXPECT_FALSE(shop.isOpen);
  screens->Show(id);
  game.Fire(OnLevelStartedSignal{});
  EXPECT_FALSE(shop.isOpen);
  screens->Show(id);
  game.Fire(OnMissionStartedSignal{});
  EXPECT_FALSE(shop.isOpen);
  EXPECT_EQ(opened, "ShopMapScreenShopMapScreenShopMapScreen");
}

}  // namespace
}  // namespace lumora
