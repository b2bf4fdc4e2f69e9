/*
 * Checks what a player keeps when two copies of his profile meet. MergeKnowing changes one copy in
 * place by taking in another, and is also given what was known before, so that a change on one
 * side can be told from an old value. The tests go from a table with each part of the profile,
 * over single parts that both sides changed, to devices that sign in at a test server and prizes
 * that arrive there in different orders. A ClassTable must be filled by AddClasses before a
 * container looks for its parts in it.
 */
#include <gmock/gmock.h>

#include <cctype>
#include <map>

#include "framework/module_frame/install_modules.h"
#include "framework/profile/claim.h"
#include "framework/profile/player_profile_entities_container.h"
#include "game/game.h"
#include "modules/chests/chests_profile.h"
#include "modules/customization/player_profile.h"
#include "modules/customization_shop/customization_manager.h"
#include "modules/mission_rewards/received_rewards.h"
#include "sdk/testing_online.h"
#include "story/missions/progress/story_profile.h"

namespace lumora {
namespace {

// What becomes of each part when a new install has played a little before it meets the copy of an old player. A new
// part of the game needs a line here: what would that player want?
struct Row {
  // The contents of one part as JSON: on the new install, in the old player's copy, and after the
  // meeting. The last is either JSON as well or one of the two marks below, which say that one
  // side is kept whole.
  const char *part, *newcomer, *old, *merged;
};
// These marks are compared by address and not by their letters, so a row must use the constants
// and not write "old" itself.
constexpr const char *Old = "old", *Newcomer = "newcomer";

// Some rows join both sides. Of the chests, bronze keeps the first slot, silver moves from the
// first to the second, and golden, which had the second, goes to ChestsOutsideSlot. For the daily
// bonus the higher count of claims, 4, is kept from the old copy and the later time, January 9,
// from the new one. Claims are united without duplicates: "gift", "prize" and "skip".
const Row Rows[] = {
    // --- the story is further there, so all of it comes from there
    {"StoryProgressPlayerProfile", R"({"CompletedMissions": ["m1"], "CompletedChoices": ["wrong"]})",
     R"({"CompletedMissions": ["m1", "m2"], "NpcModels": [{"SceneName": "Square", "NpcID": "Odile"}]})", Old},
    {"MapObjectProgressPlayerProfile", R"({"mapObjectEntities": [{"ObjectId": "sofa", "UpgradeId": "plain"}]})",
     R"({"mapObjectEntities": [{"ObjectId": "sofa", "UpgradeId": "shell"}]})", Old},
    {"GroupProgressPlayerProfile", R"({"groupEntities": [{"GroupId": "workshop", "IsFaded": true}]})",
     R"({"groupEntities": [{"GroupId": "workshop", "IsFaded": false}]})", Old},
    {"MissionPaymentsPlayerProfile", R"({"Paid": {"m1": []}})", R"({"Paid": {"m1": [], "m2": []}})", Old},
    {"TasksPlayerProfile", R"({"Tasks": {"ConfirmedAvailableTasks": ["m2"]}})",
     R"({"Tasks": {"ConfirmedAvailableTasks": ["m3"]}})", Old},
    {"NarrativesPlayerProfile", R"({"Narratives": {"JustUnlocked": ["letter"]}})", "{}", Old},
    {"ReceivedRewardsPlayerProfile", R"({"ProcessedRewards": {"m1": {"ItemsGranted": true}}})",
     R"({"ProcessedRewards": {"m2": {"ItemsGranted": true}}})", Old},
    {"RegionsReceivedRewardsPlayerProfile", R"({"PickedItems": [{"Region": "r1", "Index": 1}]})",
     R"({"PickedItems": [{"Region": "r1", "Index": 2}]})", Old},
    {"TrophiesPlayerProfile", R"({"Trophies": {"Trophies": {"Golden": 1}}})",
     R"({"Trophies": {"Trophies": {"Silver": 1}}})", Old},
    {"AudioPlayerProfile", R"({"FXVolume": 1, "MapMusic": "overture"})", R"({"MapMusic": "finale"})",
     R"({"FXVolume": 1, "MapMusic": "finale"})"},

    // --- so are the levels
    {"GameFieldPlayerProfile",
     R"({"GameFieldPlayerProfileEntity": {"CompletedLevels": [{"Context": "main", "Indexes": [1]}]}})",
     R"({"GameFieldPlayerProfileEntity": {"CompletedLevels": [{"Context": "main", "Indexes": [1, 2, 3]}]}})", Old},
    {"MapLevelsPlayerProfileEntity", R"({"LastShownTransition": "2"})", R"({"LastShownTransition": "4"})", Old},
    {"RegionPlayerProfile", R"({"Regions": [{"RegionIndex": 1, "RegionStatus": 2}]})",
     R"({"Regions": [{"RegionIndex": 1, "RegionStatus": 4}]})", Old},

    // --- what either has won
    {"GrantedItemsPlayerProfile", R"({"GrantedItems": [{"CategoryId": "hat", "ItemId": "a"}]})",
     R"({"GrantedItems": [{"CategoryId": "hat", "ItemId": "b"}, {"CategoryId": "hat", "ItemId": "a"}]})",
     R"({"GrantedItems": [{"CategoryId": "hat", "ItemId": "a"}, {"CategoryId": "hat", "ItemId": "b"}]})"},
    {"ChestsPlayerProfileState",
     R"({"ChestsInSlot": [{"Id": "00000000-0000-0000-0000-000000000001", "ChestId": "bronze"}]})",
     R"({"ChestsInSlot": [{"Id": "00000000-0000-0000-0000-000000000002", "ChestId": "silver"},
                          {"Id": "00000000-0000-0000-0000-000000000003", "ChestId": "golden", "Index": 1}]})",
     R"({"ChestsInSlot": [{"Id": "00000000-0000-0000-0000-000000000001", "ChestId": "bronze"},
                          {"Id": "00000000-0000-0000-0000-000000000002", "ChestId": "silver", "Index": 1}],
         "ChestsOutsideSlot": [{"Id": "00000000-0000-0000-0000-000000000003", "ChestId": "golden"}]})"},
    {"ShowableRewardsPlayerProfile",
     R"({"ShowableRewards": {"RewardsQueue": [{"Id": "00000000-0000-0000-0000-000000000001"}]}})",
     R"({"ShowableRewards": {"RewardsQueue": [{"Id": "00000000-0000-0000-0000-000000000002"}]}})",
     R"({"ShowableRewards": {"RewardsQueue": [{"Id": "00000000-0000-0000-0000-000000000001"},
                                              {"Id": "00000000-0000-0000-0000-000000000002"}]}})"},
    {"CustomizationPlayerProfile",
     R"({"AppliedCustomizations": {"board": "a"}, "UnlockedCustomizations": {"a": true}})",
     R"({"AppliedCustomizations": {"board": "b", "frame": "c"}, "UnlockedCustomizations": {"b": true}})",
     R"({"AppliedCustomizations": {"board": "a", "frame": "c"}, "UnlockedCustomizations": {"a": true, "b": true}})"},
    {"AchievementPlayerProfile",
     R"({"AchievementPlayerProfileEntities": [{"AchievementConfigEntity": {"Id": "a"}, "CurrentCount": 1},
                                              {"AchievementConfigEntity": {"Id": "b"}, "CurrentCount": 1}]})",
     R"({"AchievementPlayerProfileEntities": [{"AchievementConfigEntity": {"Id": "b"}, "IsCollected": true}]})",
     R"({"AchievementPlayerProfileEntities": [{"AchievementConfigEntity": {"Id": "a"}, "CurrentCount": 1},
                                              {"AchievementConfigEntity": {"Id": "b"}, "IsCollected": true}]})"},
    {"GameEventsWithLevelsPlayerProfile",
     R"({"GameEventsWithLevelsPlayerProfileEntity": [{"EventId": 7, "completedLevels": [{"Index": 1}]}]})",
     R"({"GameEventsWithLevelsPlayerProfileEntity": [{"EventId": 6},
                                                     {"EventId": 7, "completedLevels": [{"Index": 1}, {"Index": 2}]}]})",
     R"({"GameEventsWithLevelsPlayerProfileEntity": [{"EventId": 7, "completedLevels": [{"Index": 1}, {"Index": 2}]},
                                                     {"EventId": 6}]})"},
    {"TutorialProgressPlayerProfile", R"({"CompletedTutorials": ["first"]})",
     R"({"CompletedTutorials": ["first", "second"]})", Old},

    // --- each its own way
    {"PlayerCustomizationPlayerProfile", R"({"Name": "Bea", "CustomizationCounter": 1})",
     R"({"Name": "Ann", "AppliedItems": {"hat": "a"}, "CustomizationCounter": 1})", Old},
    {"RelicTrailsPlayerProfile", R"({"LastCompletedThreshold": 2})",
     R"({"IsTutorialCompleted": true, "ActiveGameEventId": 8, "VirtualCoins": 5, "CompletedGameEvents": [7]})", Old},
    {"TimeBonusPlayerProfile",
     R"({"TimeBonuses": [{"ConfigId": "daily", "CurrentClaims": 1, "LastClaimedTime": "2026-01-09T00:00:00Z"}]})",
     R"({"TimeBonuses": [{"ConfigId": "daily", "CurrentClaims": 4, "LastClaimedTime": "2026-01-08T00:00:00Z"}]})",
     R"({"TimeBonuses": [{"ConfigId": "daily", "CurrentClaims": 4, "LastClaimedTime": "2026-01-09T00:00:00Z"}]})"},
    {"GrandStartCurrencyPlayerProfile", R"({"WasGranted": true})", R"({"WasGranted": true})", Old},
    {"ClaimsPlayerProfile", R"({"Recent": ["gift", "prize"]})", R"({"Recent": ["gift", "skip"]})",
     R"({"Recent": ["gift", "prize", "skip"]})"},

    // --- the device's own, or the player's latest word
    {"LivesPlayerProfile", R"({"Lives": {"CurrentLives": 5}})", R"({"Lives": {"CurrentLives": 0}})", Newcomer},
    {"ChestLocalNotificationPlayerProfile", R"({"ChestsClaimableNotifications": {"a": [1]}})", "{}", Newcomer},
    {"ReEngagementNotificationsPlayerProfile", R"({"ScheduledNotifications": [1]})", "{}", Newcomer},
    {"LocalNotificationPlayerProfile", R"({"AreLocalNotificationsEnabled": true})", "{}", Newcomer},
    {"UserNamePlayerProfileEntity", R"({"UserName": "Bea"})", R"({"UserName": "Ann"})", Newcomer},
    {"UserAvatarPlayerProfileEntity", R"({"CurrentAvatarId": "b"})", R"({"CurrentAvatarId": "a"})", Newcomer},
    {"ComingSoonPlayerProfile", R"({"LastCompletedLevel": "1"})", R"({"LastCompletedLevel": "3"})", Newcomer},
};

TEST(CopiesOfAPlayer, MeetPartByPartAsThePlayerWouldWant) {
  // Set up first, so that an error logged anywhere in the test is seen by the last check.
  const log::Errors errors;
  ClassTable classes;
  AddClasses(GameModules(), classes);
  // Holds the parts that still need a row. Each row erases its own, and whatever is left at the
  // end is reported as forgotten.
  std::map<std::string_view, const ClassInfo*> parts;
  for (const ClassInfo* part : classes.DerivedFrom<BasePlayerProfile>()) parts[part->shortName] = part;

  // Builds a whole profile from one column of the table, given as a pointer to a member of Row. A
  // name that is no part is passed over here, and the loop over the rows reports it.
  const auto copy = [&](const char* Row::*column) {
    auto profile = std::make_shared<PlayerProfileEntitiesContainer>();
    profile->FindPartsAmong(&classes);
    for (const Row& row : Rows)
      if (const ClassInfo* const part = parts[row.part])
        profile->Set(*part, ProfileEntry::Read(*part, Json::Parse(row.*column)).part);
    return profile;
  };
  // Writes a part as it would be saved. Both sides of a comparison go through this, so spacing and
  // the order of members in the table do not matter.
  const auto text = [](const ClassInfo& part, const BasePlayerProfile& content) {
    std::string text;
    JsonWriter out(text);
    part.layout().Write(static_cast<const Described*>(&content), out);
    return text;
  };
  // The same meeting is played from both sides. First the new install takes in the old player's
  // copy, then the old copy takes in the new install's. In both cases what was known before is an
  // empty profile, so nothing counts as already shared.
  const auto merged = copy(&Row::newcomer), old = copy(&Row::old), account = copy(&Row::old);
  merged->MergeKnowing(*old, {*merged->New(), true});
  account->MergeKnowing(*copy(&Row::newcomer), {*account->New(), false});
  for (const Row& row : Rows) {
    const ClassInfo* const part = parts[row.part];
    ASSERT_TRUE(part) << "there is no part " << row.part;
    // Turns a mark into the JSON of the side it stands for; any other text is the wanted JSON
    // itself.
    const char* const wanted = row.merged == Old ? row.old : row.merged == Newcomer ? row.newcomer : row.merged;
    EXPECT_EQ(text(*part, *merged->Get(*part)), text(*part, *ProfileEntry::Read(*part, Json::Parse(wanted)).part));
    const bool isThereOnlyOne = row.merged == Old || row.merged == Newcomer;
    // Where one side is kept whole, the account's copy must keep its own part, even in the rows
    // marked Newcomer. Rows with an empty old part are left out of this.
    if (isThereOnlyOne && row.old != std::string_view("{}")) {
      EXPECT_EQ(text(*part, *account->Get(*part)), text(*part, *old->Get(*part))) << "when he signs in";
    }
    parts.erase(row.part);
  }
  // Goes through the class table again, because the map has lost the parts that were tested.
  for (const ClassInfo* part : classes.DerivedFrom<BasePlayerProfile>())
    EXPECT_NE(part->fullName, part->shortName) << "without a FullName it is lost once its class is renamed";
  for (const auto& [name, part] : parts) ADD_FAILURE() << "no line here says how two copies of " << name << " meet";
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST(CopiesOfAPlayer, WhatOnlyOneOfThemHasChangedStays) {
  // Two parts with different rules: the figure has a name, items put on and a counter, while the
  // looks are a map of applied customizations.
  const auto &figure = ClassInfo::Of<PlayerCustomizationPlayerProfile>(),
             &looks = ClassInfo::Of<CustomizationPlayerProfile>();
  // What both devices knew before they parted, shared by the first two meetings.
  const char* const anns = R"({"Name": "Ann", "AppliedItems": {"hat": "a"}, "CustomizationCounter": 2})";
  // Known is the state before the two parted, ours and theirs are what each side made of it, and
  // merged is the wanted result.
  struct Meeting {
    const char* moment;
    const ClassInfo& part;
    const char *known, *ours, *theirs, *merged;
  };
  // In the first meeting only we changed the name and only they changed the hat, so "Bea" and "b"
  // are both kept. In the second both changed the hat and both counters rose from 2 to 3, and our
  // "c" stays. In the third the board changed there and the frame here, so both end as "b".
  const Meeting meetings[] = {
      {"renamed here, and a prize put on there", figure, anns,
       R"({"Name": "Bea", "AppliedItems": {"hat": "a"}, "CustomizationCounter": 2})",
       R"({"Name": "Ann", "AppliedItems": {"hat": "b"}, "CustomizationCounter": 2})",
       R"({"Name": "Bea", "AppliedItems": {"hat": "b"}, "CustomizationCounter": 2})"},
      {"dressed there, and then put on and renamed here", figure, anns,
       R"({"Name": "Bea", "AppliedItems": {"hat": "c"}, "CustomizationCounter": 3})",
       R"({"Name": "Ann", "AppliedItems": {"hat": "b"}, "CustomizationCounter": 3})",
       R"({"Name": "Bea", "AppliedItems": {"hat": "c"}, "CustomizationCounter": 3})"},
      {"another frame here, and another board there", looks,
       R"({"AppliedCustomizations": {"board": "a", "frame": "a"}})",
       R"({"AppliedCustomizations": {"board": "a", "frame": "b"}})",
       R"({"AppliedCustomizations": {"board": "b", "frame": "a"}})",
       R"({"AppliedCustomizations": {"board": "b", "frame": "b"}})"},
  };
  for (const Meeting& meeting : meetings) {
    const auto copy = [&](const char* json) { return ProfileEntry::Read(meeting.part, Json::Parse(json)); };
    // Kept in a variable because MergeKnowing changes this part in place, and the changed part is
    // compared afterwards.
    const ProfileEntry ours = copy(meeting.ours);
    ours.part->MergeKnowing(*copy(meeting.theirs).part, *copy(meeting.known).part);
    EXPECT_TRUE(ours.HasSameContent(copy(meeting.merged))) << meeting.moment;
  }
}

// Two devices of one player at the same test server, with the profile parts of the real game.
struct SigningIn : OnlineTest {
  SigningIn() {
    AddClasses(GameModules(), classes);
    // Must be set before a device launches. The function refers to the fixture's class table,
    // which is filled just above.
    phone.makeProfile = tablet.makeProfile = [this] {
      auto profile = std::make_shared<PlayerProfileEntitiesContainer>();
      profile->FindPartsAmong(&classes);
      return profile;
    };
  }
  template <class Part>
  static Part& On(TestDevice& device) {
    // Makes this device the current one first, so that QVApi below answers with its profile and
    // not with the other device's.
    device.Use();
    return *static_cast<PlayerProfileEntitiesContainer&>(*QVApi::PlayerProfile()).Get<Part>();
  }
  // Plays a little as a guest, with a name, a hat that is put on and the same hat granted, and
  // then signs in. The figure and the granted item are changed directly, so SaveData has to come
  // before the signing in.
  static void DressAndSignIn(TestDevice& device, const std::string& name, const std::string& hat) {
    device.Launch();
    auto& figure = On<PlayerCustomizationPlayerProfile>(device);
    figure.Name = name;
    figure.AppliedItems["hat"] = hat;
    figure.CustomizationCounter = 1;
    On<GrantedItemsPlayerProfile>(device).GrantedItems = {{"hat", hat}};
    QVApi::SaveData();
    device.SignIn();
    device.Quit();
    device.Launch();  // as the game does
  }
  ClassTable classes;
  // Declared after the class table and given the address of the server in the base class, which is
  // built before any member here.
  TestDevice tablet{server.Address()};
};

TEST_F(SigningIn, OnANewPhoneBringsThePlayersOwnFigureAndLeavesHimTheGuestsClothes) {
  // The order matters: the tablet signs in first and makes the account Ann's, so the phone comes
  // as the guest who meets an existing player.
  DressAndSignIn(tablet, "Ann", "a");
  DressAndSignIn(phone, "Guest", "b");
  // Launched again so that the tablet hears what the phone has brought to the account.
  tablet.Quit();
  tablet.Launch();
  for (TestDevice* device : {&phone, &tablet}) {
    EXPECT_EQ(On<PlayerCustomizationPlayerProfile>(*device).Name, "Ann");
    EXPECT_EQ(On<PlayerCustomizationPlayerProfile>(*device).AppliedItems["hat"], "a");
    // One hat is Ann's and the other was won by the guest. Granted items are united, though the
    // guest's figure is dropped.
    EXPECT_EQ(On<GrantedItemsPlayerProfile>(*device).GrantedItems.size(), 2u);
  }
}

TEST(CopiesOfAPlayer, WrongAnswersLeadNoFurther) {
  StoryProgressPlayerProfile guessed, knew;
  // By completed missions alone the guesser would lead with 4 to 3, but three of his are answers,
  // two of them wrong. The other player answered once and has already gone on to "next".
  guessed.CompletedMissions = {"ask", "wrong", "wronger", "right"};
  guessed.CompletedAnswers = {"wrong", "wronger", "right"};
  knew.CompletedMissions = {"right", "ask", "next"};
  knew.CompletedAnswers = {"right"};
  // Asked both ways, so that an answer of true for either side would not pass.
  EXPECT_TRUE(knew.IsFurtherThan(guessed) && !guessed.IsFurtherThan(knew));
}

// Devices play a mission while they hear nothing of each other, and then come to the server one by one. A small letter
// is an item, a capital one a chest that unlocks, and "!" one that was opened before.
struct PrizesOfOneMission : testing::Test {
  using Copy = PlayerProfileEntitiesContainer;

  PrizesOfOneMission() { AddClasses(GameModules(), classes); }
  // An empty copy that knows the game's parts. It serves as the server's first state and as what
  // was known before.
  std::shared_ptr<Copy> New() const {
    auto copy = std::make_shared<Copy>();
    copy->FindPartsAmong(&classes);
    return copy;
  }
  // Makes the copy of a device that completed the mission "post" on the given day of January and
  // got the prizes in the string. The day is all that tells the order of play.
  std::shared_ptr<Copy> With(const std::string& prize, int day) const {
    const auto copy = New();
    const auto chests = copy->Get<ChestsPlayerProfileState>();
    const auto received = copy->Get<ReceivedRewardsPlayerProfile>();
    GrantedRewardInfo& info = received->ProcessedRewards["post"] = {.ChestsGranted = true};
    copy->Get<StoryProgressPlayerProfile>()->MissionsLastCompleteTime["post"] = DateTime(2026, 1, day);
    // Counts chests only, opened ones included, so the first on each device has the id 1. "aA"
    // gives an item and then chest 1 in slot 0; "BC" gives chests 1 and 2 in slots 0 and 1. Chests
    // of different devices therefore share ids.
    uint8_t place = 0;
    for (const char one : prize) {
      if (std::islower(one)) {
        info.ItemsGranted = true;
      } else if (one == '!') {
        // An opened chest is only removed by its id and is not put into a slot. Meet asks for id
        // 1, so "!" has to be the first chest in its string.
        chests->Remove({{++place}});
      } else {
        // The last chest added is the active one, and Meet expects the same of the merged copy.
        chests->ActiveChest = {{++place}};
        // The chest carries the same claim as the mission's items, which ties it to this one
        // mission.
        chests->ChestsInSlot.push_back({chests->ActiveChest, {one}, place - 1, DateTime(2026, 2, 1), false, claim});
      }
    }
    return copy;
  }
  // Answers what all of them leave to the player.
  std::string Meet(const std::vector<std::string>& prizes, bool isLastFirst) const {
    std::string paid;
    auto server = New();
    for (size_t i = 0; i < prizes.size(); ++i) {
      // The devices come to the server in the order of the list, but may have played in the
      // reverse order. With three of them the days are 1, 2, 3, or 3, 2, 1 if the last to play is
      // the first to arrive.
      const auto device = With(prizes[i], static_cast<int>(isLastFirst ? prizes.size() - i : i + 1));
      device->MergeKnowing(*server, {*New(), true});
      for (const char one : prizes[i]) {
        const std::string opened = ClaimName(ChestsPlayerProfileState::FullName.text, Guid{{1}}.Text());
        // Items and opened chests are paid at once, if the device may still claim them against the
        // server's state. Capital letters are passed over here, since locked chests are counted
        // from the slots at the end.
        if (!std::isupper(one) && device->IsDue(one == '!' ? opened : claim, *server)) paid += one;
      }
      // Comes after the claims were asked, because they are judged by what the server had before
      // this device. The merged copy is then what the next device meets.
      server = device;
    }
    const auto chests = server->Get<ChestsPlayerProfileState>();
    // For "A" and then "bB" the item is no longer due and only the first chest is in a slot, so
    // the answer is "A".
    for (const ChestInSlot& chest : chests->ChestsInSlot) paid += chest.ChestId;
    // The active chest must be the last one in the slots, or an empty id if none is left.
    EXPECT_EQ(chests->ActiveChest, chests->ChestsInSlot.empty() ? Guid() : chests->ChestsInSlot.back().Id);
    return paid;
  }

  // One name for the whole mission and the same on every device, so that a second device can be
  // seen to claim what was claimed before.
  const std::string claim = ClaimName(ReceivedRewardsPlayerProfile::FullName.text, "0 post");
  ClassTable classes;
};

TEST_F(PrizesOfOneMission, AreThoseOfTheDeviceThatWasTheFirstAtTheServer) {
  // What is kept is written in the order in which Meet pays: items and opened chests as the
  // devices arrive, then the chests in the slots. In the row "A", "!" both chests have the id 1,
  // so the one opened on the second device also leaves the slot, and "!" alone remains.
  const struct {
    std::vector<std::string> prizes;
    const char* kept;
  } rows[] = {
      {{"a", "b"}, "a"},   {{"a", "B"}, "a"},      {{"A", "b"}, "A"},      {{"A", "A"}, "A"},        {{"A", "B"}, "A"},
      {{"A", "BC"}, "A"},  {{"AB", "C"}, "AB"},    {{"aA", "bB"}, "aA"},   {{"a", "bB"}, "a"},       {{"A", "bB"}, "A"},
      {{"aA", "b"}, "aA"}, {{"a", "B", "C"}, "a"}, {{"A", "b", "C"}, "A"}, {{"aA", "B", "b"}, "aA"}, {{"!", "a"}, "!"},
      {{"!", "A"}, "!"},   {{"A", "!"}, "!"},      {{"a", "!"}, "a!"},  // what was opened stays
  };
  for (const auto& [prizes, kept] : rows)
    for (const bool isLastFirst : {true, false}) {  // to play, so that another story stays
      // Both orders of play must give the same answer, as only the order of arrival may decide.
      // The second value in the message tells which order failed.
      EXPECT_EQ(Meet(prizes, isLastFirst), kept) << testing::PrintToString(prizes) << isLastFirst;
    }
}

}  // namespace
}  // namespace lumora
