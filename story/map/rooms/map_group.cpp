/*
 * Brings a room onto the map and keeps its model, its object's position and the shared services in
 * step. Both ways of activating end in Initialize, which registers the room and subscribes it to
 * the player's changes of group and floor; from then on Update drives the state machine, until
 * Destroyed undoes the registrations. Moves in an editor set the anchor first and place the
 * children again after it. An activation or SetAppServices must come before the methods that use
 * appServices, since only Leave checks it for null.
 */
#include "story/map/rooms/map_group.h"

#include <utility>

#include "engine/objects/world.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/editor_input.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/objects/views/base_object_view.h"
#include "story/map/objects/views/outdoor_state_machine.h"
#include "story/map/rooms/group_states.h"
#include "story/map/storage/storage_service.h"
#include "story/map/world_service.h"

namespace lumora {

// The model is stored before the position is set, because GetCellPosition reads it. On a first
// activation OnUpdate fires before there is a state machine, so State() still gives Default to its
// listeners.
void MapGroup::Activate(const GroupModel& data, std::shared_ptr<MapGroupProgressModel> progress, IServices& services) {
  appServices = &services;
  ProgressModel = std::move(progress);
  model = data;
  OnUpdate.Fire();
  Owner().SetPosition(services.MapNavigation->CellToWorld(GetCellPosition()));
  Initialize();
}

// The reverse of Activate: the cell is derived from where the object stands. appServices must be
// set first, as the recalculation converts positions through it.
void MapGroup::DefaultActivate(IServices& services) {
  appServices = &services;
  OnUpdate.Fire();
  RecalculateCellPositionByWorldPosition();
  Initialize();
}

void MapGroup::Initialize() {
  MapNavigationService& navigation = *appServices->MapNavigation;
  stateMachine = std::make_shared<MapGroupStateMachine>(*appServices, *this);
  appServices->World->RegisterGroup(*this);
  Owner().GetOrAdd<BaseInputController>().Initialize(
      *appServices, [this](Vec3Int cell) { OnMouseDragInEditor(cell); },
      [this](Vec3Int cell) { OnMouseUpInEditor(cell); });
  navigation.AlignGroupInHierarchy(*this);
  navigation.AddMapGroup(*this);
  if (Placeholder) navigation.CreatePhysicsObstacles(*this);

  EventDispatcherService& dispatcher = *appServices->Dispatcher;
  // Both callbacks hold a bare this, so Destroyed has to end these subscriptions before the room
  // is gone.
  changingGroup = dispatcher.AddEventListener<OutsideStatus>(
      GameEventType::PlayerChangeGroup, [this](OutsideStatus status) { SetCurrentOutsideStatus(status); });
  changingFloor = dispatcher.AddEventListener<FloorLevel>(GameEventType::PlayerChangeFloor, [this](FloorLevel) {
    // The event's own floor is ignored: navigation is asked how the room's floor is to be seen
    // now, and only a difference is written to the model.
    const FloorLevelVisibility visibility = appServices->MapNavigation->GetFloorLevelVisibility(model.floorLevel);
    if (visibility != model.floorLevelVisibility) model.Set(&GroupModel::floorLevelVisibility, visibility);
  });
}

void MapGroup::Update() {
  // The local copy keeps the machine alive through Process, even if a listener has the room
  // destroyed and Destroyed clears the member.
  if (const auto machine = stateMachine) machine->Process();
}

void MapGroup::Destroy() { GetWorld().Destroy(Owner()); }

void MapGroup::Destroyed() {
  stateMachine = nullptr;
  changingGroup.End();
  changingFloor.End();
  if (auto* input = Owner().Get<BaseInputController>()) input->RemoveEvents();
  Leave();
}

void MapGroup::Leave() {
  // A room that was never activated has nothing to take back. DefaultDeactivateByModel comes here
  // too, so one room can leave more than once.
  if (!appServices) return;
  appServices->World->UnregisterGroup(*this);
  appServices->MapNavigation->RemoveMapGroup(*this);
}

void MapGroup::FadeGroup(bool faded) {
  if (ProgressModel) faded ? ProgressModel->Fade() : ProgressModel->Appear();
}

GroupState MapGroup::State() const { return stateMachine ? stateMachine->State() : GroupState::Default; }

std::vector<Vec3Int> MapGroup::GetSizes() const {
  std::vector<Vec3Int> sizes;
  for (const GroupElementModel& part : model.groupParts) sizes.push_back(part.size);
  return sizes;
}

void MapGroup::RecalculateTiles() { model.groupTiles = CellsSpanned(GetCellPosition(), GetSizes()); }

// A room without objects counts as hidden, since all_of is true for an empty range.
bool MapGroup::IsAllChildrenHidden() const {
  return std::ranges::all_of(Owner().All<UpgradableMapObject>(),
                             [](auto* object) { return object->GetView().IsViewHidden(); });
}

void MapGroup::SetCurrentOutsideStatus(OutsideStatus status) {
  const OutsideStatus before = std::exchange(model.currentOutsideStatus, status);
  if (before == status) return;
  OnUpdate.Fire();
  // Only the first known status skips the crossfade: Default to Outside skips it, while a later
  // change from Outside just fires OnUpdate.
  if (before != OutsideStatus::Default) return;
  for (UpgradableMapObject* object : Owner().All<UpgradableMapObject>())  // a map that begins is as it is
    object->OutdoorController().SkipCrossfade();
}

// --- in an editor

void MapGroup::SetOutdoorPreviewMode(bool on) {
  outdoorPreviewMode = on;
  OnUpdate.Fire();
}

void MapGroup::SetAnchor(Vec3Int cell) {
  model.Set(&GroupModel::positionX, cell.x);
  model.Set(&GroupModel::positionY, cell.y);
  RefreshMapGroup();
}

void MapGroup::RefreshMapGroup() { appServices->MapNavigation->AddMapGroup(*this); }

// Takes each object's cell from its present world position, so the room's own object must have
// been moved before this runs.
void MapGroup::ReplaceChildren() {
  for (UpgradableMapObject* object : Owner().All<UpgradableMapObject>()) {
    const Vec3Int cell = appServices->MapNavigation->WorldToCell(object->Owner().Position());
    object->LeavePlace();  // on the floor from which the room may have come
    object->model.Set(&MapObjectModel::floorLevel, model.floorLevel);
    object->OnMouseUpInEditor(cell);
  }
}

// Snaps the object to its cell's own point, then corrects the model if it named another cell.
void MapGroup::RecalculateCellPositionByWorldPosition() {
  const Vec3Int cell = appServices->MapNavigation->WorldToCell(Owner().Position());
  Owner().SetPosition(appServices->MapNavigation->CellToWorld(cell));
  if (cell != GetCellPosition()) SetAnchor(cell);
}

// With force the children are placed again even if the cell is the same.
void MapGroup::RecalculateWorldPositionByCellPosition(Vec3Int cell, bool force) {
  if (!force && cell == GetCellPosition()) return;
  Owner().SetPosition(appServices->MapNavigation->CellToWorld(cell));
  OnMouseUpInEditor(cell);
}

void MapGroup::OnMouseDragInEditor(Vec3Int cell) {
  if (cell != GetCellPosition()) OnMouseUpInEditor(cell);
}

void MapGroup::OnMouseUpInEditor(Vec3Int cell) {
  SetAnchor(cell);
  ReplaceChildren();
}

void MapGroup::RemoveFromFloor() {
  appServices->MapNavigation->RemoveMapGroup(*this);
  Owner().SetParent(nullptr, Placement::World);
}

// The children come last, so that they take over the floor level the model has after the
// alignment.
void MapGroup::RecalculateAlignmentInHierarchy() {
  appServices->MapNavigation->AlignGroupInHierarchy(*this);
  RefreshMapGroup();
  ReplaceChildren();
}

std::vector<std::array<Vec3, 4>> MapGroup::Outlines() const {
  const auto corner = [&](int x, int y) {
    return appServices->MapNavigation->CellToWorld(GetCellPosition() + Vec3Int{x, y});
  };
  std::vector<std::array<Vec3, 4>> outlines;
  // Each part starts at the anchor. With the anchor at (4, 0), a part of 6 by 4 has its corners at
  // (4, 0), (10, 0), (10, 4) and (4, 4).
  for (const Vec3Int size : GetSizes())
    outlines.push_back({corner(0, 0), corner(size.x, 0), corner(size.x, size.y), corner(0, size.y)});
  return outlines;
}

void MapGroup::SaveObjectsToBundle(const std::string& bundle, const std::vector<UpgradableMapObject*>& objects) const {
  appServices->Storage->SaveBundleObjectData(objects, bundle);
}

// Not const, because this has to go into a list of MapGroup*.
void MapGroup::SaveGroupsToBundle(const std::string& bundle, const std::vector<MapGroup*>& groups) {
  appServices->Storage->SaveBundleGroupData(groups.empty() ? std::vector{this} : groups, bundle);
}

// A model of another type makes the cast throw std::bad_cast before anything changes. Navigation
// then removes the room as the given model describes it.
void MapGroup::DefaultDeactivateByModel(const ISerializableModel& group) {
  model = dynamic_cast<const GroupModel&>(group);
  Leave();
}

void MapGroup::DefaultActivateByModel(const ISerializableModel& group, IServices& services) {
  model = dynamic_cast<const GroupModel&>(group);
  // DefaultActivate reads the cell back from the position, so without this line the object's old
  // place would overwrite the model's cell.
  Owner().SetPosition(services.MapNavigation->CellToWorld(GetCellPosition()));
  DefaultActivate(services);
}

}  // namespace lumora
