#include <gmock/gmock.h>

#include "framework/testing.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/map_progress.h"
#include "modules/level_map/testing.h"
#include "modules/testing.h"
#include "ui/asset_bundles/assets_managers.h"

namespace lumora {

ModuleLibrary LevelMapModule();
ModuleLibrary AssetBundlesModule();

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::string Region(int index, const std::string& levels) {
  std::string ids;
  for (const char level : levels) ids += (ids.empty() ? "" : ",") + (R"({"Index": )" + std::string(1, level) + '}');
  return R"({"Name": "R", "Index": )" + std::to_string(index) + R"(, "LevelIds": [)" + ids + "]}";
}

// Three regions, of the levels 1 and 2, 3 and 4, and 5; the configuration may have others.
class LevelMap : public testing::Test {
 protected:
  void Start(const std::string& regions = Region(1, "12") + ',' + Region(2, "34") + ',' + Region(3, "5"),
             const char* configuration = R"({"map": {"regions": {}, "levels": {}, "maps": {}}})") {
    std::vector<ZipFile> documents = MapDocuments(regions);
    documents.push_back({"RegionsWithLevelsRebindConfigScriptableObject.json",
                         R"({"class": "RebindConfigScriptableObject", "RebindConfigEntity": {"RebindConfigs": [
                             {"contract_type": "IAssetsManagerAsync", "concrete_type": "Lost"},
                             {"contract_type": "IAssetsManagerAsync", "concrete_type": "BuiltinAssetBundleAssetsManagerAsync"}]}})"});
    game.emplace(ModuleLibraries{RebinderModule(), AssetBundlesModule(), LevelMapModule()}, documents,
                 Json::Parse(configuration));
    InitSdk();
    game->project.Rebind<IRepository<BaseLevelConfigEntity>>().Instance(all);
    game->project.Rebind<ILevelManager>().Instance(manager);
    game->project.Rebind<IPlayerProfileManager>().Instance(profile);
    map = game->project.Get<Container>(MapModuleSubcontainer);
  }
  void Win(int index) {
    OnLevelCompletedSignal won;
    won.LevelConfig = all->levels[index - 1];
    game->Fire(won);
  }
  // "1 Passed": P, Active: A, JustUnlocked: J, and - for none.
  std::string Levels() {
    std::string text;
    const auto levels = map->Get<MapLevelsManager>();
    for (const Level& level : all->levels) text += "?APJ-"[static_cast<int>(levels->StatusOf(level->levelId))];
    return text;
  }
  std::string Regions() {
    std::string text;
    const auto regions = map->Get<MapRegionsManager>();
    for (int index = 1; index <= 3; ++index) text += "-JOcC"[static_cast<int>(regions->StatusOf(index))];
    return text;
  }

  std::shared_ptr<FewLevels> all = std::make_shared<FewLevels>(5);
  std::shared_ptr<FewLevelsManager> manager = std::make_shared<FewLevelsManager>(*all);
  std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  std::optional<TestProject> game;
  std::shared_ptr<Container> map;
};

TEST_F(LevelMap, FollowsThePlayerFromLevelToLevelAndFromRegionToRegion) {
  Start();
  EXPECT_EQ(Levels() + ' ' + Regions(), "A---- O--");
  Win(1);
  EXPECT_EQ(Levels() + ' ' + Regions(), "PJ--- O--");
  Win(2);
  EXPECT_EQ(Levels() + ' ' + Regions(), "PPJ-- c--");
  map->Get<MapRegionsManager>()->SetStatus(1, RegionStatus::Completed);
  Win(1);
  Win(2);
  EXPECT_EQ(Levels() + ' ' + Regions(), "PPJ-- C--") << "a replay changes nothing";
  map->Get<MapRegionsManager>()->UnlockReachedRegions(*map->Get<MapLevelsManager>());
  EXPECT_EQ(Regions(), "CJ-");
  Win(5);  // the last one, whose region nobody has opened
  EXPECT_EQ(Levels() + ' ' + Regions(), "PPJ-P CJc");
}

TEST_F(LevelMap, KnowsNothingOfEvents) {
  Start();
  Levels() + Regions();
  const int saves = profile->saves;
  all->levels[0]->LevelType = LevelType::Event;
  Win(1);
  EXPECT_EQ(Levels(), "A----");
  EXPECT_EQ(profile->saves, saves);
}

TEST_F(LevelMap, CatchesUpWithWhatWasWonElsewhere) {
  Start();
  manager->won = {1, 2, 3};
  map->Get<MapProgress>()->CatchUp();
  EXPECT_EQ(Levels() + ' ' + Regions(), "PPPJ- c--");
  const int saves = profile->saves;
  map->Get<MapProgress>()->CatchUp();
  EXPECT_EQ(profile->saves, saves);
}

TEST_F(LevelMap, GoesOnWithLevelsThatCameLater) {
  Start();
  const Level fifth = all->levels.back();
  all->levels.pop_back();
  for (const int level : {1, 2, 3, 4}) Win(level), manager->won.push_back(level);
  all->levels.push_back(fifth);
  map->Get<MapProgress>()->CatchUp();
  EXPECT_EQ(Levels(), "PPPPJ");
}

// Else nobody could open it any more: a finished region may be closed.
TEST_F(LevelMap, OpensAFinishedRegionThatHasGotANewLevel) {
  Start();
  for (const int level : {1, 2, 3, 4, 5}) Win(level);
  for (const int region : {1, 2, 3}) map->Get<MapRegionsManager>()->SetStatus(region, RegionStatus::Completed);
  map->Get<MapRegionsManager>()->UnlockReachedRegions(*map->Get<MapLevelsManager>());
  EXPECT_EQ(Regions(), "CCC");
  profile->GetOrEmpty<MapLevelsPlayerProfileEntity>()->LevelPlayerProfileEntities[4].Status = LevelStatus::JustUnlocked;
  map->Get<MapRegionsManager>()->UnlockReachedRegions(*map->Get<MapLevelsManager>());
  EXPECT_EQ(Regions(), "CCJ");
}

TEST_F(LevelMap, GoesOnBehindLevelsThatAreGone) {
  Start();
  Levels();
  all->levels.erase(all->levels.begin());  // the only one that was open
  map->Get<MapProgress>()->CatchUp();
  EXPECT_EQ(Levels(), "J---");
}

TEST_F(LevelMap, EndsARegionWithTheLastOfItsPresentLevels) {
  Start(Region(1, "345"));
  RegionPlayerProfileEntity saved{1, std::vector<LevelId>{{1}, {2}}, RegionStatus::Open};  // it was "123"
  profile->GetOrEmpty<RegionPlayerProfile>()->Regions = {saved};
  Win(3);
  Win(4);
  EXPECT_EQ(Regions(), "O--");
  Win(5);
  EXPECT_EQ(Regions(), "c--");
}

TEST_F(LevelMap, TellsWhatIsWrongWithItsRegions) {
  Start(Region(3, "1") + ',' + Region(1, "23") + ',' + Region(1, "9") + ',' + Region(2, "2"));
  EXPECT_EQ(Regions(), "O--") << "the smallest index begins, whatever the order";
  Win(2);
  EXPECT_EQ(Regions(), "Oc-") << "both know it";
  Win(5);
  EXPECT_THAT(game->errors,
              ElementsAre(HasSubstr("Found more then one region"), HasSubstr("Not found regions with level")));
}

TEST_F(LevelMap, PrefersWhatIsConfigured) {
  Start("", R"({"map": {"levels": {"a": {"Index": 7, "RewardId": "gold", "BaseLevelConfigEntity": {"levelId":
                 {"Index": 4}}, "TemplatesConfig": {"0": {"LevelStatus": 2, "TemplatePath": "Done"}}}},
                 "regions": {"a": {"Name": "Far away", "Index": 2, "LevelIds": {"0": {"Index": 4}}}}}})");
  EXPECT_EQ(Regions(), "-O-");
  const auto level = game->project.Get<IRepository<MapLevelConfigEntity>>()->Get();
  ASSERT_TRUE(level);
  EXPECT_EQ(level->BaseLevelConfigEntity.levelId, LevelId{4});
  EXPECT_EQ(*level->TemplateFor(LevelStatus::Passed), "Done");
  EXPECT_EQ(level->TemplateFor(LevelStatus::Locked), nullptr);
}

TEST_F(LevelMap, LetsAnAssetChooseClassesForItselfAndItsViewsOnly) {
  Start();
  const auto isLocal = [](Container& asker) {
    return !!std::dynamic_pointer_cast<BuiltinAssetBundleAssetsManagerAsync>(asker.Get<IAssetsManagerAsync>());
  };
  EXPECT_TRUE(isLocal(*map->Child()));
  EXPECT_FALSE(isLocal(game->project));
}

}  // namespace
}  // namespace lumora
