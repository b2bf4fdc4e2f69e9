#include <gmock/gmock.h>

#include <set>

#include "engine/objects/world.h"
#include "engine/sound/media.h"
#include "framework/contracts/rewards.h"
#include "tests/hud/testing.h"
#include "tests/players/sight.h"

namespace lumora {
namespace {

using testing::ElementsAre;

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
  WaitForTheEnd();
  EXPECT_EQ(StarsShown() + " " + CrystalsShown(), "2 27");
  EXPECT_EQ(Shown(), All);
  EXPECT_EQ(closed, 1);
}

TEST_F(HudRewardScreen, NoCounterJumpsWhenItsItemsArrive) {
  const Text& coins = *Find("RelicTrail_HudMeter/Current").Get<Text>();
  std::set<std::string> crystalsSeen, coinsSeen;
  Show({{crystal, 5}, {QVInventoryItemsGenerated::Coin_Id, 5}}, true);
  player->Until([&] {
    crystalsSeen.insert(CrystalsShown());
    coinsSeen.insert(coins.text);
    return closed ? "" : "the reward screen is still open";
  });
  EXPECT_THAT(crystalsSeen, ElementsAre("20", "21", "22", "23", "24", "25"));
  EXPECT_THAT(coinsSeen, ElementsAre("0", "1", "2", "3", "4", "5"));
}

TEST_F(HudRewardScreen, IsHeardAndWaitsForATap) {
  Show({{Star(), 1}}, false);
  player->Wait(0.5);
  player->See("Well done!");
  EXPECT_TRUE(Find("Treasure_All").Get<AudioSource>()->IsPlaying());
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
