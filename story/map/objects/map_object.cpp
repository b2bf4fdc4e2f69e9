#include "story/map/objects/map_object.h"

#include "engine/assets/content_check.h"
#include "engine/draw/texture.h"
#include "engine/geometry/spline.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/editor_input.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/objects/views/object_views.h"
#include "story/map/walking/physics_object.h"
#include "story/map/world_service.h"

namespace lumora {

void MapObject::Initialize() {
  if (physicsObstacle) GetWorld().DestroyNow(physicsObstacle->Owner());
  physicsObstacle = appServices->MapNavigation->CreatePhysicsObstacle(*this);
  InitializeView();
  StartStateMachine(MakeStateMachine());
  stateMachine->OnStateChangedAction.On([this](ObjectState state) { OnStateChangedAction.Fire(state); }).Forever();
  appServices->World->RegisterObject(*this);
  FindPlace();
  UpdateToModel();
  if (physicsObstacle) CreateWalkLinks(*physicsObstacle);
}

std::shared_ptr<MapObjectStateMachine> MapObject::MakeStateMachine() {
  return std::make_shared<MapObjectStateMachine>(*this, PhysicsObstacle());
}

PhysicsObject* MapObject::PhysicsObstacle() const { return physicsObstacle.Get(); }

void MapObject::UpdateToModel() {
  UpgradableMapObject::UpdateToModel();
  if (physicsObstacle) physicsObstacle->RefreshObstacle();
}

bool MapObject::TryInteract() { return stateMachine && stateMachine->ExecuteInteract(); }
bool MapObject::StopInteract() { return stateMachine && stateMachine->StopInteract(); }
bool MapObject::ResetAnimation() { return stateMachine && stateMachine->ResetAnimation(); }

bool MapObject::SetAnimationState(const std::string& name) {
  return stateMachine && stateMachine->ExecuteAnimation(name);
}

bool MapObject::SetAnimationState(int number) {
  const MapObjectAnimationData* animation = GetAnimationData(number);
  if (!animation || animation->Animation.empty() || !CurrentState()) return false;
  CurrentState()->customAnimationLoop = animation->IsLooped;
  return SetAnimationState(animation->Animation);
}

std::shared_ptr<Sprite> MapObject::GetPreview() const {
  for (const BaseObjectUpgradeModel& state : upgradeList)
    if (state.GetAnyStaticView()) return state.GetAnyStaticView();
  return nullptr;
}

void MapObject::FindPlace() { appServices->MapNavigation->FindPlaceForObject(*this); }
void MapObject::LeavePlace() { appServices->MapNavigation->RemoveObject(*this); }
void MapObject::Unregister() { appServices->World->UnregisterObject(*this); }

void MapObject::OnMouseUpInEditor(Vec3Int cell) {
  UpgradableMapObject::OnMouseUpInEditor(cell);
  OnMapObjectShifted.Fire();
}

void MapObject::Destroyed() {
  OnMapObjectDestroyed.Fire();
  UpgradableMapObject::Destroyed();
}

BaseObjectView& MapObject::AddView() { return Owner().Add<MapObjectView>(); }
BaseObjectView& MapObject3D::AddView() { return Owner().Add<MapObject3DView>(); }
BaseObjectView& DoorObject::AddView() { return Owner().Add<DoorObjectView>(); }
BaseObjectView& WindowObject::AddView() { return Owner().Add<WindowObjectView>(); }
BaseObjectView& WallBlockerObject::AddView() { return Owner().Add<WallBlockerObjectView>(); }
BaseObjectView& MapModifier::AddView() { return Owner().Add<MapModifierView>(); }

std::shared_ptr<MapObjectStateMachine> MapObject3D::MakeStateMachine() {
  return std::make_shared<MapObject3DStateMachine>(*this, PhysicsObstacle());
}

void MapObject3D::CheckContent(ContentCheck& check) const {
  MapObject::CheckContent(check);
  for (const BaseObjectUpgradeModel& look : upgradeList)  // an upgrade from or to it would never end
    if (!look.stateViewTemplate3D || !look.stateViewTemplate3D->Top().Get<ViewRenderModel3D>())
      check.Refuse(*this, "its look \"" + look.id + "\" needs a template with a ViewRenderModel3D");
}

std::shared_ptr<Sprite> DoorObject::GetPreview() const {
  for (const BaseObjectUpgradeModel& state : upgradeList) {
    if (state.outsideSpriteSet.staticView) return state.outsideSpriteSet.staticView;
    if (state.insideSpriteSet.staticView) return state.insideSpriteSet.staticView;
  }
  return nullptr;
}

void DoorObject::CreateWalkLinks(PhysicsObject& obstacle) { obstacle.CreateDoorWalkLinks(model); }

void WallBlockerObject::Describe(Fields& fields) {
  MapObject::Describe(fields);
  fields("previewSprite", previewSprite);
}

// --- stairs

FloorLevel StairsObject::GetAvailableInteractionFloorLevel(FloorLevel targetLevel) const {
  return targetLevel == model.teleportationLevel ? targetLevel : model.floorLevel;
}

Vec3 StairsObject::GetInteractionWorldPosition(FloorLevel targetLevel) const {
  if (targetLevel == model.teleportationLevel) return FindAllSplineWorldPoints().back();
  if (targetLevel == model.floorLevel) return FindAllSplineWorldPoints().front();
  return MapObject::GetInteractionWorldPosition(targetLevel);
}

std::vector<Vec3> StairsObject::FindAllSplineWorldPoints() const {
  const Vec3 origin(Owner().Position().XY());
  const ISpline* spline = Owner().Get<ISpline>();
  std::vector<Vec3> points;
  for (int i = 0; spline && i < spline->ControlPointCount(); ++i) points.push_back(origin + spline->GetControlPoint(i));
  if (points.empty()) points.push_back(origin);
  return points;
}

std::pair<Vec3, Vec3> StairsObject::FindFirstAndLastSplineLocalPoints() const {
  const std::vector<Vec3> points = FindAllSplineWorldPoints();
  const Vec3 depth(0, 0, Owner().Position().z);
  return {points.front() + depth, points.back() + depth};
}

void StairsObject::CreateWalkLinks(PhysicsObject& obstacle) { obstacle.CreateStairsWalkLinks(*this); }

void StairsObject::CheckContent(ContentCheck& check) const {
  MapObject::CheckContent(check);
  if (!Owner().Get<ISpline>()) check.Refuse(*this, "stairs need a Spline beside them");
}

// --- modifiers

void MapModifier::Initialize() {
  FindPlace();
  appServices->World->RegisterModifier(*this);
  StartStateMachine(std::make_shared<MapModifierStateMachine>(*this));
  InitializeView();
}

void MapModifier::FindPlace() { appServices->MapNavigation->FindPlaceForObject(*this); }
void MapModifier::LeavePlace() { appServices->MapNavigation->RemoveModifier(*this); }
void MapModifier::Unregister() { appServices->World->UnregisterModifier(*this); }

void MapModifier::Disabled() {
  if (auto* input = Owner().Get<BaseInputController>()) input->RemoveEvents();
  if (appServices && appServices->World) Unregister();
}

}  // namespace lumora
