#include <gmock/gmock.h>

#include "engine/assets/content.h"
#include "engine/widgets/text.h"
#include "framework/config/list_repository.h"
#include "framework/profile/claim.h"
#include "modules/customization/catalogue.h"
#include "modules/game_events/testing.h"
#include "modules/relic_trails/game_event_manager.h"
#include "modules/relic_trails/hud_meter.h"
#include "modules/testing.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

ModuleLibrary InventoryModule();
ModuleLibrary LootBoxesModule();
ModuleLibrary OutfitRewardScreenModule();
ModuleLibrary PlayerCustomizationModule();
ModuleLibrary RelicTrailsModule();

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

Season Track(const std::vector<int>& needs) {
  const auto season = std::make_shared<SeasonData>();
  for (const int coins : needs)
    season->ThresholdsData.push_back({{.RequiredCoins = coins, .Index = 10 + int(season->ThresholdsData.size())}});
  return season;
}

// Such as "CUL claim 0, to 1: 15/20".
std::string Told(SeasonData& season, int64_t coins, int lastCompleted) {
  season.ComputeTiers(coins, lastCompleted);
  std::string told;
  for (const ThresholdData& tier : season.ThresholdsData) told += "LUCD"[static_cast<int>(tier.ThresholdState)];
  told += " claim " + std::to_string(season.ClaimableThreshold) + ", to " + std::to_string(season.TargetThreshold) +
          ": " + std::to_string(season.ThresholdProgress) + '/' + std::to_string(season.ThresholdAmount);
  return told + (season.ProgressDone ? " done" : "") + (season.AllCompleted ? ", over" : "");
}

TEST(Season, CoinsLeadFromTierToTier) {
  const Season season = Track({10, 20, 30});
  EXPECT_EQ(Told(*season, 0, -1), "ULL claim -1, to 0: 0/10");
  EXPECT_EQ(Told(*season, 10, -1), "CUL claim 0, to 1: 0/20");
  EXPECT_EQ(Told(*season, 25, -1), "CUL claim 0, to 1: 15/20");
  EXPECT_EQ(Told(*season, 25, 0), "DUL claim -1, to 1: 15/20");
  EXPECT_EQ(Told(*season, 60, 0), "DCU claim 1, to 2: 30/30 done");
  EXPECT_EQ(Told(*season, 60, 1), "DDC claim 2, to 2: 30/30 done");
  EXPECT_EQ(Told(*season, 60, 2), "DDD claim -1, to 2: 30/30 done, over");
  EXPECT_EQ(Told(*season, 4, 0), "DUL claim -1, to 1: -6/20") << "coins were lost";
  season->ComputeTiers(int64_t{INT_MAX} + 60, -1);
  EXPECT_EQ(season->ThresholdProgress, 30);
}

TEST(Season, WhatIsReachedStaysReached) {
  const struct {
    const char* what;
    std::vector<int> needs;
    int coins, claimed;
    std::vector<int> needsThen;
    int coinsThen;
    const char* told;
  } rows[] = {
      {"raised", {10, 20, 30}, 12, -1, {15, 25, 35}, 17, "CUL claim 0, to 1: 7/25"},
      {"raised behind a claim", {10, 20, 30}, 30, 0, {15, 25, 35}, 35, "DCU claim 1, to 2: 5/35"},
      {"raised at the end", {10, 20}, 30, 0, {50, 50}, 30, "DC claim 1, to 1: 20/20 done"},
      {"lowered", {10, 20, 30}, 12, -1, {5, 6, 7}, 12, "CUU claim 0, to 2: 1/7"},
      {"grown", {10, 20}, 30, 1, {15, 25, 35}, 34, "DDU claim -1, to 2: 4/35"},
      {"gone", {10, 20, 30}, 30, 0, {15}, 30, "DC claim 1, to 1: 20/20 done"},
      {"its coins are lost", {10, 20, 30}, 30, 0, {10, 20, 30}, 4, "DCU claim 1, to 2: 0/30"},
      {"raised, and its coins are lost", {10, 20, 30}, 12, 0, {15, 25, 35}, 0, "DUL claim -1, to 1: 0/25"},
  };
  for (const auto& row : rows) {
    SeasonWay way{.LastCompletedThreshold = row.claimed};
    for (const auto& [needs, coins] : {std::pair(row.needs, row.coins), std::pair(row.needsThen, row.coinsThen)}) {
      SeasonPromise promise;
      for (const int tier : needs) promise.Season.Thresholds.push_back({.RequiredCoins = tier});
      way.Hear(promise);
      way.Reach(coins);
    }
    SeasonData season;
    for (const ThresholdEntity& tier : way.Promise->Season.Thresholds) season.ThresholdsData.push_back({tier});
    EXPECT_EQ(Told(season, way.CoinsThatCount(row.coinsThen), way.LastCompletedThreshold), row.told) << row.what;
  }
}

TEST(Season, ADamagedCountOfTiersDoesNoHarm) {
  for (const int damaged : {INT_MIN, -7, INT_MAX}) {
    RelicTrailsPlayerProfile player;
    player.ActiveGameEventId = 7;
    player.LastCompletedThreshold = player.ReachedThreshold = damaged;
    player.Promise = {{.Thresholds = {{.RequiredCoins = 10}, {.RequiredCoins = 20}}}};
    player.Reach(10);
    EXPECT_EQ(player.CoinsThatCount(0), damaged > 0 ? 30 : 10);
    player.Owe(player);
    EXPECT_EQ(player.Owed.size(), damaged > 0 ? 0u : 1u);
  }
}

TEST(Season, ItsMeterShowsTheTierThatCanBeClaimedWithAllCoinsSince) {
  const Season season = Track({10, 20, 30});
  season->ComputeTiers(25, -1);
  const HudMeterData meter(season, 25);
  EXPECT_TRUE(!meter.NoEvent && meter.ThresholdState == ThresholdState::Claimable);
  EXPECT_EQ(meter.TierId, 10);
  EXPECT_EQ(meter.CurrentAmount, 25);
  EXPECT_EQ(meter.NeededAmount, 20);

  season->ComputeTiers(60, 2);
  const HudMeterData over(season, 60), none(nullptr, 7);
  EXPECT_TRUE(over.NoEvent && over.CurrentAmount == 60);
  EXPECT_TRUE(none.NoEvent && none.CurrentAmount == 7);
}

TEST(Season, ItsMeterCountsUpToTheCoinsThatArrive) {
  const char* meter = R"({"components": [{"class": "RelicTrailsHudMeterView", "AmountCurrentFields": ["Coins"]}],
                          "children": [{"name": "Coins", "components": [{"class": "Text"}]}]})";
  TestProject game({RelicTrailsModule()}, {{"Meter.json", meter}});
  AddEngineContent(game.world.Use<Assets>());
  Object& object = Instantiate(game.project, *game.world.Use<Assets>().Load<Template>("Meter"));
  auto& view = *object.Get<RelicTrailsHudMeterView>();
  const Season season = Track({10, 20});
  const auto show = [&](int coins) {
    season->ComputeTiers(coins, -1);
    view.UpdateData({season, coins});
  };
  const std::string& text = object.FindChild("Coins")->Get<Text>()->text;
  show(2);
  view.StartCountingAnimation(1);
  show(8);
  EXPECT_EQ(text, "2");
  game.Steps(27);
  EXPECT_EQ(text, "5");
  game.Steps(27);
  EXPECT_EQ(text, "8");
}

// Each season has a tier of 10 coins with 3 crystals, and one of 20 with 5. A skip costs 4 crystals. Behind the
// tutorial season two events wait.
struct Seasons : testing::Test {
  struct Screen : IGenericRewardScreenManager {
    void ShowRewards(const std::string&, const Items&, Callback onClose, bool) override { close = std::move(onClose); }
    Callback close;
  };
  struct Tutorial : ListRepository<SeasonEntityWithThresholds> {
    using ListRepository::GetAll;
    Entity GetFromRoot() override {
      return SeasonEntityWithThresholdsMapper().Map(QVGameEvents::GameEvents().at(0).GetRoot());
    }
    std::vector<Entity> GetAll() override { return {}; }
  };
  struct ServerClock : SetClock {
    using SetClock::SetClock;
    void Confirm(std::function<void(bool)> onAnswer) override { onAnswer(isThere); }
    bool isThere = true;
  };
  static constexpr const char* ThreeCrystals = R"("genericReward": {"Item": {"$item": "Crystal"}, "Quantity": 3})";
  static TestGameEvent SeasonEvent(int64_t id, TimeSpan left, const std::string& firstPrize) {
    TestGameEvent event(id);
    event.Set("endDate", (DateTime::UtcNow() + left).IsoText());
    event.values["content"] = ConfigWithItems(Json::Parse(
        R"({"eventType": "RelicTrails", "title": "", "description": "", "popup_id": "", "skipCost": 4, "thresholds": {
              "b": {"RequiredCoins": 20, "IsMilestone": true, "Order": 2,
                    "genericReward": {"Item": {"$item": "Crystal"}, "Quantity": 5}},
              "a": {"RequiredCoins": 10, "IsMilestone": false, "Order": 1, )" +
        firstPrize + "}}}"));
    return event;
  }

  explicit Seasons(const std::string& firstPrize = ThreeCrystals)
      : host({SeasonEvent(7, 1h, firstPrize), SeasonEvent(8, 48h, firstPrize)},
             {InventoryModule(), LootBoxesModule(), PlayerCustomizationModule(), OutfitRewardScreenModule()}) {
    CustomizationConfigInstaller wardrobe;
    FieldReader reader;
    FieldTypeOf<CustomizationConfig>().read(&wardrobe.Config,
                                            Json::Parse(R"({"Categories": [{"Id": "Clothes", "Items": [
                          {"id": "Gown", "availableForGender": "Both", "isGrantedByDefault": false},
                          {"id": "Cloak", "availableForGender": "Both", "isGrantedByDefault": false}]}]})"),
                                            reader);
    Install(wardrobe, project);
    project.Rebind<IPlayerProfileManager>().Instance(profile);
    project.Rebind<IPopupViewManager>().Instance(popups);
    project.Rebind<IGenericRewardScreenManager>().Instance(screen);
    project.Rebind<ITimeManager>().Instance(clock);
    Device::Current().utcNow = [clock = clock] { return clock->now; };
    project.Bind<IAssetsManagerAsync>().To<NoAssets>();
    project.Bind<IRepository<SeasonEntityWithThresholds>>().To<Tutorial>();
    project.Bind<SeasonDataMapper>().ToSelf();
    project.Bind<RelicTrailsRewardManager>().ToSelf().Single();
    crystals = Amount(Crystal);
  }
  // Again: as after a kill.
  void Begin() {
    events = nullptr;
    project.Rebind<RelicTrailsManager>().ToSelf().Single();
    seasons = project.Get<RelicTrailsManager>();
    events = project.Make<RelicTrailsGameEventManager>();
    events->Initialize();
  }
  void BeginAfterTheTutorial() {
    Progress().IsTutorialCompleted = true;
    Begin();
  }
  void Wait(TimeSpan time = 1s) {
    clock->now = clock->now + time;
    host.game.Steps(11, 0.1);
  }

  RelicTrailsPlayerProfile& Progress() { return *profile->GetOrEmpty<RelicTrailsPlayerProfile>(); }
  int64_t Running() { return seasons->PrepareAndGetSeasonData() ? seasons->PrepareAndGetSeasonData()->EventId : 0; }
  static int Amount(const Guid& item) { return QVInventory::GetItemAmount(QVInventoryItems::GetItemById(item), ""); }
  int Won() { return Amount(Crystal) - crystals; }
  void Earn(int coins) { project.Get<IItemsManager>()->GrantItem({Coin, coins}, ""); }
  void Claim() {
    seasons->OnClaimCurrentReward({});
    seasons->OnClaimCurrentReward({});  // a double tap
  }
  void CloseScreen() {
    Call(std::exchange(screen->close, nullptr));
    Wait();
  }
  bool ConfirmSkip(size_t dialogue) {
    struct Dialogue final : PopupWith<TierSkipPopupData> {};
    auto& popup = host.game.world.Create("Dialogue").Add<Dialogue>();
    popup.Init(popups->opened.at(dialogue));
    return popup.Data().OnSkipConfirmed();
  }

  ProjectWithEvents host;
  Container& project = host.game.project;
  const Guid Coin = QVInventoryItemsGenerated::Coin()->Id, Crystal = QVInventoryItemsGenerated::Crystal()->Id;
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  const std::shared_ptr<NotedPopups> popups = std::make_shared<NotedPopups>();
  const std::shared_ptr<Screen> screen = std::make_shared<Screen>();
  const std::shared_ptr<ServerClock> clock = std::make_shared<ServerClock>(DateTime::UtcNow());
  std::shared_ptr<RelicTrailsManager> seasons;
  std::shared_ptr<RelicTrailsGameEventManager> events;
  int crystals = 0;
};

TEST_F(Seasons, PayEachTierOnceAndEndWithTheLastAlsoAfterAKill) {
  clock->isThere = false;
  Begin();
  Earn(30);
  EXPECT_TRUE(seasons->IsTutorialCondition());
  Claim();
  EXPECT_EQ(Won(), 3);
  CloseScreen();
  Claim();
  EXPECT_EQ(Won(), 8);
  Wait();
  EXPECT_FALSE(Progress().IsTutorialCompleted) << "its last reward is still on the screen";

  auto& goods = SdkRuntime::Required().Get<InventoryController>();
  const auto known = goods.ServerInventory();
  goods.MarkOutdated();  // as in a new install that gets the progress first
  Begin();
  EXPECT_FALSE(Progress().IsTutorialCompleted) << "nobody knows how many coins it has to take";
  goods.SetServerInventory(known, InventoryUpdateEventMode::NonRaise);
  Wait();
  EXPECT_TRUE(Progress().IsTutorialCompleted);
  EXPECT_EQ(Amount(Coin), 0);
  EXPECT_EQ(Progress().ActiveGameEventId, 7);
  EXPECT_EQ(Progress().LastCompletedThreshold, -1);
  Claim();
  EXPECT_EQ(Won(), 8);
}

TEST_F(Seasons, ThatWerePlayedToTheirEndDoNotBeginAgainInANewInstall) {
  Progress().CompletedGameEvents = {7};
  BeginAfterTheTutorial();
  EXPECT_EQ(Progress().ActiveGameEventId, 8);
  EXPECT_EQ(QVGameEvents::GameEvents().size(), 1u);

  Earn(30);
  for (int tier = 0; tier < 2; ++tier) {
    Claim();
    CloseScreen();
  }
  EXPECT_EQ(Progress().ActiveGameEventId, -1);
  EXPECT_THAT(Progress().CompletedGameEvents, ElementsAre(7, 8));
}

TEST_F(Seasons, OfTwoCopiesGoOnWithWhatEitherHasWon) {
  struct Way {
    int64_t event = -1;
    int lastTier = -1, virtualCoins = 0;
    std::vector<int64_t> completed;
    int lastDay = 1;
    bool operator==(const Way&) const = default;
  };
  const auto copy = [](const Way& way) {
    RelicTrailsPlayerProfile copy;
    copy.IsTutorialCompleted = true;
    copy.ActiveGameEventId = way.event;
    copy.LastCompletedThreshold = way.lastTier;
    copy.VirtualCoins = way.virtualCoins;
    copy.CompletedGameEvents = way.completed;
    if (way.event >= 0) copy.Promise = {.Ends = DateTime(2030, 1, way.lastDay)};
    return copy;
  };
  const struct {
    Way one, other, merged;
  } rows[] = {{{7, 3, 0}, {7, 1, 20}, {7, 3, 20}},
              {{7, 3, 20}, {8, 0, 0, {7}}, {8, 0, 0, {7}}},
              {{8, 3, 20, {}, 9}, {7, 0, 0, {8}}, {7, 0, 0, {8}}},
              {{7, 3, 20}, {-1, -1, 0, {7}}, {-1, -1, 0, {7}}}};
  for (const auto& row : rows)
    for (const auto& [ours, theirs] : {std::pair(row.one, row.other), std::pair(row.other, row.one)}) {
      RelicTrailsPlayerProfile merged = copy(ours);
      merged.Merge(copy(theirs));
      const auto days = merged.Promise ? (merged.Promise->Ends - DateTime(2030, 1, 1)) / std::chrono::days(1) : 0;
      EXPECT_EQ((Way{merged.ActiveGameEventId, merged.LastCompletedThreshold, merged.VirtualCoins,
                     merged.CompletedGameEvents, static_cast<int>(days) + 1}),
                row.merged);
    }
  RelicTrailsPlayerProfile merged = copy({7, 3, 20});
  merged.Merge(copy({8, 0, 0}));
  EXPECT_TRUE(merged.Find(7) && merged.Find(8)) << "neither is lost when each device has begun another";
}

TEST_F(Seasons, ThatHaveGrownKeepWhatIsWonOfTheirNewTiers) {
  BeginAfterTheTutorial();
  Earn(60);
  RelicTrailsPlayerProfile other = Progress();
  ++other.Promise->Version;
  other.Promise->Season.Thresholds.push_back({"c", ThresholdGenericRewardEntity{Crystal, 7}, 30});
  other.LastCompletedThreshold = 1;
  other.ReachedThreshold = 2;
  Progress().Merge(other);
  QVApi::OnProfileUpdate().Fire();
  EXPECT_EQ(Running(), 7) << "though this device has yet to hear of the new tier";
  Wait(1h);
  EXPECT_EQ(Won(), 7);
  EXPECT_EQ(Running(), 8);
  EXPECT_EQ(Amount(Coin), 0);
}

TEST_F(Seasons, OweWhatOnlyANewerVersionOfTheGameKnows) {
  Progress().Owed = {
      {SeasonClaim(6, "prize", 0), "Pears", {.RewardEntity = ThresholdGenericRewardEntity{Guid::New(), 3}}}};
  BeginAfterTheTutorial();
  EXPECT_EQ(Progress().Owed.size(), 1u);
  EXPECT_FALSE(profile->GetOrEmpty<ClaimsPlayerProfile>()->Counts(SeasonClaim(6, "prize", 0))) << "for its own device";
}

TEST_F(Seasons, LeaveTheirCoinsToTheNextWhenNobodyKnowsThem) {
  Progress().ActiveGameEventId = 99;
  Earn(12);
  BeginAfterTheTutorial();
  EXPECT_EQ(Running(), 7);
  EXPECT_EQ(seasons->GetCoinsAmount(), 12);
}

TEST_F(Seasons, OweAPrizeUntilItsBoxIsKnown) {
  struct Boxes : ILootBoxManager {
    std::optional<std::string> TryGetLootBoxNameById(const std::string& id) override {
      return areKnown ? std::optional(id) : std::nullopt;
    }
    std::optional<OnlyItem> GetOnlyItem(const std::string&) override { return {}; }
    Items OpenLootBox(const std::string&, std::optional<int>) override { return areKnown ? content : Items(); }
    Items content;
    bool areKnown = false;
  };
  const auto boxes = std::make_shared<Boxes>();
  boxes->content = {{Crystal, 6}};
  project.Rebind<ILootBoxManager>().Instance(boxes);
  Progress().Owed = {{SeasonClaim(6, "prize", 0), "Pears", {.RewardEntity = ThresholdLootBoxRewardEntity{"PearBox"}}}};
  BeginAfterTheTutorial();
  Wait();
  EXPECT_EQ(Won(), 0);
  boxes->areKnown = true;
  Wait(2s);
  EXPECT_EQ(Won(), 6);
}

TEST_F(Seasons, AreOverAtTheirTimeAndForGoodOnceTheServerSaysSo) {
  BeginAfterTheTutorial();
  Earn(12);
  clock->isThere = false;
  Wait(24h * 365);
  EXPECT_EQ(Running(), 0);
  EXPECT_EQ(Won(), 3) << "what was reached is paid at once";
  project.Get<SignalBus>()->Fire(OnRegionsEnteredSignal{});
  EXPECT_TRUE(screen->close) << "and the player sees it on the map";
  CloseScreen();
  Begin();
  EXPECT_EQ(Amount(Coin), 12);
  Wait(-24h * 365);
  EXPECT_EQ(Running(), 7) << "the clock was wrong";

  Wait(1h);
  EXPECT_EQ(Running(), 8);
  Earn(4);
  EXPECT_EQ(seasons->GetCoinsAmount(), 4);
  clock->isThere = true;
  Wait();
  EXPECT_EQ(Running(), 8);
  EXPECT_EQ(Amount(Coin), 4) << "they are those of the next season";
  EXPECT_THAT(Progress().CompletedGameEvents, ElementsAre(7));
  EXPECT_EQ(Won(), 3);
}

TEST_F(Seasons, ThatBeganTooEarlyKeepWhatIsTheirsWhileTheOneBeforeGoesOn) {
  BeginAfterTheTutorial();
  Earn(12);
  clock->isThere = false;
  Wait(1h);
  Earn(14);
  Claim();
  CloseScreen();
  EXPECT_EQ(Won(), 3 + 3);
  Wait(-1h);
  EXPECT_EQ(Running(), 7);
  EXPECT_EQ(seasons->GetCoinsAmount(), 12);
  Earn(18);
  Claim();
  CloseScreen();
  EXPECT_EQ(Won(), 3 + 3 + 5);

  EXPECT_EQ(Running(), 8);
  clock->isThere = true;
  Wait();
  EXPECT_EQ(Amount(Coin), 14);
  EXPECT_EQ(Progress().LastCompletedThreshold, 0);
}

TEST_F(Seasons, KeepTheirPromiseWhateverBecomesOfTheirEvent) {
  BeginAfterTheTutorial();
  Earn(10);
  events = nullptr;
  QVGameEvents::GameEvents().at(0).FinishAndRemove();
  Begin();
  EXPECT_EQ(Running(), 7);
  Claim();
  CloseScreen();
  EXPECT_EQ(Won(), 3);
  Earn(20);
  Wait(1h);
  EXPECT_EQ(Won(), 8);
  EXPECT_EQ(Running(), 8);
  EXPECT_EQ(Amount(Coin), 0);
}

TEST_F(Seasons, EndWithTheirEvent) {
  BeginAfterTheTutorial();
  Earn(30);
  QVGameEvents::GameEvents().at(0).Finish();
  Wait();
  EXPECT_EQ(Won(), 8);
  EXPECT_EQ(Running(), 8);
}

TEST_F(Seasons, ThatBeganBeforeTheirPromisesWereKeptArePaidToo) {
  Progress().ActiveGameEventId = 7;
  Earn(12);
  QVGameEvents::GameEvents().at(0).Finish();
  BeginAfterTheTutorial();
  EXPECT_EQ(Won(), 3);
  EXPECT_EQ(Running(), 8);
  EXPECT_EQ(Amount(Coin), 0);
}

TEST_F(Seasons, ThatCannotBeReadForAWhileWait) {
  struct WithoutCrystals : IInventoryItemsInfoManager {
    std::vector<ItemInformation> GetAllAvailableItems() override { return all->GetAllAvailableItems(); }
    std::optional<ItemInformation> GetItemById(const Guid& id) override {
      auto item = all->GetItemById(id);
      return item && item->Name != "Crystal" ? item : std::nullopt;
    }
    std::optional<ItemInformation> GetItemByName(const std::string& name) override { return all->GetItemByName(name); }
    std::shared_ptr<IInventoryItemsInfoManager> all;
  };
  BeginAfterTheTutorial();
  Earn(30);
  Claim();
  CloseScreen();
  const auto changed = std::make_shared<WithoutCrystals>();
  changed->all = project.Get<IInventoryItemsInfoManager>();
  project.Rebind<IInventoryItemsInfoManager>().Instance(changed);
  Begin();
  EXPECT_EQ(Running(), 0);

  project.Rebind<IInventoryItemsInfoManager>().Instance(changed->all);
  Begin();
  EXPECT_EQ(Running(), 7);
  Claim();
  EXPECT_EQ(Won(), 8);
}

TEST_F(Seasons, GoOnInTheWindowThatShowsThem) {
  BeginAfterTheTutorial();
  const Season shown = seasons->PrepareAndGetSeasonData();
  Progress().LastCompletedThreshold = 0;
  QVApi::OnProfileUpdate().Fire();
  Earn(15);
  EXPECT_EQ(shown->ThresholdProgress, 5);
  Wait(1h);
  EXPECT_TRUE(shown->IsClosed);
}

TEST_F(Seasons, FollowAProgressThatComesFromTheBackend) {
  Begin();
  Progress().IsTutorialCompleted = true;
  Progress().ActiveGameEventId = 8;
  Progress().LastCompletedThreshold = 0;
  QVApi::OnProfileUpdate().Fire();
  Earn(10);
  Claim();
  EXPECT_EQ(Won(), 0);
  EXPECT_EQ(Running(), 8);

  Earn(20);
  Progress() = {};
  Progress().IsTutorialCompleted = true;
  Progress().CompletedGameEvents = {7, 8};
  QVApi::OnProfileUpdate().Fire();
  Claim();
  EXPECT_EQ(Won(), 0) << "it was ended elsewhere";
}

TEST_F(Seasons, SellASkipOnceAndNotWhatIsReached) {
  BeginAfterTheTutorial();
  project.Get<IItemsManager>()->DisposeItem({Crystal, crystals}, "");
  Earn(7);
  for (int tap = 0; tap < 2; ++tap) seasons->OnSkip(0, {});
  EXPECT_FALSE(ConfirmSkip(0)) << "too few crystals";
  project.Get<IItemsManager>()->GrantItem({Crystal, 9}, "");
  EXPECT_TRUE(ConfirmSkip(0));
  EXPECT_TRUE(ConfirmSkip(1));
  EXPECT_EQ(Amount(Crystal), 5);
  EXPECT_EQ(Progress().VirtualCoins, 10);
  EXPECT_EQ(seasons->PrepareAndGetSeasonData()->ThresholdProgress, 7);

  seasons->OnSkip(1, {});
  Wait(1h);
  EXPECT_EQ(Running(), 8);
  EXPECT_TRUE(ConfirmSkip(2)) << "of a season that is over by now";
  EXPECT_EQ(Amount(Crystal), 5 + 3);
  EXPECT_EQ(Progress().VirtualCoins, 0);
}

TEST_F(Seasons, GiveWhatIsPaidForAlsoWhenCoinsWereLost) {
  Begin();
  Earn(14);
  Claim();
  CloseScreen();
  project.Get<IItemsManager>()->DisposeItem({Coin, 12}, "");
  project.Get<IItemsManager>()->GrantItem({Crystal, 4}, "");
  EXPECT_EQ(seasons->PrepareAndGetSeasonData()->ThresholdProgress, 0);
  seasons->OnSkip(1, {});
  EXPECT_TRUE(ConfirmSkip(0));
  Claim();
  EXPECT_EQ(Won(), 3 + 5);
}

TEST_F(Seasons, KeepWhatIsReachedWhenTheirTiersAreRaised) {
  BeginAfterTheTutorial();
  Earn(12);
  RelicTrailsPlayerProfile other = Progress();
  ++other.Promise->Version;
  for (ThresholdEntity& tier : other.Promise->Season.Thresholds) tier.RequiredCoins += 5;
  other.ReachedThreshold = -1;
  Progress().Merge(other);
  QVApi::OnProfileUpdate().Fire();
  seasons->OnSkip(0, {});
  EXPECT_TRUE(ConfirmSkip(0));
  EXPECT_EQ(Won(), 0) << "nobody pays for what is reached";
  Claim();
  EXPECT_EQ(Won(), 3);
  EXPECT_EQ(seasons->PrepareAndGetSeasonData()->ThresholdProgress, 2);
}

TEST_F(Seasons, PayWhatWasReachedOnADeviceThatComesBackLate) {
  BeginAfterTheTutorial();
  Earn(12);
  RelicTrailsPlayerProfile other;
  other.IsTutorialCompleted = true;
  other.CompletedGameEvents = {7};
  Progress().Merge(other);
  for (int time = 0; time < 2; ++time) {
    QVApi::OnProfileUpdate().Fire();
    EXPECT_EQ(Won(), 3);
    EXPECT_EQ(Running(), 8);
    Progress().Owed.push_back({SeasonClaim(7, "prize", 0)});  // as a third copy would tell
  }
}

struct SeasonsOfClothes : Seasons {
  static std::string Outfit(const std::string& item, const std::string& otherwise) {
    const std::string piece = R"({"Category": "Clothes", "Title": "", "Item": ")" + item + "\"}";
    return R"("outfitReward": {"Female": )" + piece + R"(, "Male": )" + piece + R"(}, "otherwise": {)" + otherwise +
           '}';
  }
  SeasonsOfClothes() : Seasons(Outfit("Gown", Outfit("Cloak", ThreeCrystals))) {}

  std::string FirstPrize() {
    const auto& tier = seasons->PrepareAndGetSeasonData()->ThresholdsData.at(0).ThresholdEntity;
    const auto* const outfit = std::get_if<ThresholdOutfitRewardEntity>(&tier.RewardEntity);
    return outfit ? outfit->FemaleItem.ItemId : "crystals";
  }
};

TEST_F(SeasonsOfClothes, PromiseWhatThePlayerLacks) {
  clock->isThere = false;
  BeginAfterTheTutorial();
  EXPECT_EQ(FirstPrize(), "Gown");
  Earn(10);
  Wait(1h);
  EXPECT_EQ(Running(), 8);
  EXPECT_EQ(FirstPrize(), "Cloak") << "the season before has just paid the other";
  Earn(10);
  Claim();
  QVApi::OnProfileUpdate().Fire();
  EXPECT_EQ(FirstPrize(), "Cloak") << "as it was claimed";

  Progress() = {};
  BeginAfterTheTutorial();
  EXPECT_EQ(FirstPrize(), "crystals");
}

TEST_F(Seasons, AreOffWithoutCoinsInTheCatalogue) {
  project.Rebind<IInventoryItemsInfoManager>().To<PlaceholderInventoryManager>();
  EXPECT_THROW(Begin(), std::invalid_argument);
  Earn(5);
  EXPECT_TRUE(HudMeterData(seasons->PrepareAndGetSeasonData(), seasons->GetCoinsAmount()).NoEvent);
}

}  // namespace
}  // namespace lumora
