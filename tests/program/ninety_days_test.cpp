#include <gmock/gmock.h>

#include "framework/contracts/levels.h"
#include "game/testing.h"
#include "tests/players/thrifty_player.h"
#include "tests/runs/account_book.h"

namespace lumora {
namespace {

// Somebody who lives with the game, in fast motion. Content is published before each start, as ./play does. An account
// of all goods is kept: whatever he wins is paid once.
struct NinetyDays : testing::Test {
  NinetyDays() {
    run.KeepAccount();
    run.Desk().Withdraw("events/lantern_regatta.json");  // either of two seasons may come first
  }

  void Come(int times, int daysBetween, int levels) {
    for (; times > 0; --times) {
      SCOPED_TRACE("on day " + std::to_string(day));
      run.Desk().Publish(run.Now());
      run.OnMap().Listen();
      TakeGift();
      LookAtSeason();
      Win(levels);
      run.SeeAccount();
      run.Quit();
      StayAway(daysBetween);
    }
  }
  void StayAway(int days) {
    day += days;
    run.PassHours(24 * days);
  }

  void TakeGift() {
    for (const char* const button : {"TimeBonusdaily", "Collect", "Ok"}) run.GetPlayer().Tap(button);
    run.OnMap().Listen();
  }

  // He claims something only now and then. The rest is paid when the season ends.
  void LookAtSeason() {
    Player& player = run.GetPlayer();
    player.Tap("RelicTrail_HudMeter");
    player.See(isNewcomer ? "The First Lanterns" : "Ends in");
    player.Tap("Close");
    player.SeeNoPopup();
    if (day % 3 == 0) ThriftyPlayer(run).ClaimSeason();
  }

  void Win(int count) {
    const auto levels = run.GetGame().world.PersistentScene().container->Get<ILevelManager>();
    for (; count > 0; --count) levels->CompleteLevel(levels->GetCurrentLevel());
    run.GetPlayer().Wait(1);
  }

  // How many prizes each season has paid in goods, one season after the other.
  std::vector<size_t> Prizes() const {
    std::vector<std::pair<std::string, std::set<std::string>>> seasons;
    for (const auto& [fate, change] : AccountBook(folder.path / "account.txt").Entries()) {
      const size_t prize = change.claim.find(" prize ");
      if (prize == change.claim.npos) continue;
      const std::string season = change.claim.substr(0, prize);
      if (seasons.empty() || seasons.back().first != season) seasons.push_back({season, {}});
      seasons.back().second.insert(change.claim);
    }
    std::vector<size_t> counts;
    for (const auto& [season, prizes] : seasons) counts.push_back(prizes.size());
    return counts;
  }

  const TestFolder folder;
  GameRun run{folder.path, DateTime(2026, 1, 1, 18)};
  int day = 0;
  bool isNewcomer = true;  // his first season needs the coins of 22 levels
};

// A season lasts for a month from the first publishing on, and each level brings ten coins.
TEST_F(NinetyDays, HaveAGiftAtEachReturnAndASeasonWheneverOneIsOn) {
  Come(13, 1, 2);
  isNewcomer = false;
  Come(8, 1, 2);
  for (int week = 0; week < 5; ++week) Come(1, 1, 1), Come(1, 6, 1);
  StayAway(31);
  Come(4, 1, 2);
  EXPECT_EQ(day, 91);
  // The first one pays clothes besides. The others have seen 240 and 60 coins, and 60 when he last claimed.
  EXPECT_THAT(Prizes(), testing::ElementsAre(4, 4, 1, 1));
}

}  // namespace
}  // namespace lumora
