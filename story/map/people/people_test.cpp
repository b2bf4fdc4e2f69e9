/*
 * Drives people through orders on a loaded map and checks, frame by frame or after some seconds,
 * where they stand, which state they are in and which clip shows. Many tests begin with Ada(),
 * which loads the scene and puts her into it; documents that a test adds to the files come before
 * the scene is loaded. Wait() passes one frame, and with a number it passes that many seconds. A
 * test that provokes an error has to count and clear it, because the teardown fails on what is
 * left.
 */
#include <gtest/gtest.h>

#include "engine/device/input.h"
#include "engine/draw/renderers.h"
#include "engine/objects/template.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/test_people.h"

namespace lumora {
namespace {

class PeopleTest : public testing::Test, public TestPeopleScene {
 protected:
  // The message is evaluated only when the expectation fails, so front() is not reached on an
  // empty list.
  void TearDown() override { EXPECT_TRUE(game->errors.empty()) << game->errors.front(); }

  // Loads the scene on each call, so a loop that calls it puts Ada on the map anew in every round.
  NpcView& Ada(Vec2 cell = {2.5f, 2.5f}) {
    Load();
    return Put("Ada", cell);
  }
  // Gives up after 1000 frames, so that a state that never comes fails the test instead of hanging
  // it. The assertion returns from this helper only; the calling test goes on.
  void WaitFor(const NpcView& npc, NpcState state) {
    for (int frame = 0; npc.State() != state && frame < 1000; ++frame) Wait();
    ASSERT_EQ(npc.State(), state);
  }
  static std::string Shown(const NpcView& npc) { return AnimatorOf(npc).State().name.Name(); }
  // The clip of the gesture that shows.
  static std::string Gesture(const NpcView& npc) {
    // A gesture plays in a slot state, whose name does not tell the clip, but the slot's behaviour
    // knows it. When no slot shows, the state's own name is returned, hence "Idle" once a gesture
    // is over.
    for (const auto* slot : AnimatorOf(npc).Behaviours<CustomAnimationBehaviour>())
      if (Shown(npc) == slot->stateName) return slot->CurrentAnimation;
    return Shown(npc);
  }
  static Renderer& Figure(const NpcView& npc) { return *npc.Owner().Get<Renderer>(); }

  // The halves are the middles of cells, here of (2, 7) and (3, 15). The second place is upstairs.
  static constexpr Vec2 InHall{2.5f, 7.5f}, InLoft{3.5f, 15.5f};
};

TEST_F(PeopleTest, AWalkKeepsItsPaceAroundCornersAndThroughADoor) {
  NpcView& ada = Ada({8.5f, 3.5f});
  ada.ExecuteMoveToAction(InHall);
  Wait();
  int slowFrames = 0;
  // A walk that gets stuck leaves the loop after 100 frames without progress, and the count then
  // fails the test.
  for (Vec3 last = ada.GetCurrentCellPositonInterpolated(); ada.IsMoving() && slowFrames < 100;) {
    Wait();
    const Vec3 now = ada.GetCurrentCellPositonInterpolated();
    const float step = (now - std::exchange(last, now)).Length();
    // The usual pace is two cells a second, so a frame covers at most 2 * Frame cells; the
    // thousandth allows for rounding. A leap at a corner or through the door would exceed it.
    EXPECT_LT(step, 2 * Frame + 1e-3);
    slowFrames += step < 1e-4f;
    EXPECT_NE(ada.GetCurrentCellPosition(), Vec3Int(7, 3));  // the pot
    // The flag converts to 1 or 0, so the walking clip has to stop in the very frame in which the
    // walk ends.
    EXPECT_EQ(AnimatorOf(ada).GetFloat("Speed"), ada.IsMoving());
  }
  EXPECT_EQ(slowFrames, 0);
  EXPECT_TRUE(IsAt(ada, InHall));
  EXPECT_EQ(States(), "Move Door Move Idle");
}

TEST_F(PeopleTest, AClosedDoorALockedRoomAndTheVoidStopAWalk) {
  NpcView& ada = Ada();
  // The way to the hall leads through this door, so the walk ends in front of it, in cell (2, 4).
  Thing("door").model.availableForInteraction = false;
  ada.ExecuteMoveToAction(InHall);
  Wait(4);
  EXPECT_EQ(ada.GetCurrentCellPosition(), Vec3Int(2, 4));
  EXPECT_FALSE(ada.IsMoving());

  // Both orders are marked as input, for which a locked room is no goal, so she stays where she
  // is.
  ada.ExecuteMoveToAction({8.5f, 6.5f}, true);
  ada.ExecuteMoveToObjectAction(Thing("barrel"), true);
  Wait(1);
  EXPECT_EQ(ada.GetCurrentCellPosition(), Vec3Int(2, 4));

  ada.ExecuteMoveToAction({60, 60});
  EXPECT_FALSE(ada.IsMoving());
  // The three orders above log one error between them. It is cleared here, or the teardown would
  // report it.
  ASSERT_EQ(game->errors.size(), 1u);
  game->errors.clear();
}

TEST_F(PeopleTest, TheMainCharacterTellsTheMapOfRoomsAndFloorsAndOthersFollowTheirFloor) {
  NpcView& ada = Ada();
  NpcView& bo = Put("Bo", {4.5f, 15.5f}, FloorLevel::SecondFloor);
  // Bo is upstairs while Ada is below, so he is hidden. From here on he shows just while the two
  // are on the same floor: she goes up, he goes down, and at last she is put down there too.
  EXPECT_FALSE(Figure(bo).IsEnabled());
  EXPECT_TRUE(Room("hall").WasShownFromOutside());

  ada.ExecuteMoveToAction(InLoft);
  Wait(12);
  EXPECT_EQ(States(), "Move Door Move Stairs Move Idle");
  EXPECT_TRUE(IsAt(ada, InLoft));
  EXPECT_FALSE(Room("hall").WasShownFromOutside());
  EXPECT_EQ(ada.Owner().Get<SortingGroup>()->sortingLayer, "SecondFloor_OBJECT_GENERATED");
  EXPECT_TRUE(Figure(bo).IsEnabled());

  bo.ExecuteMoveToAction(InHall);
  Wait(10);
  EXPECT_TRUE(IsAt(bo, InHall));
  EXPECT_EQ(bo.model.floorLevel, FloorLevel::Main);
  EXPECT_FALSE(Figure(bo).IsEnabled());

  ada.TeleportToPosition({1.5f, 1.5f}, FloorLevel::Main);
  EXPECT_TRUE(Figure(bo).IsEnabled());
  EXPECT_TRUE(Room("hall").WasShownFromOutside());
}

TEST_F(PeopleTest, AClimberIsNeverDrawnBehindTheStairsOrUnderTheUpperFloor) {
  NpcView& ada = Ada(InHall);
  const auto [foot, head] = Thing<StairsObject>("stairs").FindFirstAndLastSplineLocalPoints();
  // Up and then down again, so that both directions along the stairs are checked.
  for (const Vec2 goal : {InLoft, InHall}) {
    ada.ExecuteMoveToAction(goal);
    WaitFor(ada, NpcState::StairsInteraction);
    for (Wait(); ada.State() == NpcState::StairsInteraction; Wait()) {
      const Vec3 at = ada.Owner().Position();
      // While y rises along the stairs, z has to fall at least as much. With a foot at y = 1, a
      // climber at y = 3 needs a z below -1.99.
      ASSERT_LT(at.y + at.z, foot.y + 0.01f);
      // From one unit below the head upwards she must already be on the upper floor's layer;
      // further down either layer will do.
      ASSERT_TRUE(at.y < head.y - 1 || Figure(ada).sortingLayer == "SecondFloor_OBJECT_GENERATED");
    }
    Wait(3);
    // The depth that was lent to her for the climb is gone once she walks on the flat.
    EXPECT_EQ(ada.Owner().Position().z, 0);
  }
  EXPECT_EQ(Figure(ada).sortingLayer, "Main_OBJECT_GENERATED");
}

TEST_F(PeopleTest, AnOrderInADoorOrOnTheStairsIsFollowedFromTheirFarEnd) {
  for (const NpcState passage : {NpcState::DoorInteraction, NpcState::StairsInteraction}) {
    NpcView& ada = Ada();
    ada.ExecuteMoveToAction(InLoft);
    WaitFor(ada, passage);
    // The order arrives 0.4 seconds into the passage, which she has to finish first. Even from the
    // stairs she ends on the main floor, so there she goes up, turns round and comes down to the
    // chair.
    Wait(0.4);
    ada.ExecuteMoveToObjectAction(Thing("chair"));
    Wait(12);
    EXPECT_EQ(ada.State(), NpcState::SitInteraction);
    EXPECT_EQ(ada.model.floorLevel, FloorLevel::Main);
  }
}

TEST_F(PeopleTest, APersonSitsWithTheBackToTheChairBehindItsMaskUntilTheNextOrder) {
  NpcView& ada = Ada(InHall);
  Thing("chair").model.stencilMaskRefValue = 7;
  ada.ExecuteMoveToObjectAction(Thing("chair"));
  Wait(5);
  EXPECT_EQ(Shown(ada), "Sit");
  // 180 and -180 degrees are the same heading, so the sign is dropped.
  EXPECT_NEAR(std::abs(ada.GetOrientationAngle()), 180, 1);
  EXPECT_EQ(Figure(ada).SharedMaterial().stencil, Stencil::Outside);
  EXPECT_EQ(*Figure(ada).SharedMaterial().properties.numbers.Find("_StencilRef"), 7);

  ada.ExecuteMoveToAction(InHall);
  Wait(0.4);
  EXPECT_EQ(ada.State(), NpcState::SitInteraction);  // she does not glide off while she rises
  Wait(3);
  // Between sitting and walking she passes through Idle, which is where the rise ends and the
  // waiting order takes over.
  EXPECT_EQ(States(), "Move Sit Idle Move Idle");
  EXPECT_EQ(Figure(ada).SharedMaterial().stencil, Stencil::Off);
}

TEST_F(PeopleTest, AnOrderAtAnyMomentOfSittingDownOrUsingAThingIsFollowed) {
  NpcView& ada = Ada(InHall);
  for (const auto& [id, state] :
       {std::pair("chair", NpcState::SitInteraction), {"left pot", NpcState::DefaultInteraction}}) {
    Thing(id).model.interactionPoint = InteractionPointType::DownRight;
    // The delays place the new order at the start of the interaction and at later moments of it.
    // The rounds share one Ada, so each begins where the last one ended.
    for (const double delay : {0.0, 0.1, 0.3, 0.7}) {
      ada.ExecuteMoveToObjectAction(Thing(id));
      WaitFor(ada, state);
      Wait(delay);
      // The goal is taken from where she stands at this moment, one cell lower in y, so it differs
      // from round to round.
      const Vec2 goal = ada.GetCurrentCellPositonInterpolated().XY() - Vec2(0, 1);
      ada.ExecuteMoveToAction(goal);
      Wait(3);
      EXPECT_TRUE(IsAt(ada, goal)) << id << ' ' << delay;
      EXPECT_EQ(Shown(ada), "Idle");
    }
  }
}

TEST_F(PeopleTest, TurnsTakeTheirTimeAndTheFigureLooksWhereTheBodyDoes) {
  const Curve fromZero = Curve::Linear();
  // Each turn covers 90 degrees. At 90 degrees a second that is 1 second, and the default's 0.125
  // seconds amount to 720 degrees a second. At a steady 900 it would take 0.1 seconds, but with
  // the curve 0.56 are expected. A duration of zero is as good as instant.
  const std::pair<NpcTurn, double> cases[] = {
      {{NpcRotationMode::Instant}, 0},         {{}, 0.125},
      {{NpcRotationMode::SetSpeed, 0, 90}, 1}, {{NpcRotationMode::SetSpeed, 0, 900, fromZero}, 0.56},
      {{NpcRotationMode::SetDuration, 2}, 2},  {{NpcRotationMode::SetDuration, 0}, 0}};
  NpcView& ada = Ada();
  for (const auto& [turn, seconds] : cases) {
    ada.SetOrientationAngle(0, true);
    // From cell (2.5, 2.5) this point lies straight along y, which is heading 0; the next one lies
    // along x, which is heading 90.
    ada.LookAt({2.5f, 9}, true);
    ada.LookAt({9, 2.5f}, turn);
    double took = 0;
    for (; ada.IsRotating() && took < 5; took += Frame) Wait();
    EXPECT_NEAR(took, seconds, 0.07);
    EXPECT_NEAR(ada.GetOrientationAngle(), 90, 1);
  }
  // The figure's own z axis is its front. Flattened to x and y it has to point along the cells' x
  // as the world shows it; 0.999 allows for less than 3 degrees.
  const Vec2 looks = (ada.Owner().Rotation() * Vec3(0, 0, 1)).XY().Normalized();
  EXPECT_GT(Dot(looks, Navigation().CellToWorld({1, 0}).XY().Normalized()), 0.999f);
  // Its y axis may lean by about 30 degrees at most, as the cosine of 30 degrees is 0.866.
  EXPECT_GT((ada.Owner().Rotation() * Vec3(0, 1, 0)).y, 0.86f);
}

TEST_F(PeopleTest, ATurnThatIsAskedForOnTheWayIsMadeAtItsEnd) {
  NpcView& ada = Ada({8.5f, 3.5f});
  const auto& body = *game->world.First<NpcPhysicsController>();
  // Heading 90 is towards growing x, while the goal lies at a smaller x, so she must turn right
  // round before she can walk.
  ada.SetOrientationAngle(90, true);
  ada.ExecuteMoveToAction({4.5f, 3.5f});  // behind her
  Wait(2 * Frame);
  EXPECT_TRUE(body.IsRotationToMovementPointNeeded());
  Wait(0.5);
  EXPECT_TRUE(ada.IsMoving() && !body.IsRotationToMovementPointNeeded());
  // Seen from the goal this point is at heading 0, but from (7.5, 3.5) it would be at about -29
  // degrees. The last check can therefore tell a turn made at the end from one made on the way.
  ada.LookAt({4.5f, 9}, false);
  Wait(4);
  EXPECT_FALSE(body.IsRotationToMovementPointNeeded());
  EXPECT_NEAR(ada.GetOrientationAngle(), 0, 1);
}

// Each row gives the cells covered in the first second, then the state that shows and the rate of
// its clip. Half the factor halves the 2 cells to 1. With number 5 a factor of 3 gives 6 cells and
// not 3 times 4, so its effect is limited, and the clip's rate stays at 3. The walk is 8 cells
// long, so that no row arrives within that second.
TEST_F(PeopleTest, AWalksNumberAndFactorSetThePaceOfBodyAndClip) {
  const struct {
    float factor;
    int number;
    float cells;
    const char *state, *parameter;
    float rate;
  } cases[] = {{1, 0, 2, "Walk", "Speed", 1},
               {0.5f, 4, 1, "Walk", "Speed", 0.5f},
               {1, 5, 4, "Move", "MoveAnimationSpeed", 3},
               {3, 5, 6, "Move", "MoveAnimationSpeed", 3}};
  for (const auto& walk : cases) {
    NpcView& ada = Ada({0.5f, 0.5f});
    ada.ExecuteMoveToAction({8.5f, 0.5f}, false, walk.factor, walk.number);
    Wait(1);
    EXPECT_NEAR(ada.GetCurrentCellPositonInterpolated().x - 0.5f, walk.cells, 0.25);
    EXPECT_EQ(Shown(ada), walk.state);
    EXPECT_EQ(AnimatorOf(ada).GetFloat(walk.parameter), walk.rate);
    Wait(8);
    EXPECT_EQ(Shown(ada), "Idle");
  }
}

TEST_F(PeopleTest, GesturesLastTheirTimeOrAreHeldAndOfThoseDuringABlendTheLastPlays) {
  NpcView& ada = Ada();
  ada.ExecutePlayCustomAnimation({1, 1});
  Wait(0.8);
  EXPECT_EQ(Gesture(ada), "moves/gesture1");
  Wait(0.8);
  EXPECT_EQ(Gesture(ada), "Idle");

  // This one is held, so after 3 seconds it still plays although its duration is 1.
  ada.ExecutePlayCustomAnimation({2, 1, true});
  Wait(3);
  EXPECT_EQ(Gesture(ada), "moves/gesture2");
  // The orders come two frames apart, while the figure is still blending into an earlier one; the
  // middle ones may be skipped, but not the last.
  for (const int number : {3, 4, 5}) {
    ada.ExecutePlayCustomAnimation({number});
    Wait(2 * Frame);
  }
  Wait(1);
  EXPECT_EQ(Gesture(ada), "moves/gesture5");

  ada.ExecutePlayCustomAnimation({5, 0.5f});  // the same again, but with an end
  Wait(1);
  EXPECT_EQ(Gesture(ada), "Idle");
}

TEST_F(PeopleTest, AGestureTakesThePlaceOfAWalkThatHasNotBegunOrCannotGoOn) {
  NpcView& ada = Ada();
  ada.ExecutePlayCustomAnimation(CustomAnimationOrder::Held(1));
  Wait(1);
  ada.ExecuteMoveToAction(InHall);
  // One frame is too short for her to leave the held gesture, so the walk is still waiting when
  // the next gesture replaces it.
  Wait();
  ada.ExecutePlayCustomAnimation(CustomAnimationOrder::Held(2));
  Wait(1);
  EXPECT_FALSE(ada.IsMoving());  // or whoever waits for the walk would wait for ever
  EXPECT_EQ(Gesture(ada), "moves/gesture2");

  Thing("door").model.availableForInteraction = false;
  // 0 stands for a stop, and is also the AnimationNumber that is expected after it. In both rounds
  // the walk has stalled at the closed door and must not be resumed.
  for (const int gesture : {3, 0}) {
    ada.ExecuteMoveToAction(InHall);
    Wait(4);
    gesture ? ada.ExecutePlayCustomAnimation(CustomAnimationOrder::Held(gesture)) : ada.ExecuteStopCustomAnimation();
    Wait(3);
    EXPECT_EQ(ada.GetCurrentCellPosition(), Vec3Int(2, 4));
    EXPECT_EQ(AnimatorOf(ada).GetInt("AnimationNumber"), gesture);
  }
}

TEST_F(PeopleTest, AGestureOnTheWayToAChairSeatsNobodyInTheAir) {
  NpcView& ada = Ada(InHall);
  ada.ExecuteMoveToObjectAction(Thing("chair"));
  // Taken before the gesture is asked for: it is the end of her walk beside the chair, and she may
  // not begin to sit anywhere else.
  const Vec2 beforeTheChair = ada.GoalCell();
  Wait(0.1);
  ada.ExecutePlayCustomAnimation(CustomAnimationOrder::Held(1));
  WaitFor(ada, NpcState::SitInteraction);
  EXPECT_TRUE(IsAt(ada, beforeTheChair));
}

TEST_F(PeopleTest, AStopDuringABlendAlsoDropsTheGestureThatWaited) {
  NpcView& ada = Ada();
  ada.ExecutePlayCustomAnimation({1});
  Wait(1);
  // The first of these starts a blend, and the second has to wait for it.
  for (const int number : {2, 3}) {
    ada.ExecutePlayCustomAnimation({number});
    Wait(2 * Frame);
  }
  // At four times the speed a gesture that was still waiting would have ample time to show within
  // the next second.
  ada.Owner().Get<Animator>()->speed = 4;
  ada.ExecuteStopCustomAnimation();
  Wait(1);
  EXPECT_EQ(Gesture(ada), "Idle");
  EXPECT_TRUE(ada.IsIdle());
}

TEST_F(PeopleTest, OneWhoIsActivatedAgainOrGoesLeavesNothingBehind) {
  NpcView& ada = Ada();
  const std::string firstId = ada.model.id;
  // Activating her again gives her a new id, so the old entry and the old body must go, or two of
  // each would be counted.
  ada.DefaultActivate(*services);
  Wait();
  EXPECT_NE(ada.model.id, firstId);
  EXPECT_EQ(services->World->players.Size(), 1u);
  EXPECT_EQ(game->world.All<NpcPhysicsController>().size(), 1u);

  ada.ExecuteMoveToAction(InHall);
  // She is removed in the middle of a passage, when the door, her body and her state are all busy
  // with one another.
  WaitFor(ada, NpcState::DoorInteraction);
  game->world.Destroy(ada.Owner());
  Wait(2 * Frame);
  EXPECT_FALSE(Find("Ada"));
  EXPECT_TRUE(game->world.All<NpcPhysicsController>().empty());
}

TEST_F(PeopleTest, OneOfThemMayDarkenAndStandOnTheFloorOfARecord) {
  // The declarations run from left to right, so the scene is loaded before Bo is put into it.
  NpcView &ada = Ada(), &bo = Put("Bo", {4.5f, 2.5f});
  ada.UpdateBrightness({0.5f, 0.5f, 0.5f, 1});
  EXPECT_EQ(Figure(ada).SharedMaterial().GetColor(), (Color{0.5f, 0.5f, 0.5f, 1}));
  EXPECT_EQ(Figure(bo).SharedMaterial().GetColor(), Color());

  NpcModel record = bo.model;
  record.floorLevel = FloorLevel::SecondFloor;
  // The record is a copy of his model that differs in its floor. The activation has to move him to
  // that floor's layer without adding a third player.
  bo.Activate(record, *services);
  EXPECT_EQ(bo.Owner().Get<SortingGroup>()->sortingLayer, "SecondFloor_OBJECT_GENERATED");
  EXPECT_EQ(services->World->players.Size(), 2u);
}

TEST(NpcParts, OfAStatesMaterialsTheFirstCounts) {
  const auto walking = std::make_shared<Material>(), late = std::make_shared<Material>();
  const NpcPart part{nullptr, {{walking, NpcState::Move}, {late, NpcState::Move}}};
  EXPECT_EQ(part.FindMaterialForState(NpcState::Move), walking);
  EXPECT_EQ(part.FindMaterialForState(NpcState::Idle), nullptr);
}

TEST_F(PeopleTest, APersonWhoseAnimatorLacksAStateIsRefused) {
  // The controller knows no state but Idle, and Cy is Bo with that controller in place of his own.
  // The report has to name the states that are lacking.
  files.push_back({"Stiff.json", R"({"class": "AnimatorController", "layers": [{"states": {"Idle": {}}}]})"});
  files.push_back({"Cy.json", R"({"template": "Bo", "set": {":Animator": {"controller": "Stiff"}}})"});
  const std::string mistakes = Mistakes();
  for (const char* lacking : {"StandToSit", "open_drawer", "Sits"}) EXPECT_NE(mistakes.find(lacking), mistakes.npos);
}

TEST_F(PeopleTest, OfTwoPortraitsWithOneNameTheFirstCounts) {
  files.push_back({"Cy.json", R"({"components": [{"class": "SpawnSceneObjectComponent"}, {"class": "NpcDialogSprites",
    "dialogSprites": [{"Name": "glad", "Sprite": "grass"}, {"Name": "glad", "Sprite": "planks"}]}]})"});
  Load();
  const auto source = game->world.Use<Assets>().Load<Template>("Cy");
  Object& parent = game->world.Create("Parent");
  parent.Add<SpawnSceneObjectComponent>().SpawnSceneObject(source);
  const NpcDialogSprites& portraits = *parent.InChildren<NpcDialogSprites>();
  // The first of the two entries wins, and a name that is not listed gives null.
  EXPECT_EQ(portraits.GetSpriteByName("glad")->name, "grass");
  EXPECT_FALSE(portraits.GetSpriteByName("sad"));
  EXPECT_EQ(game->errors.size(), 1u);
  game->errors.clear();
}

TEST_F(PeopleTest, StatesChainThemselvesAndThePreviewGoesThroughItsClips) {
  files.push_back({"Chain.json", R"({"class": "AnimatorController",
    "parameters": {"AnimationNumber": 0, "Speed": 0.0, "Transition1": "Trigger"},
    "layers": [{"states": {
      "A": {"clip": "moves/any_gesture_a", "behaviours": [{"class": "NpcStateBehaviour", "overrideKey": "moves/any_gesture_a"},
            {"class": "AnimationStateSwitcherOnComplete", "nextAnimationId": 4, "transitionDuration": 0.25}]},
      "B": {"clip": "moves/any_gesture_b", "behaviours": [{"class": "NpcStateBehaviour", "overrideKey": "moves/any_gesture_b"}]}},
      "transitions": [{"from": "A", "to": "B", "when": ["Transition1"]}]}]})"});
  Load();
  Assets& assets = game->world.Use<Assets>();
  Animator& animator = game->world.Create("Figure").Add<Animator>();
  animator.controller = assets.Load<AnimatorController>("Chain");
  // The switch falls between 0.7 and 0.8 seconds. For a clip of one second that is its end less
  // the transition of 0.25.
  Wait(0.7);
  EXPECT_EQ(animator.GetInt("AnimationNumber"), 0);
  Wait(0.1);
  EXPECT_EQ(animator.GetInt("AnimationNumber"), 4);

  NpcController& preview = animator.Owner().Add<NpcController>();
  preview.npcAnimator = animator;
  // Number 1 belongs to the trigger Transition1, which leads from A to B; the preview's clip then
  // replaces the one that B names.
  preview.transitionNumber = 1;
  preview.Animations = {assets.Load<AnimationClip>("moves/gesture3")};
  Wait(2 * Frame);
  EXPECT_TRUE(animator.State().Is("B"));
  EXPECT_EQ(animator.overrides["moves/any_gesture_b"], preview.Animations[0]);

  preview.Animations.push_back(assets.Load<AnimationClip>("moves/gesture4"));
  // A wheel of -1 goes on from clip 0 to 1, and a wheel of 1 goes back to 0. The next step back
  // from the first clip wraps round to the last, which is 1 again.
  for (const auto& [wheel, shown] : {std::pair{-1.f, 1}, {1.f, 0}, {1.f, 1}}) {
    game->world.Use<Input>().ScrollBy({0, wheel});
    Wait();
    EXPECT_EQ(animator.overrides["moves/any_gesture_a"], preview.Animations[shown]) << wheel;
  }
}

TEST_F(PeopleTest, AnAnimatorWithoutTwoSlotsIsOnlyToldTheNumberOfAGesture) {
  files.push_back({"Plain.json", R"({"class": "AnimatorController", "parameters": {"AnimationNumber": 0},
    "layers": [{"states": {"Idle": {}}}]})"});
  Load();
  Animator& animator = game->world.Create("Figure").Add<Animator>();
  animator.controller = game->world.Use<Assets>().Load<AnimatorController>("Plain");
  NpcAnimationController gestures(animator, {});
  // There are no slots and no clips to choose from, so the number goes straight to the animator,
  // and the stop sets it back to 0.
  gestures.PlayCustomAnimation(CustomAnimationOrder::Held(12));
  EXPECT_EQ(animator.GetInt("AnimationNumber"), 12);
  gestures.StopCustomAnimation();
  EXPECT_EQ(animator.GetInt("AnimationNumber"), 0);
}

}  // namespace
}  // namespace lumora
