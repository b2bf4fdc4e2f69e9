#include <gmock/gmock.h>

#include "base/text.h"
#include "base/time_zone.h"
#include "framework/config/qv_config_repository.h"
#include "framework/config/testing.h"
#include "framework/profile/claim.h"
#include "modules/testing.h"
#include "modules/time_bonus/time_bonus_manager.h"
#include "modules/time_bonus/time_bonus_view_manager.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {

ModuleLibrary TimeBonusModule();

namespace {

using namespace std::chrono_literals;

constexpr const char* Daily = R"({"time_bonus_config_module_config": {"daily": {
    "bonus_period_start_time": {"ndt": "2020-05-05T09:00:00Z"}, "bonus_period_length": 72.0,
    "cooldown": {"time": 1200.0, "next_bonus_period": 72.0}, "max_claims": 3, "reward_id": "a,b,c",
    "reset_conditions": {"0": "NextBonusPeriod"}, "bonus_type": "Sequential"}}})";

class TimeBonus : public testing::Test {
 protected:
  // Each notification is made at once, and named after its title's first letter.
  struct Service : NotedNotifications {
    using NotedNotifications::CancelNotification;
    void CreateNotification(const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
                            OnFailure) override {
      created.push_back(notification);
      created.back().Id = std::to_string(created.size());
      success(created.back());
    }
    void CancelNotification(const std::string& id, Callback, OnFailure) override { cancelled += id + ' '; }
  };

  TimeBonus() {
    TimeBonusConfigEntity& daily = *configured->config;
    daily.Id = "daily";
    daily.StartTime = 9h;
    daily.BonusPeriodLength = 72;
    daily.CooldownConfigEntity = {.Time = 1200, .StartNextBonusPeriod = 72};
    daily.MaxClaims = 3;
    daily.RewardsIds = {"a", "b", "c"};
    daily.TimeBonusResetConditions = {TimeBonusResetCondition::NextBonusPeriod};
    daily.ConfigType = TimeBonusType::Sequential;
    project.Rebind<ITimeManager>().Instance(clock);
    project.Rebind<IPlayerProfileManager>().Instance(profile);
    project.Rebind<INotificationManager>().Instance(service);
    project.Rebind<IRewardManager>().Instance(rewards);
    project.Bind<IRepository<TimeBonusConfigEntity>>().Instance(configured);
    project.Bind<TimeBonusNotificationsManager>().ToSelf();
    project.Inject(manager);
  }
  void Begin() { manager.Initialize({}); }
  TimeBonusPlayerProfileEntity& Progress() {
    return profile->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonuses.front();
  }
  std::string Paid() const { return Join(rewards->paid, ""); }
  bool IsThere() { return !manager.GetAvailableBonuses().empty(); }
  // Looks at every full hour of so many, and takes what there is. Answers when and what, such as "9a 33b".
  std::string Play(int hours) {
    std::string taken;
    for (int hour = 0; hour < hours; ++hour, clock->now = clock->now + 1h) {
      if (!IsThere()) continue;
      rewards->paid.clear();
      EXPECT_TRUE(manager.CollectBonus("daily"));
      taken += (taken.empty() ? "" : " ") + std::to_string(hour) + Paid();
    }
    return taken;
  }

  const std::shared_ptr<Configured<TimeBonusConfigEntity>> configured =
      std::make_shared<Configured<TimeBonusConfigEntity>>();
  const std::shared_ptr<SetClock> clock =
      std::make_shared<SetClock>(DateTime(2030, 1, 1, 8, 59, 0, 0, DateTime::Kind::Utc));
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  const std::shared_ptr<PaidPools> rewards = std::make_shared<PaidPools>();
  const std::shared_ptr<Service> service = std::make_shared<Service>();
  TestProject game{{CustomRandomModule()}};
  Container& project = game.project;
  TimeBonusManager manager;
};

TEST_F(TimeBonus, IsPaidOnceADayAndBeginsAgainWithTheNextPeriod) {
  clock->now = DateTime(2030, 1, 1, 0, 0, 0, 0, DateTime::Kind::Utc);
  EXPECT_FALSE(IsThere()) << "nobody has begun it";
  Begin();
  Begin();
  EXPECT_EQ(profile->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonuses.size(), 1u);
  // Periods last from 9 o'clock of the first day to that of the fourth.
  EXPECT_EQ(Play(24 * 8), "9a 33b 57c 105a 129b 153c");
}

TEST_F(TimeBonus, BeginsWithItsFirstRewardWhereTheSavedPlaceIsDamaged) {
  Begin();
  Progress().CurrentBonusIndex = -5;
  EXPECT_EQ(Play(30), "1a 25b");
}

TEST_F(TimeBonus, MayBeTheSameEachDay) {
  configured->config->RewardsIds = {"a"};
  configured->config->CooldownConfigEntity.StartNextBonusPeriod = 0;
  configured->config->TimeBonusResetConditions = {TimeBonusResetCondition::FinalBonus};
  Begin();
  EXPECT_EQ(Play(24 * 3), "1a 25a 49a");
}

TEST_F(TimeBonus, PeriodsBeginAtTheNextStartTime) {
  Begin();
  EXPECT_EQ(Progress().PeriodStartedTime, clock->now + 1min);
  EXPECT_FALSE(IsThere());
  clock->now = clock->now + 1min;
  EXPECT_TRUE(IsThere());
  profile->parts.clear();
  Begin();
  EXPECT_EQ(Progress().PeriodStartedTime, clock->now + 24h);
}

TEST_F(TimeBonus, HasRulesForWhenItCanBeClaimed) {
  clock->now = DateTime(2030, 1, 1, 12, 0, 0, 0, DateTime::Kind::Utc);
  struct Case {
    double cooldown, period;  // minutes, hours
    int mostClaims, claims;
    TimeSpan lastClaim, periodStart;  // ago
    bool isThere;
  };
  configured->config->TimeBonusResetConditions = {};
  for (const Case& row : {Case{60, 0, 3, 0, 61min, 0s, true},
                          {60, 0, 3, 0, 60min, 0s, false},
                          {60, 0, 3, 3, 61min, 0s, false},
                          {60, 0, 0, 0, 61min, 0s, false},
                          {0, 0, 3, 0, 61min, 99h, false},
                          {0, 24, 3, 0, 1min, 24h, true},
                          {60, 24, 3, 0, 1min, 23h, false}}) {
    configured->config->CooldownConfigEntity = {row.cooldown, row.period};
    configured->config->MaxClaims = row.mostClaims;
    profile->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonuses = {{.ConfigId = "daily",
                                                                   .CurrentClaims = row.claims,
                                                                   .LastClaimedTime = clock->now - row.lastClaim,
                                                                   .PeriodStartedTime = clock->now - row.periodStart}};
    EXPECT_EQ(IsThere(), row.isThere) << row.cooldown << ' ' << row.period << ' ' << row.claims;
  }
}

TEST_F(TimeBonus, WaitsNoLongerBecauseAClockWasWrong) {
  const DateTime today = clock->now;
  clock->now = today + std::chrono::days(1000);
  Begin();
  clock->now = clock->now + 1min;
  manager.CollectBonus("daily");
  clock->now = today + 1min;
  EXPECT_FALSE(IsThere());
  EXPECT_EQ(Play(24 * 5), "24b 48c");
}

TEST_F(TimeBonus, BeginsAgainAsItsConditionsSay) {
  using enum TimeBonusResetCondition;
  struct Case {
    TimeBonusType type;
    std::vector<TimeBonusResetCondition> conditions;
    std::string paid;  // by a claim at noon of each of six days, with a look at the morning of the seventh
  };
  for (const Case& row : {Case{TimeBonusType::Sequential, {FinalBonus}, "ababab"},
                          {TimeBonusType::Sequential, {None, ClaimMissed}, "abcccc"},
                          {TimeBonusType::Sequential, {}, "abcccc"},
                          {TimeBonusType::None, {NextBonusPeriod}, "abcccc"},
                          {TimeBonusType::Random, {}, "abcca"}}) {
    configured->config->ConfigType = row.type;
    configured->config->TimeBonusResetConditions = row.conditions;
    configured->config->MaxClaims = 9;
    clock->now = DateTime(2030, 1, 1, 12, 0, 0, 0, DateTime::Kind::Utc);
    profile->parts.clear();
    rewards->paid.clear();
    Begin();
    for (int day = 0; day < 6; ++day, clock->now = clock->now + 24h)
      if (IsThere()) manager.CollectBonus("daily");
    EXPECT_EQ(Paid(), row.paid);
  }
}

TEST_F(TimeBonus, AClaimBeyondTheListPaysItsLastPoolAndAnUnknownBonusNone) {
  Begin();
  Progress().CurrentBonusIndex = 7;
  configured->config->TimeBonusResetConditions = {};
  EXPECT_TRUE(manager.CollectBonus("daily"));
  EXPECT_EQ(Paid(), "c");
  Progress().CurrentClaims = 3;
  EXPECT_FALSE(manager.CollectBonus("daily"));
  EXPECT_THAT(game.errors, testing::IsEmpty());

  EXPECT_FALSE(manager.CollectBonus("weekly"));
  Progress().ConfigId = "weekly";
  EXPECT_FALSE(manager.CollectBonus("weekly"));
  EXPECT_THAT(game.errors, testing::ElementsAre(testing::HasSubstr("Player profile entity with time bonus"),
                                                testing::HasSubstr("Config for time bonus")));
  EXPECT_EQ(Paid(), "c");
}

// In Los Angeles the day of UTC changes at four in the afternoon.
TEST_F(TimeBonus, IsTheSameForTwoDevicesOnOneDayOfThePlayer) {
  const TimeZone losAngeles("America/Los_Angeles");
  const auto claimsOfADeviceAt = [&](int day, int hour) {
    clock->now = DateTime(2030, 1, day, hour, 0, 0, 0, DateTime::Kind::Local).ToUtc();
    profile->parts.clear();
    Begin();
    EXPECT_TRUE(manager.CollectBonus("daily"));
    return profile->GetOrEmpty<ClaimsPlayerProfile>()->Recent;
  };
  EXPECT_EQ(claimsOfADeviceAt(1, 15), claimsOfADeviceAt(1, 17));
  EXPECT_NE(claimsOfADeviceAt(1, 17), claimsOfADeviceAt(2, 14));
}

TEST_F(TimeBonus, RemindsOfTheNextClaimAndTheNextPeriod) {
  Begin();
  EXPECT_EQ(service->created.back().Title.begin()->second, "Time time bonus period daily started!");
  EXPECT_EQ(service->created.back().Time, Progress().PeriodStartedTime + 72h);
  clock->now = clock->now + 1h;
  manager.CollectBonus("daily");
  EXPECT_EQ(service->created.back().Title.begin()->second, "Time bonus daily is waiting for you!");
  EXPECT_EQ(service->created.back().Time, clock->now + 20h);
  clock->now = clock->now + 19h;
  manager.CollectBonus("daily");
  EXPECT_EQ(service->cancelled, "2 ");
  clock->now = clock->now + 99h;
  IsThere();
  EXPECT_EQ(service->cancelled, "2 ") << "the period's has fired";
  EXPECT_EQ(service->created.size(), 4u);
  EXPECT_EQ(profile->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonusNotifications.size(), 2u);
}

TEST_F(TimeBonus, RemindsOfNoPeriodThatItsSettingsNoLongerHave) {
  Begin();
  Begin();
  EXPECT_EQ(service->cancelled, "");
  configured->config->TimeBonusResetConditions = {TimeBonusResetCondition::FinalBonus};
  Begin();
  Begin();
  EXPECT_EQ(service->cancelled, "1 ");
}

// --- how it is offered

struct NotedAssets : NoAssets {
  void LoadAnyAsync(const std::string& id, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>> success,
                    OnFailure) override {
    loaded.push_back(id);
    meanwhile();
    success(nullptr);
  }
  std::vector<std::string> loaded;
  std::function<void()> meanwhile = [] {};
};

TEST_F(TimeBonus, MayHaveAPopupAndAnIconOfItsOwn) {
  const auto popups = std::make_shared<NotedPopups>();
  const auto assets = std::make_shared<NotedAssets>();
  project.Rebind<IPopupViewManager>().Instance(popups);
  project.Rebind<IAssetsManagerAsync>().Instance(assets);
  project.Bind<TimeBonusManager>().ToSelf().Single();
  clock->now = clock->now + 1min;
  Begin();
  for (const bool hasLooks : {false, true}) {
    if (hasLooks) configured->config->BundleConfig = {"SpringGift", "SpringIcon", "SpringPopups"};
    project.Rebind<IMapIconsManager>().To<NotedIcons>().Single();
    const auto view = project.Make<TimeBonusViewManager>();
    view->CheckNewTimeBonuses({});
    view->CheckNewTimeBonuses({});
    view->ShowAllAvailablePopups();
  }
  EXPECT_THAT(popups->names, testing::ElementsAre("TimeBonusAvailablePopup", "SpringGift of SpringPopups"));
  EXPECT_THAT(assets->loaded, testing::ElementsAre("TimeBonusIcon", "SpringIcon"));
}

TEST_F(TimeBonus, HasItsIconAgainWhenANewDayBeginsInAnOpenGame) {
  const auto assets = std::make_shared<NotedAssets>();
  project.Rebind<IAssetsManagerAsync>().Instance(assets);
  project.Rebind<IMapIconsManager>().To<NotedIcons>().Single();
  project.Bind<TimeBonusManager>().ToSelf().Single();
  const auto view = project.Make<TimeBonusViewManager>();
  const auto wait = [&](TimeSpan time) {
    clock->now = clock->now + time;
    game.Steps(3, 1);
    return std::exchange(assets->loaded, {}).size();
  };
  Begin();
  EXPECT_EQ(wait(1min), 0u) << "there is no map yet";
  view->CheckNewTimeBonuses({});
  EXPECT_EQ(wait(0min), 1u);
  const auto take = [&] {
    manager.CollectBonus("daily");
    project.Get<IMapIconsManager>()->RemoveIcon(configured->config->IconId());
  };
  take();
  EXPECT_EQ(wait(23h), 0u);
  EXPECT_EQ(wait(1h), 1u);
  take();
  wait(23h);
  assets->meanwhile = take;
  EXPECT_EQ(wait(1h), 1u);
  EXPECT_FALSE(project.Get<IMapIconsManager>()->IsIconExists(configured->config->IconId())) << "he was quicker";
}

// Otherwise the last gift of the round would come once more.
TEST(TimeBonusOfTwoDevices, GoesOnWhereItHasBegunAgain) {
  const auto copy = [](int claims, DateTime start) {
    TimeBonusPlayerProfile profile;
    profile.TimeBonuses = {{.ConfigId = "daily", .CurrentClaims = claims, .TimeBonusStartTime = start}};
    return profile;
  };
  const DateTime monday(2026, 1, 5), next(2026, 1, 12);
  const auto known = copy(5, monday), later = copy(6, monday), again = copy(0, next);
  for (const bool isHere : {true, false}) {
    auto own = isHere ? again : later;
    own.MergeKnowing(isHere ? later : again, known);
    EXPECT_EQ(own.TimeBonuses[0].CurrentClaims, 0);
    EXPECT_EQ(own.TimeBonuses[0].TimeBonusStartTime, next);
  }
}

TEST(TimeBonusConfig, ARoundLeavesOutAPoolThatIsNeverPaid) {
  TimeBonusConfigEntity bonus;
  bonus.ConfigType = TimeBonusType::Sequential;
  bonus.RewardsIds = {"a", "b", "c"};
  EXPECT_EQ(bonus.RoundLength(), 3u);
  bonus.TimeBonusResetConditions = {TimeBonusResetCondition::FinalBonus};
  EXPECT_EQ(bonus.RoundLength(), 2u);
  bonus.RewardsIds = {"a"};
  EXPECT_EQ(bonus.RoundLength(), 1u);
}

TEST(TimeBonusConfig, OneBrokenBonusIsTold) {
  const Json node = ConfigWithItems(Json::Parse(Daily));
  for (const char* missing : {"", "max_claims", "reset_conditions", "cooldown"}) {
    Json changed = node;
    changed["time_bonus_config_module_config"]["daily"].Remove(missing);
    TestProject game({}, {}, changed);
    InitSdk();
    game.project.Bind<IMapper<QVConfigGroup, TimeBonusConfigEntity>>().To<TimeBonusConfigEntityMapper>();
    QVConfigRepository<TimeBonusConfigEntity> configs("time_bonus_config_module_config");
    game.project.Inject(configs);
    const auto all = configs.GetAll();
    EXPECT_EQ(all.size(), *missing ? 0u : 1u);
    EXPECT_EQ(game.errors.size(), *missing ? 1u : 0u);
    if (all.empty()) continue;
    EXPECT_EQ(all[0]->Id, "daily");
    EXPECT_EQ(all[0]->StartTime, 9h);
    EXPECT_EQ(all[0]->RewardsIds, (std::vector<std::string>{"a", "b", "c"}));
    EXPECT_EQ(all[0]->TimeBonusResetConditions, std::vector{TimeBonusResetCondition::NextBonusPeriod});
    EXPECT_FALSE(all[0]->BundleConfig);
  }
}

TEST(TimeBonusConfig, ItsOwnLooksMayBeNamed) {
  Json node = ConfigWithItems(Json::Parse(Daily));
  node["time_bonus_config_module_config"]["daily"]["bundle_config"] =
      Json::Parse(R"({"popup_config": "SpringGift", "icon_config": "SpringIcon"})");
  TestProject game({}, {}, node);
  InitSdk();
  const auto bonus = TimeBonusConfigEntityMapper().Map(*QVConfig::GetNode("time_bonus_config_module_config.daily"));
  EXPECT_EQ(bonus->BundleConfig->PopupAssetConfig, "SpringGift");
  EXPECT_EQ(bonus->BundleConfig->IconAssetConfig, "SpringIcon");
  EXPECT_EQ(bonus->BundleConfig->PopupsConfigInstaller, "");
}

}  // namespace
}  // namespace lumora
