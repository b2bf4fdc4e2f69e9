/*
 * Tests the chest slots of the HUD and the screen that opens a chest. HudChests wins chests
 * through the manager, then reads and taps the slots; the slot's popup must share the screen with
 * banners, other popups, missions and flying rewards. OpeningScreen fires the start signal for a
 * chest of its own making, and its tests go from Open to Collect, which checks how the flow
 * reports its end.
 */
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "framework/views/ui_utils.h"
#include "modules/reward_screens/chest_opening_flow_view.h"
#include "tests/hud/testing.h"
#include "ui/hud/chest_view.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;

class HudChests : public HudTest {
 protected:
  // What was added and what failed is dropped here, so a chest that finds no slot passes without
  // notice; tests see it on the HUD.
  void Win(const std::string& kind) {
    std::vector<AddChestSuccess> added;
    std::vector<AddChestFailed> failed;
    Get<IChestsManager>()->AddChests({{kind, false}}, added, failed);
  }
  void Unfold(int slot) {  // its popup, whatever lies over it
    Object& top = ChestView::GetViewByIndex(game->world, slot)->Owner();
    // Click calls the button itself instead of touching the screen, so nothing lying above can
    // catch it.
    top.FindChild("Available")->Get<Button>()->Click();
    player->Wait(0.3);
  }
};

TEST_F(HudChests, TimesAreShortOnTheSlotAndRunAsAClock) {
  const auto localization = Get<ILocalizationManager>();
  for (const auto& [time, english, german, clock] :
       {std::tuple<TimeSpan, const char*, const char*, const char*>{45s, "45s", "45\u00a0s", "0:00:45"},
        {59min + 30s, "59m", "59\u00a0min", "0:59:30"},
        {2h + 5min, "2h 05m", "2\u00a0h 5\u00a0min", "2:05:00"},
        {26h, "26h 00m", "26\u00a0h 0\u00a0min", "26:00:00"}}) {
    localization->SetCurrentLanguage("English");
    EXPECT_EQ(UIUtils::ShortTimeText(time, *localization), english);
    localization->SetCurrentLanguage("German");
    EXPECT_EQ(UIUtils::ShortTimeText(time, *localization), german);
    EXPECT_EQ(UIUtils::ClockText(time), clock);
  }
}

TEST_F(HudChests, LieBesideThePlayButtonWhereThereIsRoomAndElseAboveIt) {
  const auto place = [&](const char* name) { return UIUtils::RectOnScreen(Find(name)); };
  for (const Vec2 screen : {Vec2{1920, 1080}, {2048, 1536}, {2340, 1080}, {1536, 2048}, {1080, 1920}}) {
    game->world.Use<Drawing>().SetScreenSize(screen);
    player->Wait(0.1);
    // Wide screens want the chests left of Play with their lower edge below its top; on tall ones
    // they start at or above its top. y grows upwards.
    if (screen.x > screen.y) {
      EXPECT_LT(place("Chests").Max().x, place("Play").Min().x);
      EXPECT_LT(place("Chests").Min().y, place("Play").Max().y);
    } else {
      EXPECT_GE(place("Chests").Min().y, place("Play").Max().y);
    }
  }
}

TEST_F(HudChests, ASlotFollowsItsChest) {
  Win("TutorialChest");
  Win("BronzeChest");
  player->Tap("Little chest");
  player->Tap("Start");
  player->Tap("Bronze chest");
  player->See("Another chest is opening");
  player->Tap("Little chest");
  player->SeeNoMore("Another chest is opening");
  player->See("Opens in");
  player->Wait(61);
  EXPECT_FALSE(player->CanRead("Opens in"));
  EXPECT_TRUE(player->CanRead("Open!"));
  player->Tap("Bronze chest");
  player->Tap("Start");
}

TEST_F(HudChests, AnEmptySlotTellsWhereChestsComeFrom) {
  player->Tap("Room for a chest");
  player->See("Some tasks bring a chest.");
  Win("BronzeChest");
  player->See("Opens after");
  player->SeeNoMore("Some tasks bring a chest.");
}

TEST_F(HudChests, BannersOfNewTasksMakeRoomForThePopup) {
  Win("BronzeChest");
  player->See("Task mend");
  player->Tap("Bronze chest");
  player->Wait(0.5);
  EXPECT_FALSE(player->CanRead("New task"));
  // Three more seconds show that the next banner is held back, not just late; closing the popup
  // lets it come.
  player->Wait(3);
  EXPECT_FALSE(player->CanRead("New task"));
  ChestView::GetViewByIndex(game->world, 0)->ClosePopup();
  player->See("Task knock");
}

TEST_F(HudChests, WhatHasTimeWaitsForThePopup) {
  for (const char* kind : {"BronzeChest", "BronzeChest", "SilverChest"}) Win(kind);  // the third finds no slot
  player->See("Bronze chest");
  Unfold(0);
  player->Wait(4);
  // The slot's own popup does not count here; the notice about the third chest is held back until
  // it closes.
  EXPECT_FALSE(Get<IPopupViewManager>()->IsPopups());
  ChestView::GetViewByIndex(game->world, 0)->ClosePopup();
  player->SeePopup("NotEnoughSlots");
}

TEST_F(HudChests, ATapBesideClosesThePopup) {
  Win("BronzeChest");
  player->Tap("Bronze chest");
  player->See("Opens after");
  player->Wait(0.5);
  player->TapBeside();
  player->SeeNoMore("Opens after");
  player->Tap("Bronze chest");
  player->See("Opens after");
}

TEST_F(HudChests, ThePopupDoesNotOutlastAMission) {
  Win("BronzeChest");
  player->See("Bronze chest");
  Unfold(0);
  EXPECT_TRUE(player->CanRead("Opens after"));
  After(StartMissionSignal{"rest", nullptr});
  player->See("Bronze chest");
  player->Wait(0.5);
  EXPECT_FALSE(player->CanRead("Opens after"));
}

TEST_F(HudChests, ADoubleTapOnStartSpendsNothing) {
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Crystal_Id, 100}, "");
  Win("BronzeChest");
  player->See("Bronze chest");
  Unfold(0);
  Object& popup = *ChestView::GetViewByIndex(game->world, 0)->Owner().FindChild("Popup");
  // Both clicks reach Start before a frame passes. OpenNow gets the third click 0.05 s later, and
  // the chest must still be Unlocking although 100 crystals are there to spend.
  for (int finger = 0; finger < 2; ++finger) popup.FindChild("Available/Start")->Get<Button>()->Click();
  player->Wait(0.05);
  popup.FindChild("Unlocking/OpenNow")->Get<Button>()->Click();
  const auto chest = Get<IChestsManager>()->GetChestState(0);
  EXPECT_TRUE(chest && chest->State() == ChestStateEnum::Unlocking);
}

TEST_F(HudChests, ChestsThatAreStillOnTheirWayDoNotShow) {
  ChestView::LockUpdatesForAllEmptySlots(game->world);
  Win("BronzeChest");
  Win("SilverChest");
  player->Wait(0.5);
  EXPECT_FALSE(player->CanRead("Bronze chest"));
  // Unlocking slot 0 alone shows the bronze chest and leaves the silver one hidden in its locked
  // slot.
  ChestView::GetViewByIndex(game->world, 0)->LockUpdates(false);
  player->See("Bronze chest");
  EXPECT_FALSE(player->CanRead("Silver chest"));
  ChestView::UnlockUpdatesForAllSlots(game->world);
  player->See("Silver chest");
}

TEST_F(HudChests, NobodyReachesThemWhileRewardsFly) {
  Win("BronzeChest");
  player->See("Bronze chest");
  After(StartCollectingRewardsSignal{{Star()}, false, 7});
  Unfold(0);
  EXPECT_FALSE(player->CanRead("Opens after"));
  After(EndCollectingRewardsSignal{});
  Unfold(0);
  EXPECT_TRUE(player->CanRead("Opens after"));
}

class OpeningScreen : public HudTest {
 protected:
  void Open(const Items& content) {
    const auto chest = std::make_shared<ChestOpeningFlowEntity>();
    chest->SetChest("SilverChest", Guid::New());
    chest->SetRewards(content, *Get<IInventoryItemsInfoManager>(), *Get<IItemsIconsManager>());
    chest->OnComplete = [this] { told += "complete "; };
    // Subscribed before the start signal so that the end cannot be missed; as a member, `finishes`
    // keeps listening after Open returns.
    finishes = Get<SignalBus>()->On<OnChestOpeningFlowFinished>([this](auto&) { told += "finished "; });
    Get<SignalBus>()->Fire(StartChestOpeningFlowSignal{chest, nullptr, "SilverChest"});
    player->See("Tap to open!");
    player->TapBeside();
  }
  void Collect() {
    player->See("Tap to continue");
    player->Wait(0.5);
    player->TapBeside();
    player->SeeNoPopup();
    // The exact text also fixes the order, the chest's own OnComplete before the signal, and that
    // each comes once.
    EXPECT_EQ(told, "complete finished ");
  }
  Subscription finishes;
  std::string told;
};

TEST_F(OpeningScreen, ShowsOneThingAfterTheOtherAtThePlayersPace) {
  Open({{Star(), 2}, {QVInventoryItemsGenerated::Crystal_Id, 3}, {Star(), 4}});
  // `left` counts the cards still to come: with three rewards, 2 while the first shows and 0 at
  // the last.
  for (const auto& [amount, left] : {std::pair{"x2", "2"}, {"x3", "1"}, {"x4", "0"}}) {
    player->See(left);
    player->TapBeside();  // it is still coming
    player->See(amount);
    // The tap during the arrival must not send the card off: it is still readable a second later
    // and leaves on the second tap.
    player->Wait(1);
    EXPECT_TRUE(player->CanRead(amount));
    player->TapBeside();
  }
  Collect();
}

TEST_F(OpeningScreen, CanBeSkippedWhileACardLeaves) {
  Open({{Star(), 2}, {QVInventoryItemsGenerated::Crystal_Id, 3}, {Star(), 4}});
  player->See("x2");
  player->Wait(1);
  player->TapBeside();
  game->world.First<ChestOpeningFlowView>()->SkipOpeningFlow();  // there is no time to see the button again
  Collect();
}

TEST_F(OpeningScreen, EndsForAnEmptyChestToo) {
  Open({});
  Collect();
}

}  // namespace
}  // namespace lumora
