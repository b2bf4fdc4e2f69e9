/*
 * Tests how names lead to assets, using zip archives written in memory. The fixture registers a
 * small loader for ".png" and collects the lines of the log, so that a test can check both the
 * objects it gets and the errors that were reported. Some tests register their own loader for the
 * same ending, which replaces that of the fixture. Asynchronous requests are driven by stepping
 * the world, with or without other threads.
 */
#include "engine/assets/assets.h"

#include <gmock/gmock.h>

#include <atomic>
#include <functional>
#include <future>
#include <mutex>
#include <set>
#include <thread>

#include "base/log.h"
#include "base/zip.h"
#include "engine/assets/content.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct Picture : Asset {
  std::string pixels;
};
struct Frame : Asset {  // shares its name with the picture it shows
  std::shared_ptr<Picture> picture;
};
// Knows a single part, so "icons:heart" can be answered and "icons:hart" cannot.
struct Atlas : Asset {
  std::shared_ptr<Asset> Part(std::string_view part) override {
    return part == "heart" ? std::make_shared<Frame>() : nullptr;
  }
};
// Has no loader: it is made from the class table and its fields are read, so its icons go through
// the search for names in documents.
struct IconMap : Asset {
  std::vector<std::shared_ptr<Frame>> icons;
  void Describe(Fields& fields) override { fields("icons", icons); }
};
// Brings an asset name into a template, where a component holds the frame.
struct Shows : Component {
  std::shared_ptr<Frame> frame;
  void Describe(Fields& fields) override { fields("frame", frame); }
};

struct AssetsTest : ::testing::Test {
  AssetsTest() {
    log::SetPrinting(false);
    assets.classes.Add<IconMap>();
    assets.classes.Add<Shows>();
    assets.RegisterLoader(".png", [](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
      auto picture = std::make_shared<Picture>();
      picture->pixels = file.read();
      // Damaged files read as no bytes, so an empty file stands for a broken one in these tests.
      if (picture->pixels.empty()) throw std::runtime_error("not a picture");
      auto frame = std::make_shared<Frame>();
      frame->picture = picture;
      // The frame comes first, so a load that asks for no class gets the frame and not the
      // picture.
      return {frame, picture};
    });
  }
  ~AssetsTest() override { log::SetPrinting(true); }

  World world;
  Assets& assets = world.Use<Assets>();
  std::vector<std::string> errors;
  // Declared after `errors`, so the subscription ends before the list it writes to.
  Subscription listening = log::OnMainThread([this](const log::Line& line) { errors.push_back(line.text); });
};

TEST_F(AssetsTest, TheClassChoosesAmongAssetsOfOneName) {
  assets.OpenResourceBytes(WriteZip({{"art/heart.png", "red"}, {"art/star.png", "gold"}, {"button.json", "{}"}}));
  EXPECT_EQ(assets.Load<Picture>("art/heart")->pixels, "red");
  // Both loads must lead to one object: the frame points to the very picture that is given out
  // under its name.
  EXPECT_EQ(assets.Load<Frame>("art/heart")->picture, assets.Load<Picture>("art/heart"));
  EXPECT_EQ(assets.LoadAll<Picture>("art").size(), 2u);
  EXPECT_TRUE(assets.Load<Template>("button"));
  // Of another class, and not there at all.
  EXPECT_FALSE(assets.Load<Template>("art/heart"));
  // Load gives null both for a wrong class and for a missing name; Has tells them apart. Neither
  // is an error, so the log stays empty.
  EXPECT_TRUE(assets.Resources().Has("art/heart"));
  EXPECT_FALSE(assets.Load("art/hart"));
  EXPECT_FALSE(assets.Resources().Has("art/hart"));
  EXPECT_THAT(errors, ElementsAre());
}

// "a" is in three places and comes from the own bundle, "b" comes from the dependency, and "c"
// from the resources, because "other" is open but not a dependency. The dependency "missing" is
// not open and is passed over.
TEST_F(AssetsTest, NamesLeadToTheOwnBundleThenToItsDependenciesThenToResources) {
  const auto picture = [](const char* name, const char* pixels) { return ZipFile{std::string(name) + ".png", pixels}; };
  assets.OpenResourceBytes(WriteZip({picture("a", "resources"), picture("b", "resources"), picture("c", "resources")}));
  const auto shared = assets.OpenBundle("shared", WriteZip({picture("a", "shared"), picture("b", "shared")}));
  const auto other = assets.OpenBundle("other", WriteZip({picture("c", "other")}));
  const auto own =
      assets.OpenBundle("own", WriteZip({{"index.json", R"({"dependencies": ["shared", "missing"]})"},
                                         picture("a", "own"),
                                         {"icons.json", R"({"class": "IconMap", "icons": ["a", "b", "c"]})"}}));
  std::vector<std::string> pixels;
  for (const auto& icon : own->Load<IconMap>("icons")->icons) pixels.push_back(icon->picture->pixels);
  EXPECT_THAT(pixels, ElementsAre("own", "shared", "resources"));
}

TEST_F(AssetsTest, AnUnloadedBundleKeepsOrEndsWhatWasLoaded) {
  for (const bool destroy : {false, true}) {
    const auto bundle = assets.OpenBundle("bundle", WriteZip({{"heart.png", "red"}}));
    // The bundle is open, so the empty bytes are not looked at and the same object comes back.
    EXPECT_EQ(assets.OpenBundle("bundle", ""), bundle);
    const auto heart = bundle->Load<Picture>("heart");
    bundle->Unload(destroy);
    EXPECT_EQ(heart->IsAlive(), !destroy);
    EXPECT_FALSE(bundle->IsAlive());
    EXPECT_FALSE(bundle->Load("heart"));
    // Gone from the list, which lets the second round open a new bundle under the same name.
    EXPECT_FALSE(assets.FindBundle("bundle"));
  }
}

TEST_F(AssetsTest, WhatIsReadLaterIsStillThereWhenItsBundleHasGone) {
  std::function<std::string()> read;
  assets.RegisterLoader(".ogg", [&](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
    // Only the function is kept. The AssetFile it came from ends with the load, and the function
    // itself has to keep the archive.
    read = file.read;
    return {std::make_shared<Picture>()};
  });
  const auto bundle = assets.OpenBundle("bundle", WriteZip({{"wind.ogg", "howls"}}));
  EXPECT_TRUE(bundle->Load("wind"));
  bundle->Unload(false);
  EXPECT_EQ(read(), "howls");
}

// Threads are off here, so a single step finishes the requests, whether they succeed or fail.
TEST_F(AssetsTest, RequestsEndInALaterFrame) {
  assets.OpenResourceBytes(WriteZip({{"heart.png", "red"}}));
  const auto heart = assets.LoadAsync<Picture>("heart");
  const auto missing = assets.LoadAsync("hart");
  const auto bundle = assets.OpenBundleAsync("/no/such/bundle");
  EXPECT_FALSE(heart->isDone);
  world.Step(0.02);
  EXPECT_EQ(heart->result->pixels, "red");
  EXPECT_TRUE(missing->isDone);
  EXPECT_THAT(missing->error, HasSubstr("\"hart\" cannot be loaded"));
  EXPECT_THAT(bundle->error, HasSubstr("/no/such/bundle"));
}

TEST_F(AssetsTest, OtherThreadsUnpackWhatAnAssetNeeds) {
  std::atomic<int> unpacked = 0;
  std::set<std::thread::id> threads;
  std::mutex mutex;
  // "Drawing" is not in the class table; a loader registered under that name is enough for
  // documents of this class.
  for (const char* kind : {".png", "Drawing"})
    assets.RegisterLoader(
        kind,
        [&](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
          // Throws before the count, so "bad.png" does not add to `unpacked`.
          if (file.read() == "broken") throw std::runtime_error("not a picture");
          const std::lock_guard lock(mutex);
          threads.insert(std::this_thread::get_id());
          ++unpacked;
          return {std::make_shared<Frame>()};
        },
        LoaderUses::FileOnly);
  assets.usesThreads = true;
  const auto shared = assets.OpenBundle(
      "shared",
      WriteZip({{"star.json", R"({"class": "Drawing"})" + std::string(20000, ' ')}, {"other.png", "not needed"}}));
  // "t" builds on "base", whose frame "star" lies in the other bundle. Preparing "t" therefore has
  // to follow both the template and the dependency.
  const auto own = assets.OpenBundle(
      "own", WriteZip({{"index.json", R"({"dependencies": ["shared"]})"},
                       {"heart.png", "heart"},
                       {"bad.png", "broken"},
                       {"broken.json", R"({"class": "IconMap", "icons": ["bad"]})"},
                       {"base.json", R"({"components": [{"class": "Shows", "frame": "star"}]})"},
                       {"t.json", R"({"template": "base", "components": [{"class": "Shows", "frame": "heart"}]})"}}));
  world.Step(0.02);
  const auto loading = own->LoadAsync<Template>("t");
  const auto broken = own->LoadAsync("broken");
  // Bounded, so that a request which never ends fails the test instead of hanging it.
  for (int i = 0; i < 5000 && !(loading->isDone && broken->isDone); ++i) {
    world.Step(0.02);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  ASSERT_TRUE(loading->result);
  EXPECT_TRUE(broken->isDone && !broken->result);
  // These are "star" and "heart"; nothing asks for "other.png".
  EXPECT_EQ(unpacked, 2);
  EXPECT_FALSE(threads.contains(std::this_thread::get_id()));
  // One component comes from "base" and one from "t" itself.
  EXPECT_EQ(loading->result->Top().All<Shows>(Include::Inactive).size(), 2u);
}

// The first file to reach another thread is finished at once, while the other two are held back.
// That one must then be available although the asset that needs all three is not.
TEST_F(AssetsTest, WhatOneThreadHasUnpackedServesBeforeAllIsReady) {
  const auto mainThread = std::this_thread::get_id();
  std::atomic<int> begun = 0;
  std::atomic<bool> mayEnd = false;
  std::promise<std::string> first;
  std::string onMainThread;
  assets.RegisterLoader(
      ".png",
      [&](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
        if (std::this_thread::get_id() == mainThread) {
          // Collects what gets made on the main thread; the test expects that to be nothing.
          onMainThread += file.name;
        } else if (++begun == 1) {
          first.set_value(file.name);
        } else {
          // Blocks as long as the value is false. The pool has at least two threads, so both
          // waiting files find one after the first has returned, and `begun` can reach 3.
          mayEnd.wait(false);
        }
        return {std::make_shared<Frame>()};
      },
      LoaderUses::FileOnly);
  assets.usesThreads = true;
  assets.OpenResourceBytes(WriteZip({{"a.png", "a"},
                                     {"b.png", "b"},
                                     {"c.png", "c"},
                                     {"all.json", R"({"class": "IconMap", "icons": ["a", "b", "c"]})"}}));
  const auto loading = assets.LoadAsync("all");
  while (begun < 3) world.Step(0.02);
  world.Step(0.02);
  // The finished file is not in use by anybody yet, and freeing must not throw the work of the
  // other threads away.
  assets.FreeUnused();
  EXPECT_TRUE(assets.Load(first.get_future().get()));
  EXPECT_FALSE(loading->isDone);
  // The value has to change before the notification, or the waiting threads would find it still
  // false and go on waiting.
  mayEnd = true;
  mayEnd.notify_all();
  while (!loading->isDone) world.Step(0.02);
  EXPECT_TRUE(loading->result);
  EXPECT_EQ(onMainThread, "");
}

TEST_F(AssetsTest, AFileIsUnpackedOnceHoweverManyNeedIt) {
  std::atomic<int> unpacked = 0;
  assets.RegisterLoader(
      ".png",
      [&](const AssetFile&) -> std::vector<std::shared_ptr<Asset>> {
        // Makes it likely that the load below comes while the file is still being unpacked.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ++unpacked;
        return {std::make_shared<Frame>()};
      },
      LoaderUses::FileOnly);
  assets.usesThreads = true;
  assets.OpenResourceBytes(WriteZip({{"a.png", "a"}, {"uses.json", R"({"class": "IconMap", "icons": ["a"]})"}}));
  int ready = 0;
  // "a" is wanted twice, by its own name and as an icon of "uses", and the load below wants it a
  // third time.
  for (const char* asset : {"a", "uses"}) assets.Resources().Prepare(asset, [&] { ++ready; });
  EXPECT_TRUE(assets.Load("a")) << "at once";
  while (ready < 2) world.Step(0.02);
  EXPECT_EQ(unpacked, 1);
}

// An asset made on another thread counts as complete, one made on the main thread does not. So
// `loaded` starts incomplete and can become complete only by taking over from a second object made
// elsewhere.
TEST_F(AssetsTest, OtherThreadsCompleteWhatIsLoadedAndWhatNobodyUsesRestsAgain) {
  struct Lazy : Asset {
    bool isComplete = false;
    bool IsComplete() const override { return isComplete; }
    // The cast holds because both objects come from the same loader, which makes nothing but this
    // type.
    void TakeFrom(Asset& other) override { isComplete = static_cast<Lazy&>(other).isComplete; }
    void Rest() override { isComplete = false; }
  };
  assets.RegisterLoader(
      ".png",
      [mainThread = std::this_thread::get_id()](const AssetFile&) -> std::vector<std::shared_ptr<Asset>> {
        const auto made = std::make_shared<Lazy>();
        made->isComplete = std::this_thread::get_id() != mainThread;
        return {made};
      },
      LoaderUses::FileOnly);
  assets.usesThreads = true;
  assets.OpenResourceBytes(WriteZip({{"a.png", "a"}, {"uses.json", R"({"class": "IconMap", "icons": ["a"]})"}}));
  const auto loaded = assets.Load<Lazy>("a");
  // Documents has to come first: it must leave the picture incomplete, which could not be seen
  // once Everything had completed it.
  for (const auto what : {AssetBundle::Ahead::Documents, AssetBundle::Ahead::Everything}) {
    bool isReady = false;
    assets.Resources().Prepare(
        "uses", [&] { isReady = true; }, what);
    while (!isReady) world.Step(0.02);
    EXPECT_EQ(loaded->isComplete, what == AssetBundle::Ahead::Everything);
  }
  // 310 steps of 0.1 make 31 seconds, just beyond the half minute after which unused work is
  // dropped.
  for (int second = 0; second < 310; ++second) world.Step(0.1);
  EXPECT_FALSE(loaded->isComplete);
}

TEST_F(AssetsTest, TemplatesGoWithTheOneThatHeldThem) {
  struct Holds : Component {
    std::vector<std::shared_ptr<Template>> templates;
    void Describe(Fields& fields) override { fields("templates", templates); }
  };
  assets.classes.Add<Holds>();
  std::string names;
  std::vector<ZipFile> files;
  for (const char name : std::string_view("abcdefgh")) {
    // Builds the list for the document below, quoted and with commas: "a", "b" and so on up to
    // "h".
    names += (names.empty() ? "\"" : ", \"") + std::string(1, name) + '"';
    files.push_back({std::string(1, name) + ".json", R"({"children": [{}]})"});
  }
  files.push_back({"all.json", R"({"components": [{"class": "Holds", "templates": [)" + names + "]}]}"});
  const auto bundle = assets.OpenBundle("bundle", WriteZip(files));
  // The result is not kept, so after this line the bundle alone holds the template, and through it
  // the eight others.
  ASSERT_TRUE(bundle->Load<Template>("all"));
  bundle->Unload(false);
  // Objects go away at the end of a frame, so the count is right only after a step.
  world.Step(0.02);
  EXPECT_EQ(world.Templates().top->ChildCount(), 0u);
}

// There is no step and no expectation: the world goes out of scope while the loaders may still
// sleep, and the test passes if that ends without a crash or a hang.
TEST(Assets, AWorldEndsWhileItsAssetsAreStillUnpacked) {
  World world;
  Assets& assets = world.Use<Assets>();
  assets.usesThreads = true;
  assets.RegisterLoader(
      ".png",
      [](const AssetFile&) -> std::vector<std::shared_ptr<Asset>> {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return {std::make_shared<Picture>()};
      },
      LoaderUses::FileOnly);
  assets.OpenResourceBytes(WriteZip({{"a.png", "a"}, {"b.png", "b"}, {"c.png", "c"}}));
  for (const char* name : {"a", "b", "c"}) assets.LoadAsync(name);
}

// Each case runs through LoadFitting, which must write exactly one line, even where the error
// arose in a nested asset.
TEST_F(AssetsTest, WhatIsBrokenIsLoggedWithItsNamePlaceAndReason) {
  assets.OpenResourceBytes(WriteZip({{"bad.json", "{\n  \"children\": [{\"nmae\": \"x\"}]}"},
                                     {"empty.png", ""},
                                     {"uses.json", R"({"components": [{"class": "Shows", "frame": "empty"}]})"},
                                     {"circle.json", R"({"class": "IconMap", "icons": ["circle"]})"},
                                     {"strange.xyz", "?"}}));
  // In "uses" the value "empty" begins with its quote at column 45. The message gives that place
  // in the outer document, followed by the reason from the inner file.
  const std::pair<const char*, const char*> cases[] = {{"bad", "line 2, column"},
                                                       {"empty", "not a picture"},
                                                       {"uses", "line 1, column 45: in \"empty\": not a picture"},
                                                       {"circle", "circle"},
                                                       {"strange", "*.xyz"}};
  for (const auto& [name, reason] : cases) {
    // Cleared for every case, so that the count below covers this load alone.
    errors.clear();
    EXPECT_FALSE(assets.Load(name));
    ASSERT_EQ(errors.size(), 1u) << name;
    EXPECT_THAT(errors[0], HasSubstr("Cannot load \"" + std::string(name) + "\" of the built-in resources"));
    EXPECT_THAT(errors[0], HasSubstr(reason));
  }
  EXPECT_FALSE(assets.OpenBundle("broken", "PK, but no archive"));
  EXPECT_THAT(errors.back(), HasSubstr("Cannot open the bundle broken: Not a zip archive"));
  // The archive itself can be read, but its index lacks the one key that is required.
  EXPECT_FALSE(assets.OpenResourceBytes(WriteZip({{"index.json", "{}"}})));
  EXPECT_THAT(errors.back(), HasSubstr("\"dependencies\" is missing"));
  EXPECT_FALSE(assets.OpenResources("/no/such/file"));
  EXPECT_THAT(errors.back(), HasSubstr("/no/such/file: No such file"));
  // The failed openings left empty resources behind, so the name is no longer there at all.
  EXPECT_FALSE(assets.Load("bad"));
}

TEST_F(AssetsTest, FreeingKeepsWhatSomebodyHolds) {
  assets.OpenResourceBytes(
      WriteZip({{"a.png", "a"}, {"b.png", "b"}, {"t.json", R"({"components": [{"class": "Shows", "frame": "a"}]})"}}));
  // Weak pointers watch both frames without keeping them alive.
  const std::weak_ptr<Frame> a = assets.Load<Frame>("a"), b = assets.Load<Frame>("b");
  auto held = assets.Load<Template>("t");
  assets.FreeUnused();
  EXPECT_TRUE(b.expired());
  // "a" survived because the component in the held template uses it. It must be the same object,
  // not a new one.
  EXPECT_EQ(assets.Load<Frame>("a"), held->Top().Get<Shows>()->frame);
  held = nullptr;
  // Frees the template, but its component holds the frame until the frame of the world ends. Hence
  // the step, and then another call that lets go of "a".
  assets.FreeUnused();
  world.Step(0.02);  // objects go away when a frame ends
  assets.FreeUnused();
  EXPECT_TRUE(a.expired());
  // Freed is not lost: the file is still in the archive and is made again.
  EXPECT_TRUE(assets.Load<Picture>("a"));
}

// The texture is held throughout while its sprite is not. Asking for the sprite must bring one
// that shows the held texture, not a second copy of the picture.
TEST(Assets, APictureInUseIsNotMadeAgain) {
  World world;
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  for (const bool usesThreads : {false, true}) {
    assets.usesThreads = usesThreads;
    assets.OpenResourceBytes(WriteZip({{"page.png", Texture(2, 2).EncodePng()}}));
    const auto page = assets.Load<Texture>("page");
    // Freeing falls between the request and its end in the first round, and before the request in
    // the second. Both leave the entry with only a part of its assets.
    for (const bool isOnItsWay : {true, false}) {
      if (!isOnItsWay) assets.FreeUnused();  // nobody holds the sprite that shows it whole
      const auto loading = assets.LoadAsync<Sprite>("page");
      if (isOnItsWay) assets.FreeUnused();
      while (!loading->isDone) world.Step(0.02);
      EXPECT_EQ(loading->result->texture, page);
      EXPECT_EQ(assets.Load<Texture>("page"), page);
    }
  }
}

TEST_F(AssetsTest, AnAtlasThatIsNotLoadedIsAskedFor) {
  assets.OpenResourceBytes(WriteZip({{"good.json", R"({"class": "IconMap", "icons": ["icons:heart"]})"},
                                     {"bad.json", R"({"class": "IconMap", "icons": ["icons:hart"]})"}}));
  // Nobody answers yet, so the part is not found and the load fails. That is not remembered: the
  // same name succeeds below.
  EXPECT_FALSE(assets.Load("good"));
  std::vector<std::string> tags;
  const Subscription answering = assets.atlasRequested.On([&](const std::string& tag, const auto& answer) {
    tags.push_back(tag);
    // Answers within the handler, because the part is looked up as soon as the event has been
    // fired.
    answer(std::make_shared<Atlas>());
  });
  EXPECT_TRUE(assets.Load<IconMap>("good")->icons[0]);
  EXPECT_FALSE(assets.Load("bad"));
  // One request for each of the two later loads: "good" and "bad" both ask, since the answered
  // atlas is not kept. The first load came before the subscription and left no tag.
  EXPECT_THAT(tags, ElementsAre("icons", "icons"));
}

}  // namespace
}  // namespace lumora
