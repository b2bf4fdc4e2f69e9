#include "modules/coming_soon/coming_soon.h"

#include <cctype>

#include "framework/module_frame/bindings.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "modules/level_map/testing.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary ComingSoonModule();

namespace {

class ComingSoon : public ShellTest {
 protected:
  void Start(const std::string& popup) {
    ShellTest::Start(
        {{"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}},
        {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
         {"coming_soon_module",
          {{"ComingSoonPopupsConfig.json", R"({"class": "PopupsConfigInstaller", "PopupsConfig": {"Config": [
              {"popupId": "ComingSoonPopup", "templatePath": "ComingSoonPopup"}]}})"},
           {"ComingSoonPopup.json", popup}}}},
        ComingSoonModule(), {ViewsModule()});
    project->Rebind<ITasksManager>().Instance(story);
    project->Get<PreloaderCommandSequence>()->ExecuteCommands();
    Step(10);
    soon = project->Get<IComingSoonViewManager>();
  }
  void Ask(char name) {
    soon->Show([this, name] { heard += name; }, [this, name] { heard += static_cast<char>(std::toupper(name)); });
    Step(20);
  }
  void CloseIt() {
    project->Get<IPopupViewManager>()->CurrentOpenedPopup()->Close();
    Step(20);
  }

  struct Story : PlaceholderTasksManager {
    int CompletedChaptersAmount() override { return chapters - 1; }
    bool AllTasksCompleted() override { return isOver; }
    bool AllChaptersCompleted() override { return isOver; }
    int chapters = 3;
    bool isOver = false;
  };
  const std::shared_ptr<Story> story = std::make_shared<Story>();
  std::shared_ptr<IComingSoonViewManager> soon;
  std::string heard;  // a letter when a caller's popup has opened, a capital when it has closed
};

TEST_F(ComingSoon, OnePopupAnswersAllThatAskBeforeItCloses) {
  Start(R"({"components": [{"class": "ComingSoonPopupView"}]})");
  soon->Show();
  soon->Show([] { throw std::runtime_error("gone"); }, [this] { heard += '!'; });
  Ask('a');
  Ask('b');
  EXPECT_EQ(heard, "ab");
  CloseIt();
  EXPECT_EQ(heard, "ab!AB");
  EXPECT_FALSE(project->Get<IPopupViewManager>()->IsPopups());
  Ask('c');
  CloseIt();
  EXPECT_EQ(heard, "ab!ABcC");
}

TEST_F(ComingSoon, TheStorysEndIsToldOnceUntilAnotherChapterHasEnded) {
  Start(R"({"components": [{"class": "ComingSoonPopupView"}]})");
  const auto isTold = [&] {
    for (int updates = 0; updates < 3; ++updates) project->Get<SignalBus>()->Fire(OnTasksManagerUpdateSignal{});
    Step(20);
    const bool isOpen = project->Get<IPopupViewManager>()->IsPopups();
    if (isOpen) CloseIt();
    return isOpen;
  };
  EXPECT_FALSE(isTold());
  story->isOver = true;
  EXPECT_TRUE(isTold());
  EXPECT_FALSE(isTold());
  story->chapters = 4, story->isOver = false;
  EXPECT_FALSE(isTold());
  story->isOver = true;
  EXPECT_TRUE(isTold());
  EXPECT_FALSE(isTold());
}

TEST_F(ComingSoon, NobodyWaitsForAPopupThatCannotOpen) {
  Start(R"({})");
  Ask('a');
  Ask('b');
  EXPECT_EQ(heard, "AB");
}

TEST_F(ComingSoon, KnowsWhetherLevelsAreLeft) {
  struct AtLevel : FewLevelsManager {
    using FewLevelsManager::FewLevelsManager;
    Level GetCurrentLevel() override { return all.levels[won.size()]; }
  };
  Start(R"({"components": [{"class": "ComingSoonPopupView"}]})");
  FewLevels levels(2);
  const auto manager = std::make_shared<AtLevel>(levels);
  project->Rebind<ILevelManager>().Instance(manager);
  const auto container = project->Get<Container>("ComingSoonContainer");
  EXPECT_FALSE(container->Get<ComingSoonManager>()->IsAvailable());
  manager->won = {1};
  EXPECT_TRUE(container->Get<ComingSoonManager>()->IsAvailable());
}

}  // namespace
}  // namespace lumora
