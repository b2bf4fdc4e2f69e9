/*
 * Runs a map object from its activation to its removal, and links its record, progress, view, room
 * and state machine. Activation ends the old machine, makes sure that there is progress, registers
 * the object and lets its kind set up the rest. Requests for a new look go to the machine, which
 * later reports back here so that the end event can fire. Much of the code needs the services that
 * activation supplies; what may run earlier checks for them.
 */
#include "story/map/objects/upgradable_map_object.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/editor_input.h"
#include "story/map/objects/factory_service.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/objects/views/base_object_view.h"
#include "story/map/objects/views/outdoor_state_machine.h"

namespace lumora {

void MapObjectAnimationData::Describe(Fields& fields) {
  fields("Number", Number);
  fields("Name", Name);
  fields("Animation", Animation);
  fields("IsLooped", IsLooped);
}

void UpgradableMapObject::Describe(Fields& fields) {
  fields("localModel", model);
  fields("upgradeData", upgradeList);
  fields("mapObjectAnimationData", mapObjectAnimationData);
  fields("bubbleTarget", BubbleTarget);
  fields("fountainTarget", FountainTarget);
  fields("UpgradeObjectBeginEvent", UpgradeObjectBeginEvent);
  fields("UpgradeObjectEndEvent", UpgradeObjectEndEvent);
}

void UpgradableMapObject::CheckContent(ContentCheck& check) const {
  // An empty fault means that the looks are in order. A record without an id is reported under the
  // name of its scene object.
  if (const std::string fault = FindFault(); !fault.empty())
    check.Refuse(*this, "the looks of \"" + (model.id.empty() ? Owner().name : model.id) + "\" " + fault);
}

// --- its life

void UpgradableMapObject::Activate(const MapObjectModel& data, std::shared_ptr<MapObjectProgressModel> progress,
                                   IServices& services) {
  // Comes before the record and progress are replaced, so the old state still ends with its own.
  // The second call in DefaultActivate then finds no machine.
  EndStateMachine();
  model = data;
  ProgressModel = progress ? std::move(progress) : NewProgress();
  // What has never changed has its first look, whatever that is called by now.
  if (ProgressModel->upgradeLevel == 0 && !GetUpgradeModelById(ProgressModel->upgradeId))
    ProgressModel->upgradeId = NewProgress()->upgradeId;
  DefaultActivate(services);
}

void UpgradableMapObject::DefaultActivateByModel(const ISerializableModel& data, IServices& services) {
  // Throws std::bad_cast for a record of another kind. Progress that is already there is kept.
  model = dynamic_cast<const MapObjectModel&>(data);
  DefaultActivate(services);
}

void UpgradableMapObject::DefaultActivate(IServices& services) {
  appServices = &services;
  EndStateMachine();
  if (!ProgressModel) ProgressModel = NewProgress();
  modelUpdates = model.OnModelUpdated.On([this] { OnUpdate.Fire(); });
  OnUpdate.Fire();
  if (services.StateMachineManager) services.StateMachineManager->AddHolder(*this);
  Initialize();
  // The callback holds a Ref and not a plain pointer, so it does nothing once the object is gone.
  Owner().GetOrAdd<BaseInputController>().Initialize(services, nullptr, [self = Ref(*this)](Vec3Int cell) {
    if (self) self->OnMouseUpInEditor(cell);
  });
  UpdateBorderValue();
}

std::shared_ptr<MapObjectProgressModel> UpgradableMapObject::NewProgress() const {
  // With no looks at all the id is empty rather than the call failing.
  return std::make_shared<MapObjectProgressModel>(model.id, upgradeList.empty() ? "" : upgradeList.front().id);
}

void UpgradableMapObject::ForceCreate() {
  model = {};
  ProgressModel = NewProgress();
  OnUpdate.Fire();
}

void UpgradableMapObject::LateUpdate() {
  const Matrix& place = Owner().WorldMatrix();
  // `lastPlace` is not updated while the object is inert, so a move made before activation is
  // announced at the first update after it.
  if (!appServices || place == lastPlace) return;
  lastPlace = place;
  OnMapObjectShifted.Fire();
}

void UpgradableMapObject::Destroy() {
  if (appServices && appServices->StateMachineManager) appServices->StateMachineManager->RemoveHolder(*this);
  FactoryService::Destroy(this);
}

// Also runs for an object whose scene object is destroyed directly, without Destroy above, and
// therefore removes the holder itself. After Destroy that removal happens a second time.
void UpgradableMapObject::Destroyed() {
  if (stateMachine) stateMachine->Destroy();
  if (appServices && appServices->StateMachineManager) appServices->StateMachineManager->RemoveHolder(*this);
  DefaultDeactivateByModel(model);
}

void UpgradableMapObject::DefaultDeactivateByModel(const ISerializableModel&) {
  // One that was never activated has nothing to take back.
  if (!appServices) return;
  if (appServices->World) Unregister();
  if (appServices->MapNavigation) LeavePlace();
}

void UpgradableMapObject::OnMouseUpInEditor(Vec3Int cell) {
  // Leaving comes first and finding last, because the place is found by the record, whose cell
  // changes in between.
  LeavePlace();
  model.Set(&MapObjectModel::cellPosition, cell);
  FindPlace();
}

// --- its machine

void UpgradableMapObject::StartStateMachine(std::shared_ptr<MapObjectStateMachine> machine) {
  stateMachine = std::move(machine);
  stateMachine->Initialize();
  AddStateMachine(stateMachine);
}

void UpgradableMapObject::EndStateMachine() {
  // The member is emptied before the machine ends, since a listener may activate the object again
  // meanwhile and must not end the same machine twice. The local pointer keeps the old one alive
  // until it is off the list.
  const auto old = std::exchange(stateMachine, nullptr);
  if (!old) return;
  old->End();
  RemoveStateMachine(old);
}

void UpgradableMapObject::UpdateStateMachine() {
  if (stateMachine) stateMachine->Process();
}

bool UpgradableMapObject::TryChangeSkin(std::shared_ptr<UpgradeObjectProcess> process) {
  return process && stateMachine && stateMachine->ExecuteChangeSkin(std::move(process));
}

void UpgradableMapObject::UpgradeToState(int stateIndex, bool currentStateIsParent) {
  // Remembered for UpgradeEndState, which gets only the look, so that the begin and end events
  // agree on the kind of change.
  isUpgrade = currentStateIsParent;
  const BaseObjectUpgradeModel* chosen = nullptr;
  // Matches by `stateIndex`, not by place in the list, and the last match wins. From "old" with
  // children "red" at 0 and "blue" at 1, index 1 gives "blue"; index 5 gives nothing, and then no
  // event fires.
  for (const auto* state : GetOfferedStates(currentStateIsParent))
    if (state->stateIndex == stateIndex) chosen = state;
  if (!chosen) return;
  // Fires before the machine hears of the request, and even if there is no machine to carry it
  // out.
  UpgradeObjectBeginEvent.Fire({*chosen, isUpgrade});
  if (stateMachine) stateMachine->UpgradeToNewState(*chosen);
}

void UpgradableMapObject::UpgradeEndState(const BaseObjectUpgradeModel& state) {
  UpgradeObjectEndEvent.Fire({state, isUpgrade});
}

void UpgradableMapObject::SetHidden(HiddenState state) {
  // Works before activation too: DefaultActivate keeps this progress, while Activate puts its own
  // in its place.
  if (!ProgressModel) ProgressModel = NewProgress();
  ProgressModel->Set(&MapObjectProgressModel::hiddenState, state);
}

bool UpgradableMapObject::IsHidden() const {
  const bool isLookHidden = CurrentLook().isHidden;
  return ProgressModel ? ProgressModel->IsHidden(isLookHidden) : isLookHidden;
}

const MapObjectAnimationData* UpgradableMapObject::GetAnimationData(int number) const {
  // The first record with the number counts, and an unknown number gives null. The pointer is good
  // only while the list stays unchanged.
  const auto found = std::ranges::find(mapObjectAnimationData, number, &MapObjectAnimationData::Number);
  return found == mapObjectAnimationData.end() ? nullptr : &*found;
}

// --- its view

BaseObjectView& UpgradableMapObject::GetView() {
  // Looked up once and then remembered; the kind adds a view only if the scene object has none.
  if (!view) view = Owner().Get<BaseObjectView>();
  if (!view) view = AddView();
  // Repeated on each call, so the view gets the current services and record. Before activation it
  // is handed out without them.
  if (appServices) view->Activate(*appServices, model, OutdoorController());
  return *view;
}

OutdoorStateMachine& UpgradableMapObject::OutdoorController() {
  // Made at the first call, which needs the services, and kept when the object is activated again:
  // EndStateMachine ends only the object's own machine.
  if (!outdoorController) {
    outdoorController = std::make_shared<OutdoorStateMachine>();
    outdoorController->Initialize(*appServices, *this);
    AddStateMachine(outdoorController);
  }
  return *outdoorController;
}

void UpgradableMapObject::InitializeView() {
  GetView().Initialize(CurrentLook(), model);
  // GetView has just filled `view`, so it can be used directly.
  view->UpdateToModel(model);
}

void UpgradableMapObject::UpdateToModel() { GetView().UpdateToModel(model); }
void UpgradableMapObject::HideObject(bool hidden) { GetView().HideView(hidden); }
void UpgradableMapObject::SetSortingLayer(SortingLayer layer, int order) { GetView().SetSortingLayer(layer, order); }

std::shared_ptr<Sprite> UpgradableMapObject::GetStatePreview(int position) const {
  // Goes by place in the list, unlike UpgradeToState. Out of range gives null.
  return position >= 0 && position < std::ssize(upgradeList) ? upgradeList[position].GetAnyStaticView() : nullptr;
}

std::shared_ptr<Sprite> UpgradableMapObject::GetPlaceholderSprite() const {
  if (upgradeList.empty()) return nullptr;
  // Uses the first look, whatever is shown now. Its outside picture is taken only if there is one
  // and the object stands outside.
  const auto& outside = upgradeList.front().outsideSpriteSet.staticView;
  return outside && model.IsOutsideObject() ? outside : GetStatePreview(0);
}

// --- its room

void UpgradableMapObject::BindToParent(IUpgradableObjectParent& room) { Bind(&room, room.GetTransformForChildren()); }
void UpgradableMapObject::BindToParent(Object& floor) { Bind(nullptr, floor); }

void UpgradableMapObject::Bind(IUpgradableObjectParent* room, Object& parent) {
  if (Owner().Parent() != &parent) Owner().SetParent(&parent, Placement::World);
  upgradableObjectParent = room;
  // Assigning drops the subscription to the former room, so only the present one is heard; on a
  // bare floor there is none.
  parentUpdates = room ? room->OnUpdate.On([this] { OnUpdate.Fire(); }) : Subscription();
  OnUpdate.Fire();
}

bool UpgradableMapObject::IsUpgradableObjectFaded() const {
  const auto* room = upgradableObjectParent.Get();
  // Without a room it is never faded; with one, either a lock or a faded floor is enough.
  return room && (room->IsChildrenMustBeLocked() || room->GetFloorLevelVisibility() == FloorLevelVisibility::Fade);
}

bool UpgradableMapObject::IsParrentGroupHidden() const {
  return upgradableObjectParent && upgradableObjectParent->GetFloorLevelVisibility() == FloorLevelVisibility::Hide;
}

bool UpgradableMapObject::IsOutdoorPreviewMode() const {
  return upgradableObjectParent && upgradableObjectParent->IsOutdoorPreviewMode();
}

bool UpgradableMapObject::IsUpgradableObjectShownFromOutside() const {
  // The second half needs no room, so an object on a bare floor can be seen from outside as well.
  return (upgradableObjectParent && upgradableObjectParent->WasShownFromOutside()) || model.IsPointNearBlockedPlace();
}

void UpgradableMapObject::UpdateBorderValue() {
  const auto onNeighbourChanged = [this](GroupState from, GroupState to) {
    // Only a neighbour that enters or leaves Fade leads to a new calculation, which registers this
    // callback again.
    if (from == GroupState::Fade || to == GroupState::Fade) UpdateBorderValue();
  };
  model.SetBorderValue(appServices->MapNavigation->CalculateBlockedStatus(model.cellPosition, model.floorLevel,
                                                                          onNeighbourChanged, neighbours));
}

Vec3 UpgradableMapObject::GetInteractionWorldPosition(FloorLevel) const {
  const MapNavigationService& map = *appServices->MapNavigation;
  // Half of the size after flipping, so a turned object is measured as it stands.
  const Vec3 half(map.CellToWorld(model.GetFlippedSize()).XY() / 2);
  const Vec3 side = map.CellToWorld(map.ConvertInteractionPointToCellOffset(model.GetInteractionPoint()));
  // From the corner to the middle, then past the edge by half a cell. With cells of size 1, a
  // width of 2 and the side (1, 0), x is 1 + (1 + 0.5) = 2.5 from the corner, the middle of the
  // next free column.
  return map.CellToWorld(model.cellPosition) + half + side * (half + Vec3(0.5f, 0.5f, 0.5f));
}

}  // namespace lumora
