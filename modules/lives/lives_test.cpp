#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/objects/template.h"
#include "framework/config/testing.h"
#include "framework/contracts/levels.h"
#include "modules/lives/lives_views.h"
#include "modules/testing.h"
#include "sdk/session/profile/player_profile_serializer.h"

namespace lumora {

ModuleLibrary LivesModule();

namespace {

using namespace std::chrono_literals;

class Lives : public testing::Test {
 protected:
  struct NoLivesPopup : ILivesViewManager {
    void Open() override { ++opened; }
    int opened = 0;
  };
  // Answers when it is told to.
  struct Service : NotedNotifications {
    using NotedNotifications::CancelNotification;
    void CreateNotification(const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
                            OnFailure) override {
      created.push_back(notification);
      created.back().Id = "n" + std::to_string(created.size());
      answers.push_back([=, made = created.back()] { success(made); });
    }
    void CancelNotification(const std::string& id, Callback success, OnFailure) override {
      cancelled += id + ' ';
      answers.push_back(success);
    }
    void Answer() {
      for (const Callback& answer : std::exchange(answers, {})) Call(answer);
    }
    std::vector<Callback> answers;
  };

  Lives() {
    configured->config->MaxLives = 5;
    configured->config->TimeToGetNextLive = 1800;
    game.project.Rebind<ITimeManager>().Instance(clock);
    game.project.Rebind<IPlayerProfileManager>().Instance(saved);
    game.project.Rebind<INotificationManager>().Instance(service);
    game.project.Rebind<IRepository<LivesConfigEntity>>().Instance(configured);
    game.project.Rebind<ILivesViewManager>().Instance(popup);
    game.project.Inject(manager);
  }
  ~Lives() override { service->answers.clear(); }  // they hold the manager, which holds the service
  LivesPlayerProfile& Part() const { return *saved->GetOrEmpty<LivesPlayerProfile>(); }
  // With so many, the next of which began to come so long ago.
  void Have(int lives, TimeSpan ago) {
    Part().Lives = LivesPlayerProfileEntity{.CurrentLives = lives, .LastTimerStartedAt = clock->now - ago};
  }
  int Count() { return Part().Lives->CurrentLives; }
  TimeSpan Running() { return clock->now - Part().Lives->LastTimerStartedAt; }
  std::string Kept() {
    const auto& kept = Part().Lives->AllLivesNotification;
    return kept ? kept->AllLivesNotificationId : "";
  }

  const std::shared_ptr<Configured<LivesConfigEntity>> configured = std::make_shared<Configured<LivesConfigEntity>>();
  const std::shared_ptr<SetClock> clock = std::make_shared<SetClock>();
  const std::shared_ptr<KeptProfile> saved = std::make_shared<KeptProfile>();
  const std::shared_ptr<Service> service = std::make_shared<Service>();
  const std::shared_ptr<NoLivesPopup> popup = std::make_shared<NoLivesPopup>();
  TestProject game{{LivesModule()}};
  LivesManager manager;
  int signals = 0;
  const Subscription counting = game.project.Get<SignalBus>()->On<OnLivesUpdatedSignal>([this](auto&) { ++signals; });
};

TEST_F(Lives, ComeBackOneByOne) {
  struct Case {
    int had;
    TimeSpan ago;
    int lives;
    TimeSpan running;
  };
  for (const Case& row : {Case{2, 4000s, 4, 400s},
                          {2, 1800s, 2, 1800s},
                          {2, 1801s, 3, 1s},
                          {4, 5400s, 5, 5400s},
                          {0, 9000s, 5, 9000s},
                          {7, 9000s, 7, 9000s}}) {
    Have(row.had, row.ago);
    signals = saved->saves = 0;
    manager.CheckNewLives();
    EXPECT_EQ(Count(), row.lives);
    EXPECT_EQ(Running(), row.running);
    EXPECT_EQ(signals, row.lives != row.had);
    EXPECT_GE(saved->saves, signals);
  }
}

TEST_F(Lives, ComeNoLaterBecauseTheClockWasWrong) {
  Have(0, -std::chrono::days(1000));
  EXPECT_EQ(manager.GetState()->SecondsToNextLive, 1800);
  EXPECT_EQ(signals, 1);
  clock->now = clock->now + 1801s;
  EXPECT_EQ(manager.GetState()->Lives, 1);
}

TEST_F(Lives, ANewPlayerHasThemAllHoweverFastTheyCome) {
  configured->config->TimeToGetNextLive = 1;  // since the year 1 that makes more than an int can hold
  manager.CheckNewLives();
  EXPECT_EQ(Count(), 5);
  Part().Lives.reset();
  manager.CheckNewLives();
  EXPECT_EQ(Count(), 5);
}

TEST_F(Lives, StayOnTheDevice) {
  Have(0, 0s);
  EXPECT_THAT(AdvancedPlayerProfileSerializer().GetJson(Part()).stored.Members(), testing::IsEmpty());
}

TEST_F(Lives, ALevelCostsOneAndTheFirstStartsTheClock) {
  Have(5, 900s);
  EXPECT_TRUE(manager.TryToDecreaseLives());
  EXPECT_EQ(Running(), 0s);
  clock->now = clock->now + 600s;
  EXPECT_TRUE(manager.TryToDecreaseLives());
  EXPECT_EQ(Count(), 3);
  EXPECT_EQ(Running(), 600s);
  EXPECT_EQ(manager.GetState()->SecondsToNextLive, 1200);
  manager.IncreaseLives();
  EXPECT_EQ(Running(), 600s);
  manager.IncreaseLives();
  manager.IncreaseLives();
  EXPECT_EQ(Count(), 5);
  EXPECT_EQ(signals, 4);
  EXPECT_FALSE(manager.GetState()->SecondsToNextLive);
}

TEST_F(Lives, WithoutOneThePlayerIsToldUnlessItHasJustComeBack) {
  Have(0, 600s);
  EXPECT_FALSE(manager.TryToDecreaseLives());
  EXPECT_EQ(popup->opened, 1);
  EXPECT_EQ(saved->saves, 0);
  clock->now = clock->now + 1201s;
  EXPECT_TRUE(manager.TryToDecreaseLives());
  EXPECT_EQ(Count(), 0);
  EXPECT_EQ(popup->opened, 1);
}

TEST_F(Lives, WithASenselessConfigurationLevelsCostNothingAndNothingSavedIsLost) {
  for (int LivesConfigEntity::*value : {&LivesConfigEntity::MaxLives, &LivesConfigEntity::TimeToGetNextLive}) {
    LivesManager another;
    game.project.Inject(another);
    configured->config->MaxLives = configured->config->TimeToGetNextLive = 5;
    configured->config.get()->*value = 0;
    Have(3, 9000s);
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(another.TryToDecreaseLives());
    another.CheckNewLives();
    another.IncreaseLives();
    EXPECT_FALSE(another.GetState());
    EXPECT_EQ(Count(), 3);
    EXPECT_EQ(game.errors.size(), 1u);
    game.errors.clear();
  }
}

TEST_F(Lives, OneNotificationAwaitsTheMomentWhenTheyAreFull) {
  Have(5, 0s);
  manager.TryToDecreaseLives();
  service->Answer();
  EXPECT_EQ(service->created.back().Title, (OrderedMap<std::string, std::string>{{"eng", "All lives restored!"}}));
  EXPECT_EQ(service->created.back().Time, clock->now + 1800s);
  EXPECT_EQ(Kept(), "n1");

  manager.TryToDecreaseLives();  // the new one's answer comes before that of the cancel
  std::ranges::reverse(service->answers);
  service->Answer();
  EXPECT_EQ(service->cancelled, "n1 ");
  EXPECT_EQ(service->created.back().Time, clock->now + 3600s);
  EXPECT_EQ(Kept(), "n2");

  clock->now = clock->now + 1801s;
  manager.CheckNewLives();
  EXPECT_EQ(service->created.size(), 2u) << "its time is still right";
  manager.IncreaseLives();
  service->Answer();
  EXPECT_EQ(service->cancelled, "n1 n2 ");
  EXPECT_EQ(Kept(), "");

  manager.TryToDecreaseLives();
  service->Answer();
  clock->now = clock->now + 1801s;
  manager.CheckNewLives();
  EXPECT_EQ(service->cancelled, "n1 n2 ") << "the last one has fired";
  EXPECT_EQ(Kept(), "");
}

TEST_F(Lives, ASlowServerTellsOnlyWhatIsStillTrue) {
  Have(5, 0s);
  manager.TryToDecreaseLives();
  manager.IncreaseLives();
  service->Answer();
  EXPECT_EQ(service->cancelled, "n1 ");
  EXPECT_EQ(Kept(), "");

  manager.TryToDecreaseLives();
  manager.TryToDecreaseLives();
  clock->now = clock->now + 1801s;
  manager.CheckNewLives();
  service->Answer();
  EXPECT_EQ(service->created.size(), 3u) << "its time is still right";
  EXPECT_EQ(service->cancelled, "n1 n2 ");
  EXPECT_EQ(Kept(), "n3");
}

TEST_F(Lives, TheTimerRoundsUp) {
  auto& timer = game.world.Create("Timer").Add<TimerView>();
  timer.minutesText = timer.Owner().Add<Text>();
  timer.secondsText = game.world.Create("Seconds").Add<Text>();
  for (const auto& [seconds, shown] :
       {std::pair{0.f, "00:00"}, {0.1f, "00:01"}, {59.5f, "01:00"}, {60, "01:00"}, {61, "01:01"}, {6000, "100:00"}}) {
    timer.UpdateTime(seconds);
    EXPECT_EQ(timer.minutesText->text + ":" + timer.secondsText->text, shown);
  }
}

class LivesCounter : public testing::Test {
 protected:
  LivesCounter() {
    InitSdk();
    game.project.Rebind<IPlayerProfileManager>().Instance(std::make_shared<KeptProfile>());
    game.project.Rebind<ITimeManager>().Instance(std::make_shared<SetClock>());
    game.project.Bind<IAssetsManagerAsync>().To<NoAssets>();
    AddEngineContent(game.world.Use<Assets>());
  }
  Text& Show(Object* parent = nullptr) {
    return *Instantiate(game.project, *game.world.Use<Assets>().Load<Template>("Counter"), parent).InChildren<Text>();
  }

  TestProject game{{LivesModule()},
                   {{"Counter.json", R"({
      "components": [{"class": "LivesContainerView", "livesTimer": "Timer", "fullText": "Full",
                      "currentLivesCount": "Count"}],
      "children": [{"name": "Timer", "components": [{"class": "TimerView"}]}, {"name": "Full"},
                   {"name": "Count", "components": [{"class": "Text"}]}]})"}},
                   Json::Parse(R"({"lives_module_config": {"lives": {"max_values": 5, "time_to_get_new_life": 9}}})")};
};

TEST_F(LivesCounter, OfThePopupIsNotTakenForThatOfTheHud) {
  Object& popup = game.world.Create("Popup");
  popup.Add<NotEnoughLivesPopupView>();
  const Text& inPopup = Show(&popup);
  const Text& onHud = Show();
  game.Fire(PreloaderExitFlowParametrizedSignal{});
  EXPECT_EQ(onHud.text, "5");
  EXPECT_EQ(inPopup.text, "0");
}

}  // namespace
}  // namespace lumora
