/*
 * Plays stories by sending verbs to the real sdk_driver program and checking its answers, often
 * along with what the local server keeps. Apart from the first test they go through DrivenPhone,
 * whose data folder outlives a run, so restarts and reinstalls can be played. The fixture gives
 * each test a new server, which the phones of that test share.
 */
#include <map>

#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

using testing::HasSubstr;

using SessionStory = DriverTest;

// Needs no fixture, for with the backend "none" there is no server and login ends offline. Some
// verbs fail, so the exit status is 1, yet those after them still run.
TEST(DriverProgram, TakesVerbsAsArgumentsAndTellsWhatItDoesNotUnderstand) {
  const TestFolder folder;
  // The order counts: the inventory comes last and shows that the failed grants added nothing to
  // the two coins. Surplus blanks, as in the first grant, are dropped.
  const std::pair<const char*, const char*> talk[] = {{"init", "ok"},
                                                      {"login", "offline"},
                                                      {"grant  Coin:2 ", "ok"},
                                                      {"grant Coin:two", "failed: \"two\" is no number"},
                                                      {"grant", "failed: usage: grant ITEMS [BUCKET]"},
                                                      {"steal", "failed: \"steal\" is no verb; --help lists them"},
                                                      {"inventory", "Coin:2"}};
  std::vector<std::string> arguments{"--data", folder.path, "--backend", "none"};
  for (const auto& [line, answer] : talk) arguments.push_back(line);
  TestProgram program("sdk_driver", arguments);
  for (const auto& [line, answer] : talk) EXPECT_EQ(program.ReadLine(), answer);
  EXPECT_EQ(program.Wait(), 1);

  const auto help = [](TestProgram::Start start) {
    const TestProgram asked("sdk_driver", {"--help"}, start);
    std::string text;
    while (const auto line = asked.ReadLine()) text += *line;
    return text;
  };
  const std::string text = help(TestProgram::Start::Loaded);
  EXPECT_THAT(text, HasSubstr("grant ITEMS [BUCKET]"));
  EXPECT_EQ(help(TestProgram::Start::Copied), text);
}

TEST_F(SessionStory, NotificationsAreCreatedChangedListedAndCancelled) {
  DrivenPhone ann(server);
  ann.Do({"notify Lives " + InHours(1) + " Come back", "notify Chest " + InHours(2) + " It is open",
          "retitle Lives Hearts"});
  // A retitle registers the notification again as a whole: the last call holds the new title
  // beside the old text.
  EXPECT_THAT(server.Calls("register").back().body, testing::AllOf(HasSubstr("Hearts"), HasSubstr("Come back")));
  EXPECT_THAT(Split(Replace(ann("notifications"), " ", ""), ','), testing::UnorderedElementsAre("Hearts", "Chest"));

  ann.Do({"cancel-notification Chest"});
  // Reinstall deletes the saved files and starts nothing, so init and login have to follow. What
  // is listed afterwards cannot come from the deleted files.
  ann.Reinstall();
  ann.Do({"init", "login"});
  EXPECT_EQ(ann("notifications"), "Hearts");
}

TEST_F(SessionStory, ALinkedAccountLeadsToItsPlayerWhoseFriendsSeeOnlyWhatIsPublic) {
  DrivenPhone ann(
      server, {"init", "login", "save 7 a secret", "grant Coin:5", "link ann", "set-vendor mail to ann@example.org"});
  EXPECT_THAT(Kept(ann, "identity").Write(), HasSubstr("ann@example.org"));

  // The tablet is at first a player of its own, at level 2, so it sees ann from outside: her
  // level, but not the text saved with it.
  DrivenPhone tablet(server, {"init", "login", "save 2"});
  EXPECT_EQ(tablet("friends nobody ann"), "ann level 7");
  tablet.Do({"link ann"});
  // Linking moves the tablet to ann's player and leaves no second one on the server; level 2 gives
  // way to her level 7.
  EXPECT_EQ(server.Players(), std::vector{ann.Player()});
  EXPECT_EQ(tablet.Player(), ann.Player());
  EXPECT_EQ(tablet("accounts"), "ann");
  EXPECT_EQ(tablet("profile"), "level 7 a secret");
  EXPECT_EQ(tablet("inventory"), "Coin:5");
  EXPECT_EQ(tablet("vendor mail"), "to=ann@example.org");
}

TEST_F(SessionStory, TheLogonStrategyDecidesWhoIsBackAfterAReinstallAndOnAnotherDevice) {
  // survivesReinstall: a phone that has lost its files becomes the same player again. travels: a
  // second phone with the same strategy is that player too. RandomSid does neither, DeviceBinding
  // only the first.
  const struct {
    std::string strategy;
    bool survivesReinstall, travels;
  } cases[] = {{"DeviceBinding", true, false},
               {"AdvertisingBinding ad-42", true, true},
               {"RandomSid", false, false},
               {"SpecificSecondary tester", true, true},
               {"Custom account-17", true, true}};
  for (const auto& [strategy, survivesReinstall, travels] : cases) {
    SCOPED_TRACE(strategy);
    const DrivenPhone::Lines start{"strategy " + strategy, "init", "login"};
    DrivenPhone phone(server, start), other(server, start);
    const Guid first = phone.Player();
    EXPECT_THAT(Kept(phone, "identity").Write(), HasSubstr(phone("device")));
    EXPECT_EQ(other.Player() == first, travels);
    phone.Reinstall();
    phone.Do(start);
    EXPECT_EQ(phone.Player() == first, survivesReinstall);
  }
}

TEST_F(SessionStory, WhatIsSavedIsLoadedOnAnotherThreadAsWell) {
  DrivenPhone ann(server, {"init-threaded", "login", "save 3", "grant Coin:5"});
  // Without a login here, level and coins have to come from the data folder. The later login must
  // find the same player, as the server may know only one.
  ann.Restart({"init-threaded"});
  EXPECT_EQ(ann("profile"), "level 3");
  EXPECT_EQ(ann("inventory"), "Coin:5");
  EXPECT_EQ(ann("login"), "online");
  EXPECT_EQ(server.Players(), std::vector{ann.Player()});
}

TEST_F(SessionStory, EachOfTheGamesEventsArrivesUnderItsNumber) {
  const std::map<std::string, int> numbers{{"Level", 100},
                                           {"Mission", 101},
                                           {"Currency", 102},
                                           {"ExtraMove", 103},
                                           {"FTUE", 104},
                                           {"ShopView", 105},
                                           {"SoftCurrencyExchange", 106},
                                           {"BonusGame", 107},
                                           {"Chest", 109},
                                           {"PlayerCustomization", 110},
                                           {"NotificationRequest", 111},
                                           {"NotificationLogin", 112},
                                           {"RelicTrailComplete", 114},
                                           {"RelicTrailCollectReward", 115},
                                           {"RelicTrailSkipTier", 116}};
  DrivenPhone ann(server);
  for (const auto& [name, number] : numbers) {
    ann.Do({"submit " + name + " deal-of-" + name});
    // The newest event is the last, so this is the one just submitted. Level must arrive as 100,
    // with deal-of-Level in char5.
    const Json event = Kept(ann, "events").Items().back();
    EXPECT_EQ(event.At("eventID").Int(), number);
    EXPECT_THAT(event.Write(), HasSubstr("\"char5\":\"deal-of-" + name + '"'));
  }
}

}  // namespace
}  // namespace lumora::driver
