/*
 * Sets up profiles whose stars do not match the won levels and completed missions, and checks that
 * the missing stars are given back, in the game and on a local server alike. Become writes such a
 * profile, and the tests then let time pass and count. The second test delays the server's answers
 * to see that nothing is given back too early.
 */
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "game/testing.h"
#include "modules/level_progress/game_level_manager.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/engine/progress/story_profile.h"
#include "tests/players/story_player.h"
#include "tools/local_backend/local_backend.h"

namespace lumora {
namespace {

class LostStars : public GameTest {
 protected:
  LostStars() {
    serverAddress = server.Address();
    Arrive();
  }
  // The members are destroyed before the base class, so the game has to go here, while the server
  // it talks to still exists.
  ~LostStars() override { game.reset(); }

  void Arrive() {
    Launch();
    // Bound to the world of the present game, so each Arrive has to subscribe again.
    settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    player.emplace(*game);
    Get<IMapTutorialsManager>()->SetTutorialEnable(false);
    StoryPlayer(*player, game->world).Arrive();
  }
  // As if two copies of his story had met.
  void Become(int levelsWon, const std::vector<std::string>& missions, int stars) {
    auto& levels = Get<IPlayerProfileManager>()->GetOrEmpty<GameFieldPlayerProfile>()->GameFieldPlayerProfileEntity;
    levels.CompletedLevels.clear();
    while (levelsWon-- > 0) levels.AddCompletedLevel(Get<ILevelManager>()->GetCurrentLevel()->levelId);
    Get<IPlayerProfileManager>()->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedMissions = missions;
    // Only the difference goes through the items manager: from 5 stars to 2, three are disposed
    // of.
    const int change = stars - Stars();
    if (change > 0) Get<IItemsManager>()->GrantItem({Star, change}, "");
    if (change < 0) Get<IItemsManager>()->DisposeItem({Star, -change}, "");
    Get<IPlayerProfileManager>()->Save();
  }
  int Stars() { return Get<IInventoryManager>()->AmountOf(Star); }
  int StarsAfter(double seconds) { return player->Wait(seconds), Stars(); }

  const Guid& Star = QVInventoryItemsGenerated::Star_Id;
  LocalBackend server{{}};
  Subscription settling;
  std::optional<Player> player;
};

TEST_F(LostStars, ComeBackAsFarAsTheWonLevelsPayForMoreThanTheCompletedMissions) {
  // The target is won levels minus the cost of the missions, and r01_m01 costs nothing. Five
  // levels with r01_m03 and r01_m04 completed give 5 - 2 = 3. Stars above the target stay, and a
  // negative target gives nothing.
  const struct {
    int levelsWon;
    std::vector<std::string> missions;
    int stars, then;
  } cases[] = {
      {0, {"r01_m01"}, 0, 0},
      {5, {"r01_m01"}, 5, 5},
      {5, {"r01_m01"}, 2, 5},
      {5, {"r01_m01"}, 9, 9},  // others were given to him
      {5, {"r01_m01", "r01_m03", "r01_m04"}, 0, 3},
      {5, {"r01_m01", "r01_m03", "r01_m04"}, 3, 3},
      {1, {"r01_m01", "r01_m03", "r01_m04"}, 0, 0},  // testers have completed them
      {9, {"r01_m01", "r01_m03", "r03_m07"}, 1, 5},  // of another chapter
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(std::to_string(&test - cases));
    Become(test.levelsWon, test.missions, test.stars);
    EXPECT_EQ(StarsAfter(4), test.then);
    EXPECT_EQ(server.Amount(QVApi::UserId(), "Star"), test.then);
  }
}

TEST_F(LostStars, WaitUntilTheServerHasToldAndTakenInAllGoods) {
  server.FailNext("InventoryService/grant", LocalBackend::Fault::Status(503));
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Crystal_Id, 1}, "");
  Become(5, {"r01_m01"}, 0);
  // The refused crystal is still on its way, so no star may come yet; eight seconds later all five
  // are there.
  EXPECT_EQ(StarsAfter(4), 0);
  EXPECT_EQ(StarsAfter(8), 5);

  Kill();
  // Down before the game starts, so this game has not heard from the server what the player owns.
  server.GoDown();
  Arrive();
  Become(8, {"r01_m01"}, 5);
  EXPECT_EQ(StarsAfter(8), 5);
  server.ComeBack();
  // Eight levels won and only the free mission completed make 8; the long wait leaves time to
  // connect again.
  EXPECT_EQ(StarsAfter(60), 8);
}

}  // namespace
}  // namespace lumora
