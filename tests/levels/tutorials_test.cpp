#include "engine/assets/assets.h"
#include "engine/draw/camera.h"
#include "engine/services/signals.h"
#include "engine/video/video.h"
#include "framework/module_frame/bindings.h"
#include "modules/gameplay_tutorials/tutorial_demo.h"
#include "modules/gameplay_tutorials/tutorial_manager.h"
#include "modules/gameplay_tutorials/tutorial_popup.h"
#include "puzzle/level/document.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/match3_controller.h"
#include "tests/players/testing.h"

namespace lumora {
namespace {

class Tutorials : public OnMapTest {
 protected:
  Tutorials() {
    player->Tap("Level 1");
    player->Tap("Got it!");
    player->SeeNoPopup();
    player->Wait(3);
  }

  void Show(const std::string& goals, const std::string& board) {
    PopupOpener popups;
    const auto module = game->world.PersistentScene().container->Child();
    LoadFrom(*module, "ondrelle_gameplay_tutorial");
    module->Inject(popups);
    const auto level =
        puzzle::ReadAnyLevel(Json::Parse(R"({"name": "Demo", "seed": 1, "moves": 1, "colours": ["Red"], "goals": )" +
                                         goals + R"(, "board": )" + board + "}"));
    popups.Open<OndrelleGameplayTutorialPopupView>(
        {.Clip = game->world.Use<Assets>().Load<VideoClip>("clips/groups"),
         .Field = level,
         .Actions = {std::make_shared<puzzle::ChipClickAction>(Vec2Int{0, 0})}});
    player->SeePopup(OndrelleGameplayTutorialPopupView::PopupId);
  }
};

TEST_F(Tutorials, AllPlayThroughAndLeaveNothingBehind) {
  const std::string board = player->LookAtBoard();
  const size_t objects = game->world.All<Component>(Include::Inactive).size();
  int signals = 0;
  const Subscription listening = Get<SignalBus>()->On<OnLevelMovesChangedSignal>([&](const auto&) { ++signals; });
  for (const LevelTutorialMatch& tutorial : Get<LevelTutorialMatches>()->Tutorials) {
    SCOPED_TRACE(tutorial.TutorialData.Title);
    Get<IGameplayTutorialsManager>()->TryToShowTutorial(tutorial.LevelNumber);
    player->See(tutorial.TutorialData.Title);
    player->WatchTutorial(1);
    player->Tap("Got it!");
    for (int seconds = 0; seconds < 9 && game->world.First<TutorialDemo>(); ++seconds) player->Wait(1);
  }
  EXPECT_EQ(game->world.All<Component>(Include::Inactive).size(), objects);
  EXPECT_EQ(player->LookAtBoard(), board);
  EXPECT_EQ(signals, 0);
}

// Who taps "Got it!" cuts the script short behind any of its actions. The board comes to rest before it goes, but
// something may still fly above it.
TEST_F(Tutorials, CanBeClosedDuringAnyAction) {
  Assets& assets = game->world.Use<Assets>();
  const auto bundle = assets.OpenBundle(Device::Current().shippedFiles / "AssetBundles/ondrelle_gameplay_tutorial");
  const auto stage = bundle->Load<Template>("Demo");
  std::vector<Ref<TutorialDemo>> demos;
  for (const LevelTutorialMatch& tutorial : Get<LevelTutorialMatches>()->Tutorials) {
    const auto read = [&](const std::string& name) {
      return Json::Parse(assets.Load<TextScriptableObject>(name)->Text);
    };
    for (auto actions = puzzle::ReadActions(read(tutorial.TutorialData.actions)); !actions.empty(); actions.pop_back())
      demos.push_back(TutorialDemo::Begin(*game->world.PersistentScene().container, *stage,
                                          puzzle::ReadLevel(read(tutorial.TutorialData.levelJson)), actions));
  }
  for (const Ref<TutorialDemo>& demo : demos) {
    player->Until([&] { return demo->Passes() > 0 ? "" : "a tutorial's board does not get through its script"; });
    demo->isPlayingTutorial = false;
  }
  player->Until([&] { return game->world.First<TutorialDemo>() ? "a tutorial's board stays" : ""; });
}

TEST_F(Tutorials, ThatWinOrLoseTheirOwnLevelDoNotEndThePlayers) {
  for (const char* goals : {R"({"Red": 2})", R"({"Red": 99})"}) {
    Show(goals, R"(["oo", "oo"])");
    player->WatchTutorial(2);
    player->Tap("Got it!");
    player->Wait(5);
    player->SeeNoPopup();
    EXPECT_EQ(game->world.Find("Field/Cells")->LocalScale().x, 1);
  }
  player->Play(Player::Skill::Attentive, 1);
  player->SeeMovesLeft(11);
}

TEST_F(Tutorials, FitTheirCameraToTheBoardAndEndWithTheLevel) {
  Show(R"({"Red": 99})", R"(["oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo"])");
  const Camera& camera = *game->world.First<TutorialDemo>()->Owner().InChildren<Camera>();
  EXPECT_EQ(camera.target->Width(), 225);
  EXPECT_FLOAT_EQ(camera.orthographicSize, 3.28f);

  player->Wait(1.7);
  player->Tap("Got it!");
  player->Tap("Leave");
  player->SeePopup("QuitGamePopup");
  player->Tap("Leave");
  player->SeeScene("Region01Scene");
  EXPECT_FALSE(game->world.First<TutorialDemo>());
}

TEST_F(Tutorials, ThatAreBrokenLeaveTheLevelPlayable) {
  LevelTutorialData& first = Get<LevelTutorialMatches>()->Tutorials.at(0).TutorialData;
  first.levelJson = first.actions;
  Get<IGameplayTutorialsManager>()->TryToShowTutorial(1);
  ExpectError("line 1");
  first.ClipName = "clips/none";
  Get<IGameplayTutorialsManager>()->TryToShowTutorial(1);
  player->Wait(1);
  player->SeeNoPopup();
  player->Play(Player::Skill::Attentive, 1);
  player->SeeMovesLeft(11);
}

}  // namespace
}  // namespace lumora
