#include <gmock/gmock.h>

#include "engine/device/input.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/graph_owner.h"
#include "engine/widgets/canvas.h"
#include "framework/contracts/story.h"
#include "framework/views/look_first.h"
#include "framework/views/ui_utils.h"
#include "story/map/camera/game_input.h"
#include "story/map/objects/upgrade_process.h"
#include "story/missions/map_actions/camera_actions.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/test_map.h"
#include "story/testing.h"

namespace lumora {
namespace {

using testing::IsEmpty;

// The screen is 1080 by 1920, so one unit is 192 pixels at first.
struct MapCamera : testing::Test, TestMapScene {
  void Start() {
    Load();
    Wait();
    input->OnObjectClick.On([this](UpgradableMapObject& object) { clicks += object.model.id + ' '; }).Forever();
    input->OnWorldClick.On([this](Vec3 at) { clicks += Navigation().WorldToCell(at).Text() + ' '; }).Forever();
  }
  void TearDown() override { EXPECT_THAT(game->errors, IsEmpty()); }

  CameraManager& Eye() { return *services->Camera; }
  Vec2 Place() { return Eye().GetCameraPosition().XY(); }
  float Size() { return Eye().GetCameraOrthographicSize(); }
  Input& Hand() { return game->world.Use<Input>(); }
  Vec2 OnScreen(Vec3Int cell) { return Eye().WorldToScreenPoint(Middle(cell)); }

  void Down(Vec2 at, int finger = 0) { Hand().TouchDown(finger, at), Wait(); }
  void Move(Vec2 to, int finger = 0) { Hand().TouchMove(finger, to), Wait(); }
  void Up(Vec2 at, int finger = 0) { Hand().TouchUp(finger, at), Wait(2 * Frame); }
  std::string Tap(Vec2 at, double seconds = 0) {
    Down(at), Wait(seconds), Up(at);
    return std::exchange(clicks, "");
  }
  bool SeesOnly(int least, int most) {
    for (const Vec2 corner : {Vec2{0, 0}, {1080, 0}, {0, 1920}, {1080, 1920}}) {
      const Vec3 cell = Navigation().WorldToCellInterpolated(Eye().ScreenToWorldPoint(corner));
      if (std::min(cell.x, cell.y) < least - 0.1 || std::max(cell.x, cell.y) > most + 0.1) return false;
    }
    return true;
  }
  // Runs an action to its end, and tells how long that took.
  float Run(BaseExecutor&& action) {
    float time = 0;
    while (action.Proccess(time += Frame), action.GetActionState() == ActionState::InProgress) Wait();
    return time;
  }
  void Action(const std::string& name, const std::string& node) {
    files.push_back(GraphFile(name, R"({"id": "start", "class": "EventStartNode"}, {"id": "it", )" + node + '}',
                              R"(["start.Start", "it.In"])"));
  }
  BaseActionNode& Enter(const std::string& name) {
    auto& owner = game->world.Create(name).Add<GraphOwner>();
    owner.SetGraph(*game->world.Use<Assets>().Load<GraphAsset>(name));
    Wait();
    auto& action = dynamic_cast<BaseActionNode&>(*owner.GetGraph().Find("it"));
    action.InjectServices(storyService);
    dynamic_cast<EventStartNode&>(*owner.GetGraph().Find("start")).Start();
    Wait();
    return action;
  }

  Object& CoverScreen(bool blocks) {
    const Json panel =
        Json::Parse(R"({"name": "Canvas", "components": [{"class": "Canvas"}], "children": [{"name": "Panel",
      "rect": {"anchors": [0, 0, 1, 1]}, "components": [{"class": "Image"}]}]})");
    Object& canvas = ReadObject(game->world, panel, game->world.Use<Assets>().Sources(), map->Owner());
    canvas.Add<InteractionSettingsComponent>().blocksOtherInteraction = blocks;
    Wait();
    return canvas;
  }

  std::string clicks;
};

TEST_F(MapCamera, TheMapFollowsTheFingerAndGlidesOnAlongTheLastStretch) {
  Start();
  EXPECT_EQ(Eye().GetCameraPosition(), Vec3(0, 3, -10));
  Down({500, 500});
  Move({500, 884});
  EXPECT_LT((Place() - Vec2{0, 1}).Length(), 1e-4);
  for (const float x : {510, 600, 700}) Move({x, 884});
  Up({700, 884});
  const Vec2 released = Place();
  Wait(0.3);
  EXPECT_LT(Place().x, released.x - 1);
  EXPECT_NEAR(Place().y, 1, 1e-4);
  EXPECT_EQ(clicks, "");

  Down({500, 500});  // catches it
  const Vec2 caught = Place();
  Wait(0.3);
  EXPECT_EQ(Place(), caught);
  Up({692, 500});
  EXPECT_LT(Place().x, caught.x - 0.9f) << "a swipe that ends in the frame in which it begins";
}

TEST_F(MapCamera, AFlingIsCappedAndDiesAway) {
  Start();
  Eye().SetUseCameraBounds(false);
  for (const auto& [speed, way] : {std::pair{8.f, 4 * 10 * 1.4f / 2}, {2.f, 2 * 10 * 0.8f / 2}}) {
    Eye().SetCameraPosition({});
    Eye().ShiftCameraInDirection({0, 1}, speed);
    Wait(2);
    EXPECT_NEAR(Place().y, -way, 0.7);
  }
}

TEST_F(MapCamera, TheViewStaysWithinTheHardBoundsAndDriftsIntoTheSoftOnesWhenLetGo) {
  Start();
  for (const Vec2 far : {Vec2{60, 3}, {-30, 30}, {0, -40}, {9, 40}, {3e6f, 1e5f}, {-1e30f, 1e30f}}) {
    Down({500, 500});
    Eye().SetCameraPosition(far);
    Wait(0.5);
    EXPECT_TRUE(SeesOnly(-30, 42) && !SeesOnly(-29, 41));
    Up({500, 500});
    Wait(2);
    EXPECT_TRUE(SeesOnly(-24, 36) && !SeesOnly(-23, 35));
  }
  Eye().SetUseCameraBounds(false);
  Eye().SetCameraPosition({60, 3});
  Wait();
  EXPECT_EQ(Place(), (Vec2{60, 3}));

  game->world.Use<Drawing>().SetScreenSize({5000, 1000});  // which sees more than there is
  Eye().SetCameraOrthographicSize(12);
  Eye().SetUseCameraBounds(true);
  Wait();
  EXPECT_LT((Place() - Navigation().CellToWorld({6, 6}).XY()).Length(), 1e-3);
}

TEST_F(MapCamera, AWideViewSeesAsMuchOfTheSkyAsASquareOne) {
  Start();
  CameraController& eye = *game->world.First<CameraController>();
  const auto seesUpTo = [&](Vec2 screen) {
    game->world.Use<Drawing>().SetScreenSize(screen);
    Eye().SetCameraPosition({0, 100});
    Wait(2);
    return Eye().ScreenToWorldPoint(screen / 2 + Vec2{0, screen.y / 2}).y;
  };
  const float square = seesUpTo({1000, 1000});
  EXPECT_LT(seesUpTo({2000, 1000}), square - 1);
  eye.hasSky = true;
  EXPECT_EQ(seesUpTo({1000, 1000}), square);
  for (const float width : {1300, 1800, 2400}) EXPECT_NEAR(seesUpTo({width, 1000}), square, 0.01f);
}

TEST_F(MapCamera, WheelAndPinchZoomAboutTheirPointAndGlideBackIntoTheRange) {
  Start();
  const Vec3 under = Eye().ScreenToWorldPoint({300, 400});
  Hand().MovePointer({300, 400});
  for (const auto& [wheel, size] : {std::pair{0.3f, 4.9f}, {-2.5f, 5.2f}}) {
    Hand().ScrollBy({0, wheel});
    Wait();
    EXPECT_NEAR(Size(), size, 1e-4);
  }
  Down({250, 400}), Down({350, 400}, 1);
  Hand().TouchMove(0, {100, 400}), Move({500, 400}, 1);
  Wait(1);
  EXPECT_EQ(Size(), 2);
  EXPECT_LT((Eye().ScreenToWorldPoint({300, 400}) - under).Length(), 1e-3);

  Up({100, 400});
  Wait(6);
  EXPECT_EQ(Size(), 3);
  EXPECT_LT((Eye().ScreenToWorldPoint({300, 400}) - under).Length(), 1e-3);
  EXPECT_EQ(clicks, "");

  const Vec2 before = Place();
  Move({820, 400}, 1);  // the finger that is left drags
  EXPECT_NEAR(Place().x, before.x - 1, 1e-3);
}

TEST_F(MapCamera, ATapClicksWhatShowsAndMayBeUsedOrElseTheWorld) {
  Start();
  EXPECT_EQ(Tap(OnScreen({5, 3})), "left pot ");
  EXPECT_EQ(Tap(OnScreen({6, 3})), "(6, 3, 0) ");
  EXPECT_EQ(Tap(OnScreen({4, 5})), "(4, 5, 0) ") << "a wall";
  Thing("left pot").SetHidden(HiddenState::HideObject);
  EXPECT_EQ(Tap(OnScreen({5, 3})), "(5, 3, 0) ");
}

TEST_F(MapCamera, OfTwoHitAreasThatOfTheObjectInFrontIsHit) {
  for (const char* cell : {"[7, 1]", "[6, 0]", "[8, 2]"})
    Add(std::string(
            R"({"template": "Thing", "name": "tree", "set": {":MapObject": {"localModel": {"isEditorCollider": true, "id": ")") +
        cell + R"(", "cellPosition": )" + cell + R"(}}}, "children": [{"name": "Crown", "components": [
          {"class": "BoxCollider", "layer": "HitAreaCollider", "size": [1, 6, 0]}]}]})");
  Start();
  EXPECT_EQ(Tap(OnScreen({9, 3})), "[6, 0] ");
}

TEST_F(MapCamera, ALongPressOffersOtherSkins) {
  Start();
  Thing("chair").ProgressModel->Upgrade("green", 1);
  Start();
  Wait(0.2);
  int offers = 0;
  game->project.Get<SignalBus>()->On<OnExecutorExecuteSignal>([&](const auto&) { ++offers; }).Forever();
  EXPECT_EQ(Tap(OnScreen({6, 3}), 2) + Tap(OnScreen({5, 3}), 2), "");
  EXPECT_EQ(offers, 0);
  Room("hall").SetCurrentOutsideStatus(OutsideStatus::Outside);
  Wait(5);
  Tap(OnScreen({1, 8}), 2);  // it is unseen below a roof
  EXPECT_EQ(offers, 0);
  Room("hall").SetCurrentOutsideStatus(OutsideStatus::Inside);
  Wait(5);
  EXPECT_EQ(Tap(OnScreen({1, 8}), 2), "");
  EXPECT_EQ(offers, 1);
}

TEST_F(MapCamera, APressThatBeginsOrEndsOnTheInterfaceOrWhileLockedDoesNothing) {
  Start();
  const Vec2 pot = OnScreen({5, 3}), place = Place();
  Tap(pot);
  services->Input->InputDisable();
  EXPECT_EQ(Tap(pot), "");
  Down(pot + Vec2{300, 0});
  services->Input->InputEnable();
  Move(pot), Up(pot);

  Object& canvas = CoverScreen(/*blocks*/ true);
  Down(pot + Vec2{300, 0});
  game->world.Destroy(canvas);
  Move(pot), Up(pot);
  Down(pot);
  Object& late = CoverScreen(/*blocks*/ true);
  Up(pot);
  game->world.Destroy(late), Wait();
  EXPECT_EQ(clicks, "");
  EXPECT_EQ(Place(), place);
  EXPECT_EQ(Tap(pot), "left pot ");
}

TEST_F(MapCamera, AWidgetThatLetsTouchesThroughKeepsItsTapsAndTheMapIsDragged) {
  Start();
  CoverScreen(/*blocks*/ false);
  EXPECT_EQ(Tap(OnScreen({5, 3})), "");
  const Vec2 place = Place();
  Down({500, 500});
  Move({500, 692});
  EXPECT_NEAR(Place().y, place.y - 1, 1e-3);
  Up({500, 692});

  CoverScreen(/*blocks*/ true).Get<Canvas>()->sortingOrder = -1;
  const Vec2 rest = (Wait(3), Place());
  LetLookFirst(game->world);
  Down({500, 500});
  Move({500, 692});
  EXPECT_NEAR(Place().y, rest.y - 1, 1e-3) << "what lies behind it does not matter";
}

TEST_F(MapCamera, WhatLiesOutsideAPartOfTheScreenIsBroughtIntoItUnlessTheCameraIsTaken) {
  Start();
  Eye().SetUseCameraBounds(false);
  const Rect part{100, 900, 800, 900};
  const struct {
    Rect subject;
    Vec2 pixels;  // that it moves
  } cases[] = {{{200, 1000, 100, 100}, {}},
               {{50, 1750, 100, 100}, {50, -50}},
               {{850, 0, 192, 192}, {-142, 900}},
               {{0, 1000, 1000, 100}, {}},            // wider than the part, which it fills
               {{300, 1000, 1000, 100}, {-200, 0}}};  // and here not yet
  for (const auto& [subject, pixels] : cases) {
    const Vec2 before = Place();
    Eye().Controller().BringInto(part, subject);
    Wait(1);
    EXPECT_LT((Place() - before + pixels / 192).Length(), 1e-3) << subject.x;
  }

  Eye().Controller().BringInto(part, cases[1].subject);
  Wait(0.2);
  Eye().SetCameraPosition({3, 3});  // a mission cuts
  Wait(1);
  EXPECT_EQ(Place(), (Vec2{3, 3}));
  Eye().MoveCameraToPositionInTimeSeconds({}, 1);
  Eye().Controller().BringInto(part, cases[1].subject);
  Wait(1.5);
  EXPECT_EQ(Place(), (Vec2{0.25f, 0.25f}));

  Eye().SetUseCameraBounds(true);
  for (const bool isOnItsWay : {true, false}) {  // to where the map ends
    Eye().Controller().BringInto(part, {50000, 1000, 100, 100});
    EXPECT_EQ(Eye().Controller().IsTaken(), isOnItsWay);
    Wait(1);
  }
}

TEST_F(MapCamera, TheStorySetsMovesAndZoomsItInTimeOrAtASpeed) {
  Start();
  SetCameraActionModel set;
  set.ApplyPosition = true;
  Run(SetCameraExecutor(set, storyService));
  EXPECT_EQ(Place(), (Vec2{0.25f, 0.25f}));
  EXPECT_EQ(Size(), 5);

  MoveCameraActionModel move;
  move.Position = {8, 8};
  move.MovementDuration = 1;
  EXPECT_NEAR(Run(MoveCameraExecutor(move, storyService, {})), 1, 0.07);
  move.Position = {};
  move.ChangeMode = ChangeMode::UseSpeed;
  move.MovementSpeed = 2;
  EXPECT_NEAR(Run(MoveCameraExecutor(move, storyService, {})), 2, 0.15);
  Wait(0.2);
  EXPECT_EQ(Eye().GetCameraPosition(), Vec3(0.25f, 0.25f, -10));

  ZoomCameraActionModel zoom;
  zoom.ZoomValue = 7;
  zoom.ZoomDuration = 1;
  EXPECT_NEAR(Run(ZoomCameraExecutor(zoom, storyService)), 1, 0.07);
  Wait(1);
  EXPECT_TRUE(Size() > 6.9f && Size() < 7);
  zoom.ZoomValue = 4;
  zoom.ChangeMode = ChangeMode::UseSpeed;
  zoom.ZoomSpeed = 6;
  zoom.RemapCurve = Curve::Linear();  // begins at rest
  EXPECT_LT(Run(ZoomCameraExecutor(zoom, storyService)), 3);
  zoom.ZoomValue = 6;
  zoom.IsInstant = true;
  EXPECT_EQ(Run(ZoomCameraExecutor(zoom, storyService)), Frame);
  Wait(3);
  EXPECT_EQ(Size(), 6);
  EXPECT_EQ(Eye().CalculateZoom(-50), 2.5f);
}

TEST_F(MapCamera, ALaterMoveOrZoomTakesThePlaceOfARunningOne) {
  Start();
  Eye().MoveCameraToPositionInTimeSeconds({9, 0}, 2);
  const auto slow = Eye().SetCameraZoomInTime(8, 2);
  Wait(0.5);
  Eye().MoveCameraToPositionInTimeSeconds({}, 0.5f);
  const auto quick = Eye().SetCameraZoomInTime(4, 0.5f);
  EXPECT_TRUE(Eye().WrongCameraZoomRoutine(slow) && !Eye().WrongCameraZoomRoutine(quick));
  Wait(2);
  EXPECT_TRUE(Eye().WrongCameraZoomRoutine(quick));
  EXPECT_EQ(Place(), (Vec2{0.25f, 0.25f}));
  EXPECT_EQ(Size(), 4);
}

TEST_F(MapCamera, AMoveThatCannotArriveEndsItsAction) {
  Action("move", R"("class": "MoveCameraActionNode", "values": {"position": [9, 0], "change_mode": "UseDuration"})");
  const std::pair<const char*, std::function<void()>> mishaps[] = {
      {"a finger catches it",
       [&] {
         Tap({500, 500});
       }},
      {"another takes its place", [&] { Eye().MoveCameraToPositionInTimeSeconds({}, 0.5f); }}};
  for (const auto& [mishap, happen] : mishaps) {
    Start();
    const BaseActionNode& move = Enter("move");
    Wait(0.2);
    EXPECT_TRUE(move.IsProcessing());
    happen();
    Wait(1);
    EXPECT_FALSE(move.IsProcessing()) << mishap;
  }
}

TEST_F(MapCamera, NodesMakeItFollowAndShake) {
  Action("set", R"("class": "SetCameraNode", "values": {"camera_pos": [2, 2], "camera_size": 4})");
  Action("move", R"("class": "MoveCameraActionNode", "values": {"position": [9, 0], "movement_speed": 0.1})");
  Action("zoom", R"("class": "ZoomCameraNode",
    "values": {"zoom_value": 6, "change_mode": "UseDuration", "remap_curve": [[0, 0], [1, 1]]})");
  Action("follow", R"("class": "FocusCameraActionNode", "values": {"is_focus": true,
    "map_object": {"MapObjectId": "chest"}, "camera_offset": [0, 1], "camera_Speed_Filter": 5})");
  Action("nobody",
         R"("class": "FocusCameraActionNode", "focusType": "NPC", "values": {"is_focus": true, "npc_name": "X"})");
  Action("shake", R"("class": "ShakeCameraActionNode", "values": {"fade_out": true})");
  Start();
  Enter("set");
  EXPECT_EQ(Place(), (Vec2{0.25f, 1.25f}));
  EXPECT_EQ(Size(), 4);
  const BaseActionNode& move = Enter("move");
  Enter("zoom");
  Enter("follow");
  Wait(3);
  EXPECT_FALSE(move.IsProcessing());
  EXPECT_NEAR(Size(), 6, 0.1);
  EXPECT_LT((Place() - Vec2{-7, 5}).Length(), 0.01);
  Enter("nobody");
  EXPECT_FALSE(Eye().IsCameraInFocus());

  Enter("shake");
  float farthest = 0;
  for (int i = 0; i < 40; ++i, Wait()) {
    farthest = std::max(farthest, (Place() - Vec2{-7, 5}).Length());
    EXPECT_EQ(Place().x, std::round(Place().x));
  }
  EXPECT_GT(farthest, 0.9);
  EXPECT_EQ(Place(), (Vec2{-7, 5}));

  Eye().Shake(1, {1, 1}, 10, 90, false);
  Wait(0.3);
  Eye().SetCameraPosition({2, 3});  // a mission cuts
  Wait(0.1);
  Eye().Shake(1, {1, 1}, 10, 90, false);
  Wait(1.5);
  EXPECT_EQ(Place(), (Vec2{2, 3}));
}

}  // namespace
}  // namespace lumora
