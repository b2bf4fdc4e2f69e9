#include <algorithm>
#include <ranges>

#include "backend/rpc/transport_exception.h"
#include "base/text.h"
#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/inventory/testing.h"

namespace lumora {
namespace {

// What a player has won and paid for, by its names.
struct Deeds : PlayerProfileOf<Deeds> {
  std::vector<std::string> won, paid, stamps;
  size_t arrived = 0;
  bool awaitsOthers = false;
  static inline size_t unheard = 0;  // the server lacks the first stamps

  void Describe(Fields& fields) override {
    fields("Won", won);
    fields("Paid", paid);
    fields("Stamps", stamps);
    fields("Arrived", arrived);
  }
  bool ChangesInPlay() const override { return false; }
  bool Merge(IPlayerProfile& other) override {
    won = dynamic_cast<Deeds&>(other).won;
    return true;
  }
  std::string Stamp() override { return stamps.emplace_back(Guid::New().Text()); }
  StampState StateOf(const std::string& stamp) override {
    return std::ranges::count(stamps | std::views::drop(unheard), stamp) ? StampState::Awaited : StampState::Unheard;
  }
  bool NoteArrival(const std::vector<std::string>& waiting) override {
    const size_t now = stamps.size() - waiting.size();
    return std::exchange(arrived, now) != now;
  }
  bool AwaitsOthers() override { return awaitsOthers; }
  bool IsDue(const std::string& claim, IPlayerProfile& other) override {
    if (claim == "damaged") throw std::runtime_error("What is that?");
    return std::ranges::count(won, claim) && !std::ranges::count(dynamic_cast<Deeds&>(other).won, claim);
  }
  Payments Costs() override {
    Payments costs;
    for (const std::string& one : paid) costs[one][QVInventoryItemsGenerated::Coin_Id] = 1;
    return costs;
  }
};

struct EarnedGoods : GoodsTest {
  EarnedGoods() {
    phone.makeProfile = [] { return std::make_shared<Deeds>(); };
    phone.Launch();
    QVInventory::GrantItems(Coins(100));
    Drain(phone);
  }
  static Deeds& Own() { return static_cast<Deeds&>(*QVApi::PlayerProfile()); }
  static void Win(const std::string& level) {
    const QVInventory::Claim claim(level);
    QVInventory::GrantItems(Coins(10));
    Own().won.push_back(level);
    QVApi::SaveData();
  }
  static void PayFor(const std::string& mission) {
    const QVInventory::Claim claim(mission);
    QVInventory::DisposeItems(Coins(1));
    Own().paid.push_back(mission);
    QVApi::SaveData();
  }
};

TEST_F(EarnedGoods, AreSentOnceTheServerHasTheProfileThatCountsWhatEarnedThem) {
  server.FailNext("CofferUpdateService/update", Fault::Status(503), LocalBackend::Always);
  Win("first");
  Win("second");
  QVInventory::GrantItems(Crystals(3));  // for nothing that the profile counts, but it stamps that, too
  phone.Wait(10);
  EXPECT_EQ(Counted("Coin"), 100);
  EXPECT_EQ(Counted("Crystal"), 0);
  EXPECT_EQ(Shown("Coin"), 120);
  EXPECT_EQ(Own().arrived, 1);

  server.Heal();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 120);
  phone.Wait();
  EXPECT_EQ(Own().arrived, 4);
}

TEST_F(EarnedGoods, ShowAsManyThoughTheServerHasHeardOnlyOfALaterPrice) {
  Deeds::unheard = Own().stamps.size() + 2;
  QVInventory::DisposeItems(Coins(100));
  QVInventory::GrantItems(Coins(10));
  QVInventory::DisposeItems(Coins(1));
  phone.Wait(1);
  QVInventory::RetrieveServerInventory({}, {});
  phone.Wait(1);
  EXPECT_EQ(Shown("Coin"), 9);
  Deeds::unheard = 0;
  phone.Quit();
  phone.Launch();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 9);
}

TEST_F(EarnedGoods, AreNotSentAgainWhenAnOlderVersionHasKeptThemThoughTheyHadArrived) {
  server.GoDown();
  QVInventory::GrantItems(Coins(10));
  QVInventory::GrantItems(Coins(1));
  phone.Quit();
  phone.Open();
  phone.Use().LoadSettings();
  PersistenceManager file(phone.Use(), {.DataPath = phone.Use().paths.User.TallyholdQueue, .SerializeTypes = true});
  Json queue = *file.Peek();
  Json& waiting = *queue.Find("RequestsQueue");
  waiting.Items().at(0)["IsMade"] = true;
  EXPECT_TRUE(file.Save(queue));
  phone.Kill();
  server.ComeBack();
  phone.Launch();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 101);
}

// The server has not heard that the phone has won "level" and paid for "mission". Then it shows another copy.
TEST_F(EarnedGoods, AreDueOnlyForWhatTheOtherCopyDoesNotCount) {
  const struct {
    const char* other;
    std::vector<std::string> won, paid;
    bool hasHeard;
    int coins;
  } cases[] = {
      {"knows nothing", {}, {}, false, 109},
      {"has won the same", {"level"}, {}, false, 99},
      {"has heard of this phone's doing", {"level"}, {"mission"}, true, 109},
      {"has paid for the same", {}, {"mission"}, false, 110},
      {"has paid for what is given up", {}, {"lost", "lost too"}, false, 111},
  };
  server.GoDown();
  for (const auto& one : cases) {
    SCOPED_TRACE(one.other);
    phone.Kill();
    phone.Start();
    Win("level");
    PayFor("mission");
    const auto other = std::make_shared<Deeds>();
    other->won = one.won;
    other->paid = one.paid;
    if (one.hasHeard) other->stamps = Own().stamps;
    Queue().MeetCopies(Own(), {other});
    EXPECT_EQ(Shown("Coin"), one.coins);
  }
}

// The phone has spent all, also the ten coins of "level". Then it hears that another device was paid for that, and has
// perhaps spent some.
TEST_F(EarnedGoods, ThatASpendingLacksAreForgivenWhereItsClaimSaysSo) {
  for (const int spentThere : {0, 60, 100}) {
    server.GoDown();
    Win("level");
    {
      const QVInventory::Claim claim("all", QVInventory::Claim::Lack::IsForgiven);
      QVInventory::DisposeItems(Coins(110));
      Own().won.push_back("all");
      QVApi::SaveData();
    }
    const auto other = std::make_shared<Deeds>();
    other->won = {"level"};
    Queue().MeetCopies(Own(), {other});
    EXPECT_EQ(Shown("Coin"), 0);

    if (spentThere > 0) ChangeOnServer("dispose", QVInventoryItemsGenerated::Coin_Id, spentThere);
    phone.Quit();
    server.ComeBack();
    phone.Launch();
    Drain(phone);
    EXPECT_EQ(Counted("Coin"), 0);
    QVInventory::GrantItems(Coins(100));
    Drain(phone);
  }
}

// The other copy has paid for what is given up, and spent all that was left.
TEST_F(EarnedGoods, ThatComeBackPayForWhatWaits) {
  server.GoDown();
  PayFor("mission");
  const auto other = std::make_shared<Deeds>();
  other->paid = {"lost", "lost too"};
  Queue().MeetCopies(Own(), {other});
  ChangeOnServer("dispose", QVInventoryItemsGenerated::Coin_Id, 100);
  phone.Quit();
  server.ComeBack();
  phone.Launch();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 1);
}

// Another device's spending has arrived since the phone's login.
TEST_F(EarnedGoods, ThatASpendingLacksAreForgivenThoughOnlyTheServerKnowsOfIt) {
  ChangeOnServer("dispose", QVInventoryItemsGenerated::Coin_Id, 40);
  {
    const QVInventory::Claim claim("all", QVInventory::Claim::Lack::IsForgiven);
    QVInventory::DisposeItems(Coins(100));
  }
  QVInventory::GrantItems(Crystals(3));
  QVApi::SaveData();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 0);
  EXPECT_EQ(Counted("Crystal"), 3);
}

TEST_F(EarnedGoods, AllStayWhenTheProfileCannotTellWhichAreDue) {
  server.GoDown();
  for (const char* level : {"won there, too", "level", "damaged"}) Win(level);
  const auto other = std::make_shared<Deeds>();
  other->won = {"won there, too"};
  EXPECT_ANY_THROW(Queue().MeetCopies(Own(), {other}));
  server.ComeBack();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 130);
}

TEST_F(EarnedGoods, ComeBackWhenTheServerHasForgottenThem) {
  QVInventory::GrantItems(Crystals(20));
  Drain(phone);
  SpendOnServer(15);
  Queue().KeepForgotten();
  Queue().MeetCopies(Own(), {});
  EXPECT_TRUE(QVInventory::IsOutdated());
  Queue().SafeRetrieveFullUserProfile({});
  Drain(phone);
  EXPECT_EQ(Counted("Crystal"), 20);
  EXPECT_FALSE(QVInventory::IsOutdated());
}

TEST_F(EarnedGoods, AreDroppedAtTheNextStartWhenAnotherDeviceWasPaidForTheSame) {
  TestDevice tablet{server.Address()};
  tablet.makeProfile = phone.makeProfile;
  tablet.Launch();
  for (TestDevice* device : {&phone, &tablet}) {
    device->SignIn();
    device->Quit();
    device->Launch();
  }
  Win("level");
  Drain(tablet);
  phone.Use();
  Win("level");
  ASSERT_TRUE(phone.Until(QVApi::NeedsNewStart));
  EXPECT_EQ(Shown("Coin"), 110);
  phone.Kill();
  phone.Launch();
  Drain(phone);
  EXPECT_EQ(Counted("Coin"), 110);
}

TEST_F(EarnedGoods, TellTheLogWhereTheyAre) {
  phone.settings->Log.Tallyhold.LiveLogs = true;
  phone.Quit();
  phone.Launch();
  server.FailNext("grant", Fault::Status(503));
  Win("level");
  phone.Wait(1);
  phone.Kill();
  server.FailNext("grant", Fault::Reset().AfterActing());
  phone.Launch();
  Drain(phone);
  phone.Wait();
  server.GoDown();
  Win("next");
  phone.Wait();
  const auto other = std::make_shared<Deeds>();
  other->won = {"next"};
  other->paid = {"lost"};
  Queue().MeetCopies(Own(), {other});
  phone.Wait();

  std::vector<std::string> told;
  for (const std::string& line : Split(silence.Text(), '\n'))
    if (const size_t start = line.find("Goods "); start != line.npos) told.push_back(line.substr(start));
  EXPECT_THAT(told, testing::ElementsAre(R"(Goods waiting: 10 Coin, claim "level")",     //
                                         R"(Goods sent: 10 Coin, claim "level")",        //
                                         R"(Goods refused: 10 Coin, claim "level")",     //
                                         R"(Goods waiting: 10 Coin, claim "level")",     // after the kill
                                         R"(Goods sent: 10 Coin, claim "level")",        //
                                         R"(Goods unanswered: 10 Coin, claim "level")",  //
                                         R"(Goods arrived: 10 Coin, claim "level")",     //
                                         R"(Goods waiting: 10 Coin, claim "next")",      //
                                         R"(Goods waiting: 1 Coin, claim "given back")",
                                         R"(Goods dropped: 10 Coin, claim "next")"));
}

// The phone hears whether they have arrived while another window covers the game, and then another device wins as much.
TEST_F(EarnedGoods, ArePaidOnceThoughTheGameDiesOutOfSightAfterALostAnswer) {
  int coins = 100;
  for (const Fault& fault : {Fault::Reset().AfterActing(), Fault::Reset()}) {
    server.FailNext("grant", fault);
    server.ForgetCalls();
    Win("level");
    EXPECT_TRUE(phone.Until([&] { return !server.Calls("grant").empty(); }));
    phone.GetWorld().SetFocus(false);
    phone.Wait(10);
    ChangeOnServer("grant", QVInventoryItemsGenerated::Coin_Id, 10);
    phone.Kill();
    phone.Launch();
    Drain(phone);
    EXPECT_EQ(Counted("Coin"), coins += 20);
  }
}

// The server hears of the profile before it gets the goods.
TEST_F(EarnedGoods, AreThereForACouponThatTheyPayFor) {
  const Guid rocketForAFriend = *Guid::Parse("0f17620e-5f69-415e-9ca7-3e1afbeaac4b");  // for 5 crystals
  std::vector<std::string> heard;
  const auto buy = [&] {
    QVInventory::GrantItems(Crystals(5));
    QVCoupons::Purchase(
        rocketForAFriend, {QVApi::UserId()}, [&](const auto&) { heard.push_back("done"); },
        [&](std::exception_ptr failure) { heard.push_back(backend::MessageOf(failure)); });
  };
  buy();
  Drain(phone);
  EXPECT_THAT(heard, testing::ElementsAre("done"));

  server.SetHostAway("coffer", true);
  buy();
  phone.Wait(10);
  EXPECT_EQ(heard.size(), 1);
  server.SetHostAway("coffer", false);
  Drain(phone);
  EXPECT_THAT(heard, testing::ElementsAre("done", "done"));
}

// Their requests look alike, so the server's amounts alone do not tell whose was made.
TEST_F(EarnedGoods, AreNeitherLostNorPaidTwiceWhenAnAnswerIsLostWhileAnotherDevicePlays) {
  int coins = 100;
  for (const bool isExpected : {true, false}) {  // that it plays; or that turns out afterwards
    Own().awaitsOthers = isExpected;
    const auto hearOfOthers = [&] {
      phone.Wait();
      if (!isExpected) Queue().MeetCopies(Own(), {});
    };
    server.FailNext("dispose", Fault::Reset().AfterActing());
    QVInventory::DisposeItems(Coins(1));
    hearOfOthers();
    Drain(phone);
    EXPECT_EQ(Counted("Coin"), coins -= 1);

    server.FailNext("grant", Fault::Reset());
    QVInventory::GrantItems(Coins(10));
    hearOfOthers();
    ChangeOnServer("grant", QVInventoryItemsGenerated::Coin_Id, 10);
    Drain(phone);
    EXPECT_EQ(Counted("Coin"), coins += 20);
  }
}

}  // namespace
}  // namespace lumora
