#include "engine/draw/draw.h"

#include <gmock/gmock.h>

#include <atomic>

#include "base/files.h"
#include "base/log_recorder.h"
#include "base/text.h"
#include "base/thread_pool.h"
#include "engine/assets/test_content.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {

using testing::ElementsAre;

// Remembers what it was told to draw.
struct Recorder : IDisplay {
  void Draw(const View& view, const DrawList& list, const Properties&) override { frame.push_back({view, list}); }
  void Present() override {
    last = std::exchange(frame, {});
    ++frames;
  }
  std::vector<std::pair<View, DrawList>> frame, last;
  int frames = 0;
};

class DrawTest : public testing::Test {
 protected:
  DrawTest() { drawing.display = display; }

  SpriteRenderer& Sprite(std::string name, SortingLayer layer = {}, int order = 0, Object* parent = nullptr) {
    auto& renderer = world.Create(std::move(name), parent).Add<SpriteRenderer>();
    renderer.sprite = std::make_shared<lumora::Sprite>(std::make_shared<Texture>(10, 10));
    renderer.sortingLayer = layer;
    renderer.sortingOrder = order;
    textures[renderer.sprite->texture.get()] = &renderer;
    return renderer;
  }
  // The names of what a camera at 0, 0 sees, in painting order.
  std::vector<std::string> Painted() {
    if (!camera) camera = &world.Create("Camera").Add<Camera>();
    DrawList list;
    drawing.Collect(*camera, list);
    std::vector<std::string> names;
    for (const DrawList::Batch& batch : list.Batches()) names.push_back(textures.at(batch.texture)->Owner().name);
    return names;
  }

  World world;
  Drawing& drawing = world.Use<Drawing>();
  std::shared_ptr<Recorder> display = std::make_shared<Recorder>();
  std::map<const Texture*, SpriteRenderer*> textures;
  Camera* camera = nullptr;
};

// --- painting order

TEST_F(DrawTest, PaintsByLayerThenOrderThenDistanceThenAge) {
  SortingLayer::Define({"Back", "Default", "Front"});
  Sprite("front", "Front", -5);
  Sprite("raised", {}, 1);
  Sprite("plain");
  Sprite("plain, younger");
  Sprite("far").Owner().SetPosition({0, 0, 3});
  Sprite("back", "Back", 100);
  Sprite("unknown layer", "Nobody defined this", -1);
  EXPECT_THAT(Painted(), ElementsAre("back", "unknown layer", "far", "plain", "plain, younger", "raised", "front"));
  drawing.sortAxis = {0, 1, 0};
  world.Find("plain")->SetPosition({0, 1, 0});
  EXPECT_THAT(Painted(), ElementsAre("back", "unknown layer", "plain", "plain, younger", "far", "raised", "front"));
}

TEST_F(DrawTest, WhatWasDestroyedIsSeenNoMore) {
  world.Create("Camera").Add<Camera>();
  Object& cover = Sprite("cover").Owner();
  world.Step(0.02);
  EXPECT_FALSE(display->last[0].second.Empty());
  world.Destroy(cover);
  world.Step(0.02);
  EXPECT_TRUE(display->last[0].second.Empty());
}

TEST_F(DrawTest, AGroupKeepsItsPartsTogether) {
  Object& piece = world.Create("Piece");
  piece.Add<SortingGroup>().sortingOrder = 1;
  Object& hat = world.Create("Hat", &piece);
  hat.Add<SortingGroup>().sortingOrder = 5;
  Sprite("feather", {}, -50, &hat);
  Sprite("eyes", {}, 10, &piece);
  Sprite("body", {}, -10, &piece);
  Sprite("behind");
  Sprite("above", {}, 2);
  EXPECT_THAT(Painted(), ElementsAre("behind", "body", "feather", "eyes", "above"));
  piece.Get<SortingGroup>()->SetEnabled(false);
  EXPECT_THAT(Painted(), ElementsAre("body", "behind", "above", "feather", "eyes"));
}

TEST_F(DrawTest, ACameraSkipsWhatItDoesNotSee) {
  Sprite("left").Owner().SetPosition({-4000, 0});
  Sprite("middle");
  Sprite("hidden").SetEnabled(false);
  EXPECT_THAT(Painted(), ElementsAre("middle"));
  camera->Owner().SetPosition({-4000, 0});
  EXPECT_THAT(Painted(), ElementsAre("left"));
}

// --- lists

TEST(DrawList, NeighboursThatLookAlikeAreOneBatch) {
  const Texture hearts(1, 1), stars(1, 1);
  DrawList list;
  const auto add = [&list](const Texture& texture) {
    list.Use(&texture);
    list.AddRect({0, 0, 1, 1}, {}, {});
  };
  add(hearts);
  list.Use(&stars);  // without drawing anything
  add(hearts);
  add(stars);
  list.Clip({0, 0, 10, 10});
  list.Clip({5, 5, 10, 10});
  add(stars);
  list.Unclip();
  list.Unclip();
  add(stars);
  ASSERT_EQ(list.Batches().size(), 4);
  EXPECT_EQ(list.Batches()[0].indexCount, 12);
  EXPECT_EQ(list.Batches()[2].clip, (Rect{5, 5, 5, 5}));
  EXPECT_EQ(list.Batches()[3].clip, std::nullopt);
}

TEST(DrawList, JoinsWhatLooksAlikeUnlessSomethingLiesBetween) {
  const Texture art(1, 1), letters(1, 1);
  DrawList list;
  const auto add = [&list](const Texture& texture, float x) {
    list.Use(&texture);
    list.AddRect({x, 0, 10, 10}, {}, {});
  };
  add(art, 0);  // a button with its label
  add(letters, 2);
  add(art, 20);  // another
  add(letters, 22);
  add(art, 25);  // a badge over the second label
  list.Join();
  ASSERT_EQ(list.Batches().size(), 3);
  EXPECT_EQ(list.Batches()[0].indexCount, 12);
  EXPECT_EQ(list.Batches()[1].texture, &letters);
  EXPECT_EQ(list.Batches()[2].indexCount, 6);
  EXPECT_EQ(list.Vertices()[list.Indices()[list.Batches()[2].firstIndex]].position.x, 25);
}

TEST(Sprite, IsAPartOfItsTextureOrAllOfIt) {
  const auto texture = std::make_shared<Texture>(64, 32);
  EXPECT_EQ(Sprite(texture).Size(), (Vec2{0.64f, 0.32f}));
  const Sprite heart(texture, {32, 0, 16, 16}, {0.5f, 0}, 8);
  EXPECT_EQ(heart.Size(), (Vec2{2, 2}));
  EXPECT_EQ(heart.Uv(), (Rect{0.5f, 0, 0.25f, 0.5f}));
}

TEST(Sprite, TheBorderOfAStretchedSpriteKeepsItsSize) {
  Sprite panel(std::make_shared<Texture>(100, 100), {50, 0, 50, 100});
  panel.border = {10, 20, 10, 20};
  const auto slices = panel.Slices({200, 400});
  EXPECT_FLOAT_EQ(slices[0].share.width, 0.05f);
  EXPECT_NEAR(slices[0].uv.width, 0.1f, 1e-6);
  EXPECT_FLOAT_EQ(slices[4].share.width, 0.9f);
  EXPECT_NEAR(slices[4].uv.x, 0.6f, 1e-6);
  EXPECT_FLOAT_EQ(panel.Slices({10, 400})[0].share.width, 0.5f) << "too narrow for both borders";
  const auto squeezed = panel.Slices({30, 400});
  EXPECT_FLOAT_EQ(squeezed[4].uv.width, squeezed[0].uv.width) << "as sharp as the border";
}

// --- frames

TEST_F(DrawTest, AFrameThatLooksLikeTheLastOneIsNotDrawnAgain) {
  SpriteRenderer& sprite = Sprite("sprite");
  world.Create("Camera").Add<Camera>();
  const auto drawnAfter = [&](const std::function<void()>& change) {
    change();
    display->frames = 0;
    world.Step(0.02);
    return display->frames > 0;
  };
  EXPECT_TRUE(drawnAfter([] {}));
  EXPECT_FALSE(drawnAfter([] {}));
  EXPECT_TRUE(drawnAfter([&] { sprite.Owner().SetPosition({1, 0}); }));
  EXPECT_FALSE(drawnAfter([&] { drawing.globals.numbers["_time"] = 0; })) << "no material is in sight";
  EXPECT_FALSE(drawnAfter([&] { sprite.OwnMaterial(); })) << "a copy that looks the same";
  EXPECT_TRUE(drawnAfter([&] { sprite.OwnMaterial().SetColor({1, 0, 0}); }));
  EXPECT_TRUE(drawnAfter([&] { sprite.sprite->texture->Change(); }));
  EXPECT_TRUE(drawnAfter([&] { drawing.globals.numbers["_time"] = 1; }));
  EXPECT_TRUE(drawnAfter([&] { drawing.Redraw(); }));
  EXPECT_FALSE(drawnAfter([] {}));
}

TEST_F(DrawTest, CamerasDrawByDepthAndTexturesFirst) {
  auto& over = world.Create("Over").Add<Camera>();
  over.depth = 1;
  over.clears = false;
  auto& under = world.Create("Under").Add<Camera>();
  auto& inner = world.Create("Inner").Add<Camera>();
  inner.depth = 9;
  inner.target = std::make_shared<Texture>(10, 20);
  EXPECT_EQ(Camera::Main(world), &over);
  under.isMain = true;
  EXPECT_EQ(Camera::Main(world), &under);
  EXPECT_EQ(Camera::Find(world, "Inner"), &inner);
  world.Step(0.02);
  ASSERT_EQ(display->last.size(), 4);  // and the user interface
  EXPECT_EQ(display->last[0].first.target, inner.target);
  EXPECT_EQ(display->last[0].first.pixels, (Rect{0, 0, 10, 20}));
  EXPECT_TRUE(display->last[1].first.background);
  EXPECT_FALSE(display->last[2].first.background);
}

TEST(DrawList, LetsGoOfWhatLiesBehindAnOpaqueScreen) {
  constexpr Rect Screen{0, 0, 100, 200}, Uv{0, 0, 1, 1}, Small{10, 10, 20, 20};
  constexpr Pixel White{255, 255, 255, 255}, Faint{255, 255, 255, 254};
  Texture opaque(1, 1), late(1, 1), plain(1, 1);
  opaque.isOpaque = late.isOpaque = true;
  opaque.onDisplay = std::make_unique<Texture::OnDisplay>();
  Material material;
  material.blend = Blend::Additive;
  const struct {
    const char* what;
    const Texture* texture;
    const Material* material;
    Rect place;
    Pixel color;
    bool covers;
  } cases[] = {
      {"a colour", nullptr, nullptr, Screen, White, true},
      {"an opaque picture", &opaque, nullptr, Screen.Grown(3), White, true},
      {"one that is not on the display yet", &late, nullptr, Screen, White, false},
      {"a picture with holes", &plain, nullptr, Screen, White, false},
      {"a faint colour", nullptr, nullptr, Screen, Faint, false},
      {"light", nullptr, &material, Screen, White, false},
      {"a colour that leaves a margin", nullptr, nullptr, Screen.Grown(-1), White, false},
  };
  for (const auto& [what, texture, with, place, color, covers] : cases) {
    DrawList list;
    list.Use(&plain);
    list.AddRect(Small, Uv, White);
    list.Use(texture, with);
    for (const Rect& each : {Small, place, Small}) list.AddRect(each, Uv, color);
    EXPECT_EQ(list.DropCovered(Screen), covers) << what;
    size_t left = 0;
    for (const DrawList::Batch& batch : list.Batches()) left += batch.indexCount / 6;
    EXPECT_EQ(left, covers ? 2 : 4) << what;
    EXPECT_EQ(list.Vertices().size(), left * 4) << what;
  }

  DrawList dented;
  const std::span<Vertex, 4> corners = dented.Quad();
  for (size_t i = 0; const Vec2 at : {Vec2{0, 0}, Vec2{0, 200}, Vec2{100, 200}, Vec2{70, 30}})
    corners[i++].position = at;
  EXPECT_FALSE(dented.DropCovered(Screen));
}

TEST_F(DrawTest, CamerasTurnPointsOfTheScreenIntoPointsOfTheWorld) {
  drawing.SetScreenSize({1000, 2000});
  auto& camera = world.Create("Camera").Add<Camera>();
  camera.orthographicSize = 10;
  camera.Owner().SetPosition({3, 4, -10});
  EXPECT_FLOAT_EQ(camera.Aspect(), 0.5f);
  EXPECT_EQ(camera.Sight(), (Rect{-2, -6, 10, 20}));
  EXPECT_EQ(camera.ScreenToWorld({1000, 2000}), (Vec3{8, 14, -10}));
  EXPECT_EQ(camera.WorldToScreen({3, 4}), (Vec2{500, 1000}));
  camera.viewport = {0.5f, 0.5f, 0.5f, 0.5f};
  EXPECT_EQ(camera.WorldToScreen({3, 4}), (Vec2{750, 1500}));
  camera.Owner().SetLocalEuler({0, 0, 90});
  EXPECT_NEAR(camera.ViewportToWorld({0.5f, 1}).x, -7, 1e-4);
  EXPECT_NEAR(camera.WorldToViewport(camera.ViewportToWorld({0.2f, 0.7f})).x, 0.2f, 1e-4);
}

// --- pictures and fonts

TEST(Texture, KeepsItsPixelsAsAPngFile) {
  Texture texture(3, 2, {10, 20, 30, 255});
  texture.Change()[0] = {255, 0, 0, 128};  // the lower left corner
  const auto read = Texture::Decode(texture.EncodePng());
  EXPECT_EQ(read->Width(), 3);
  EXPECT_EQ(read->Get(0, 0), (Pixel{255, 0, 0, 128}));
  EXPECT_EQ(read->Get(2, 1), (Pixel{10, 20, 30, 255}));
}

TEST(Texture, ReadsAPhotoFromTheBottomUp) {
  std::string file;  // blue above red
  ASSERT_TRUE(FromBase64(
      "/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAAoHBwgHBgoICAgLCgoLDhgQDg0NDh0VFhEYIx8lJCIfIiEmKzcvJik0KSEiMEExNDk7Pj4+JS5E"
      "SUM8SDc9Pjv/2wBDAQoLCw4NDhwQEBw7KCIoOzs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozs7Ozv/wAAR"
      "CAAQAAgDAREAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAABQb/xAAUEAEAAAAAAAAAAAAAAAAAAAAA/8QAFQEBAQAAAAAAAAAAAAAAAAAA"
      "BwT/xAAUEQEAAAAAAAAAAAAAAAAAAAAA/9oADAMBAAIRAxEAPwCHICUwKSU//9k=",
      file));
  const auto photo = Texture::Decode(file);
  EXPECT_THROW(Texture::Decode(file.substr(0, file.size() - 9)), std::runtime_error) << "or the rest would be grey";
  ASSERT_TRUE(photo->Width() == 8 && photo->Height() == 16);
  EXPECT_GT(photo->Get(4, 1).r, 150);
  EXPECT_GT(photo->Get(4, 14).b, 150);
}

TEST(Texture, SaysWhatIsWrongWithAFile) {
  std::string cut = Texture(30, 30).EncodePng();
  cut.resize(cut.size() / 2);
  std::string huge = Texture(1, 1).EncodePng();
  huge[16] = 0x7f;  // the width
  for (const std::string& file : {std::string(), std::string("GIF89a"), std::string("\xff\xd8 no picture"), cut, huge})
    EXPECT_THROW(Texture::Decode(file), std::runtime_error) << file.substr(0, 8);
  const auto later = Texture::DecodeLater(cut);  // only its head is read
  EXPECT_EQ(later->Width(), 30);
  EXPECT_THROW(later->Complete(), std::runtime_error);
  EXPECT_EQ(later->Get(29, 29), Pixel());
  EXPECT_THROW(Texture().EncodePng(), std::runtime_error);
}

TEST(Texture, UnpacksItsPixelsWhenTheyAreLookedAtOrChanged) {
  const std::string file = Texture(2, 2, {10, 20, 30, 255}).EncodePng();
  EXPECT_EQ(Texture::DecodeLater(file)->Get(1, 1), (Pixel{10, 20, 30, 255}));
  const auto changed = Texture::DecodeLater(file);
  changed->Change(0, 1)[0] = {};
  EXPECT_EQ(changed->Get(0, 1), (Pixel{10, 20, 30, 255}));

  const auto ahead = Texture::Decode(file), later = Texture::DecodeLater(file);
  for (const auto& texture : {ahead, later, ahead}) {  // also after a display has taken them
    EXPECT_THAT(texture->PixelsForNow(), testing::ElementsAreArray(Texture(2, 2, {10, 20, 30, 255}).Pixels()));
    texture->DropPixels();
  }
  EXPECT_EQ(ahead->Get(1, 1), (Pixel{10, 20, 30, 255}));
}

TEST(Texture, AnotherThreadUnpacksWhatADisplayWillNeed) {
  const auto picture = Texture::DecodeLater(Texture(2, 2, {10, 20, 30, 255}).EncodePng());
  const auto broken = Texture::DecodeLater(Texture(2, 2).EncodePng().substr(0, 60));
  for (const auto& texture : {picture, broken}) {
    const bool isThere = texture->Fetch();  // so quick may the other thread be
    ThreadPool::Settle();
    EXPECT_TRUE(isThere || texture->Fetch());
  }
  EXPECT_EQ(picture->PixelsForNow()[3], (Pixel{10, 20, 30, 255}));
  const log::Recorder errors;
  EXPECT_EQ(broken->PixelsForNow()[3], Pixel());
  EXPECT_THAT(errors.Text(), testing::HasSubstr("Cannot load the picture"));
}

TEST(Texture, IsUnpackedOnceForAllAndGoesOnceADisplayHasTakenIt) {
  const std::string file = Texture(2, 2).EncodePng();
  std::atomic<int> reads = 0;
  const auto texture = Texture::DecodeLater([&] { return ++reads, file; }, file);
  texture->Fetch();
  EXPECT_EQ(texture->PixelsForNow().size(), 4u);  // a loading screen has come, which cannot wait
  ThreadPool::Settle();
  EXPECT_EQ(reads, 1);
  texture->DropPixels();
  texture->Fetch();
  ThreadPool::Settle();
  EXPECT_TRUE(texture->Fetch());
  EXPECT_EQ(reads, 2);
}

TEST(Texture, ReadsAFileOnlyForItsPixelsWhenTheHeadTellsItsSize) {
  const std::string file = Texture(300, 2, {10, 20, 30, 255}).EncodePng();
  int reads = 0;
  const auto read = [&] { return ++reads, file; };
  const auto texture = Texture::DecodeLater(read, file.substr(0, 64));
  EXPECT_EQ(texture->Width(), 300);
  EXPECT_EQ(texture->Height(), 2);
  EXPECT_EQ(reads, 0);
  EXPECT_EQ(texture->Get(299, 1), (Pixel{10, 20, 30, 255}));
  EXPECT_EQ(reads, 1);
  EXPECT_EQ(Texture::DecodeLater(read, "")->Width(), 300);
  EXPECT_EQ(reads, 2);
}

TEST(Texture, ADamagedFileIsToldByNameWhenItsPixelsAreLookedAt) {
  World world;
  std::string archive = WriteZip({{"art/heart.png", Texture(30, 30, {1, 2, 3, 255}).EncodePng(), false}});
  archive[archive.find("IDAT") + 9] ^= 1;
  AddEngineContent(world.Use<Assets>());
  world.Use<Assets>().OpenResourceBytes(archive);
  const log::Recorder errors;
  const auto heart = world.Use<Assets>().Load<Texture>("art/heart");
  ASSERT_TRUE(heart);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(heart->Get(29, 29), Pixel());
  EXPECT_EQ(errors.Text(), "Cannot load the picture \"art/heart\": neither a PNG nor a JPEG file\n");
}

TEST(Font, MeasuresGrowEvenlyAndLettersAreCutOnce) {
  const auto file = ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf");
  ASSERT_TRUE(file);
  const auto font = Font::Decode(*file);
  EXPECT_NEAR(font->Width("Lumora", 40), 2 * font->Width("Lumora", 20), 1e-3);
  EXPECT_GT(font->Advance('W', 20), font->Advance('i', 20));
  const Font::Glyph glyph = font->GetGlyph('L', 20, 2);
  EXPECT_GT(glyph.place.height, 12);
  EXPECT_LT(glyph.place.height, 20);
  const Vec2 middleOfStem = {glyph.uv.x + glyph.uv.width * 0.2f, glyph.uv.Center().y};
  EXPECT_GT(Font::Letters()->GetColor(middleOfStem).a, 0.9f);
  EXPECT_EQ(font->GetGlyph('L', 20, 2).uv, glyph.uv);
  const Font::Glyph outlined = font->GetGlyph('L', 20, 2, 3);
  EXPECT_NEAR(outlined.place.width, glyph.place.width + 6, 1);
  EXPECT_NEAR(outlined.place.y, glyph.place.y - 3, 1);
  EXPECT_EQ(font->GetGlyph(' ', 20).place, Rect());
  EXPECT_THROW(Font::Decode("no font"), std::runtime_error);
}

TEST(Font, LettersGoWithTheLastFont) {
  const auto placeInAGame = [] {
    const auto font = Font::Decode(*ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf"));
    return font->GetGlyph('L', 100).uv;
  };
  const Rect place = placeInAGame();
  EXPECT_EQ(placeInAGame(), place);
}

TEST(Font, LettersComeBackAfterTheirTextureWasFull) {
  const auto font = Font::Decode(*ReadFile("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf"));
  const auto ink = [&] {
    const Rect uv = font->GetGlyph('L', 40).uv;
    return Font::Letters()->GetColor({uv.x + uv.width * 0.2f, uv.Center().y}).a;
  };
  EXPECT_GT(ink(), 0.9f);
  const unsigned before = Font::Generation();
  for (int size = 64; size <= 256; size += 16)
    for (char32_t letter = 'A'; letter <= 'z'; ++letter) font->GetGlyph(letter, static_cast<float>(size), 1, 5);
  EXPECT_GT(Font::Generation(), before);
  EXPECT_GT(ink(), 0.9f);
}

// --- particles and trails

TEST_F(DrawTest, ParticlesComeInBurstsLiveTheirTimeAndObeyCode) {
  auto& sparks = world.Create("Sparks").Add<ParticleSystem>();
  sparks.rate = 0;
  sparks.bursts = {{0, 3}, {0.5f, 2}};
  sparks.speed = {0, 0};
  sparks.maxParticles = 4;
  sparks.lifetime = {0.95f, 0.95f};
  world.Step(0.1);
  EXPECT_EQ(sparks.particles.size(), 3);
  for (int i = 0; i < 5; ++i) world.Step(0.1);
  EXPECT_EQ(sparks.particles.size(), 4) << "the second burst meets the limit";
  sparks.particles[0].position = {7, 7};
  EXPECT_GE(sparks.Bounds().Max().x, 7);
  for (int i = 0; i < 5; ++i) world.Step(0.1);
  EXPECT_EQ(sparks.particles.size(), 1);
  EXPECT_FALSE(sparks.IsPlaying());
  for (int i = 0; i < 9; ++i) world.Step(0.1);
  EXPECT_FALSE(sparks.IsLiving());
}

TEST_F(DrawTest, ThrownParticlesComeToRestOnTheGround) {
  auto& coins = world.Create("Coins").Add<ParticleSystem>();
  coins.playOnStart = false;
  coins.lifetime = {9, 9};
  coins.speed = {4, 4};
  coins.direction = {80, 100};
  coins.gravity = {0, -12};
  coins.drop = {1, 2};
  coins.Clear(), coins.Stop();
  coins.Emit(20);
  float highest = 0;
  for (int i = 0; i < 120; ++i) {
    world.Step(1.0 / 60);
    for (const Particle& coin : coins.particles) highest = std::max(highest, coin.position.y);
  }
  EXPECT_GT(highest, 0.5f);
  for (const Particle& coin : coins.particles) {
    EXPECT_TRUE(coin.position.y <= -1 && coin.position.y >= -2) << coin.position.y;
    EXPECT_EQ(coin.velocity, Vec3());
  }

  const auto picture = std::make_shared<lumora::Sprite>(std::make_shared<Texture>(10, 10));
  const auto count = [&] {
    DrawList list;
    coins.Draw(list);
    return list.Vertices().size();
  };
  coins.sprite = picture;
  EXPECT_EQ(count(), 20 * 4u);
  coins.shadow = picture;
  EXPECT_EQ(count(), 2 * 20 * 4u);
}

TEST_F(DrawTest, ParticlesInFrontLieOverTheScreenWhereTheCameraShowsThem) {
  drawing.SetScreenSize({200, 100});
  camera = &world.Create("Camera").Add<Camera>();
  camera->Owner().SetPosition({10, 0});
  auto& coins = world.Create("Coins").Add<ParticleSystem>();
  coins.sprite = std::make_shared<lumora::Sprite>(std::make_shared<Texture>(10, 10));
  coins.inFront = coins.inWorld = true;
  coins.Owner().SetActive(false);
  coins.Owner().SetActive(true);
  coins.Stop();
  coins.particles.push_back({.position = {12, 1}, .size = 2});
  DrawList list;
  drawing.CollectScreen(list);
  ASSERT_EQ(list.Vertices().size(), 4u);
  EXPECT_LT((list.Vertices()[0].position - Vec3(110, 50)).Length(), 0.01f);
  EXPECT_LT((list.Vertices()[2].position - Vec3(130, 70)).Length(), 0.01f);
}

TEST_F(DrawTest, ATrailFollowsItsObjectAndFades) {
  auto& trail = world.Create("Star").Add<TrailRenderer>();
  trail.time = 0.35f;
  trail.endColor.a = 0;
  for (int i = 0; i <= 10; ++i) {
    trail.Owner().SetPosition({static_cast<float>(i), 0});
    world.Step(0.1);
  }
  EXPECT_FLOAT_EQ(trail.Bounds().Center().x, 8.5f);
  DrawList list;
  trail.Draw(list);
  ASSERT_GE(list.Vertices().size(), 4u);
  EXPECT_EQ(list.Vertices().front().color.a, 0);
  EXPECT_EQ(list.Vertices().back().color.a, 255);
  trail.emitting = false;
  for (int i = 0; i < 4; ++i) world.Step(0.1);
  EXPECT_EQ(trail.Bounds(), Rect());
}

}  // namespace lumora
