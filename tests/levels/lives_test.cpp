#include "engine/widgets/text.h"
#include "framework/contracts/inventory.h"
#include "modules/lives/lives_player_profile.h"
#include "puzzle/view/level_end.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/players/testing.h"

namespace lumora {
namespace {

class LivesAtPlay : public OnMapTest {
 protected:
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

// The offer of more moves opens where the last pieces were tapped.
TEST_F(LivesAtPlay, WhoGoesOnTappingWhenTheMovesRunOutBuysNothingAndGivesNothingUp) {
  const auto crystals = [this] { return Get<IInventoryManager>()->AmountOf(QVInventoryItemsGenerated::Crystal_Id); };
  const int owned = crystals();
  player->Tap("Play");
  player->Play(Player::Skill::Hopeless);
  for (int i = 0; i < 4; ++i)
    for (const char* button : {"Window/Buy", "Window/GiveUp"})
      if (const auto* offer = game->world.First<OutOfMovesPopup>())
        player->Touch(Player::MiddleOf(*offer->Owner().FindChild(button)));
  EXPECT_TRUE(player->IsInFront("OOMPopup"));
  EXPECT_EQ(crystals(), owned);
  player->Tap("Play on");
  player->SeeNoPopup();
  EXPECT_LT(crystals(), owned);
}

using FirstStart = GameTest;

TEST_F(FirstStart, ShowsAllLivesFromTheWelcomeOn) {
  Launch();
  Player(*game).SeePopup("PreloaderCompletedPopup");
  EXPECT_EQ(game->world.Find("Heart/Count")->Get<Text>()->text, "5");
}

}  // namespace
}  // namespace lumora
