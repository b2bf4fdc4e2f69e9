#include "modules/mission_rewards/received_rewards.h"

#include <gtest/gtest.h>

#include <set>

namespace lumora {
namespace {

// A chest has its id from that name, and one that was opened never comes back.
TEST(ReceivedRewards, AreNamedAnewEachTimeTheirMissionComesAgain) {
  ReceivedRewardsPlayerProfile received;
  std::set<std::string> claims;
  for (const bool hasItems : {false, true, false}) {
    GrantedRewardInfo& info = received.ProcessedRewards["post"];
    info.BeginAgain();
    claims.insert(received.ClaimFor("post"));
    EXPECT_FALSE(received.Counts(received.ClaimFor("post")));
    info.ChestsGranted = true;
    info.ItemsGranted = hasItems;
  }
  EXPECT_EQ(claims.size(), 3u);
}

}  // namespace
}  // namespace lumora
