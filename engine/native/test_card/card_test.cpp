// What the graphics card has to bear of the game's drawing.
#include <gtest/gtest.h>

#include <stdexcept>

#include "base/files.h"
#include "base/log_recorder.h"
#include "base/thread_pool.h"
#include "engine/assets/assets.h"
#include "engine/draw/draw.h"
#include "engine/native/test_card/test_card.h"
#include "engine/objects/world.h"
#include "engine/tiles/tile_map.h"
#include "engine/time/frame_pace.h"
#include "engine/time/tween.h"
#include "engine/widgets/widgets.h"

namespace lumora {
namespace {

class CardTest : public testing::Test {
 protected:
  CardTest() {
    Drawing& drawing = world.Use<Drawing>();
    drawing.SetScreenSize({1000, 1000});
    drawing.display = TestCard::Screen({1000, 1000});
    world.Create("Camera").Add<Camera>().orthographicSize = 500;
    Frame();  // the first one of a scene is another matter
  }
  // The card's work of the next frame, for which other threads have done theirs.
  TestCard::Work Frame(double seconds = FramePace::FrameTime) {
    if (++frames > 1000) throw std::runtime_error("what the test waits for does not come");
    ThreadPool::Settle();
    world.Use<Drawing>().Redraw();
    world.Step(seconds);
    return TestCard::LastFrame();
  }
  static std::shared_ptr<Texture> FileOf(int width, int height) {
    return Texture::DecodeLater(Texture(width, height, {255, 0, 0, 255}).EncodePng());
  }
  // One of those, 100 by 100 on the screen.
  std::shared_ptr<Texture> Show(int width, int height) {
    auto texture = FileOf(width, height);
    auto& renderer = world.Create("Picture").Add<SpriteRenderer>();
    renderer.sprite = std::make_shared<Sprite>(texture);
    renderer.size = {100, 100};
    return texture;
  }

  Object& ShowFigure(float x, Object* parent = nullptr) {
    Object& figure = world.Create("Figure", parent);
    figure.Add<MeshRenderer>().mesh = std::make_shared<Mesh>(std::vector<Mesh::Piece>{
        {.points = {{x - 20, -10, 0}, {x + 20, -10, 0}, {x + 20, 13, 0}}, .triangles = {0, 1, 2}}});
    return figure;
  }

  void LooksTheSameWhileAPictureComes() {
    double sent = 0;
    while (sent < 7) {
      const TestCard::Work work = Frame();
      EXPECT_EQ(work.calls, 1);
      sent += work.sent;
    }
  }

  World world;

 private:
  int frames = 0;
};

TEST_F(CardTest, ALargePictureComesOverSeveralFramesAndThenShows) {
  world.Use<Assets>().usesThreads = true;
  const auto picture = Show(2000, 1000);  // eight megabytes, and a third more for its smaller versions
  double sent = 0;
  int frames = 0;
  TestCard::Work work;
  while ((work = Frame()).calls == 0) {
    EXPECT_LT(work.sent, 4);
    sent += work.sent;
    frames += work.sent > 0;
  }
  EXPECT_NEAR(sent + work.sent, 10.5, 0.1);
  EXPECT_GE(frames, 2);
  EXPECT_NEAR(work.layers, 0.01, 0.001);
  EXPECT_EQ(Frame().sent, 0);
}

TEST_F(CardTest, BehindALoadingScreenAndWithoutThreadsAllIsThereAtOnce) {
  Show(2000, 1000);
  TestCard::Work work = Frame();
  EXPECT_GT(work.sent, 10);
  EXPECT_EQ(work.calls, 1);

  world.Use<Assets>().usesThreads = true;
  const auto covered = world.Use<FramePace>().Hurry();
  Show(2000, 1000);
  while ((work = Frame()).calls < 2) continue;
  EXPECT_GT(work.sent, 10);
}

TEST_F(CardTest, WhoComesToASceneFindsItWhole) {
  world.Use<Assets>().usesThreads = true;
  int pictures = 0;
  for (const bool isCovered : {false, true}) {
    auto covered = isCovered ? world.Use<FramePace>().Hurry() : nullptr;
    world.SetActiveScene(world.AddScene("Next"));
    if (isCovered) Frame();
    Show(2000, 1000);  // the last step of the work
    covered = nullptr;
    EXPECT_EQ(Frame().calls, ++pictures);
  }
}

TEST_F(CardTest, APopupShowsAsAWhole) {
  world.Use<Assets>().usesThreads = true;
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Object& popup = world.Create("Popup", &canvas);
  for (const int width : {10, 1500}) {
    Object& picture = world.Create("Picture", &popup);
    picture.SetPlace({.size = {100, 100}});
    picture.Add<Image>().sprite = std::make_shared<Sprite>(FileOf(width, 1000));
  }
  TestCard::Work work;
  while ((work = Frame()).calls == 0) EXPECT_LT(work.sent, 4);
  EXPECT_EQ(work.calls, 2);

  // Once it shows, it stays, whatever comes to it.
  popup.Child(0).Get<Image>()->sprite = std::make_shared<Sprite>(FileOf(1500, 999));
  for (int i = 0; i < 100; ++i) EXPECT_EQ(Frame().calls, 2);
}

TEST_F(CardTest, WhatNobodyHasSeenYetTakesNoTap) {
  world.Use<Assets>().usesThreads = true;
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  const auto show = [&](int width, std::function<void()> onTap) {
    Object& window = world.Create("Window", &canvas);
    window.SetPlace({.size = {500, 500}});
    window.Add<Image>().sprite = std::make_shared<Sprite>(FileOf(width, 1000));
    Object& button = world.Create("Button", &window);
    button.SetPlace({.size = {200, 200}});
    button.Add<Image>();
    button.Add<Button>().onClick.On(std::move(onTap)).Forever();
  };
  const auto tap = [&](Vec2 place) {
    Input& input = world.Use<Input>();
    input.TouchDown(1, place);
    input.TouchUp(1, place);
    Frame(0.1);
    return Frame(0.1).calls;
  };
  int opened = 0, taps = 0;
  show(10, [&] {
    ++opened;
    show(2000, [&] { ++taps; });
  });
  while (Frame().calls == 0) continue;
  int calls = tap({500, 500});
  for (const int before = calls; calls == before; calls = tap({530, 530})) EXPECT_EQ(taps, 0);
  tap({500, 500});
  EXPECT_EQ(taps, 0) << "he has just begun to look";
  for (int i = 0; i < 5; ++i) Frame(0.1);
  tap({500, 500});
  EXPECT_EQ(taps, 1);
  EXPECT_EQ(opened, 1);
}

TEST_F(CardTest, APopupsOpeningBeginsWhenItShows) {
  world.Use<Assets>().usesThreads = true;
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Object& popup = world.Create("Popup", &canvas);
  popup.Add<Image>().sprite = std::make_shared<Sprite>(FileOf(2000, 1000));
  auto& group = popup.Add<CanvasGroup>();
  group.alpha = 0;
  const Tween opening = tween::Fade(group, 1, 3 * FramePace::FrameTime).With(Ease::Linear).Opening();
  int held = 0;
  while (Frame().calls == 0) ++held;
  EXPECT_GE(held, 2);
  EXPECT_LT(group.alpha, 0.05);
  for (int i = 0; i < 3; ++i) Frame();
  EXPECT_TRUE(opening.IsComplete());
}

// Nobody could use the game behind one that never shows.
TEST_F(CardTest, APopupOpensWhateverBecomesOfItsPictures) {
  world.Use<Assets>().usesThreads = true;
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  const std::string whole = Texture(2000, 1000, {255, 0, 0, 255}).EncodePng();
  const auto open = [&](const std::string& file) {
    Object& popup = world.Create("Popup", &canvas);
    popup.Add<Image>().sprite = std::make_shared<Sprite>(Texture::DecodeLater([=] { return file; }, whole));
    auto& group = popup.Add<CanvasGroup>();
    group.alpha = 0;
    return tween::Fade(group, 1, 3 * FramePace::FrameTime).Opening();
  };
  const Tween broken = open(whole.substr(0, 500));
  while (broken.IsActive()) Frame();
  const Tween hidden = open(whole);
  Frame();
  const auto display = std::exchange(world.Use<Drawing>().display, nullptr);
  for (int i = 0; i < 100; ++i) Frame();
  EXPECT_TRUE(hidden.IsActive());
  world.Use<Drawing>().display = display;
  while (hidden.IsActive()) Frame();
}

TEST_F(CardTest, AWindowThatRestsIsAskedForNothing) {
  world.Use<Assets>().usesThreads = true;
  Show(2000, 1000);
  Frame();
  Drawing& drawing = world.Use<Drawing>();
  EXPECT_FALSE(drawing.Has(*world.First<SpriteRenderer>()));
  drawing.display = nullptr;  // as while it is minimised
  EXPECT_TRUE(drawing.Has(*world.First<SpriteRenderer>()));
}

TEST_F(CardTest, APopupNeverShowsWhatItsTemplateHadInAPicturesPlace) {
  world.Use<Assets>().usesThreads = true;
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Image& picture = world.Create("Popup", &canvas).Add<Image>();
  picture.sprite = std::make_shared<Sprite>(FileOf(10, 10));
  double sent = Frame().sent;  // before anybody could choose
  picture.overrideSprite = std::make_shared<Sprite>(FileOf(1500, 1000));
  TestCard::Work work;
  do {
    work = Frame();
    sent += work.sent;
  } while (work.calls == 0);
  EXPECT_GT(sent, 7);
}

TEST_F(CardTest, AThingKeepsItsLookUntilTheNewOneIsThere) {
  Show(100, 100);
  Frame();
  world.Use<Assets>().usesThreads = true;
  world.First<SpriteRenderer>()->sprite = std::make_shared<Sprite>(FileOf(1500, 1000));
  LooksTheSameWhileAPictureComes();
}

TEST_F(CardTest, APictureKeepsItsSizeUntilTheNextOneIsThere) {
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  auto& face = world.Create("Face", &canvas).Add<Image>();
  const auto show = [&](int width) {
    face.sprite = std::make_shared<Sprite>(FileOf(width, 1000));
    face.SetNativeSize();
  };
  show(700);
  EXPECT_NEAR(Frame().layers, 0.7, 0.001);
  world.Use<Assets>().usesThreads = true;
  show(100);
  EXPECT_NEAR(Frame().layers, 0.7, 0.001);
  while (Frame().layers > 0.6) continue;
  EXPECT_NEAR(Frame().layers, 0.1, 0.001);
}

TEST_F(CardTest, ARoomKeepsItsFloorUntilTheNewOneIsThere) {
  Object& room = world.Create("Room");
  room.Add<TileGrid>().cellSize = {100, 100, 1};
  auto& floor = room.Add<TileMap>();
  room.Add<TileMapRenderer>();
  const auto lay = [&](int width) {
    const auto sprite = std::make_shared<Sprite>(FileOf(width, 1000));
    sprite->pixelsPerUnit = width / 100.0f;
    floor.SetTile({}, std::make_shared<Tile>(sprite));
  };
  lay(100);
  Frame();
  world.Use<Assets>().usesThreads = true;
  lay(1500);
  LooksTheSameWhileAPictureComes();
}

TEST_F(CardTest, NobodyAppearsWithoutAFace) {
  world.Use<Assets>().usesThreads = true;
  Object& person = world.Create("Person");
  person.Add<SortingGroup>();
  for (const int width : {10, 1500}) {
    Show(width, 1000);
    world.Find("/Picture")->SetParent(&person);
  }
  TestCard::Work work;
  while ((work = Frame()).calls == 0) EXPECT_FALSE(world.Use<Drawing>().IsWhole());
  EXPECT_EQ(work.calls, 2);
  EXPECT_TRUE(world.Use<Drawing>().IsWhole());

  // Who comes back with another face has that from the first.
  person.SetPosition({5000, 0, 0});
  Frame();
  world.First<SpriteRenderer>()->sprite = std::make_shared<Sprite>(FileOf(1500, 999));
  person.SetPosition({});
  while ((work = Frame()).calls == 0) continue;
  EXPECT_EQ(work.calls, 2);
}

TEST_F(CardTest, ABrokenPictureHoldsNobodyBack) {
  world.Use<Assets>().usesThreads = true;
  const log::Recorder errors;
  Object& person = world.Create("Person");
  person.Add<SortingGroup>();
  for (const bool isBroken : {false, true}) {
    Show(100, 100);
    world.Find("/Picture")->SetParent(&person);
    if (!isBroken) continue;
    const std::string file = Texture(200, 200).EncodePng();
    person.Child(1).Get<SpriteRenderer>()->sprite =
        std::make_shared<Sprite>(Texture::DecodeLater(file.substr(0, file.size() / 2)));
  }
  while (Frame().calls < 2) continue;
}

TEST_F(CardTest, WhatComesIntoSightIsThereFromTheFirst) {
  world.Use<Assets>().usesThreads = true;
  Show(1500, 1000);
  Object& picture = *world.Find("/Picture");
  auto& sparks = world.Create("Sparks").Add<ParticleSystem>();
  sparks.sprite = std::make_shared<Sprite>(FileOf(1500, 999));
  sparks.Stop();
  picture.SetPosition({600, 0, 0});
  double sent = 0;
  while (sent < 15) {
    const TestCard::Work work = Frame();
    EXPECT_EQ(work.calls, 0);
    sent += work.sent;
  }
  picture.SetPosition({500, 0, 0});
  sparks.Emit(1);
  EXPECT_EQ(Frame().calls, 2);
}

TEST_F(CardTest, WhatLiesBesideThePictureCostsNothingOnceItIsAtHand) {
  struct Neighbour final : Renderer {
    void Draw(DrawList& list) override {
      ++looks;
      Use(list, picture.get());
      list.AddRect({600, 0, 10, 10}, {0, 0, 1, 1}, {});
    }
    Rect Bounds() const override { return {600, 0, 10, 10}; }
    std::shared_ptr<Texture> picture = FileOf(2000, 1000);
    int looks = 0;
  };
  world.Use<Assets>().usesThreads = true;
  auto& neighbour = world.Create("Neighbour").Add<Neighbour>();
  while (!neighbour.picture->IsOnDisplay()) Frame();
  Frame();
  const int looks = std::exchange(neighbour.looks, 0);
  EXPECT_GT(looks, 1);
  for (int i = 0; i < 10; ++i) Frame();
  EXPECT_EQ(neighbour.looks, 0);
}

TEST_F(CardTest, APictureTakesNoRoomOnceItHasGone) {
  Frame();
  const double before = TestCard::Megabytes();
  const std::weak_ptr<Texture> picture = Show(1000, 1000);
  Frame();
  EXPECT_NEAR(TestCard::Megabytes() - before, 5.25, 0.01);
  world.Destroy(*world.Find("Picture"));
  Frame();
  EXPECT_TRUE(picture.expired());
  EXPECT_EQ(TestCard::Megabytes(), before);
  Show(1000, 1000);
  Frame();
  world.Use<Drawing>().display = TestCard::Screen({1000, 1000});
  EXPECT_EQ(TestCard::Megabytes(), 0) << "the next game has the card for itself";
}

TEST_F(CardTest, WhatAScreenWillCoverShowsUntilItsPictureIsThere) {
  world.Use<Assets>().usesThreads = true;
  Show(10, 10);
  while (Frame().calls == 0) continue;

  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Object& screen = world.Create("Screen", &canvas);
  screen.SetPlace({.anchorMin = {0, 0}, .anchorMax = {1, 1}});
  const auto wall = Texture::DecodeLater(Texture(1000, 1000, {255, 0, 0, 255}).EncodePng());
  wall->isOpaque = true;
  screen.Add<Image>().sprite = std::make_shared<Sprite>(wall);
  TestCard::Work work;
  while ((work = Frame()).layers < 1) EXPECT_EQ(work.calls, 1) << "the picture behind it";
  work = Frame();
  EXPECT_EQ(work.calls, 1);
  EXPECT_NEAR(work.layers, 1, 0.001) << "the screen alone";
}

TEST_F(CardTest, ANewLetterBringsOnlyItself) {
  world.Use<Ui>().defaultFont =
      Font::Decode(ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf").value_or(""));
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Text& text = world.Create("Text", &canvas).Add<Text>();
  text.text = "M";
  Frame();
  text.text = "MW";
  const TestCard::Work work = Frame();
  EXPECT_GT(work.sent, 0);
  EXPECT_LT(work.sent, 0.01);
  EXPECT_EQ(work.calls, 1);
}

TEST_F(CardTest, AllProgramsAreThereBeforeTheyAreNeeded) {
  int programs = 0;
  for (int i = 0; i < 20; ++i) programs += Frame().programs;
  EXPECT_GT(programs, 5);
  ShowFigure(0);
  const TestCard::Work work = Frame();
  EXPECT_EQ(work.programs, 0);
  EXPECT_EQ(work.calls, 2) << "the figure, and its sheet into the picture";
}

TEST_F(CardTest, NoFigureInterruptsThePicture) {
  Show(10, 10);
  for (const float x : {-100.0f, 0.0f, 100.0f}) ShowFigure(x);
  Object& canvas = world.Create("Canvas");
  canvas.Add<Canvas>();
  Object& speaker = world.Create("Speaker", &canvas);
  speaker.Add<BodyView>();
  ShowFigure(0, &speaker);
  const TestCard::Work work = Frame();
  EXPECT_EQ(work.calls, 9);
  EXPECT_EQ(work.passes, 2) << "one for all of them, then the picture";
  EXPECT_EQ(work.depths, 0);
}

TEST_F(CardTest, ManyFiguresTakeRoomOnlyWhileTheyShow) {
  ShowFigure(0);
  Frame();
  const double before = TestCard::Megabytes();
  std::vector<Object*> crowd;
  for (int i = 0; i < 200; ++i) crowd.push_back(&ShowFigure(0));
  Frame();
  EXPECT_GT(TestCard::Megabytes(), before);
  for (Object* figure : crowd) world.Destroy(*figure);
  Frame();  // they go at its end
  Frame();
  EXPECT_EQ(TestCard::Megabytes(), before);
}

}  // namespace
}  // namespace lumora
