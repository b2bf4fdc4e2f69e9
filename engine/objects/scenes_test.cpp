/*
 * These tests run a real World one step at a time and compare what happened with a shared list of
 * events, which the sample service, component and installer write to. The fixture serves three
 * small scenes from a zip in memory. "Game" has boards that need a Level, so passing or leaving
 * out BindLevel decides whether its injection succeeds.
 */
#include "engine/objects/scenes.h"

#include <gmock/gmock.h>

#include "base/log.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

// Global because the samples are made by the world and have no way to the fixture, whose
// constructor clears what an earlier test left.
std::vector<std::string> events;

struct Level {
  int number = 0;
};
struct Music : IInitializable, IDisposable {
  Music() { events.push_back("music made"); }
  void Initialize() override { events.push_back("music starts"); }
  void Dispose() override { events.push_back("music ends"); }
};

struct Board : Component {
  std::shared_ptr<Level> level;
  void Inject(Injector& needs) override {
    needs(level);
    events.push_back(Owner().name + " injected");
  }
  // Reads through level, so it relies on injection coming before Created; the 7 in the expected
  // text shows that the bound value arrived.
  void Created() override { events.push_back(Owner().name + " created for level " + std::to_string(level->number)); }
  void Destroyed() override { events.push_back(Owner().name + " destroyed"); }
};

struct BoardInstaller : SceneInstaller {
  Ref<Board> board;
  void Describe(Fields& fields) override { fields("board", board); }
  void InstallBindings(Container& scene) override {
    // The reference from the document must be resolved by now: "Board/Chips" gives the board on
    // Chips, hence "installs for Chips".
    events.push_back("installs for " + board->Owner().name);
    scene.Bind<Music>().ToSelf().Eager();
    // Both interfaces lead to the same Music, which is why "music made" is expected once although
    // three bindings exist.
    scene.Bind<IInitializable>().From<Music>(scene);
    scene.Bind<IDisposable>().From<Music>(scene);
  }
};

struct ScenesTest : ::testing::Test {
  ScenesTest() {
    events.clear();
    log::SetPrinting(false);
    assets.classes.Add<Board>();
    assets.classes.Add<BoardInstaller>();
    // "Bord" in the last scene is a class that nobody added, so that document is found but fails
    // while it is read.
    assets.OpenResourceBytes(
        WriteZip({{"scenes/Map.json", R"({"children": [{"name": "Map"}]})"},
                  {"scenes/Game.json", R"({
        "installers": [{"class": "BoardInstaller", "board": "Board/Chips"}],
        "children": [{"name": "Board", "components": [{"class": "Board"}],
                      "children": [{"name": "Chips", "components": [{"class": "Board"}]}]}]})"},
                  {"scenes/Broken.json", R"({"children": [{"components": [{"class": "Bord"}]}]})"}}));
  }
  ~ScenesTest() override { log::SetPrinting(true); }
  static void BindLevel(Container& scene) { scene.Bind<Level>().Value({7}); }

  World world;
  // These references need the world, so they must be declared after it.
  Assets& assets = world.Use<Assets>();
  Scenes& scenes = world.Use<Scenes>();
  std::vector<std::string> errors;
  // Declared after errors, so it is destroyed first and cannot write to a vector that is gone.
  Subscription listening = log::OnMainThread([this](const log::Line& line) { errors.push_back(line.text); });
};

TEST_F(ScenesTest, EverythingHappensInOrder) {
  const Subscription hearing =
      scenes.loaded.On([](const std::string& name, LoadMode) { events.push_back(name + " loaded"); });
  const auto load = scenes.Load("Game", LoadMode::Single, BindLevel);
  // Load has only queued the request; the step below does the work.
  EXPECT_THAT(events, IsEmpty());
  world.Step(0.02);
  EXPECT_TRUE(load->isDone);
  EXPECT_THAT(events,
              ElementsAre("installs for Chips", "music made", "Board injected", "Chips injected",
                          "Board created for level 7", "Chips created for level 7", "music starts", "Game loaded"));
  EXPECT_TRUE(world.Find("/SceneContext"));
  EXPECT_TRUE(world.Find("/Board/Chips"));
  EXPECT_EQ(scenes.ActiveName(), "Game");

  events.clear();
  // Placed in the persistent scene, which a single load leaves alone, so the same object must
  // still be found afterwards.
  Object& manager = world.Create("Manager", world.PersistentScene().top.get());
  scenes.Load("Map");
  // The old scene is still whole between the request and the step.
  EXPECT_TRUE(world.Find("Board"));
  world.Step(0.02);
  EXPECT_THAT(events, ElementsAre("Board destroyed", "Chips destroyed", "music ends", "Map loaded"));
  EXPECT_FALSE(world.Find("Board"));
  EXPECT_EQ(world.Find("Manager"), &manager);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(ScenesTest, AnAdditiveSceneComesAndGoesBesideTheOthers) {
  scenes.Load("Map");
  scenes.Load("Game", LoadMode::Additive, BindLevel);
  // One step takes both loads, in order. The additive one does not touch the active scene, so
  // "Map" keeps that role.
  world.Step(0.02);
  EXPECT_EQ(scenes.ActiveName(), "Map");
  EXPECT_TRUE(world.Find("Board"));
  scenes.Unload("Game");
  world.Step(0.02);
  EXPECT_FALSE(world.Find("Board"));
  // Only the persistent scene and "Map" are left, so Step refuses.
  scenes.Unload("Map");
  world.Step(0.02);
  EXPECT_TRUE(world.Find("/Map")) << "the last scene stays";
}

TEST_F(ScenesTest, ALoadCanBeHeldBack) {
  scenes.Load("Map");
  world.Step(0.02);
  const auto load = scenes.LoadAsync("Game", LoadMode::Single, BindLevel);
  // Must be set before the step, since a load that becomes ready is activated in that same step if
  // it may be.
  load->mayActivate = false;
  world.Step(0.02);
  EXPECT_TRUE(load->isReady);
  EXPECT_FALSE(load->isDone);
  EXPECT_EQ(scenes.ActiveName(), "Map");
  load->mayActivate = true;
  world.Step(0.02);
  EXPECT_TRUE(load->isDone);
  EXPECT_EQ(scenes.ActiveName(), "Game");
}

TEST_F(ScenesTest, ABrokenOrMissingSceneLeavesTheOldOne) {
  scenes.Load("Map");
  world.Step(0.02);
  // CanLoad only asks whether somebody holds the document, not whether it can be read.
  EXPECT_TRUE(scenes.CanLoad("Broken"));
  EXPECT_FALSE(scenes.CanLoad("Moon"));
  for (const char* name : {"Broken", "Moon"}) {
    const auto load = scenes.Load(name);
    world.Step(0.02);
    // Reading fails before Activate is reached, and that is where a single load would remove
    // "Map".
    EXPECT_TRUE(load->isDone && load->failed);
    EXPECT_THAT(errors.back(), HasSubstr("Cannot load the scene " + std::string(name)));
  }
  EXPECT_TRUE(world.Find("/Map"));
}

TEST_F(ScenesTest, AnObjectWithoutItsServicesStaysOff) {
  // No BindLevel here, so neither board can get its Level.
  scenes.Load("Game");
  world.Step(0.02);
  ASSERT_FALSE(errors.empty());
  EXPECT_THAT(errors[0], HasSubstr("nothing is bound to"));
  EXPECT_FALSE(world.Find("Board"));
  EXPECT_TRUE(world.Find("SceneContext"));

  events.clear();
  // Find above does not see the object while it is off, but it is still in the scene and can be
  // reached from the top. Its board was destroyed when the injection failed, so switching it on
  // brings no event.
  world.ActiveScene().top->FindChild("Board")->SetActive(true);
  EXPECT_THAT(events, IsEmpty()) << "nothing wakes without its services";
}

TEST_F(ScenesTest, AServiceThatCannotBeBuiltDoesNotHoldUpTheOthers) {
  scenes.Load("Game", LoadMode::Single, [](Container& scene) {
    BindLevel(scene);
    // Nothing is bound under "missing", so building this one fails and gives the single error;
    // Music is still built and started.
    scene.Bind<int>().From<int>(scene, "missing").Eager();
  });
  world.Step(0.02);
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_EQ(events.back(), "music starts");
}

TEST_F(ScenesTest, OneThatIsMissedMayComeFromABundleAndUseItsTemplates) {
  Scenes& loader = world.Use<Scenes>();
  const Subscription opening = loader.missed.On([this](std::string_view name) {
    if (name != "Attic") return;
    assets.OpenBundle("house", WriteZip({{"scenes/Attic.json", R"({"children": [{"template": "Chest"}]})"},
                                         {"Chest.json", R"({"name": "Chest"})"}}));
  });
  EXPECT_FALSE(loader.CanLoad("Cellar"));
  loader.LoadAsync("Attic");
  // Several steps, since the load waits until the bundle's preparation has called back. "Chest"
  // lies in the same bundle, so finding it also shows that Read used the sources of the holder.
  for (int i = 0; i < 3; ++i) world.Step(0.02);
  EXPECT_NE(world.Find("Chest"), nullptr);
}

}  // namespace
}  // namespace lumora
