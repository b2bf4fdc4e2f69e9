/*
 * Plays the whole round of a mini-game against fakes, from the completed mission to the reward on
 * the map. The fakes append short marks to one string, news, so that a test can compare the order
 * of events across managers: "[ " and "] " for missions suspended and resumed, "@" for a loading
 * screen, "~" for music and "+" for a paid pool. News() and Errors() empty what they return, so
 * that an expectation covers what has happened since the last look.
 */
#include <gmock/gmock.h>

#include "framework/contracts/story.h"
#include "framework/silent_audio.h"
#include "modules/mini_games/mini_game_launcher.h"
#include "modules/mini_games/mini_game_reward_popup.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/testing.h"

namespace lumora {

ModuleLibrary InventoryModule();
ModuleLibrary MiniGamesModule();

namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

// A game of marbles. Whoever has a ticket plays it after a mission; a win pays 3 coins, a loss one.
struct MiniGames : testing::Test {
  struct Marbles : MiniGameType {
    std::string MiniGameSceneName() const override { return "Marbles"; }
  };
  struct Info : IMiniGameInfo {
    std::shared_ptr<lumora::MiniGameType> MiniGameType() override { return std::make_shared<Marbles>(); }
    std::string WinRewardConfigName() override { return "much"; }
    std::string LoseRewardConfigName() override { return "little"; }
    std::string GamePlayMusic() override { return "Rolling"; }
    std::string WinMusic() override { return "Hooray"; }
    std::string LoseMusic() override { return "Alas"; }
  };
  struct Game : IMiniGame {
    void MakeReadyToStart() override { ReadyToStart.Fire(); }
    void StartGame() override {}
  };
  struct Rewards : PaidPools {
    GrantRewardResults GetRewardsAndGain(const std::string& pool, int, bool lock) override {
      EXPECT_TRUE(lock) << "the counters wait for the reward screen";
      news->append("+" + pool + ' ');
      const BaseInventoryItemEntity coins{QVInventoryItemsGenerated::Coin_Id, pool == "much" ? 3 : 1};
      return {{coins}, std::make_shared<TransactionEntity>(Amounts(), Amounts(), Amounts(), Amounts()), extra};
    }
    using Amounts = TransactionEntity::Amounts;
    std::string* news = nullptr;
    // Further reward results beside the coins, for a test that wants something other than items
    // among them.
    RewardResults extra;
  };
  struct Screen : IGenericRewardScreenManager {
    void ShowRewards(const std::string&, const Items& items, Callback onClose, bool) override {
      shown.push_back(items);
      // Kept and not called, so that the test decides when the player has seen the rewards.
      close = std::move(onClose);
    }
    Callback close;
    std::vector<Items> shown;
  };
  struct Loading : ILoadingViewManager {
    void Show(const LoadingContextEntity& context, std::function<void(BasePopup*)> onOpen) override {
      // Passes an empty close callback on, so both forms leave the same mark.
      Show(context, onOpen, {});
    }
    void Show(const LoadingContextEntity& context, std::function<void(BasePopup*)>,
              std::function<void(BasePopup*)> onClose) override {
      news->append("@" + context.LoadingReason + ' ');
      close = std::move(onClose);
    }
    std::string* news = nullptr;
    std::function<void(BasePopup*)> close;
  };
  struct Music : SilentAudio {
    void FadeInMusic(const std::string& key, std::optional<float>) override { news->append("~" + key + ' '); }
    std::string* news = nullptr;
  };

  MiniGames() {
    InitSdk();
    project.Bind<IAssetsManagerAsync>().To<NoAssets>();
    // The fakes write into the fixture's string, which is declared before them and before the game
    // and so outlives both.
    rewards->news = loading->news = music->news = &news;
    project.Rebind<IRewardManager>().Instance(rewards);
    project.Rebind<IGenericRewardScreenManager>().Instance(screen);
    project.Rebind<ILoadingViewManager>().Instance(loading);
    project.Rebind<IPopupViewManager>().Instance(popups);
    project.Rebind<IAudioManager>().Instance(music);
    project.Rebind<IMissions>().To<LoneMission>().Single();
    suspensions = project.Get<SignalBus>()->On<SetMissionsSuspendedStateSignal>(
        [this](const auto& signal) { news += signal.IsSuspended ? "[ " : "] "; });
  }
  // Not part of the constructor, since one test needs a project without any mini-game.
  void OfferMarbles() { project.Bind<IMiniGameInfo>().To<Info>().Single(); }
  void GiveTickets(int count) { project.Get<IItemsManager>()->GrantItem({Ticket, count}, ""); }
  int Tickets() { return project.Get<IInventoryManager>()->AmountOf(Ticket); }
  void CompleteMission() { game.Fire(OnMissionNodeCompletedSignal{}); }
  void CloseLoadingScreen(const std::string& reason) {
    // The loading completes before the screen closes. The other way round, the missions would
    // resume before the reward manager knows that it has something to show.
    game.Fire(OnLoadingCompleteSignal{{reason, nullptr}});
    // Takes the callback out before calling it, so a screen closes once. Show has to come first,
    // because calling an empty function throws.
    std::exchange(loading->close, nullptr)(nullptr);
  }
  // Stands for the loaded scene, which announces its game. The caller gets it back to fire
  // Finished.
  std::shared_ptr<Game> SetUpGame() {
    const auto marbles = std::make_shared<Game>();
    game.Fire(MiniGameInitializedSignal{marbles});
    return marbles;
  }
  void CloseCallout() { game.Fire(MiniGameStartedSignal{}); }
  std::string News() { return std::exchange(news, ""); }
  std::vector<std::string> Errors() {
    std::vector<std::string> told;
    told.swap(game.errors);
    return told;
  }
  void CloseResult() {
    // The callback takes a view, but the launcher's does not look at it, so an empty one will do.
    MiniGameRewardPopupView view;
    popups->opened.back()->OnClosed(view);
  }

  const Guid Ticket = QVInventoryItemsGenerated::ShellGame_Id;
  std::string news;
  const std::shared_ptr<Rewards> rewards = std::make_shared<Rewards>();
  const std::shared_ptr<Screen> screen = std::make_shared<Screen>();
  const std::shared_ptr<Loading> loading = std::make_shared<Loading>();
  const std::shared_ptr<NotedPopups> popups = std::make_shared<NotedPopups>();
  const std::shared_ptr<Music> music = std::make_shared<Music>();
  TestProject game{{CustomRandomModule(), InventoryModule(), MiniGamesModule()}};
  Container& project = game.project;
  // Declared after the game, so it is destroyed first and unsubscribes while the signal bus still
  // exists.
  Subscription suspensions;
};

TEST_F(MiniGames, LeadFromAMissionThroughTheGameToItsRewardOnTheMap) {
  OfferMarbles();
  CompleteMission();
  EXPECT_EQ(News(), "") << "without a ticket";

  GiveTickets(2);
  LoneMission& mission = LoneMission::Of(game);
  // The ticket is there now, so it is the running mission alone that prevents the launch.
  mission.running = mission.model;
  CompleteMission();
  EXPECT_EQ(News(), "") << "it was an answer, and the mission goes on";
  mission.running = nullptr;
  CompleteMission();
  EXPECT_EQ(News(), "[ @miniGame ");
  CloseLoadingScreen("miniGame");

  const auto marbles = SetUpGame();
  // The scene is ready, but the ticket is spent when the game starts: 2 before the callout closes,
  // 1 after.
  EXPECT_EQ(Tickets(), 2);
  CloseCallout();
  EXPECT_EQ(Tickets(), 1);
  const auto info = std::make_shared<Info>();
  marbles->Finished.Fire(info, true);
  EXPECT_EQ(News(), "~Hooray +much ");
  EXPECT_TRUE(info->GameResult->Win && info->GameResult->Transaction);
  ASSERT_EQ(popups->opened.size(), 1u);
  EXPECT_EQ(popups->opened[0]->PopupId, "win_popup");
  // The launcher has ended its subscription at the first Finished, so neither music nor reward
  // follows.
  marbles->Finished.Fire(info, true);
  EXPECT_EQ(News(), "") << "a launch pays once";

  CloseResult();
  EXPECT_EQ(News(), "@map ");
  EXPECT_THAT(screen->shown, IsEmpty());
  // The map is loaded and its screen closed, yet no "] " appears, as the reward screen is still
  // open. Closing that brings it.
  CloseLoadingScreen("map");
  EXPECT_EQ(News(), "") << "the story waits for the reward screen";
  screen->close();
  EXPECT_EQ(News(), "] ");
  ASSERT_EQ(screen->shown.size(), 1u);
  EXPECT_EQ(screen->shown[0][0].Amount, 3);
  game.Fire(OnLoadingCompleteSignal{{"map", nullptr}});
  EXPECT_EQ(screen->shown.size(), 1u) << "only once";

  // A second round shows that the exit has freed the launcher. It uses up the last ticket and ends
  // with a loss.
  CompleteMission();
  const auto last = SetUpGame();
  CloseCallout();
  EXPECT_EQ(Tickets(), 0);
  last->Finished.Fire(info, false);
  EXPECT_EQ(News(), "[ @miniGame ~Alas +little ");
  EXPECT_EQ(popups->opened.back()->PopupId, "lose_popup");
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(MiniGames, CostATicketOnlyIfItHasLedToThem) {
  GiveTickets(2);
  CompleteMission();
  EXPECT_THAT(Errors(), ElementsAre(HasSubstr("No minigames bound.")));
  EXPECT_EQ(Tickets(), 2);

  OfferMarbles();
  // The first mission launches the game and the second is refused, as one is running. A single
  // loading follows, and later a single ticket is spent, from 2 to 1.
  CompleteMission();
  CompleteMission();
  EXPECT_THAT(Errors(), ElementsAre(HasSubstr("Can't launch the mini-game, because one is running already.")));
  EXPECT_EQ(News(), "[ @miniGame ");
  const auto marbles = SetUpGame();
  CloseCallout();
  EXPECT_EQ(Tickets(), 1);

  const auto info = std::make_shared<Info>();
  marbles->Finished.Fire(info, true);
  CloseResult();
  // Launched without a mission, so no ticket is due and the count stays at 1 when the game starts.
  EXPECT_TRUE(project.Get<IMiniGameLauncher>()->LaunchGame(info));  // as testers do
  SetUpGame();
  CloseCallout();
  EXPECT_EQ(Tickets(), 1);
}

TEST_F(MiniGames, TellHowTheyWent) {
  const struct {
    bool won, wasClose;
    const char* title;
  } ends[] = {{true, false, "You did it!"}, {false, true, "Oh, so close!"}, {false, false, "Not this time!"}};
  for (const auto& end : ends) {
    const auto info = std::make_shared<Info>();
    info->WasClose = end.wasClose;
    // Each round needs CloseResult at its end, or the launcher would refuse the next game.
    project.Get<IMiniGameLauncher>()->LaunchGame(info);
    SetUpGame()->Finished.Fire(info, end.won);
    MiniGameRewardPopupView view;
    // Hands the view the request noted by the fake popups, so that Data() can be read without
    // opening anything.
    view.Init(popups->opened.back());
    EXPECT_EQ(view.Data().Title, end.title);
    CloseResult();
  }
}

TEST_F(MiniGames, PayOnlyItems) {
  OfferMarbles();
  GiveTickets(1);
  // A chest beside the coins is reported as an error, while the payment itself goes through.
  rewards->extra = {std::make_shared<ChestRewardResult>("BronzeChest", "", 1, true)};
  CompleteMission();
  SetUpGame()->Finished.Fire(std::make_shared<Info>(), true);
  EXPECT_THAT(Errors(), ElementsAre(HasSubstr("Item type for received reward is not supported!")));
}

}  // namespace
}  // namespace lumora
