#include <set>

#include "framework/commands/command_sequence.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/map_player_profile.h"
#include "modules/level_map/testing.h"
#include "modules/level_map/view/level_view.h"
#include "modules/level_map/view/region_view.h"
#include "modules/testing.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary LevelMapModule();
ModuleLibrary RegionListModule();
ModuleLibrary CameraModule();

namespace {

using testing::ElementsAre;

constexpr int LevelsInRegion = 5;

std::string Listed(int from, int to, const std::function<std::string(int)>& one) {
  std::string all;
  for (int index = from; index <= to; ++index) all += (all.empty() ? "" : ",") + one(index);
  return all;
}

// Four regions of five levels each, in rows of two, of which the screen shows little more than one.
class RegionList : public ShellTest {
 protected:
  RegionList() {
    const auto id = [](int level) { return R"({"Index": )" + std::to_string(level) + '}'; };
    const std::string looks = Listed(1, 4, [](int status) {
      return R"({"TemplatePath": "Level_Active", "LevelStatus": )" + std::to_string(status) + '}';
    });
    const std::string levels = Listed(1, 4 * LevelsInRegion, [&](int level) {
      return R"({"BaseLevelConfigEntity": {"levelId": )" + id(level) + R"(}, "TemplatesConfig": [)" + looks +
             R"(], "Index": )" + std::to_string(level) + '}';
    });
    const std::string regions = Listed(1, 4, [&](int region) {
      return R"({"TemplatePath": "DefaultRegionWithLevels", "LevelIds": [)" +
             Listed((region - 1) * LevelsInRegion + 1, region * LevelsInRegion, id) + R"(], "Index": )" +
             std::to_string(region) + '}';
    });
    const std::string level = R"({"components": [{"class": "LevelView"}], "rect": {}})";
    std::vector<ZipFile> resources = MapDocuments(regions, levels);
    resources.push_back({"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"});
    resources.push_back({"scenes/RegionsWithLevelsScene.json", "{}"});
    Start(std::move(resources),
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"regionswithlevels_module",
            {{"RegionsWithLevelContainer.json", R"({"rect": {"size": [300, 400]}, "children": [
                {"name": "ScrollArea", "rect": {"anchors": [0, 0, 1, 1]}, "components": [
                    {"class": "ScrollView", "content": "ScrollArea/ViewPort/Content", "viewport": "ScrollArea/ViewPort"}],
                 "children": [{"name": "ViewPort", "rect": {"anchors": [0, 0, 1, 1]}, "children": [
                   {"name": "Content", "rect": {"anchors": [0, 1, 1, 1], "pivot": [0.5, 1], "size": [0, 0]},
                    "components": [{"class": "ColumnLayout"}, {"class": "SizeFitter"}]}]}]}]})"},
             {"DefaultRegionWithLevels.json", R"({"rect": {"size": [300, 300]}, "components": [
                {"class": "RegionView", "levels": "Levels", "completionAnimation": "Done"}], "children": [{"name": "Levels",
                "rect": {"anchors": [0, 0, 1, 1]}, "components": [{"class": "WindingLayout", "columns": 2}]}]})"},
             {"Done.json", R"({"rect": {}, "components": [{"class": "Text"}]})"},
             {"Level_Active.json", level},
             {"Level_JustUnlocked.json", level},
             {"Level_Locked.json", level},
             {"Level_Passed.json", level},
             {"RegionsWithLevelsPopupsConfigInstaller.json", R"({"class": "PopupsConfigInstaller"})"}}}},
          LevelMapModule(), {RegionListModule(), ScenesModule(), CameraModule(), ViewsModule()});
    project->Rebind<IRepository<BaseLevelConfigEntity>>().Instance(all);
    project->Rebind<ILevelManager>().Instance(manager);
    project->Rebind<IPlayerProfileManager>().Instance(std::make_shared<KeptProfile>());
    InitSdk();
    project->Get<PreloaderCommandSequence>()->ExecuteCommands();
    Step(20);
  }

  void Open() {
    project->Get<IMapViewManager>()->OpenMap();
    Step(2);
  }
  LevelView& At(int index) {
    for (LevelView* view : world.All<LevelView>())
      if (view->Entity().LevelConfigEntity && view->Entity().LevelConfigEntity->Index == index) return *view;
    throw std::out_of_range("there is no such level");
  }
  // Those whose middle can be seen.
  std::vector<int> Regions() {
    std::vector<int> seen;
    const Object& window = *world.Find("ViewPort");
    for (const RegionView* view : world.All<RegionView>()) {
      if (!view->Entity().MapRegionConfigEntity) continue;
      const Vec2 middle = window.ToLocal(view->Owner().Position()).XY();
      if (window.GetRect().Contains(middle)) seen.push_back(view->Entity().MapRegionConfigEntity->Index);
    }
    return seen;
  }
  void WinUpTo(int level) {
    manager->won.clear();
    for (int index = 1; index <= level; ++index) manager->won.push_back(index);
  }

  std::shared_ptr<FewLevels> all = std::make_shared<FewLevels>(4 * LevelsInRegion);
  std::shared_ptr<FewLevelsManager> manager = std::make_shared<FewLevelsManager>(*all);
};

TEST_F(RegionList, LevelsStandAlongAWindingRoad) {
  Open();
  const Vec3 first = At(1).Owner().Position();
  const auto place = [&](int level) { return (At(level).Owner().Position() - first).XY() / 100; };
  EXPECT_EQ(place(2), Vec2(1, 0));
  EXPECT_EQ(place(3), Vec2(1, -1));
  EXPECT_EQ(place(4), Vec2(0, -1));
  EXPECT_EQ(place(5), Vec2(0, -2));
}

TEST_F(RegionList, OpensWhereSomethingIsNew) {
  Open();
  EXPECT_THAT(Regions(), ElementsAre(1));
  WinUpTo(12);
  Open();
  EXPECT_THAT(Regions(), ElementsAre(2)) << "it was finished last, and celebrates";
  Step(200);
  Open();
  EXPECT_THAT(Regions(), ElementsAre(3)) << "the newest";
  At(4).OnClick();
  Open();
  EXPECT_THAT(Regions(), ElementsAre(1)) << "where the player comes from";
}

TEST_F(RegionList, FinishedRegionsCelebrateOneAfterTheOther) {
  WinUpTo(12);
  Open();
  std::set<int> celebrated;
  for (int step = 0; step < 300; ++step) {
    Step(1);
    std::vector<int> now;
    for (const RegionView* region : world.All<RegionView>())
      if (region->Owner().ChildCount() > 1) now.push_back(region->Entity().MapRegionConfigEntity->Index);
    ASSERT_LE(now.size(), 1u);
    celebrated.insert(now.begin(), now.end());
  }
  EXPECT_THAT(celebrated, ElementsAre(1, 2));
}

TEST_F(RegionList, ALevelOfAnUnknownStatusIsMissingAlone) {
  const auto saved = project->Get<IPlayerProfileManager>()->GetOrEmpty<MapLevelsPlayerProfileEntity>();
  saved->LevelPlayerProfileEntities = {{LevelStatus::Active, {.Index = 1}}, {LevelStatus(9), {.Index = 2}}};
  Open();
  EXPECT_THAT(errors, testing::Contains("Template for 9not found. Level index = 2"));
  EXPECT_THROW(At(2), std::out_of_range);
  EXPECT_NO_THROW(At(3));
}

}  // namespace
}  // namespace lumora
