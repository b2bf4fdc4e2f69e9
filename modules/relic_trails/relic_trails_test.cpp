#include <gmock/gmock.h>

#include "modules/relic_trails/hud_meter.h"

namespace lumora {
namespace {

Season Track(const std::vector<int>& needs) {
  const auto season = std::make_shared<SeasonData>();
  for (const int coins : needs)
    season->ThresholdsData.push_back({{.RequiredCoins = coins, .Index = 10 + int(season->ThresholdsData.size())}});
  return season;
}

// Such as "CUL claim 0, to 1: 15/20".
std::string Told(SeasonData& season, int coins, int lastCompleted) {
  season.ComputeTiers(coins, lastCompleted);
  std::string told;
  for (const ThresholdData& tier : season.ThresholdsData) told += "LUCD"[static_cast<int>(tier.ThresholdState)];
  told += " claim " + std::to_string(season.ClaimableThreshold) + ", to " + std::to_string(season.TargetThreshold) +
          ": " + std::to_string(season.ThresholdProgress) + '/' + std::to_string(season.ThresholdAmount);
  return told + (season.ProgressDone ? " done" : "") + (season.AllCompleted ? ", over" : "");
}

TEST(Season, CoinsLeadFromTierToTier) {
  const Season season = Track({10, 20, 30});
  EXPECT_EQ(Told(*season, 0, -1), "ULL claim -1, to 0: 0/10");
  EXPECT_EQ(Told(*season, 10, -1), "CUL claim 0, to 1: 0/20");
  EXPECT_EQ(Told(*season, 25, -1), "CUL claim 0, to 1: 15/20");
  EXPECT_EQ(Told(*season, 25, 0), "DUL claim -1, to 1: 15/20");
  EXPECT_EQ(Told(*season, 60, 0), "DCU claim 1, to 2: 30/30 done");
  EXPECT_EQ(Told(*season, 60, 1), "DDC claim 2, to 2: 30/30 done");
  EXPECT_EQ(Told(*season, 60, 2), "DDD claim -1, to 2: 30/30 done, over");
  EXPECT_EQ(Told(*season, 4, 0), "DUL claim -1, to 1: -6/20") << "coins were lost";
}

TEST(Season, ItsMeterShowsTheTierThatCanBeClaimedWithAllCoinsSince) {
  const Season season = Track({10, 20, 30});
  season->ComputeTiers(25, -1);
  const HudMeterData meter(season, 25);
  EXPECT_TRUE(!meter.NoEvent && meter.ThresholdState == ThresholdState::Claimable);
  EXPECT_EQ(meter.TierId, 10);
  EXPECT_EQ(meter.CurrentAmount, 25);
  EXPECT_EQ(meter.NeededAmount, 20);

  season->ComputeTiers(60, 2);
  const HudMeterData over(season, 60), none(nullptr, 7);
  EXPECT_TRUE(over.NoEvent && over.CurrentAmount == 60);
  EXPECT_TRUE(none.NoEvent && none.CurrentAmount == 7);
}

}  // namespace
}  // namespace lumora
