#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/services/signals.h"
#include "engine/widgets/widgets.h"
#include "framework/popups/popup.h"
#include "framework/silent_audio.h"
#include "framework/views/look_first.h"
#include "framework/views/sounds.h"
#include "ui/popups/popup_view_manager.h"
#include "ui/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct TestPopup : AnimatedPopup {
  int resets = 0;
  void Reset() override { ++resets; }
  void Fold() { Owner().FindChild("Window")->SetActive(false); }
  void Describe(Fields& fields) override {
    AnimatedPopup::Describe(fields);
    fields.Operation("Fold", &TestPopup::Fold);
  }
};
struct LoadingScreen : TestPopup {
  bool CoversAll() const override { return true; }
};
struct NumberPopup : Popup<"Number", int> {
  void Initialized() override {
    if (Data() < 0) throw std::out_of_range("below zero");
  }
};
template <class View, class Data>
concept OpensWith = requires(PopupOpener popups, Data data) {
  popups.Open<View>(data);
};
static_assert(OpensWith<NumberPopup, int> && !OpensWith<NumberPopup, std::shared_ptr<int>> &&
              !OpensWith<NumberPopup, NoPopupData>);
static_assert(!std::is_assignable_v<PopupData&, int>);

struct NoPopup : Component {
  void Describe(Fields&) override {}
};

std::vector<std::string> journal;

struct Sounds : SilentAudio {
  void PlaySound(const std::string& key) override { journal.push_back("~" + key); }
};
struct SoundsInstaller : BaseProjectInstaller {
  static constexpr int Order = 2;
  void InstallBindings(Container& project) override { project.Rebind<IAudioManager>().To<Sounds>().Single(); }
};

constexpr const char* View = R"({
  "rect": {"anchors": [0, 0, 1, 1]},
  "components": [{"class": "TestPopup", "window": "Window"}],
  "children": [{"name": "Window", "rect": {"size": [200, 200]}, "components": [{"class": "Image"}, {"class": "Button"}]}]
})";

constexpr const char* TapCloses = R"({
  "rect": {"anchors": [0, 0, 1, 1]},
  "components": [{"class": "TestPopup", "window": "Window"}],
  "children": [{"name": "Window", "rect": {"size": [200, 200]},
                "components": [{"class": "Image"}, {"class": "Button", "onClick": ["TestPopup.Close"]}]}]
})";

// Makes sounds of its own, and can be out of sight while it is open.
constexpr const char* Quiet = R"({
  "components": [{"class": "TestPopup", "openSoundKey": "Whoosh", "muteCloseSound": true, "muteButtonSounds": true,
                  "OnHide": ["TestPopup.Fold"]}],
  "children": [{"name": "Window", "rect": {"size": [200, 200]}, "components": [{"class": "Image"}, {"class": "Button"}]}]
})";

constexpr const char* Heard = R"({
  "components": [{"class": "TestPopup", "window": "Window"}],
  "children": [{"name": "Window", "rect": {"size": [200, 200]},
                "components": [{"class": "Image"}, {"class": "Button"}, {"class": "PlayButtonClick"}]}]
})";

class Popups : public ShellTest {
 protected:
  Popups() {
    std::string entries;
    for (const char* id : {"A", "B", "C", "D"})
      entries += std::string(R"({"popupId": ")") + id + R"(", "templateToInstantiate": "View"},)";
    const auto config = [](const std::string& entries) {
      return R"({"class": "PopupsConfigInstaller", "PopupsConfig": {"Config": [)" + entries + "]}}";
    };
    Start({{"PopupsFader.json", R"({"rect": {}, "components": [{"class": "Image"},
                                    {"class": "FaderView", "image": ":Image", "maxAlpha": 0.5}]})"},
           {"View.json", View},
           {"Quiet.json", Quiet},
           {"Heard.json", Heard},
           {"TapCloses.json", TapCloses},
           {"Curtain.json", R"({"components": [{"class": "LoadingScreen"}]})"},
           {"Number.json", R"({"components": [{"class": "NumberPopup"}]})"},
           {"Popups.json", config(entries + R"(
              {"popupId": "Kept", "templateToInstantiate": "View", "destroyBehaviour": "Cache"},
              {"popupId": "Stubborn", "templateToInstantiate": "View", "autoClose": false},
              {"popupId": "Quiet", "templateToInstantiate": "Quiet"},
              {"popupId": "TapCloses", "templateToInstantiate": "TapCloses", "initializationBehaviour": "Lazy",
               "autoClose": false},
              {"popupId": "Heard", "templateToInstantiate": "Heard", "initializationBehaviour": "Lazy"},
              {"popupId": "Curtain", "templateToInstantiate": "Curtain", "initializationBehaviour": "Lazy",
               "pathToInstantiate": "no scene"},
              {"popupId": "Number", "templateToInstantiate": "Number"},
              {"popupId": "Mixed", "templateToInstantiate": "View", "initializationBehaviour": "Lazy"},
              {"popupId": "Loaded", "templatePath": "View", "initializationBehaviour": "Lazy"},
              {"popupId": "Missing", "templatePath": "Nothing"},
              {"popupId": "Empty", "templateToInstantiate": "Empty"})")},
           {"Empty.json", R"({"components": [{"class": "NoPopup"}]})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"late_module",
            {{"Late.json", config(R"({"popupId": "Late", "templatePath": "View"},
                                     {"popupId": "Sale", "templatePath": "Skin"})")},
             {"View.json", View},
             {"Skin.json", R"({"components": [{"class": "NumberPopup"}]})"}}}},
          Library<SoundsInstaller, TestPopup, LoadingScreen, NoPopup, NumberPopup, PlayButtonClick>("Test"));
    Install(*world.Use<Assets>().Load<PopupsConfigInstaller>("Popups"), *project);
    popups = project->Get<IPopupViewManager>();
    journal.clear();
    world.Create("Canvas").Add<Canvas>();
    Write<OnPopupFocusIn>("+");
    Write<OnPopupFocusOut>("-");
    SignalBus& signals = *project->Get<SignalBus>();
    signals.On<OnAllPopupsClosedSignal>([](const auto&) { journal.push_back("free"); }).Forever();
  }
  template <class Signal>
  void Write(const char* sign) {
    project->Get<SignalBus>()
        ->On<Signal>([=](const Signal& signal) { journal.push_back(sign + IdOf(*signal.Popup)); })
        .Forever();
  }
  static std::string IdOf(BasePopup& popup) { return popup.PopupDataEntity()->PopupId; }

  void Open(const std::string& id, OpenBehaviour behaviour = OpenBehaviour::Child, bool hideFader = false) {
    popups->OpenPopup({.PopupId = id,
                       .HideFader = hideFader,
                       .OpenBehaviour = behaviour,
                       .BundlesManagerAsync = project->Get<IAssetsManagerAsync>("Resources"),
                       .OnOpened = [](BasePopup& popup) { journal.push_back("open " + IdOf(popup)); },
                       .OnClosed = [](BasePopup& popup) { journal.push_back("closed " + IdOf(popup)); }},
                      [this](const std::exception& error) { failure = error.what(); });
  }
  PopupOpener OpenerOf(Container& owner) {
    PopupOpener opener;
    owner.Inject(opener);
    return opener;
  }
  void CloseTop() {
    ASSERT_TRUE(popups->IsPopups());
    popups->CurrentOpenedPopup()->Close();
    Step(20);
  }
  void ButtonThatOpens(const std::string& popup, float above = 0) {
    Object& object = world.Create("Button", world.Find("Canvas"));
    object.SetPlace({.position = {0, above}, .size = {200, 200}});
    object.Add<Image>();
    auto& button = object.Add<Button>();
    button.Keep(button.onClick.On([=, this] { Open(popup); }));
  }
  void TapMiddle(int frames, float above = 0) {
    Input& input = world.Use<Input>();
    const Vec2 place = world.Use<Drawing>().ScreenSize() / 2 + Vec2(0, above);
    input.TouchDown(0, place);
    Step(frames);
    input.TouchUp(0, place);
    Step(10);
  }
  std::vector<std::string> Journal() { return std::exchange(journal, {}); }
  size_t ShownFaders() { return world.All<FaderView>().size(); }
  TestPopup& Top() { return static_cast<TestPopup&>(*popups->CurrentOpenedPopup()); }

  std::shared_ptr<IPopupViewManager> popups;
  std::string failure;
};

TEST_F(Popups, AChildOpensAtOnceAndGivesTheFocusBack) {
  Open("A");
  Open("B");
  EXPECT_THAT(Journal(), ElementsAre("+A", "open A", "~Popup_Open", "-A", "+B", "open B", "~Popup_Open"));
  EXPECT_EQ(ShownFaders(), 2u);
  world.Use<Ui>().Tap(*Top().window);
  EXPECT_THAT(Journal(), ElementsAre("~Button"));
  CloseTop();
  EXPECT_THAT(Journal(), ElementsAre("+A", "closed B"));
  EXPECT_EQ(ShownFaders(), 1u);
  CloseTop();
  EXPECT_THAT(Journal(), ElementsAre("-A", "~Popup_Close", "free", "closed A"));
  EXPECT_FALSE(popups->IsPopups());
  EXPECT_EQ(ShownFaders(), 0u);
  EXPECT_THAT(world.All<BasePopup>(Include::Inactive), IsEmpty());
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Popups, TheManagerTellsOfEachAfterItsRequestHasHeardIt) {
  const auto note = [](const char* news) {
    return [=](const PopupRequest& request) { journal.push_back(news + request->PopupId); };
  };
  popups->OnPopupOpenEvent = note("opened ");
  popups->OnPopupClosedEvent = note("left ");
  Open("A");
  CloseTop();
  EXPECT_THAT(Journal(), ElementsAre("+A", "open A", "opened A", "~Popup_Open", "-A", "~Popup_Close", "free",
                                     "closed A", "left A"));
}

TEST_F(Popups, QueuedOnesWaitUntilTheScreenIsFree) {
  Open("A", OpenBehaviour::Queue);
  Open("B", OpenBehaviour::Queue);
  Open("C", OpenBehaviour::Queue);
  Open("D");  // over A, however many wait
  EXPECT_EQ(IdOf(Top()), "D");
  CloseTop();
  EXPECT_EQ(IdOf(Top()), "A");
  Journal();
  CloseTop();
  EXPECT_THAT(Journal(), ElementsAre("-A", "+B", "open B", "~Popup_Open", "closed A"));
  CloseTop();
  CloseTop();
  EXPECT_THAT(Journal(),
              ElementsAre("-B", "+C", "open C", "~Popup_Open", "closed B", "-C", "~Popup_Close", "free", "closed C"));
}

TEST_F(Popups, TheirOwnSoundsGoBeforeTheUsualOnes) {
  Open("Quiet");
  world.Use<Ui>().Tap(*Top().Owner().FindChild("Window"));
  CloseTop();
  EXPECT_THAT(Journal(), ElementsAre("+Quiet", "open Quiet", "~Whoosh", "-Quiet", "free", "closed Quiet"));
}

TEST_F(Popups, AButtonThatIsHeardAnywayIsHeardOnce) {
  Open("Heard");
  Journal();
  world.Use<Ui>().Tap(*Top().window);
  EXPECT_THAT(Journal(), ElementsAre("~Button"));
}

TEST_F(Popups, AHiddenOneComesBackWhenTheOneAboveItCloses) {
  Open("Quiet");
  TestPopup& hidden = Top();
  Open("A", OpenBehaviour::Child, true);
  EXPECT_EQ(ShownFaders(), 1u);  // only one of them asked for it
  hidden.Hide();
  CloseTop();
  EXPECT_EQ(&Top(), &hidden);
  EXPECT_FALSE(hidden.IsHided());
  EXPECT_EQ(ShownFaders(), 1u);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Popups, SomeAreBuiltAhead) {
  const auto resources = project->Get<IAssetsManagerAsync>("Resources");
  const auto setup = [&] {
    dynamic_cast<PopupViewManager&>(*popups).PreSetup(resources,
                                                      project->Get<IRepository<PopupsConfigEntity>>()->GetAll());
  };
  setup();
  setup();  // once is enough
  Step(5);
  const std::vector<TestPopup*> built = world.All<TestPopup>(Include::Inactive);
  EXPECT_EQ(built.size(), 7u);  // all but the lazy and the broken ones
  EXPECT_THAT(world.All<TestPopup>(), IsEmpty());
  Open("B");
  EXPECT_THAT(built, testing::Contains(&Top()));
  CloseTop();
  EXPECT_EQ(world.All<TestPopup>(Include::Inactive).size(), 6u);
}

TEST_F(Popups, OneInTheMiddleLeavesItsNeighboursLinked) {
  for (const char* id : {"A", "B", "C"}) Open(id);
  BasePopup* const c = popups->CurrentOpenedPopup();
  BasePopup* const b = c->Parent();
  BasePopup* const a = b->Parent();
  b->Close();
  Step(20);
  EXPECT_EQ(c->Parent(), a);
  EXPECT_EQ(a->Child(), c);
  EXPECT_EQ(&Top(), c);
}

// As the popup at the end of a level does, behind the loading screen.
TEST_F(Popups, OneThatClosesBelowAnotherLeavesItTheFocusAndTheQueueWaits) {
  Open("A");
  TestPopup& lower = Top();
  Open("B");
  Open("C", OpenBehaviour::Queue);
  Journal();
  lower.Close();
  Step(20);
  EXPECT_THAT(Journal(), ElementsAre("closed A"));
  CloseTop();
  EXPECT_THAT(Journal(), ElementsAre("-B", "+C", "open C", "~Popup_Open", "closed B"));
}

// However popups close, the game must be free in the end.
TEST_F(Popups, ALowerOneThatClosesFirstLeavesNobodyWaiting) {
  Open("Kept");
  BasePopup* const lower = popups->CurrentOpenedPopup();
  Open("B");
  BasePopup* const upper = popups->CurrentOpenedPopup();
  Open("C", OpenBehaviour::Queue);
  lower->Close();
  Step(20);
  upper->Close();
  Step(20);
  for (BasePopup* popup : world.All<BasePopup>()) popup->Close();
  Step(20);
  EXPECT_FALSE(popups->IsPopups());
  EXPECT_THAT(world.All<BasePopup>(), IsEmpty());
  EXPECT_EQ(ShownFaders(), 0u);
}

TEST_F(Popups, ThoseThatGoWithTheirSceneDoNotBlockTheNext) {
  Open("A");
  auto scene = project->Child();
  OpenerOf(*scene).Open<NumberPopup>(1, {.OpenBehaviour = OpenBehaviour::Queue});
  Open("B", OpenBehaviour::Queue);  // for somebody who outlives the scene
  std::exchange(scene, nullptr)->Dispose();
  world.Destroy(*world.Find("Canvas"));
  Step(2);
  ASSERT_TRUE(popups->IsPopups());
  EXPECT_EQ(IdOf(*popups->CurrentOpenedPopup()), "B");
  CloseTop();
  EXPECT_THAT(journal, testing::Contains("closed B"));
  EXPECT_THAT(world.All<BasePopup>(Include::Inactive), IsEmpty());
  Open("C", OpenBehaviour::Queue);  // under the manager's own canvas, as there is no other
  EXPECT_EQ(IdOf(Top()), "C");
  EXPECT_TRUE(Canvas::Topmost(Top().Owner()));
  CloseTop();
  EXPECT_FALSE(popups->IsPopups());
}

// What comes by itself, like a slow bank's answer, must not go unseen with the old scene.
TEST_F(Popups, UnderALoadingScreenNoneOpensButAnother) {
  Open("Curtain");
  TestPopup& first = Top();
  Open("A");
  Open("Curtain");
  EXPECT_NE(&Top(), &first);
  Open("B", OpenBehaviour::Queue);
  world.Destroy(*world.Find("Canvas"));
  world.Create("Canvas").Add<Canvas>();
  first.Close();
  Step(20);
  EXPECT_THAT(world.All<TestPopup>(), ElementsAre(&Top()));
  CloseTop();
  EXPECT_EQ(IdOf(Top()), "A");
  EXPECT_EQ(Top().Owner().Parent(), world.Find("Canvas"));
  CloseTop();
  EXPECT_EQ(IdOf(Top()), "B");
}

TEST_F(Popups, DataGoesThereAndBack) {
  int answer = 0;
  OpenerOf(*project).Open<NumberPopup>(7, {.OnOpened = [](NumberPopup& popup) { popup.Data() *= 6; },
                                           .OnClosed = [&](NumberPopup& popup) { answer = popup.Data(); }});
  CloseTop();
  EXPECT_EQ(answer, 42);
}

TEST_F(Popups, OneThatCannotReadItsDataIsToldAndLeavesNothing) {
  const auto keep = [this](const std::exception& error) { failure = error.what(); };
  Open("Number");
  EXPECT_THAT(failure, testing::HasSubstr("The request for Number has no data for"));
  OpenerOf(*project).Open<Popup<"Mixed", int>>(7, {.OnFailed = keep});
  EXPECT_THAT(failure, testing::HasSubstr("The request for Mixed has no data for"));
  OpenerOf(*project).Open<NumberPopup>(-1, {.OnFailed = keep});
  EXPECT_EQ(failure, "below zero");
  Step();
  EXPECT_FALSE(popups->IsPopups());
  EXPECT_THAT(world.All<BasePopup>(Include::Inactive), IsEmpty());
}

TEST_F(Popups, CachedOnesComeBackAsNew) {
  Open("Kept");
  TestPopup* const first = &Top();
  first->Hide();  // as a tap beside it does
  Step(20);
  EXPECT_FALSE(first->Owner().IsActive());
  Open("Kept");
  EXPECT_EQ(&Top(), first);
  EXPECT_EQ(first->resets, 1);
  first->Hide();
  Step(20);
  EXPECT_FALSE(popups->IsPopups());
  EXPECT_EQ(ShownFaders(), 0u);
}

TEST_F(Popups, AFaderLeavesAsItWasSeen) {
  const auto leave = [this] {
    Open("A");
    Step(20);
    FaderView* const fader = world.First<FaderView>();
    Top().Owner().Add<CanvasGroup>().alpha = 0.5f;  // it has half gone already
    Top().BasePopup::Close();
    return fader;
  };
  const FaderView* fader = leave();
  EXPECT_FLOAT_EQ(fader->image->color.a, 0.25f);
  world.Create("Loading screen").SetParent(fader->Owner().Parent());
  Step(20);
  fader = leave();
  EXPECT_EQ(fader->Owner().SiblingIndex(), 0u);  // behind what is open there
}

TEST_F(Popups, ItStaysDarkBetweenTwoThatFollowOneAnother) {
  Open("A");
  Open("B", OpenBehaviour::Queue);
  Step(20);
  Top().Close();
  for (int frame = 0; frame < 40; ++frame) {
    Step(1);
    float light = 1;
    for (const FaderView* const fader : world.All<FaderView>()) light *= 1 - fader->image->color.a;
    EXPECT_NEAR(light, 0.5f, 0.04f) << frame;
  }
  EXPECT_EQ(IdOf(Top()), "B");
}

TEST_F(Popups, ADoubleClickOpensOneAndLeavesItOpen) {
  constexpr float BesideIt = 300;
  ButtonThatOpens("A", BesideIt);
  for (const double firstFrame : {0.02, 0.8}) {  // it may have much to load and to draw
    TapMiddle(2, BesideIt);
    Step(1, firstFrame);
    TapMiddle(2, BesideIt);
    Step(20);
    ASSERT_TRUE(popups->IsPopups()) << firstFrame;
    TapMiddle(2, BesideIt);
    Step(20);
    EXPECT_FALSE(popups->IsPopups()) << firstFrame;
  }
}

TEST_F(Popups, ATapThatWasMeantForSomethingElseAnswersNoneThatComesUnasked) {
  Open("TapCloses");
  Step(25);
  TapMiddle(2);
  EXPECT_TRUE(popups->IsPopups());
  TapMiddle(30);
  EXPECT_TRUE(popups->IsPopups()) << "the finger came before the second was over";
  TapMiddle(2);
  EXPECT_FALSE(popups->IsPopups());

  Step(50);
  Open("TapCloses");
  Step(33);
  TapMiddle(2);
  EXPECT_FALSE(popups->IsPopups()) << "who has waited looks faster";
}

TEST_F(Popups, OneThatATapAsksForTakesTheNextAtOnce) {
  ButtonThatOpens("TapCloses");
  TapMiddle(2);
  ASSERT_TRUE(popups->IsPopups());
  Step(10);
  TapMiddle(2);
  EXPECT_FALSE(popups->IsPopups());
}

TEST_F(Popups, WhatATapLeadsToInTheEndIsItsAnswerToo) {
  const auto openBy = [this](const char* next, OpenBehaviour behaviour) {
    PopupDataEntity first{.PopupId = "TapCloses",
                          .BundlesManagerAsync = project->Get<IAssetsManagerAsync>("Resources")};
    if (behaviour == OpenBehaviour::Child) first.OnClosed = [=, this](BasePopup&) { Open(next); };
    popups->OpenPopup(std::move(first));
    if (behaviour == OpenBehaviour::Queue) Open(next, behaviour);
    Step(60);
    TapMiddle(2);
    Step(10);
    EXPECT_EQ(IdOf(Top()), next);
    const bool mustLook = world.First<FirstLook>();
    CloseTop();
    Step(60);
    return mustLook;
  };
  EXPECT_FALSE(openBy("A", OpenBehaviour::Child)) << "such as what \"Give up\" leads to";
  EXPECT_TRUE(openBy("B", OpenBehaviour::Queue)) << "such as a sale that has waited";
}

TEST_F(Popups, ATapBesideClosesUnlessItsConfigurationSaysNo) {
  Open("A");
  Open("Stubborn");
  Step(40);
  const auto tap = [this] {
    for (FaderView* const fader : world.All<FaderView>())
      if (fader->Owner().Parent() == &Top().Owner()) return world.Use<Ui>().Tap(fader->Owner());
    return false;
  };
  EXPECT_TRUE(tap());
  Step(20);
  EXPECT_EQ(IdOf(Top()), "Stubborn");
  CloseTop();
  EXPECT_TRUE(tap());
  Step(20);
  EXPECT_FALSE(popups->IsPopups());
}

TEST_F(Popups, TemplatesAndConfigurationsMayBeLoadedFirst) {
  Open("Loaded");
  EXPECT_FALSE(popups->IsPopups());
  Step(5);
  EXPECT_EQ(IdOf(Top()), "Loaded");
  CloseTop();

  const auto bundle = project->Get<IAssetBundlesAssetsManagerAsync>();
  dynamic_cast<ISetable<std::string>&>(*bundle).Set("late_module");
  const auto request =
      std::make_shared<PopupDataEntity>(PopupDataEntity{.PopupId = "Late", .BundlesManagerAsync = bundle});
  popups->OpenPopup(request, "Late");
  Step(10);
  ASSERT_TRUE(popups->IsPopups());
  EXPECT_EQ(IdOf(Top()), "Late");
}

TEST_F(Popups, LiveContentMayNameIdListAndBundle) {
  const auto bundle = project->Get<IAssetBundlesAssetsManagerAsync>();
  dynamic_cast<ISetable<std::string>&>(*bundle).Set("late_module");
  int shown = 0;
  const auto opened = [&](PopupWith<int>& popup) { shown = popup.Data(); };
  OpenerOf(*project).OpenAs<PopupWith<int>>("Sale", 7,
                                            {.OnOpened = opened, .BundlesManagerAsync = bundle, .PopupConfig = "Late"});
  Step(10);
  EXPECT_EQ(shown, 7);
}

TEST_F(Popups, FailuresAreToldAndOpenNothing) {
  const std::pair<const char*, const char*> cases[] = {{"Unknown", "No config for Unknown popup"},
                                                       {"Missing", "Asset not found"},
                                                       {"Empty", "There is no popup view component attached"}};
  for (const auto& [id, why] : cases) {
    Open(id);
    Step(5);
    EXPECT_EQ(failure, why);
  }
  EXPECT_FALSE(popups->IsPopups());
  EXPECT_THAT(journal, IsEmpty());
}

TEST_F(ShellTest, NoPopupOpensBeforeTheirCanvasIsThere) {
  Start({{"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}}, {});
  std::string failure;
  project->Get<IPopupViewManager>()->OpenPopup({.PopupId = "A"},
                                               [&](const std::exception& error) { failure = error.what(); });
  EXPECT_EQ(failure, "Trying to open popup before popup view manager was initialized popupId = A");
}

TEST(PopupsQueue, TakesTheLowestPriorityThenTheFirst) {
  struct Urgent : TestPopup {
    int Priority() override { return -1; }
  };
  World world;
  PopupsQueue queue;
  EXPECT_EQ(queue.Pop(), nullptr);
  Object& object = world.Create("Popups");
  BasePopup &first = object.Add<TestPopup>(), &second = object.Add<TestPopup>(), &urgent = object.Add<Urgent>();
  for (BasePopup* popup : {&first, &second, &urgent}) queue.Add(*popup);
  EXPECT_EQ(queue.Pop(), &urgent);
  EXPECT_EQ(queue.Pop(), &first);
  EXPECT_EQ(queue.Pop(), &second);
}

}  // namespace
}  // namespace lumora
