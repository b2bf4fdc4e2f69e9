#include "base/files.h"
#include "engine/objects/scenes.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/story.h"
#include "game/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/testing.h"
#include "story/world/camera/camera_manager.h"
#include "story/world/test_map.h"

namespace lumora {
namespace {

// The whole game with a tiny story on the tests' map: an opening and a tap, then a chapter on another map.
class Tale : public GameTest {
 protected:
  Tale() {
    TestMapScene map;
    map.AddEntryPoint();
    const std::string plain = R"(["mission.Start", "done.In On Complete"])";
    const auto tap = [&](const std::string& id) {
      return MissionFile(id, R"("Mission Type": "ManualActivation")",
                         R"({"id": "free", "class": "ResourcePackModelNode"})",
                         plain + R"(, ["free.ResourceModel", "mission.Resources"])");
    };
    std::vector<ZipFile> files = {
        GraphFile("MainStory",
                  R"({"id": "start", "class": "EventStartNode"},)" + MacroUse("one") + ',' + MacroUse("two"),
                  R"(["start.Start", "one.In"], ["one.Out", "two.In"])"),
        ChapterFile(
            "one", "Region01Scene", MacroUse("hello") + ',' + MacroUse("knock"),
            R"(["mission.Start", "hello.In"], ["hello.Out", "knock.In"], ["knock.Out", "done.In On Complete"])"),
        ChapterFile("two", "Region02Scene", MacroUse("wave"),
                    R"(["mission.Start", "wave.In"], ["wave.Out", "done.In On Complete"])"),
        MissionFile("hello", "", "", plain),
        tap("knock"),
        tap("wave"),
        {"scenes/Region01Scene.json", map.scene.Write()},
        {"scenes/Region02Scene.json", map.scene.Write()}};
    for (const ZipFile& file : map.files)
      if (!file.name.starts_with("Configs/") && file.name != "QVSettings.json") files.push_back(file);
    ShipAlso(std::move(files));
  }

  // As built-in resources, in place of those of their names.
  void ShipAlso(std::vector<ZipFile> files) {
    Device& device = Device::Current();
    std::string error;
    const auto built = ZipReader::Open(device.shippedFiles / "resources", error);
    for (const std::string& name : built->Names())
      if (!std::ranges::count(files, name, &ZipFile::name)) files.push_back({name, *built->Read(name), false});
    const std::filesystem::path folder = device.persistentData / "content";
    WriteFile(folder / "resources", WriteZip(files));
    for (const auto& entry : std::filesystem::directory_iterator(std::exchange(device.shippedFiles, folder)))
      if (entry.path().filename() != "resources") create_symlink(entry, folder / entry.path().filename());
  }

  void Start() {
    game.reset();
    Launch(GameModules(), "tale");
    Get<SignalBus>()
        ->On<OnMissionCompletedSignal>([this](const auto& signal) { completed += signal.CommonModel->UID() + ' '; })
        .Forever();
    while (!Get<IServices>()->IsInitialized && game->world.clock.real < 30) Wait(0.1);
    Wait(1);
  }
  void ClosePopup() {
    ASSERT_NE(Get<IPopupViewManager>()->CurrentOpenedPopup(), nullptr);
    Get<IPopupViewManager>()->CurrentOpenedPopup()->Close();
    Wait(1);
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
};

TEST_F(Tale, ThePreloaderLeadsToTheMapWhoseChapterBeginsOnceTheWelcomeIsClosed) {
  Start();
  ASSERT_EQ(Scene(), "Region01Scene");
  EXPECT_NE(Get<IServices>()->World->GetMapObjectById("chair"), nullptr);
  EXPECT_EQ(completed, "");
  ClosePopup();
  EXPECT_EQ(completed, "hello ");
  EXPECT_FALSE(IsCovered());
}

TEST_F(Tale, ALevelPaysAStarOnceAndLeadsBackToTheMapAsItWas) {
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

TEST_F(Tale, TheNextChapterComesBehindALoadingScreenAndIsThereAfterARestart) {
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
  EXPECT_EQ(completed, "hello knock one wave two ");
}

}  // namespace
}  // namespace lumora
