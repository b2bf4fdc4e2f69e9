// Identities, records, exchange values, analytics and notifications.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "backend/api/chimer.h"
#include "backend/api/whirlo.h"
#include "backend/local/test_player.h"

namespace lumora::backend::coffer {
namespace {

using Code = shared::GenericFailureCode;
using signet::IdentityId;

// An update that sets one record. The version is the one that the coffer is expected to have; 0
// fits a coffer to which nothing was saved yet.
UpdateRequest Setting(const CofferId& coffer, const char* name, int64_t version, bool isPublic = false) {
  const IdentifiedCofferRecord record{
      .Tags = {{"data"}}, .IsPublic = isPublic, .Id = {name}, .Values = {{":long", "1"}}};
  return {{CofferOperation::SetRecord{{record}}}, coffer, {version}};
}
auto Save(TestPlayer& player, const UpdateRequest& request) {
  return player.Ask("coffer", &CofferUpdateServiceClient::Update, request);
}
// Asks for the tag that Setting gives its records, so it finds what Save wrote.
auto Fetch(TestPlayer& player, const CofferId& id) {
  return player.Ask("coffer", &CofferQueryServiceClient::FetchFiltered,
                    CofferQuery{.Tags = TagQuery::Tagged{{"data"}}, .Id = id});
}

// The id is empty if nobody has the alias.
auto Resolve(TestPlayer& player, const std::string& alias) {
  return player
      .Ask("signet", &signet::IdentityToolsServiceClient::ResolveAliases, player.app, std::vector{TestAlias(alias).Id})
      .GetRight()
      .Resolved.at(0)
      .CurrentId;
}

using Players = TwoPlayers;

TEST_F(Players, AKnownAliasLeadsToItsIdentity) {
  EXPECT_NE(ann.id, bob.id);
  ann.Become(ann.Bind("ann's account"));
  // A new TestPlayer with a known alias gets the identity that the alias is bound to, so comparing
  // ids shows where each alias leads.
  EXPECT_EQ(TestPlayer(server.Address(), "ann").id, ann.id);
  EXPECT_EQ(TestPlayer(server.Address(), "ann's account").id, ann.id);

  EXPECT_TRUE(Resolve(bob, "ann's account"));
  EXPECT_FALSE(Resolve(bob, "nobody"));

  // Once "ann" is unbound, a login with it must lead to some other identity.
  ann.Become(ann.Ask("signet", &signet::MutationsServiceClient::Unbind, ann.app, IdentityId{ann.id}, TestAlias("ann"),
                     false, ann.noExtras));
  EXPECT_NE(TestPlayer(server.Address(), "ann").id, ann.id);
}

TEST_F(Players, WhatOthersAreToldOfAPlayerLeadsToHimButLetsNobodyIn) {
  // The record is public so that Bob, too, finds something under the id that he is told.
  Save(ann, Setting(ann.Coffer(), "$public", 0, true));
  // Ann asks about herself as well: even she is not told her real id this way.
  for (TestPlayer* asker : {&ann, &bob}) {
    const std::string token = std::exchange(asker->token->Token, "");  // the game resolves aliases without one
    const CofferId told{*Resolve(*asker, "ann"), ann.app};
    // The token is put back for the query, and cleared again before the login so that only the
    // told id could open the account.
    asker->token->Token = token;
    EXPECT_NE(told.Owner.Value, ann.id);
    const auto seen =
        asker->Ask("coffer", &CofferQueryServiceClient::FetchFilteredPublic, CofferPublicQuery{.Ids = {told}});
    // The query accepts the told id and repeats it, without giving away the real one.
    EXPECT_EQ(seen.GetRight().at(0).Id.Owner, told.Owner);
    asker->token->Token.clear();
    const auto login =
        asker->Ask("signet", &signet::LoginServiceClient::LoginWithPrimaryId, ann.app, told.Owner, ann.noExtras);
    EXPECT_EQ(login.GetLeft().Code, Code::EntityNotFound);
  }
}

TEST_F(Players, RecordsChangeOnlyFromTheExpectedVersion) {
  EXPECT_EQ(Fetch(ann, ann.Coffer()).GetLeft().Code, Code::EntityNotFound);
  EXPECT_EQ(Save(ann, Setting(ann.Coffer(), "level", 0)).GetRight().Version, 1);
  // The coffer is at version 1 by now, so an update that expects 0 is refused as a whole. The
  // count of 2 records below shows that "lost" was not written.
  EXPECT_EQ(Save(ann, Setting(ann.Coffer(), "lost", 0)).GetLeft().Code, Code::VersionDiverge);
  EXPECT_EQ(Save(ann, Setting(ann.Coffer(), "$public", 1, true)).GetRight().Version, 2);
  EXPECT_EQ(Fetch(ann, ann.Coffer()).GetRight().Coffer.Records.Size(), 2u);

  const auto seen = bob.Ask("coffer", &CofferQueryServiceClient::FetchFilteredPublic,
                            CofferPublicQuery{.Ids = {ann.Coffer(), bob.Coffer()}});
  // Bob's coffer has nothing in it and is left out of the answer without an error; of Ann's
  // records only the public one is shown.
  ASSERT_EQ(seen.GetRight().size(), 1u);
  ASSERT_EQ(seen.GetRight()[0].Records.Size(), 1u);
  EXPECT_EQ(seen.GetRight()[0].Records.begin()->first.Id, "$public");
}

TEST_F(Players, NobodyTouchesWhatIsAnothers) {
  Save(ann, Setting(ann.Coffer(), "level", 0));
  // Compared at the end, to catch any attempt below that was refused in its answer but still
  // changed something.
  const Json before = server.Player(ann.id);
  // Ann's identity id in the form of an alias, which Bob tries to bind to himself.
  const signet::Alias annsId{signet::AliasData::IdentityAliasData(), signet::AliasId::IdentityId{{ann.id}}};
  const auto bind = [&](Guid to, signet::Alias alias) {
    return bob.Ask("signet", &signet::MutationsServiceClient::Bind, bob.app, IdentityId{to}, alias, false,
                   bob.noExtras);
  };
  EXPECT_EQ(Fetch(bob, ann.Coffer()).GetLeft().Code, Code::AccessDenied);
  // 1 is the version that Ann's coffer really has, so the refusal comes from the ownership and not
  // from the version.
  EXPECT_EQ(Save(bob, Setting(ann.Coffer(), "level", 1)).GetLeft().Code, Code::AccessDenied);
  EXPECT_TRUE(bob.Ask("coffer", &CofferUpdateServiceClient::Merge, std::vector{ann.Coffer()}, bob.Coffer(),
                      Setting(bob.Coffer(), "level", 0))
                  .IsLeft());
  EXPECT_TRUE(bind(ann.id, TestAlias("back door")).IsLeft());
  EXPECT_TRUE(bind(bob.id, annsId).IsLeft());
  // The answer is not looked at; whether Ann's goods changed shows in the comparison below.
  bob.Grant(Some(5), tallyhold::BucketID{.User = ann.id, .Bucket = "@"});
  EXPECT_EQ(server.Player(ann.id), before);
}

TEST_F(Players, AGuestWhoBindsAnOlderAccountBringsRecordsAndGoods) {
  Save(bob, Setting(bob.Coffer(), "level", 0));
  ann.Grant(Some(20));
  bob.Grant(Some(5));
  // Logs in before the binding, so it goes on with the guest's old identity and token.
  TestPlayer otherDevice(server.Address(), "bob");
  // Kept now, because bob.Coffer() names another coffer once Bob has become Ann.
  const CofferId guests = bob.Coffer();

  // The client does not learn of the success and repeats the call with its old identity, which has
  // to work and must not move the goods twice.
  bob.Bind("ann");  // its answer is lost
  bob.Become(bob.Bind("ann"));
  EXPECT_EQ(bob.id, ann.id);
  EXPECT_THAT(server.Players(), testing::ElementsAre(ann.id));
  // The guest's records are not mixed into Ann's; his coffer is listed beside hers as a previous
  // one until it is merged.
  EXPECT_EQ(Fetch(bob, ann.Coffer()).GetRight().Previous.at(0).Records.Size(), 1u);

  EXPECT_EQ(Fetch(otherDevice, guests).GetRight().Coffer.Locked->ReplacedBy.Owner.Value, ann.id);
  // 1 was the guest coffer's version, but the coffer is locked now and takes no more changes.
  EXPECT_EQ(Save(otherDevice, Setting(guests, "level", 1)).GetLeft().Code, Code::VersionDiverge);
  otherDevice.Grant(Some(1));
  // Ann's 20, the guest's 5 counted once despite two bindings, and the 1 that was granted through
  // the old identity.
  EXPECT_EQ(server.Amount(ann.id, "Crystal"), 26);
  otherDevice.token->Token.clear();
  // The guest's old id still logs in, but leads to Ann's identity.
  otherDevice.Become(
      otherDevice.Ask("signet", &signet::LoginServiceClient::LoginWithPrimaryId, ann.app, guests.Owner, ann.noExtras));
  EXPECT_EQ(otherDevice.id, ann.id);

  const auto merge = [&](int64_t version) {
    return bob.Ask("coffer", &CofferUpdateServiceClient::Merge, std::vector{guests}, ann.Coffer(),
                   Setting(ann.Coffer(), "level", version));
  };
  // A merge that expects the wrong version must leave the previous coffer in the list, so that it
  // can be tried again.
  EXPECT_EQ(merge(7).GetLeft().Code, Code::VersionDiverge);
  EXPECT_EQ(Fetch(ann, ann.Coffer()).GetRight().Previous.size(), 1u);
  // Ann never saved anything herself, so her coffer is still at version 0. After the merge no
  // previous coffer is left.
  EXPECT_EQ(merge(0).GetRight().Records.Size(), 1u);
  EXPECT_TRUE(Fetch(ann, ann.Coffer()).GetRight().Previous.empty());
}

TEST_F(Players, AContextIsReadAsItWasSaved) {
  const signet::ContextId id{"facebook"};
  const auto read = [&](TestPlayer& reader) {
    return reader.Ask("signet", &signet::MutationsServiceClient::ReadContext, IdentityId{ann.id}, id, ann.app);
  };
  // Ann's own missing context is not found, whereas Bob is denied access below even though there
  // is one.
  EXPECT_EQ(read(ann).GetLeft().Code, Code::EntityNotFound);
  ann.Ask("signet", &signet::MutationsServiceClient::SaveContext, IdentityId{ann.id}, id, ann.app,
          signet::ContextData{{{"birthday", "today"}}}, ann.noExtras);
  EXPECT_EQ(ToJson(read(ann).GetRight().Data), R"({"birthday":"today"})");
  EXPECT_EQ(read(bob).GetLeft().Code, Code::AccessDenied);
}

TEST_F(Players, AValueWaitsForItsTargetUntilOneOfTheTwoDestroysIt) {
  // The key has a tab in it, and setting and destroying must still mean the same value.
  ExchangeId id{{ann.id}, ExchangeScope::SpecificApp{ann.app}, {"a\tkey"}, {bob.id}, {"gifts"}};
  // Takes bob.id at the time of each call, so after Become it asks for the new identity.
  const auto count = [&](const char* context) {
    return bob
        .Ask("coffer", &ExchangeServiceClient::GetValues, IdentityId{bob.id}, id.Scope, ExchangeContextId{context})
        .GetRight()
        .size();
  };
  TestPlayer eve(server.Address(), "eve");
  // Eve is not the source that the id names, so she may not set the value.
  EXPECT_TRUE(eve.Ask("coffer", &ExchangeServiceClient::SetValue, id, ExchangeValue()).IsLeft());
  // Setting the same id twice leaves one value, not two.
  for (int i = 0; i < 2; ++i) ann.Ask("coffer", &ExchangeServiceClient::SetValue, id, ExchangeValue());
  // Eve is neither source nor target, so her call must leave the value where it is.
  eve.Ask("coffer", &ExchangeServiceClient::DestroyValues, std::vector{id});
  EXPECT_EQ(count("gifts"), 1u);
  // "gift" is the beginning of "gifts" and must not match it.
  EXPECT_EQ(count("gift"), 0u);
  // Bob takes on Eve's identity, and the value sent to his old one has to follow him.
  bob.Become(bob.Bind("eve"));
  EXPECT_EQ(count("gifts"), 1u);
  // The id still holds Bob's former identity, as it was copied at the start.
  id.Target = {bob.id};
  bob.Ask("coffer", &ExchangeServiceClient::DestroyValues, std::vector{id});
  EXPECT_EQ(count("gifts"), 0u);
}

TEST_F(Players, EventsAreKeptInOrderAndTraitsByName) {
  // Twelve events, because an order by text would put 10 and 11 before 2; the check at index 10
  // would notice.
  for (int16_t id = 0; id < 12; ++id) {
    ann.Ask("whirlo", &whirlo::EventServiceClient::SendEvent, whirlo::ClientEvent{.EventID = id});
    const common::traits::Trait level = common::traits::Trait::tl{common::traits::TraitLongStruct{id, "Level"}};
    ann.Ask("whirlo", &whirlo::TraitServiceClient::SendTraits, whirlo::ClientTraitData{.Contexts = {level}});
  }
  const Json kept = server.Player(ann.id);
  EXPECT_EQ(kept.At("events").Items().at(10).At("eventID").Int(), 10);
  // A trait that is sent again replaces the one of the same name, so only the last value is left.
  EXPECT_EQ(kept.At("traits").Write(), R"({"Level":11})");
}

TEST_F(Players, ANotificationCanBeChangedOrCancelledUntilItIsSent) {
  using Client = chimer::NotificationServiceClient;
  const DateTime due = server.Now() + std::chrono::hours(1);
  const auto create = [&](const Guid& recipient, std::optional<Guid> replaced = {}) {
    return ann.Ask("chimer", &Client::Register, chimer::NotificationProvider::OneSignal,
                   chimer::Notification{.SendAfter = due.Text("yyyy-MM-ddTHH:mm:ss") + ".0Z[UTC]",
                                        .Recipients = {{"signet_ids", {recipient.Text()}}},
                                        .CollapseId = replaced});
  };
  EXPECT_EQ(BranchOf(create(Guid::New()), 2), "UsersAreNotSubscribed");
  // The second notification replaces the first, whose id is ready because the two are initialised
  // from left to right.
  const auto first = create(ann.id).GetRight().Id, second = create(ann.id, first.Id).GetRight().Id;
  // The time was sent as a date but is told as Unix seconds.
  EXPECT_EQ(ann.Ask("chimer", &Client::FetchByID, second).GetRight().SendAfter,
            std::to_string(static_cast<int64_t>(due.UnixSeconds())));
  // Being replaced has cancelled the first one.
  EXPECT_EQ(BranchOf(ann.Ask("chimer", &Client::Cancel, first), 2), "NotificationIsAlreadyCanceled");
  // Bob is neither author nor recipient, so for him the notification does not exist.
  EXPECT_EQ(BranchOf(bob.Ask("chimer", &Client::Cancel, second), 2), "NotificationNotFound");
  // An hour past the time at which it was due.
  server.MoveClock(std::chrono::hours(2));
  EXPECT_EQ(BranchOf(ann.Ask("chimer", &Client::Cancel, second), 2), "NotificationIsAlreadySent");
}

}  // namespace
}  // namespace lumora::backend::coffer
