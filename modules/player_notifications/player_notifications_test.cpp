#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>

#include "modules/player_notifications/notification_manager.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class PlayerNotifications : public OnlineTest {
 protected:
  // Puts the newest text into what is listed under the same link.
  struct Updater : INotificationUpdater {
    NotificationEntity UpdateNotifications(const NotificationEntity& remote, const NotificationEntity& local) override {
      if (remote.Url != local.Url) return {};
      NotificationEntity merged = remote;
      merged.Title = local.Title;
      return merged;
    }
    bool IsAvailable(const NotificationEntity& notification) override { return !notification.Url.empty(); }
  };

  PlayerNotifications() {
    TestDevice others[] = {TestDevice(server.Address()), TestDevice(server.Address())};
    for (TestDevice& device : others) {
      device.Launch();
      friends.push_back(server.NameOf(QVApi::UserId()));
    }
    phone.Launch();
    server.ForgetCalls();
    project->Bind<INotificationEntityFactory>().To<NotificationEntityFactory>();
    project->Bind<NotificationUpdaterFactory>().ToSelf();
  }
  std::shared_ptr<NotificationManager> Manager() { return project->Make<NotificationManager>(); }

  NotificationEntity Message(const char* title, std::vector<Guid> recipients = {}, std::string url = "") {
    return {.Title = {{"eng", title}},
            .Data = {{"bonus", "daily"}},
            .Time = server.Now() + 2h,
            .Url = std::move(url),
            .RecipientUserIds = std::move(recipients)};
  }
  NotificationEntity Create(const NotificationEntity& notification) {
    NotificationEntity created;
    Manager()->CreateNotification(notification, Keep(created), onFailure);
    phone.Wait();
    return created;
  }
  static OnSuccess<NotificationEntity> Keep(NotificationEntity& in) {
    return [&in](const NotificationEntity& told) { in = told; };
  }
  std::vector<std::string> Listed() {
    std::vector<std::string> titles;
    for (const auto& one : Manager()->GetNotifications()) titles.push_back(*one.Title.Find("eng"));
    return titles;
  }

  std::vector<Guid> friends;
  const std::shared_ptr<Container> project = Container::New();
  std::vector<std::string> failures;
  const OnFailure onFailure = [this](const std::exception& error) { failures.emplace_back(error.what()); };
};

TEST_F(PlayerNotifications, AreCreatedChangedAndCancelledForThePlayer) {
  EXPECT_FALSE(Manager()->IsSubscriptionEnabled()) << "no provider of push messages is linked";
  NotificationEntity lives = Create(Message("Lives"));
  const NotificationEntity bonus = Create(Message("Bonus"));
  EXPECT_THAT(lives.RecipientUserIds, ElementsAre(QVApi::UserId()));
  EXPECT_EQ(lives.Data, (OrderedMap<std::string, std::string>{{"bonus", "daily"}}));
  EXPECT_THAT(Listed(), ElementsAre("Lives", "Bonus"));
  EXPECT_THAT(server.Calls("getValues"), IsEmpty()) << "nobody wants to merge them";

  lives.Title = {{"eng", "All lives"}};
  NotificationEntity changed;
  Manager()->UpdateNotification(lives, Keep(changed), onFailure);
  phone.Wait();
  Manager()->CancelNotification(bonus, {}, onFailure);
  phone.Wait();
  EXPECT_THAT(Listed(), ElementsAre("All lives"));
  EXPECT_THAT(failures, IsEmpty());

  const size_t calls = server.Calls().size();
  Manager()->CancelNotification(bonus.Id, {}, onFailure);
  Manager()->UpdateNotification(lives, {}, onFailure);  // the change has given it another id
  phone.Wait();
  EXPECT_THAT(failures, ElementsAre("Cant find notification with id " + bonus.Id + " in cach.",
                                    "Cant find notification with id " + lives.Id + " in cach."));
  EXPECT_EQ(server.Calls().size(), calls);
}

TEST_F(PlayerNotifications, GoToWhomTheyAreAddressedTo) {
  EXPECT_THAT(Create(Message("Hello", {friends[0]})).RecipientUserIds, ElementsAre(friends[0]));
  EXPECT_EQ(Create(Message("Hello", friends)).RecipientUserIds, friends);
  EXPECT_THAT(Listed(), IsEmpty());

  std::vector<NotificationEntity> ofFriend;
  Manager()->RetrieveFromServer(
      friends[0], [&](const auto& list) { ofFriend = list; }, onFailure);
  phone.Wait();
  EXPECT_THAT(ofFriend, testing::SizeIs(1));
}

TEST_F(PlayerNotifications, ThatAnUpdaterKnowsTakeThePlaceOfWhatTheServerLists) {
  project->Bind<INotificationUpdater>().To<Updater>();
  for (const std::vector<Guid>& recipients : {std::vector<Guid>{}, {QVApi::UserId()}, {friends[0]}}) {
    const size_t created = server.Calls("register").size(), listed = server.Calls("getValues").size();
    const NotificationEntity gift = Create(Message("A gift", recipients, "lumora://gift"));
    const NotificationEntity gifts = Create(Message("Two gifts", recipients, "lumora://gift"));
    EXPECT_NE(gift.Id, gifts.Id);
    EXPECT_EQ(gift.RecipientUserIds, gifts.RecipientUserIds);
    EXPECT_EQ(server.Calls("register").size(), created + 2);
    EXPECT_EQ(server.Calls("getValues").size(), listed + 2);

    std::vector<NotificationEntity> left;
    Manager()->RetrieveFromServer(
        gift.RecipientUserIds.at(0), [&](const auto& list) { left = list; }, onFailure);
    phone.Wait();
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left.front(), gifts);
    Manager()->CancelNotification(gifts, {}, {});
    phone.Wait();
  }
  EXPECT_THAT(failures, IsEmpty());
}

TEST_F(PlayerNotifications, FailWithoutTheServer) {
  server.GoDown();
  Create(Message("Lives"));
  phone.Wait(60);
  EXPECT_THAT(failures, testing::SizeIs(1));
  EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
}  // namespace lumora
