/*
 * Tests the contracts that compute something, with values small enough to follow by hand. The
 * first test differs: it reads the header sources from disk and compares them with what
 * DeclareContractSignals declares, so a new signal struct that is not declared fails here.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "base/files.h"
#include "base/log.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/signals.h"

namespace lumora {
namespace {

using Amounts = TransactionEntity::Amounts;

const Guid A = *Guid::Parse("aaaaaaaa-0000-0000-0000-000000000000"),
           B = *Guid::Parse("bbbbbbbb-0000-0000-0000-000000000000");

TEST(Contracts, EverySignalIsDeclared) {
  SignalBus signals;
  DeclareContractSignals(signals);
  EXPECT_TRUE(signals.IsDeclared("OnSocialLogout"));
  // Finds structs at the start of a line whose names end in Signal, with or without bases. Forward
  // declarations have no brace and do not match, and names that begin with Base are left out.
  const std::regex definition("\nstruct (?!Base)(\\w+Signal)( final)?( : [^{;]*)? \\{");
  int count = 0;
  // The path is relative, so the test has to run from the source root.
  for (const auto& header : std::filesystem::directory_iterator("framework/contracts")) {
    const std::string text = *ReadFile(header.path());
    for (std::sregex_iterator found(text.begin(), text.end(), definition), end; found != end; ++found, ++count)
      EXPECT_TRUE(signals.IsDeclared((*found)[1].str())) << (*found)[1] << " of " << header.path();
  }
  // Guards against a pattern that no longer finds anything, with which the loop would pass
  // unnoticed.
  EXPECT_GT(count, 50);
}

TEST(Contracts, TheEndOfALevelTellsItsFields) {
  EXPECT_EQ((GameFieldExitSignalEntity{7, true, nullptr}.Text()),
            "Type: GameFieldExitSignalEntity; LevelNum 7; IsFailed True");
}

TEST(Transaction, TellsWhatCameAndWhatWent) {
  // An item missing on one side counts as 0: A goes from 5 to 8 and gives 3, B comes new and gives
  // 2.
  EXPECT_EQ(TransactionEntity::GetCurrencySource({{A, 5}}, {{A, 8}, {B, 2}}), (Amounts{{A, 3}, {B, 2}}));
  EXPECT_EQ(TransactionEntity::GetCurrencySink({{A, 5}, {B, 2}}, {{A, 1}}), (Amounts{{A, -4}, {B, -2}}));
  const TransactionEntity transaction({{A, 5}}, {{A, 4}}, {}, {{A, -1}});
  EXPECT_EQ(transaction.GetCurrencyBalanceText(), R"({"aaaaaaaa-0000-0000-0000-000000000000":5})");
  EXPECT_EQ(transaction.GetCurrencySourceText(), std::nullopt);
  EXPECT_NE(transaction.Id, TransactionEntity({}, {}, {}, {}).Id);
  EXPECT_EQ(TransactionEntity({}, {}, {}, {}, B).Id, B);
}

// Only the first cost and the first item count: 3 and 1 make the offer soft despite the second
// cost of 0, and a first cost of 0 brings back the guid.
TEST(Offers, AreSoftOnlyWithAPriceAndGoods) {
  OfferConfigEntity offer;
  offer.TallyholdPackageId = A;
  offer.SoftCurrencyPackage = std::make_shared<SoftCurrencyPackageEntity>();
  auto& package = *offer.SoftCurrencyPackage;
  package = {"coins", {{nullptr, 3}, {nullptr, 0}}, {{nullptr, 1}}};
  EXPECT_EQ(offer.Id(), "coins");
  package.Costs[0].Amount = 0;
  EXPECT_EQ(offer.Id(), A.Text());
}

// The empty id is passed over silently and xyz with a logged error, so one item is left.
TEST(Rewards, StoredIdsThatAreNoGuidsAreSkipped) {
  log::SetPrinting(false);
  ItemTypeWithItems items;
  FieldReader reader;
  FieldTypeOf<ItemTypeWithItems>().read(
      &items, Json::Parse("{\"serializedIds\": [\"" + A.Text() + "\", \"\", \"xyz\"]}"), reader);
  EXPECT_EQ(items.Items, std::vector{ItemId(A)});
  log::SetPrinting(true);
}

TEST(Notifications, AReminderTellsItsFields) {
  EXPECT_THAT((LocalNotificationConfig{5, "abc", "", "", "", ""}.Text()),
              testing::StartsWith("Seconds 5\nTitle abc\n"));
  EXPECT_THROW(PendingNotification(nullptr), std::invalid_argument);
}

struct Popup : BasePopup {
  void Reset() override {}
};

class Popups : public testing::Test {
 protected:
  Popup& Make(const char* id) {
    Popup& popup = world.Create(id).Add<Popup>();
    popup.Init(std::make_shared<PopupDataEntity>(PopupDataEntity{.PopupId = id}));
    return popup;
  }
  World world;
};

// The popup starts out shown, so the first ShowIfHided does nothing, and neither does the second
// Hide.
TEST_F(Popups, HideAndShowOnlyOnce) {
  Popup& popup = Make("a");
  std::string calls;
  popup.OnHide.On([&](BasePopup&) { calls += 'h'; }).Forever();
  popup.OnShowAfterHided.On([&](BasePopup&) { calls += 's'; }).Forever();
  popup.ShowIfHided();
  popup.Hide();
  popup.Hide();
  popup.ShowIfHided();
  EXPECT_EQ(calls, "hs");
}

// Setting the same child again raises no event, and neither does the closing of a child, so only
// two former values are recorded: null and child.
TEST_F(Popups, FollowTheirChildButNotAFormerOne) {
  Popup &parent = Make("a"), &child = Make("b"), &other = Make("c");
  std::vector<BasePopup*> previous;
  parent.OnChildChanged.On([&](BasePopup&, BasePopup* old) { previous.push_back(old); }).Forever();
  parent.SetChild(&child);
  parent.SetChild(&child);
  child.Open();
  EXPECT_TRUE(parent.HasChild());
  parent.SetChild(&other);
  child.Close();
  EXPECT_TRUE(parent.HasChild());
  other.Close();
  EXPECT_FALSE(parent.HasChild());
  EXPECT_THAT(previous, testing::ElementsAre(nullptr, &child));
}

// This is no order for sorting: a and b each give -1 against the other, so only equality can be
// told from it.
TEST_F(Popups, AreEqualByTheirIds) {
  EXPECT_EQ(Make("a").CompareTo(&Make("a")), 0);
  EXPECT_EQ(Make("a").CompareTo(&Make("b")), -1);
  EXPECT_EQ(Make("b").CompareTo(&Make("a")), -1);
  EXPECT_EQ(Make("a").CompareTo(nullptr), 1);
}

}  // namespace
}  // namespace lumora
