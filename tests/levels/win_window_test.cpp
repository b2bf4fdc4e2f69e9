#include "modules/puzzle/win_popup.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/players/testing.h"

namespace lumora {
namespace {

struct WinWindow : OnMapTest, testing::WithParamInterface<bool> {};

// A level that is won again brings none, and some events pay other things.
TEST_P(WinWindow, ShowsAStarOnlyToWhoHasWonOne) {
  PopupOpener opener;
  game->world.PersistentScene().container->Inject(opener);
  ZudaDerWinPopupViewEntity won;
  if (GetParam()) won.Won = {{QVInventoryItemsGenerated::Star_Id, 1}};
  opener.Open<WinPopup>(won);
  player->SeePopup("WinPopup");
  const auto* const window = game->world.First<ZudaDerWinPopupView>();
  EXPECT_EQ(window->icon->IsActive(), GetParam());
  EXPECT_TRUE(window->figure->IsActive());
}
INSTANTIATE_TEST_SUITE_P(, WinWindow, testing::Bool());

}  // namespace
}  // namespace lumora
