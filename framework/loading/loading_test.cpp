/*
 * Tests the loading screen from the request to the closing, and the choice of its artwork.
 * LoadingTest installs the real LoadingModule in a test project and replaces the popups and the
 * audio, so that a test can hold the commands back by the music's state. Show() notes on the
 * world's clock when the requested loading ran and when the popup closed. Fifty steps of the game
 * make one second. The last test does without the project and runs the selector against a flow on
 * a simulated device.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/time/frame_pace.h"
#include "framework/contracts/views.h"
#include "framework/loading/loading_popup.h"
#include "framework/loading/loading_screens.h"
#include "framework/silent_audio.h"
#include "framework/testing.h"
#include "framework/utilities/variables.h"
#include "sdk/flows/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// Opens every popup at once.
class Popups : public IPopupViewManager {
 public:
  void Inject(Injector& needs) { needs(container); }
  BasePopup* CurrentOpenedPopup() override { return open.Get(); }
  bool IsPopups() override { return open.Get(); }
  void OpenPopup(PopupRequest request, const std::string&, OnFailure) override { OpenPopup(request, {}); }
  // Builds a popup with just the parts that LoadingPopup uses. Failures are not reported.
  void OpenPopup(PopupRequest request, OnFailure) override {
    World& world = *container->Get<World>();
    Object& object = world.Create("LoadingPopup");
    auto& bar = object.Add<ProgressBarWithText>();
    bar.isAutoUpdateable = true;
    bar.progressImage = object.Add<Image>();
    bar.progressText = world.Create("Text", &object).Add<Text>();
    auto& group = object.Add<CanvasGroup>();
    open = static_cast<LoadingPopup&>(object.Add(ClassInfo::Of<LoadingPopup>(), [&](Component& component) {
      container->Inject(component);
      auto& popup = static_cast<LoadingPopup&>(component);
      popup.progressBarWithText = bar;
      popup.popupCanvasGroup = group;
      popup.loadingScreenParent = object;
    }));
    open->Init(request);
    // Subscribed before Open(), so that neither event can be missed.
    open->OnOpen.On([request](BasePopup& popup) { Call(request->OnOpened, popup); }).Forever();
    open->OnClose.On([request](BasePopup& popup) { Call(request->OnClosed, popup); }).Forever();
    open->Open();
  }
  Ref<LoadingPopup> open;
  std::shared_ptr<Container> container;
};

// The state stays as a test sets it, so a fade-out lasts until the test ends it.
struct Audio : SilentAudio {
  AudioManagerState GetState() override { return state; }
  AudioManagerState state = AudioManagerState::none;
};

class LoadingTest : public testing::Test {
 protected:
  LoadingTest() {
    game.project.Rebind<IPopupViewManager>().To<Popups>().Single();
    game.project.Rebind<IAudioManager>().Instance(audio);
    game.project.Rebind<IAssetsManagerAsync>().From<IAssetBundlesAssetsManagerAsync>(game.project);
    InitSdk();
  }
  LoadingPopup& Show() {
    // The first callback runs as a command of the sequence, not when the popup appears, so
    // "opened" includes the wait for the commands before it.
    game.project.Get<ILoadingViewManager>()->Show(
        {LoadingContextEntity::DIRECTION_TO_MAP, nullptr}, [this](BasePopup*) { opened = game.world.clock.now; },
        [this](BasePopup*) { closed = game.world.clock.now; });
    return static_cast<LoadingPopup&>(*game.project.Get<IPopupViewManager>()->CurrentOpenedPopup());
  }
  TestProject game{{LoadingModule()}};
  std::shared_ptr<Audio> audio = std::make_shared<Audio>();
  double opened = 0, closed = 0;
};

TEST_F(LoadingTest, StaysLongEnoughToBeSeen) {
  const LoadingPopup& popup = Show();
  game.Steps(25);
  // Half a second into a fade of one second. An even fade would be at 0.5, so the expected 0.75
  // also shows that it is eased.
  EXPECT_NEAR(popup.popupCanvasGroup->alpha, 0.75, 0.05);
  EXPECT_EQ(game.project.Get<LoadingContextEntity>()->LoadingReason, "map");
  game.Steps(225);
  EXPECT_NEAR(opened, 1, 0.1);
  EXPECT_NEAR(closed, 4, 0.1) << "3 seconds, and one to fade out";
}

TEST_F(LoadingTest, StaysAsLongWhateverTheDevicesClockDoes) {
  for (const int hours : {-1, 1}) {
    // The device's clock jumps by an hour while the popup is up. If the popup measured by it,
    // going back would leave it open for another hour, and going forward would cut its 3 seconds
    // short.
    Device::Current().utcNow = [] { return DateTime(2026, 10, 25); };
    const double shown = game.world.clock.now;
    Show();
    Device::Current().utcNow = [=] { return DateTime(2026, 10, 25) + std::chrono::hours(hours); };
    game.Steps(250);
    EXPECT_NEAR(closed - shown, 4, 0.1) << hours << " hours";
  }
}

TEST_F(LoadingTest, WaitsForTheMusicButNotForever) {
  audio->state = AudioManagerState::fadeOut;
  Show();
  game.Steps(500);
  // The commands start at second 1, after the fade-in, and the wait for the music gives up 4
  // seconds later. By then minTimeToShow is over, so only the fade-out follows.
  EXPECT_NEAR(opened, 1 + 4, 0.2) << "what it loads comes behind its commands, which apply the news";
  EXPECT_NEAR(closed, 1 + 4 + 1, 0.3);
}

TEST_F(LoadingTest, HurriesWhileItsCommandsRun) {
  const auto isHurried = [&] { return game.world.Use<FramePace>().IsHurried(); };
  audio->state = AudioManagerState::fadeOut;
  Show();
  // The three checks fall at 0.8, 2.8 and 5.8 seconds. The commands run from about 1 to 5, and the
  // popup is gone at about 6.
  game.Steps(40);
  EXPECT_FALSE(isHurried()) << "it fades in";
  game.Steps(100);
  EXPECT_TRUE(isHurried());
  game.Steps(150);
  EXPECT_FALSE(isHurried()) << "it fades out";
}

TEST(LoadingScreens, TheFlowChoosesOneAfreshEachTime) {
  using namespace formula_json;
  const auto screen = [&](const char* id, bool isDefault) {
    return LoadingScreenInformation{id, isDefault, std::make_shared<Template>()};
  };
  const std::vector screens{screen("a", true), screen("b", false)};
  // No bundle path is bound, so the selector uses the templates in the list and never asks for the
  // project's container.
  Container project;
  project.Bind<AvailableLoadingScreens>().Value({screens});
  const auto chosen = [&](const char* reason) {
    // "reason" is given as a bool on purpose: the flow declares a string, so this argument must
    // not replace the real reason.
    const PreloaderScreenSelector::Arguments arguments{{"Level", std::make_shared<FlowValues::LongVariable>(7)},
                                                       {"reason", std::make_shared<FlowValues::BoolVariable>(true)}};
    const auto found = project.Make<PreloaderScreenSelector>()->GetLoadingScreenTemplate(reason, &arguments);
    return found == screens[0].LoadingScreen ? 'a' : found == screens[1].LoadingScreen ? 'b' : '?';
  };

  // Answers with the reason, if it is told the screens and the level.
  TestFlow flow;
  flow.With("name", "PreloadingScreenSelector").For(Literal(false));
  flow.Declare("Level", "tel", 0).Declare("templates_known", "tes", "").Declare("reason", "tes", "");
  flow.Declare("result", "tes", "").Until(Member("$flow.ready_to_process"));
  // The flow goes on only if the identifiers arrive as "[a][b]" and the level as 7. Otherwise its
  // result stays empty and the default screen "a" is chosen.
  flow.Until(Op(Op(Member("$flow.templates_known"), "==", Literal("[a][b]")), "&&",
                Op(Member("$flow.Level"), "==", Literal(7))));
  flow.Set("$flow.result", Member("$flow.reason")).End();

  const log::Errors errors;
  TestDevice phone;
  phone.settings->Flows.BundledFlows.clear();
  phone.Start();
  EXPECT_EQ(chosen("b"), 'a') << "no flow";

  const auto ship = [&] { phone.Quit(), flow.Ship(*phone.settings), phone.Start(); };
  ship();
  // ChooseByFlow() needs all four of its variables. Here "ready_to_process" is not declared yet.
  EXPECT_EQ(chosen("b"), 'a') << "a variable is missing";
  flow.Declare("ready_to_process", "teb", false);
  ship();
  EXPECT_EQ(chosen("b"), 'b');
  // The flow answers "unknown", which no screen is called, so the default one is used. Asking for
  // "b" again then shows that this answer did not stick.
  EXPECT_EQ(chosen("unknown"), 'a');
  EXPECT_EQ(chosen("b"), 'b');
  EXPECT_THAT(errors, ElementsAre());
}

}  // namespace
}  // namespace lumora
