#include <gtest/gtest.h>

#include <cstdio>
#include <map>

#include "base/text.h"
#include "framework/contracts/levels.h"
#include "game/testing.h"
#include "tests/players/thrifty_player.h"
#include "tests/runs/account_book.h"

namespace lumora {
namespace {

// Somebody who lives with the game, in fast motion: each time he takes the day's gift, looks at the season, and wins
// some levels. Content is published before each start, as ./play does.
struct NinetyDays : testing::Test {
  NinetyDays() {
    run.KeepAccount();
    run.SetLanguage("English");
  }

  void Come(int times, int daysBetween, int levels) {
    for (; times > 0; --times) {
      SCOPED_TRACE("day " + std::to_string(day));
      run.Desk().Publish(run.Now());
      run.OnMap().Listen();
      TakeGift();
      LookAtSeason();
      Win(levels);
      run.SeeAccount();
      run.Quit();
      Stay(daysBetween);
    }
  }
  void Stay(int days) {
    day += days;
    run.PassHours(24 * days);
  }

  void TakeGift() {
    Player& player = run.GetPlayer();
    for (const char* const button : {"TimeBonusdaily", "Collect", "Ok"}) player.Tap(button);
    run.OnMap().Listen();
  }

  void LookAtSeason() {
    Player& player = run.GetPlayer();
    player.Tap("RelicTrail_HudMeter");
    player.Wait(1);
    std::string seen = "none";
    for (const char* const title : {"The First Lanterns", "Harvest Moon"})
      if (player.CanRead(title)) seen = title;
    EXPECT_NE(seen, "none");
    std::printf("day %2d: %s\n", day, seen.c_str());
    player.Tap(player.CanTap("All right") ? "All right" : "Close");
    player.SeeNoPopup();
    if (day % 3 == 0) ThriftyPlayer(run).ClaimSeason();
  }

  void Win(int count) {
    const auto levels = run.GetGame().world.PersistentScene().container->Get<ILevelManager>();
    for (; count > 0; --count) levels->CompleteLevel(levels->GetCurrentLevel());
    run.GetPlayer().Wait(1);
  }

  // How many were paid in each season, one after the other.
  std::vector<size_t> Prizes() const {
    std::vector<std::string> seasons;
    std::map<std::string, std::set<std::string>> prizes;
    for (const auto& [fate, change] : AccountBook(folder.path / "account.txt").Entries()) {
      const size_t name = change.claim.find("/season "), end = change.claim.find(" prize ");
      if (name == change.claim.npos || end == change.claim.npos) continue;
      const std::string season = change.claim.substr(name, end - name);
      if (!prizes.contains(season)) seasons.push_back(season);
      prizes[season].insert(change.claim);
    }
    std::vector<size_t> counts;
    for (const std::string& season : seasons) counts.push_back(prizes[season].size());
    return counts;
  }

  const TestFolder folder;
  GameRun run{folder.path, DateTime(2026, 1, 1, 18)};
  int day = 0;
};

TEST_F(NinetyDays, HaveAGiftAtEachReturnAndASeasonWheneverOneIsOn) {
  Come(21, 1, 2);
  for (int week = 0; week < 5; ++week) {
    Come(1, 1, 1);
    Come(1, 6, 1);
  }
  Stay(31);
  Come(4, 1, 2);
  for (const size_t count : Prizes()) std::printf("%zu prizes\n", count);
}

}  // namespace
}  // namespace lumora
