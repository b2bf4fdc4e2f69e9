// tests/old_data/1.0.0 is the data folder of a player of that version. It is never to be regenerated or edited: when
// these tests fail, so would the update on every player's device. A later version adds a folder of its own.
//
// The player won level 1, subscribed, claimed a coupon and scored 100. Then the server went away. Level 2, a request of
// every kind for the economy, a score, changes of the exchange and analytics events wait on the device, and a purchase
// at the store.
#include <gmock/gmock.h>

#include "game/game.h"
#include "sdk/content/ladders/testing.h"
#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/payments/testing.h"
#include "sdk/session/analytics/qv_telemetry.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/session/exchange/exchange_controller.h"
#include "tests/runs/game_run.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::Not;

struct OldData : testing::Test {
  OldData() {
    std::filesystem::copy("tests/old_data/1.0.0", folder.path / "data", std::filesystem::copy_options::recursive);
  }

  void SeeTheMap() {
    run.GetPlayer().Tap("Let's go!");
    run.GetPlayer().Tap("Lovely!");  // he is thanked for the purchase that the store hands over
    run.OnMap().Listen();
    run.GetPlayer().See("Level 3");
    EXPECT_EQ(QVApi::UserId(), player);
    EXPECT_EQ(QVApi::DeviceId(), "5de11d93-07df-43b9-831e-0e31bb4639b5");
    EXPECT_EQ(GoodsTest::Shown("Crystal"), 156);
    EXPECT_EQ(GoodsTest::Shown("Coin", "gifts"), 9);
    EXPECT_EQ(GoodsTest::Shown("Coin", "spare"), 0);
  }
  void Quit() {
    run.Quit();
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder.path))
      EXPECT_THAT(file.path().filename().string(), Not(HasSubstr("unreadable")));
  }

  const Guid player = *Guid::Parse("60db1842-6b9d-424b-aeac-49268da9bbb8");
  const AllTimeLadder ladder;
  log::Recorder quiet;
  const TestFolder folder;
  GameRun run{folder.path, DateTime(2026, 1, 5, 12, 0, 0, 0, DateTime::Kind::Utc)};
};

TEST_F(OldData, IsAllThereWithoutAServer) {
  run.Choose("--backend none");
  SeeTheMap();
  EXPECT_EQ(GoodsTest::Queue().GetQueue().size(), 8) << "with the purchase that the store still had to hand over";
  EXPECT_EQ(QVPayments::LocalPurchaseHistory().size(), 4);
  EXPECT_EQ(QVPayments::UserSubsAndDeliveries().UserDeliveries.at(0).PackageId, PurchaseTest::DailyCrystals);
  EXPECT_EQ(QVCoupons::Coupons().СlaimedCoupons.at(0)->Name, "Welcome");
  EXPECT_EQ(ladder.FetchCachedScores()->Others.at(0).UserData, "Ada");
  EXPECT_TRUE(ladder.HaveNotSentResults());
  EXPECT_EQ(QVTraitsGenerated::Engagement::TotalGamesPlayed.Get(), 2);
  EXPECT_EQ(QVTelemetry::DayBuckets().at(4), 1);
  EXPECT_EQ(QVTelemetry::TotalSessionsPlayed(), 2);
  Quit();
}

TEST_F(OldData, WhatWaitsInItReachesTheServer) {
  SeeTheMap();
  run.GetPlayer().Wait(2);
  std::vector<std::string> answers;
  ladder.FetchTop(1, {},
                  [&](const auto& top) { answers.push_back(top.Me->UserData + " " + std::to_string(top.Me->Score)); });
  run.GetPlayer().Wait(0.1);
  const auto list = [&](const auto& values) {
    for (const auto& value : values) answers.push_back(value.Id.Name);
  };
  run.GetGame().Sdk().Get<ExchangeController>().GetExchange(player, "gifts", list, {});
  run.GetPlayer().Wait(0.1);
  EXPECT_THAT(answers, ElementsAre("Ada 250", "second"));
  Quit();

  const LocalBackend server({.folder = folder.path / "data/backend"});
  EXPECT_EQ(server.Players(), std::vector{player});
  EXPECT_EQ(server.Amount(player, "Crystal"), 156);
  EXPECT_EQ(server.Amount(player, "Crystal", "gifts"), 490);
  EXPECT_EQ(server.Amount(player, "Coin", "gifts"), 9);
  EXPECT_EQ(server.Amount(player, "Coin", "spare"), 0);
  const Json known = server.Player(player);
  EXPECT_THAT(known.At("records").Write(), HasSubstr(R"(Indexes.[1]:long":"2")"));
  EXPECT_THAT(known.At("traits").Write(), HasSubstr("lanterns"));
  EXPECT_THAT(known.At("events").Write(), testing::AllOf(HasSubstr("old step"), HasSubstr("old offer")));
  EXPECT_EQ(LocalStore(Device::Current()).OpenTransactions(), 0);
}

}  // namespace
}  // namespace lumora
