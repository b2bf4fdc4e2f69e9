/*
 * Runs the loot box module inside a small test game whose config is put together from JSON text.
 * Tier and Loot write that text, Open starts a game with it, and the other Loot opens the box and
 * lists what came out. Tests that need known rolls call Load after Open, which replaces the random
 * numbers with dice that lie at a fixed share of the range. The others use the custom random
 * module.
 */
#include <gmock/gmock.h>

#include "framework/contracts/rewards.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

// Must stay outside the unnamed namespace below, or it would declare a different function from the
// one the module defines.
ModuleLibrary LootBoxesModule();

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// One box whose tiers the test writes down.
class LootBoxes : public testing::Test {
 protected:
  void Open(const std::string& tiers) {
    // Replaces any earlier game, so one test can open several configs in turn. Dice loaded before
    // are bound to the old game and do not carry over.
    game.emplace(
        ModuleLibraries{CustomRandomModule(), LootBoxesModule()}, std::vector<ZipFile>(),
        ConfigWithItems(Json::Parse(R"({"lootboxes_config": {"box": {"Name": "Box", "Tiers": )" + tiers + "}}}")));
    InitSdk();
  }
  static std::string Tier(const std::string& fixed, int draws = 0, const std::string& pool = "[]", bool repeats = false,
                          bool holds = true) {
    return R"({"Formula": {"$formula": ")" + std::string(holds ? "true" : "false") + R"("}, "Fixed": )" + fixed +
           R"(, "Random": {"RewardsQuantity": )" + std::to_string(draws) + R"(, "DuplicatesIsOk": )" +
           (repeats ? "true" : "false") + R"(, "Pool": )" + pool + "}}";
  }
  // The weight is written for fixed rewards too, where the mapper does not read it. Doubled braces
  // stand for single ones in the text.
  static std::string Loot(const char* item, int min, int max, const std::string& weight = "0") {
    return Compose(R"({{"Item": {{"$item": "{0}"}}, "MinQuantity": {1}, "MaxQuantity": {2}, "Weight": {3}}})",
                   {item, std::to_string(min), std::to_string(max), weight});
  }
  std::vector<std::string> Loot(std::optional<int> seed = {}) {
    std::vector<std::string> found;
    // Keeps the order in which the manager added the rewards, which the tests rely on.
    for (const auto& [id, amount] : Boxes().OpenLootBox("box", seed))
      found.push_back(std::to_string(amount) + ' ' + QVInventoryItems::GetItemById(id)->Name);
    return found;
  }
  ILootBoxManager& Boxes() { return *game->project.Get<ILootBoxManager>(); }
  // Before the first loot: every roll lies at this share of what is possible.
  void Load(double share) {
    dice->share = share;
    game->project.Rebind<IRandomManager>().Instance(dice);
  }

  std::optional<TestProject> game;
  // Shared with the container, so a test can still change the share or read the rolls after the
  // manager has taken it.
  const std::shared_ptr<LoadedDice> dice = std::make_shared<LoadedDice>();
};

TEST_F(LootBoxes, GiveWhatTheFirstFittingTierHolds) {
  Open('[' + Tier('[' + Loot("Star", 1, 1) + ']', 0, "[]", false, false) + ',' +
       Tier('[' + Loot("Crystal", 2, 2) + ',' + Loot("Gear", 0, 0) + ',' + Loot("Coin", 7, 7) + ']', 1,
            '[' + Loot("Crystal", 1, 1, "1") + ']') +
       ',' + Tier('[' + Loot("Truffle", 1, 1) + ']') + ']');
  // The first tier's formula fails, and the third fits but comes too late. The Gear with amount 0
  // leaves no entry, and the drawn Crystal stays apart from the fixed two.
  EXPECT_THAT(Loot(), ElementsAre("2 Crystal", "7 Coin", "1 Crystal"));
  EXPECT_EQ(Boxes().TryGetLootBoxNameById("box"), "Box");
  EXPECT_FALSE(Boxes().TryGetLootBoxNameById("none"));
  EXPECT_THAT(Boxes().OpenLootBox("none"), IsEmpty());
}

TEST_F(LootBoxes, TellWithoutADrawWhatTheyGiveWhenItIsAlwaysTheSame) {
  const std::string crystals = '[' + Loot("Crystal", 0, 0, "6") + ',' + Loot("Crystal", 3, 5, "1") + ']';
  // Known are one draw from a pool of crystals and one fixed reward. Unknown are two draws, a
  // fixed reward plus a draw, a pool of two items, and nothing at all.
  for (const auto& [tier, known] :
       {std::pair(Tier("[]", 1, crystals), true),
        {Tier('[' + Loot("Crystal", 0, 5) + ']'), true},
        {Tier("[]", 2, crystals), false},
        {Tier('[' + Loot("Crystal", 1, 1) + ']', 1, crystals), false},
        {Tier("[]", 1, '[' + Loot("Crystal", 0, 5) + ',' + Loot("Coin", 0, 5) + ']'), false},
        {Tier("[]"), false}}) {
    Open('[' + tier + ']');
    const auto only = Boxes().GetOnlyItem("box");
    ASSERT_EQ(only.has_value(), known) << tier;
    if (!known) continue;
    EXPECT_EQ(only->Id, QVInventoryItemsGenerated::Crystal_Id);
    // The pool's 0 to 0 and 3 to 5 merge to the same range that the fixed reward has.
    EXPECT_EQ(std::pair(only->MinQuantity, only->MaxQuantity), std::pair(0, 5));
  }
  EXPECT_FALSE(Boxes().GetOnlyItem("none"));
}

TEST_F(LootBoxes, DrawWithoutRepeatsFromWhatIsLeft) {
  Open('[' +
       Tier("[]", 9,
            '[' + Loot("Crystal", 1, 3, "1") + ',' + Loot("Coin", 1, 3, "3") + ',' + Loot("Star", 1, 3, "4") + ']') +
       ']');
  Load(0.3);  // 2.4 of 8, 1.5 of 5, 0.3 of 1: with three possible amounts, the least
  // The sums are 1, 4 and 8, so 2.4 takes the Coin. Crystal and Star are left with 1 and 5, so 1.5
  // takes the Star. Nine draws end after three, when the pool is empty.
  EXPECT_THAT(Loot(5), ElementsAre("1 Coin", "1 Star", "1 Crystal"));
  // The total shrinks by each drawn weight: 8 - 3 = 5, then 5 - 4 = 1.
  EXPECT_THAT(dice->rolls, ElementsAre(8, 5, 1));
  EXPECT_THAT(dice->seeds, testing::Each(5));
  dice->share = 0.99;
  // Now 7.92 of 8 takes the Star and 3.96 of 4 the Coin, each with its greatest amount.
  EXPECT_THAT(Loot(), ElementsAre("3 Star", "3 Coin", "3 Crystal"));
}

TEST_F(LootBoxes, DrawWithRepeatsAlwaysFromAll) {
  Open('[' + Tier("[]", 3, '[' + Loot("Crystal", 1, 1, "1") + ',' + Loot("Coin", 1, 1, "1") + ']', true) + ']');
  Load(0.9);
  // Each roll is 1.8 of 2, past the Crystal's 1. Had the first Coin left the pool, the second draw
  // would bring the Crystal.
  EXPECT_THAT(Loot(), ElementsAre("1 Coin", "1 Coin", "1 Coin"));
}

TEST_F(LootBoxes, HoldTheSameForTheSameSeed) {
  // The wide ranges make it unlikely that two different rolls match by chance.
  Open('[' + Tier('[' + Loot("Crystal", 1, 100000) + ']', 1, '[' + Loot("Coin", 1, 100000, "1") + ']') + ']');
  EXPECT_EQ(Loot(5), Loot(5));
  EXPECT_NE(Loot(5), Loot(6));
  EXPECT_NE(Loot(), Loot());
}

// What the single precision of weights leaves of the total is less than nothing here.
TEST_F(LootBoxes, AreOpenedWhateverIsRounded) {
  Open('[' +
       Tier("[]", 4,
            '[' + Loot("Crystal", 1, 1, "0.1") + ',' + Loot("Coin", 1, 1, "0.1") + ',' + Loot("Star", 1, 1, "0.6") +
                ',' + Loot("Gear", 1, 1) + ']') +
       ']');
  Load(0.01);
  // The Gear weighs 0 and comes last. With the total held at 0 the roll is 0, which its sum of 0
  // still reaches.
  EXPECT_EQ(Loot().size(), 4u);
}

TEST_F(LootBoxes, LeaveOutWhatIsConfiguredWrongly) {
  Open('[' +
       Tier('[' + Loot("Nonsense", 1, 1) + ',' + Loot("Coin", 3, 2) + ',' + Loot("Crystal", 1, 1) + ']', 2,
            '[' + Loot("Coin", 1, 1, "-1") + ',' + Loot("Star", 1, 1, "1") + ']') +
       ',' + Tier("[]", 2'000'000'000, '[' + Loot("Star", 1, 1, "1") + ']', true) + R"(, {"Fixed": {}}])");
  // Of the first tier, one fixed reward and one in the pool survive, so the second draw finds the
  // pool empty.
  EXPECT_THAT(Loot(), ElementsAre("1 Crystal", "1 Star"));
  // The second tier asks for too many draws with repeats, and the third lacks most of its fields.
  // Errors come in the order of reading.
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("Can't read lootboxes_config.box.Tiers.0.Fixed.0 of the config"),
                                        HasSubstr("Fixed.1"), HasSubstr("Random.Pool.0"), HasSubstr("Tiers.1"),
                                        HasSubstr("Tiers.2")));
}

}  // namespace
}  // namespace lumora
