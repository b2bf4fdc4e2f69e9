#include <gmock/gmock.h>

#include "modules/local_notifications/off_device.h"
#include "modules/re_engagement/re_engagement_notifications.h"
#include "modules/testing.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {

ModuleLibrary ReEngagementModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ReEngagement : public testing::Test {
 protected:
  void Configure(const std::string& notifications) {
    game.emplace(ModuleLibraries{ReEngagementModule()}, std::vector<ZipFile>(),
                 Json::Parse(R"({"local_notifications_module_config": )" + notifications + '}'));
    Device::Current().utcNow = [this] { return now.ToUtc(); };
    InitSdk();
    game->project.Rebind<ILocalNotificationsScheduler>().Instance(scheduler);
    game->project.Rebind<IPlayerProfileManager>().Instance(profile);
  }
  // What is pending afterwards, as "day hour:minute text".
  std::vector<std::string> Start() {
    game->project.Get<IReEngagementNotificationsManager>()->Initialize();
    std::vector<std::string> texts;
    for (const auto& [id, pending] : scheduler->GetPendingNotifications()) {
      const GameNotificationBase& notification = *pending->NotificationBase;
      EXPECT_EQ(notification.LocalNotificationsLoginPromptSource, LocalNotificationsLoginPromptSource::Reactivation);
      EXPECT_EQ(notification.BadgeNumber, 1);
      texts.push_back(notification.DeliveryTime->Text("dd HH:mm ") + notification.Body);
    }
    return texts;
  }

  DateTime now = DateTime(2026, 3, 4, 9).As(DateTime::Kind::Local);
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  const std::shared_ptr<FakeLocalNotificationScheduler> scheduler =
      std::make_shared<FakeLocalNotificationScheduler>(profile);
  std::optional<TestProject> game;
};

TEST_F(ReEngagement, CountsFromTheLastStart) {
  Configure(R"({"re_engagement_notification": {
      "b": {"seconds_from_now": {"nlo": 86400}, "body": "tea"}, "note": "a value",
      "a": {"seconds_from_now": {"nlo": 3600}, "body": "cake", "title": "Hello", "group": "come_back"}}})");
  EXPECT_THAT(Start(), ElementsAre("05 09:00 tea", "04 10:00 cake"));
  now = now + std::chrono::minutes(30);
  EXPECT_THAT(Start(), ElementsAre("05 09:30 tea", "04 10:30 cake"));
  EXPECT_THAT(game->errors, IsEmpty());
}

TEST_F(ReEngagement, CallsNobodyWhenItsConfigurationIsBroken) {
  for (const auto& [config, errors] : std::vector<std::pair<const char*, size_t>>{
           {R"({"re_engagement_notification": {"a": {"seconds_from_now": {"nlo": 3600}}}})", 2},
           {R"({"other": 1})", 2},
           {R"({"re_engagement_notification": {"note": "a value"}})", 0}}) {
    Configure(R"({"re_engagement_notification": {"a": {"seconds_from_now": {"nlo": 3600}, "body": "cake"}}})");
    EXPECT_EQ(Start().size(), 1u);
    Configure(config);
    EXPECT_THAT(Start(), IsEmpty()) << config;
    EXPECT_EQ(game->errors.size(), errors) << config;
  }
}

TEST_F(ReEngagement, ReadsASingleNotificationToo) {
  Configure(R"({"re_engagement_notification": {"seconds_from_now": {"nlo": 3600}, "body": "cake"}})");
  const auto node = QVConfig::TryGetNode("local_notifications_module_config");
  EXPECT_EQ(ReEngagementConfigMapper().Map(*node)->Body, "cake");
}

}  // namespace
}  // namespace lumora
