#include <cstdlib>

#include "base/files.h"
#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/objects/scenes.h"
#include "engine/widgets/widgets.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/story.h"
#include "framework/module_frame/install_modules.h"
#include "framework/module_frame/modules_settings.h"
#include "framework/preloader_view/preloader_view.h"
#include "game/testing.h"
#include "sdk/core/logging/measure_controller.h"

namespace lumora {
namespace {

class Start : public GameTest {
 protected:
  void Steps(int count) {
    for (int i = 0; i < count; ++i) game->world.Step(0.02);
  }
  void StepUntilWelcome() {
    for (int i = 0; i < 500 && !Get<IPopupViewManager>()->CurrentOpenedPopup(); ++i) Steps(1);
    Steps(20);
  }
  // Past the welcome, the story's opening, and the making of a figure in it.
  void StepOntoTheMap() {
    const auto missions = Count<OnMissionCompletedSignal>();
    StepUntilWelcome();
    Input& input = game->world.Use<Input>();
    const Vec2 middle = game->world.Use<Drawing>().ScreenSize() / 2;
    for (int taps = 0; taps < 300 && *missions == 0; ++taps) {
      if (BasePopup* const popup = Get<IPopupViewManager>()->CurrentOpenedPopup()) popup->Close();
      for (const auto act : {&Input::TouchDown, &Input::TouchUp}) (input.*act)(0, middle), Steps(5);
    }
    ASSERT_EQ(*missions, 1);
  }
  // From now on; ends with the test.
  template <class Signal>
  std::shared_ptr<int> Count() {
    auto count = std::make_shared<int>(0);
    Get<SignalBus>()->template On<Signal>([count](const Signal&) { ++*count; }).Forever();
    return count;
  }
};

TEST_F(Start, LeadsThroughThePreloaderToTheMap) {
  Launch();
  const Scenes& scenes = game->world.Use<Scenes>();
  std::vector<std::string> texts;
  float progress = 0;
  int frames = 0;
  for (; !Get<IPopupViewManager>()->IsPopups() && frames < 300; ++frames) {
    Steps(1);
    const PreloaderView* view = game->world.First<PreloaderView>();
    if (!view) continue;
    progress = std::max(progress, view->progressBar->value);
    const std::string& text = view->progressBarText->text;
    if (texts.empty() || texts.back() != text) texts.push_back(text);
  }
  EXPECT_LT(frames, 300);
  EXPECT_EQ(scenes.ActiveName(), "Region01Scene");
  EXPECT_EQ(progress, 100);
  EXPECT_THAT(texts, testing::IsSupersetOf({"On your marks", "Saying hello", "Tying the threads anew"}));
  Steps(10);
  EXPECT_EQ(game->world.First<PreloaderView>(Include::Inactive), nullptr);
}

TEST_F(Start, TellsTestersHowLongEachStepTook) {
  Device::Current().store->SetInt("ENABLE_MEASURING_ON_START", 1);
  game = std::make_unique<Game>(GameSetup{.monitoringPasswordHash = "a digest"});
  StepUntilWelcome();
  game->Quit();
  const auto times = MeasureController::Measurements();
  for (const std::string step :
       {"", " / Command: Setting up payments", " / Command: Init / QVApi.Init() / Init() / InternalInit()",
        " / Command: Login", " / Command: Opening PreloadingCompletePopup"})
    EXPECT_TRUE(times.contains("CommandSequence Execution" + step)) << step;
}

TEST_F(Start, ALoadingScreenCoversTheWayToALevel) {
  Launch();
  StepOntoTheMap();
  const auto opened = Count<OnLoadingStartedSignal>(), closed = Count<OnLoadingCompleteSignal>();
  Get<SignalBus>()->Fire(LevelStartRequestSignal{Get<ILevelManager>()->GetCurrentLevel()});
  Steps(60);
  EXPECT_TRUE(Get<IPopupViewManager>()->IsPopups());
  EXPECT_EQ(*opened, 1);
  Steps(240);
  EXPECT_EQ(*closed, 1);
  EXPECT_EQ(Get<IPopupViewManager>()->CurrentOpenedPopup()->PopupDataEntity()->PopupId,
            "OndrelleGamePlayTutorialPopup");
}

TEST_F(Start, AScreenThatWaitsIsNotDrawnAgain) {
  struct Screen : IDisplay {
    void Draw(const View&, const DrawList&, const Properties&) override {}
    void Present() override {}
  };
  Launch(GameModules(), "simple");  // the map and the puzzle are never still
  Drawing& drawing = game->world.Use<Drawing>();
  drawing.display = std::make_shared<Screen>();
  StepOntoTheMap();
  Get<SignalBus>()->Fire(LevelStartRequestSignal{Get<ILevelManager>()->GetCurrentLevel()});
  Steps(500);
  ASSERT_EQ(game->world.Use<Scenes>().ActiveName(), "GameScene");
  const long drawn = drawing.LastFrame().drawnFrames;
  EXPECT_GT(drawn, 0);
  Steps(200);
  EXPECT_EQ(drawing.LastFrame().drawnFrames, drawn) << "something never rests";
}

TEST_F(Start, EndsWithOneWelcome) {
  Launch();
  const auto closed = Count<OnPreloaderCompletePopupClosedSignal>();
  StepUntilWelcome();
  const BasePopup* const popup = Get<IPopupViewManager>()->CurrentOpenedPopup();
  ASSERT_NE(popup, nullptr);
  popup->Owner().InChildren<Button>()->Click();
  Steps(500);
  EXPECT_EQ(*closed, 1);
  EXPECT_FALSE(Get<IPopupViewManager>()->IsPopups());
}

// The list shows what the commands' orders and names come to, in the default profile.
TEST_F(Start, RunsItsCommandsAsTheListShows) {
  constexpr const char* List = "game/start_order.txt";
  Launch();
  std::string order;
  Subscription commands;
  const Subscription start =
      Get<SignalBus>()->On<OnPreloaderStartedSignal>([&](const OnPreloaderStartedSignal& signal) {
        commands = signal.CommandSequence->OnCommandStarted.On([&](ICommand& command) {
          const std::string number = std::to_string(command.Order());
          order +=
              std::string(10 - number.size(), ' ') + number + "  " + std::string(ShortName(command.ClassName())) + '\n';
        });
      });
  StepUntilWelcome();
  if (std::getenv("RECORD_START")) WriteFile(List, order);
  EXPECT_EQ(order, ReadFile(List).value_or("")) << "If this is meant, RECORD_START=1 writes " << List << " anew.";
}

// So that a new module need not be named in the test of their order.
std::vector<std::string> Among(const std::vector<std::string>& known, std::vector<std::string> names) {
  std::erase_if(names, [&](const std::string& name) { return std::ranges::count(known, name) == 0; });
  return names;
}

// Of two that bind one contract the later wins, and the earlier hears a signal first. Where a profile has several games
// for its levels, the dice are played.
// Where a profile has all three map views, the separated one shows.
// Of the three "ScreenProjectInstaller" the first belongs to the reward screen, and the second to that of outfits.
TEST(InstallOrder, IsByOrderAndFullName) {
  const std::vector<std::string> order = {"FileSystemApiProjectInstaller", "AssetBundlesProjectInstaller",
                                          "RebindProjectInstaller",        "LoadingProjectInstaller",
                                          "PopupProjectInstaller",         "LumoraLoadingScreensProjectInstaller",
                                          "PopupViewProjectInstaller",     "GameFieldViewInstaller",
                                          "ScreenProjectInstaller",        "ZudaDerViewProjectInstaller",
                                          "ScreenProjectInstaller",        "YatzyGameFieldProjectInstaller",
                                          "AppVersionProjectInstaller",    "CustomRandomProjectInstaller",
                                          "GameFieldProjectInstaller",     "GameStatesFlowProjectInstaller",
                                          "MessagePopupsProjectInstaller", "MinConfigVersionManagerProjectInstaller",
                                          "PlayerProfileProjectInstaller", "FaderInstaller",
                                          "PreloaderProjectInstaller",     "ScenesProjectInstaller",
                                          "ScreenProjectInstaller",        "ScreenSizeProjectInstaller",
                                          "ServerTimeProjectInstaller",    "PreloaderCompletedProjectInstaller",
                                          "AudioProjectInstaller",         "PreloaderViewProjectInstaller",
                                          "LumoraPreloaderInstaller",      "ZudaDerGameProjectInstaller",
                                          "TraitsUpdaterProjectInstaller", "MapViewProjectInstaller",
                                          "MapRegionsProjectInstaller",    "MapRegionProjectInstaller"};
  const ModuleLibraries modules = GameModules();
  std::vector<std::string> names;
  for (const ModuleInstaller* installer : SortedInstallers(modules, {}))
    names.emplace_back(ShortName(installer->fullName));
  EXPECT_EQ(Among(order, names), order);
}

}  // namespace
}  // namespace lumora
