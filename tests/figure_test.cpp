/*
 * Runs the game and drives the figure's clothes and name through the player's screens. The fixture
 * launches the game first, then builds a Player on it and a StoryPlayer on that player and the
 * world. The tests act through these two and check what the managers and callbacks report.
 */
#include "framework/contracts/customization.h"
#include "game/testing.h"
#include "modules/customization/name_popup.h"
#include "tests/story_player.h"

namespace lumora {
namespace {

using testing::ElementsAre;

class FigureInTheGame : public GameTest {
 protected:
  FigureInTheGame() {
    Launch();
    player.emplace(*game);
    onMap.emplace(*player, game->world);
  }

  // Optionals, because Launch must run before there is a game to build them on.
  std::optional<Player> player;
  std::optional<StoryPlayer> onMap;
};

TEST_F(FigureInTheGame, WhatWasWonIsShownAndPutOnAtOnce) {
  onMap->Arrive();
  const auto figure = Get<IPlayerCustomizationManager>();
  EXPECT_TRUE(figure->GrantItem("Clothes", "Female_C_Lantern", true));
  player->See("!");

  std::vector<std::string> heard;
  const auto show = [&](const std::string& item) {
    Get<IOutfitRewardScreenManager>()->ShowOutfit(
        "NEW OUTFIT!", "Clothes", item, [&] { heard.push_back("closed"); },
        [&, item](bool apply) {
          heard.push_back(apply ? "on" : "later");
          if (apply) figure->AddItemAndSave("Clothes", item);
        });
  };
  show("Female_C_Lantern");
  player->See("NEW OUTFIT!");
  player->Tap("Later");
  player->SeeNoPopup();
  show("Female_C_Lantern");
  player->Wait(1);
  const Vec2 button = Player::MiddleOf(*game->world.Find("Apply"));
  // Three touches 0.01 s apart hit the same point, yet `heard` gains a single "on" and "closed".
  for (int tap = 0; tap < 3; ++tap) player->Touch(button, 0.01);
  onMap->SeeWorn("Female_C_Lantern");
  player->SeeNoPopup();
  EXPECT_THAT(heard, ElementsAre("later", "closed", "on", "closed"));

  // An unknown item yields neither "on" nor "later": the fifth entry is "closed", there already
  // when ShowOutfit returns.
  show("Female_C_Balloon");
  EXPECT_EQ(heard.back(), "closed");
  EXPECT_EQ(heard.size(), 5u);
  ExpectError("There is no \"Female_C_Balloon\" in category \"Clothes\".");
}

TEST_F(FigureInTheGame, NobodyIsCalledNothing) {
  player->Tap("Let's go!");
  onMap->Listen("Who are you?");
  player->Tap("Male");
  player->Tap("Done");
  // A lone blank is no name, so the button stays shut and even a direct Confirm is refused.
  player->Type(" ");
  auto& popup = *game->world.First<CustomizationNameChangePopup>();
  player->Wait(0.2);
  EXPECT_FALSE(player->CanTap("That's me!"));
  popup.Confirm();
  player->Wait(1);
  EXPECT_FALSE(popup.IsConfirmed);
  player->Type("A d a");
  player->Tap("That's me!");
  player->SeeNoPopup();
  EXPECT_EQ(Get<IPlayerCustomizationManager>()->Name(), "Ada");
}

}  // namespace
}  // namespace lumora
