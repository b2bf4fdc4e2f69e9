#include "engine/widgets/text.h"
#include "game/testing.h"
#include "modules/lives/lives_player_profile.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

class LivesAtPlay : public GameTest {
 protected:
  LivesAtPlay() {
    Launch();
    player = std::make_unique<Player>(*game);
    StoryPlayer(*player, game->world).Arrive();
  }
  void TapTwice(const std::string& what) {
    const Vec2 place = player->PlaceToTap(what);
    for (int i = 0; i < 2; ++i) player->Touch(place, Player::FrameTime);
  }
  void Lose() {
    player->Play(Player::Skill::Hopeless);
    player->Tap("Give up");
    player->SeePopup("LosePopup");
  }
  int& Lives() { return Get<IPlayerProfileManager>()->GetOrEmpty<LivesPlayerProfile>()->Lives->CurrentLives; }

  std::unique_ptr<Player> player;
};

TEST_F(LivesAtPlay, ADoubleTapCostsOneAndIsRefusedOnce) {
  TapTwice("Play");
  Lose();
  EXPECT_EQ(Lives(), 4);
  TapTwice("Try again");
  Lose();
  EXPECT_EQ(Lives(), 3);

  player->See("3");
  Lives() = 0;  // as when another device has played
  TapTwice("Try again");
  player->SeePopup("NotEnoughtLivesPopup");
  player->Tap("All right");
  player->SeeScene("Region01Scene");
  TapTwice("Play");
  player->SeePopup("NotEnoughtLivesPopup");
  player->Tap("All right");
  player->SeeScene("Region01Scene");
  EXPECT_EQ(Lives(), 0);
}

using FirstStart = GameTest;

TEST_F(FirstStart, ShowsAllLivesFromTheWelcomeOn) {
  Launch();
  Player(*game).SeePopup("PreloaderCompletedPopup");
  EXPECT_EQ(game->world.Find("Heart/Count")->Get<Text>()->text, "5");
}

}  // namespace
}  // namespace lumora
