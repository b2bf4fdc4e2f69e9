/*
 * Checks that publishing content to a local server makes the pool "general" pay more for a dear
 * mission and the same as before for a cheap one. The fixture owns the server, and the game learns
 * its address before the first launch. The price counted as dear is worked out from the story and
 * reward files themselves, so the test follows them when they change.
 */
#include <filesystem>

#include "backend/local/local_backend.h"
#include "base/files.h"
#include "base/json.h"
#include "framework/contracts/rewards.h"
#include "framework/utilities/variables.h"
#include "game/testing.h"
#include "tests/players/player.h"
#include "tools/live/live.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

// That the dearest mission costs whose reward may come from the pool "general".
int HighestCostForThePool() {
  int highest = 0;
  for (const auto& file : fs::recursive_directory_iterator("content/story")) {
    const std::string chapter = file.path().parent_path().filename().string();
    // A mission's chapter is the name of its folder, which also names the rewards file to look in;
    // a chapter without one is skipped.
    const auto groups = ReadFile("content/shipped/config/rewards/region/" + chapter + ".json");
    if (!groups || file.path().extension() != ".json") continue;
    const Json mission = Json::Parse(*ReadFile(file.path()));
    if (!mission.Find("steps")) continue;
    for (const Json& step : mission.At("steps").Items())
      if (const Json* const group = step.Find("reward"))
        if (Json::Parse(*groups).At(group->Text()).Write().find("Placeholder") != std::string::npos)
          highest = std::max(highest, mission.At("cost").Int());
  }
  return highest;
}

class LiveRewards : public GameTest {
 protected:
  // The game belongs to the base class and would outlive the server below, so it has to go first.
  ~LiveRewards() override { game.reset(); }

  void LaunchAndDownload() {
    Launch();
    const Subscription settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    Player player(*game);
    player.See("Let's go!");
    player.Wait(2);
  }
  // Of the pool "general", after a mission of this price.
  int Reward(int64_t missionCost, int seed) {
    const auto cost = std::make_shared<FlowValues::LongVariable>(missionCost);
    Get<IRewardsModifier>()->SetCustomParameters("general", {{"mission_cost", cost}});
    return Get<IRewardManager>()->GetRewards("general", seed).at(0)->Amount;
  }

  LocalBackend server{{}};
};

TEST_F(LiveRewards, AFlowThatIsPublishedMakesDearMissionsPayMore) {
  serverAddress = server.Address();
  LaunchAndDownload();
  const int dear = HighestCostForThePool();
  // Before publishing, price makes no difference for the same seed.
  EXPECT_EQ(Reward(dear, 1), Reward(1, 1));
  live::Publish({.made = Device::FindShippedFiles().parent_path() / "made/shipped"}, "content/live", server.Store(),
                Device::Current().utcNow());
  Kill();
  LaunchAndDownload();
  Kill();
  LaunchAndDownload();
  for (int seed = 0; seed < 20; ++seed) {
    const int usual = Reward(1, seed);
    EXPECT_GT(Reward(dear, seed), usual) << seed;
    // Asked again after the dear draw, to show that the dear price leaves nothing behind.
    EXPECT_EQ(Reward(1, seed), usual) << seed;
  }
}

}  // namespace
}  // namespace lumora
