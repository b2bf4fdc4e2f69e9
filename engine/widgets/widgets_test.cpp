#include "engine/widgets/widgets.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/files.h"
#include "engine/assets/content_check.h"
#include "engine/draw/drawing.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// A canvas as large as the screen, 400 by 800.
class UiTest : public testing::Test {
 protected:
  UiTest() {
    AddUiClasses(classes);
    world.Use<Drawing>().SetScreenSize({400, 800});
    ui.defaultFont = Font::Decode(*ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf"));
    canvas.Add<Canvas>();
  }

  // A child whose lower left corner lies at x, y of the screen.
  Object& Panel(const char* name, Rect rect, Object* parent = nullptr) {
    Object& object = world.Create(name, parent ? parent : &canvas);
    const Vec3 corner = object.Parent()->WorldCorners().bottomLeft;
    object.SetPlace({{}, {}, {}, rect.Min() - corner.XY(), rect.Size()});
    return object;
  }
  template <class T>
  T& Add(const char* name, Rect rect, Object* parent = nullptr) {
    return Panel(name, rect, parent).Add<T>();
  }
  Button& MakeButton(const char* name, Rect rect, Object* parent = nullptr) {
    Button& button = Add<Button>(name, rect, parent);
    button.Owner().Add<Image>();
    button.onClick.On([this, name] { clicks += name; }).Forever();
    return button;
  }
  std::string Clicks() { return std::exchange(clicks, ""); }
  void Tap(Vec2 at) {
    input.TouchDown(1, at);
    input.TouchUp(1, at);
    for (int i = 0; i < 3; ++i) world.Step(0.02);
  }
  void Drag(std::vector<Vec2> way) {
    input.TouchDown(1, way[0]);
    world.Step(0.02);
    for (const Vec2 point : way) {
      input.TouchMove(1, point);
      world.Step(0.02);
    }
  }
  // What a window of 200 by 400 shows the upper end of.
  Object& MakeList(float height) {
    Object& window = Panel("window", {0, 0, 200, 400});
    window.Add<Image>();
    Object& content = Panel("content", {0, 400 - height, 200, height}, &window);
    window.Add<ScrollView>().content = content;
    return content;
  }
  void SwipeUp() {
    world.Step(0.02);
    Drag({{50, 20}, {50, 70}, {50, 120}, {50, 170}});
    input.TouchUp(1, {50, 170});
    world.Step(0.02);
  }
  static std::string Names(const std::vector<UiHit>& hits) {
    std::string names;
    for (const UiHit& hit : hits) names += hit.object->name;
    return names;
  }

  ClassTable classes;
  World world;
  Ui& ui = world.Use<Ui>();
  Input& input = world.Use<Input>();
  Object& canvas = world.Create("canvas");
  std::string clicks;
};

// --- canvases

TEST_F(UiTest, ACanvasFollowsTheScreenAtOnce) {
  EXPECT_EQ(canvas.WorldCorners().topRight, Vec3(400, 800));
  canvas.Get<Canvas>()->referenceSize = {1000, 1000};
  world.Use<Drawing>().SetScreenSize({500, 1000});
  EXPECT_EQ(canvas.GetRect().Size(), Vec2(1000, 2000));
  EXPECT_EQ(canvas.WorldCorners().topRight, Vec3(500, 1000));
}

TEST_F(UiTest, ACanvasCanFillWhatACameraSees) {
  Object& eye = world.Create("eye");
  eye.SetPosition({10, 20});
  eye.Add<Camera>().orthographicSize = 4;
  Canvas& shown = *canvas.Get<Canvas>();
  shown.SetMode(CanvasMode::Camera);
  EXPECT_EQ(canvas.GetRect().Size(), Vec2(400, 800));
  EXPECT_NEAR(canvas.WorldCorners().bottomLeft.x, 8, 1e-4);
  EXPECT_NEAR(canvas.WorldCorners().topRight.y, 24, 1e-4);
  MakeButton("b", {8, 16, 100, 100});
  Tap({50, 50});
  EXPECT_EQ(Clicks(), "b");
}

TEST_F(UiTest, HitsComeTopmostFirst) {
  MakeButton("a", {0, 0, 100, 100});
  Button& b = MakeButton("b", {0, 0, 100, 100});
  MakeButton("c", {0, 0, 100, 100}, &b.Owner());
  MakeButton("d", {50, 50, 100, 100});
  EXPECT_EQ(Names(ui.HitsAt({10, 10})), "cba");
  EXPECT_EQ(Names(ui.HitsAt({60, 60})), "dcba");
  // A canvas that sorts by itself comes before or behind all of its parent.
  b.Owner().Add<Canvas>().SetSorting({}, -1);
  EXPECT_EQ(Names(ui.HitsAt({60, 60})), "dacb");
  EXPECT_EQ(Canvas::Topmost(b.Owner()), canvas.Get<Canvas>());
  b.Owner().Get<Canvas>()->takesTouches = false;
  EXPECT_EQ(Names(ui.HitsAt({60, 60})), "da");
  canvas.FindChild("a")->SetLocalScale({0, 0, 0});
  EXPECT_EQ(Names(ui.HitsAt({60, 60})), "d");
}

TEST_F(UiTest, PointsOutsideAClipAreaHitNothingInIt) {
  Object& window = Panel("window", {0, 0, 100, 100});
  window.Add<ClipArea>();
  Object& inner = Panel("inner", {0, 0, 50, 50}, &window);
  inner.Add<ClipArea>();
  MakeButton("b", {0, 0, 300, 300}, &inner);
  MakeButton("c", {0, 0, 300, 300}, &window);
  MakeButton("d", {200, 200, 100, 100});
  EXPECT_EQ(Names(ui.HitsAt({20, 20})), "cb");
  EXPECT_EQ(Names(ui.HitsAt({70, 70})), "c");
  EXPECT_EQ(Names(ui.HitsAt({220, 220})), "d");
}

TEST_F(UiTest, PaintsOneBatchWithTheAlphaOfItsGroups) {
  canvas.Add<CanvasGroup>().alpha = 0.5f;
  Add<Image>("a", {0, 0, 100, 100}).color = {1, 0, 0, 0.5f};
  Add<Image>("b", {100, 0, 100, 100}).fill = 0.25f;
  Object& hidden = Panel("c", {0, 0, 100, 100});
  hidden.Add<CanvasGroup>().alpha = 0;
  hidden.Add<Image>();
  DrawList list;
  world.Use<Drawing>().CollectScreen(list);
  ASSERT_EQ(list.Batches().size(), 1u);
  ASSERT_EQ(list.Vertices().size(), 8u);
  EXPECT_EQ(list.Vertices()[0].color.a, 64);
  EXPECT_EQ(list.Vertices()[6].position, Vec3(125, 100));
}

TEST_F(UiTest, OnlyAPictureWithABorderIsStretched) {
  const auto sprite = std::make_shared<Sprite>(std::make_shared<Texture>(20, 40));
  Add<Image>("a", {0, 0, 100, 100}).sprite = sprite;
  const auto left = [this] {
    DrawList list;
    world.Use<Drawing>().CollectScreen(list);
    return list.Vertices()[0].position.x;
  };
  EXPECT_EQ(left(), 25);
  sprite->border = {5, 5, 5, 5};
  EXPECT_EQ(left(), 0);
}

// --- pointers

TEST_F(UiTest, TapsReachTheNearestHandler) {
  Button& button = MakeButton("a", {0, 0, 100, 100});
  Add<Image>("icon", {10, 10, 20, 20}, &button.Owner());
  Tap({15, 15});
  EXPECT_EQ(Clicks(), "a");
  EXPECT_FALSE(ui.IsPointerOver() && ui.HitsAt({150, 150}).size());
  button.interactable = false;
  Tap({15, 15});
  EXPECT_EQ(Clicks(), "");
  button.interactable = true;
  canvas.Add<CanvasGroup>().interactable = false;
  Tap({15, 15});
  EXPECT_EQ(Clicks(), "");
}

TEST_F(UiTest, AllHandlersAtWorkOnTheNearestObjectHear) {
  struct Counter : Component, IPointerClick {
    int taps = 0;
    void PointerClick(const Pointer&) override { ++taps; }
  };
  Counter& below = canvas.Add<Counter>();
  Button& button = MakeButton("a", {0, 0, 100, 100});
  Counter& beside = button.Owner().Add<Counter>();
  Tap({50, 50});
  EXPECT_EQ(Clicks(), "a");
  EXPECT_EQ(beside.taps, 1);
  EXPECT_EQ(below.taps, 0);
  button.SetEnabled(false);
  beside.SetEnabled(false);
  Tap({5, 5});
  EXPECT_EQ(Clicks(), "");
  EXPECT_EQ(beside.taps, 1);
  EXPECT_EQ(below.taps, 1);
}

TEST_F(UiTest, TheSecondOfTwoQuickTapsMeansWhatTheFirstHasMet) {
  Button& opener = MakeButton("a", {0, 0, 200, 100});
  const auto open = [this] {
    MakeButton("b", {0, 0, 200, 100}).onClick.On([this] { canvas.SetActive(false); }).Forever();
  };
  opener.onClick.On(open).Forever();
  const auto reachesTheBoard = [this] {
    input.TouchDown(1, {150, 50});
    world.Step(0.02);
    const bool reaches = input.WentDown();
    input.TouchUp(1, {150, 50});
    world.Step(0.02);
    return reaches;
  };
  Tap({50, 50});
  world.Step(0.8);  // what opens takes long to load
  Tap({55, 50});
  EXPECT_EQ(Clicks(), "a");
  Tap({150, 50});
  EXPECT_EQ(Clicks(), "b") << "whoever aims elsewhere means it";
  EXPECT_FALSE(reachesTheBoard()) << "it has just been uncovered";
  world.Step(0.4);
  for (int i = 0; i < 4; ++i) world.Step(0.1);
  EXPECT_TRUE(reachesTheBoard());
  EXPECT_TRUE(reachesTheBoard()) << "and each further one at once";
}

TEST_F(UiTest, WhoHasTappedAtNoButtonMayTapOnceMoreWithoutMeaningOne) {
  MakeButton("below", {0, 0, 200, 100});
  for (const bool isButton : {false, true}) {
    Object& window = Add<Image>("window", {0, 0, 200, 100}).Owner();
    if (isButton) window.Add<Button>();
    Tap({50, 50});
    window.SetActive(false);
    for (int i = 0; i < 5; ++i) world.Step(0.1);
    Tap({50, 50});
    EXPECT_EQ(Clicks(), isButton ? "below" : "");
    for (int i = 0; i < 2; ++i) world.Step(0.1);
    Tap({50, 50});
    EXPECT_EQ(Clicks(), "below");
    world.Step(1);
  }
}

TEST_F(UiTest, WhatAWindowHasCoveredIsNewOnceItHasGone) {
  MakeButton("below", {0, 0, 200, 100});
  Object& window = MakeButton("window", {0, 0, 200, 100}).Owner();
  Tap({50, 50});
  for (int i = 0; i < 3; ++i) world.Step(0.1);
  window.SetActive(false);
  ui.Uncover();
  for (int i = 0; i < 3; ++i) world.Step(0.1);
  Tap({50, 50});
  EXPECT_EQ(Clicks(), "window");
  for (int i = 0; i < 2; ++i) world.Step(0.1);
  Tap({50, 50});
  EXPECT_EQ(Clicks(), "below");
}

TEST_F(UiTest, WhoTapsAWindowAwayMayDragWhatLiesBehindItAtOnce) {
  for (const bool isMouse : {false, true}) {
    Object& window = Add<Image>("window", {0, 0, 400, 100}).Owner();
    Tap({50, 50});
    window.SetActive(false);
    MakeButton("behind", {0, 0, 400, 100});
    const auto move = [&](float x) {
      isMouse ? input.MovePointer({x, 50}) : input.TouchMove(1, {x, 50});
      world.Step(0.02);
    };
    if (isMouse) {
      move(50);
      input.Press();
    } else {
      input.TouchDown(1, {50, 50});
    }
    for (const float x : {55, 60}) {
      move(x);
      EXPECT_TRUE(input.Touches().empty()) << "it may still be a tap";
    }
    for (const float x : {100, 150, 200}) {
      move(x);
      EXPECT_FALSE(input.WentDown()) << "a drag is no tap";
    }
    ASSERT_EQ(input.Touches().size(), 1u);
    EXPECT_EQ(input.Touches()[0].position, Vec2(200, 50));
    isMouse ? input.Release() : input.TouchUp(1, {200, 50});
    world.Step(0.02);
    EXPECT_EQ(Clicks(), "");
    world.Step(1);
  }
}

TEST_F(UiTest, AQuickTapBesideTheLastOneMeansWhatHasBeenThereAllTheTime) {
  MakeButton("a", {0, 0, 100, 100});
  MakeButton("b", {100, 0, 100, 100});
  Tap({95, 50});
  Tap({105, 50});
  Tap({105, 105});
  Tap({105, 95});
  EXPECT_EQ(Clicks(), "abb") << "such as who has just missed it";
}

TEST_F(UiTest, ADragIsNoTap) {
  Drag({{20, 50}, {70, 50}});
  input.TouchUp(1, {70, 50});
  MakeButton("a", {0, 0, 100, 100});  // on a map, say, that has moved
  Tap({20, 50});
  EXPECT_EQ(Clicks(), "a");
}

TEST_F(UiTest, AButtonGivesWayUnderTheFinger) {
  Button& button = MakeButton("a", {100, 100, 100, 100});
  button.transition = Transition::Squeeze;
  button.Owner().SetLocalScale({2, 2, 1});
  input.TouchDown(1, {150, 150});
  for (int i = 0; i < 6; ++i) world.Step(0.02);
  EXPECT_FLOAT_EQ(button.Owner().LocalScale().x, 1.86f);
  EXPECT_NE(button.target->tint, Color());
  input.TouchUp(1, {150, 150});
  for (int i = 0; i < 12; ++i) world.Step(0.02);
  EXPECT_FLOAT_EQ(button.Owner().LocalScale().x, 2);
  EXPECT_EQ(button.target->tint, Color());
  input.TouchDown(1, {150, 150});
  for (int i = 0; i < 6; ++i) world.Step(0.02);
  button.Owner().SetActive(false);
  EXPECT_FLOAT_EQ(button.Owner().LocalScale().x, 2);
}

TEST_F(UiTest, AFingerThatLeavesAButtonDoesNotClick) {
  MakeButton("a", {0, 0, 100, 100});
  MakeButton("b", {100, 0, 100, 100});
  input.TouchDown(1, {50, 50});
  input.TouchMove(1, {150, 50});
  input.TouchUp(1, {150, 50});
  for (int i = 0; i < 4; ++i) world.Step(0.02);
  EXPECT_EQ(Clicks(), "");
  input.TouchDown(1, {50, 50});
  world.Step(0.02);
  input.TouchCancel(1);
  world.Step(0.02);
  EXPECT_EQ(Clicks(), "");
  input.TouchDown(1, {50, 50});
  for (const bool isEnabled : {true, false, true}) {
    ui.isEnabled = isEnabled;
    world.Step(0.02);
  }
  input.TouchUp(1, {50, 50});
  world.Step(0.02);
  EXPECT_EQ(Clicks(), "") << "it was meant for what showed before";
}

TEST_F(UiTest, AButtonThatSlipsFromUnderARestingFingerIsTapped) {
  Button& button = MakeButton("a", {0, 0, 100, 100});
  const auto tapWhile = [&](auto happens) {
    input.TouchDown(1, {50, 50});
    world.Step(0.02);
    happens();
    input.TouchUp(1, {50, 50});
    world.Step(0.02);
    world.Step(0.02);
    return Clicks();
  };
  EXPECT_EQ(tapWhile([&] { button.Owner().SetPosition({300, 300}); }), "a");
  button.Owner().SetPosition({});
  EXPECT_EQ(tapWhile([&] { MakeButton("cover", {0, 0, 400, 800}); }), "");
}

TEST_F(UiTest, AChosenObjectCanBeTappedThroughWhatCoversIt) {
  Button& button = MakeButton("a", {0, 0, 100, 100});
  Object& icon = Panel("icon", {10, 10, 20, 20}, &button.Owner());
  MakeButton("cover", {0, 0, 400, 800});
  EXPECT_TRUE(ui.Tap(icon));
  EXPECT_EQ(Clicks(), "a");
  EXPECT_FALSE(ui.Tap(canvas));
  world.Step(0.02);
  input.MovePointer({300, 300});
  world.Step(0.02);
  EXPECT_TRUE(ui.IsPointerOver());
}

TEST_F(UiTest, TheHandlerOfAClickMayDestroyItsPopup) {
  Button& button = MakeButton("a", {0, 0, 100, 100});
  button.onClick.On([&] { world.DestroyNow(button.Owner()); }).Forever();
  Tap({50, 50});
  EXPECT_EQ(Clicks(), "a");
  EXPECT_TRUE(ui.HitsAt({50, 50}).empty());
}

// --- controls

TEST_F(UiTest, ControlsTellOnlyRealChanges) {
  std::string told;
  Toggle& toggle = Add<Toggle>("toggle", {0, 0, 100, 100});
  Image& mark = Add<Image>("mark", {0, 0, 50, 50}, &toggle.Owner());
  toggle.mark = mark;
  toggle.SetOnSilently(false);
  toggle.onChanged.On([&](bool on) { told += on ? "+" : "-"; }).Forever();
  EXPECT_FALSE(mark.IsEnabled());
  toggle.SetOn(false);
  toggle.SetOn(true);
  EXPECT_TRUE(mark.IsEnabled());
  Tap({10, 10});
  EXPECT_EQ(std::exchange(told, ""), "+-");

  Slider& slider = Add<Slider>("slider", {0, 200, 200, 20});
  slider.Owner().Add<Image>();
  Object& fill = Panel("fill", {0, 0, 0, 0}, &slider.Owner());
  slider.fill = fill;
  slider.max = 10;
  slider.wholeNumbers = true;
  slider.onChanged.On([&](float value) { told += std::to_string(int(value)) + ' '; }).Forever();
  Drag({{21, 210}, {62, 210}, {65, 210}, {500, 210}});
  EXPECT_EQ(told, "1 3 10 ");
  slider.value = 5;
  world.Step(0.02);
  EXPECT_FLOAT_EQ(fill.GetPlace().anchorMax.x, 0.5f);
  EXPECT_EQ(told, "1 3 10 ");
}

TEST_F(UiTest, ADropdownOffersItsOptions) {
  Dropdown& dropdown = Add<Dropdown>("dropdown", {0, 0, 100, 20});
  dropdown.Owner().Add<Image>();
  Object& list = Panel("list", {0, 20, 100, 100}, &dropdown.Owner());
  list.Add<ColumnLayout>();
  Button& entry = MakeButton("e", {0, 20, 100, 20}, &list);
  Add<Text>("label", {0, 20, 100, 20}, &entry.Owner());
  dropdown.list = list;
  dropdown.entry = entry.Owner();
  dropdown.caption = Add<Text>("caption", {0, 0, 100, 20}, &dropdown.Owner());
  MakeButton("later sibling", {0, 20, 100, 100});
  MakeButton("sorted by itself", {0, 20, 100, 100}).Owner().Add<Canvas>().SetSorting("Default", 5);
  dropdown.SetOptions({"one", "two", "three"});
  EXPECT_EQ(dropdown.caption->text, "one");
  int told = -1;
  dropdown.onChanged.On([&](int value) { told = value; }).Forever();
  Tap({10, 10});
  ASSERT_TRUE(dropdown.IsOpen());
  Tap({10, 90});  // the second from above
  EXPECT_EQ(told, 1);
  EXPECT_EQ(dropdown.caption->text, "two");
  EXPECT_FALSE(list.IsActive());
  Tap({10, 10});
  Tap({300, 300});
  EXPECT_FALSE(dropdown.IsOpen());
  Clicks();
  Tap({10, 90});
  EXPECT_EQ(Clicks(), "sorted by itself");
}

TEST_F(UiTest, AnInputFieldTakesOnlyWhatFits) {
  InputField& field = Add<InputField>("field", {0, 0, 200, 40});
  field.Owner().Add<Image>();
  field.label = Add<Text>("label", {0, 0, 200, 40}, &field.Owner());
  std::string told;
  field.onEndEdit.On([&](const std::string& text) { told += text + ';'; }).Forever();
  field.SetTextSilently("old");
  Tap({10, 10});
  EXPECT_TRUE(field.IsFocused());
  EXPECT_TRUE(input.wantsText);
  input.Type("grün");
  input.PressKey(Key::Left);
  input.PressKey(Key::Backspace);
  input.Type("ee");
  for (const Key key : {Key::Home, Key::Right, Key::Delete}) input.PressKey(key);
  input.Type("r");
  input.PressKey(Key::Enter);
  for (int i = 0; i < 16; ++i) world.Step(0.02);
  EXPECT_EQ(field.GetText(), "green");
  EXPECT_EQ(field.label->text, "green");
  EXPECT_FALSE(input.wantsText);

  field.kind = EntryKind::Decimal;
  field.maxLetters = 5;
  field.BeginEdit();
  input.Type("-1a2..50000");
  world.Step(0.02);
  EXPECT_EQ(field.GetText(), "-12.5");
  Tap({300, 300});
  EXPECT_FALSE(field.IsFocused());
  EXPECT_EQ(told, "green;-12.5;");
}

TEST_F(UiTest, WhatIsTypedJustBeforeATapElsewhereCounts) {
  InputField& field = Add<InputField>("field", {0, 0, 200, 40});
  field.BeginEdit();
  input.Type("Ad");
  input.PressKey(Key::Backspace);
  Tap({300, 300});
  EXPECT_FALSE(field.IsFocused());
  EXPECT_EQ(field.GetText(), "A");
}

TEST_F(UiTest, WhatIsTypedOverASelectedTextMayBeginLikeIt) {
  InputField& field = Add<InputField>("field", {0, 0, 200, 40});
  field.SetTextSilently("1");
  field.BeginEdit();
  input.Type("12");
  world.Step(0.02);
  EXPECT_EQ(field.GetText(), "12");
}

TEST_F(UiTest, WhatAnInputFieldsListenerTakesBackLeavesTheCaretWhereItWas) {
  InputField& field = Add<InputField>("field", {0, 0, 200, 40});
  field.onChanged
      .On([&](const std::string& text) {
        std::string withoutBlanks = text;
        std::erase(withoutBlanks, ' ');
        field.SetText(withoutBlanks);
      })
      .Forever();
  field.SetTextSilently("Zoë");
  field.BeginEdit();
  input.PressKey(Key::End);
  input.PressKey(Key::Left);
  world.Step(0.02);
  input.Type("  x");
  for (int i = 0; i < 4; ++i) world.Step(0.02);
  EXPECT_EQ(field.GetText(), "Zoxë");
}

TEST_F(UiTest, TheCaretStandsInItsLine) {
  InputField& field = Add<InputField>("field", {0, 0, 120, 200});
  field.label = Add<Text>("label", {0, 0, 120, 200}, &field.Owner());
  field.caretMark = Panel("caret", {0, 0, 4, 40}, &field.label->Owner());
  field.SetTextSilently("some words in some lines");
  field.BeginEdit();
  const auto heightAfter = [&](Key key) {
    input.PressKey(key);
    world.Step(0.02);
    return field.caretMark->LocalPosition().y;
  };
  EXPECT_GT(heightAfter(Key::Home), heightAfter(Key::End) + 40);
}

TEST_F(UiTest, AListScrollsInsteadOfClicking) {
  Object& window = Panel("window", {0, 0, 200, 200});
  window.Add<Image>();
  ScrollView& view = window.Add<ScrollView>();
  Object& content = Panel("content", {0, -400, 200, 600}, &window);
  MakeButton("b", {0, 100, 200, 100}, &content);
  Slider& bar = Add<Slider>("bar", {210, 0, 10, 200});
  bar.vertical = true;
  view.content = content;
  view.verticalBar = bar;
  world.Step(0.02);
  EXPECT_FLOAT_EQ(view.Position().y, 1);
  EXPECT_FLOAT_EQ(bar.value, 1);
  window.SetActive(false);
  bar.value = 0.5f;
  window.SetActive(true);
  world.Step(0.02);
  EXPECT_FLOAT_EQ(view.Position().y, 1) << "a bar follows the list that appears";
  Drag({{50, 110}, {50, 150}, {50, 190}});
  EXPECT_NEAR(content.WorldCorners().topRight.y, 260, 0.1);  // since the finger was more than a tap
  input.TouchUp(1, {50, 190});
  for (int i = 0; i < 200; ++i) world.Step(0.02);
  EXPECT_EQ(Clicks(), "");
  EXPECT_GT(content.WorldCorners().topRight.y, 260);  // it glided on
  bar.SetValue(0);
  world.Step(0.02);
  EXPECT_NEAR(content.WorldCorners().bottomLeft.y, 0, 0.1);
  content.SetAnchoredPosition(content.GetPlace().position + Vec2{0, 50});  // too far
  for (int i = 0; i < 100; ++i) world.Step(0.02);
  EXPECT_NEAR(content.WorldCorners().bottomLeft.y, 0, 0.1);
  input.ScrollBy({0, 1});
  for (int i = 0; i < 100; ++i) world.Step(0.02);
  EXPECT_LT(content.WorldCorners().bottomLeft.y, -10);
}

// However long the frames are, which a finger does not wait for.
TEST_F(UiTest, AQuickSwipeMovesAListAndPressesNothing) {
  for (const double frame : {1 / 60.0, 1 / 12.0, 0.3}) {
    Object& content = MakeList(3000);
    MakeButton("buy", {0, 0, 200, 200}, &content);
    const auto scrolled = [&] { return content.WorldCorners().topRight.y - 400; };
    world.Step(frame);
    int point = 0;
    input.TouchDown(1, {50, 0});
    world.Step(frame);
    for (double time = frame / 2; point < 10; time += frame) {
      for (; point < 10 && point * 0.01 < time; ++point) input.TouchMove(1, {50, 15.f * (point + 1)});
      if (point == 10) input.TouchUp(1, {50, 150});
      world.Step(frame);
    }
    EXPECT_NEAR(scrolled(), 150 - ui.dragThreshold, 0.1) << frame;
    world.Step(frame);
    world.Step(0.3);
    EXPECT_GT(scrolled(), 200) << "it glides on after frames of " << frame;
    EXPECT_EQ(Clicks(), "");
    world.DestroyNow(*content.Parent());
  }
}

TEST_F(UiTest, ATapStopsAListThatGlidesAndPressesNothing) {
  Object& content = MakeList(3000);
  MakeButton("buy", {0, -2600, 200, 3000}, &content);
  SwipeUp();
  world.Step(0.02);
  Tap({50, 100});
  const float stopped = content.WorldCorners().topRight.y;
  world.Step(0.3);
  EXPECT_EQ(Clicks(), "");
  EXPECT_EQ(content.WorldCorners().topRight.y, stopped);
  Tap({50, 100});
  EXPECT_EQ(Clicks(), "buy");
}

TEST_F(UiTest, AListFollowsTheLastOfTwoFingers) {
  Object& content = MakeList(3000);
  const auto after = [&](int finger, float y) {
    input.TouchMove(finger, {50, y});
    world.Step(0.02);
    return content.WorldCorners().topRight.y - 400;
  };
  input.TouchDown(1, {50, 0});
  world.Step(0.02);
  EXPECT_NEAR(after(1, 120), 100, 0.1);
  input.TouchDown(2, {50, 300});
  world.Step(0.02);
  EXPECT_NEAR(after(2, 330), 110, 0.1);
  EXPECT_NEAR(after(1, 130), 110, 0.1) << "the other one only rests there";
  input.TouchUp(1, {50, 130});
  EXPECT_NEAR(after(2, 350), 130, 0.1);
}

TEST_F(UiTest, AListThatGlidesStaysInItsWindowInALongFrame) {
  Object& content = MakeList(1000);
  SwipeUp();
  world.Step(1.5);
  EXPECT_NEAR(content.WorldCorners().bottomLeft.y, 0, 5);
}

TEST_F(UiTest, ATemplateMayNotCoverItsListWithSomethingInvisible) {
  Object& list = Panel("List", {0, 0, 400, 400});
  const auto& view = list.Add<ScrollView>();
  Object& badge = Panel("Badge", {300, 100, 100, 100});
  auto& image = Panel("Area", {300, 100, 100, 100}, &badge).Add<Image>();
  const auto isRefused = [&] {
    const Json document = Json::Object();
    ContentCheck check(document, [](const std::string&) { return nullptr; });
    view.CheckContent(check);
    return !check.Mistakes().empty();
  };
  EXPECT_FALSE(isRefused());
  image.color.a = 0;
  EXPECT_TRUE(isRefused());
  badge.SetActive(false);
  EXPECT_FALSE(isRefused()) << "until somebody wants it there";
  badge.SetActive(true);
  badge.SetParent(&list);
  EXPECT_FALSE(isRefused()) << "the list hears of it";
}

// --- texts

TEST_F(UiTest, TextsBreakAtBlanksAndTellTheirSize) {
  Text& text = Add<Text>("text", {0, 0, 1000, 200});
  text.text = "one two three";
  text.size = 20;
  const float whole = text.PreferredWidth(), height = text.PreferredHeight();
  EXPECT_NEAR(whole, ui.defaultFont->Width(text.text, 20), 0.01);
  EXPECT_EQ(text.LineCount(), 1);
  text.Owner().SetSize({whole, 200});
  EXPECT_EQ(text.LineCount(), 1);
  text.Owner().SetSize({whole * 0.7f, 200});
  EXPECT_EQ(text.LineCount(), 2);
  EXPECT_GT(text.PreferredHeight(), height * 1.8f);
  EXPECT_FLOAT_EQ(text.PreferredWidth(), whole);
  text.Owner().SetSize({whole, 200});
  text.text = "one two three\u00a0%";
  EXPECT_EQ(text.Letters()[7].line, 0);
  EXPECT_EQ(text.Letters()[8].line, 1);
  text.text = "a\n\nb\n";
  EXPECT_EQ(text.LineCount(), 4);
  text.text = "";
  EXPECT_EQ(text.LineCount(), 1);
  EXPECT_EQ(text.PreferredWidth(), 0);
  text.text = "incomprehensibilities";
  text.Owner().SetSize({50, 200});
  EXPECT_GT(text.LineCount(), 2);
  text.shrinksTo = 2;
  for (const bool wraps : {true, false}) {
    text.wraps = wraps;
    EXPECT_EQ(text.LineCount(), 1);
    EXPECT_LE(text.Letters().back().base.x + text.Letters().back().advance, 50.1f);
  }
  ui.defaultFont = nullptr;
  EXPECT_TRUE(text.Letters().empty());
}

TEST_F(UiTest, RichTextsUnderstandTheirTags) {
  Text& text = Add<Text>("text", {0, 0, 1000, 200});
  const auto star = std::make_shared<Sprite>(std::make_shared<Texture>(64, 32));
  bool loaded = false;
  ui.findSprite = [&](const std::string& name) { return loaded && name == "Star" ? star : nullptr; };
  text.text = "a<color=#ff0000>b</color><b>c</b><x>+5<sprite name=\"Star\">";
  EXPECT_EQ(text.Letters().size(), 8u);
  loaded = true;
  const std::vector<Text::Letter>& letters = text.Letters();
  ASSERT_EQ(letters.size(), 9u);
  EXPECT_FALSE(letters[0].hasColor);
  EXPECT_EQ(letters[1].colors[0], (Color{1, 0, 0, 1}));
  EXPECT_TRUE(letters[2].bold);
  EXPECT_EQ(letters[3].letter, U'<');
  EXPECT_EQ(letters[8].sprite, star);
  EXPECT_NEAR(letters[8].advance, 2 * 1.1f * text.size, 0.01);
  text.rich = false;
  EXPECT_EQ(text.Letters().size(), text.text.size());
}

TEST_F(UiTest, LettersCanBeMovedAndFaded) {
  Text& text = Add<Text>("text", {0, 0, 400, 100});
  text.text = "ab c";
  DrawList before, after;
  world.Use<Drawing>().CollectScreen(before);
  ASSERT_EQ(before.Vertices().size(), 12u);
  text.Letters()[1].moved.fill({0, 30});
  for (Color& color : text.Letters()[1].colors) color.a = 0.5f;
  text.visibleLetters = 3;
  world.Use<Drawing>().CollectScreen(after);
  ASSERT_EQ(after.Vertices().size(), 8u);
  EXPECT_EQ(after.Vertices()[0].position, before.Vertices()[0].position);
  EXPECT_FLOAT_EQ(after.Vertices()[4].position.y, before.Vertices()[4].position.y + 30);
  EXPECT_EQ(after.Vertices()[4].color.a, 128);

  text.material = std::make_shared<Material>();
  text.material->properties.numbers["_OutlineWidth"] = 0.1f;
  DrawList outlined;
  world.Use<Drawing>().CollectScreen(outlined);
  ASSERT_EQ(outlined.Vertices().size(), 16u);
  EXPECT_EQ(outlined.Vertices()[4].color.a, 128);
  text.ResetLetters();
  EXPECT_EQ(text.Letters()[1].moved[0], Vec2());
}

// --- layout

TEST_F(UiTest, RowsAndColumnsPlaceTheirChildren) {
  Object& box = Panel("box", {0, 0, 300, 100});
  RowLayout& row = box.Add<RowLayout>();
  row.padding = {10, 10, 5, 5};
  row.spacing = 10;
  row.alignment = Alignment::MiddleCenter;
  Object& a = Panel("a", {0, 0, 50, 20}, &box);
  Object& b = Panel("b", {0, 0, 100, 40}, &box);
  Panel("hidden", {0, 0, 500, 40}, &box).SetActive(false);
  RebuildLayout(box);
  EXPECT_EQ(a.WorldCorners().bottomLeft, Vec3(70, 40));
  EXPECT_EQ(b.WorldCorners().bottomLeft, Vec3(130, 30));
  EXPECT_FLOAT_EQ(PreferredWidth(box), 180);
  row.expandsWidth = row.setsWidth = row.setsHeight = row.expandsHeight = true;
  a.Add<LayoutItem>().preferredWidth = 40;
  b.Add<LayoutItem>().flexible = 3;
  RebuildLayout(box);  // 270 - 40 left, of which the second gets three parts of four
  EXPECT_FLOAT_EQ(a.GetRect().width, 40 + 57.5f);
  EXPECT_FLOAT_EQ(b.GetRect().width, 172.5f);
  EXPECT_FLOAT_EQ(b.GetRect().height, 90);
}

TEST_F(UiTest, ABoxGrowsWithItsText) {
  Object& box = Panel("box", {0, 0, 200, 10});
  ColumnLayout& column = box.Add<ColumnLayout>();
  column.setsWidth = column.setsHeight = column.expandsWidth = true;
  column.padding = {10, 10, 10, 10};
  box.Add<SizeFitter>();
  Text& text = Add<Text>("text", {0, 0, 1, 1}, &box);
  text.size = 20;
  text.text = "a few words that need more than one line here";
  RebuildLayout(box);
  EXPECT_FLOAT_EQ(text.Owner().GetRect().width, 180);
  EXPECT_GT(text.LineCount(), 2);
  EXPECT_FLOAT_EQ(box.GetRect().height, text.PreferredHeight() + 20);
}

TEST_F(UiTest, GridsWrap) {
  Object& box = Panel("box", {0, 0, 100, 100});
  GridLayout& grid = box.Add<GridLayout>();
  grid.cellSize = {40, 30};
  grid.spacing = {10, 10};
  for (const char* name : {"a", "b", "c"}) Panel(name, {0, 0, 1, 1}, &box);
  box.Add<SizeFitter>();
  RebuildLayout(box);
  EXPECT_EQ(box.GetRect().height, 70);
  EXPECT_EQ(box.Child(1).WorldCorners().topLeft, Vec3(50, 70));
  EXPECT_EQ(box.Child(2).WorldCorners().topLeft, Vec3(0, 30));
  EXPECT_EQ(box.Child(2).GetRect().width, 40);
  grid.lastFills = true;
  RebuildLayout(box);
  EXPECT_EQ(box.Child(2).GetRect().width, 90);
}

TEST_F(UiTest, DocumentsDescribeWholePanels) {
  const auto stored = ReadTemplate(world, Json::Parse(R"({
      "name": "Panel", "rect": {"size": [100, 40]},
      "components": [{"class": "Image", "color": "#ffcc00"},
                     {"class": "Button", "onClick": [{"call": "On:Toggle.SetOn", "argument": true}]}],
      "children": [{"name": "On", "rect": {}, "components": [{"class": "Toggle"}, {"class": "Text", "text": "Play"}]}]})"),
                                   {classes, {}, {}});
  Object& panel = world.Clone(stored->Top(), &canvas);
  Tap({200, 400});
  EXPECT_TRUE(panel.InChildren<Toggle>()->IsOn());
}

}  // namespace
}  // namespace lumora
