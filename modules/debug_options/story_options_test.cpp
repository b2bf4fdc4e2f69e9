/*
 * Runs the story options against a small story that is played for real: one chapter with six
 * missions that all hang on its start. The fixture starts the story, then makes the options, and
 * the tests work through the debug panel as a user would, reading, writing and running options by
 * category and name. They cover the order of the missions, the start of a chosen one, and the hold
 * on the map.
 */
#include "modules/debug_options/story_options.h"

#include <gmock/gmock.h>

#include "base/text.h"
#include "story/map/camera/camera_controller.h"
#include "story/testing.h"
#include "story/ui/dialog/dialog_view.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// A garden with missions side by side.
std::vector<ZipFile> Garden() {
  std::vector<ZipFile> files;
  std::string missions, connections;
  // Chosen for the sorting: 10 stands before 9, one title has a second number, one is empty, and
  // one comes twice.
  for (const auto& [id, title] : {std::pair("a", "Mission 10"),
                                  {"b", "The end"},
                                  {"c", "Mission 9 of 100"},
                                  {"d", ""},
                                  {"e", "Mission 1"},
                                  {"f", "The end"}}) {
    files.push_back(MissionFile(id, R"("Mission Type": "ManualActivation", "Title": ")" + std::string(title) + '"', "",
                                R"(["mission.Start", "done.In On Complete"])"));
    missions += (missions.empty() ? "" : ",") + MacroUse(id);
    // Each mission is connected directly to the chapter's start, so none waits for another.
    connections += (connections.empty() ? "" : ",") + Compose(R"(["mission.Start", "{0}.In"])", {id});
  }
  files.push_back(ChapterFile("garden", "Garden", missions, connections));
  files.push_back(GraphFile("MainStory", R"({"id": "start", "class": "EventStartNode"},)" + MacroUse("garden"),
                            R"(["start.Start", "garden.In"])"));
  return files;
}

struct StoryOptionsTest : testing::Test {
  StoryOptionsTest() {
    story.Play();
    options = story.game->project.Make<StoryOptions>();
    options->Initialize();
  }
  std::string Read(const char* option) const { return panel().Read("Story Builder", option); }
  DebugOptions& panel() const { return story.game->world.Use<DebugOptions>(); }

  // Declared before options, so it is destroyed after them.
  TestStory story{Garden()};
  std::shared_ptr<StoryOptions> options;
};

TEST_F(StoryOptionsTest, MissionsStandInTheOrderOfTheirNumbersAndThoseWithoutGoLast) {
  EXPECT_EQ(Read("Chapter"), "garden");
  // The three without a number keep the order b, d, f. The untitled one is shown by its id, and
  // the second "The end" has its id added, since the name was taken.
  EXPECT_THAT(panel().Find("Story Builder", "Mission")->choices(),
              ElementsAre("Mission 1", "Mission 9 of 100", "Mission 10", "The end", "d", "The end f"));
  EXPECT_EQ(Read("Mission"), "Mission 1");
}

TEST_F(StoryOptionsTest, TheChosenMissionStarts) {
  // Reading the chapter fills the list of missions, without which there would be nothing to choose
  // from.
  Read("Chapter");
  story.News();
  panel().SetVisible(true);
  // This name belongs to b alone, as the later mission is listed as "The end f".
  panel().Write("Story Builder", "Mission", "The end");
  panel().Run("Story Builder", "PlayMission");
  EXPECT_FALSE(panel().IsVisible());
  story.Wait();
  EXPECT_THAT(story.News(), testing::HasSubstr("+b =b"));
}

TEST_F(StoryOptionsTest, TheMapHoldsStillUnderThePanel) {
  World& world = story.game->world;
  auto& camera = *world.First<CameraController>();
  auto& dialog = world.Create("Dialog").Add<DialogView>();
  dialog.Owner().SetActive(false);  // between two dialogs
  camera.mouseZoomStep = 0.5f;
  // The second round shows that the step was really restored, and that holding again does not lose
  // it.
  for (int times = 0; times < 2; ++times) {
    panel().SetVisible(true);
    EXPECT_EQ(camera.mouseZoomStep, 0);
    EXPECT_TRUE(dialog.LockInput);
    panel().SetVisible(false);
    EXPECT_EQ(camera.mouseZoomStep, 0.5f);
    EXPECT_FALSE(dialog.LockInput);
  }
}

}  // namespace
}  // namespace lumora
