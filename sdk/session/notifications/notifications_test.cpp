/*
 * Drives the static notification API from simulated devices against a test server whose answers,
 * failures and clock each case can steer. Answers arrive only while a device runs, so a case makes
 * its call, waits, and then looks at the cached list, the stored failure or the calls that the
 * server recorded. Quitting and launching again shows what survives outside the memory of the
 * session. The static calls act on the device in use, so cases with two devices must call Use
 * before they switch.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/text.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/session/notifications/notification_controller.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;

class Notifications : public OnlineTest {
 protected:
  Notifications() { phone.Launch(); }

  // The default receiver is evaluated at each call, so it is the player logged in at that moment.
  // If creation fails, the result is a default notification and the reason is in failure.
  QVSinglePushNotification Create(const char* title, TimeSpan in, Guid receiver = QVApi::UserId()) {
    QVSinglePushNotification made;
    // The dot in the key and the brackets in the value must come back unchanged; the first test
    // compares Data after a reinstall.
    QVNotificationToSend content{.Data = {{"a.b", "[c]"}}};
    content.SetTitle(title).SetMessage("Come back").SetDate((server.Now() + in).ToLocal());
    QVNotifications::CreateNotification(
        content, receiver, [&](const auto& notification) { made = notification; }, onFail);
    // Must come before the return, because the callback writes to the local variable made through
    // a reference.
    phone.Wait();
    return made;
  }
  // Keeps the order of the cache, so ElementsAre checks positions too. Each title needs an English
  // text, which SetTitle writes.
  static std::vector<std::string> Cached() {
    std::vector<std::string> titles;
    for (const auto& one : QVNotifications::GetCachedNotificationList()) titles.push_back(*one.Title.Find("en"));
    return titles;
  }

  // Holds only the latest failure and is never cleared by itself: a case that provokes several
  // resets it before each call.
  std::exception_ptr failure;
  const OnFail onFail = [this](std::exception_ptr error) { failure = error; };
};

TEST_F(Notifications, AreCreatedChangedListedAndCancelled) {
  QVNotificationUpdate lives = Create("Lives", 1h);
  const QVSinglePushNotification chest = Create("Chest", 2h);
  lives.SetTitle("Full lives");
  QVNotifications::UpdateNotification(lives, {}, onFail);
  phone.Wait();
  // The changed one moves to the end: Lives, Chest becomes Chest, Full lives.
  EXPECT_THAT(Cached(), testing::ElementsAre("Chest", "Full lives"));
  // The update's new id is not copied into lives, so this looks for the old id, which tells the
  // server what is being replaced.
  EXPECT_THAT(server.Calls("register").back().body, testing::HasSubstr(lives.Id.Text()));

  QVNotifications::CancelNotification(chest, {}, onFail);
  phone.Wait();
  phone.Reinstall();
  phone.Launch();
  EXPECT_THAT(Cached(), testing::ElementsAre("Full lives"));
  EXPECT_EQ(QVNotifications::GetCachedNotificationList().at(0).Data, lives.Data);
  // Checked before the second cancel, which is meant to fail.
  EXPECT_FALSE(failure);

  QVNotifications::CancelNotification(chest, {}, onFail);
  phone.Wait();
  EXPECT_TRUE(FailureAs<NotificationIsAlreadyCanceledException>(failure));
}

TEST_F(Notifications, OfAGuestAreThoseOfThePlayerWhomHeBecomes) {
  TestDevice older(server.Address());
  older.Launch();
  QVLinker::LinkFB("fb-1", "its token", {}, onFail);
  older.Wait();
  phone.Use();
  const QVSinglePushNotification lives = Create("Lives", 1h);
  QVNotificationUpdate chest = Create("Chest", 1h);
  // Copying into the base type drops Id and Receiver and leaves just the content for a new
  // notification.
  QVNotificationToSend late = chest;
  const Guid guest = QVApi::UserId();
  // Keeps the record of Late unanswered while the login swaps the guest for the linked player; it
  // is released only once UserId has changed, so the creation ends under another player than it
  // began.
  const auto answer = HoldAnswers(phone.Use(), "setValue");
  QVNotifications::CreateNotification(late.SetTitle("Late"), guest, {}, onFail);
  QVLinker::LinkFB("fb-1", "its token", {}, onFail);
  while (QVApi::UserId() == guest) phone.Step();
  answer();
  phone.Wait();
  // Both lives and chest still name the guest as Receiver, so cancelling and updating must find
  // records that now belong to the other player.
  QVNotifications::CancelNotification(lives, {}, onFail);
  chest.SetTitle("Full chest");
  QVNotifications::UpdateNotification(chest, {}, onFail);
  phone.Wait();
  EXPECT_THAT(Cached(), testing::ElementsAre("Late", "Full chest"));
  phone.Quit();
  phone.Launch();
  // After a relaunch the list is read anew, so its order is left open.
  EXPECT_THAT(Cached(), testing::UnorderedElementsAre("Late", "Full chest"));
  EXPECT_FALSE(failure);
}

TEST_F(Notifications, StayInSightWhenAChangeFails) {
  QVNotificationUpdate lives = Create("Lives", 1h);
  lives.SetTitle("Full lives");
  // If registering fails, the old notification still stands and Lives stays. If only the record
  // fails, the push service already has the new one, so Full lives must show although a failure is
  // reported. The same lives object serves both rounds, since the first leaves its id valid.
  for (const auto& [method, title] : {std::pair{"register", "Lives"}, {"setValue", "Full lives"}}) {
    server.FailNext(method, Fault::Status(500));
    failure = nullptr;
    QVNotifications::UpdateNotification(lives, {}, onFail);
    phone.Wait(2);
    EXPECT_TRUE(failure) << method;
    EXPECT_THAT(Cached(), testing::ElementsAre(title)) << method;
    phone.Quit();
    phone.Launch();
    EXPECT_THAT(Cached(), testing::ElementsAre(title)) << method;
  }
}

TEST_F(Notifications, ThatWereDeliveredOrCannotBeReadAreClearedAwayAtTheNextLogin) {
  const QVSinglePushNotification soon = Create("Soon", 1h);
  Create("Tonight", 2h);
  Create("Later", 30h);
  // Written past the controller, with a Time but no title or other field, to give the next login
  // an entry it cannot read.
  phone.Use().Get<ExchangeController>().PutToExchange({soon.Receiver, soon.Receiver, "Junk", "$notifications"},
                                                      {{"Time:long", "5"}}, {}, onFail);
  // Both clocks move by 3h, so device and server agree that Soon (1h) and Tonight (2h) are past
  // and Later (30h) is not.
  server.MoveClock(3h);
  phone.ShiftClock(3h);
  QVNotifications::CancelNotification(soon, {}, onFail);
  phone.Wait();
  EXPECT_TRUE(FailureAs<NotificationIsAlreadySentException>(failure));
  // The refused cancel takes Soon out of the cache, while Tonight, equally past, stays until the
  // next login.
  EXPECT_THAT(Cached(), testing::ElementsAre("Tonight", "Later"));

  phone.Quit();
  phone.Launch();
  EXPECT_THAT(Cached(), testing::ElementsAre("Later"));
  // Two ids, for Tonight and Junk: Soon had already gone with the cancel.
  EXPECT_EQ(Json::Parse(server.Calls("destroyValues").back().body).At("ids").Items().size(), 2u);
}

TEST_F(Notifications, OutlastAClockThatIsAheadUntilTheServerTellsTheTime) {
  Create("Later", 30h);
  phone.Quit();
  // Nine days are 216h, well past the 30h of Later. With the time request failing too, a device
  // that trusted its own clock would drop a notification that is still to come.
  phone.ShiftClock(24h * 9);
  server.FailNext("time", Fault::Status(500));
  phone.Launch();
  phone.Wait(2);
  EXPECT_THAT(Cached(), testing::ElementsAre("Later"));
}

TEST_F(Notifications, ThatWaitToBeClearedAwayDoNotHoldUpTheLogin) {
  Create("Soon", 1h);
  // Lasts until Heal, so Later gets registered but its record cannot be stored yet.
  server.FailNext("setValue", Fault::Status(500), LocalBackend::Always);
  Create("Later", 30h);
  phone.Quit();
  server.MoveClock(3h);
  phone.ShiftClock(3h);
  // The login has to succeed while setValue still fails and the record of Soon is overdue for
  // removal.
  ASSERT_NO_THROW(phone.Launch());

  server.Heal();
  phone.Wait(31);
  // Exactly one call: the clean-up was put off, neither lost nor repeated.
  EXPECT_EQ(server.Calls("destroyValues").size(), 1u);
  // Names the player's own id because only that renews the cache which the next check reads.
  QVNotifications::GetNotificationList(QVApi::UserId(), {}, onFail);
  phone.Wait();
  EXPECT_THAT(Cached(), testing::ElementsAre("Later"));
}

TEST_F(Notifications, TellOfABadAnswerOnceAndOfNothingAfterTheEnd) {
  const QVSinglePushNotification lives = Create("Lives", 1h);
  int failures = 0;
  // Takes any arguments, so it fits every success callback, and fails the test if one is called.
  const auto unheard = [](auto...) { ADD_FAILURE(); };
  const auto askForAll = [&] {
    const OnFail count = [&](auto) { ++failures; };
    QVNotifications::CreateNotification(lives, unheard, count);
    QVNotifications::CancelNotification(lives, unheard, count);
    QVNotifications::GetNotificationList(unheard, count);
    QVNotifications::GetNotificationFromServer(lives.Id, unheard, count);
  };
  auto faults = BadAnswers();
  faults.emplace_back("refused", Fault::Failure());
  for (const auto& [name, fault] : faults) {
    for (const char* method : {"register", "cancel", "getValues", "fetchByID"})
      server.FailNext(method, fault, LocalBackend::Always);
    askForAll();
    phone.Wait(2);
    // Four requests must give four failures: fewer means one went unanswered, more means one was
    // told twice. The exchange also resets the count for the next round.
    EXPECT_EQ(std::exchange(failures, 0), 4) << name;
    server.Heal();
  }
  askForAll();
  // Ends the session with all four requests open; none may call back afterwards.
  phone.Kill();
  EXPECT_EQ(failures, 0);
}

TEST_F(Notifications, ThatTheServerRefusesTellWhy) {
  const QVSinglePushNotification lives = Create("Lives", 1h);
  // Wraps the reason into a whole answer: "NotificationNotFound": {} becomes {"Failure":
  // {"NotificationNotFound": {}}}.
  const auto refuse = [&](const char* method, const std::string& reason, const auto& ask) {
    server.FailNext(method, Fault::Body(R"({"Failure": {)" + reason + "}}"));
    failure = nullptr;
    ask();
    phone.Wait();
  };
  const auto create = [&] { QVNotifications::CreateNotification(lives, {}, onFail); };
  const auto cancel = [&] { QVNotifications::CancelNotification(lives, {}, onFail); };
  refuse("register", R"("CancelDuringUpdate": {"reason": "too late"})", create);
  ASSERT_TRUE(FailureAs<NotificationCancelDuringUpdateException>(failure));
  EXPECT_EQ(FailureAs<NotificationCancelDuringUpdateException>(failure)->Reason, "too late");
  refuse("register", R"("UsersAreNotSubscribed": {"users": []})", create);
  EXPECT_TRUE(FailureAs<NotificationUsersAreNotSubscribedException>(failure));
  refuse("cancel", R"("NotificationNotFound": {})", cancel);
  ASSERT_TRUE(FailureAs<NotificationNotFoundException>(failure));
  // The answer holds no id, so this one must come from the notification that was to be cancelled.
  EXPECT_EQ(FailureAs<NotificationNotFoundException>(failure)->Id, lives.Id);
}

TEST_F(Notifications, ReachOtherPlayers) {
  TestDevice friends(server.Address());
  friends.Launch();
  // Has to be read before phone.Use(), while friends is still the device in use.
  const Guid other = QVApi::UserId();
  phone.Use();
  Create("Gift", 1h, other);
  std::vector<Guid> receivers;
  const auto fetched = [&](const QVPushNotification& one) {
    receivers = std::get<QVGlobalPushNotification>(one).Receivers;
  };
  // The fetch starts inside the success callback, so the single Wait below covers both requests.
  QVNotifications::CreateGlobalNotification(
      QVNotificationToSend().SetTitle("Party").SetDate(server.Now() + 1h), {QVApi::UserId(), other},
      [&](const auto& made) { QVNotifications::GetNotificationFromServer(made.Id, fetched, onFail); }, onFail);
  phone.Wait();
  EXPECT_THAT(receivers, testing::ElementsAre(QVApi::UserId(), server.NameOf(other)));
  // Neither a notification for somebody else nor a global one enters the sender's own cache, even
  // when the sender is among the receivers.
  EXPECT_THAT(Cached(), testing::IsEmpty());

  friends.Use();
  QVNotifications::GetNotificationList(other, {}, onFail);
  friends.Wait();
  EXPECT_THAT(Cached(), testing::ElementsAre("Gift"));
}

TEST_F(Notifications, ThatTheServerGarblesAreFailures) {
  const Guid id = Create("Lives", 1h).Id;
  QVNotifications::GetNotificationFromServer(id, {}, onFail);
  phone.Wait();
  ASSERT_FALSE(failure);
  const std::string good = server.Calls("fetchByID").back().answer, player = '"' + QVApi::UserId().Text() + '"';
  // Each variant spoils one thing in a good answer: a receiver missing or unreadable, a date that
  // does not parse or is out of range. Had Replace found nothing, the answer would stay good and
  // the check below would fail.
  for (const std::string& bad : {Replace(good, player, ""), Replace(good, player, "\"nobody\""),
                                 Replace(good, "\"sendAfter\":\"", "\"sendAfter\":\"x"),
                                 Replace(good, "\"sendAfter\":\"", "\"sendAfter\":\"99999")}) {
    server.FailNext("fetchByID", Fault::Body(bad));
    failure = nullptr;
    QVNotifications::GetNotificationFromServer(id, {}, onFail);
    phone.Wait();
    EXPECT_TRUE(FailureAs<NotificationException>(failure)) << bad;
  }
  QVNotifications::GetNotificationFromServer(Guid::New(), {}, onFail);
  phone.Wait();
  EXPECT_TRUE(FailureAs<NotificationNotFoundException>(failure));
}

}  // namespace
}  // namespace lumora
