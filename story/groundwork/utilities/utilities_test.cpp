/*
 * Checks the story's helpers against a real World: work for the main thread, scene and bundle
 * loading, singletons, pools, greyed widgets, pictures, trees and a row of small functions. Tests
 * on the fixture get a world with the engine's content and a small zip of resources, and move time
 * on by hand with Steps, since queued work, routines and loads advance only when the world steps.
 * Callbacks append to one string, so a single comparison proves what was called, in which order
 * and how often. The picture and tree tests need no world and stand alone.
 */
#include <gmock/gmock.h>

#include <thread>

#include "base/files.h"
#include "engine/assets/content.h"
#include "engine/draw/material.h"
#include "engine/geometry/collider.h"
#include "engine/objects/scenes.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "story/groundwork/utilities/grayscale.h"
#include "story/groundwork/utilities/helpers.h"
#include "story/groundwork/utilities/pools.h"
#include "story/groundwork/utilities/sample_shop.h"
#include "story/groundwork/utilities/scene_loading.h"
#include "story/groundwork/utilities/singletons.h"
#include "story/groundwork/utilities/thread_tools.h"
#include "story/groundwork/utilities/tree_node.h"
#include "story/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct StoryUtilities : testing::Test {
  // The resources are zipped in memory, but the grey material is read from content/resources below
  // the working directory. If it is not there, value() throws and the test fails in its setup.
  StoryUtilities() {
    AddEngineContent(world.Use<Assets>());
    // The path with ".json" serves twice, as the name of the zip entry and as the end of the
    // file's path, so the two cannot drift apart.
    std::string grey(GrayscaleUtils::GRAYSCALE_MATERIAL_PATH);
    grey += ".json";
    world.Use<Assets>().OpenResourceBytes(WriteZip({{"scenes/Lobby.json", "{}"},
                                                    {"Leaf.json", R"({"name": "Leaf", "active": false})"},
                                                    {grey, ReadFile("content/resources/" + grey).value()}}));
  }
  void Steps(int count) {
    // A step is 0.04 seconds, so Steps(5) passes 0.2 seconds, enough for a wait of 0.1.
    for (int i = 0; i < count; ++i) world.Step(0.04);
  }

  World world;
  const log::Recorder silence;
  log::Errors errors;
  std::string heard;
};

// Traced: 'a' is queued by another thread, which is joined first so that its place is certain. The
// throwing action then queues 'c' behind 'b', and one step runs them all as "abc", so work added
// while the queue is drained still runs in that frame.
TEST_F(StoryUtilities, WorkFromAnyThreadRunsOnceAndInOrder) {
  ThreadTools& tools = world.Use<ThreadTools>();
  const auto say = [this](char letter) { heard += letter; };
  std::jthread([&] { tools.InvokeInMainThread(say, 'a'); }).join();
  tools.InvokeInMainThread([&] {
    tools.InvokeInMainThread(say, 'c');
    throw std::runtime_error("slipped");
  });
  // While the engine is not playing, the action without arguments is dropped and 'x' is never
  // heard, but 'b' comes with an argument and is kept.
  world.isPlaying = false;
  tools.InvokeInMainThread([&] { say('x'); });
  tools.InvokeInMainThread(say, 'b');
  Steps(1);
  EXPECT_EQ(heard, "abc");

  const auto pause = []() -> Routine { co_await Seconds(0.1); };
  // Started while not playing, this routine must neither run nor call its finish, not even after
  // playing resumes below.
  tools.StartRoutine(pause, [&] { say('x'); });
  world.isPlaying = true;
  tools.StartRoutine(pause, [&] { say('d'); });
  EXPECT_EQ(heard, "abc");
  Steps(5);
  EXPECT_EQ(heard, "abcd");
}

// Ten steps are more than the load needs, yet progress is heard just twice, as 0 and 0.9, so an
// unchanged share is not told again and the end is told by the complete event alone.
TEST_F(StoryUtilities, ALoadTellsOfItsStartProgressAndEndOnce) {
  SceneLoadService loads;
  std::vector<float> progress;
  loads.LoadProgressEvent = {[&](float share) { progress.push_back(share); }};
  loads.Initialize(std::make_shared<DefaultSceneLoader>(world));
  loads.LoadStartEvent = {[this] { heard += "start "; }};
  loads.LoadCompleteEvent = {[this] { heard += "end"; }};
  loads.LoadScene(SceneName::Lobby);
  Steps(10);
  EXPECT_THAT(progress, ElementsAre(0, 0.9f));
  EXPECT_EQ(world.ActiveScene().name, "Lobby");
  EXPECT_EQ(std::pair(loads.PreviousScene, loads.CurrentScene), std::pair(SceneName::Main, SceneName::Lobby));

  // A scene that is missing leaves no routine behind, keeps CurrentScene and tells no second
  // start, which is why `heard` still holds one pair at the end.
  loads.LoadScene(SceneName::StartGame);  // which is not there
  Steps(10);
  EXPECT_TRUE(world.routines.Empty());
  EXPECT_EQ(loads.CurrentScene, SceneName::Lobby);
  EXPECT_EQ(heard, "start end");
}

TEST_F(StoryUtilities, ASceneMayBeLoadedAtOnce) {
  DefaultSceneLoader loader(world);
  // The subscriptions are kept in an array because listening lasts only as long as they do. This
  // loader's LoadScene tells no progress, so that word must be absent from the result.
  const Subscription listening[] = {loader.LoadStartEvent.On([this] { heard += "start "; }),
                                    loader.LoadProgressEvent.On([this](float) { heard += "progress "; }),
                                    loader.LoadCompleteEvent.On([this] { heard += world.ActiveScene().name; })};
  loader.LoadScene("Lobby");
  Steps(1);
  EXPECT_EQ(heard, "start Lobby");
}

// The bundle without scenes comes first: it must log one error and be closed again, without
// hindering the next. Of the two scenes in "maps", Attic is the one expected.
TEST_F(StoryUtilities, ABundlesFirstSceneIsLoaded) {
  const TestDataFolder folder;
  WriteFile(folder.path / "AssetBundles/plain", WriteZip({{"Leaf.json", "{}"}}));
  WriteFile(folder.path / "AssetBundles/maps", WriteZip({{"scenes/Attic.json", "{}"}, {"scenes/Barn.json", "{}"}}));
  for (const char* bundle : {"plain", "maps"}) {
    world.Create("Loader").Add<BundleSceneLoader>().BundleName = bundle;
    Steps(2);
  }
  EXPECT_EQ(world.ActiveScene().name, "Attic");
  EXPECT_EQ(world.Use<Assets>().FindBundle("plain"), nullptr);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Bundle is not scene bundle.")));
}

TEST_F(StoryUtilities, ASingletonIsFoundOrMade) {
  // Both are held as Ref because the scene load below destroys one of them. A Ref then turns
  // false, where a plain reference would dangle.
  const Ref lasting = Singleton<ObjectPool>::Instance(world);
  const Ref passing = SceneSingleton<TestSortingExecutor>::Instance(world);
  EXPECT_EQ(passing->Owner().Parent()->name, "[SceneSingletones]");
  world.Use<Scenes>().Load("Lobby");
  Steps(1);
  EXPECT_EQ(&Singleton<ObjectPool>::Instance(world), lasting.Get());
  EXPECT_FALSE(passing);

  const auto& first = world.Create("one").Add<TestSortingExecutor>();
  world.Create("two").Add<TestSortingExecutor>();
  // Asking twice with two candidates gives the first one both times, but the error is expected
  // only once, so the second call must not search and complain again.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(&SceneSingleton<TestSortingExecutor>::Instance(world), &first);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("never be more than 1 singleton")));
}

// Cached with 2 and false, the pool gives two objects and then null. An object counts as free once
// it is inactive, so switching the first off brings that same object back, not a new one.
TEST_F(StoryUtilities, APoolHandsOutWhatIsSwitchedOff) {
  ResourcesCache& cache = world.Use<ResourcesCache>();
  cache.Cache("Leaf", 2, false);
  Object *const first = cache.GetObject("Leaf"), *const second = cache.GetObject("Leaf");
  EXPECT_EQ(second->name, "Clone [1]");
  EXPECT_EQ(cache.GetObject("Leaf"), nullptr);
  first->SetActive(false);
  EXPECT_EQ(cache.GetObject("Leaf"), first);

  // After Destruct nothing is cached under "Leaf", and asking for it six times without Cache gives
  // six clones, numbered from 0 to 5, so this pool grows. The step lets the old objects go before
  // the children are counted.
  cache.Destruct();
  Ref<Object> last;
  for (int i = 0; i < 6; ++i) last = cache.GetObject("Leaf");
  Steps(1);
  EXPECT_EQ(last->name, "Clone [5]");
  EXPECT_EQ(Singleton<ObjectPool>::Instance(world).Owner().ChildCount(), 1u);

  // The template itself is written with "active": false, so this shows that Instantiate switches
  // the copy on.
  EXPECT_TRUE(world.Use<TemplateCache>().Instantiate("Leaf")->IsActive());
  EXPECT_EQ(world.Use<TemplateCache>().Instantiate<Image>("Twig"), nullptr);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Can't find template: Twig")));
}

// The panel's own image has no helper component and gets the Grayscale material. The icon and the
// label carry one, so they change colour instead: the icon to 0.5, the label to its DisabledColor.
// Off comes before on, so the second pass proves that all of it is undone.
TEST_F(StoryUtilities, WhatCannotBeUsedLooksGrey) {
  Object& panel = world.Create("Panel");
  const Image& back = panel.Add<Image>();
  const Button& button = panel.Add<Button>();
  const Image& icon = world.Create("Icon", &panel).Add<Image>();
  icon.Owner().Add<GrayscaleImage>();
  const Text& label = world.Create("Label", &panel).Add<Text>();
  label.Owner().Add<GrayscaleText>().DisabledColor = {0, 0, 1, 1};
  for (const bool on : {false, true}) {
    GrayscaleUtils::SetEnableUI(&panel, on);
    EXPECT_EQ(button.interactable, on);
    EXPECT_EQ(back.material ? back.material->shader : "", on ? "" : "Grayscale");
    EXPECT_EQ(icon.color.r, on ? 1 : 0.5f);
    EXPECT_EQ(icon.material, nullptr);
    EXPECT_EQ(label.color, on ? Color() : Color(0, 0, 1, 1));
    EXPECT_EQ(icon.Owner().Get<GrayscaleImage>()->Interactable(), on);
  }
  GrayscaleUtils::SetMaterial(&panel, GrayscaleUtils::GetGrayscaleMaterial(world));
  EXPECT_TRUE(back.material);
  GrayscaleUtils::SetNoneMaterial(&panel);
  EXPECT_FALSE(back.material);
}

TEST(StoryTextures, ABackgroundIsWhatAllCornersShow) {
  const Pixel red{255, 0, 0, 255}, blue{0, 0, 255, 255};
  // In a picture of 3 by 3, index 4 is the middle and 8 the last corner. With a blue middle all
  // corners are red, so red is cleared. With a blue corner they disagree, and the picture must
  // stay as it is.
  for (const int marked : {4, 8}) {
    const auto picture = TextureUtils::CreateTexture(3, 3, red.ToColor());
    picture->Change()[marked] = blue;
    TextureUtils::RemoveBackGround(*picture);
    EXPECT_EQ(picture->Get(1, 0), marked == 8 ? red : Pixel());
    EXPECT_EQ(picture->Pixels()[marked], blue);
  }
}

TEST(StoryTree, IsWalkedPrunedAndSaved) {
  using Tree = TreeNode<std::string>;
  const auto text = [](const char* word) { return std::make_shared<std::string>(word); };
  const auto walk = [](const Tree::Node& root) {
    std::string words;
    for (const Tree::Node& node : root->Walk()) words += node->Data ? *node->Data : "-";
    return words;
  };
  const Tree::Node root = Tree::New(), a = root->AddChild(text("a"));
  const auto b = text("b");
  a->AddChild(b);
  // The twin shares its list of children with a, so what is added below the twin appears below
  // both: the walk gives "-", then "abcd" twice.
  const Tree::Node twin = root->AddChild(a, true);
  twin->AddChild(text("c"))->AddChild(text("d"));
  EXPECT_NE(twin->ID, a->ID);
  EXPECT_EQ(walk(root), "-abcdabcd");
  // A new string of equal value is another payload, so it is not found, while `b` itself is.
  EXPECT_FALSE(root->HasNode(text("b")));
  EXPECT_THAT(root->FindParents([&](const Tree& node) { return node.Data == b; }), ElementsAre(a, twin));
  EXPECT_EQ(Tree::FromJson(root->ToJson())->ToJson(), root->ToJson());
  EXPECT_EQ(walk(Tree::FromJson(root->ToJson())), walk(root));

  // Nothing matches this payload, so an empty node stands in for both child and parent, and
  // nothing is removed.
  root->RemoveChild(text("b"));
  // The root has no data and matches too, but it stays, as nodes are only taken out of lists of
  // children. With c goes d below it, which leaves "-abab".
  root->RemoveAll([](const Tree& node) { return !node.Data || *node.Data == "c"; });
  EXPECT_EQ(walk(root), "-abab");
  // One removal empties the list that a and its twin share, so b vanishes from both.
  root->RemoveChild(b);
  EXPECT_EQ(walk(root), "-aa");
}

TEST_F(StoryUtilities, SmallHelpers) {
  ActiveModel<int> model;
  const Subscription updates = model.UpdateEvent.On([this](auto value) { heard += value ? '1' : '-'; });
  // Five values give four events: an empty value is told even when it repeats, while the second 1
  // is silent.
  for (const std::optional<int> value : {std::optional<int>(), {}, {1}, {1}, {}}) model.SetValue(value);
  EXPECT_EQ(heard, "--1-");

  const std::vector<std::string> letters{"a", "b", "c"};
  using namespace CollectionExtensions;
  // A range that runs past the end is cut to what is there, so 5 from index 1 gives two letters.
  // The separator follows the last one as well.
  EXPECT_EQ(GetAsSingleString(SafeGetRange(letters, 1, 5), ","), "[2]: (b,c,)");
  EXPECT_TRUE(SafeGetRange(letters, 7, 1).empty());
  SeededRandom random;
  EXPECT_EQ(GetRandom(std::vector<int>(), random), nullptr);
  const std::map<std::string, int> numbers{{"a", 1}};
  // A missing key does not make GetValues throw; only reading its entry does, so values[0] is
  // still usable.
  const auto values = DictionaryExtensions::GetValues(numbers, letters);
  EXPECT_EQ(values[0], 1);
  EXPECT_THROW(values[1], std::out_of_range);
  std::vector<int> one{1, 2, 3, 4, 5, 6}, other = one;
  // Equal seeds must give equal orders, so both lists are shuffled with 7 and compared.
  for (auto* list : {&one, &other}) ListUtils::Shuffle(*list, 7);
  EXPECT_TRUE(one == other && !std::ranges::is_sorted(one));
  EXPECT_EQ(DelegateExtentions::SafeInvoke(std::function<int(int)>(), 3), 0);
  EXPECT_EQ(PathExtensions::AssetPathToResourcePath("Assets/A/Resources/Configs/X.asset"), "Configs/X");
  // Bits 1 and 3 are set, and the higher one is the answer.
  EXPECT_EQ(LayerMaskUtils::GetLayerNumber(0b1010), 3);
  EXPECT_EQ(ShopModel().ItemsWithDiscount.at(4).Price, 25);

  Object &top = world.Create("Top"), &below = world.Create("Below");
  const auto& area = top.Add<PolygonCollider>();
  top.SetPosition({1, 2});
  // Reparent keeps the place in the world, although the new parent stands at (1, 2). Synchronize
  // then moves the child onto the parent, so its local position becomes zero.
  TransformExtensions::Reparent(below, top);
  EXPECT_EQ(below.Position(), Vec3());
  TransformExtensions::Synchronize(below, top);
  EXPECT_EQ(below.LocalPosition(), Vec3());
  // The number is how many parents up the search may go: 0 looks at the object alone, 1 reaches
  // the collider on top.
  EXPECT_EQ(SceneObjectExtensions::FindComponentInHierarchy<Collider>(below, 0), nullptr);
  EXPECT_EQ(SceneObjectExtensions::FindComponentInHierarchy<Collider>(below, 1), &area);
  LayerMaskUtils::SetLayerMask(top, "Hit");
  EXPECT_EQ(area.layer, "Hit");

  const auto& made = SceneObjectUtils::CreateUndestroyableObject(world, ClassInfo::Of<TestSortingExecutor>());
  EXPECT_THAT(made.Owner().name, HasSubstr("TestSortingExecutor"));
  const int now = Utils::TimeUtils::CurrentTimeSec();
  EXPECT_EQ(Utils::TimeUtils::SecondsElapsed(5, 8), 3);
  // The clock may tick between the two readings, hence the tolerance of one second.
  EXPECT_NEAR(Utils::TimeUtils::SecondsElapsed(now - 60), 60, 1);
  for (int i = 0; i < 300; ++i) {
    const Color drawn = ColorUtils::GetRandomColor(random, 0.5f);
    EXPECT_TRUE(drawn.r < 1 && drawn.g < 1 && drawn.b < 1 && drawn.a == 0.5f);
  }
}

}  // namespace
}  // namespace lumora
