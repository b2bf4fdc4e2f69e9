/*
 * Plays tutorials through a whole test project, with real frames, touches and signals, and checks
 * what the player's taps reach. The fixture sets up a camera, two buttons and a cached tutorial
 * canvas, and fetches the manager last. A test builds steps with TapOn, EndBy and Element and
 * hands them to Show, which registers the tutorial before asking for it. Touches then go through
 * the input while frames run, and the outcome is read from the noted taps, the kept profile and
 * the game's errors. The last test stands apart and checks only the scene paths.
 */
#include <gmock/gmock.h>

#include "engine/assets/content.h"
#include "engine/device/input.h"
#include "engine/objects/template.h"
#include "engine/widgets/controls.h"
#include "framework/cache/scene_objects_cache.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "framework/module_frame/module.h"
#include "framework/views/look_first.h"
#include "modules/testing.h"
#include "modules/tutorial_engine/map_tutorial_manager.h"
#include "story/map/camera/camera_controller.h"
#include "story/testing.h"

namespace lumora {

ModuleLibrary TutorialEngineModule();

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Whatever a test puts into popup counts as the open popup, and null means that none is open. A
// change needs no signal: it shows the next time somebody asks.
struct OnePopup : NotedPopups {
  BasePopup* CurrentOpenedPopup() override { return popup.Get(); }
  bool IsPopups() override { return popup.Get() != nullptr; }
  Ref<BasePopup> popup;
};

class TestPopup final : public BasePopup {};
// Rebinds the popup manager and the missions to doubles. The fixture's cast to OnePopup holds only
// because of the first of these bindings.
struct SurroundingsOfMap : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    project.Rebind<IPopupViewManager>().To<OnePopup>().Single();
    project.Rebind<IMissions>().To<LoneMission>().Single();
  }
};

// A map with two buttons, "Hud/Play" in its middle and "Hud/Bag" in a corner.
class MapTutorialsTest : public testing::Test {
 protected:
  // The order matters at the end: profile, tutorials, cached canvas, camera and buttons are in
  // place before the manager is fetched, and two more frames run before a test begins.
  MapTutorialsTest() {
    game.project.Rebind<IPlayerProfileManager>().Instance(profile);
    popups = std::static_pointer_cast<OnePopup>(game.project.Get<IPopupViewManager>());
    game.project.Bind<MapTutorials>().Instance(tutorials);
    game.Steps(1);
    Assets& assets = game.world.Use<Assets>();
    AddEngineContent(assets);
    const auto cache = game.project.Get<ISceneObjectsCache>();
    // The template is inactive, so its instance lies in the cache unseen until a tutorial needs
    // it.
    cache->Set("MapTutorialCanvas", Instantiate(game.project, *assets.Load<Template>("MapTutorialCanvas")));
    element = assets.Load<Template>("Element");

    auto& camera = game.world.Create("Camera").Add<Camera>();
    camera.orthographicSize = 960;  // a unit is a pixel
    game.world.Create("Hud").Add<Canvas>();
    AddButton("Play", {0, 0});
    AddButton("Bag", {400, 800});
    manager = game.project.Get<IMapTutorialsManager>();
    game.Steps(2);
  }

  // Each click notes the button's name in taps. The rectangle is centred on the position: "Play"
  // at (0, 0) reaches from -100 to 100 across and from -50 to 50 upwards, which later expectations
  // count on.
  Object& AddButton(const std::string& name, Vec2 position, Object* parent = nullptr) {
    Object& object = game.world.Create(name, parent ? parent : game.world.Find("Hud"));
    object.SetPlace({.position = position, .size = {200, 100}});
    object.Add<Image>();
    auto& button = object.Add<Button>();
    button.Keep(button.onClick.On([this, name] { taps.push_back(name); }));
    return object;
  }
  // Makes a step that ends once the object at this path is tapped; its elements stay empty.
  static MapTutorialStep TapOn(const std::string& path) {
    MapTutorialStep step;
    const auto condition = std::make_shared<ClickOnAnyButtonCondition>();
    condition->SceneObjectsToClick = {path};
    step.EndStepCondition = condition;
    return step;
  }
  // Keeps the concrete type of the condition, which the code under test finds out by dynamic_cast.
  // The condition is taken by value, so a test may change its own and use it again.
  template <class Condition>
  static MapTutorialStep EndBy(Condition condition) {
    MapTutorialStep step;
    step.EndStepCondition = std::make_shared<Condition>(std::move(condition));
    return step;
  }
  static ElementWorldObjectPlacement On(const std::string& thing) {
    ElementWorldObjectPlacement placement;
    placement.AnchorSceneObject = thing;
    return placement;
  }
  template <class Placement>
  TutorialElementInformation Element(Placement placement) {
    return {std::make_shared<Placement>(std::move(placement)), element};
  }
  // The tutorial stays in the list even if the manager declines it, so a test can ask for it again
  // by its id. Tests that show several give each its own id, as a completed one is not played
  // twice.
  void Show(std::vector<MapTutorialStep> steps, const std::string& id = "lesson") {
    const auto tutorial = std::make_shared<MapTutorial>();
    tutorial->TutorialId = id;
    tutorial->Steps = std::move(steps);
    tutorials->Tutorials.push_back(tutorial);
    manager->TryToShowTutorial(id);
  }
  // Lets the step be looked at first: 0.7 seconds pass, and then frames run until no FirstLook is
  // left in the world, so that the tap is not lost to the time in which a new step takes none.
  void LookAndTap(Vec2 fromMiddle, int finger = 0) {
    Wait(0.7);
    while (game.world.First<FirstLook>()) game.Steps(1);
    Tap(fromMiddle, finger);
  }
  // Taps at once, without waiting for the step. The position is counted from the middle of a
  // screen of 1080 by 1920: {400, 800} touches (940, 1760). Frames run between down and up, so the
  // press and the release are not seen as one.
  void Tap(Vec2 fromMiddle, int finger = 0) {
    Input& input = game.world.Use<Input>();
    input.TouchDown(finger, Vec2(540, 960) + fromMiddle);
    game.Steps(2);
    input.TouchUp(finger, Vec2(540, 960) + fromMiddle);
    game.Steps(2);
  }
  // A frame lasts a fiftieth of a second, so 0.3 seconds are 15 frames.
  void Wait(double seconds) { game.Steps(static_cast<int>(seconds * 50)); }
  // Hands out the taps and forgets them, so each expectation sees only what came since the one
  // before.
  std::vector<std::string> Taps() { return std::exchange(taps, {}); }
  std::vector<std::string>& Completed() {
    return profile->GetOrEmpty<TutorialProgressPlayerProfile>()->CompletedTutorials;
  }
  Object* Shown() { return game.world.Find("Element(Clone)"); }

  // Opening an element takes 0.2 seconds and closing it 0.1, which the test of coming and going
  // relies on. "Element" has no size and marks a bare point, while "Words" is 300 by 200 with an
  // image and so can be tapped.
  TestProject game{
      {TutorialEngineModule(), Library<SurroundingsOfMap>("Surroundings")},
      {{"MapTutorialCanvas.json",
        R"({"active": false, "components": [{"class": "Canvas"}, {"class": "Image"}, {"class": "MapTutorialCanvas"}]})"},
       {"Element.json", R"({"name": "Element", "rect": {"size": [0, 0]}, "components": [
                       {"class": "Animator", "controller": "States"}, {"class": "MapTutorialAnimatorElement", "animator": ""}]})"},
       {"Words.json",
        R"({"rect": {"size": [300, 200]}, "components": [{"class": "Image"}, {"class": "MapTutorialBehaviourElement"}]})"},
       {"States.json", R"({"class": "AnimatorController", "layers": [{"states":
                       {"Rest": {}, "Open": {"length": 0.2}, "Close": {"length": 0.1}}}]})"}}};
  // Taken out of game, so it has to be declared after it: members are set up in the order of their
  // declaration.
  LoneMission& mission = LoneMission::Of(game);
  std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  std::shared_ptr<OnePopup> popups;
  std::shared_ptr<MapTutorials> tutorials = std::make_shared<MapTutorials>();
  std::shared_ptr<IMapTutorialsManager> manager;
  std::shared_ptr<Template> element;
  std::vector<std::string> taps;
};

// The first step wants "Bag", so a tap on "Play" is swallowed. The id enters the profile only
// after the last step, and from then on every button hears its taps again.
TEST_F(MapTutorialsTest, TakeEveryTapButTheOneTheyTeach) {
  Show({TapOn("Hud/Bag"), TapOn("Hud/Play")});
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), IsEmpty());
  LookAndTap({400, 800});
  EXPECT_THAT(Taps(), ElementsAre("Bag"));
  EXPECT_THAT(Completed(), IsEmpty());
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Play"));
  EXPECT_THAT(Completed(), ElementsAre("lesson"));
  EXPECT_FALSE(manager->TutorialInPlaying());
  LookAndTap({400, 800});
  EXPECT_THAT(Taps(), ElementsAre("Bag"));
}

TEST_F(MapTutorialsTest, TakeNoTapBeforeTheyCanBeReadUnlessTheLastOneHasCalledThem) {
  Show({TapOn("Hud/Play"), TapOn("Hud/Bag"), EndBy(AnyClickEndStepCondition())});
  Tap({0, 0});
  EXPECT_THAT(Taps(), IsEmpty()) << "whoever taps on through a talk would start a level";
  LookAndTap({0, 0});
  // No wait here: this step was called up by the player's own tap, so it listens at once. The same
  // holds for the third step.
  Tap({400, 800});
  EXPECT_THAT(Taps(), ElementsAre("Play", "Bag"));
  Tap({0, 0});
  EXPECT_FALSE(manager->TutorialInPlaying());
}

// Finger 0 stays down at the left edge for the whole test, and the tap comes from finger 1. A step
// that followed only the first finger would never end.
TEST_F(MapTutorialsTest, HearATapBesideAThumbThatRestsOnTheScreen) {
  Show({TapOn("Hud/Bag")});
  game.world.Use<Input>().TouchDown(0, {5, 300});
  game.Steps(2);
  LookAndTap({400, 800}, 1);
  EXPECT_THAT(Taps(), ElementsAre("Bag"));
  EXPECT_FALSE(manager->TutorialInPlaying());
}

// A disabled manager declines without losing the tutorial. While one plays, a request for another
// is dropped before any lookup, so the unknown id raises an error only once nothing plays.
TEST_F(MapTutorialsTest, ShowOneAtATimeAndNoneTwice) {
  manager->SetTutorialEnable(false);
  Show({TapOn("Hud/Play")});
  EXPECT_FALSE(manager->TutorialInPlaying());
  manager->SetTutorialEnable(true);
  manager->TryToShowTutorial("lesson");
  manager->TryToShowTutorial("none");  // not even looked for
  EXPECT_THAT(game.errors, IsEmpty());
  LookAndTap({0, 0});
  manager->TryToShowTutorial("lesson");
  EXPECT_FALSE(manager->TutorialInPlaying());
  manager->TryToShowTutorial("none");
  EXPECT_THAT(game.errors, ElementsAre("MapTutorialManager:: Can't find tutorial \"none\"."));

  // Finishing saved once. Clearing an id that was never completed changes nothing and saves
  // nothing, while clearing "lesson" saves again and lets it be played anew.
  EXPECT_EQ(profile->saves, 1);
  manager->ClearTutorialProgress("none");
  EXPECT_EQ(profile->saves, 1);
  manager->ClearTutorialProgress("lesson");
  EXPECT_EQ(profile->saves, 2);
  manager->TryToShowTutorial("lesson");
  EXPECT_TRUE(manager->TutorialInPlaying());
}

// No frame runs between Show and the expectations: an empty tutorial has to be completed inside
// the call itself.
TEST_F(MapTutorialsTest, WithoutStepsAreOverInTheSameCall) {
  Show({});
  EXPECT_TRUE(manager->IsTutorialCompleted("lesson"));
  EXPECT_FALSE(manager->TutorialInPlaying());
}

TEST_F(MapTutorialsTest, CanBeStoppedAndBegunAnew) {
  // With nothing playing both calls report false.
  EXPECT_FALSE(manager->StopCurrentTutorial() || manager->RestartCurrentTutorial());
  Show({TapOn("Hud/Bag"), TapOn("Hud/Play")});
  LookAndTap({400, 800});
  EXPECT_TRUE(manager->RestartCurrentTutorial());
  game.Steps(2);
  // After the restart the first step is back, which wants "Bag", so this tap on "Play" is taken.
  // Had the second step gone on, "Play" would be among the taps.
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Bag"));
  EXPECT_TRUE(manager->StopCurrentTutorial());
  EXPECT_THAT(Completed(), IsEmpty());
  game.Steps(2);
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Play"));
}

// The handlers run inside the very click that the step waits for. A restart from there must win
// over the end of the step; otherwise the second step would want "Bag" and the next tap on "Play"
// would be swallowed. Likewise a stop must not count as completion.
TEST_F(MapTutorialsTest, CanBeStoppedAndBegunAnewByTheTapThatTheyWaitFor) {
  auto& play = *game.world.Find("Hud/Play")->Get<Button>();
  Show({TapOn("Hud/Play"), TapOn("Hud/Bag")});
  Subscription work = play.onClick.On([this] { manager->RestartCurrentTutorial(); });
  LookAndTap({0, 0});
  work = play.onClick.On([this] { manager->StopCurrentTutorial(); });
  LookAndTap({0, 0});  // still the first step
  EXPECT_THAT(Taps(), ElementsAre("Play", "Play"));
  EXPECT_FALSE(manager->TutorialInPlaying());
  EXPECT_THAT(Completed(), IsEmpty());
}

TEST_F(MapTutorialsTest, EndTheirStepsByAFingerOrASignal) {
  WaitSignalCondition signal;
  signal.SignalFullname = "OnMissionStartedSignal";
  MapTutorialStep listening = EndBy(signal);
  listening.DontBlockedButtonsDuringStep = {"Hud/Play"};
  // The listening step keeps the earlier name, as it holds a copy of the condition. Nothing is
  // known under this new name, so the third step logs an error and ends.
  signal.SignalFullname = "OnNothingSignal";
  Show({EndBy(AnyClickEndStepCondition()), listening, EndBy(signal)});
  // There is no button here, and none is needed: any tap ends the first step. Of the next two taps
  // only the one on "Play" gets through, as that button is left unblocked, and neither ends the
  // step that waits for a signal.
  LookAndTap({300, 300});
  LookAndTap({400, 800});
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Play"));
  EXPECT_TRUE(manager->TutorialInPlaying());
  mission.Start();
  EXPECT_THAT(Completed(), IsEmpty());  // the next step waits until the mission is over
  mission.Complete();
  game.Steps(1);
  EXPECT_THAT(Completed(), ElementsAre("lesson"));
  EXPECT_THAT(game.errors,
              ElementsAre("WaitSignalConditionChecker:: Can't find signal with name \"OnNothingSignal\"."));
}

// Where the step leaves the screen to the player, those are the taps on the words.
TEST_F(MapTutorialsTest, KeepTheTapsThatMeanTheirSpeech) {
  MapTutorialStep speech = EndBy(AnyClickEndStepCondition());
  ViewportTutorialElementPlacement middle;
  // The middle of the screen is where "Play" lies, so the words, being larger, cover it wholly.
  middle.ViewportPosition = {0.5f, 0.5f};
  speech.Elements = {Element(middle)};
  speech.Elements[0].Template = game.world.Use<Assets>().Load<Template>("Words");
  for (const bool isOpen : {false, true}) {
    speech.otherSettings.EnableAllInput = isOpen;
    Show({speech}, isOpen ? "open" : "closed");
    Wait(0.5);
    // Neither of these taps may reach the button beneath the words, whether the step blocks the
    // screen or not. A second later the words are gone and "Play" hears again.
    LookAndTap({0, 0});
    Tap({0, 0});
    EXPECT_FALSE(manager->TutorialInPlaying());
    EXPECT_THAT(Taps(), IsEmpty());
    Wait(1);
    LookAndTap({0, 0});
    EXPECT_THAT(Taps(), ElementsAre("Play"));
  }
  // The loop ended with EnableAllInput set, so this step leaves the screen open: a tap beside the
  // words goes to "Bag".
  Show({speech}, "aside");
  Wait(0.5);
  LookAndTap({400, 800});
  EXPECT_THAT(Taps(), ElementsAre("Bag"));
}

// The path stands both in the condition and among the unblocked buttons, and the tap is passed on
// once for each listing.
TEST_F(MapTutorialsTest, GiveAnObjectThatIsListedTwiceTwoTaps) {
  MapTutorialStep step = TapOn("Hud/Play");
  step.DontBlockedButtonsDuringStep = {"Hud/Play"};
  Show({step});
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Play", "Play"));
}

// Both types are local to this test, so nothing can know how to handle them. Each tutorial is
// stopped with one error within its own call, and the screen is free again.
TEST_F(MapTutorialsTest, OfAnUnknownKindAreGoneAtOnce) {
  struct Wish : BaseEndStepCondition {};
  Show({EndBy(Wish())}, "condition");
  MapTutorialStep step = TapOn("Hud/Play");
  struct Somewhere : BaseElementPlacement {};
  step.Elements = {Element(Somewhere())};
  Show({step}, "placement");
  EXPECT_FALSE(manager->TutorialInPlaying());
  EXPECT_THAT(game.errors, ElementsAre(HasSubstr("condition"), HasSubstr("placement")));
  game.Steps(2);
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Play"));
}

TEST_F(MapTutorialsTest, LetGoOfTheScreenWhileTheirStepCannotBeDone) {
  Object& play = *game.world.Find("Hud/Play");
  // Builds the same list twice, once to take the target away and once to bring it back, so that
  // entries with the same index belong together. The lambdas copy isGone, as the parameter is gone
  // by the time they run.
  const auto setUp = [&](bool isGone) {
    return std::vector<std::pair<const char*, std::function<void()>>>{
        {"a mission", [=, this] { isGone ? mission.Start() : mission.Complete(); }},
        {"a loading screen",
         [=, this] {
           isGone ? game.Fire(OnLoadingStartedSignal{}) : game.Fire(OnLoadingCompleteSignal{{"map", nullptr}});
         }},
        {"the level",
         [=, this] {
           game.Fire(OnLoadingCompleteSignal{{isGone ? "zudaDer" : "map", nullptr}});
         }},
        {"a payment",
         [=, this] { isGone ? game.Fire(StartTaskAnimationStarted{}) : game.Fire(StartTaskAnimationFinished{}); }},
        {"out of sight",
         [=, &play] {
           // 2000 is far beyond the 540 units from the middle to the edge, so the button's centre
           // leaves the screen.
           play.SetAnchoredPosition({isGone ? 2000.f : 0.f, 0});
         }},
        {"switched off", [=, &play] { play.Get<Button>()->interactable = !isGone; }},
        {"missing", [=, &play] { play.SetActive(!isGone); }}};
  };
  Show({TapOn("Hud/Play")});
  const auto go = setUp(true), comeBack = setUp(false);
  for (size_t i = 0; i < go.size(); ++i) {
    SCOPED_TRACE(go[i].first);
    go[i].second();
    game.Steps(2);
    // While the target is away "Bag" hears its tap, and once it is back the step blocks again.
    // Each absence stays well below the manager's Patience of five seconds; otherwise the step
    // would give up instead of returning.
    LookAndTap({400, 800});
    EXPECT_THAT(Taps(), ElementsAre("Bag"));
    comeBack[i].second();
    game.Steps(2);
    LookAndTap({400, 800});
    EXPECT_THAT(Taps(), IsEmpty());
  }
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), ElementsAre("Play"));
  EXPECT_THAT(Completed(), ElementsAre("lesson"));
}

TEST_F(MapTutorialsTest, GoOnWhenTheirTargetStaysAwayFromAMapAtRest) {
  Object& popup = game.world.Create("Popup", game.world.Find("Hud"));
  popup.SetPlace({.size = {500, 500}});
  Show({TapOn("Hud/Gone"), TapOn("Popup/Close")});
  popups->popup = popup.Add<TestPopup>();
  // Longer than Patience, but with a popup open the map is not at rest, so these nine seconds do
  // not count. The following 4.5 are still too few, and one more second takes the count past five.
  Wait(9);
  popups->popup = nullptr;
  Wait(4.5);
  EXPECT_TRUE(manager->TutorialInPlaying());
  Wait(1);  // the second step waits now
  AddButton("Close", {0, 300}, &popup);
  popups->popup = popup.Get<TestPopup>();
  game.Steps(2);
  LookAndTap({0, 0});
  EXPECT_THAT(Taps(), IsEmpty());  // the popup holds the target
  LookAndTap({0, 300});
  EXPECT_THAT(Taps(), ElementsAre("Close"));
  EXPECT_THAT(Completed(), ElementsAre("lesson"));
}

TEST_F(MapTutorialsTest, HaveTheCameraGoToWhatTheyPointAtOnceNobodyDragsTheMap) {
  auto& camera = game.world.Find("Camera")->Add<CameraController>();
  Object& tree = game.world.Create("Tree");
  tree.SetPosition({3000, 0, 0});
  MapTutorialStep step = EndBy(AnyClickEndStepCondition());
  step.Elements = {Element(On("Tree"))};
  Input& input = game.world.Use<Input>();
  // The finger is down before the step is shown, so the map counts as being dragged from the
  // start.
  input.TouchDown(0, {100, 100});
  Show({step});
  // The moves come 0.1 seconds apart, less than the second of stillness after which TurnsTo
  // ignores a resting finger. So the camera stays with the player and no element appears.
  for (int moves = 0; moves < 20; ++moves, Wait(0.1)) camera.AttemptToShift({-0.01f, 0});
  EXPECT_LT(camera.Owner().Position().x, 300);
  EXPECT_FALSE(Shown());
  input.TouchUp(0, {100, 100});
  Wait(0.4);
  EXPECT_FALSE(Shown());
  Wait(0.4);
  ASSERT_TRUE(Shown());
  // The camera brings the centre of the tree to the centre of the screen, (540, 960), and the
  // element shows only after that journey.
  EXPECT_EQ(Shown()->Position().XY(), Vec2(540, 960));
}

// The two things lie 6000 units apart and the screen shows 1080, so one view never holds both. The
// step has to end by patience and not wait for the camera forever.
TEST_F(MapTutorialsTest, GoOnWhenTheCameraCannotShowWhatTheyPointAt) {
  game.world.Find("Camera")->Add<CameraController>();
  game.world.Create("Tree").SetPosition({3000, 0, 0});
  game.world.Create("Bush").SetPosition({-3000, 0, 0});
  MapTutorialStep step = EndBy(AnyClickEndStepCondition());
  step.Elements = {Element(On("Tree")), Element(On("Bush"))};
  Show({step});
  Wait(10);
  EXPECT_THAT(Completed(), ElementsAre("lesson"));
}

TEST_F(MapTutorialsTest, AreSilentWhenOneOfTheThingsThatTheyPointAtIsGone) {
  game.world.Create("Tree");
  Object& bush = game.world.Create("Bush");
  MapTutorialStep step = EndBy(AnyClickEndStepCondition());
  step.Elements = {Element(On("Tree")), Element(On("Bush"))};
  Show({step});
  EXPECT_TRUE(Shown());
  // The bush stays active, but a horizontal scale of zero counts as not showing. One missing
  // anchor is enough to take away both elements and free the screen.
  bush.SetLocalScale({0, 0, 1});
  Wait(1);
  EXPECT_FALSE(Shown());
  LookAndTap({400, 800});
  EXPECT_THAT(Taps(), ElementsAre("Bag"));
  Wait(5);
  EXPECT_THAT(Completed(), ElementsAre("lesson"));
}

TEST_F(MapTutorialsTest, HaveElementsThatComeGoAndFollow) {
  ElementRectTransformPlacement corner;
  corner.AnchorSceneObject = "Hud/Play";
  corner.AnchorPosition = {1, 0};
  corner.OffsetInPixels = {10, 5};
  corner.ZRotation = 90;
  MapTutorialStep step = TapOn("Hud/Play");
  step.Elements = {Element(corner)};
  step.WaitForSecondsBeforeStep = 0.5;
  Show({step});
  Wait(0.3);
  EXPECT_FALSE(Shown());
  Wait(0.3);
  ASSERT_TRUE(Shown());
  // The lower right corner of "Play" is (100, -50) from the middle; with the offset of (10, 5)
  // that makes (110, -45), or (650, 915) on the screen.
  EXPECT_EQ(Shown()->Position().XY(), Vec2(650, 915));
  // Turned by 90 degrees, the element's own x axis points upwards, so one unit along it adds one
  // to y.
  EXPECT_NEAR(Shown()->ToWorld({1, 0}).y, 916, 0.01);
  // The element came at 0.5 seconds and opens until 0.7, so this tap at 0.6 is too early.
  Tap({0, 0});
  EXPECT_THAT(Taps(), IsEmpty());  // it still comes in
  game.world.Find("Hud/Play")->SetAnchoredPosition({-100, 0});
  Wait(0.2);
  EXPECT_EQ(Shown()->Position().XY(), Vec2(550, 915));
  LookAndTap({-100, 0});
  // The tutorial's last tap is done, but the element still plays its closing, which is over within
  // the next 0.2 seconds.
  EXPECT_TRUE(Shown());
  Wait(0.2);
  EXPECT_FALSE(Shown());
  EXPECT_FALSE(manager->TutorialInPlaying());
}

TEST_F(MapTutorialsTest, PlaceElementsInTheWorldAndOnTheScreen) {
  ViewportTutorialElementPlacement middle;
  middle.ViewportPosition = {0.25f, 0.5f};
  game.world.Create("Tree").SetPosition({100, 200, 7});
  MapTutorialStep step = EndBy(AnyClickEndStepCondition());
  step.Elements = {Element(On("Tree")), Element(middle)};
  Show({step});
  Object& canvas = *Shown()->Parent();
  // The elements hang under the canvas in the order of the step's list: the tree's first, then the
  // one on the screen.
  const auto places = [&] { return std::pair(canvas.Child(0).Position().XY(), canvas.Child(1).Position().XY()); };
  // The tree at (100, 200) lies that far from the middle (540, 960), and its depth does not
  // matter. The other is a share of the screen: 0.25 of 1080 is 270, half of 1920 is 960.
  EXPECT_EQ(places(), std::pair(Vec2(640, 1160), Vec2(270, 960)));
  game.world.Find("Camera")->SetPosition({50, 0, 0});
  // Moving the camera 50 to the right shifts the tree's element 50 to the left; the one placed on
  // the screen stays.
  game.Steps(1);
  EXPECT_EQ(places(), std::pair(Vec2(590, 1160), Vec2(270, 960)));
}

TEST(ScenePaths, EscapeWithPercentAndGoDownStepByStep) {
  // A percent sign makes the next character literal, so "%/" is a slash within a name and "%%" a
  // percent sign. A leading slash stays part of the first segment, and a percent sign at the very
  // end stands for itself.
  EXPECT_THAT(SegmentsOf("Root/a%/b/c"), ElementsAre("Root", "a/b", "c"));
  EXPECT_THAT(SegmentsOf("/Root/50%%"), ElementsAre("/Root", "50%"));
  EXPECT_THAT(SegmentsOf("a/b"), ElementsAre("a/b"));  // a slash in second place parts nothing
  EXPECT_EQ(DecodeString("end%"), "end%");

  World world;
  Object& root = world.Create("Root");
  Object& named = world.Create("a/b", &root);
  world.Create("Child", &root).SetActive(false);
  EXPECT_EQ(FindSceneObjectByPath(world, "Root/a%/b"), &named);
  // The child is inactive and still found, so callers have to check for themselves whether an
  // object is active.
  EXPECT_EQ(FindSceneObjectByPath(world, "/Root/Child"), root.FindChild("Child"));
  for (const char* nothing : {"", "Child", "Root/None", "None/Child"})
    EXPECT_FALSE(FindSceneObjectByPath(world, nothing)) << nothing;
}

}  // namespace
}  // namespace lumora
