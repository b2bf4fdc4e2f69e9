// Modules that are unused in this game.
#include "backend/local/local_backend.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "game/testing.h"
#include "modules/coupons/coupon_entities.h"
#include "modules/customization_shop/customization_manager.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/store/local_store.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ItemIds = QVInventoryItemsGenerated;

class SpareModules : public GameTest {
 protected:
  SpareModules() {
    serverAddress = server.Address();
    Start();
    Arrive();
  }
  ~SpareModules() override { game.reset(); }

  void Start() {
    Launch();
    settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    player.emplace(*game);
  }
  void Arrive() { StoryPlayer(*player, game->world).Arrive(); }
  void Restart() {
    player->Wait(0.1);  // a save begins with the next frame
    Kill();
    Start();
  }
  // As the game shows it, and as the server counts it once all is told.
  int Owned(const Guid& item) {
    player->Wait(1);
    const int shown = Get<IInventoryManager>()->AmountOf(item);
    EXPECT_EQ(server.Amount(QVApi::UserId(), QVInventoryItems::GetItemById(item)->Name), shown);
    return shown;
  }
  // Notes what is called back.
  OnFailure Failed() {
    return [this](const std::exception& error) { heard.push_back(error.what()); };
  }
  template <class T>
  OnSuccess<T> Done() {
    return [this](const T&) { heard.push_back("done"); };
  }

  LocalBackend server{{}};
  Subscription settling;
  std::optional<Player> player;
  std::vector<std::string> heard;
};

TEST_F(SpareModules, AShownRewardWaitsUntilItIsCollectedAndPaysOnce) {
  for (int i = 0; i < 2; ++i) Get<IShowableRewardsViewManager>()->ShowReward("level", "ShowableReward");
  player->SeePopup("ShowableReward");
  player->See("10");
  Restart();
  player->SeePopup("ShowableReward");
  EXPECT_EQ(Owned(ItemIds::Coin_Id), 0);
  const Vec2 button = Player::MiddleOf(*game->world.Find("Collect"));
  for (int tap = 0; tap < 3; ++tap) player->Touch(button, 0.01);
  player->Tap("Let's go!");
  player->SeePopup("ShowableReward");
  EXPECT_EQ(Owned(ItemIds::Coin_Id), 10);
  Restart();
  player->Tap("Take it");
  Arrive();
  EXPECT_EQ(Owned(ItemIds::Coin_Id), 20);
  EXPECT_EQ(Owned(ItemIds::Star_Id), 2);
  Restart();
  Arrive();
}

TEST_F(SpareModules, ARewardWhosePopupIsMissingHoldsUpNoOther) {
  Get<IShowableRewardsViewManager>()->ShowReward("level", "Nothing");
  player->Wait(0.5);
  TakeErrors();
  Get<IShowableRewardsViewManager>()->ShowReward("level", "ShowableReward");
  player->Tap("Take it");
  player->SeeNoPopup();
}

TEST_F(SpareModules, ARewardWhosePopupGoesWithItsSceneIsShownAgain) {
  Get<IShowableRewardsViewManager>()->ShowReward("level", "ShowableReward");
  player->SeePopup("ShowableReward");
  game->world.Destroy(Get<IPopupViewManager>()->CurrentOpenedPopup()->Owner());
  player->SeeNoPopup();
  Get<IShowableRewardsViewManager>()->ShowAllAvailableRewards();
  player->Tap("Take it");
  player->SeeNoPopup();
  EXPECT_EQ(Owned(ItemIds::Coin_Id), 10);
}

TEST_F(SpareModules, CouponsAreClaimedByTheirCodeAndBoughtForOthers) {
  const auto coupons = Get<ICouponManager>();
  const int crystals = Owned(ItemIds::Crystal_Id);
  coupons->Claim("WELCOME", Done<ICouponManager::Inventory>(), Failed());
  coupons->Claim("NONSENSE", Done<ICouponManager::Inventory>(), Failed());
  player->Wait(1);
  EXPECT_THAT(heard, ElementsAre("done", "Can't claim coupon. Bad coupon code."));
  EXPECT_EQ(Owned(ItemIds::Crystal_Id), crystals + 15);

  std::shared_ptr<BaseCoupon> bought;
  const Guid friendly = Guid::New(), rocketForAFriend = *Guid::Parse("0f17620e-5f69-415e-9ca7-3e1afbeaac4b");
  coupons->Purchase(
      rocketForAFriend, {friendly}, [&](const auto& coupon) { bought = coupon; }, Failed());
  player->Wait(1);
  const auto gift = std::dynamic_pointer_cast<TargetedCouponEntity>(bought);
  ASSERT_TRUE(gift);
  EXPECT_THAT(gift->Recipients, ElementsAre(friendly));
  EXPECT_EQ(gift->Giver, QVApi::UserId());
  EXPECT_THAT(gift->Goods, ElementsAre(BaseInventoryItemEntity{ItemIds::RocketPreGameBooster_Id, 1}));
  EXPECT_EQ(Owned(ItemIds::Crystal_Id), crystals + 10);

  ICouponManager::Coupons served;
  coupons->RetrieveServerCoupons([&](const auto& all) { served = all; }, Failed());
  player->Wait(1);
  for (const auto& all : {served, coupons->GetCoupons()}) {
    const auto container = std::dynamic_pointer_cast<CouponsContainerEntity>(all);
    ASSERT_TRUE(container);
    EXPECT_THAT(container->TargetedCoupons, IsEmpty());
    ASSERT_EQ(container->CouponEntity.size(), 1u);
    EXPECT_EQ(dynamic_cast<const MassCouponEntity&>(*container->CouponEntity[0]).Code, "WELCOME");
  }
}

TEST_F(SpareModules, ALookIsUnlockedForAPackageAndStaysChosen) {
  const auto looks = [this] { return Get<Container>("CustomizationModuleSubContainer")->Get<CustomizationManager>(); };
  const auto buy = [&] {
    looks()->BuyCustomization("smiling_lantern",
                              [this](bool isUnlocked) { heard.push_back(isUnlocked ? "yes" : "no"); });
    player->Wait(3);
  };
  EXPECT_EQ(looks()->GetAll("Lantern").size(), 2u);
  EXPECT_EQ(looks()->GetAll("Hat").size(), 0u);

  dynamic_cast<LocalStore&>(*game->Sdk().setup.appStore).nextOutcomes.push_back(LocalStore::Outcome::Cancel());
  buy();
  ExpectError("Can't purchase customization package'");
  EXPECT_THAT(looks()->GetAllUnlocked(), IsEmpty());
  buy();
  EXPECT_THAT(heard, ElementsAre("no", "yes"));
  for (const char* look : {"plain_lantern", "smiling_lantern"}) EXPECT_TRUE(looks()->Change(look));
  EXPECT_FALSE(looks()->Change("hat"));
  ExpectError("Customization config with id hat not found");

  Restart();
  Arrive();
  EXPECT_THAT(looks()->GetAllUnlocked(), ElementsAre("smiling_lantern"));
  EXPECT_EQ(looks()->GetCurrentData("Lantern"), "smiling_lantern");
  EXPECT_FALSE(looks()->GetCurrentData("Hat"));
  ExpectError("No default data for type Hat");
}

}  // namespace
}  // namespace lumora
