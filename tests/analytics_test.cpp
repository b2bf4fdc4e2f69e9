#include "game/testing.h"
#include "tests/story_player.h"
#include "tools/local_backend/local_backend.h"

namespace lumora {
namespace {

using GameAnalytics = GameTest;

TEST_F(GameAnalytics, TellTheServerOfEachDaysPlay) {
  LocalBackend server({});
  const DateTime firstDay = server.Now();
  for (int day = 0; day < 3; ++day) {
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
    EXPECT_EQ(traits.At("Engagement.TotalGamesPlayed").Int(), day) << "they leave with the login";
    EXPECT_EQ(traits.At("$Engagement.TotalDaysPlayed").Int(), day + 1);
    EXPECT_EQ(traits.Find("Custom.PreloadingTime") != nullptr, day > 0);
  }

  const Json kept = server.Player(server.Players().at(0));
  std::vector<int> events;
  for (const Json& event : kept.At("events").Items()) events.push_back(event.At("eventID").Int());
  EXPECT_THAT(events, testing::ElementsAre(1, 2, 2, 2)) << "the installation, and three sessions";
}

}  // namespace
}  // namespace lumora
