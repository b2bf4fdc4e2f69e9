#include <gmock/gmock.h>

#include "framework/module_frame/bindings.h"
#include "framework/utilities/variables.h"
#include "modules/rewards/depletable_rewards_manager.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/flows/qv_flows.h"
#include "sdk/flows/testing.h"

namespace lumora {

ModuleLibrary InventoryModule();
ModuleLibrary LootBoxesModule();
ModuleLibrary RewardsModule();

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

std::string RewardText(const BaseRewardResult& reward) {
  const std::string amount = std::to_string(reward.Amount) + ' ';
  if (const auto* item = dynamic_cast<const ItemRewardResult*>(&reward))
    return amount + QVInventoryItems::GetItemById(item->Id)->Name;
  if (const auto* chest = dynamic_cast<const ChestRewardResult*>(&reward))
    return amount + (chest->IsFree ? "free " : "") + chest->Id;
  return "nothing";
}
std::vector<std::string> RewardTexts(const RewardResults& rewards) {
  std::vector<std::string> texts;
  for (const auto& reward : rewards) texts.push_back(RewardText(*reward));
  return texts;
}

class Rewards : public testing::Test {
 protected:
  void Start(const std::string& config, const std::vector<TestFlow>& flows = {}) {
    SdkSetup setup = OfflineSdk(ConfigWithItems(Json::Parse(config)));
    const auto settings = ShippedSettings();
    settings->Flows.BundledFlows.clear();
    for (const TestFlow& flow : flows) flow.Ship(*settings);
    setup.settings = settings;
    game.reset();
    game.emplace(ModuleLibraries{CustomRandomModule(), InventoryModule(), LootBoxesModule(), RewardsModule()},
                 std::vector<ZipFile>(), setup);
    game->project.Rebind<IPlayerProfileManager>().Instance(profile);
    InitSdk();
  }
  template <class T>
  std::shared_ptr<T> Get() {
    return game->project.Get<T>();
  }
  std::vector<std::string> Draw(const std::string& pool, int seed = 1) {
    return RewardTexts(Get<IRewardManager>()->GetRewards(pool, seed));
  }
  std::vector<std::string> DrawFromRegion(bool saves, int seed = 1) {
    return RewardTexts(Get<IDepletableRewardsManager>()->GetRewards("harbour", "pier", saves, seed));
  }

  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  std::optional<TestProject> game;
};

// --- pools

TEST_F(Rewards, APoolWithoutWeightsGivesEverything) {
  Start(R"({"rewards": {"pools": {"all": {
      "a": {"Item": {"$item": "Crystal"}, "Quantity": 3, "Weight": 1}, "text": "no reward",
      "b": {"Chest": "Silver", "Quantity": 2, "IsFree": true}, "c": {"Placeholder": true},
      "d": {"Item": {"$item": "Coin"}, "Chest": "Silver", "Quantity": 0},
      "e": {"Item": {"$item": "Coin"}, "MinQuantity": 2147483647, "MaxQuantity": 2147483647}}}}})");
  EXPECT_THAT(Draw("all"), ElementsAre("3 Crystal", "2 free Silver", "nothing", "0 Coin", "2147483647 Coin"));
  EXPECT_THAT(Draw("none"), IsEmpty());
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("There is no pool of rewards")));
}

TEST_F(Rewards, WithWeightsOneIsPickedAndATieGoesToTheEarlier) {
  Start(R"({"rewards": {"pools": {"one": {"a": {"Item": {"$item": "Crystal"}, "Quantity": 1, "Weight": 1},
      "b": {"Item": {"$item": "Coin"}, "Quantity": 1, "Weight": 0},
      "c": {"Item": {"$item": "Star"}, "MinQuantity": 2, "MaxQuantity": 5, "Weight": 3}}}}})");
  const auto dice = std::make_shared<LoadedDice>();
  game->project.Rebind<IRandomManager>().Instance(dice);
  for (const auto& [share, reward] :
       std::map<double, std::string>{{0, "1 Crystal"}, {0.25, "1 Crystal"}, {0.26, "3 Star"}, {0.99, "5 Star"}}) {
    dice->share = share;
    EXPECT_THAT(Draw("one"), ElementsAre(reward));
  }
}

TEST_F(Rewards, TheSameSeedGivesTheSameAndEachLootBoxIsAnother) {
  Start(R"({"rewards": {"pools": {"boxes": {"a": {"Lootbox": "box", "Quantity": 3, "Value": "gift"}}}},
      "lootboxes_config": {"box": {"Name": "", "Tiers": [{"Formula": {"$formula": "true"},
          "Fixed": [{"Item": {"$item": "Coin"}, "MinQuantity": 1, "MaxQuantity": 100000}],
          "Random": {"RewardsQuantity": 0, "DuplicatesIsOk": false, "Pool": []}}]}}})");
  const auto boxes = Draw("boxes", -5);
  EXPECT_EQ(std::set(boxes.begin(), boxes.end()).size(), 3u);
  EXPECT_EQ(boxes, Draw("boxes", -5));
  EXPECT_NE(boxes, Draw("boxes", 5));
  EXPECT_EQ(Get<IRewardManager>()->GetRewards("boxes", 1).at(0)->Value, "gift");
}

TEST_F(Rewards, OnlyItemsAreGranted) {
  Start(R"({"rewards": {"pools": {"mixed": {"a": {"Item": {"$item": "Crystal"}, "Quantity": 3},
      "b": {"Chest": "Silver", "Quantity": 1}}, "chests": {"a": {"Chest": "Silver", "Quantity": 1}}}}})");
  const GrantRewardResults mixed = Get<IRewardManager>()->GetRewardsAndGain("mixed", 1, true);
  EXPECT_EQ(mixed.RewardResults.size(), 2u);
  EXPECT_THAT(mixed.GrantedItems, ElementsAre(BaseInventoryItemEntity{QVInventoryItemsGenerated::Crystal_Id, 3}));
  EXPECT_EQ(mixed.Transaction->CurrencySource[QVInventoryItemsGenerated::Crystal_Id], 3);
  const auto inventory = Get<IInventoryManager>();
  EXPECT_EQ(inventory->AmountOf(QVInventoryItemsGenerated::Crystal_Id), 0) << "it is frozen";
  inventory->UnlockItem(QVInventoryItemsGenerated::Crystal_Id);
  EXPECT_EQ(inventory->AmountOf(QVInventoryItemsGenerated::Crystal_Id), 3);

  const GrantRewardResults chests = Get<IRewardManager>()->GetRewardsAndGain("chests", 1, false);
  EXPECT_EQ(chests.RewardResults.size(), 1u);
  EXPECT_FALSE(chests.Transaction);
}

TEST_F(Rewards, WhatIsConfiguredWronglyIsLeftOut) {
  Start(R"({"rewards": {"pools": {"bad": {"a": {"Item": {"$item": "Nonsense"}, "Quantity": 1},
      "b": {"Item": {"$item": "Coin"}, "MinQuantity": 1}, "c": {"Quantity": 1},
      "d": {"Item": {"$item": "Coin"}, "Quantity": 1, "Weight": -1}, "e": {"Item": {"$item": "Star"}, "Quantity": 1},
      "f": {"Item": {"$item": "Coin"}, "MinQuantity": 3, "MaxQuantity": 2},
      "g": {"Lootbox": "box", "Quantity": 2000000000}, "h": {"Item": {"$item": "Coin"}, "Quantity": -1},
      "i": {"Item": {"$item": "Coin"}, "MinQuantity": -3, "MaxQuantity": 2}}}}})");
  EXPECT_THAT(Draw("bad"), ElementsAre("1 Star"));
  EXPECT_THAT(game->errors,
              ElementsAre(HasSubstr("Can't read rewards.pools.bad.a of the configuration"),
                          "RegionRewardInfoMapper:: Can't find quantity for reward.",
                          "RewardInfoMapper:: Unknown reward type found.", HasSubstr("bad.d"), HasSubstr("bad.f"),
                          HasSubstr("bad.g"), HasSubstr("bad.h"), HasSubstr("bad.i")));
}

TEST_F(Rewards, TheContentCheckRefusesWhatWouldGetLost) {
  Start(R"({"rewards": {"pools": {
      "level": {"a": {"Chest": "Silver", "Quantity": 1}, "b": {"Lootbox": "none", "Quantity": 1}},
      "general": {"a": {"Chest": "Silver", "Quantity": 1}}},
      "region": {"harbour": {"pier": {"first": {"a": {"Chest": "Golden", "Quantity": 1}}}}}},
      "lootboxes_config": {}, "chests_config": {"Chests": {"Silver": {}}}})");
  for (const auto& check : game->project.All<ConfigCheck>()) check->run();
  EXPECT_THAT(game->errors, ElementsAre("rewards.pools.level.a.Chest: only missions give chests",
                                        "rewards.pools.level.b.Lootbox: there is no loot box \"none\"",
                                        "rewards.region.harbour.pier.first.a.Chest: there is no chest \"Golden\""));
}

// --- regions

constexpr const char* Pier = R"({"rewards": {"region": {"harbour": {"pier": {
    "first": {"a": {"Item": {"$item": "Crystal"}, "Quantity": 1}, "b": {"Item": {"$item": "Coin"}, "Quantity": 1}},
    "empty": {}, "last": {"c": {"Placeholder": true}}}}}}})";

TEST_F(Rewards, ATierIsGivenBeforeTheNextBegins) {
  Start(Pier);
  std::vector<std::string> given;
  for (int seed = 0; seed < 4; ++seed) {
    for (const std::string& reward : DrawFromRegion(true, seed)) given.push_back(reward);
    Get<IDepletableRewardsManager>()->SaveDepletableProgress();
  }
  EXPECT_THAT(std::vector(given.begin(), given.begin() + 2), UnorderedElementsAre("1 Crystal", "1 Coin"));
  EXPECT_THAT(std::vector(given.begin() + 2, given.end()), ElementsAre("nothing"));
  EXPECT_EQ(profile->saves, 3);
  EXPECT_THAT(Get<IDepletableRewardsManager>()->GetRewards("harbour", "town", true, 1), IsEmpty());
  EXPECT_THAT(Get<IDepletableRewardsManager>()->GetRewards("hills", "pier", true, 1), IsEmpty());
}

// As when the game is killed, or the mission cancelled, between the draw and its end.
TEST_F(Rewards, APickHoldsUntilItCountsAsTaken) {
  for (int seed = 0; seed < 5; ++seed) {
    SCOPED_TRACE(seed);
    profile->parts.clear();
    Start(Pier);
    const auto picked = DrawFromRegion(true, seed);
    EXPECT_EQ(DrawFromRegion(true, seed), picked);
    Start(Pier);
    EXPECT_EQ(DrawFromRegion(true, seed), picked);
    Get<IDepletableRewardsManager>()->SaveDepletableProgress();
    EXPECT_NE(DrawFromRegion(true, seed), picked);
    const auto saved = profile->GetOrEmpty<RegionsReceivedRewardsPlayerProfile>()->ReceivedRegionItems;
    EXPECT_EQ(saved.Find("harbour")->Groups.Find("pier")->Tiers.Find("first")->ItemIndexes.size(), 1u);
  }
}

TEST_F(Rewards, AMissionThatWasBrokenOffKeepsItsPickWhileAnotherTakesItsOwn) {
  for (int seed = 0; seed < 5; ++seed) {
    profile->parts.clear();
    Start(Pier);
    const auto picked = DrawFromRegion(true, seed);
    Get<IDepletableRewardsManager>()->ForgetDepletableProgress();
    DrawFromRegion(true, 100);
    Get<IDepletableRewardsManager>()->SaveDepletableProgress();
    EXPECT_EQ(DrawFromRegion(true, seed), picked);
  }
}

TEST_F(Rewards, APickThatTheConfigurationLacksIsMadeAnew) {
  for (const int index : {-1, 2}) {
    profile->parts.clear();
    Start(Pier);
    profile->GetOrEmpty<RegionsReceivedRewardsPlayerProfile>()->PickedItems = {{"harbour", "pier", "first", index, 1}};
    EXPECT_THAT(DrawFromRegion(true, 1), ElementsAre(testing::AnyOf("1 Crystal", "1 Coin")));
  }
}

TEST_F(Rewards, ARepeatableDrawTakesNothing) {
  Start(Pier);
  for (int i = 0; i < 5; ++i) EXPECT_THAT(DrawFromRegion(false, i), testing::Not(ElementsAre("nothing")));
  Get<IDepletableRewardsManager>()->SaveDepletableProgress();
  EXPECT_EQ(profile->saves, 0);
}

// --- flows

constexpr const char* Bag = R"({"rewards": {"pools": {"bag": {
    "a": {"Item": {"$item": "Crystal"}, "Quantity": 1}, "b": {"Item": {"$item": "Coin"}, "Quantity": 1},
    "c": {"Item": {"$item": "Star"}, "Quantity": 1}}}}})";

TestFlow Modifier(const std::string& removed, const std::string& weights, const std::string& quantities) {
  return TestFlow()
      .With("name", "RewardModifier_bag")
      .Declare("update_modifiers", "teb", false)
      .Declare("items_to_remove", "tes", removed)
      .Declare("weights_to_modify", "tes", weights)
      .Declare("quantity_to_modify", "tes", quantities)
      .Declare("on_granting_rewards", "teb", false)
      .Declare("granted_rewards", "tes", "")
      .Declare("mission_cost", "tel", 0)
      .Rest();
}
std::string FlowText(const char* name) {
  return QVFlows::GetAvailableFlows().at(0)->Variables().Of<std::string>(name)->Value().value();
}

TEST_F(Rewards, AFlowChangesOneDrawAndHearsWhatItGave) {
  Start(Bag, {Modifier("b,unknown", "", "a:3,broken,c:-4,c:x,c:5-5")});
  EXPECT_THAT(Draw("bag"), ElementsAre("3 Crystal", "5 Star"));
  EXPECT_EQ(FlowText("granted_rewards"), "a,c");
  EXPECT_THAT(Draw("bag"), ElementsAre("1 Crystal", "1 Coin", "1 Star"));
  EXPECT_EQ(FlowText("granted_rewards"), "a,b,c");
}

TEST_F(Rewards, AFlowThatHasEndedBeginsAgainUnlessItNeedsWhatThereIsNot) {
  Start(Bag, {Modifier("b", "", "")});
  const std::vector<std::string> all{"1 Crystal", "1 Coin", "1 Star"}, changed{"1 Crystal", "1 Star"};
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(Draw("bag"), changed);
    EXPECT_EQ(Draw("bag"), all);
    QVFlows::GetAvailableFlows().at(0)->Deactivate();
  }
  Start(Bag, {Modifier("b", "", "").For(formula_json::Member("NoSuchTrait"))});
  EXPECT_EQ(Draw("bag"), all);
}

TEST_F(Rewards, AFlowsWeightsHaveAPointInEveryLanguage) {
  const std::string weighted = Replace(Bag, R"("Quantity")", R"("Weight": 1, "Quantity")");
  Start(weighted, {Modifier("", "a:0.0,b:0,c:2.5,c:-1,c:inf", "")});
  const auto dice = std::make_shared<LoadedDice>();
  dice->share = 0.5;
  game->project.Rebind<IRandomManager>().Instance(dice);
  EXPECT_THAT(Draw("bag"), ElementsAre("1 Star"));
  EXPECT_THAT(dice->rolls, ElementsAre(2.5));
}

TEST_F(Rewards, AFlowGetsTheValuesThatItDeclares) {
  Start(Bag, {Modifier("", "", "")});
  const auto cost = std::make_shared<FlowValues::LongVariable>(3);
  Get<IRewardsModifier>()->SetCustomParameters("bag", {{"mission_cost", cost}, {"items_to_remove", cost}, {"x", cost}});
  Get<IRewardsModifier>()->SetCustomParameters("other", {{"mission_cost", cost}});
  EXPECT_EQ(QVFlows::GetAvailableFlows().at(0)->Variables().Of<int64_t>("mission_cost")->Value(), 3);
  EXPECT_EQ(FlowText("items_to_remove"), "");
}

}  // namespace
}  // namespace lumora
