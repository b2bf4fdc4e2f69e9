/*
 * Buys crystal goods in the shop by raw touches, to see which of them count as a purchase. The
 * fixture grants crystals and opens the shop, and each test compares the balance before and after.
 */
#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/text.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/popups.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/players/testing.h"

namespace lumora {
namespace {

class ShopOnTheMap : public OnMapTest {
 protected:
  ShopOnTheMap() {
    // Enough for the two purchases of 15 that a test makes at most.
    Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Crystal_Id, 100}, "");
    player->Tap("PremiumCurrency");
    player->SeePopup("ShopView");
    player->Wait(1);
  }
  // Takes the first text that reads exactly 15 and fails if there is none.
  void TouchPriceOf15() {
    for (const Text* const text : game->world.All<Text>())
      if (text->text == "15") return player->Touch(Player::MiddleOf(text->Owner()));
    FAIL();
  }
  int Crystals() { return Get<IInventoryManager>()->AmountOf(QVInventoryItemsGenerated::Crystal_Id); }
};

TEST_F(ShopOnTheMap, ADoubleTapBuysOnceAndTheNextBuysAsSoonAsTheThanksAreGone) {
  const int before = Crystals();
  TouchPriceOf15();
  TouchPriceOf15();
  EXPECT_EQ(Crystals(), before - 15);
  player->Tap("Lovely!");
  const auto popups = Get<IPopupViewManager>();
  // The thanks have the shop as their parent; once the popup in front has none, the shop is in
  // front again.
  player->Until([&] { return popups->CurrentOpenedPopup()->Parent() ? "the thanks are still there" : ""; });
  TouchPriceOf15();
  EXPECT_EQ(Crystals(), before - 30);
}

TEST_F(ShopOnTheMap, ATouchThatStopsTheListBuysNothing) {
  const int before = Crystals();
  Input& input = game->world.Use<Input>();
  Vec2 finger = game->world.Use<Drawing>().ScreenSize() / 2;
  input.TouchDown(0, finger);
  // One move a frame, 150 in all, and the finger lifts while moving, so the list rolls on.
  for (int moves = 0; moves < 6; ++moves, player->Frame()) input.TouchMove(0, finger += Vec2{0, 25});
  input.TouchUp(0, finger);
  player->Frame();
  // This touch meets the rolling list and only stops it; the same touch half a second later buys.
  TouchPriceOf15();
  player->Wait(0.5);
  EXPECT_EQ(Crystals(), before);
  TouchPriceOf15();
  EXPECT_EQ(Crystals(), before - 15);
}

}  // namespace
}  // namespace lumora
