#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log_recorder.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/widgets/layout.h"
#include "framework/contracts/views.h"
#include "framework/testing.h"
#include "framework/views/buttons.h"
#include "framework/views/grid_layout_helper.h"
#include "framework/views/localization_behavior.h"
#include "framework/views/look_first.h"
#include "framework/views/move_along_curve.h"
#include "framework/views/progress_bar.h"
#include "framework/views/simple_grid.h"
#include "framework/views/ui_utils.h"

namespace lumora {
namespace {

TEST(TimeText, ShowsTheTwoLargestParts) {
  const TestProject game(ModuleLibraries{});
  const auto english = game.project.Get<ILocalizationManager>();
  const auto text = [&](int seconds) { return UIUtils::TimeSpanToText(std::chrono::seconds(seconds), *english); };
  EXPECT_EQ(text(59), "59s");
  EXPECT_EQ(text(60), "1m");
  EXPECT_EQ(text(3725), "1h 2m");
  EXPECT_EQ(text(90000), "1h 0m");
  EXPECT_EQ(UIUtils::ComposeTime("{0}h {1}m", {"2", "05"}), "2h 05m");
  EXPECT_EQ(UIUtils::ComposeTime("{2} Std. {3} Min.", {"2", "05"}), "2 Std. 5 Min.");
}

TEST(Terms, ChangeTheirCase) {
  using enum TermModification;
  const struct {
    const char *language, *text;
    TermModification how;
    const char* modified;
  } cases[] = {{"en", "hELLO wORLD", ToUpperFirst, "Hello world"},
               {"en", "hELLO wORLD", ToTitle, "Hello World"},
               {"en", "it's the 3rd well-known one", ToTitle, "It's The 3rd Well-Known One"},
               {"en", "", ToTitle, ""},
               {"en", "", ToUpperFirst, ""},
               {"en", "3 MOVES", ToUpperFirst, "3 moves"},
               {"fr", "café", ToUpper, "CAFÉ"},
               {"fr", "éclair À l’œuf", ToTitle, "Éclair À L’œuf"},
               {"fr", "ÉTÉ À ŒUVRE", ToUpperFirst, "Été à œuvre"},
               {"de", "größe", ToUpper, "GRÖSSE"},
               {"pl", "ŻÓŁĆ", ToLower, "żółć"},
               {"vi", "tiếng việt", ToUpper, "TIẾNG VIỆT"},
               {"hr", "ǆep", ToTitle, "ǅep"},
               {"tr", "iyi ılık", ToUpper, "İYİ ILIK"}};
  for (const auto& test : cases) {
    Device::Current().language = test.language;
    EXPECT_EQ(Modify(test.text, test.how), test.modified);
  }
  Device::Current() = Device();
}

class Grid : public testing::Test {
 protected:
  SimpleGrid& Make(float width, float height, int items) {
    Object& object = world.Create("grid");
    object.SetSize({width, height});
    SimpleGrid& grid = object.Add<SimpleGrid>();
    grid.Spacing = {10, 10};
    for (int i = 0; i < items; ++i) world.Create("item", &object).SetSize({40, 20});
    return grid;
  }
  // Upper left corners, from that of the grid.
  std::vector<std::pair<float, float>> Places(SimpleGrid& grid) {
    grid.ArrangeWidths();
    grid.ArrangeHeights();
    std::vector<std::pair<float, float>> places;
    const Vec3 corner = grid.Owner().WorldCorners().topLeft;
    grid.Owner().ForEachChild([&](Object& item) {
      const Vec3 at = item.WorldCorners().topLeft - corner;
      places.emplace_back(at.x, -at.y);
    });
    return places;
  }
  using Expected = std::vector<std::pair<float, float>>;
  World world;
};

TEST_F(Grid, WrapsRowsAndGrowsDownward) {
  SimpleGrid& grid = Make(100, 20, 4);
  const float top = grid.Owner().WorldCorners().topLeft.y;
  EXPECT_EQ(Places(grid), (Expected{{0, 0}, {50, 0}, {0, 30}, {50, 30}}));
  EXPECT_EQ(grid.Owner().GetRect().height, 50);
  EXPECT_EQ(grid.Owner().WorldCorners().topLeft.y, top);
}

TEST_F(Grid, AlignsEachRow) {
  SimpleGrid& grid = Make(100, 20, 3);
  grid.alignment = Alignment::UpperRight;
  EXPECT_EQ(Places(grid), (Expected{{10, 0}, {60, 0}, {60, 30}}));
}

TEST_F(Grid, WrapsColumnsToTheRight) {
  SimpleGrid& grid = Make(40, 60, 3);
  grid.horizontalMode = true;
  EXPECT_EQ(Places(grid), (Expected{{0, 0}, {0, 30}, {50, 0}}));
  EXPECT_EQ(grid.Owner().GetRect().width, 90);
}

class Flight : public testing::Test {
 protected:
  Flight() {
    source.SourceName = "chest";
    source.Owner().SetPosition({0, 0, 0});
    destination.DestinationName = "coins";
    destination.Owner().SetPosition({10, 0, 0});
    flight.sourceName = "chest";
    flight.destinationName = "coins";
    flight.movementAnimationDuration = 0.1f;
    flight.movementCurve = {{0, 0}, {0.5f, 1}, {1, 0}};
    flight.movementCurveStrength = 0.5f;
    icon.SetLocalPosition({3, 4, 0});
    icon.SetActive(false);
  }
  World world;
  MoveAlongCurveSource& source = world.Create("from").Add<MoveAlongCurveSource>();
  MoveAlongCurveDestination& destination = world.Create("to").Add<MoveAlongCurveDestination>();
  MoveAlongCurveAnimation& flight = world.Create("flight").Add<MoveAlongCurveAnimation>();
  Object& panel = world.Create("panel");
  Object& icon = world.Create("icon", &panel);
};

TEST_F(Flight, TakesTheIconInABowAndPutsItBack) {
  std::string calls;
  flight.StartAnimation(
      icon, [&] { calls += "complete"; }, [&] { calls += "arrived "; });
  world.Step(0.05);
  world.Step(0.0);
  EXPECT_TRUE(icon.IsActive());
  EXPECT_GT(icon.Position().x, 4);
  EXPECT_GT(icon.Position().y, 1);  // beside the straight line
  for (int i = 0; i < 5; ++i) world.Step(0.05);
  EXPECT_EQ(calls, "arrived complete");
  EXPECT_FALSE(icon.IsActive());
  EXPECT_EQ(icon.Parent(), &panel);
  EXPECT_EQ(icon.LocalPosition(), Vec3(3, 4, 0));
}

TEST(FlexibleToggle, TellsOnlyChanges) {
  World world;
  Object& object = world.Create("toggle");
  Button& button = object.Add<Button>();
  FlexibleToggle& toggle = static_cast<FlexibleToggle&>(object.Add(
      ClassInfo::Of<FlexibleToggle>(), [&](Component& made) { static_cast<FlexibleToggle&>(made).btn = button; }));
  std::string heard;
  toggle.OnValueChanged.On([&](bool on) { heard += on ? '1' : '0'; }).Forever();
  toggle.SetOn(false);
  button.Click();
  toggle.SetOn(true);
  button.Click();
  EXPECT_EQ(heard, "10");
}

// A finger's way over a thing of the world, and what the thing tells.
class PressedThing : public testing::Test {
 protected:
  PressedThing() {
    world.Use<Drawing>().SetScreenSize({400, 800});
    Object& eye = world.Create("eye");
    eye.SetPosition({0, 0, -10});
    eye.Add<Camera>().orthographicSize = 8;  // 50 pixels a unit
    thing.touchCollider = thing.Owner().Add<BoxCollider>();
    thing.OnTouchDown.On([this] { heard += "down "; }).Forever();
    thing.OnTouchExit.On([this] { heard += "exit "; }).Forever();
    thing.OnTouchUp.On([this] { heard += "up "; }).Forever();
  }
  std::string Touch(Vec2 from, Vec2 to) {
    Input& input = world.Use<Input>();
    heard.clear();
    input.TouchDown(0, from);
    world.Step(0.02);
    input.TouchMove(0, to);
    world.Step(0.02);
    input.TouchUp(0, to);
    world.Step(0.02);
    return heard;
  }

  World world;
  SimpleButton& thing = world.Create("thing").Add<SimpleButton>();
  std::string heard;
};

TEST_F(PressedThing, IsLetGoUnlessTheFingerLeavesIt) {
  const Vec2 on{200, 400}, beside{300, 400};
  EXPECT_EQ(Touch(on, on), "down up ");
  EXPECT_EQ(Touch(on, beside), "down exit ");
  EXPECT_EQ(Touch(beside, on), "");
  world.Use<Input>().TouchDown(7, beside);
  world.Step(0.02);
  EXPECT_EQ(Touch(on, on), "down up ") << "while a thumb rests on the screen";
}

// Something comes up unasked on a button.
class FirstLooks : public testing::Test {
 protected:
  FirstLooks() {
    world.Use<Drawing>().SetScreenSize({400, 800});
    world.Use<Ui>();
    Object& canvas = world.Create("canvas");
    canvas.Add<Canvas>();
    Object& object = world.Create("button", &canvas);
    object.SetSize({100, 100});
    object.Add<Image>();
    object.Add<Button>().onClick.On([this] { ++clicks; }).Forever();
  }
  void Wait(double seconds) {
    for (; seconds > 0; seconds -= 0.02) world.Step(0.02);
  }
  void Tap() {
    world.Use<Input>().TouchDown(1, {200, 400});
    world.Use<Input>().TouchUp(1, {200, 400});
  }

  World world;
  int clicks = 0;
};

TEST_F(FirstLooks, AreLongerForWhoTapsOnEvenIfNobodyHearsOfIt) {
  for (const bool tapsOn : {false, true}) {
    Tap();
    Wait(0.1);
    LetLookFirst(world);
    Wait(0.2);
    if (tapsOn) Tap();
    Wait(0.5);
    EXPECT_EQ(world.First<FirstLook>() != nullptr, tapsOn);
    Wait(1);
    EXPECT_FALSE(world.First<FirstLook>());
  }
}

TEST_F(FirstLooks, BeginOnceThereIsSomethingToSee) {
  struct SlowCard : IDisplay {
    void Draw(const View&, const DrawList&, const Properties&) override {}
    void Present() override {}
  };
  world.Use<Drawing>().display = std::make_shared<SlowCard>();
  world.Use<Assets>().usesThreads = true;
  Image& picture = *world.First<Image>();
  picture.Owner().SetActive(false);
  world.Step(0.02);  // the first frame of a scene would have all
  picture.Owner().SetActive(true);
  picture.sprite = std::make_shared<Sprite>(Texture::DecodeLater(Texture(8, 8).EncodePng()));
  world.Step(0.02);
  LetLookFirst(world);
  Wait(3);
  EXPECT_TRUE(world.First<FirstLook>());
  picture.sprite = nullptr;
  Wait(0.5);
  EXPECT_TRUE(world.First<FirstLook>());
  Wait(0.3);
  EXPECT_FALSE(world.First<FirstLook>());
}

TEST_F(FirstLooks, LetWhoWasTooEarlySoonTapAgain) {
  LetLookFirst(world);
  Wait(0.5);
  Tap();
  Wait(0.6);
  EXPECT_EQ(clicks, 0);
  Tap();
  Wait(0.1);
  EXPECT_EQ(clicks, 1);
}

TEST(SliderWithText, GoesOnByItselfOnceItKnowsItsTime) {
  World world;
  Slider& slider = world.Create("slider").Add<Slider>();
  SliderWithText& bar = world.Create("bar").Add<SliderWithText>();
  bar.slider = slider;
  bar.SetMaxFillAmount(4);
  bar.SetProgressBarAutoScaled(0.5f);
  world.Step(0.1);
  EXPECT_EQ(slider.value, 2);
  bar.SetTotalTime(3);
  for (int frame = 0; frame < 30; ++frame) world.Step(0.1);
  EXPECT_NEAR(slider.value, 3, 0.001f);
}

class LayoutHelper : public testing::Test, protected log::Recorder {
 protected:
  LayoutHelper() {
    frame.SetSize({100, 0});
    list.SetSize({100, 0});
    list.Add<ColumnLayout>();
    list.Add<SizeFitter>();
    helper.container = list;
  }
  void AddItem() { world.Create("item", &list).SetSize({100, 20}); }

  World world;
  Object& frame = world.Create("frame");
  Object& list = world.Create("list", &frame);
  GridLayoutHelper& helper = list.Add<GridLayoutHelper>();
};

TEST_F(LayoutHelper, LaysOutOnceWhenChildrenComeOrGo) {
  AddItem();
  AddItem();
  world.Step(0.02);
  world.Step(0.02);
  EXPECT_EQ(list.GetRect().height, 40);
  world.DestroyNow(list.Child(0));
  world.Step(0.02);
  EXPECT_EQ(list.GetRect().height, 20);
  EXPECT_EQ(Text(),
            "ReBuild addedChild=True\nGridLayoutHelper() Update layouts\n"
            "ReBuild addedChild=False\nGridLayoutHelper() Update layouts\n");
}

TEST_F(LayoutHelper, RefreshesWhenEnabledButWaitsBelowAContext) {
  helper.refreshAfterEnable = true;
  const auto addWhileOff = [&] {
    helper.SetEnabled(false);
    AddItem();
    helper.SetEnabled(true);
    return list.GetRect().height;
  };
  EXPECT_EQ(addWhileOff(), 20);
  frame.name = "SceneContext";
  EXPECT_EQ(addWhileOff(), 20);
  world.Step(0.02);
  EXPECT_EQ(list.GetRect().height, 40);
}

TEST_F(LayoutHelper, TellsWhatItLacks) {
  for (const Ref<Object>& container : {Ref<Object>(), Ref(frame)}) {
    helper.container = container;
    helper.updateNow = true;
    world.Step(0.02);
  }
  EXPECT_THAT(Text(), testing::HasSubstr("container not assigned on object:list"));
  EXPECT_THAT(Text(), testing::HasSubstr("failed auto find a valid parent"));
}

TEST(TranslatedTexts, AnEmptyOneClearsWhatTheTemplateSays) {
  TestProject game({Library<Text, LocalizationBehavior>("Texts")},
                   {{"Sign.json", R"({"components": [{"class": "Text", "text": "Some text"},
                                                     {"class": "LocalizationBehavior", "term": ""}]})"}});
  Object& sign = Instantiate(game.project, *game.world.Use<Assets>().Load<Template>("Sign"));
  EXPECT_EQ(sign.Get<Text>()->text, "");
}

}  // namespace
}  // namespace lumora
