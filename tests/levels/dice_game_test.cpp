#include "engine/objects/scenes.h"
#include "engine/sound/media.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/views.h"
#include "game/testing.h"
#include "modules/dice_game/rules/gameplay_manager.h"
#include "modules/dice_game/scene/settings_panel.h"
#include "modules/dice_game/view/pattern_views.h"
#include "tests/players/player.h"
#include "ui/popups/fader_view.h"

namespace lumora {
namespace {

// The dice game as the player finds it at a level's start.
class DiceScene : public GameTest {
 protected:
  void SetUp() override {
    Launch(GameModules(), "dice");
    player = std::make_unique<Player>(*game);
    player->Tap("Let's go!");
    player->SeeNoPopup();
    usualSettings = Get<ISettingsViewManager>();
    Get<SignalBus>()->Fire(LevelStartRequestSignal{Get<ILevelManager>()->GetCurrentLevel()});
    player->SeeScene("YatzyGameScene");
  }
  yatzy::YatzyGameplayManager& Rules() { return *game->world.First<yatzy::YatzyGameplayManager>(); }
  yatzy::SettingsViewManager& Settings() { return *game->world.First<yatzy::SettingsViewManager>(); }
  bool ShowsPoints(const std::string& button) {
    for (const yatzy::ScoreButton* score : game->world.All<yatzy::ScoreButton>())
      if (score->Owner().name == button) return score->Owner().FindChild("Number")->IsActive();
    return false;
  }
  int DarkenersInTheWay() {
    int count = 0;
    for (const FaderView* fader : game->world.All<FaderView>()) count += fader->image->takesTouches;
    return count;
  }

  std::unique_ptr<Player> player;
  std::shared_ptr<ISettingsViewManager> usualSettings;
};

TEST_F(DiceScene, OffersWhatTheTurnAllows) {
  player->See("Played");  // the computer has begun, and not behind the loading screen
  EXPECT_FALSE(player->CanTap("Score12"));
  EXPECT_FALSE(player->CanRead("Hold dice"));

  player->Tap("Roll");
  player->Wait(0.4);
  EXPECT_FALSE(ShowsPoints("Score0")) << "the dice still tumble";
  player->Wait(0.6);
  EXPECT_TRUE(ShowsPoints("Score0"));
  EXPECT_FALSE(player->CanTap("Write it down"));

  for (const char* die : {"Die1", "Die2", "Die3", "Die4", "Die5"}) player->Tap(die);
  player->See("You are holding all dice.");
  EXPECT_FALSE(player->CanTap("Roll"));
  player->Tap("Die1");
  player->SeeNoMore("You are holding all dice.");

  for (const char* button : {"Roll", "Roll", "Bonus roll", "New turn"}) player->Tap(button);
  player->See("19");  // of the budget
  player->Tap("Roll");

  player->Tap("Score12");
  player->Tap("Write it down");
  player->See(std::to_string(Rules().player1.TotalScore()));
  player->Tap("Roll");
  EXPECT_TRUE(ShowsPoints("Score12")) << "of a filled row always";
  EXPECT_FALSE(player->CanTap("Score12"));
}

TEST_F(DiceScene, HasItsOwnTune) {
  player->Wait(2);
  std::vector<std::string> playing;
  for (const AudioSource* source : game->world.All<AudioSource>())
    if (source->IsPlaying() && source->loop && source->volume > 0) playing.push_back(source->Owner().name);
  EXPECT_THAT(playing, testing::ElementsAre("DiceGame"));
}

TEST_F(DiceScene, ExplainsEachRow) {
  for (const auto& pattern : Rules().patterns) {
    const std::string id = std::to_string(pattern->Id);
    player->Tap("Help" + id);
    player->See(pattern->Id < 8 || pattern->Id == 12 ? "added up" : "points");
    player->TapBeside();
    player->Until([&] { return player->CanTap("Help" + id) ? "" : "the tooltip stays"; });
  }
}

TEST_F(DiceScene, HasOnePanelForTheSettings) {
  player->Tap("OpenSettings");  // the game's own settings hear that, too
  player->See("Play on");
  EXPECT_EQ(DarkenersInTheWay(), 1);

  const auto audio = Get<IAudioManager>();
  player->Tap("Sound");
  EXPECT_FALSE(audio->IsFxEnabled());
  player->Tap("Music");
  EXPECT_FALSE(audio->IsMusicEnabled());
  player->Tap("Sound");
  EXPECT_TRUE(audio->IsFxEnabled());

  player->Tap("Play on");
  Settings().Show();  // before the panel has gone
  player->Wait(2);
  player->See("Play on");
  EXPECT_EQ(DarkenersInTheWay(), 1);

  Get<IMessagePopupViewManager>()->ShowPopup({"Hello", "It is late."});
  player->Tap("OK");
  player->SeeNoPopup();
  player->SeeNoMore("Play on");
  player->Wait(0.5);
  EXPECT_FALSE(Settings().IsOpen());
  EXPECT_EQ(DarkenersInTheWay(), 0);
}

TEST_F(DiceScene, TakesADoubleTapForOne) {
  const auto tapTwice = [&](const std::string& what) {
    const Vec2 place = player->PlaceToTap(what);
    for (int tap = 0; tap < 2; ++tap) player->Touch(place, 0.02);
  };
  for (const char* button : {"Roll", "Roll", "Roll", "Bonus roll", "New turn", "Score12", "Write it down"})
    tapTwice(button);
  EXPECT_EQ(Rules().PremiumCurrency(), 19);
  EXPECT_EQ(Rules().player1.Table().TotalRecords(), 1u);

  tapTwice("Leave");
  player->SeePopup("QuitGamePopup");
  player->Tap("Play on");
  tapTwice("OpenSettings");
  tapTwice("Leave the game");
  player->Wait(1);
  player->SeePopup("QuitGamePopup");  // and nobody has left yet
}

TEST_F(DiceScene, GoesOnWithoutABudget) {
  const auto tap = [&](std::initializer_list<const char*> buttons) {
    for (const char* button : buttons) player->Tap(button);
  };
  tap({"Roll"});
  for (const char* budget : {"19", "13", "7", "1"}) {
    tap({"Roll", "Roll", "Bonus roll", "New turn"});
    player->See(budget);
  }
  tap({"Roll", "Roll", "Bonus roll", "New turn"});
  ExpectError("Can not redo turn");
  tap({"Score12", "Write it down", "Roll", "Roll", "Roll", "Bonus roll"});
  ExpectError("Can not do bonus roll");
  tap({"Score11", "Write it down"});
  EXPECT_EQ(Rules().player1.Table().TotalRecords(), 2u);
}

TEST_F(DiceScene, LeadsBackOnceThePlayerMeansIt) {
  std::vector<GameFieldExitSignalEntity> exits;
  const Subscription leaving = Get<SignalBus>()->On<GameFieldExitFlowParametrizedSignal>(
      [&](const auto& signal) { exits.push_back(signal.GameFieldExitSignalEntity); });
  int lost = 0;
  const Subscription losing = Get<SignalBus>()->On<OnLevelFailedSignal>([&](auto&) { ++lost; });
  player->Tap("Leave");
  player->Tap("Play on");
  player->SeeNoPopup();

  player->Tap("OpenSettings");
  player->Tap("Leave the game");
  player->SeePopup("QuitGamePopup");
  player->Tap("Leave");
  player->SeePopup("LosePopup");
  EXPECT_EQ(lost, 1);
  player->Tap("To the map");
  ASSERT_EQ(exits.size(), 1u);
  EXPECT_TRUE(exits[0].IsFailed);
  EXPECT_EQ(exits[0].LevelConfig, Get<ILevelManager>()->GetCurrentLevel());

  game->world.Use<Scenes>().Load("LumoraPreloader");
  player->Wait(0.1);
  EXPECT_EQ(Get<ISettingsViewManager>(), usualSettings);
}

}  // namespace
}  // namespace lumora
