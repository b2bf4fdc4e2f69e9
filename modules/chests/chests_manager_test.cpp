#include "modules/chests/chests_manager.h"

#include <gmock/gmock.h>

#include "base/text.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

ModuleLibrary InventoryModule();
ModuleLibrary LootBoxesModule();

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using enum ChestStateEnum;

// Chests called "little" (no time), "bronze" (61 minutes) and "torn" (its loot box is missing); each holds 3 stars.
class Chests : public testing::Test {
 protected:
  void Begin(int minutesPerGem = 10) {
    const std::string config = Replace(
        R"({"lootboxes_config": {"box": {"Name": "Box", "Tiers": [{"Formula": {"$formula": "true"},
              "Fixed": [{"Item": {"$item": "Star"}, "MinQuantity": 3, "MaxQuantity": 3}],
              "Random": {"RewardsQuantity": 0, "DuplicatesIsOk": false, "Pool": []}}]}},
            "chests_config": {"MinutesPerGem": #, "HardCurrency": {"$item": "Crystal"}, "Chests": {
              "little": {"Name": "Little", "Lootbox": "box"},
              "bronze": {"Name": "Bronze", "Lootbox": "box", "UnlockDuration": 61},
              "torn": {"Name": "Torn", "Lootbox": "none", "UnlockDuration": 61}}}})",
        "#", std::to_string(minutesPerGem));
    game.emplace(ModuleLibraries{CustomRandomModule(), InventoryModule(), LootBoxesModule()}, std::vector<ZipFile>(),
                 ConfigWithItems(Json::Parse(config)));
    InitSdk();
    game->project.Rebind<ITimeManager>().Instance(clock);
    game->project.Rebind<IPlayerProfileManager>().Instance(profile);
    game->project.Bind<ChestTypesConfig>().Value(
        {{{"", "Chest"}}, {{{"little", "Little"}}, {{"bronze", "Bronze"}}, {{"torn", "Torn"}}}});
    game->project.Bind<IMapper<QVConfigGroup, ChestsConfig>>().To<ChestsConfigMapper>();
    const auto configs = std::make_shared<QVConfigRepository<ChestsConfig>>("chests_config");
    game->project.Inject(*configs);
    game->project.Bind<QVConfigRepository<ChestsConfig>>().Instance(configs);
    manager = game->project.Make<ChestsManager>();
    auto& signals = *game->project.Get<SignalBus>();
    listening.push_back(signals.On<ChestResponseSignal>([this](auto& signal) {
      told += signal.ChestType + ' ' +
              std::string(EnumNames<ChestResponseSignal::ActionType>[int(signal.ChestAction)]) + ' ';
    }));
    listening.push_back(signals.On<StartChestOpeningFlowSignal>([this](auto& signal) {
      told += "opens ";
      Call(signal.ChestOpeningFlowEntity->OnComplete);
    }));
    listening.push_back(signals.On<OpenChestOutsideSlotAttemptSignal>([this](auto& signal) { offer = signal; }));
  }
  // Answers where they went: "0", "1", or outside for a price, "(7)".
  std::string Add(const std::vector<std::pair<std::string, bool>>& chests) {
    std::vector<AddChestSuccess> added;
    std::vector<AddChestFailed> failed;
    manager->AddChests(chests, added, failed);
    std::string places;
    for (const AddChestSuccess& chest : added) places += std::to_string(chest.Index) + ' ';
    for (const AddChestFailed& chest : failed) places += '(' + std::to_string(chest.GemsToBuy) + ") ";
    for (const AddChestFailed& chest : failed) outside.push_back(chest.Id);
    return places;
  }
  IChestState& Slot(int index) { return *manager->GetChestState(index); }
  void Own(int crystals) { game->project.Get<IItemsManager>()->GrantItem({Item::Crystal_Id, crystals}, ""); }
  int Owned(const Guid& item) { return QVInventory::GetItemAmount(QVInventoryItems::GetItemById(item)); }
  std::string Told() { return std::exchange(told, ""); }
  std::vector<std::string> Errors() { return std::exchange<std::vector<std::string>>(game->errors, {}); }

  using Item = QVInventoryItemsGenerated;
  const std::shared_ptr<SetClock> clock = std::make_shared<SetClock>();
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  std::optional<TestProject> game;
  std::shared_ptr<ChestsManager> manager;
  std::vector<Subscription> listening;
  std::string told;
  std::vector<Guid> outside;
  OpenChestOutsideSlotAttemptSignal offer;
};

TEST_F(Chests, TakeTheFirstFreeSlotOrWaitOutsideForAPrice) {
  Begin();
  EXPECT_EQ(Add({{"bronze", false}, {"golden", false}, {"bronze", false}, {"bronze", false}, {"bronze", true}}),
            "0 1 (7) (0) ");
  EXPECT_THAT(Errors(), ElementsAre("ChestsManager:: Can't find chest config with id \"golden\"."));
  EXPECT_EQ(profile->saves, 1);
  EXPECT_EQ(Told(), "bronze ReceiveChest bronze ReceiveChest bronze ReceiveChest bronze ReceiveChest ");
  Own(7);
  manager->ForceOpenChestInSlot(Slot(0).Id());
  EXPECT_EQ(Add({{"little", false}}), "0 ");
}

// His story has met that of another device, which had got further, and he plays a mission once more.
TEST_F(Chests, OfOneRewardAreOneUntilItIsOpened) {
  Begin();
  const QVInventory::Claim claim("the window is open");
  for (int times = 0; times < 2; ++times) EXPECT_EQ(Add({{"little", false}}), "0 ");
  EXPECT_FALSE(manager->GetChestState(1));
  const Guid opened = Slot(0).Id();
  EXPECT_TRUE(manager->FinishOpeningChest(opened));
  EXPECT_EQ(Add({{"little", false}}), "0 ");
  EXPECT_NE(Slot(0).Id(), opened) << "or the next meeting would take it away";
}

TEST_F(Chests, UnlockOneAtATimeAlsoWhileTheGameIsClosed) {
  Begin();
  Add({{"bronze", false}, {"bronze", false}});
  EXPECT_TRUE(manager->StartOpeningChest(Slot(0).Id()));
  EXPECT_EQ((std::pair{Slot(0).State(), Slot(1).State()}), (std::pair{Unlocking, Locked}));
  EXPECT_FALSE(manager->StartOpeningChest(Slot(1).Id()));
  EXPECT_THAT(Errors(), ElementsAre("ChestsManager:: Another chest opening in progress."));
  EXPECT_FALSE(manager->FinishOpeningChest(Slot(0).Id()));

  clock->now = clock->now + 62min;
  EXPECT_EQ((std::pair{Slot(0).State(), Slot(1).State()}), (std::pair{Claimable, Available}));
  EXPECT_TRUE(manager->StartOpeningChest(Slot(1).Id()));
  Told();
  EXPECT_TRUE(manager->FinishOpeningChest(Slot(0).Id()));
  EXPECT_EQ(Told(), "opens ");
  EXPECT_FALSE(manager->GetChestState(0));
  EXPECT_EQ(Slot(1).State(), Unlocking);
  EXPECT_EQ(Owned(Item::Star_Id), 3);
  EXPECT_EQ(game->project.Get<IInventoryManager>()->AmountOf(Item::Star_Id), 0);  // until the screen has shown them
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Chests, TakeNoLongerBecauseTheClockWasWrong) {
  Begin();
  Add({{"bronze", false}});
  manager->StartOpeningChest(Slot(0).Id());
  clock->now = clock->now - std::chrono::days(400);
  Begin();  // the next start
  EXPECT_EQ(Slot(0).RemainTime(), 61min);
  clock->now = clock->now - std::chrono::days(400);
  EXPECT_EQ(Slot(0).RemainTime(), 61min) << "the server has told the time";
}

TEST_F(Chests, CostLessTheLongerTheyUnlock) {
  Begin();
  Add({{"bronze", false}, {"bronze", true}});
  EXPECT_EQ((std::pair{Slot(0).GemsToPurchase(), Slot(1).GemsToPurchase()}), (std::pair{7, 0}));
  manager->StartOpeningChest(Slot(0).Id());
  const DateTime start = clock->now;
  for (const auto& [passed, price] :
       {std::pair<TimeSpan, int>{0s, 7}, {59s, 7}, {60s, 6}, {60min, 1}, {61min, 0}, {70min, 0}}) {
    clock->now = start + passed;
    EXPECT_EQ(Slot(0).GemsToPurchase(), price) << TimeSpanText(passed);
  }
}

TEST_F(Chests, OpenEarlyForCrystalsOnceAndOnlyIfTheySuffice) {
  using enum ChestForceOpenStatusEnum;
  Begin();
  Add({{"bronze", false}, {"torn", false}});
  Own(6);
  const Guid bronze = Slot(0).Id(), torn = Slot(1).Id();
  EXPECT_EQ(manager->ForceOpenChestInSlot(bronze), NotEnoughCurrency);
  game->project.Get<IInventoryManager>()->LockItems({Item::Crystal_Id});  // as behind the chest before
  Own(8);
  Told();
  EXPECT_EQ(manager->ForceOpenChestInSlot(bronze), Success);
  EXPECT_EQ(Told(), "bronze OpenNow opens ");
  EXPECT_EQ(manager->ForceOpenChestInSlot(bronze), UnableToFindChest);
  EXPECT_EQ(manager->ForceOpenChestInSlot(torn), UnableToRetrieveChestState);
  EXPECT_THAT(Errors(), ElementsAre(HasSubstr("Can't find chest instance"), HasSubstr("loot box \"none\"")));
  EXPECT_EQ((std::pair{Owned(Item::Crystal_Id), Owned(Item::Star_Id)}), (std::pair{7, 3}));
  EXPECT_TRUE(manager->GetChestState(torn));
}

TEST_F(Chests, WithoutASlotAreBoughtOrGivenUpOnce) {
  Begin();
  Add({{"little", false}, {"little", false}, {"bronze", false}, {"bronze", false}});
  int processed = 0, poor = 0;
  listening.push_back(game->project.Get<SignalBus>()->On<NotEnoughCurrencySignal>([&](auto&) { ++poor; }));
  const auto offerNext = [&](const Guid& chest) {
    return manager->TryOpenChestOutsideSlot(chest, [&] { ++processed; });
  };
  Told();
  EXPECT_TRUE(offerNext(outside[0]));
  EXPECT_EQ(offer.ChestName + ' ' + std::to_string(offer.GemPrice), "Bronze 7");
  EXPECT_FALSE(offer.OnPurchase());
  Own(20);
  for (int taps = 0; taps < 2; ++taps) EXPECT_TRUE(offer.OnPurchase());
  offer.OnDecline();
  EXPECT_EQ(Told(), "bronze OpenNow opens ");
  EXPECT_TRUE(offerNext(outside[1]));
  for (int taps = 0; taps < 2; ++taps) offer.OnDecline();
  EXPECT_EQ(Told(), "bronze Forfeit ");
  EXPECT_EQ((std::vector{processed, poor, Owned(Item::Crystal_Id), Owned(Item::Star_Id)}), (std::vector{2, 1, 13, 3}));
  EXPECT_FALSE(offerNext(outside[1]));
  EXPECT_FALSE(profile->GetOrEmpty<ChestsPlayerProfileState>()->WasOpened(outside[1])) << "another device may do so";
}

TEST_F(Chests, WithoutASlotTakeTheNextThatIsFree) {
  Begin();
  Add({{"little", false}, {"little", false}, {"bronze", false}, {"bronze", true}});
  EXPECT_FALSE(manager->TakeIn());
  auto& waiting = profile->GetOrEmpty<ChestsPlayerProfileState>()->ChestsOutsideSlot;
  waiting.insert(waiting.begin(), {Guid::New(), "retired", 7});
  for (const int slot : {1, 0}) manager->ForceOpenChestInSlot(Slot(slot).Id());
  Begin();  // the next start
  for (const bool isTaken : {true, true, false}) EXPECT_EQ(manager->TakeIn(), isTaken);
  EXPECT_EQ((std::pair{Slot(0).Id(), Slot(1).Id()}), (std::pair{outside[0], outside[1]}));
  EXPECT_EQ((std::pair{Slot(0).GemsToPurchase(), Slot(1).GemsToPurchase()}), (std::pair{7, 0}));
  EXPECT_EQ(Slot(0).State(), Available);
  EXPECT_EQ(waiting.size(), 1u);
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Chests, NeedNotWaitForOneThatIsNotConfiguredForAWhile) {
  Begin();
  Add({{"bronze", false}, {"little", false}});
  const Guid old = Slot(0).Id();
  manager->StartOpeningChest(old);
  auto& saved = profile->GetOrEmpty<ChestsPlayerProfileState>()->ChestsInSlot;
  saved[0].ChestId = "retired";
  Begin();
  EXPECT_FALSE(manager->GetChestState(0));
  EXPECT_EQ(Slot(1).State(), Available);
  EXPECT_EQ(Add({{"little", false}, {"bronze", false}}), "0 (7) ");

  saved[0].ChestId = "bronze";
  Begin();
  const Guid young = Slot(0).Id();
  EXPECT_NE(young, old);
  EXPECT_EQ(manager->ForceOpenChestInSlot(young), ChestForceOpenStatusEnum::Success);
  EXPECT_EQ(Slot(0).Id(), old);
  EXPECT_EQ(Slot(0).State(), Unlocking);
}

TEST_F(Chests, SurviveAConfigurationThatIsOfNoUse) {
  Begin();
  Add({{"bronze", false}});
  Begin(0);
  for (int frame = 0; frame < 3; ++frame) EXPECT_FALSE(manager->GetChestState(0));
  EXPECT_EQ(Add({{"bronze", false}}), "");
  EXPECT_THAT(Errors(), ElementsAre(HasSubstr("MinutesPerGem must be above 0"), HasSubstr("chest config"),
                                    HasSubstr("chest config")));
  Begin();
  EXPECT_EQ(Slot(0).State(), Available);
}

}  // namespace
}  // namespace lumora
