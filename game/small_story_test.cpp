#include "engine/objects/scenes.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/story.h"
#include "game/story_testing.h"
#include "modules/mini_games/ready_callout.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/map/camera/camera_manager.h"
#include "story/test_map.h"
#include "story/testing.h"

namespace lumora {
namespace {

// The whole game with a tiny story on the tests' map: an opening and a tap, then a chapter on another map.
class SmallStory : public OwnStoryTest {
 protected:
  SmallStory() {
    const std::string plain = R"(["mission.Start", "done.In On Complete"])";
    const auto tap = [&](const std::string& id) {
      return MissionFile(id, R"("Mission Type": "ManualActivation")",
                         R"({"id": "free", "class": "ResourcePackModelNode"})",
                         plain + R"(, ["free.ResourceModel", "mission.Resources"])");
    };
    Ship({GraphFile("MainStory",
                    R"({"id": "start", "class": "EventStartNode"},)" + MacroUse("one") + ',' + MacroUse("two"),
                    R"(["start.Start", "one.In"], ["one.Out", "two.In"])"),
          ChapterFile(
              "one", "Region01Scene", MacroUse("hello") + ',' + MacroUse("knock"),
              R"(["mission.Start", "hello.In"], ["hello.Out", "knock.In"], ["knock.Out", "done.In On Complete"])"),
          ChapterFile("two", "Region02Scene", MacroUse("wave") + ',' + MacroUse("bow"),
                      R"(["mission.Start", "wave.In"], ["wave.Out", "bow.In"], ["bow.Out", "done.In On Complete"])"),
          MissionFile("hello", "", "", plain), tap("knock"), tap("wave"), MissionFile("bow", "", "", plain)});
  }

  void Start() {
    Kill();
    Launch();
    Get<SignalBus>()
        ->On<OnMissionCompletedSignal>([this](const auto& signal) { completed += signal.CommonModel->UID() + ' '; })
        .Forever();
    Get<SignalBus>()->On<OnMapEnteredSignal>([this](const auto&) { ++entered; }).Forever();
    while (!Get<IServices>()->IsInitialized && game->world.clock.real < 30) Wait(0.1);
    Wait(1);
  }
  void ClosePopup() {  // and those that wait behind it, such as the welcome
    do {
      ASSERT_NE(Get<IPopupViewManager>()->CurrentOpenedPopup(), nullptr);
      Get<IPopupViewManager>()->CurrentOpenedPopup()->Close();
      Wait(1);
    } while (IsCovered());
  }
  void Wait(double seconds) {
    for (; seconds > 0; seconds -= 0.05) game->world.Step(0.05);
  }
  template <class Signal>
  void After(const Signal& signal) {
    Get<SignalBus>()->Fire(signal);
    Wait(7);
  }
  std::string Scene() { return game->world.Use<Scenes>().ActiveName(); }
  bool IsCovered() { return Get<IPopupViewManager>()->IsPopups(); }
  int Stars() { return Get<IInventoryManager>()->AmountOf(QVInventoryItemsGenerated::Star_Id); }

  std::string completed;
  int entered = 0;  // the map
};

TEST_F(SmallStory, ThePreloaderLeadsToTheMapWhoseChapterBeginsOnceTheWelcomeIsClosed) {
  Start();
  ASSERT_EQ(Scene(), "Region01Scene");
  EXPECT_NE(Get<IServices>()->World->GetMapObjectById("chair"), nullptr);
  EXPECT_EQ(completed, "");
  ClosePopup();
  EXPECT_EQ(completed, "hello ");
  EXPECT_FALSE(IsCovered());
}

TEST_F(SmallStory, ALevelPaysAStarOnceAndLeadsBackToTheMapAsItWas) {
  Start();
  ClosePopup();
  const int before = Stars();
  const Level first = Get<ILevelManager>()->GetCurrentLevel();
  for (const char* room : {"pantry", "garden"}) {
    Get<IServices>()->World->GetGroupById(room)->FadeGroup(room == std::string("garden"));
    After(LevelStartRequestSignal{first});
    EXPECT_EQ(game->world.First<IsometricWorld>(), nullptr);
    while (IsCovered() && !HasFailure() && game->world.clock.real < 100) ClosePopup();  // the tutorial
    Get<ILevelManager>()->CompleteLevel(first);
    After(GameFieldExitFlowParametrizedSignal{{1, false, first}});

    ASSERT_EQ(Scene(), "Region01Scene");
    EXPECT_FALSE(IsCovered());
    EXPECT_EQ(Stars(), before + 1);
    EXPECT_NE(Get<IServices>()->World->GetMapObjectById("barrel"), nullptr) << "the pantry is still open";
  }
  EXPECT_EQ(completed, "hello ");
  EXPECT_EQ(game->world.All<VarovUvazedeScriptController>().size(), 1u);
}

TEST_F(SmallStory, OthersHearOfTheMapOnceItsOpeningIsOverAndAtEachReturn) {
  Start();
  EXPECT_EQ(entered, 0);
  Start();
  EXPECT_EQ(entered, 0) << "the opening is still to come";
  ClosePopup();
  EXPECT_EQ(entered, 1);

  const Level level = Get<ILevelManager>()->GetCurrentLevel();
  After(LevelStartRequestSignal{level});
  EXPECT_EQ(entered, 1);
  After(GameFieldExitFlowParametrizedSignal{{1, false, level}});
  EXPECT_EQ(entered, 2);
  After(StartMissionSignal{"knock"});
  EXPECT_EQ(entered, 3) << "the next chapter's";
  Start();
  EXPECT_EQ(entered, 4);
}

TEST_F(SmallStory, TheNextChapterComesBehindALoadingScreenAndIsThereAfterARestart) {
  Start();
  ClosePopup();
  Get<SignalBus>()->Fire(StartMissionSignal{"knock"});
  Wait(0.5);
  EXPECT_TRUE(IsCovered());
  Wait(7);
  EXPECT_EQ(Scene(), "Region02Scene");
  EXPECT_FALSE(IsCovered());

  After(LevelStartRequestSignal{Get<ILevelManager>()->GetCurrentLevel()});
  EXPECT_NE(Scene(), "Region02Scene") << "the last screen's command has run again";

  Start();
  EXPECT_EQ(Scene(), "Region02Scene");
  ClosePopup();
  After(StartMissionSignal{"wave"});
  EXPECT_EQ(completed, "hello knock one wave bow two ");
}

TEST_F(SmallStory, AMissionThatStartsByItselfWaitsForTheMiniGameBeforeIt) {
  Start();
  ClosePopup();
  After(StartMissionSignal{"knock"});
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::ShellGame_Id, 1}, "");
  After(StartMissionSignal{"wave"});
  ASSERT_EQ(Scene(), "ShellGame");
  EXPECT_EQ(completed, "hello knock one wave ");

  game->world.First<ReadyCallout>()->Close();
  game->world.ActiveScene().container->Get<IMiniGame>()->Finished.Fire(Get<IMiniGameInfo>(), true);
  Wait(1);
  ASSERT_TRUE(IsCovered());
  Get<IPopupViewManager>()->CurrentOpenedPopup()->Close();
  Wait(12);
  EXPECT_EQ(Scene(), "Region02Scene");
  EXPECT_EQ(completed, "hello knock one wave bow two ");
}

TEST_F(SmallStory, ATicketLeadsToItsGameUntilThatHasBegunEvenBehindTheStorysEnd) {
  Start();
  ClosePopup();
  After(StartMissionSignal{"knock"});
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::ShellGame_Id, 1}, "");
  After(StartMissionSignal{"wave"});
  for (const char* before :
       {"hello knock one wave ", "hello knock one wave bow two ", "hello knock one wave bow two two "}) {
    EXPECT_EQ(Scene(), "ShellGame");
    EXPECT_EQ(completed, before);
    Start();
    ClosePopup();
    Wait(7);
  }
  EXPECT_EQ(Scene(), "ShellGame");
  game->world.First<ReadyCallout>()->Close();
  Wait(1);
  Start();
  ClosePopup();
  Wait(7);
  EXPECT_EQ(Scene(), "Region02Scene");
}

}  // namespace
}  // namespace lumora
