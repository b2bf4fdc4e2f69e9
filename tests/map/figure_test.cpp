/*
 * Puts quick, repeated and late taps to the screens around the player's figure: the outfit reward,
 * the choice of a person, the customization screen and the name popup. The fixture launches the
 * game and builds the two players on top of it; tests that need the map arrive there first, the
 * others begin at "Let's go!". Places are often noted before the first touch, because the widget
 * may have moved or gone by the second. What counts is that one decision has one effect, and that
 * a closing screen has none.
 */
#include "engine/draw/drawing.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"
#include "game/testing.h"
#include "modules/customization/catalogue.h"
#include "modules/customization/name_popup.h"
#include "modules/customization/player_profile.h"
#include "tests/players/story_player.h"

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

  // Declared before onMap, which is built from it and so has to be destroyed first.
  std::optional<Player> player;
  std::optional<StoryPlayer> onMap;
};

TEST_F(FigureInTheGame, WhatWasWonIsShownAndPutOnAtOnce) {
  onMap->Arrive();
  const auto figure = Get<IPlayerCustomizationManager>();
  EXPECT_TRUE(figure->GrantItem("Clothes", "Female_C_Lantern", true));
  player->See("!");

  std::vector<std::string> heard;
  // The answer comes after show has returned, so it holds its own copy of item; heard and figure
  // outlive it in the test.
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
  // Three touches within a moment must give one "on" and one "closed".
  for (int tap = 0; tap < 3; ++tap) player->Touch(button, 0.01);
  onMap->SeeWorn("Female_C_Lantern");
  player->SeeNoPopup();
  EXPECT_THAT(heard, ElementsAre("later", "closed", "on", "closed"));

  show("Female_C_Balloon");
  // An unknown item closes the screen without asking: the four entries from before and one more
  // "closed" make five.
  EXPECT_EQ(heard.back(), "closed");
  EXPECT_EQ(heard.size(), 5u);
  ExpectError("There is no \"Female_C_Balloon\" in category \"Clothes\".");
}

TEST_F(FigureInTheGame, WhoeverWasTappedLastIsTheOneThatShows) {
  player->Tap("Let's go!");
  onMap->Listen("Who are you?");
  const auto place = [&](const char* figure) { return Player::MiddleOf(*game->world.Find(figure)); };
  const auto tapTwice = [&](const char* first, const char* second) {
    // Both places are taken before the first touch, since the figures move as soon as one is
    // chosen.
    const Vec2 places[] = {place(first), place(second)};
    for (const Vec2 at : places) player->Touch(at, 0.02);
    player->Wait(1.5);
  };
  // The chosen figure comes to the middle: on a screen 1080 wide, within 1 of 540.
  const float middle = game->world.Use<Drawing>().ScreenSize().x / 2;
  player->PlaceToTap("Male");
  tapTwice("Female", "Male");
  EXPECT_NEAR(place("Male").x, middle, 1);
  tapTwice("Back", "Back");
  tapTwice("Female", "Female");
  EXPECT_NEAR(place("Female").x, middle, 1);
  EXPECT_TRUE(player->CanTap("Female_H22"));
  player->Tap("Back");
  player->Wait(1.5);
  EXPECT_TRUE(player->CanTap("Male"));
}

TEST_F(FigureInTheGame, WhatIsTappedWhileTheScreenClosesChangesNothing) {
  onMap->Arrive();
  const auto look = Get<IPlayerProfileManager>()->GetOrEmpty<PlayerCustomizationPlayerProfile>();
  const int saves = look->CustomizationCounter;
  player->Tap("CustomizationButton");
  // Both places are noted while the screen is open and touched after Close, when nothing may react
  // any more.
  const Vec2 cocoa = player->PlaceToTap("Hair_Cocoa"), done = player->PlaceToTap("Done");
  player->Touch(player->PlaceToTap("Close"), 0.02);
  player->Touch(cocoa, 0.02);
  player->Touch(done, 0.02);
  player->SeeNoPopup();
  EXPECT_EQ(look->CustomizationCounter, saves);
  const auto hair = Get<IPlayerCustomizationManager>()->GetItemInfo("HairColor", "Hair_Tangerine");
  const auto& tint = dynamic_cast<PlayerCustomizationEntity&>(*hair).Items[0];
  // The material still has the colour of its source, so the cocoa was not even tried on.
  EXPECT_EQ(tint.MaterialToModify->GetColor(), tint.SourceMaterial->GetColor());

  const Vec2 button = player->PlaceToTap("CustomizationButton");
  for (int tap = 0; tap < 2; ++tap) player->Touch(button, 0.02);
  player->PlaceToTap("Done");
  // Two touches on the way in and two on Done have to end in exactly one save.
  for (int tap = 0; tap < 2; ++tap) player->Touch(done, 0.02);
  player->SeeNoPopup();
  EXPECT_EQ(look->CustomizationCounter, saves + 1);
}

TEST_F(FigureInTheGame, NobodyIsCalledNothing) {
  player->Tap("Let's go!");
  onMap->Listen("Who are you?");
  player->Tap("Male");
  player->Tap("Done");
  player->Type(" ");
  auto& popup = *game->world.First<CustomizationNameChangePopup>();
  player->Wait(0.2);
  EXPECT_FALSE(player->CanTap("That's me!"));
  // The button is out of reach, so Confirm is called directly: it has to refuse a blank name by
  // itself.
  popup.Confirm();
  player->Wait(1);
  EXPECT_FALSE(popup.IsConfirmed);
  player->Type("A dЖa😀");  // some letters are in none of the game's fonts
  player->Tap("That's me!");
  player->SeeNoPopup();
  // The blank, the Cyrillic letter and the emoji drop out of what was typed, which leaves "Ada".
  EXPECT_EQ(Get<IPlayerCustomizationManager>()->Name(), "Ada");
}

}  // namespace
}  // namespace lumora
