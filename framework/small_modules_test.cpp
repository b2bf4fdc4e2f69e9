/*
 * Tests several small modules: random draws, versions, screens, device facts, folders and player
 * traits. Where a module is needed, the test builds a project with just the modules it uses and
 * talks to them through interfaces or signals. Some tests write to Device::Current(), which is
 * shared by the whole process; the destructor of TestProject resets it, so they create the project
 * first.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "base/files.h"
#include "base/version.h"
#include "framework/clock/chance.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "framework/platform/file_system_managers.h"
#include "framework/platform/screen_size.h"
#include "framework/testing.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/speed_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/session/analytics/qv_traits.h"

namespace lumora {
namespace {

TEST(Chance, ASeedRepeatsADraw) {
  CustomRandomManager random;
  EXPECT_EQ(random.Next(0, 100, 7), random.Next(0, 100, 7));
  EXPECT_NE(random.Next(0, 100), random.Next(0, 100));
  // Equal bounds are allowed and give that bound; only a lower bound above the upper one throws.
  EXPECT_EQ(random.Next(5, 5), 5);
  // The upper bound is left out: between 3 and 4 only 3 can come.
  EXPECT_EQ(random.NextInt(3, 4), 3);
  EXPECT_THROW(random.Next(6, 5), std::out_of_range);
}

TEST(Chance, SeedsOfTextsNeverChange) {
  // Pinned as a number, because another hash would change the draws seeded with a text.
  EXPECT_EQ(SeedTextHash("abc"), 1099313834);
  // The view is seven characters long, but the hash ends at the zero character, so only "abc"
  // counts.
  EXPECT_EQ(SeedTextHash(std::string_view("abc\0def", 7)), 1099313834);
  // The product is unsigned so that it wraps around; as a signed int it would overflow, which is
  // undefined.
  EXPECT_EQ(SeedTextHash(""), 5381 + static_cast<int>(5381u * 1566083941u));
  // A character that does not fit into 16 bits must not be hashed as a question mark.
  EXPECT_NE(SeedTextHash("\U0001F600"), SeedTextHash("?"));
}

TEST(MinConfigVersion, ComparesPartByPart) {
  // Here least is the version asked for and app the one that runs. Parts compare as numbers, so
  // 1.10 is above 1.9.5, and a missing part is lower than a zero: 1.2.0 is not available on 1.2.
  struct {
    const char *least, *app;
    bool available;
  } cases[] = {{"1.2", "1.2", true},    {"1.2.0", "1.2", false}, {"1.10", "1.9.5", false},
               {"1.9.5", "1.10", true}, {"2.0", "10.0", true},   {"1.2.3.4", "1.2.3", false}};
  for (const auto& test : cases)
    EXPECT_EQ(ParseVersion(test.least) <= ParseVersion(test.app), test.available) << test.least << " on " << test.app;
  // Refused are a single part, five parts, an empty text, and parts that are not plain numbers.
  for (const char* text : {"", "1", "abc", "1.x", "1.-2", "1.2.3.4.5"})
    EXPECT_THROW(ParseVersion(text), std::invalid_argument) << text;
}

TEST(MinConfigVersion, GuardsTheConfigurationOnceTheSdkStarts) {
  TestProject game({AppVersionModule(), MinConfigVersionModule()});
  Device::Current().version = "1.3";
  int askedEarlier = 0;
  // Set before the signal, so that the module finds it in place. It agrees each time, and its
  // counter shows whether it is still asked.
  QVConfig::SetCustomAvailabilityChecking([&](const QVPreparingConfig&) { return ++askedEarlier > 0; });
  game.Fire(OnBeforeQVSDKInitSignal{});
  const auto check = [](const char* json) {
    return QVConfig::CustomAvailabilityChecking()(
        QVPreparingConfig(SpeedConfig::Read(ConfigDocument(Json::Parse(json)))));
  };
  EXPECT_TRUE(check("{}"));
  EXPECT_TRUE(check(R"({"min_version": "1.3"})"));
  EXPECT_FALSE(check(R"({"min_version": "1.4"})"));
  // Three checks, three calls: the earlier check was asked even for 1.4, which is refused.
  EXPECT_EQ(askedEarlier, 3) << "a check that was there before stays";
}

// Writes a plus when opened and a minus when closed. The journal is held by reference and has to
// outlive the screen.
struct Screen : IBaseScreen {
  Screen(std::string& journal, const char* id) : journal(journal), id(id) {}
  std::string Id() override { return id; }
  void Open() override { journal += '+' + id; }
  void Close() override { journal += '-' + id; }
  std::string& journal;
  std::string id;
};

TEST(Screens, ShowOneAtATime) {
  TestProject game({ScreenModule()});
  const auto screens = game.project.Get<IScreenManager>();
  std::string journal;
  Screen map(journal, "map"), shop(journal, "shop"), otherMap(journal, "map");
  EXPECT_EQ(screens->Register(map), 1);
  EXPECT_EQ(screens->Register(shop), 2);
  // Registration counts from 1 and goes by object: a second screen with the id "map" gets a number
  // of its own.
  EXPECT_EQ(screens->Register(otherMap), 3);
  screens->HideCurrentScreen();
  // 1 opens the map and the second 1 does nothing. 3 does nothing either, as its id is "map" too.
  // 2 swaps to the shop, 7 is unknown and ignored, and the last 1 swaps back.
  for (const int id : {1, 1, 3, 2, 7, 1}) screens->Show(id);
  EXPECT_EQ(journal, "+map-map+shop-shop+map");
  EXPECT_TRUE(screens->Remove(1));
  EXPECT_FALSE(screens->Remove(1));
  screens->HideCurrentScreen();
  screens->HideCurrentScreen();
  // Removing and hiding close the map once between them; the second hiding has nothing left to
  // close.
  EXPECT_EQ(journal, "+map-map+shop-shop+map-map");
}

TEST(Platform, TellsWhatTheDeviceKnows) {
  TestProject game({ScreenSizeModule(), AppVersionModule(), FileSystemApiModule(), ServerTimeModule()});
  Device::Current().shippedFiles = "/game";
  EXPECT_EQ(game.project.Get<IFileSystemManager>()->GetAssetBundlesFolderPath(), "/game/AssetBundles");
  EXPECT_EQ(game.project.Get<IAppVersionManager>()->Version(), Device::Current().version);
  EXPECT_EQ(game.project.Get<IScreenSizeManager>()->GetScreenSize().Height, 1920);
  EXPECT_EQ(game.project.Get<ITimeManager>()->GetCurrentTime().Ticks(), 0) << "the SDK is not ready";
}

TEST(Platform, EachHasItsFolderOfBundles) {
  TestProject game({FileSystemApiModule()});
  Device::Current().shippedFiles = "/app/content";
  // On Iphone the folder is beside the shipped files, not inside: /app/content becomes /app/Raw.
  // The value 9 is no named platform; it gets the common folder and logs the error expected below.
  const std::pair<Platform, const char*> cases[] = {{Platform::Android, "/app/content/AssetBundles"},
                                                    {Platform::WebGL, "/app/content/AssetBundles"},
                                                    {Platform::Iphone, "/app/Raw/AssetBundles"},
                                                    {Platform(9), "/app/content/AssetBundles"}};
  for (const auto& [platform, folder] : cases) {
    Device::Current().platform = platform;
    EXPECT_EQ(game.project.Get<IFileSystemManager>()->GetAssetBundlesFolderPath(), folder);
  }
  EXPECT_THAT(game.errors, testing::ElementsAre("ArgumentOutOfRangeException is switch statement: 9"));
  // Also starts from the parent of the shipped files, /app.
  EXPECT_EQ(DesktopFileSystemManager().GetAssetBundlesFolderPath(), "/app/StreamingAssets/AssetBundles");
}

TEST(Platform, FindsAFolderByItsName) {
  // The process id keeps test runs at the same time out of each other's folders.
  const std::filesystem::path top = testing::TempDir() + "lumora_folders" + std::to_string(getpid());
  for (const char* file : {"a/deep/art/file", "b/art/file", "c/art/file", "art"}) WriteFile(top / file, "");
  // A link back to the top: a search that followed it would go round in circles.
  std::filesystem::create_directory_symlink(top, top / "a/circle");
  // The file named art at the top does not count, a/deep/art lies deeper, and c/art comes later by
  // name.
  EXPECT_EQ(EditorFileSystemManager::FindFolder(top, "art"), top / "b/art");
  EXPECT_EQ(EditorFileSystemManager::FindFolder(top, "file"), std::nullopt);
  // A top folder that does not exist gives no result rather than an exception.
  EXPECT_EQ(EditorFileSystemManager::FindFolder(top / "nowhere", "art"), std::nullopt);
  std::filesystem::remove_all(top);
}

TEST(Traits, FollowTheProgress) {
  TestProject game({TraitsUpdaterModule()});
  InitSdk();
  game.Fire(OnLevelStartedSignal{});
  EXPECT_EQ(QVTraitsGenerated::Engagement::TotalGamesPlayed.Get(), 1);
  QVTraitsGenerated::Engagement::TotalGamesPlayed.Set(4);
  game.Fire(OnLevelStartedSignal{});
  game.Fire(OnTasksManagerUpdateSignal{});
  // Set to 4 and then 5 after one more start: the updater adds to the stored value and keeps no
  // count of its own.
  EXPECT_EQ(QVTraitsGenerated::Engagement::TotalGamesPlayed.Get(), 5);
  EXPECT_EQ(QVTraitsGenerated::Progress::MissionsCompleted.Get(), 0);

  const auto& level = QVTraitsGenerated::Progress::HighestLevel_Player;
  const std::pair<const char*, std::function<void()>> news[] = {
      {"a start", [&] { game.Fire(PreloaderExitFlowParametrizedSignal{}); }},
      {"a profile from the server", [] { QVApi::OnProfileUpdate().Fire(); }},
      {"a win", [&] { game.Fire(OnLevelCompletedSignal{}); }}};
  for (const auto& [what, happens] : news) {
    // Reset to 0 before each event, so that the -1 must have been written by that event.
    level.Set(0);
    happens();
    EXPECT_EQ(level.Get(), -1) << what << " tells the index of the level, in a game without levels";
  }
}

}  // namespace
}  // namespace lumora
