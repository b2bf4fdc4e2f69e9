/*
 * Lets the story set, move, zoom, focus and shake the camera. A node reads its ports into a model
 * when GetConcreteExecutor is called, and later changes at the ports do not reach the executor
 * made from it. Setting, focusing and shaking complete within Execute. Moving and zooming are only
 * started there and end through CheckOnComplete. Executors fetch the camera from the story's
 * services at each use and keep no reference to it.
 */
#include "story/missions/map_actions/camera_actions.h"

#include <stdexcept>

#include "story/groundwork/services.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"

namespace lumora {

// Throws when there is no camera, so callers can use the result without a check.
static CameraManager& CameraOf(const std::shared_ptr<IStoryService>& story) {
  const auto& camera = story->GetAppServices().Camera;
  if (!camera) throw std::logic_error("The map has no camera");
  return *camera;
}

// --- set

void SetCameraNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("apply_position", applyPosition);
  ports.In("camera_pos", position);
  ports.In("apply_size", applySize);
  ports.In("camera_size", size);
}

std::shared_ptr<BaseExecutor> SetCameraNode::GetConcreteExecutor(float delay) {
  SetCameraActionModel model;
  model.ApplyPosition = applyPosition();
  model.Position = position();
  model.ApplySize = applySize();
  model.Size = size();
  return Make<SetCameraExecutor>(model, delay);
}

void SetCameraExecutor::Execute() {
  CameraManager& camera = CameraOf(storyService);
  // Position and size are independent. With neither flag set the action still completes, so the
  // story goes on.
  if (actionModel.ApplyPosition)
    camera.SetCameraPosition(storyService->GetAppServices().MapNavigation->CellCenterToWorld(actionModel.Position));
  if (actionModel.ApplySize) camera.SetCameraOrthographicSize(actionModel.Size);
  OnComplete();
}

// --- move

void MoveCameraActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("movement_speed", speed);
  ports.In("movement_time", time);
  ports.In("position", position);
  ports.In("remap_curve", curve);
  ports.In("change_mode", mode);
}

std::shared_ptr<BaseExecutor> MoveCameraActionNode::GetConcreteExecutor(float delay) {
  MoveCameraActionModel model;
  model.Position = position();
  model.ChangeMode = mode();
  model.MovementSpeed = speed();
  model.MovementDuration = time();
  model.RemapCurve = curve();
  // Does not make the camera jump: the movement starts as usual, but CheckOnComplete no longer
  // waits for it.
  model.IsInstant = isInstant();
  return Make<MoveCameraExecutor>(model, delay);
}

MoveCameraExecutor::MoveCameraExecutor(Model model, std::shared_ptr<IStoryService> service, TriggeredBy source)
    : ExecutorOf(std::move(model), std::move(service), source) {
  // Both checks must come before the target is computed, which uses the two services.
  if (!storyService) throw std::logic_error("[MoveCameraExecutor_ctor]: storyServiceis null");
  const auto& navigation = storyService->GetAppServices().MapNavigation;
  if (!navigation) throw std::logic_error("[MoveCameraExecutor_ctor]: mapNavigationServiceis null");
  // Computed once, when the executor is made, for CheckOnComplete to compare with. Depth is
  // dropped because only the distance in the plane counts.
  targetWorldPositionAtStart = navigation->CellCenterToWorld(actionModel.Position).XY();
}

// The camera gets the cell, not the world position computed above. Of speed and duration just the
// one that ChangeMode selects is used.
void MoveCameraExecutor::Execute() {
  const Model& move = actionModel;
  if (move.ChangeMode == ChangeMode::UseSpeed)
    CameraOf(storyService).MoveCameraToPositionWithSpeed(move.Position, move.MovementSpeed, move.RemapCurve);
  else
    CameraOf(storyService).MoveCameraToPositionInTimeSeconds(move.Position, move.MovementDuration, move.RemapCurve);
}

void MoveCameraExecutor::CheckOnComplete() {
  const CameraManager& camera = CameraOf(storyService);
  // Being off by 0.06 on both axes makes about 0.085 and counts as there; 0.08 on both makes about
  // 0.113 and does not.
  const bool isThere = (camera.GetCameraPosition().XY() - targetWorldPositionAtStart).Length() < 0.1f;
  // A camera that stands still ends the action too, wherever it is. Otherwise a movement stopped
  // halfway would keep the action waiting forever.
  if (actionModel.IsInstant || isThere || !camera.Controller().IsMoving()) OnComplete();
}

void MoveCameraExecutor::OnReset() {
  // Without the check on the state, resetting a finished action would stop a movement that
  // something else has started since.
  if (GetActionState() == ActionState::InProgress) CameraOf(storyService).StopShiftCameraInDirection();
}

// --- zoom

void ZoomCameraNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("zoom_value", value);
  ports.In("zoom_speed", speed);
  ports.In("zoom_duration", duration);
  ports.In("change_mode", mode);
  ports.In("remap_curve", curve);
}

std::shared_ptr<BaseExecutor> ZoomCameraNode::GetConcreteExecutor(float delay) {
  ZoomCameraActionModel model;
  model.ZoomValue = value();
  model.ChangeMode = mode();
  model.ZoomDuration = duration();
  model.ZoomSpeed = speed();
  model.RemapCurve = curve();
  model.IsInstant = isInstant();
  return Make<ZoomCameraExecutor>(model, delay);
}

void ZoomCameraExecutor::Execute() {
  const Model& zoom = actionModel;
  CameraManager& camera = CameraOf(storyService);
  // Kept so that CheckOnComplete can ask the camera whether this zoom is still the right one.
  cameraRoutine = zoom.ChangeMode == ChangeMode::UseSpeed
                      ? camera.SetCameraZoomWithSpeed(zoom.ZoomValue, zoom.ZoomSpeed, zoom.RemapCurve)
                      : camera.SetCameraZoomInTime(zoom.ZoomValue, zoom.ZoomDuration, zoom.RemapCurve);
}

void ZoomCameraExecutor::CheckOnComplete() {
  const CameraManager& camera = CameraOf(storyService);
  // Calls the base method directly, past the override below that stops the zoom. An instant action
  // thus completes while its zoom runs on, and a routine other than its own is left alone.
  if (actionModel.IsInstant || camera.WrongCameraZoomRoutine(cameraRoutine)) return ExecutorOf::OnComplete();
  // Here the zoom has reached its value, and the override stops it before completing.
  if (camera.CheckCameraZoomTarget(actionModel.ZoomValue)) OnComplete();
}

void ZoomCameraExecutor::OnComplete() {
  // Comes first, since OnReset acts only while the state is still InProgress.
  OnReset();
  ExecutorOf::OnComplete();
}

void ZoomCameraExecutor::OnReset() {
  if (GetActionState() == ActionState::InProgress) CameraOf(storyService).StopCameraZoom();
}

// --- focus

void FocusCameraActionNode::Describe(Fields& fields) {
  BaseActionNode::Describe(fields);
  fields("focusType", focusType);
}

void FocusCameraActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("is_focus", isFocus);
  // Only the port that fits focusType exists, so focusType must be set before the ports are
  // registered.
  focusType == FocusObjectType::NPC ? ports.In("npc_name", npcName) : ports.In("map_object", mapObject);
  ports.In("camera_offset", offset);
  ports.In("camera_Speed_Filter", speedFilter);
}

std::shared_ptr<BaseExecutor> FocusCameraActionNode::GetConcreteExecutor(float delay) {
  FocusCameraActionModel model;
  model.IsFocus = isFocus();
  model.FocusType = focusType;
  model.NPCName = npcName();
  model.MapObjectID = mapObject().MapObjectId;
  model.CameraOffset = offset();
  // Keeps the filter from being zero or negative: 0 and -1 become 0.1, while 2 stays 2.
  model.CameraSpeedFilter = std::max(speedFilter(), 0.1f);
  return Make<FocusCameraExecutor>(model, delay);
}

FocusCameraExecutor::FocusCameraExecutor(Model model, std::shared_ptr<IStoryService> service, TriggeredBy source)
    : ExecutorOf(std::move(model), std::move(service), source) {
  // Leaves target empty, and Execute then passes that on as the focus. This is how a node with
  // "is_focus" off lets go of the earlier target.
  if (!actionModel.IsFocus) return;
  const WorldService& world = *storyService->GetAppServices().World;
  const Component* found = world.GetUpgradableObjectById(actionModel.MapObjectID);
  // For a person this replaces the result of the object search, even with null. A name that is not
  // found leaves target empty.
  if (actionModel.FocusType == FocusObjectType::NPC) found = world.GetNpcByName(actionModel.NPCName);
  // Found when the executor is made, but read through target.Get() only when it runs.
  if (found) target = found->Owner();
}

void FocusCameraExecutor::Execute() {
  CameraOf(storyService).SetCameraFocus(target.Get(), actionModel.CameraOffset, actionModel.CameraSpeedFilter);
  OnComplete();
}

// Unlike moving and zooming, this does not ask for the state: the action completes at once while
// the focus stays, so a reset must release it afterwards too.
void FocusCameraExecutor::OnReset() { CameraOf(storyService).SetCameraFocus(nullptr, {}, 1.5f); }

// --- shake

void ShakeCameraActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("randomness", randomness);
  ports.In("strength", strength);
  ports.In("vibrato", vibrato);
  ports.In("fade_out", fadeOut);
  ports.In("duration", duration);
}

std::shared_ptr<BaseExecutor> ShakeCameraActionNode::GetConcreteExecutor(float delay) {
  ShakeCameraActionModel model;
  model.DurationInSeconds = duration();
  model.Strength = strength();
  model.Vibratio = vibrato();
  model.Randomness = randomness();
  model.FadeOut = fadeOut();
  return Make<ShakeCameraExecutor>(model, delay);
}

void ShakeCameraExecutor::Execute() {
  const Model& shake = actionModel;
  CameraOf(storyService)
      .Shake(shake.DurationInSeconds, shake.Strength, shake.Vibratio, shake.Randomness, shake.FadeOut);
  // Completes right after the call, without regard to DurationInSeconds. A story that should wait
  // for the shaking needs a delay of its own.
  OnComplete();
}

}  // namespace lumora
