/*
 * Plays the game against a local backend and then compares the events and traits that the server
 * has kept with what was played. The fixture owns the server, so a test can quit the game, start
 * it again and find the same player there. Told turns the kept events of one kind into short lines
 * of text, which the expectations match in order. Reading makes sense only after some waiting or a
 * quit, when the events have had time to arrive.
 */
#include <algorithm>

#include "backend/local/local_backend.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "game/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// The whole game at the local backend, played as a player does. What it tells of him is read there.
class GameAnalytics : public GameTest {
 protected:
  // The game belongs to the base class and would outlive the server, which is a member here, so it
  // is let go first.
  ~GameAnalytics() override { game.reset(); }

  // Can be called again after Quit. The order matters: the subscription and the player need the
  // game that Launch makes, and the map needs the player. Those of an earlier game are replaced,
  // since they refer to its world.
  void Start(const std::string& profile = "") {
    serverAddress = server.Address();
    Launch(GameModules(), profile);
    settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    player.emplace(*game);
    map.emplace(*player, game->world);
  }
  void Quit() {
    game->Quit();
    game.reset();
  }

  // These fields of all events of one kind, in their order, a blank between them and "-" for what is missing.
  std::vector<std::string> Told(std::string_view kind, const std::vector<std::string>& fields) {
    const auto declared = QVAnalyticsGenerated::Events();
    // The kind must be one of the declared names, for the result of the search is used unchecked.
    const DeclaredEvent& event = *std::ranges::find(declared, kind, &DeclaredEvent::Name);
    std::vector<std::string> told;
    const Json kept = server.Player(server.Players().at(0));
    for (const Json& one : kept.At("events").Items()) {
      if (one.At("eventID").Int() != event.Id) continue;
      std::string line;
      for (const std::string& field : fields)
        line += (line.empty() ? "" : " ") + ValueIn(one, event.Fields.Variables.Find(field)->ColumnName);
      told.push_back(line);
    }
    return told;
  }
  // An event keeps its values in groups by type, so the column is looked for in each group in
  // turn. Text is returned as it is and a number as JSON writes it, so a level of 1 becomes "1".
  static std::string ValueIn(const Json& event, const std::string& column) {
    for (const char* const kind : {"varchars", "int8s", "int4s", "doubles"})
      if (const Json* const values = event.Find(kind))
        if (const Json* const value = values->Find(column)) return value->IsText() ? value->Text() : value->Write();
    return "-";
  }

  LocalBackend server{{}};
  Subscription settling;
  std::optional<Player> player;
  std::optional<StoryPlayer> map;
};

// The whole first run is played with the server down, so nothing can be read until the second run
// has started with the server back. The expectations thus also show that the events outlast the
// quit, in their order.
TEST_F(GameAnalytics, TellOfAllThatWasPlayedWithoutAServer) {
  using enum Player::Skill;
  server.GoDown();
  Start();
  map->Arrive();
  player->Tap("Level 1");
  player->Play(Attentive);
  player->Tap("Continue");
  map->Listen();

  player->Tap("PremiumCurrency");
  player->SeePopup("ShopView");
  player->Tap("Close");
  const Guid crystal = QVInventoryItemsGenerated::Crystal_Id;  // enough of them for more moves, once
  // Leaves exactly 10 crystals. The first "Play on" can then be paid and adds five moves, while
  // the second leads to the shop.
  Get<IItemsManager>()->DisposeItem({crystal, Get<IInventoryManager>()->AmountOf(crystal) - 10}, "");
  player->Tap("Play");
  player->Play(Hopeless);
  player->Tap("Play on");
  player->SeeMovesLeft(5);
  player->Play(Hopeless);
  player->Tap("Play on");
  player->SeePopup("ShopView");
  player->Tap("Close");
  player->Tap("Give up");
  player->SeePopup("LosePopup");  // the board has such a button, too
  player->Tap("Leave");
  map->Listen();

  // Granted rather than won, since winning more levels would add Level events to the four expected
  // below.
  Get<IItemsManager>()->GrantItems(
      {{QVInventoryItemsGenerated::Star_Id, 5}, {QVInventoryItemsGenerated::ShellGame_Id, 1}}, "", false);
  for (const char* const mission : {"r01_m02", "r01_m03", "r01_m04", "r01_m05"}) map->PlayMission(mission);
  player->Tap("Little chest");
  player->Tap("Start");
  player->Wait(61);
  player->Tap("Open!");
  player->See("Tap to open!");
  // Quits while the chest still waits for the tap that opens it; its three events are expected all
  // the same.
  Quit();

  server.ComeBack();
  Start();
  map->Arrive();
  player->Wait(5);
  EXPECT_THAT(Told("Level", {"level", "actionType", "levelPassed"}), ElementsAre("1 1 0", "1 2 1", "2 1 0", "2 2 0"));
  // The last Level event is the lost end of level 2. Its count of moves is used again below, as
  // the shop opened at that same point of the game.
  const std::string taken = Told("Level", {"movesTaken"}).back();
  EXPECT_GT(std::stoi(taken), 5) << "the bought ones, and those before them";
  // One line only: with 0 moves left 5 were added, as the first purchase. The second "Play on"
  // bought nothing.
  EXPECT_THAT(Told("ExtraMove", {"level", "movesAvailable", "movesAdded", "purchaseCount"}), ElementsAre("2 0 5 1"));
  EXPECT_THAT(Told("ShopView", {"precedingAction", "level", "movesTaken"}),
              ElementsAre("ResourcesClicked - -", "OutOfMoves 2 " + taken));
  EXPECT_THAT(Told("Mission", {"missionId", "actionType", "missionType"}),
              ElementsAre("r_01-r01_m02 1 3", "r_01-r01_m02 2 3", "r_01-r01_m03 1 2", "r_01-r01_m03 2 2",
                          "r_01-r01_m04 1 2", "r_01-r01_m04 2 2", "r_01-r01_m05 1 2", "r_01-r01_m05 2 2"));
  EXPECT_THAT(Told("BonusGame", {"bonusGameId", "actionType", "bonusGamePassed"}),
              ElementsAre("ShellGame 1 -", "ShellGame 2 1"));
  EXPECT_THAT(Told("Chest", {"chestType", "actionType", "chestAction"}), ElementsAre("0 1 -", "0 4 1", "0 5 -"));
  EXPECT_THAT(Told("PlayerCustomization", {"actionType", "isFirstTime", "isRandom"}), ElementsAre("1 1 -", "2 1 0"));

  // One attempt and one transaction are known by the same id everywhere.
  const auto attempts = Told("Level", {"levelAttemptId"});
  // Two events tell of each attempt, so 0 and 1 belong to level 1, and 2 and 3 to level 2.
  EXPECT_NE(attempts.at(1), attempts.at(2));
  EXPECT_THAT(Told("ExtraMove", {"levelAttemptId"}), ElementsAre(attempts.at(3)));
  // The first visit was made from the map, outside of any attempt, so its id is missing.
  EXPECT_THAT(Told("ShopView", {"levelAttemptId"}), ElementsAre("-", attempts.at(3)));
  auto gains = Told("Currency", {"transactionId"});
  EXPECT_THAT(gains, testing::Contains(Told("Level", {"transactionId"}).at(1)));
  EXPECT_THAT(gains, testing::Contains(Told("Chest", {"transactionId"}).at(2)));
  // Only neighbours are compared in the next line, so equal ids must be brought together first.
  // None may occur twice.
  std::ranges::sort(gains);
  EXPECT_EQ(std::ranges::adjacent_find(gains), gains.end());
  EXPECT_THAT(Told("Currency", {"currencySource"}), testing::Not(testing::Contains("-")));
}

TEST_F(GameAnalytics, NameTheShopWhereverItIsOpened) {
  Start();
  map->Arrive();
  const Guid crystal = QVInventoryItemsGenerated::Crystal_Id;
  // Without a single crystal, opening the chest at once cannot be paid for and leads to the shop.
  Get<IItemsManager>()->DisposeItem({crystal, Get<IInventoryManager>()->AmountOf(crystal)}, "");
  std::vector<AddChestSuccess> added;
  std::vector<AddChestFailed> failed;
  Get<IChestsManager>()->AddChests({{"SilverChest", false}}, added, failed);
  const auto visit = [this](const std::string& from) {
    player->Tap(from);
    player->SeePopup("ShopView");
    player->Tap("Close");
  };
  visit("PremiumCurrency");
  player->Tap("Silver chest");
  visit("OpenNow");
  // Gives the events time to reach the server while the game runs on.
  player->Wait(2);
  EXPECT_THAT(Told("ShopView", {"precedingAction", "shopType"}),
              ElementsAre("ResourcesClicked persistent_shop", "ChestUnlock persistent_shop"));
}

TEST_F(GameAnalytics, TellOfNoLevelThatWasPlayedWithDice) {
  Start("dice");
  player->Tap("Let's go!");
  player->SeeNoPopup();
  // The level is requested by signal, without a button of the map.
  Get<SignalBus>()->Fire(LevelStartRequestSignal{Get<ILevelManager>()->GetCurrentLevel()});
  player->SeeScene("YatzyGameScene");
  player->Tap("Leave");
  player->SeePopup("QuitGamePopup");
  player->Tap("Leave");
  player->SeePopup("LosePopup");
  player->Wait(2);
  EXPECT_THAT(Told("Level", {"actionType"}), testing::IsEmpty());
  // Without this, the empty list above could also mean that no event had arrived at all.
  EXPECT_THAT(Told("Currency", {"transactionId"}), testing::Not(testing::IsEmpty())) << "the server hears the game";
}

// Builds its games itself instead of calling Start, because both clocks must be set before each
// game exists. The local player and subscription hide the members of the fixture.
TEST_F(GameAnalytics, TellTheServerOfEachDaysPlay) {
  const DateTime firstDay = server.Now();
  for (int day = 0; day < 3; ++day) {
    // Steps of 25 hours are longer than a day, so the date differs in each run, whatever the time
    // of the first.
    const DateTime now = firstDay + std::chrono::hours(25 * day);
    server.SetClock(now);
    Device::Current().utcNow = [now] { return now; };
    game = std::make_unique<Game>(GameSetup{.backend = server.Address()});
    const Subscription settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    Player player(*game);
    StoryPlayer(player, game->world).Arrive();
    player.Tap("Level 1");
    player.SeeMovesLeft(12);
    game->Quit();
    game.reset();

    const Json traits = server.Player(server.Players().at(0)).At("traits");
    // A level begun in one run shows in this trait only after the next login, so the three runs
    // find 0, 1 and 2. The days include the present one and read 1, 2 and 3.
    EXPECT_EQ(traits.At("Engagement.TotalGamesPlayed").Int(), day) << "they leave with the login";
    EXPECT_EQ(traits.At("$Engagement.TotalDaysPlayed").Int(), day + 1);
    // Missing after the first run, and there from the second on.
    EXPECT_EQ(traits.Find("Custom.PreloadingTime") != nullptr, day > 0);
  }

  const Json kept = server.Player(server.Players().at(0));
  std::vector<int> events;
  for (const Json& event : kept.At("events").Items())
    if (const int id = event.At("eventID").Int(); id < 100) events.push_back(id);  // the others are the game's own
  EXPECT_THAT(events, ElementsAre(1, 2, 2, 2)) << "the installation, and three sessions";
}

}  // namespace
}  // namespace lumora
