/*
 * Puts one map object named "it" into a test map, drives it with scripted requests and checks what
 * its view was asked to do and which state it is in. A script is a line of words: the fixture
 * turns a word into a call on the object or a sign from its view, then steps the game. Reading the
 * view's notes empties them, so an expectation covers only what came after the last reading.
 * Progress outlives a restart, which several tests use to check what was saved.
 */
#include "engine/geometry/collider.h"
#include "story/map/objects/test_objects.h"

namespace lumora {
namespace {

struct ObjectStates : ObjectsTest {
  static constexpr const char* Rigged = R"({"id": "old", "skeletonAnimationTemplate": "rig",
      "startInteractionAnimationName": "open", "endInteractionAnimationName": "shut",
      "customAnimations": [{"Name": "Wave", "Animation": "wave"}, {"Name": "Spin", "Animation": "spin"}]})";
  // Starts with a comma because it is appended after the looks. Number 3 names an animation that
  // the rigged look lacks, and number 4 names none at all.
  static constexpr const char* Numbers = R"(, "mapObjectAnimationData": [{"Number": 1, "Animation": "Wave"},
      {"Number": 2, "Animation": "Spin", "IsLooped": true}, {"Number": 3, "Animation": "Lost"}, {"Number": 4}])";

  // Does each word to the object "it", and then steps once; answers what its view was asked, and its state.
  std::string Do(const std::string& words) {
    MapObject& it = Thing("it");
    for (const std::string& word : Split(words, ' ')) {
      if (word == "use") it.TryInteract();
      if (word == "leave") it.StopInteract();
      if (word == "reset") it.ResetAnimation();
      if (word == "done") View("it").Complete();
      // Only sets a flag; the view's next reversed animation uses it up and reports that it is
      // done.
      if (word == "turned") View("it").isBack = true;
      if (std::isdigit(word.at(0))) it.SetAnimationState(std::stoi(word));
      // A word that matches nothing above, such as ".", is thus a plain step.
      Wait();
    }
    return View("it").News() + " | " + State("it");
  }
  // The object is put once, but the map is started anew before each case. The mask is expected in
  // any state but Idle.
  void Expect(const char* kind, const char* looks, std::vector<std::pair<const char*, const char*>> cases) {
    Put(kind, "it", looks, "", Numbers);
    for (const auto& [words, expected] : cases) {
      Start();
      EXPECT_EQ(Do(words), expected) << words;
      EXPECT_EQ(View("it").isMasked, State("it") != "Idle") << words;
    }
  }
};

// A "leave" during the opening waits for its end: "use leave leave" has only opened, and two
// completions later the door is shut. A "use" during the shutting turns it back, which is noted
// once a step until "turned". In the last case the "leave" comes while it turns back, so the door
// first gets fully open and then shuts again.
TEST_F(ObjectStates, ADoorOpensClosesAndTurnsBack) {
  Expect("DoorObject", Rigged,
         {{"use done . .", "open | Interaction"},
          {"use done leave done", "open shut | Idle"},
          {"use leave leave", "open | Interaction"},
          {"use leave leave done done", "open shut | Idle"},
          {"use done leave use . turned done .", "open shut back back | Interaction"},
          {"use done leave use turned leave done", "open shut back shut | Idle"},
          {"use done leave use leave turned done", "open shut back back shut | Idle"}});
}

// These looks name no animations, so the interaction is over without any completion from the view.
TEST_F(ObjectStates, WithoutARigAnInteractionEndsAtOnce) {
  Expect("MapObject", Looks, {{"use .", " | Interaction"}, {"use leave", " | Idle"}});
}

// A new number replaces a running loop without a stop in between, while "use" does not interrupt
// it. Number 3 finds no animation in the look and 9 has no record, so both leave the object idle,
// and a later reset has nothing to stop.
TEST_F(ObjectStates, CustomAnimationsEndAreReplacedOrAreStopped) {
  Expect("MapObject", Rigged,
         {{"1 done", "wave | Idle"},
          {"2 . .", "spin* | Animation"},
          {"2 1", "spin* wave | Animation"},
          {"2 reset", "spin* stop | Idle"},
          {"2 leave", "spin* stop | Idle"},
          {"2 use .", "spin* | Animation"},
          {"3 .", " | Idle"},
          {"4 9 reset", " | Idle"}});
}

// The view itself plays entering and leaving here, so no rig is needed. "Wave" reaches it as the
// record spells it, not as a look's "wave".
TEST_F(ObjectStates, AModelPlaysItsOwnStates) {
  Expect("MapObject3D", Looks,
         {{"use leave done done", "in out | Idle"},
          {"use done leave use . . done .", "in out out | Interaction"},
          {"1 . . done", "Wave | Idle"}});
}

// The view reports state 7 at 0.4, but the progress keeps 7 with 0. After the restart the view is
// put back to 7 while the machine is in Idle; a reset clears the record, so the next start asks
// for nothing.
TEST_F(ObjectStates, AModelsLoopIsBackAfterARestartUntilItIsStopped) {
  Put("MapObject3D", "it", Looks, "", Numbers);
  Start();
  Do("2 . .");
  EXPECT_EQ(Thing("it").ProgressModel->animationState, (ObjectAnimationState{7, 0}));
  Start();
  EXPECT_EQ(Do("."), "at7 | Idle");
  Do("2 . . reset");
  Start();
  EXPECT_EQ(Do("."), " | Idle");
}

TEST_F(ObjectStates, OneThatIsNotAvailableIsNotUsed) {
  Put("MapObject3D", "it", Looks);
  Start();
  Thing("it").model.availableForInteraction = false;
  EXPECT_EQ(Do("use ."), " | Idle");
}

// Brightening takes 3 seconds, so after 1.5 the fade is 1 - 1.5 / 3 = 0.5. The first "use" falls
// into the locked time and is lost; the second comes while it brightens and is carried out at the
// end.
TEST_F(ObjectStates, ALockedRoomDropsRequestsAndAnOpenedOneKeepsThemForThreeSeconds) {
  Put("MapObject", "it", Rigged);
  Start();
  Room("garden").FadeGroup(true);
  EXPECT_EQ(Do(". use"), " | Fade");
  EXPECT_EQ(View("it").fade, 1);
  Room("garden").FadeGroup(false);
  Wait(1.5);
  EXPECT_FLOAT_EQ(View("it").fade, 0.5f);
  Wait(1.5);
  EXPECT_EQ(Do("."), " | Idle");
  EXPECT_EQ(View("it").fade, 0);

  Room("garden").FadeGroup(true);
  Wait();
  Room("garden").FadeGroup(false);
  Do("use");
  Wait(3);
  EXPECT_EQ(Do("."), "open | Interaction");
}

TEST_F(ObjectStates, AHiddenOneCannotBeTappedAndStaysHiddenAfterARestart) {
  Put("MapObject", "it", R"({"id": "old", "paths": [[[0, 0], [1, 0], [1, 1]]]})", R"(, "flip": true)");
  // The path is a triangle that holds (0.8, 0.2). The flip mirrors it, so the tap goes to -0.8.
  const auto isHit = [&] {
    // Qualified, because the fixture has a Pick of its own that would hide this one.
    return !lumora::Pick(game->world, Thing("it").Owner().Position().XY() + Vec2{-0.8f, 0.2f}, "HitAreaCollider")
                .empty();
  };
  Start();
  EXPECT_TRUE(isHit());
  Thing("it").SetHidden(HiddenState::HideObject);
  Wait();
  EXPECT_FALSE(isHit());
  Start();
  EXPECT_TRUE(View("it").isHidden);
  Thing("it").SetHidden(HiddenState::ShowObject);
  Wait();
  EXPECT_FALSE(View("it").isHidden);
  EXPECT_TRUE(isHit());
}

// Starting an upgrade clears the saved hiding, which belonged to the old look. The second round
// checks the same from the saved progress.
TEST_F(ObjectStates, ANewLookOfAHiddenOneShowsAlsoAfterARestart) {
  Put("MapObject", "it", Looks);
  Start();
  Thing("it").SetHidden(HiddenState::HideObject);
  Wait(0.1);
  Thing("it").UpgradeToState(0, true);
  Wait(0.1);
  for (const bool isRestarted : {false, true}) {
    if (isRestarted) Start();
    EXPECT_EQ(View("it").look + ' ' + State("it"), "red Idle");
    EXPECT_FALSE(View("it").isHidden || Thing("it").IsHidden());
  }
}

// The progress is changed behind the machine's back, and only the new activation brings it to the
// view. Two machines remain, the object's own and the outdoor one, so the replaced one was taken
// off the list.
TEST_F(ObjectStates, ActivatingItAgainTakesBackWhatItsStateDid) {
  Put("MapObject", "it", R"({"id": "none", "isHidden": true}, {"id": "new", "parentStateId": "none"})");
  Start();
  MapObject& it = Thing("it");
  it.ProgressModel->Upgrade("new", 1);
  it.Activate(it.model, it.ProgressModel, *services);
  Wait();
  EXPECT_FALSE(View("it").isHidden);
  EXPECT_EQ(View("it").look, "new");
  EXPECT_EQ(it.StateMachines().size(), 2);
}

// At level 2 the unknown id stays in the save, though "gold" is shown. At level 0 activation
// replaces it with the first look, and so the upgrade to "red" counts as level 1.
TEST_F(ObjectStates, AnUnknownSavedLookShowsTheNearestForGoodUnlessItWasTheFirst) {
  Put("MapObject", "it", Looks);
  Start();
  Thing("it").ProgressModel->Upgrade("lost", 2);
  Start();
  EXPECT_EQ(Do("use ."), " | WrongSkinHandler");
  EXPECT_EQ(View("it").look, "gold");
  EXPECT_EQ(Saved("it"), "lost 2");

  Thing("it").ProgressModel->Upgrade("lost", 0);
  Start();
  Thing("it").UpgradeToState(0, true);
  Wait(0.1);
  EXPECT_EQ(Saved("it"), "red 1");
}

// The save already says "a 1" while "pop" still plays. The loop "whirl" sends no completion, so
// its limit of 2 seconds ends it: still running at about 1.9, over 0.2 later.
TEST_F(ObjectStates, AnUpgradeIsSavedBeforeItPlaysAndAlwaysEnds) {
  Put("MapObject", "it", R"({"id": "old"},
      {"id": "a", "parentStateId": "old", "skeletonAnimationTemplate": "rig", "upgradeAnimationName": "pop"},
      {"id": "b", "parentStateId": "a", "skeletonAnimationTemplate": "rig", "upgradeAnimationName": "whirl",
       "upgradeAnimationLoop": true, "upgradeAnimationDurationSec": 2})");
  Start();
  Thing("it").UpgradeToState(0, true);
  EXPECT_EQ(Do(". ."), "begin:a pop | Upgrade");
  EXPECT_EQ(Saved("it"), "a 1");
  EXPECT_EQ(Do("done"), " | Idle");
  Thing("it").UpgradeToState(0, true);
  Wait(1.9);
  EXPECT_EQ(Do("."), "begin:b whirl* | Upgrade");
  Wait(0.2);
  EXPECT_EQ(State("it"), "Idle");
}

// The first completion swaps the look between the halves, hence "begin:old" but "end:blue". The
// second one ends the state.
TEST_F(ObjectStates, AModelUpgradesInTwoHalves) {
  Put("MapObject3D", "it", Looks);
  Start();
  Thing("it").UpgradeToState(1, true);
  EXPECT_EQ(Do(". done"), "begin:old end:blue | Upgrade");
  EXPECT_EQ(Do("done"), " | Idle");
}

// The end event fires from inside the state's own ending, so the machine is replaced, and later
// destroyed, in the middle of its step. After the second part `it` refers to nothing, so the check
// asks the world by id.
TEST_F(ObjectStates, AListenerMayDestroyTheObjectOrActivateItAgain) {
  Put("MapObject", "it", Looks);
  Start();
  MapObject& it = Thing("it");
  Subscription listening = it.UpgradeObjectEndEvent.On([&](auto&) { it.DefaultActivate(*services); });
  it.UpgradeToState(1, true);
  EXPECT_EQ(Do(". . ."), " | Idle");
  listening = it.UpgradeObjectEndEvent.On([&](auto&) { game->world.DestroyNow(it.Owner()); });
  it.UpgradeToState(0, true);
  Wait(0.2);
  EXPECT_FALSE(services->World->GetMapObjectById("it"));
}

}  // namespace
}  // namespace lumora
