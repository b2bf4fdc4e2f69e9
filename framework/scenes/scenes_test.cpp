/*
 * Runs the scene manager in a test project that has one good scene and one broken one. Signals and
 * callbacks write into the same journal, so a test can check their order as one text.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/scenes/scene_manager.h"
#include "framework/testing.h"

namespace lumora {
namespace {

class ScenesModuleTest : public testing::Test {
 protected:
  ScenesModuleTest() {
    auto& signals = *game.project.Get<SignalBus>();
    signals.On<OnSceneStartedLoadingSignal>([this](auto& signal) { journal += "start " + signal.SceneName + "; "; })
        .Forever();
    signals.On<OnSceneLoadedSignal>([this](auto& signal) { journal += "loaded " + signal.SceneName + "; "; }).Forever();
  }
  Callback Note(const char* text) {
    return [this, text] { journal += std::string(text) + "; "; };
  }
  // Map has the child that GetRoot looks for; Broken has a number where the children belong. The
  // member stands before scenes, which is initialized from it.
  TestProject game{{ScenesModule()},
                   {{"scenes/Map.json", R"({"children": [{"name": "SceneContext"}]})"},
                    {"scenes/Broken.json", R"({"children": 1})"}}};
  std::shared_ptr<ISceneManager> scenes = game.project.Get<ISceneManager>();
  std::string journal;
};

TEST_F(ScenesModuleTest, TellWhenTheyAreLoaded) {
  EXPECT_EQ(scenes->GetRoot(), nullptr);
  scenes->Load("Map", LoadMode::Single, Note("first"));
  scenes->Load("Map", LoadMode::Single, Note("second"));
  // Load only starts the work: nothing is called back before the world steps.
  EXPECT_EQ(journal, "start Map; start Map; ");
  game.Steps(2);
  // The callback of a request comes before the loaded signal, and the first request is answered
  // first.
  EXPECT_EQ(journal, "start Map; start Map; first; loaded Map; second; loaded Map; ");
  EXPECT_EQ(scenes->GetRoot()->name, "SceneContext");
  // Both loads ended, but Finish marks the first entry of a name each time, so index 1 still says
  // False.
  EXPECT_THAT(
      game.world.Use<SceneHistory>().GetHistory(),
      testing::EndsWith("Index: 0; Finish loading: True; Async: False;\n"
                        "Scene name: Map; Start load time: 0.0; Index: 1; Finish loading: False; Async: False;\n"));
}

TEST_F(ScenesModuleTest, AnAsynchronousLoadAnswersByItself) {
  scenes->LoadAsync("Map", LoadMode::Single, Note("async"));
  game.Steps(2);
  // The other way round than with Load: the signal comes first, the callback after it.
  EXPECT_EQ(journal, "start Map; loaded Map; async; ");
}

TEST_F(ScenesModuleTest, HearOfScenesThatOthersLoad) {
  game.project.Get<ISceneLoader>()->LoadScene("Map", LoadMode::Single);
  game.Steps(1);
  // There is no start signal because the manager was bypassed, but its subscription still sets the
  // root.
  EXPECT_EQ(journal, "loaded Map; ");
  EXPECT_NE(scenes->GetRoot(), nullptr);
}

TEST_F(ScenesModuleTest, AnUnknownSceneIsOnlyLogged) {
  scenes->Load("Moon", LoadMode::Single, Note("never"));
  game.Steps(2);
  EXPECT_EQ(journal, "");
  // The one error comes from the name check in Start.
  EXPECT_EQ(game.errors.size(), 1u);
}

TEST_F(ScenesModuleTest, NobodyIsCalledBackForASceneThatIsBroken) {
  scenes->Load("Broken", LoadMode::Single, Note("never"));
  scenes->LoadAsync("Broken", LoadMode::Single, Note("nor this"));
  game.Steps(3);
  // The name is valid, so both loads are announced; the failure shows only later, with one error
  // for each load.
  EXPECT_EQ(journal, "start Broken; start Broken; ");
  EXPECT_EQ(game.errors.size(), 2u);
}

}  // namespace
}  // namespace lumora
