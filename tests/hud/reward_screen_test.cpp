#include "engine/objects/world.h"
#include "framework/contracts/rewards.h"
#include "tests/hud/testing.h"
#include "tests/players/sight.h"

namespace lumora {
namespace {

class HudRewardScreen : public HudTest {
 protected:
  // Won items, whose counters stand still until the screen lets them go on.
  void Show(const Items& items, bool startAtOnce) {
    Get<IItemsManager>()->GrantItems(items, "", true);
    Get<IGenericRewardScreenManager>()->ShowRewards(
        "Well done!", items, [this] { ++closed; }, startAtOnce);
  }
  void WaitForTheEnd() {
    player->Until([this] { return closed ? "" : "the reward screen is still open"; });
    player->Wait(0.5);
  }
  std::string CrystalsShown() { return Find("PremiumCurrency/Amount").Get<Text>()->text; }

  const Guid& crystal = QVInventoryItemsGenerated::Crystal_Id;
  int closed = 0;
};

TEST_F(HudRewardScreen, CountersGoOnWhenTheirItemsArrive) {
  Show({{Star(), 2}, {crystal, 3}, {crystal, 4}}, true);
  player->Wait(0.7);
  EXPECT_EQ(StarsShown() + " " + CrystalsShown(), "0 20");
  player->Until([this] { return CrystalsShown() == "20" ? "no crystal has arrived" : ""; });
  EXPECT_EQ(CrystalsShown(), "21") << "they count up";
  WaitForTheEnd();
  EXPECT_EQ(StarsShown() + " " + CrystalsShown(), "2 27");
  EXPECT_EQ(Shown(), All);
  EXPECT_EQ(closed, 1);
}

TEST_F(HudRewardScreen, WaitsForATap) {
  Show({{Star(), 1}}, false);
  player->See("Well done!");
  player->Wait(3);
  EXPECT_EQ(closed, 0);
  player->Tap("Stage");
  EXPECT_FALSE(player->CanRead("Tap to continue")) << "the HUD comes in over it";
  player->Wait(0.5);
  EXPECT_TRUE(Sight::Now(game->world).Sees(Find("RewardScreenPopup(Clone)/Picture"))) << "it flies";
  WaitForTheEnd();
  EXPECT_EQ(StarsShown(), "1");
}

TEST_F(HudRewardScreen, LeavesNoCounterFrozen) {
  Find("ProgressionCurrency").SetActive(false);  // a star has nowhere to fly
  Show({{Star(), 1}}, true);
  WaitForTheEnd();
  ExpectError("HudResourceView not found for item");
  EXPECT_EQ(Get<IInventoryManager>()->AmountOf(Star()), 1);

  Show({}, true);  // has nothing to show
  EXPECT_EQ(closed, 2);
}

}  // namespace
}  // namespace lumora
