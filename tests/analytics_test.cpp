/*
 * Plays the whole game against a local backend that runs in the test, and reads the analytics from
 * what that backend has stored. One test plays a long session while the server is down and starts
 * again once it is back; the other starts the game on three days and checks traits and events.
 * Both drive the game through its screen, so they depend on its texts, prices and waiting times.
 */
#include <algorithm>

#include "framework/contracts/inventory.h"
#include "game/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "tests/shell_player.h"
#include "tests/story_player.h"
#include "tools/local_backend/local_backend.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// The whole game at the local backend, played as a player does. What it tells of him is read there.
class GameAnalytics : public GameTest {
 protected:
  // The server is a member here and dies before the base class does, so the game has to go first,
  // while its backend still exists.
  ~GameAnalytics() override { game.reset(); }

  void Start() {
    serverAddress = server.Address();
    Launch();
    settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    player.emplace(*game);
    map.emplace(*player, game->world);
  }
  // The player and the map still refer to the old game until Start replaces them, so they must not
  // be used in between.
  void Quit() {
    game->Quit();
    game.reset();
  }

  // Fetches the first player anew on each call, and fails if there is none. It returns a member so
  // that the loop in Told doesn't run over a temporary that is already gone.
  const Json& Kept() { return kept = server.Player(server.Players().at(0)); }
  // The events of one kind: their fields by name, but for those that hold an id or the player's goods.
  std::vector<std::string> Told(std::string_view kind) {
    const auto declared = QVAnalyticsGenerated::Events();
    // The kind must be a declared name, as the result of the search is not checked. The list is
    // kept in a local because event refers into it.
    const DeclaredEvent& event = *std::ranges::find(declared, kind, &DeclaredEvent::Name);
    std::vector<std::string> told;
    for (const Json& one : Kept().At("events").Items()) {
      if (one.At("eventID").Int() != event.Id) continue;
      Json fields = Json::Object();
      // The server files values by type and column; this puts them back under their declared names
      // and leaves out those that were not sent.
      for (const auto& [name, variable] : event.Fields.Variables)
        for (const char* type : {"varchars", "int8s", "int4s", "doubles"})
          if (const Json* const columns = one.Find(type))
            if (const Json* const value = columns->Find(variable.ColumnName)) fields[name] = *value;
      told.push_back(fields.Write());
    }
    return told;
  }

  LocalBackend server{{}};
  Subscription settling;
  std::optional<Player> player;
  std::optional<StoryPlayer> map;
  Json kept;
};

TEST_F(GameAnalytics, TellOfAllThatIsPlayedWithoutAServer) {
  server.GoDown();
  Start();
  map->Arrive();
  player->Tap("Level 1");
  player->Play(Player::Skill::Greedy);
  player->SeePopup("WinPopup");
  player->Tap("Continue");
  map->Listen();
  player->Tap("PremiumCurrency");
  player->SeePopup("ShopView");
  player->Tap("Close");
  player->Tap("Play");
  // Playing on costs 9, so the rounds begin with 20, 11 and 2 crystals. The first two can be paid
  // for, and the third leads to the shop.
  for (int crystals = 20; crystals > 0; crystals -= 9) {
    player->Play(Player::Skill::Hopeless);
    player->SeePopup("OOMPopup");
    player->Tap("Play on");
  }
  player->SeePopup("ShopView");
  player->Tap("Close");
  player->Tap("Give up");
  player->SeePopup("LosePopup");
  player->Tap("Leave");
  player->SeeScene("Region01Scene");
  Get<IItemsManager>()->GrantItems({{QVInventoryItemsGenerated::Star_Id, 5}, {QVInventoryItemsGenerated::ShellGame_Id, 1}}, "", false);
  for (const char* mission : {"r01_m02", "r01_m03", "r01_m04", "r01_m05"}) map->PlayMission(mission);
  player->Tap("Little chest");
  player->Tap("Start");
  player->Wait(61);
  player->Tap("Open!");
  player->See("Tap to open!");
  player->TapBeside();
  player->Tap("Skip");
  player->See("Tap to continue");
  player->Wait(1);
  player->TapBeside();
  player->SeeNoPopup();

  Quit();

  // The second start gives the game a server to which it can deliver what it kept from the first
  // session.
  server.ComeBack();
  Start();
  map->Arrive();
  player->Wait(30);
  for (const DeclaredEvent& event : QVAnalyticsGenerated::Events()) {
    printf("%s\n", event.Name.c_str());
    for (auto& t : Told(event.Name)) printf("    %s\n", t.c_str());
  }
}

TEST_F(GameAnalytics, TellTheServerOfEachDaysPlay) {
  const DateTime firstDay = server.Now();
  for (int day = 0; day < 3; ++day) {
    // Steps of 25 hours put each start on a later date than the one before. Server and device get
    // the same time before the game is built.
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
    // On the third day this is 2 while the days are 3: the login carries the games played before
    // it, but already counts today.
    EXPECT_EQ(traits.At("Engagement.TotalGamesPlayed").Int(), day) << "they leave with the login";
    EXPECT_EQ(traits.At("$Engagement.TotalDaysPlayed").Int(), day + 1);
    // Missing on the first day, and there from the second login on.
    EXPECT_EQ(traits.Find("Custom.PreloadingTime") != nullptr, day > 0);
  }

  const Json kept = server.Player(server.Players().at(0));
  std::vector<int> events;
  for (const Json& event : kept.At("events").Items()) events.push_back(event.At("eventID").Int());
  EXPECT_THAT(events, testing::ElementsAre(1, 2, 2, 2)) << "the installation, and three sessions";
}

}  // namespace
}  // namespace lumora
