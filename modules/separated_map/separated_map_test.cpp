#include "engine/objects/scenes.h"
#include "framework/commands/command_sequence.h"
#include "framework/config/testing.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/testing.h"
#include "modules/level_map/view/holders.h"
#include "modules/level_map/view/open_level_popup.h"
#include "modules/testing.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary LevelMapModule();
ModuleLibrary SeparatedMapModule();
ModuleLibrary CameraModule();

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::string LevelOf(int index, const std::string& statuses = "1234", const std::string& look = "Level") {
  const std::string number = std::to_string(index);
  std::string looks;
  for (const char status : statuses)
    looks += (looks.empty() ? "" : ",") + (R"({"LevelStatus": )" + std::string(1, status)) + R"(, "TemplatePath": ")" +
             look + "\"}";
  return R"({"BaseLevelConfigEntity": {"levelId": {"Index": )" + number + R"(}}, "TemplatesConfig": [)" + looks +
         R"(], "Index": )" + number + '}';
}
std::string RegionOf(int index, const std::string& levels) {
  return R"({"TemplatePath": "Region", "LevelIds": [)" + levels + R"(], "Index": )" + std::to_string(index) + '}';
}

// Regions 1 and 4. Of the latter's levels the fourth has no look while it is locked, and the fifth one that does not
// exist.
class SeparatedMap : public ShellTest {
 protected:
  SeparatedMap() {
    const std::string levels = LevelOf(1) + ',' + LevelOf(2) + ',' + LevelOf(3) + ',' + LevelOf(4, "123") + ',' +
                               LevelOf(5, "1234", "Missing") + ',' + LevelOf(9);
    const std::string regions = RegionOf(4, R"({"Index": 3}, {"Index": 4}, {"Index": 5})") + ',' +
                                RegionOf(1, R"({"Index": 1}, {"Index": 2}, {"Index": 9})");
    std::vector<ZipFile> resources = MapDocuments(regions, levels);
    resources.push_back({"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"});
    for (const char* name : {"scenes/RegionsSceneSeparated.json", "scenes/RegionSceneSeparated.json"})
      resources.push_back({name, R"({"children": [{"name": "MapCamera", "components": [{"class": "Camera"}]}]})"});
    Start(std::move(resources),
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"map_module_regions_separated",
            {{"RegionContainerSeparated.json", R"({"children": [{"name": "ScrollArea", "children": [
                {"name": "ViewPort", "children": [{"name": "Content"}]}]}]})"},
             {"RegionViewHolder.json", R"({"components": [{"class": "RegionHolderView"}]})"},
             {"Region.json", R"({"components": [{"class": "Button"}, {"class": "RegionView", "button": ""}]})"}}},
           {"map_modules_levels_separated",
            {{"LevelsContainerSeparated.json", R"({"components": [{"class": "LevelsContainer"}], "children": [
                {"name": "Near", "active": false, "children": [
                  {"position": [1, 0, 0], "components": [{"class": "LevelHolderView", "Index": 1}]},
                  {"position": [2, 0, 0], "components": [{"class": "LevelHolderView", "Index": 2}]},
                  {"position": [3, 0, 0], "components": [{"class": "LevelHolderView", "Index": 3}]}]},
                {"name": "Far", "active": false, "children": [
                  {"position": [4, 0, 0], "components": [{"class": "LevelHolderView", "Index": 4}]},
                  {"position": [5, 0, 0], "components": [{"class": "LevelHolderView", "Index": 5}]}]}]})"},
             {"Level.json", R"({"components": [{"class": "SimpleButton"},
                {"class": "LevelView", "popupId": "OpenLevelPopupSeparated", "cameraName": "MapCamera"}]})"},
             {"MapLevelsPopupsConfigInstallerSeparated.json", R"({"class": "PopupsConfigInstaller", "PopupsConfig":
                {"Config": [{"popupId": "OpenLevelPopupSeparated", "templateToInstantiate": "Popup"}]}})"},
             {"Popup.json", R"({"components": [{"class": "OpenLevelPopupSeparated", "levelLabel": "Number"}],
                "children": [{"name": "Number", "components": [{"class": "Text"}]}]})"}}}},
          LevelMapModule(), {SeparatedMapModule(), ScenesModule(), CameraModule(), ViewsModule()});
    project->Rebind<IRepository<BaseLevelConfigEntity>>().Instance(levels_);
    project->Rebind<ILevelManager>().Instance(manager);
    project->Rebind<IPlayerProfileManager>().Instance(profile);
    InitSdk();
    project->Get<PreloaderCommandSequence>()->ExecuteCommands();
    Step(10);
  }

  std::string Open() {
    project->Get<IMapViewManager>()->OpenMap();
    Step(2);
    return world.Use<Scenes>().ActiveName();
  }
  RegionView* Region(int index) {
    for (RegionView* view : world.All<RegionView>())
      if (view->Entity().MapRegionConfigEntity->Index == index) return view;
    return nullptr;
  }
  LevelView* LevelAt(int index) {
    for (LevelView* view : world.All<LevelView>())
      if (view->Entity().LevelConfigEntity->Index == index) return view;
    return nullptr;
  }
  void Win(int index) {
    manager->won.push_back(index);
    OnLevelCompletedSignal won;
    won.LevelConfig = levels_->levels[index - 1];
    project->Get<SignalBus>()->Fire(won);
  }
  float CameraX() { return world.Find("MapCamera")->Position().x; }

  std::shared_ptr<FewLevels> levels_ = std::make_shared<FewLevels>(5);
  std::shared_ptr<FewLevelsManager> manager = std::make_shared<FewLevelsManager>(*levels_);
  std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
};

TEST_F(SeparatedMap, LeadsFromTheRegionsToLevelsAndBack) {
  EXPECT_EQ(Open(), "RegionsSceneSeparated");
  EXPECT_TRUE(Region(1)->button->interactable);
  EXPECT_FALSE(Region(4)->button->interactable);
  EXPECT_LT(Region(1)->Owner().Parent()->SiblingIndex(), Region(4)->Owner().Parent()->SiblingIndex());
  Region(1)->ClickHandler();
  EXPECT_EQ(Open(), "RegionSceneSeparated");
  EXPECT_EQ(LevelAt(3), nullptr) << "it belongs to the other one";
  LevelAt(1)->OnClick();
  EXPECT_EQ(Open(), "RegionSceneSeparated") << "lost";
  LevelAt(1)->OnClick();
  Win(1);
  EXPECT_EQ(Open(), "RegionSceneSeparated") << "won, and the region goes on";
  project->Get<SignalBus>()->Fire(MapRequestSignal{});
  Step(2);
  EXPECT_EQ(world.Use<Scenes>().ActiveName(), "RegionsSceneSeparated");
  EXPECT_EQ(Open(), "RegionSceneSeparated") << "the region is remembered, the level is not";
}

// The next region opens, and the finished one celebrates in the list, once.
TEST_F(SeparatedMap, AFinishedRegionOpensTheNextOne) {
  Open();
  Region(1)->ClickHandler();
  Open();
  LevelAt(1)->OnClick();
  for (const int level : {1, 2}) Win(level);
  levels_->levels.push_back(std::make_shared<BaseLevelConfigEntity>());
  levels_->levels.back()->levelId.Index = 9;
  Win(6);  // which is level 9
  EXPECT_EQ(Open(), "RegionsSceneSeparated");
  EXPECT_EQ(Region(1)->Entity().RegionStatus, RegionStatus::JustCompleted);
  EXPECT_EQ(Region(4)->Entity().RegionStatus, RegionStatus::JustUnlocked);
  EXPECT_TRUE(Region(4)->button->interactable);
  project->Get<IPopupViewManager>()->CurrentOpenedPopup()->Close();  // the celebration waits for it
  Step(20);
  project->Get<SignalBus>()->Fire(MapRequestSignal{});
  Step(2);
  EXPECT_EQ(Region(1)->Entity().RegionStatus, RegionStatus::Open);
  Region(4)->ClickHandler();
  Open();
  EXPECT_TRUE(LevelAt(3));
}

TEST_F(SeparatedMap, FollowsAConfigurationThatChangesTheRegion) {
  const auto regions = std::make_shared<Configured<MapRegionConfigEntity>>();
  const auto set = [&](int index, const std::vector<LevelId>& levels) {
    regions->config = std::make_shared<MapRegionConfigEntity>();
    regions->config->Index = index;
    regions->config->TemplatePath = "Region";
    regions->config->LevelIds = levels;
  };
  set(1, {{1}});
  project->Get<Container>(MapModuleSubcontainer)->Rebind<IRepository<MapRegionConfigEntity>>().Instance(regions);
  Open();
  Region(1)->ClickHandler();
  Open();
  EXPECT_FALSE(LevelAt(2));
  set(1, {{1}, {2}});
  Open();
  EXPECT_TRUE(LevelAt(2));
  set(2, {{1}, {2}});
  EXPECT_EQ(Open(), "RegionsSceneSeparated") << "it is gone";
}

TEST_F(SeparatedMap, GoesOnWithoutALevelThatCannotBeShown) {
  manager->won = {1, 2};
  Open();
  Region(4)->ClickHandler();
  errors.clear();
  Open();
  EXPECT_TRUE(LevelAt(3));
  EXPECT_FALSE(LevelAt(4));
  EXPECT_THAT(errors, ElementsAre("Template for Lockednot found. Level index = 4", HasSubstr("\"Missing\"")));
}

TEST_F(SeparatedMap, IslandsOfOneRegionDoNotLieOnEachOther) {
  manager->won = {1, 2, 3};
  Open();
  Region(4)->ClickHandler();
  Open();
  EXPECT_EQ(LevelAt(3)->Owner().Position().y, 0);
  EXPECT_GT(LevelAt(4)->Owner().Position().y, 10);
}

TEST_F(SeparatedMap, TheCameraGlidesOnceToANewLevel) {
  manager->won = {1};
  Open();
  Region(1)->ClickHandler();
  Open();
  EXPECT_EQ(CameraX(), 1) << "at the last one, and from there";
  Step(50);
  EXPECT_GT(CameraX(), 1);
  EXPECT_LT(CameraX(), 2);
  Step(60);
  EXPECT_EQ(CameraX(), 2);
  Open();
  EXPECT_EQ(CameraX(), 2) << "at once";
}

TEST_F(SeparatedMap, TheCameraWaitsForPopups) {
  manager->won = {1, 2};
  Open();
  Region(4)->ClickHandler();
  Open();
  LevelAt(3)->OnClick();
  Step(20);
  auto* const popup = project->Get<IPopupViewManager>()->CurrentOpenedPopup();
  ASSERT_TRUE(popup);
  Win(3);
  Open();
  Step(150);
  EXPECT_EQ(CameraX(), 3);
  popup->Close();
  Step(150);
  EXPECT_EQ(CameraX(), 4);
}

// What tells the player why waits behind the popup.
TEST_F(SeparatedMap, ThePopupOfALevelStartsItOnceAndClosesWhenThatIsRefused) {
  Open();
  Region(1)->ClickHandler();
  Open();
  const auto signals = project->Get<SignalBus>();
  int starts = 0;
  bool refuses = false;
  const Subscription hearing = signals->On<LevelStartRequestSignal>([&](const LevelStartRequestSignal& signal) {
    EXPECT_EQ(signal.Level, levels_->levels[0]) << "the one that can be played, not the map's";
    ++starts;
    if (refuses) signals->Fire(OnLevelStartRefusedSignal{});
  });
  const auto popups = project->Get<IPopupViewManager>();
  const auto shown = [&] {
    LevelAt(1)->OnClick();
    Step(20);
    return dynamic_cast<BaseOpenLevelPopup*>(popups->CurrentOpenedPopup());
  };
  BaseOpenLevelPopup* popup = shown();
  ASSERT_TRUE(popup);
  popup->Play();
  popup->Play();
  EXPECT_EQ(starts, 1);
  Step(20);
  EXPECT_TRUE(popups->IsPopups()) << "until a loading screen covers it";
  signals->Fire(OnLoadingStartedSignal{});
  EXPECT_FALSE(popups->IsPopups());

  refuses = true;
  popup = shown();
  ASSERT_TRUE(popup);
  popup->Play();
  Step(20);
  EXPECT_EQ(starts, 2);
  EXPECT_FALSE(popups->IsPopups());
}

}  // namespace
}  // namespace lumora
