/*
 * Checks that Hide leaves the result popup open until AllowTapToContinue has been called, and
 * closes it from then on.
 */
#include "modules/mini_games/mini_game_reward_popup.h"

#include <gtest/gtest.h>

#include "framework/testing.h"

namespace lumora {
namespace {

TEST(MiniGameRewardPopup, ATapBesideItCountsOnceItSaysSo) {
  TestProject game;
  auto& popup = game.world.Create("Popup").Add<MiniGameRewardPopupView>();
  popup.Hide();
  EXPECT_FALSE(popup.IsHided());
  popup.AllowTapToContinue();
  popup.Hide();
  EXPECT_TRUE(popup.IsHided());
}

}  // namespace
}  // namespace lumora
