#include <set>

#include "framework/contracts/levels.h"
#include "game/killed/testing.h"
#include "sdk/content/config/testing.h"

namespace lumora {

namespace {

// Only those that keep progress and goods are installed: without pictures and music, a hundred starts are quick.
ModuleLibraries ModulesThatSave() {
  const std::set<std::string> kept{"Zembla",
                                   "Zembla-Modules-PlayerProfile",
                                   "Zembla-Modules-Preloader",

                                   "Zembla-Modules-AssetBundles",
                                   "Zembla-Modules-FileSystemApi",
                                   "Zembla-Modules-CustomRandom",
                                   "Zembla-Modules-Inventory",
                                   "Zembla-Modules-GrandStartCurrency",
                                   "Zembla-Modules-GameField",
                                   "Zembla-Modules-ZudaDer",
                                   "Zembla-Modules-ZudaDerGame",
                                   "Zembla-Modules-LootBoxes",
                                   "Zembla-Modules-MissionRewards"};
  ModuleLibraries modules = GameModules();
  for (ModuleLibrary& module : modules)
    if (!kept.contains(module.name)) module.installers.clear();
  return modules;
}

class SavingGame : public KilledGame {
 protected:
  SavingGame() { modules = ModulesThatSave(); }
};

// Were the mark saved without its grant, the next start would give nothing.
TEST_F(SavingGame, InItsFirstStartStillGivesTheStartCurrency) {
  // Reading the levels would take most of each start.
  config =
      ConfigOf(Json::Parse(R"({"gameplay": {"levels": {"zudader": {}}}, "rewards": {"pools": {}, "region": {}}})"));
  const TestFolder folder;
  Begin(folder.path, true);
  ForEachDeath({"store.json", "tallyHoldQueue.qv", "saveControllerState.qv", "grant", "update"}, [this] {
    for (const auto& item : QVInventoryItems::GetAllAvailableItems())
      EXPECT_EQ(Owned(*item), item->InitialAmount) << item->Name;
    EXPECT_EQ(server->Local()->Players().size(), 1u);
  });
}

TEST_F(SavingGame, NeverKeepsAWonLevelWithoutItsReward) {
  const auto coins = [this] { return Owned(*QVInventoryItemsGenerated::Coin()); };
  // At worst the server is away, so that only the disk knows of the grant, and the player looks away, which saves at
  // once.
  for (const bool isAtWorst : {false, true}) {
    const TestFolder folder;
    Begin(folder.path, true);
    ForgetRemains();
    const int before = coins();
    if (isAtWorst) server->Local()->GoDown();
    Get<ILevelManager>()->CompleteLevel(Get<ILevelManager>()->GetCurrentLevel());
    if (isAtWorst) {
      game->world.SetFocus(false);
      server->Local()->ComeBack();
      game->world.SetFocus(true);
    }
    Drain();
    const int withReward = coins();
    ASSERT_GT(withReward, before);

    int wins = 0;
    ForEachDeath({"tallyHoldQueue.qv", "saveControllerState.qv", "grant"}, [&] {
      const bool isWon = Get<ILevelManager>()->GetCurrentLevelIndex() == 2;
      wins += isWon;
      EXPECT_EQ(coins(), isWon ? withReward : before);
    });
    EXPECT_GT(wins, 0);
  }
}

// Both have won the first level, and the other device the second one, too. Then this one hears of it.
TEST_F(SavingGame, MeetsAnotherDevicesCopyAsAWhole) {
  const auto coins = [this] { return Owned(*QVInventoryItemsGenerated::Coin()); };
  const auto level = [this] { return Get<ILevelManager>()->GetCurrentLevelIndex(); };
  const auto win = [&] {
    Get<ILevelManager>()->CompleteLevel(Get<ILevelManager>()->GetCurrentLevel());
    for (const bool isInFront : {false, true}) game->world.SetFocus(isInFront);  // which saves at once
  };
  const auto copy = [](const std::filesystem::path& from, const std::filesystem::path& to) {
    std::filesystem::remove_all(to);
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
  };
  const TestFolder phone, tablet;
  Begin(phone.path, false);
  End();
  copy(phone.path, tablet.path);

  Begin(tablet.path, false);
  for (int wins = 0; wins < 2; ++wins) {
    win();
    Drain();
  }
  const int withRewards = coins();
  End();
  Begin(phone.path, false);
  server->Local()->GoDown();
  win();
  End();
  copy(tablet.path / "backend", phone.path / "backend");

  const auto restart = [this] {
    const std::filesystem::path data = Device::Current().persistentData.parent_path();
    End();
    Begin(data, false);
  };
  Begin(phone.path, true);
  ForEachDeath({"saveControllerState.qv", "tallyHoldQueue.qv"}, [&] {
    if (QVApi::NeedsNewStart()) restart();
    EXPECT_EQ(level(), 3);
    EXPECT_EQ(coins(), withRewards);
  });
}

// The disk has no room for some files of a win, or not even for the log that holds them first, and still when the game
// starts again.
TEST_F(SavingGame, KeepsAWinWholeOnAFullDisk) {
  const auto coins = [this] { return Owned(*QVInventoryItemsGenerated::Coin()); };
  const auto level = [this] { return Get<ILevelManager>()->GetCurrentLevelIndex(); };
  const log::Recorder quiet;
  const TestFolder original;
  Begin(original.path, false);
  const int before = coins();
  End();
  const std::string parts[] = {"tallyHoldQueue.qv", "saveControllerState.qv"};
  for (const std::set<std::string>& full : {std::set{parts[0]}, {parts[1]}, {parts[0], parts[1]}}) {
    for (const bool hasLogRoom : {true, false}) {
      SCOPED_TRACE(testing::PrintToString(full) + (hasLogRoom ? "" : " and the log"));
      const TestFolder folder;
      std::filesystem::copy(original.path, folder.path, std::filesystem::copy_options::recursive);
      Begin(folder.path, false);
      server->Local()->GoDown();
      std::vector<std::filesystem::path> inTheWay;  // a file is written under this name first
      for (const std::string& file : full) inTheWay.push_back(Device::Current().persistentData / (file + ".new"));
      for (const auto& path : inTheWay) std::filesystem::create_directory(path);
      if (!hasLogRoom) refusedFiles = full;
      Get<ILevelManager>()->CompleteLevel(Get<ILevelManager>()->GetCurrentLevel());
      game->world.SetFocus(false);
      End();

      Begin(folder.path, false);
      EXPECT_EQ(level(), hasLogRoom ? 2 : 1);
      refusedFiles.clear();
      for (const auto& path : inTheWay) std::filesystem::remove(path);
      Get<IItemsManager>()->GrantItems({{QVInventoryItemsGenerated::Star_Id, 1}}, "", false);
      game->world.SetFocus(false);
      End();

      Begin(folder.path, false);
      EXPECT_EQ(level(), hasLogRoom ? 2 : 1);
      EXPECT_EQ(coins() > before, hasLogRoom);
      End();
    }
  }
  for (const std::string& error : TakeErrors()) EXPECT_THAT(error, testing::HasSubstr("Can't "));
}

}  // namespace
}  // namespace lumora
