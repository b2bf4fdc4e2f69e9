/*
 * Walks through the tutorials of the map and lets each of seven disturbances happen at each step,
 * then checks that the player can still get back to a free map. A round restocks what earlier
 * rounds used up, brings the tutorial to the wanted step, disturbs it, gets on by taps, undoes the
 * disturbance and marks all tutorials completed, so that the next round starts from the same
 * state. The fields step, lesson and comeBack carry the present round from one method to the next.
 * A missed expectation of the player comes as a thrown Disappointment, which the loop over the
 * rounds turns into a failure. Two smaller tests look at dragging the map from a speech bubble and
 * at a tutorial that has to wait for a choice.
 */
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "game/testing.h"
#include "modules/chests/chests_profile.h"
#include "modules/relic_trails/relic_trails_manager.h"
#include "modules/tutorial_engine/map_tutorial_manager.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/players/story_player.h"

namespace lumora {
namespace {

using Item = QVInventoryItemsGenerated;

// Whatever comes between while a tutorial of the map shows something, the player gets on by taps alone.
class DisturbedTutorials : public GameTest {
 protected:
  // The name goes into the trace of a failure; the method is called on the fixture once the step
  // is in view.
  struct Disturbance {
    const char* name;
    void (DisturbedTutorials::*happen)();
  };

  // Each tutorial starts only when the test says so.
  void Start() {
    Launch();
    player = std::make_unique<Player>(*game);
    onMap = std::make_unique<StoryPlayer>(*player, game->world);
    onMap->Arrive();
    // Must come before tutorials are switched on, or one that is not completed yet could start by
    // itself.
    CompleteAll();
    player->ShowTutorials(true);
  }
  void CompleteAll() {
    Tutorials().StopCurrentTutorial();
    auto& completed = Get<IPlayerProfileManager>()->GetOrEmpty<TutorialProgressPlayerProfile>()->CompletedTutorials;
    // The list is built anew, so that repeated calls leave no duplicates in it.
    completed.clear();
    for (const auto& tutorial : Get<MapTutorials>()->Tutorials) completed.push_back(tutorial->TutorialId);
  }

  // What the steps before have used up.
  void GiveAnew() {
    IPlayerProfileManager& profile = *Get<IPlayerProfileManager>();
    for (int lives = 0; lives < 5; ++lives) Get<ILivesManager>()->IncreaseLives();
    Get<IItemsManager>()->GrantItems({{Item::Star_Id, 1}, {Item::Coin_Id, 10}}, "", false);
    profile.GetOrEmpty<RelicTrailsPlayerProfile>()->LastCompletedThreshold = -1;
    auto& season = dynamic_cast<RelicTrailsManager&>(*Get<IRelicTrailsManager>());
    season.UpdateModel(Season(season.PrepareAndGetSeasonData()));  // looks at the profile
    // Slots and active chest are emptied first, so that chests of earlier rounds do not pile up
    // and the new one finds a place.
    profile.GetOrEmpty<ChestsPlayerProfileState>()->ChestsInSlot.clear();
    profile.GetOrEmpty<ChestsPlayerProfileState>()->ActiveChest = {};
    std::vector<AddChestSuccess> added;
    std::vector<AddChestFailed> failed;
    Get<IChestsManager>()->AddChests({{"BronzeChest", false}}, added, failed);
    player->Wait(0.5);
  }

  // Steps count from 0: for step 2 the hand is followed twice, and then the guide of the third
  // step has to be in view.
  void SeeStep(const std::string& id, size_t step) {
    GiveAnew();
    if (id == "Region_01_Tutorial_03") onMap->SeeBubble("r01_m03");
    if (id == "Region_01_Tutorial_04") onMap->SeeBubble("r01_m06");
    // CompleteAll has marked this tutorial as completed, so its progress has to go before it can
    // be shown again.
    Tutorials().ClearTutorialProgress(id);
    Tutorials().TryToShowTutorial(id);
    for (size_t before = 0; before < step; ++before) {
      onMap->FollowHand();
      player->Wait(1);
      // A reward that a step gave would cover the hand of the next one.
      if (player->IsInFront("RewardScreenPopup")) player->Tap("Tap to continue");
    }
    onMap->SeeGuide();
  }

  // The places are shares of the screen, so they hold for any size: at 1000 by 2000 the first
  // touch lands at (350, 60).
  void TapAstray() {
    const Vec2 screen = game->world.Use<Drawing>().ScreenSize();
    for (const Vec2 share : {Vec2(0.35f, 0.03f), Vec2(0.1f, 0.35f), Vec2(0.9f, 0.6f), Vec2(0.02f, 0.5f)})
      player->Touch(share * screen);
  }
  void OpenPopup() { Get<IMessagePopupViewManager>()->ShowPopup({"Settings", "Sound"}); }
  bool IsWithinPopup() { return Get<IPopupViewManager>()->IsPopups(); }  // where nobody can start a level
  // Lives are taken until the manager refuses: with five of them, lost ends at 5 and the sixth try
  // brings up the popup. The popup stays open for GetOn to close, but the lives come back at once,
  // because getting on may lead into a level.
  void HaveNoLife() {
    if (IsWithinPopup()) return;
    const auto lives = Get<ILivesManager>();
    int lost = 0;
    for (; lives->TryToDecreaseLives(); ++lost)               // the last time the player is told
      Get<SignalBus>()->Fire(OnLevelMovesChangedSignal{-1});  // or the level gives its life back
    player->SeePopup("NotEnoughtLivesPopup");
    while (lost-- > 0) lives->IncreaseLives();
  }
  // The level is asked for by a signal, so no button needs to be in reach while the tutorial is
  // showing.
  void LoseLevel() {
    if (IsWithinPopup()) return;
    Get<SignalBus>()->Fire(LevelStartRequestSignal{Get<ILevelManager>()->GetCurrentLevel()});
    LeaveLevel();
  }
  void PanAway() {
    Object& camera = Camera::Main(game->world)->Owner();
    // The way back keeps a Ref and tests it, because the camera may no longer exist when the round
    // ends.
    comeBack = [camera = Ref(camera), place = camera.Position()] {
      if (camera) camera->SetPosition(place);
    };
    camera.SetPosition({60, 60, 0});
    player->Wait(0.5);
  }
  // Only a step that ends with a click has a target to hide, and of several paths the first is
  // taken. For other steps, or when the object is not found, nothing happens and the round goes on
  // undisturbed.
  void TakeTargetAway() {
    const auto* const click = dynamic_cast<const ClickOnAnyButtonCondition*>(step->EndStepCondition.get());
    Object* const target = click ? FindSceneObjectByPath(game->world, click->SceneObjectsToClick[0]) : nullptr;
    if (!target) return;
    comeBack = [target = Ref(target)] {
      if (target) target->SetActive(true);
    };
    target->SetActive(false);
    player->Wait(0.5);
  }
  // Start replaces game, player and onMap. The id is taken from lesson, and whoever holds a
  // pointer into the old game's tutorials has to look it up again.
  void BeKilled() {  // and begin the tutorial anew
    Kill();
    Start();
    Tutorials().ClearTutorialProgress(lesson);
    Tutorials().TryToShowTutorial(lesson);
  }

  // Each try does one thing: follow the hand, tap a way out, or wait a second for something to
  // appear. Forty tries without a free map or a bubble to tap count as being locked in.
  void GetOn() {
    player->Wait(1);
    for (int taps = 0; taps < 40; ++taps) {
      if (IsFree()) return;
      if (onMap->SeesGuide() && IsBubble(*step)) return;  // it can be tapped
      if (onMap->SeesGuide()) {
        onMap->FollowHand();
        player->Wait(1);
        // The hand may point at the way into a level; the map can only be judged after leaving it
        // again.
        if (onMap->EntersLevel()) LeaveLevel();
      } else if (!TapWayOut()) {
        player->Wait(1);
      }
    }
    FAIL() << "the player cannot get on";
  }
  // Nothing keeps him from the map, for longer than from one step to the next.
  bool IsFree() {
    // Between two steps there is a moment without a guide, which a single look would take for
    // freedom. Three looks 0.6 seconds apart have to agree, and the first that does not ends the
    // check.
    for (int looks = 0; looks < 3; ++looks, player->Wait(0.6))
      if (onMap->SeesGuide() || !player->CanTap("Settings")) return false;
    return true;
  }
  // Named buttons go first; tapping beside is tried only while a popup is open. False tells GetOn
  // that there was nothing to tap and that it should wait.
  bool TapWayOut() {
    for (const char* button : {"Tap to continue", "All right", "Ok", "Close"})
      if (player->CanTap(button)) return player->Tap(button), true;
    if (IsWithinPopup()) return player->TapBeside(), true;
    return false;
  }
  void LeaveLevel() {
    onMap->EnterLevel();
    player->Play(Player::Skill::Hopeless, 1);
    // The first Leave belongs to the level, the second to the popup that asks again, so the popup
    // has to be seen in between.
    player->Tap("Leave");
    player->SeePopup("QuitGamePopup");
    player->Tap("Leave");
    player->SeeNoPopup();
  }
  // Looks at the first path only, as TakeTargetAway does.
  static bool IsBubble(const MapTutorialStep& step) {
    const auto* const click = dynamic_cast<const ClickOnAnyButtonCondition*>(step.EndStepCondition.get());
    return click && click->SceneObjectsToClick[0].starts_with("MapObjectBubble");
  }

  void DisturbEachStepOf(const std::string& id) {
    lesson = id;
    const auto tutorial = Get<MapTutorials>()->Find(id);
    const Disturbance all[] = {{"stray taps", &DisturbedTutorials::TapAstray},
                               {"a popup on top", &DisturbedTutorials::OpenPopup},
                               {"no life", &DisturbedTutorials::HaveNoLife},
                               {"a lost level", &DisturbedTutorials::LoseLevel},
                               {"the target panned away", &DisturbedTutorials::PanAway},
                               {"the target gone", &DisturbedTutorials::TakeTargetAway},
                               {"a kill", &DisturbedTutorials::BeKilled}};
    for (size_t i = 0; i < tutorial->Steps.size(); ++i)
      for (const Disturbance& disturbance : all) {
        SCOPED_TRACE(id + ", step " + std::to_string(i + 1) + ": " + disturbance.name);
        // Set before the disturbance, because TakeTargetAway reads the target from it.
        step = &tutorial->Steps[i];
        try {
          SeeStep(id, i);
          (this->*disturbance.happen)();
          // Looked up again because BeKilled has started another game, with tutorials of its own.
          step = &Get<MapTutorials>()->Find(id)->Steps[i];
          GetOn();
        } catch (const Disappointment& disappointment) {
          FAIL() << disappointment.what();
        }
        // The exchange leaves comeBack empty, so that the next round cannot run this way back a
        // second time.
        Call(std::exchange(comeBack, {}));
        CompleteAll();
        // FAIL in GetOn leaves only that method, so the loop has to ask for itself whether to
        // stop.
        if (HasFatalFailure()) return;
      }
  }

  IMapTutorialsManager& Tutorials() { return *Get<IMapTutorialsManager>(); }

  std::unique_ptr<Player> player;
  std::unique_ptr<StoryPlayer> onMap;
  std::string lesson;
  const MapTutorialStep* step = nullptr;
  Callback comeBack;  // of what was taken away
};

// The missions in between bring the map to where the next tutorials belong. Tutorial_03 waits for
// the bubble of r01_m03, so that mission may be played only after it. Once a round has failed
// fatally, the remaining tutorials are skipped.
TEST_F(DisturbedTutorials, NeverLockThePlayerIn) {
  Start();
  DisturbEachStepOf("Region_01_Tutorial_01");
  onMap->PlayMission("r01_m02");
  DisturbEachStepOf("Region_01_Tutorial_02");
  DisturbEachStepOf("Region_01_Tutorial_03");
  onMap->PlayMission("r01_m03");
  onMap->PlayMission("r01_m04");
  for (const char* id : {"Region_01_Tutorial_04", "Region_01_Tutorial_05", "Region_01_Tutorial_06", "ChestTutorial",
                         "Region_01_RelicTrails_Tutorial_01", "NewTaskPlusOutOfMagGlass", "TasksListPlusBasicChoise"})
    if (!HasFatalFailure()) DisturbEachStepOf(id);
}

TEST_F(DisturbedTutorials, LetNobodyDragTheMapByTheirWordsUnlessTheyAskForIt) {
  Start();
  // Drags from the middle of the speech bubble 200 to the left and returns how far the camera
  // went.
  const auto dragged = [this](const std::string& id) {
    Tutorials().ClearTutorialProgress(id);
    Tutorials().TryToShowTutorial(id);
    onMap->SeeGuide();
    // The camera has to be at rest before its place is noted, or its own movement would count as
    // dragging.
    player->Wait(2);
    const Object& eye = Camera::Main(game->world)->Owner();
    const Vec3 before = eye.Position();
    const Vec2 words = Player::MiddleOf(*game->world.First<MapTutorialSpeech>()->Owner().FindChild("Bubble"));
    player->Drag(words, words - Vec2(200, 0));
    const float way = (eye.Position() - before).Length();
    CompleteAll();
    return way;
  };
  EXPECT_LT(dragged("Region_01_Tutorial_01"), 0.01f);
  EXPECT_GT(dragged("Region_01_Tutorial_04"), 1);
}

// While the two looks are on offer, the tutorial must hold back its guide. After the cancel it has
// to appear without being asked for again.
TEST_F(DisturbedTutorials, WaitUntilALookIsChosen) {
  Start();
  const std::string type = UpgradeObjectProcessData::ExecutorType;
  Get<SignalBus>()->Fire(OnExecutorExecuteSignal{type, std::vector<UpgradeObjectProcessData>(2)});
  player->Wait(1);
  Tutorials().ClearTutorialProgress("Region_01_Tutorial_04");
  Tutorials().TryToShowTutorial("Region_01_Tutorial_04");
  player->Wait(3);
  EXPECT_TRUE(player->CanTap("Look1"));
  EXPECT_FALSE(onMap->SeesGuide());
  Get<SignalBus>()->Fire(OnExecutorCancelSignal{type});
  onMap->SeeGuide();
}

}  // namespace
}  // namespace lumora
