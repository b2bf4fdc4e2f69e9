/*
 * Joins the visible figure to a body on the map and to the state machine that decides for it.
 * Activation makes both and listens to the body, whose position passes through the machine to the
 * object, while its heading turns the object directly. Leave takes all this apart again and may be
 * called at any time. Orders go straight to the machine and throw if there is none; State,
 * IsMoving and the questions about cells and rooms have a neutral answer instead. Cells and rooms
 * are worked out from the object's own position.
 */
#include "story/map/people/npc_view.h"

#include <cmath>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_state_machine.h"
#include "story/map/world_service.h"

namespace lumora {

void NpcView::Describe(Fields& fields) {
  fields("labelName", labelName);
  fields("labelColorLeft", labelColorLeft);
  fields("labelColorRight", labelColorRight);
  fields("localModel", model);
  fields("animator", animator);
  fields("npcBodyParts", npcBodyParts);
  fields("customAnimations", customAnimations);
  fields("moveAnimations", moveAnimations);
}

void NpcView::CheckContent(ContentCheck& check) const {
  // Returns at once, because the checks below need the animator.
  if (!animator) return check.Refuse(*this, "it has no \"animator\"");
  using namespace NpcAnimator;
  for (const AnimatorId state : {Idle, StandToSit, OpenDrawer})
    if (!animator->HasState(state, 0)) check.Refuse(*this, "its animator has no state \"" + state.Name() + '"');
  for (const AnimatorId parameter : {Speed, Sits, IsOpenDrawer, AnimationNumber})
    if (!animator->HasParameter(parameter))
      check.Refuse(*this, "its animator has no parameter \"" + parameter.Name() + '"');
  if (model.speedUnitPerSec <= 0) check.Refuse(*this, "it has no speed");
}

// --- life

void NpcView::Activate(const NpcModel& data, IServices& services) {
  // Comes before the new model is copied in, so the old registration ends while the model still
  // describes the person it was made for.
  Leave();
  model = data;
  DefaultActivate(services);
}

void NpcView::DefaultActivate(IServices& services) {
  Leave();
  appServices = &services;
  // Set before anything is made, so that Leave can also clear up an activation that broke off half
  // way.
  isInitialized = true;
  // Replaces the name that came with the data given to Activate.
  model.npcName = Owner().name;
  services.World->RegisterPlayer(*this);

  NpcPhysicsController& body = services.MapNavigation->CreatePhysicsPlayer(*this, model.floorLevel);
  physicController = body;
  body.TeleportationToPoint(Owner().Position(), model.floorLevel);  // it was made at the corner of the cell
  // The context refers to this view, its model and its parts instead of copying them, so changes
  // to the model are seen by the states at once. The animator is dereferenced here and must be
  // set.
  stateMachine = std::make_shared<NpcStateMachine>(NpcContext{services,
                                                              *this,
                                                              model,
                                                              npcBodyParts,
                                                              body,
                                                              animator,
                                                              {*animator, customAnimations},
                                                              {*animator, body, moveAnimations}});

  // Subscribed only now that the machine exists, since Machine() throws without one.
  listening.push_back(body.OnPositionUpdate.On([this](Vec3 world) { Machine().PositionUpdateHandler(world); }));
  listening.push_back(body.OnOrientationUpdate.On([this](float heading) { Face(heading); }));
  listening.push_back(body.OnMoveToComplete.On([this] { Update(); }));  // or it would stand still at every corner
  listening.push_back(model.OnModelChanged.On([this] { npcBodyParts.SetupFloorLevelSorting(model.floorLevel); }));
  listening.push_back(services.Dispatcher->AddEventListener<FloorLevel>(
      GameEventType::PlayerChangeFloor, [this](FloorLevel) { OnFloorStatusChanged(); }));
  if (npcBodyParts.playerCustomization)
    listening.push_back(npcBodyParts.playerCustomization->NameUpdated.On([this](const std::string& name) {
      if (!name.empty()) labelName = name;  // until it has one, the template's
    }));
  Face(0);
  // OnModelChanged tells only of later changes, so the first sorting is done by hand.
  npcBodyParts.SetupFloorLevelSorting(model.floorLevel);
}

// The local shared_ptr keeps the machine alive until Process returns, even if Leave empties the
// member meanwhile.
void NpcView::Update() {
  // Whoever hears of a new state may take the person away.
  if (const auto machine = stateMachine; machine && GetWorld().isPlaying) machine->Process();
}

void NpcView::Leave() {
  // The flag falls first, so a second call, or one made from within this one, does nothing.
  // Activation, Disabled and Destroyed can therefore all call it.
  if (!std::exchange(isInitialized, false)) return;
  // The listeners go first, so neither the body nor the dispatcher can call into a person who is
  // half gone. The machine follows while the body still exists, because its state may need that to
  // let go. appServices stays set, so the questions about cells still work afterwards.
  listening.clear();
  if (const auto machine = std::exchange(stateMachine, nullptr)) machine->Destroy();
  if (appServices->World) appServices->World->UnregisterPlayer(*this);
  if (const auto body = std::exchange(physicController, nullptr)) {
    body->SetEnabled(false);
    GetWorld().Destroy(body->Owner());
  }
}

void NpcView::Disabled() { Leave(); }

void NpcView::Destroyed() {
  // appServices is never set back to null, so here null means that the person was never activated,
  // which is reported only while the game is playing.
  if (!appServices && GetWorld().isPlaying)
    ZemblaLogger::LogError("Npc View :: appServices is null. IsApplicationQuitting: {0}. IsInitialized: {1}",
                           {isApplicationQuitting ? "True" : "False", "False"});
  Leave();
}

NpcStateMachine& NpcView::Machine() const {
  if (!stateMachine) throw std::logic_error(Owner().name + " is not on a map");
  return *stateMachine;
}

// --- orders

void NpcView::ExecuteMoveToAction(Vec2 cell, bool isInput, float multiplicator, int movementNumber) {
  Machine().ExecuteMoveToAction(cell, isInput, multiplicator, movementNumber);
}
void NpcView::ExecuteMoveToObjectAction(MapObject& object, bool isInput) {
  Machine().ExecuteMoveToObjectAction(object, isInput);
}
void NpcView::ExecutePlayCustomAnimation(const CustomAnimationOrder& order) {
  Machine().ExecutePlayCustomAnimation(order);
}
void NpcView::ExecuteStopCustomAnimation() { Machine().ExecuteStopCustomAnimation(); }
void NpcView::Halt() { Machine().Halt(); }

NpcState NpcView::State() const { return stateMachine ? stateMachine->State() : NpcState::Default; }
// The machine is asked as well because the body can stand still for a moment at a corner, or
// before an open door, while the walk is not over. Without a body the answer is false, and
// Machine() is not reached.
bool NpcView::IsMoving() const { return physicController && (Body().IsMoving() || Machine().IsMoving()); }
bool NpcView::IsRotating() const { return physicController && Body().IsRotating(); }
bool NpcView::IsIdle() const {
  return !IsMoving() && !IsRotating() && !(stateMachine && stateMachine->Person().data.HasGesture());
}

// A path is used up from the front, so its last point remains the goal all the way. Without a path
// the goal is where the person stands.
Vec2 NpcView::GoalCell() const {
  const NpcPath& path = Machine().Person().data.path;
  return (path.empty() ? GetCurrentCellPositonInterpolated() : Map()->WorldToCellInterpolated(path.back().targetPoint))
      .XY();
}

// Null if there is no path, or if it ends at a mere point without an object.
MapObject* NpcView::GoalObject() const {
  if (!stateMachine) return nullptr;
  const NpcPath& path = stateMachine->Person().data.path;
  return path.empty() ? nullptr : path.back().targetObject.Get();
}

// --- place and heading

void NpcView::TeleportToPosition(Vec3 cell, FloorLevel floor, bool useCurrentFloor) {
  // Fetched first: off the map this throws before the floor or the position has been changed.
  const NpcContext& person = Machine().Person();
  if (!useCurrentFloor) model.SetNewFloorLevel(floor);
  SetCellPosition(cell.XY());
  // The body is put where the object now stands, so SetCellPosition has to come before it.
  Body().TeleportationToPoint(Owner().Position(), model.floorLevel);
  person.UpdateOutdoorStatus();
  person.UpdateFloorStatus();
}

// Null until the first activation. Until then the cell questions answer with zeros, Room() with
// null, and SetCellPosition does nothing.
MapNavigationService* NpcView::Map() const { return appServices ? appServices->MapNavigation.get() : nullptr; }

void NpcView::SetCellPosition(Vec2 cell) {
  if (Map()) Owner().SetPosition(Map()->CellToWorldInterpolated(cell));
}

Vec3Int NpcView::GetCurrentCellPosition() const {
  return Map() ? Map()->WorldToCell(Owner().Position().XY()) : Vec3Int();
}

Vec3 NpcView::GetCurrentCellPositonInterpolated() const {
  return Map() ? Map()->WorldToCellInterpolated(Owner().Position().XY()) : Vec3();
}

MapGroup* NpcView::Room() const {
  return Map() ? Map()->GetGroupByPosition(GetCurrentCellPosition(), model.floorLevel) : nullptr;
}

void NpcView::LookAt(Vec2 cell, NpcTurn turn) {
  lookAtPosition = cell;
  Body().RotateToCell(cell, std::move(turn));
}

void NpcView::SetOrientationAngle(float degrees, bool instant) {
  const float angle = degrees * DegreesToRadians;
  const Vec3Int cell = GetCurrentCellPosition();
  // The angle becomes a cell up to ten cells away: 0 looks at (x, y + 10) and 90 at (x + 10, y).
  // Whole cells make it coarse: 20 degrees gives 3.4 and 9.4, cut to 3 and 9, which is about 18
  // degrees.
  LookAt({cell.x + std::trunc(10 * std::sin(angle)), cell.y + std::trunc(10 * std::cos(angle))}, instant);
}

float NpcView::GetOrientationAngle() const { return Body().GetOrientationAngle(); }

void NpcView::Face(float heading) {
  // The product is read from the right: first the heading about the figure's own upright axis,
  // then the tilt of the isometric world, then the half turn. In another order the figure would
  // lean as it turns.
  Owner().SetRotation(Quaternion::FromEuler({0, 180, 0}) * MapNavigationService::GetIsometricWorldRotation() *
                      Quaternion::FromEuler({0, heading + 90, 0}));
}

// The main character is never hidden here, as the map goes by that one's floor. Others are seen
// only while their floor's visibility is Normal.
void NpcView::OnFloorStatusChanged() {
  if (!model.outdoorTrigger && Map())
    npcBodyParts.SetVisibility(Map()->GetFloorLevelVisibility(model.floorLevel) == FloorLevelVisibility::Normal);
}

}  // namespace lumora
