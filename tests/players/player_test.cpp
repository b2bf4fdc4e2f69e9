#include "tests/players/player.h"

#include <algorithm>

#include "engine/assets/texts.h"
#include "engine/draw/renderers.h"
#include "engine/sound/media.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/text.h"
#include "framework/contracts/popups.h"
#include "game/testing.h"
#include "puzzle/view/board/chip_view_container.h"
#include "puzzle/view/match3_controller.h"
#include "story/ui/mission_bubbles/bubble_view.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

class PlayersEyes : public GameTest {
 protected:
  PlayersEyes() {
    Launch();
    player = std::make_unique<Player>(*game);
  }

  void GoToTheMap() { StoryPlayer(*player, game->world).Arrive(); }
  void GoToTheBoard() {
    GoToTheMap();
    player->Tap("Level 1");
    player->Tap("Got it!");
    player->SeeMovesLeft(12);
    player->SeeNoPopup();
  }
  // Whether the player gives up on it within a few frames.
  template <class... Parameters, class... Arguments>
  bool Fails(void (Player::*step)(Parameters...), Arguments... arguments) {
    Player hasty(*game);
    hasty.patience = 0.04;
    try {
      (hasty.*step)(arguments...);
    } catch (const Disappointment&) {
      return true;
    }
    return false;
  }
  void ExpectTheBoardIsHidden() {
    EXPECT_TRUE(Fails(&Player::See, "12"));
    EXPECT_TRUE(Fails(&Player::SeeMovesLeft, 12));
    EXPECT_TRUE(Fails(&Player::TapCell, 2, 2));
  }
  // Over everything.
  Image& Curtain() {
    Object& curtain = game->world.Create("Curtain");
    curtain.Add<Canvas>().sortingLayer = "Curtain";
    return curtain.Add<Image>();
  }

  std::unique_ptr<Player> player;
};

TEST_F(PlayersEyes, TakeThePreloaderForALoadingScreen) {
  player->See("Init");
  EXPECT_TRUE(Fails(&Player::SeeNoPopup));
}

TEST_F(PlayersEyes, ReadNumbersAsAWhole) {
  GoToTheMap();
  EXPECT_FALSE(Fails(&Player::See, "20"));
  EXPECT_TRUE(Fails(&Player::SeeNoMore, "20"));
  EXPECT_TRUE(Fails(&Player::See, "2"));
}

TEST_F(PlayersEyes, DoNotSeeThroughTheLoadingScreen) {
  GoToTheMap();
  player->Tap("Level 1");
  const auto isReady = [this] {
    const auto* board = game->world.First<Match3Controller>();
    return board && !board->CoreIsBusy();
  };
  player->SeePopup("LoadingPopup");
  for (int frame = 0; frame < 600 && !isReady(); ++frame) player->Wait(Player::FrameTime);
  ASSERT_TRUE(isReady());
  ExpectTheBoardIsHidden();
  EXPECT_TRUE(Fails(&Player::SeeScene, "ZudaDerGameScene"));
  EXPECT_TRUE(Fails(&Player::SeeNoPopup));
  player->Tap("Got it!");
  player->SeeScene("ZudaDerGameScene");
  EXPECT_FALSE(Fails(&Player::See, "12"));
}

TEST_F(PlayersEyes, DoNotSeeThroughAPopupOrItsFader) {
  GoToTheBoard();
  player->Tap("Leave");
  player->SeePopup("QuitGamePopup");
  ExpectTheBoardIsHidden();
  EXPECT_TRUE(Fails(&Player::SeeScene, "ZudaDerGameScene"));
  EXPECT_TRUE(Fails(&Player::SeeNoPopup));

  Get<IPopupViewManager>()->CurrentOpenedPopup()->BasePopup::Close();
  ASSERT_FALSE(Get<IPopupViewManager>()->IsPopups());
  EXPECT_TRUE(Fails(&Player::SeeNoPopup)) << "the fader is still there";
  player->SeeNoPopup();
  EXPECT_FALSE(Fails(&Player::SeeMovesLeft, 12));
}

TEST_F(PlayersEyes, TapOnlyWhatIsSeenAndWhatAFingerReaches) {
  GoToTheBoard();
  EXPECT_TRUE(Fails(&Player::TapCell, 40, 2));

  Image& curtain = Curtain();
  curtain.takesTouches = false;
  ExpectTheBoardIsHidden();
  EXPECT_TRUE(Fails(&Player::Tap, "Leave"));

  curtain.takesTouches = true;
  curtain.color.a = 0;
  EXPECT_FALSE(Fails(&Player::SeeMovesLeft, 12));
  EXPECT_TRUE(Fails(&Player::TapCell, 2, 2));
  EXPECT_TRUE(Fails(&Player::Tap, "Leave"));

  curtain.takesTouches = false;
  EXPECT_FALSE(Fails(&Player::Tap, "Leave"));
  player->SeePopup("QuitGamePopup");
  curtain.color.a = 1;
  EXPECT_TRUE(Fails(&Player::SeePopup, "QuitGamePopup"));
}

TEST_F(PlayersEyes, TapOnlyWhatHoldsStill) {
  GoToTheBoard();
  const auto isLeave = [](const Control* control) { return control->Owner().name == "Leave"; };
  const auto controls = game->world.All<Control>();
  Object& leave = (*std::ranges::find_if(controls, isLeave))->Owner();
  Object& twin = game->world.Clone(leave, leave.Parent());
  twin.name = "Leave";
  twin.SetAnchoredPosition({400, 100});
  for (Graphic* graphic : twin.All<Graphic>()) graphic->color.a = 0.01f;
  Subscription moving = game->world.On(Phase::Update, [&] { leave.SetPosition(leave.Position() + Vec3{0, 0.5f, 0}); });
  EXPECT_TRUE(Fails(&Player::Tap, "Leave")) << "another one rests, but is not seen";
  moving = {};
  EXPECT_FALSE(Fails(&Player::Tap, "Leave"));
  player->SeePopup("QuitGamePopup");
}

TEST_F(PlayersEyes, TapOnlyPiecesThatShow) {
  GoToTheBoard();
  auto& wall = game->world.Create("Wall").Add<SpriteRenderer>();
  wall.sprite = std::make_shared<Sprite>(std::make_shared<Texture>(1, 1, Pixel::Of(Color())));
  wall.size = {100, 100};
  wall.sortingLayer = SortingLayer("Foreground");
  EXPECT_TRUE(Fails(&Player::TapCell, 2, 2)) << "behind a thing of the world";

  wall.SetEnabled(false);
  const auto fadePiecesTo = [this](float alpha) {
    for (const ChipViewContainer* piece : game->world.All<ChipViewContainer>())
      for (SpriteRenderer* picture : piece->Owner().All<SpriteRenderer>()) picture->color.a = alpha;
  };
  fadePiecesTo(0);
  EXPECT_TRUE(Fails(&Player::TapCell, 2, 2)) << "only the ground shows";
  fadePiecesTo(1);
  EXPECT_FALSE(Fails(&Player::TapCell, 2, 2));
}

TEST_F(PlayersEyes, MayLookForABubbleWhoseTimeRunsOut) {
  GoToTheMap();
  Curtain();
  game->world.routines.Run([this]() -> Routine {
    co_await Seconds(0.5);
    for (const MapObjectBubbleView* bubble : game->world.All<MapObjectBubbleView>())
      bubble->DataEntity()->IsHidden = true;
  });
  player->patience = 1;
  EXPECT_THROW(StoryPlayer(*player, game->world).SeeBubble("r01_m02"), Disappointment);
}

TEST_F(PlayersEyes, NoticeWhatIsStale) {
  GoToTheMap();
  player->SeeNothingStale();
  const auto showsOtherwise = [this](const char* place, const std::string& text) {
    Text& shown = *Ref(Ref(game->world.Find(place))->Get<Text>());
    const std::string truth = std::exchange(shown.text, text);
    const bool isNoticed = Fails(&Player::SeeNothingStale);
    shown.text = truth;
    return isNoticed;
  };
  EXPECT_TRUE(showsOtherwise("PremiumCurrency/Amount", "21"));
  EXPECT_TRUE(showsOtherwise("HudLives/Heart/Count", "4"));
  EXPECT_TRUE(showsOtherwise("Pulse/Play/Label", "Level 2"));

  ASSERT_TRUE(game->world.Use<Texts>().SetLanguage("German"));
  player->SeeNothingStale();
  EXPECT_TRUE(showsOtherwise("HudLives/Full", "Full"));

  for (AudioSource* source : game->world.All<AudioSource>()) source->Stop();
  EXPECT_TRUE(Fails(&Player::SeeNothingStale));
}

}  // namespace
}  // namespace lumora
