#include <map>

#include "engine/assets/assets.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/objects/template.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/services.h"
#include "framework/contracts/shop.h"
#include "puzzle/view/level_end.h"
#include "tests/hud/testing.h"
#include "ui/currency_texts/currency_text_views.h"
#include "ui/hud/hud_state_machine.h"
#include "ui/hud/map_rest.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

class HudStates : public HudTest {
 protected:
  HudStateStatus State() {
    return game->world.PersistentScene()
        .container->Get<Container>("HudModuleContainer")
        ->Get<HudStateMachine>()
        ->CurrentStateType();
  }
  void OpenShop(const std::string& why) {
    const auto data = std::make_shared<ShopOpenDataScriptableObject>();
    data->precedingAction = std::make_shared<PrecedingActionScriptableObject>();
    data->precedingAction->description = why;
    After(OpenShopSignal{data, {}});
  }
  void CloseShop() {
    player->Tap("Close");
    player->Wait(0.5);
  }
  OnExecutorExecuteSignal Looks(int count, std::function<void()> onConfirmed) {
    std::vector<UpgradeObjectProcessData> looks;
    for (int i = 0; i < count; ++i)
      looks.push_back({i, nullptr, [this](int index) { previews += std::to_string(index); }, onConfirmed, {}});
    return {UpgradeObjectProcessData::ExecutorType, looks};
  }
  void StartMission(const std::string& id) { After(StartMissionSignal{id, nullptr}); }
  bool IsLocked() { return game->world.Find("Lock"); }
  bool CountersAreInFront() { return Find("PremiumCurrency").Get<Canvas>()->overridesSorting; }

  std::string previews;
};

TEST_F(HudStates, ItComesBackHoweverOftenAMissionIsCancelled) {
  StartMission("rest");
  EXPECT_EQ(Shown(), "");
  for (int i = 0; i < 2; ++i) Replay("hello");
  player->See("Level 1");
  player->Wait(0.5);
  EXPECT_EQ(Shown(), All);
  StartMission("rest");
  EXPECT_EQ(Shown(), "");
}

TEST_F(HudStates, TheMapIsFreeWhileNothingWantsThePlayer) {
  MapRest rest;
  game->world.PersistentScene().container->Inject(rest);
  EXPECT_TRUE(rest.IsShown() && rest.IsFree());
  player->Tap("Journal");
  player->SeePopup("JournalPopup");
  EXPECT_TRUE(rest.IsShown() && !rest.IsFree()) << "behind the popup";
  player->Tap("Close");
  player->Wait(1);
  EXPECT_TRUE(rest.IsFree());
  TapObject("door");
  EXPECT_FALSE(rest.IsShown() || rest.IsFree()) << "a mission is about to begin";
}

// What comes up by itself would swallow a tap that has begun, and one may be under way for a long frame.
TEST_F(HudStates, TheMapRestsSinceTheLastTap) {
  MapRest rest;
  game->world.PersistentScene().container->Inject(rest);
  const auto secondsAfter = [&](double frame) {
    game->world.Step(frame);
    return rest.Seconds().value();
  };
  player->Wait(1);
  EXPECT_GE(rest.Seconds(), 1);
  game->world.Use<Input>().TouchDown(0, {5, 900});
  EXPECT_EQ(secondsAfter(1.5), 0);
  EXPECT_LE(secondsAfter(1.5), World::LongestStep);
  for (int frames = 0; frames < 10; ++frames) secondsAfter(0.1);
  EXPECT_GE(rest.Seconds(), 1) << "the finger rests, too";
  game->world.Use<Input>().TouchMove(0, {60, 900});
  EXPECT_EQ(secondsAfter(0.1), 0) << "it drags the map";
}

TEST_F(HudStates, ALoadingScreenHidesItAndTakesItAway) {
  GiveStars(77);
  const auto load = [this] {
    Get<ILoadingViewManager>()->Show({LoadingContextEntity::DIRECTION_TO_NEXT_MAP, nullptr}, {});
    player->Wait(0.2);
  };
  load();
  EXPECT_EQ(Shown(), "") << "before it covers the screen, or its other side would show it";
  player->SeeNoPopup();
  player->Wait(0.5);
  EXPECT_EQ(Shown(), All) << "no other map has come";

  After(StartCollectingRewardsSignal{{Star()}, false});
  EXPECT_TRUE(player->CanRead("77"));
  load();
  player->Wait(0.1);
  EXPECT_FALSE(player->CanRead("77"));
}

TEST_F(HudStates, AChangeOfLooksBeginsWithTheOneThatIsThere) {
  OnExecutorExecuteSignal signal = Looks(3, {});
  auto looks = std::any_cast<std::vector<UpgradeObjectProcessData>>(signal.ExecutorData);
  looks[1].IsWorn = true;
  signal.ExecutorData = looks;
  After(signal);
  player->Tap("Confirm");
  EXPECT_EQ(previews, "1");
}

// Also while the panel comes in.
TEST_F(HudStates, TwoTapsOnOnePlaceConfirmNoLook) {
  bool isConfirmed = false;
  const OnExecutorExecuteSignal offer = Looks(3, [&] { isConfirmed = true; });
  After(offer);
  std::map<std::string, Vec2> places;
  for (const char* widget : {"Look1", "Look2", "Look3", "Confirm"}) places[widget] = player->PlaceToTap(widget);
  for (const auto& [name, place] : places)
    for (int frames = 0; frames < 24; ++frames) {
      SCOPED_TRACE(name + " after " + std::to_string(frames) + " frames");
      After(OnExecutorCancelSignal{UpgradeObjectProcessData::ExecutorType});
      player->Wait(0.2);
      Get<SignalBus>()->Fire(offer);
      player->Wait(frames * Player::FrameTime);
      for (int taps = 0; taps < 2; ++taps) player->Touch(place, Player::FrameTime);
      ASSERT_FALSE(isConfirmed);
    }
}

TEST_F(HudStates, ALookIsChangedOutsideOfAnyMissionAndOneChoiceMayFollowAnotherAtOnce) {
  After(Looks(2, [&] { Get<SignalBus>()->Fire(Looks(3, {})); }));
  player->Tap("Look2");
  player->Tap("Confirm");
  player->Tap("Look3");
  player->Tap("Confirm");
  player->Wait(0.2);
  EXPECT_EQ(previews, "0102");
  EXPECT_EQ(Shown(), All);

  After(Looks(2, {}));
  After(OnExecutorCancelSignal{UpgradeObjectProcessData::ExecutorType});
  EXPECT_EQ(Shown(), All);
}

TEST_F(HudStates, AQuestionGoesWithTheMissionThatAsksIt) {
  StartMission("quiz");
  EXPECT_EQ(Shown(), "Trophies Choices Hint");
  Replay("hello");
  player->See("Level 1");
  player->Wait(0.5);
  EXPECT_EQ(Shown(), All);
}

TEST_F(HudStates, RewardsBringTheirCountersToTheFrontAlsoDuringAMission) {
  StartMission("rest");
  After(StartCollectingRewardsSignal{{Star(), QVInventoryItemsGenerated::BombPreGameBooster_Id}, true, 7});
  EXPECT_EQ(Shown(), "StarMeter BoosterTray Chests");
  EXPECT_TRUE(IsLocked());
  EXPECT_EQ(Find("PremiumCurrency").Get<Canvas>()->sortingOrder, 7);
  After(EndCollectingRewardsSignal{});
  EXPECT_EQ(Shown(), "");
  player->See("Level 1");
  EXPECT_FALSE(IsLocked() || CountersAreInFront());
}

TEST_F(HudStates, AChestThatOpensWhileRewardsFlyHasRoomAndBringsItsCounters) {
  After(StartCollectingRewardsSignal{{Star()}, true});
  EXPECT_TRUE(Find("Chests").Get<Canvas>()->overridesSorting);
  const auto chest = std::make_shared<ChestOpeningFlowEntity>();
  chest->SetChest("SilverChest", Guid::New());
  After(StartChestOpeningFlowSignal{chest, nullptr, "SilverChest"});
  EXPECT_EQ(Shown().find("Chests"), std::string::npos);
  EXPECT_FALSE(Find("Chests").Get<Canvas>()->overridesSorting);
  EXPECT_NE(Shown().find("PlayGroup"), std::string::npos);
  After(StartCollectingRewardsSignal{{QVInventoryItemsGenerated::BombPreGameBooster_Id}, false, 15});
  EXPECT_NE(Shown().find("BoosterTray"), std::string::npos);
  EXPECT_EQ(Shown().find("PlayGroup"), std::string::npos) << "it would be covered";
  EXPECT_EQ(Find("ProgressionCurrency").Get<Canvas>()->sortingOrder, 15);
}

TEST_F(HudStates, RewardsThatFollowOthersAtOnceHaveTheirCounters) {
  StartMission("rest");
  After(StartCollectingRewardsSignal{{Star()}, false});
  Get<SignalBus>()->Fire(EndCollectingRewardsSignal{});
  After(StartCollectingRewardsSignal{{QVInventoryItemsGenerated::Crystal_Id}, false});
  EXPECT_NE(Shown().find("GemMeter"), std::string::npos);
}

TEST_F(HudStates, CountersToWhichRewardsFlyOpenNothing) {
  using Item = QVInventoryItemsGenerated;
  StartMission("rest");
  After(StartCollectingRewardsSignal{{Item::Crystal_Id, Item::Coin_Id}, false, 7});
  for (const char* counter : {"PremiumCurrency", "RelicTrail_HudMeter"}) {
    player->Tap(counter);
    player->Wait(1);
    player->SeeNoPopup();
  }
}

// Its pictures stand out over its edges.
TEST_F(HudStates, ACounterOpensWhereverItIsTouched) {
  Get<IItemsManager>()->GrantItem({QVInventoryItemsGenerated::Coin_Id, 10}, "");  // enough for a prize of the season
  player->See("Claim");
  struct Touch {
    const char *picture, *popup;
    Vec2 place;  // shares of the picture, from its lower left corner
  };
  for (const auto& [picture, popup, place] : {Touch{"PremiumCurrency/img", "ShopView", {0.15f, 0.5f}},
                                              Touch{"PremiumCurrency/Plus", "ShopView", {0.5f, 0.15f}},
                                              Touch{"RelicTrail_HudMeter/img", "RelicTrail_FTUE", {0.15f, 0.5f}},
                                              Touch{"RelicTrail_HudMeter/Tier", "RelicTrail_FTUE", {0.85f, 0.5f}},
                                              Touch{"RelicTrail_HudMeter/Gift", "RelicTrail_FTUE", {0.5f, 0.15f}}}) {
    SCOPED_TRACE(picture);
    const Object& shown = Find(picture);
    const auto corners = shown.WorldCorners();
    const Vec3 size = corners.topRight - corners.bottomLeft;
    player->Touch(Canvas::Topmost(shown)->ToScreen(corners.bottomLeft + Vec3{size.x * place.x, size.y * place.y, 0}));
    player->SeePopup(popup);
    player->Tap("Close");
    player->SeeNoPopup();
    player->Wait(1);
  }
}

TEST_F(HudStates, AMissionThatStartsBehindTheShopFindsTheScreenFree) {
  OpenShop("ResourcesClicked");
  StartMission("rest");
  CloseShop();
  EXPECT_EQ(Shown(), "");
  EXPECT_FALSE(IsLocked() || CountersAreInFront());
}

TEST_F(HudStates, TheShopOverTheMapLeavesTheCrystals) {
  for (const auto& [why, state] : {std::pair{"ResourcesClicked", HudStateStatus::ShopOnResourcesClicked},
                                   {"ChestUnlock", HudStateStatus::ShopOnChestUnlock}}) {
    OpenShop(why);
    EXPECT_EQ(State(), state);
    EXPECT_EQ(Shown(), "Avatar GemMeter JournalGroup");
    EXPECT_TRUE(IsLocked() && CountersAreInFront());
    for (const char* leaving : {"Chests", "ProgressionCurrency"})
      EXPECT_FALSE(Find(leaving).Get<Canvas>()->overridesSorting) << leaving;
    CloseShop();
    EXPECT_EQ(Shown(), All);
    EXPECT_FALSE(IsLocked() || CountersAreInFront());
  }
  OpenShop("BuyBoosts");  // as in a level
  EXPECT_EQ(State(), HudStateStatus::Shown);
  CloseShop();
  StartMission("rest");
  EXPECT_EQ(Shown(), "") << "it makes no room for a shop that is gone";
}

TEST_F(HudStates, InALevelTheCrystalsStandOverTheShopAndTheOfferOfMoves) {
  player->Tap("Level 1");
  player->Tap("Got it!");
  OpenShop("BuyBoosts");
  EXPECT_EQ(State(), HudStateStatus::ShopOnBoosts);
  EXPECT_EQ(Shown(), "GemMeter");
  CloseShop();
  EXPECT_EQ(Shown(), "");

  player->Play(Player::Skill::Hopeless);
  player->SeePopup("OOMPopup");
  player->See("20");
  player->Tap("PremiumCurrency");
  player->SeePopup("ShopView");
  EXPECT_EQ(State(), HudStateStatus::ShopOnOutOfMoves);
  EXPECT_EQ(Shown(), "GemMeter");
  CloseShop();
  EXPECT_EQ(State(), HudStateStatus::Rewards);
  player->Tap("Play on");
  player->SeeNoPopup();
  player->Wait(0.1);  // the counters follow the offer
  EXPECT_EQ(Shown(), "");
  EXPECT_FALSE(IsLocked());

  player->Play(Player::Skill::Hopeless);
  player->SeePopup("OOMPopup");
  player->Tap("PremiumCurrency");
  player->SeePopup("ShopView");
  game->world.First<OutOfMovesPopup>()->Close();  // two fingers took it, too
  CloseShop();
  EXPECT_EQ(State(), HudStateStatus::Hidden);
  EXPECT_EQ(Shown(), "");
}

TEST_F(HudStates, AnOfferOfMovesThatGoesWithItsSceneLeavesTheMapFree) {
  player->Tap("Level 1");
  player->Play(Player::Skill::Hopeless);
  player->SeePopup("OOMPopup");
  After(GameFieldExitFlowParametrizedSignal{});
  player->See("Level 1");
  player->Wait(0.5);
  EXPECT_FALSE(IsLocked() || CountersAreInFront());
  EXPECT_EQ(Shown(), All);
}

using HudParts = HudTest;

TEST_F(HudParts, ACounterCountsUpWhileRewardsFly) {
  HudResourceView* const stars =
      HudResourceView::GetViewForFlyoff(game->world, Star(), ResourceFlyoffTarget::RewardPopupOrFountain);
  EXPECT_EQ(stars, Find("ProgressionCurrency").Get<HudResourceView>());
  EXPECT_EQ(HudResourceView::GetViewForFlyoff(game->world, Star(), ResourceFlyoffTarget::OnlyFountain), nullptr);
  Get<SignalBus>()->Fire(SetAnimatedAmountModeSignal{5});  // two at most
  GiveStars(100);
  player->Wait(1);
  const int half = std::stoi(StarsShown());
  EXPECT_NEAR(half, 50, 3);
  Get<SignalBus>()->Fire(SetAnimatedAmountModeSignal{1});  // something else arrives
  player->Wait(0.05);
  EXPECT_GE(std::stoi(StarsShown()), half);
  player->Wait(1.1);
  EXPECT_EQ(StarsShown(), "100");
  for (const bool isShown : {false, true}) {
    stars->EnableCanvas(isShown);
    player->Wait(0.01);
    EXPECT_EQ(player->CanRead("100"), isShown);
  }
}

TEST_F(HudParts, AFloatingTextTellsAmountsAndEndsTheOneBeforeIt) {
  const Guid& crystal = QVInventoryItemsGenerated::Crystal_Id;
  const std::string starIcon = R"(<sprite name="art/star">)", crystalIcon = R"(<sprite name="art/crystal">)";
  const std::pair<CurrencyTextEntity, std::string> cases[] = {
      {{.ItemsIds = {Star(), Star()}, .Amounts = {5, 10}, .AmountsAdded = true}, "+15" + starIcon},
      {{{Star(), crystal}, {1, 2}}, "-1" + starIcon + "\n-2" + crystalIcon},
      {{{Star()}}, "Play levels\nto earn " + starIcon},
      {{{crystal}}, "Explore to find\nthese items!"}};
  int completed = 0;
  for (const auto& [entity, words] : cases) {
    Get<ICurrencyTextViewManager>()->ShowText(entity, [&] { ++completed; });
    EXPECT_EQ(game->world.First<CurrencyTextView>()->Owner().InChildren<Text>()->text, words);
  }
  EXPECT_EQ(completed, 3);
  player->See("these items!");
  player->Wait(3);
  EXPECT_EQ(completed, 4);
}

TEST_F(HudParts, AFloatingTextOfAThingAtTheEdgeOfTheScreenCanBeRead) {
  const Camera& camera = *Camera::Main(game->world);
  const Vec2 screen = game->world.Use<Drawing>().ScreenSize();
  Get<ICurrencyTextViewManager>()->ShowText({.ItemsIds = {Star()},
                                             .Mode = CurrencyTextEntity::Space::WorldSpace,
                                             .Position = camera.ScreenToWorld({0, screen.y}).XY()},
                                            {});
  player->Wait(1);
  const Object& words = game->world.First<CurrencyTextView>()->Owner().InChildren<Text>()->Owner();
  const Vec2 corner = camera.WorldToScreen(words.WorldCorners().topLeft);
  EXPECT_GT(corner.x, 0);
  EXPECT_LT(corner.y, screen.y);
}

TEST_F(HudParts, AtMostTenCalloutsOfRewardsAreMade) {
  const auto callout = game->world.Use<Assets>().Load<Template>("RewardCalloutText");
  Object& slot = Find("Chests");
  const size_t others = slot.ChildCount();
  for (int i = 1; i <= 11; ++i) Get<ICurrencyTextViewManager>()->ShowRewardCallout({{Star()}, {i}}, slot, callout);
  ASSERT_EQ(slot.ChildCount(), others + 10);
  player->See("+11");
  player->Wait(2);
  EXPECT_FALSE(slot.Child(others + 9).Get<RewardTextView>()->IsActive());
}

TEST_F(HudParts, NarrativesStayWithTheirFirstChapterUntilTheyAreAcknowledged) {
  Get<INarrativesViewManager>()->Open();
  player->See("Every lantern");
  player->See("a little paint");
  Get<INarrativesManager>()->OpenNarrative("narrative_1", "Chapter2");
  Get<INarrativesManager>()->CompleteJustUnlockedNarrative("narrative_2");
  player->Tap("Close");
  Start();
  const auto narratives = Get<INarrativesManager>();
  EXPECT_EQ(narratives->GetStartedNarrativeEntitiesForChapter("Chapter1").size(), 2u);
  EXPECT_FALSE(narratives->HasJustUnlockedNarratives("Chapter2"));
  EXPECT_TRUE(narratives->GetNarrativeEntityById("narrative_1")->JustUnlocked);
  EXPECT_FALSE(narratives->GetNarrativeEntityById("narrative_2")->JustUnlocked);
  EXPECT_THROW(narratives->OpenNarrative("unknown", "Chapter1"), std::invalid_argument);
  EXPECT_THROW(narratives->OpenNarrative("narrative_1", ""), std::invalid_argument);

  EXPECT_TRUE(narratives->HasJustUnlockedNarratives());
  narratives->CompleteJustUnlockedNarrative("narrative_1");
  EXPECT_FALSE(narratives->HasJustUnlockedNarratives());
}

TEST_F(HudParts, AnAchievementCountsUpToItsGoalAndThenRests) {
  for (const char* count : {"2 / 3", "3 / 3"}) {
    After(CheckAchievementSignal{"Mended", 2});
    player->See(count);
    player->Tap("Lovely!");
    Start();
  }
  for (const char* type : {"Mended", "Unknown"}) After(CheckAchievementSignal{type, 1});
  EXPECT_FALSE(Get<IPopupViewManager>()->IsPopups());
}

}  // namespace
}  // namespace lumora
