// The player goes every road on which goods change hands, with a double tap on each button that pays. Then the game is
// started again from what a death at each write would have left: price, goods and the marks in the profile have changed
// together, or not at all, and the server has what the device shows.
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/module_frame/bindings.h"
#include "modules/chests/chests_profile.h"
#include "modules/customization/player_profile.h"
#include "modules/customization_shop/customization_manager.h"
#include "modules/event_levels/event_levels.h"
#include "modules/level_progress/game_level_manager.h"
#include "modules/lives/lives_player_profile.h"
#include "modules/mission_rewards/received_rewards.h"
#include "modules/puzzle/buy_booster_popup.h"
#include "modules/relic_trails/relic_trails_profile.h"
#include "modules/time_bonus/time_bonus_player_profile.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "story/map/objects/object_profile.h"
#include "story/missions/progress/story_profile.h"
#include "tests/kills/killed_player.h"
#include "tests/players/shell_player.h"
#include "tests/runs/live_desk.h"

namespace lumora {
namespace {

class Kills : public KilledPlayer {
 protected:
  struct Road {
    std::string name;
    std::function<void()> prepare, go, leave;
    std::function<Look()> look;  // one part may change before the other, but each as a whole
    int transactions = 1;        // of the inventory
  };

  Kills() { StartAnew(); }

  // The first start fetches what is published, the next one shows it.
  void Publish(const std::string& event, const std::function<void(Json&)>& change) {
    Quit();
    const LiveDesk desk(folder.path);
    const auto edit = [&](const std::string& file, const std::function<void(Json&)>& change) {
      Json source = Json::Parse(ReadFile("content/live/" + file).value());
      change(source);
      desk.Write(file, source.Write());
    };
    desk.Withdraw("events/lantern_regatta.json");  // either of two seasons may come first
    edit("events/" + event, change);
    for (const char* level : {"levels/picnic_1.json", "levels/picnic_2.json"})
      edit(level, [](Json& level) { level["moves"] = 90; });
    desk.Publish(Device::Current().utcNow());
    Start();
    player->See("Let's go!");
    const auto events = std::distance(std::filesystem::directory_iterator(folder.path / "live/events"), {});
    PlayUntil([=] { return std::ssize(QVGameEvents::PreparingGameEvents()) == events; });
    Quit();
    Start();
  }

  // A season that is over ends for good once the server has said so. Its coins are still there, but count no more.
  Look SeasonAndGoods() {
    const RelicTrailsPlayerProfile& season = *PartOf<RelicTrailsPlayerProfile>();
    const auto over = season.CompletedGameEvents.size() + season.IsTutorialCompleted + season.Aside.size();
    const int coins = Get<IInventoryManager>()->AmountOf(Items::Coin_Id);
    int left = coins;
    for (const SeasonWay& way : season.Aside) left -= way.KeptCoins();
    return {Replace(Goods(), std::to_string(coins) + " Coin, ", "") + std::to_string(left) + " coins, " +
            std::to_string(over) + " over, tier " + std::to_string(season.LastCompletedThreshold) + ", skipped " +
            std::to_string(season.VirtualCoins) + JsonDotNetSerializer.Serialize(*PartOf<GrantedItemsPlayerProfile>())};
  }
  void WinLevel() {
    player->Play(Player::Skill::Attentive);
    player->SeePopup("WinPopup");
  }
  void GoBackToMap() {
    TapTwice("Continue");
    map->Listen();
  }

  // --- the kills
  void Go(Road road) {
    SCOPED_TRACE(road.name);
    road.prepare();
    Get<IPlayerProfileManager>()->Save();
    Drain();
    const Look before = road.look();
    const size_t transactions = Get<IItemsManager>()->TransactionEntities().size();
    KeepRemains(true);
    road.go();
    player->Wait(0.5);
    std::deque<Remains> left = KeepRemains(false);
    EXPECT_EQ(Get<IItemsManager>()->TransactionEntities().size(), transactions + road.transactions);
    road.leave();
    Drain();
    const Look after = road.look();
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NE(before[i], after[i]);
    std::printf("%s: %zu points\n", road.name.c_str(), left.size());
    gone.push_back({std::move(road), before, after, std::move(left)});
  }
  void StartAgainAfterEach() {
    Quit();
    for (const Gone& way : gone)
      for (const Remains& remains : way.remains) StartAgain(way, remains);
  }

 private:
  struct Gone {
    Road road;
    Look before, after;
    std::deque<Remains> remains;
  };
  void StartAgain(const Gone& way, const Remains& left) {
    SCOPED_TRACE(way.road.name + ", killed after " + left.point);
    Begin(left.folder.path, false);
    const Look now = way.road.look();
    const auto last = std::ranges::find(way.remains.rbegin(), way.remains.rend(), false, &Remains::isByPowerCut);
    const bool isWhole = &left == &*last;
    for (size_t i = 0; i < now.size(); ++i)
      EXPECT_THAT(now[i], testing::AnyOf(way.after[i], isWhole ? way.after[i] : way.before[i]));
    for (const auto& item : QVInventoryItems::GetAllAvailableItems()) Owned(*item);
    End();
    if (!left.isByPowerCut) return;
    // What was just downloaded comes again.
    for (const std::string& error : TakeErrors()) EXPECT_THAT(error, testing::HasSubstr("Can't load bundle"));
  }

  std::deque<Gone> gone;
};

TEST_F(Kills, InTheShop) {
  const auto thank = [this] {
    player->Tap("Lovely!");
    player->SeePopup("ShopView");
  };
  Go({.name = "an offer for crystals",
      .prepare =
          [this] {
            player->Tap("PremiumCurrency");
            player->SeePopup("ShopView");
          },
      .go = [this] { TapTwice("15"); },
      .leave = thank,
      .look = GoodsAnd<>()});
  Go({.name = "a purchase for money",
      .prepare = [] {},
      .go =
          [this] {
            TapTwice("1.99 USD");
            player->SeePopup("ShopPurchaseSuccess");
          },
      .leave = thank,
      .look = GoodsAnd<>()});
  StartAgainAfterEach();
}

// Whoever was not thanked for what he has paid is thanked at the next start.
TEST_F(Kills, BetweenPaymentAndThanks) {
  const auto onThanks = [this](const std::function<void()>& act) {
    return Get<SignalBus>()->On<OnHardCurrencyPurchaseSuccessSignal>([=](auto&) { act(); });
  };
  player->Tap("PremiumCurrency");
  Drain();
  KeepRemains(true);
  std::deque<Remains> left;
  Subscription listening = onThanks([&] { left = KeepRemains(false); });
  player->Tap("1.99 USD");
  player->SeePopup("ShopPurchaseSuccess");
  Quit();
  int paid = 0;
  for (const Remains& remains : left) {
    SCOPED_TRACE("killed after " + remains.point);
    Begin(remains.folder.path, false);
    int thanks = 0;
    listening = onThanks([&] { ++thanks; });
    Get<SignalBus>()->Fire(OnPreloaderCompletePopupClosedSignal{});
    EXPECT_EQ(Owned(*Items::Crystal()), 220 + 50 * thanks);
    paid += thanks;
    End();
  }
  EXPECT_GT(paid, 1);
}

// It is unlocked wherever the goods of its package are.
TEST_F(Kills, BetweenPaymentAndLook) {
  const auto looks = [this] {
    Container& project = *game->world.PersistentScene().container;
    return project.Get<Container>("CustomizationModuleSubContainer")->Get<CustomizationManager>();
  };
  Drain();
  KeepRemains(true);
  looks()->BuyCustomization("smiling_lantern", {});
  player->Wait(1);
  const std::deque<Remains> left = KeepRemains(false);
  EXPECT_THAT(looks()->GetAllUnlocked(), testing::SizeIs(1));
  Quit();
  int paid = 0;
  for (const Remains& remains : left) {
    SCOPED_TRACE("killed after " + remains.point);
    Begin(remains.folder.path, false);
    const int unlocked = static_cast<int>(looks()->GetAllUnlocked().size());
    EXPECT_EQ(Owned(*Items::Crystal()), 220 + 200 * unlocked);
    paid += unlocked;
    End();
  }
  EXPECT_GT(paid, 1);
}

TEST_F(Kills, InALevel) {
  const auto wonLevels = GoodsAnd<GameFieldPlayerProfile>();
  Go({.name = "a level that is won as soon as its window says so",
      .prepare = [this] { player->Tap("Level 1"); },
      .go = [this] { WinLevel(); },
      .leave = [this] { GoBackToMap(); },
      .look = [=, this] {  // the reminder of new lives goes once the server has answered
        return Look{wonLevels()[0] + std::to_string(PartOf<LivesPlayerProfile>()->Lives->CurrentLives)};
      }});
  Go({.name = "more moves",
      .prepare =
          [this] {
            player->Tap("Level 2");
            player->Play(Player::Skill::Hopeless);
            player->SeePopup("OOMPopup");
          },
      .go = [this] { TapTwice("Play on"); },
      .leave = [this] { player->SeeNoPopup(); },
      .look = GoodsAnd<>()});
  Go({.name = "boosters for crystals",
      .prepare =
          [this] {
            PopupOpener popups;
            const auto module = game->world.PersistentScene().container->Child();
            LoadFrom(*module, "zudader_module");
            module->Inject(popups);
            popups.Open<ZudaDerBuyPregameBoosterPopupView>(
                {Items::RocketPreGameBooster_Id, Get<IRepository<BoosterConfigEntity>>()->GetAll()});
          },
      .go = [this] { TapTwice("Buy"); },
      .leave = [this] { player->SeeNoPopup(); },
      .look = GoodsAnd<>()});
  Go({.name = "boosters taken into a level",
      .prepare =
          [this] {
            for (int level = 2; level < 8; ++level)  // the first with boosters
              Get<ILevelManager>()->CompleteLevel(Get<ILevelManager>()->GetCurrentLevel());
            Quit();
            Start();
            map->Arrive();
            player->Tap("Level 8");
            player->SeePopup("PregameBoosterPopup");
            for (const char* const booster : {"Rocket", "PlusThreeMoves"}) player->Tap(booster);
          },
      .go = [this] { TapTwice("Play"); },
      .leave = [this] { player->SeeNoPopup(); },
      .look = GoodsAnd<>(),
      .transactions = 2});
  StartAgainAfterEach();
}

TEST_F(Kills, WithChests) {
  const auto win = [this](const std::string& kind) {
    std::vector<AddChestSuccess> added;
    std::vector<AddChestFailed> failed;
    Get<IChestsManager>()->AddChests({{kind, false}}, added, failed);
    for (const AddChestFailed& chest : failed) Get<IChestsManager>()->TryOpenChestOutsideSlot(chest.Id, {});
  };
  const auto open = [this] {
    player->Until([this]() -> std::string {
      if (player->CanRead("Tap to open!")) player->TapBeside();  // or the second tap was this one
      return player->CanTap("Skip") ? "" : "no card shows";
    });
    player->Tap("Skip");
    player->See("Tap to continue");
    player->Wait(1);
    player->TapBeside();
    player->SeeNoPopup();
    player->Wait(3);  // until all has flown to its counter
  };
  const auto look = GoodsAnd<ChestsPlayerProfileState>();
  Go({.name = "a chest opened by time",
      .prepare =
          [=, this] {
            win("BronzeChest");
            player->Tap("Bronze chest");
            player->Tap("Start");
            player->Wait(1);
            Pass(std::chrono::hours(1));
          },
      .go = [this] { TapTwice("Open!"); },
      .leave = open,
      .look = look});
  Go({.name = "a chest opened early",
      .prepare =
          [=, this] {
            win("BronzeChest");
            player->Tap("Bronze chest");
          },
      .go = [this] { TapTwice("Open now"); },
      .leave = open,
      .look = look});
  Go({.name = "a chest without a slot",
      .prepare =
          [=, this] {
            for (const char* kind : {"BronzeChest", "BronzeChest", "SilverChest"}) win(kind);
            player->SeePopup("NotEnoughSlots");
          },
      .go = [this] { TapTwice("Buy"); },
      .leave = open,
      .look = look});
  StartAgainAfterEach();
}

TEST_F(Kills, InTheStory) {
  const auto progress = [this] {
    std::string text = Goods();
    for (const std::string& mission : PartOf<StoryProgressPlayerProfile>()->CompletedMissions) text += mission + ' ';
    for (const NpcModelEntity& person : PartOf<StoryProgressPlayerProfile>()->NpcModels) text += person.NpcID + ' ';
    for (const MapObjectEntity& object : PartOf<MapObjectProgressPlayerProfile>()->mapObjectEntities)
      text += object.ObjectId + ':' + object.UpgradeId + ' ';
    for (const auto& [id, info] : PartOf<ReceivedRewardsPlayerProfile>()->ProcessedRewards)
      if (info.ItemsGranted) text += "reward " + id + ' ';
    return text;
  };
  const auto chests = [this] {
    std::string text = JsonDotNetSerializer.Serialize(*PartOf<ChestsPlayerProfileState>());
    for (const auto& [id, info] : PartOf<ReceivedRewardsPlayerProfile>()->ProcessedRewards)
      if (info.ChestsGranted) text += "chests " + id + ' ';
    return text;
  };
  const auto play = [this](const std::string& mission) {
    return [=, this] {
      TouchTwice(map->PlaceOfBubble(mission));
      map->SeeMissionThrough();
    };
  };
  const auto tickets = [this] { return Get<IInventoryManager>()->AmountOf(Items::ShellGame_Id); };
  Go({.name = "a mini-game, whose ticket is spent when it begins",
      .prepare =
          [this] {
            Get<IItemsManager>()->GrantItem({Items::ShellGame_Id, 1}, "");
            map->TapBubble("r01_m02");
            map->Listen("Can you find them again?");
          },
      .go =
          [this] {
            ShellPlayer(*player, game->world).Win();
            player->SeePopup("win_popup");
          },
      .leave =
          [this] {
            player->Tap("Continue");
            map->Listen();
          },
      .look =
          [=, this] {
            return Look{std::to_string(tickets()), Replace(Goods(), "1 ShellGame, ", "")};
          },
      .transactions = 2});
  Go({.name = "a mission with its cost, looks and reward",
      .prepare = [] {},
      .go = play("r01_m03"),
      .leave = [] {},
      .look = [=] { return Look{progress()}; },
      .transactions = 2});
  Go({.name = "a mission that gives a chest",
      .prepare = [this] { map->PlayMission("r01_m04"); },
      .go = play("r01_m05"),
      .leave = [] {},
      .look =
          [=] {
            return Look{progress(), chests()};
          }});
  StartAgainAfterEach();
}

TEST_F(Kills, AlongASeason) {
  const auto look = [this] { return SeasonAndGoods(); };
  const auto seeReward = [this] {
    player->SeePopup("RewardScreenPopup");
    player->Wait(2);
    player->Tap("Tap to continue");
    player->SeePopup("RelicTrail_FTUE");
    player->Wait(1);
  };
  const auto claim = [this] { TapTwice("Claim"); };
  const auto claimAnother = [=](const std::string& name) {
    return Road{.name = name, .prepare = [] {}, .go = claim, .leave = seeReward, .look = look};
  };
  Go({.name = "a box of a season",
      .prepare =
          [=, this] {
            Get<IItemsManager>()->GrantItem({Items::Coin_Id, 150}, "");
            player->Tap("RelicTrail_HudMeter");
            player->SeePopup("RelicTrail_FTUE");
          },
      .go = claim,
      .leave = seeReward,
      .look = look});
  Go(claimAnother("boosters of a season"));
  Go(claimAnother("another box of a season"));
  Go({.name = "a tier that is skipped",
      .prepare =
          [this] {
            player->Tap("Skip");
            player->SeePopup("RelicTrail_SkipTierPopup");
          },
      .go = [this] { TapTwice("Buy"); },
      .leave = [this] { player->SeePopup("RelicTrail_FTUE"); },
      .look = look});
  // Whoever has the clothes has ended the season, at the latest with the next start. Putting them on is another matter.
  Go({.name = "clothes of a season, and its end",
      .prepare =
          [=] {
            claim();
            seeReward();
          },
      .go =
          [=, this] {
            claim();
            player->SeePopup("OutfitScreenPopup");
            player->Wait(2);
            TapTwice("Put it on");
            player->Wait(3);
          },
      .leave = [] {},
      .look =
          [=, this] {
            return Look{Replace(look()[0], R"("IsNew":true)", R"("IsNew":false)"),
                        *PartOf<PlayerCustomizationPlayerProfile>()->AppliedItems.Find("Clothes")};
          },
      .transactions = 1});
  StartAgainAfterEach();
}

TEST_F(Kills, WhenASeasonCloses) {
  PartOf<RelicTrailsPlayerProfile>()->End(-1);
  Get<IPlayerProfileManager>()->Save();
  Publish("harvest_season.json", [](Json&) {});
  map->Arrive();
  Go({.name = "two tiers that were reached",
      .prepare =
          [this] {
            Get<IItemsManager>()->GrantItem({Items::Coin_Id, 80}, "");
          },
      .go =
          [this] {
            Pass(std::chrono::days(31));
            player->Wait(2);
          },
      .leave = [] {},
      .look = [this] { return SeasonAndGoods(); },
      .transactions = 3});
  StartAgainAfterEach();
}

TEST_F(Kills, InTheLevelsOfAnEvent) {
  Publish("moonlight_picnic.json", [](Json& event) {
    event.Remove("mutations");
    event["content"]["levels"].Remove("level_3");
  });
  map->Arrive();
  player->Tap("Level 1");  // after which events of levels show
  WinLevel();
  GoBackToMap();
  const auto enter = [this] {
    player->Tap("EventLevels");
    player->Tap("Play");
  };
  const auto look = GoodsAnd<GameEventsWithLevelsPlayerProfile>();
  const auto lookAtEnd = [=, this] {
    const auto& events = PartOf<GameEventsWithLevelsPlayerProfile>()->GameEventsWithLevelsPlayerProfileEntity;
    const auto isPicnic = [](const QVGameEvent& event) { return event.Name() == "Moonlight Picnic"; };
    const bool isOver = std::ranges::none_of(QVGameEvents::GameEvents(), isPicnic);
    const bool isWon = events.size() == 1 && events[0].completedLevels.size() == 2;
    return Look{look()[0], !isOver ? "runs" : isWon ? "is over" : "was taken away"};
  };
  Go({.name = "a level of an event",
      .prepare = enter,
      .go = [this] { WinLevel(); },
      .leave = [this] { GoBackToMap(); },
      .look = look});
  Go({.name = "the last level of an event, and its end",
      .prepare = enter,
      .go =
          [this] {
            WinLevel();
            GoBackToMap();
          },
      .leave = [] {},
      .look = lookAtEnd});
  StartAgainAfterEach();
}

TEST_F(Kills, InASale) {
  Publish("market_day.json", [](Json& event) { event.Remove("who"); });
  Go({.name = "a package of a sale",
      .prepare =
          [this] {
            player->Tap("Let's go!");
            player->SeePopup("MarketDay");
          },
      .go =
          [this] {
            TapTwice("1.99 USD");
            player->SeePopup("ShopPurchaseSuccess");
          },
      .leave =
          [this] {
            player->Tap("Lovely!");
            EXPECT_EQ(Owned(*Items::Crystal()), 295);
          },
      .look = GoodsAnd<>(),
      .transactions = 0});
  StartAgainAfterEach();
}

TEST_F(Kills, WithAGiftOfTheDay) {
  Go({.name = "a gift",
      .prepare =
          [this] {
            player->Tap("TimeBonusdaily");
            player->SeePopup("TimeBonusAvailablePopup");
          },
      .go = [this] { TapTwice("Collect"); },
      .leave = [this] { player->Tap("Ok"); },
      .look = GoodsAnd<TimeBonusPlayerProfile>()});
  StartAgainAfterEach();
}

}  // namespace
}  // namespace lumora
