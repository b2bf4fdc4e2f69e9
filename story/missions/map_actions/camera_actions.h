#pragma once
#include <string>

#include "engine/geometry/curve.h"
#include "story/map/camera/camera_manager.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/entities.h"

// What a mission does with the camera.
namespace lumora {

enum class ChangeMode { UseDuration, UseSpeed };
template <>
inline constexpr std::string_view EnumNames<ChangeMode>[] = {"UseDuration", "UseSpeed"};

enum class FocusObjectType { MapObject, NPC };
template <>
inline constexpr std::string_view EnumNames<FocusObjectType>[] = {"MapObject", "NPC"};

// --- at once

struct SetCameraActionModel : ActionModel<SetCameraActionModel, ActionType::SetCameraPosition> {
  bool ApplyPosition = false;
  Vec3Int Position;
  bool ApplySize = false;
  float Size = 0;
};

class SetCameraExecutor final : public ExecutorOf<SetCameraActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
};

class SetCameraNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<bool> applyPosition = true, applySize = true;
  ValueInput<Vec3Int> position;
  ValueInput<float> size = 5;
};

// --- to a cell; it ends when it is there, or when a focus or a finger has stopped it

struct MoveCameraActionModel : ActionModel<MoveCameraActionModel, ActionType::MoveCamera> {
  Vec3Int Position;
  lumora::ChangeMode ChangeMode{};
  float MovementSpeed = 0, MovementDuration = 0;
  Curve RemapCurve;
  bool IsInstant = false;  // it ends at once, and the camera moves on
};

class MoveCameraExecutor final : public ExecutorOf<MoveCameraActionModel> {
 public:
  MoveCameraExecutor(Model model, std::shared_ptr<IStoryService> service, TriggeredBy source);

 private:
  void Execute() override;
  void CheckOnComplete() override;
  void OnReset() override;
  Vec2 targetWorldPositionAtStart;
};

class MoveCameraActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<float> speed = 1, time = 1;
  ValueInput<Vec3Int> position;
  ValueInput<Curve> curve;
  ValueInput<ChangeMode> mode = ChangeMode::UseSpeed;
};

// --- to a size; it ends within 0.1 of that, or when another zoom takes its place

struct ZoomCameraActionModel : ActionModel<ZoomCameraActionModel, ActionType::ZoomCamera> {
  float ZoomValue = 0;
  lumora::ChangeMode ChangeMode{};
  float ZoomDuration = 0, ZoomSpeed = 0;
  Curve RemapCurve;
  bool IsInstant = false;  // it ends at once, and the camera zooms on
};

class ZoomCameraExecutor final : public ExecutorOf<ZoomCameraActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
  void CheckOnComplete() override;
  void OnComplete() override;
  void OnReset() override;
  CameraManager::Zoom cameraRoutine = 0;
};

class ZoomCameraNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<float> value = 5, speed = 1, duration = 1;
  ValueInput<ChangeMode> mode = ChangeMode::UseSpeed;
  ValueInput<Curve> curve;
};

// --- following a person or an object until the next focus or move; one that is not found ends the following

struct FocusCameraActionModel : ActionModel<FocusCameraActionModel, ActionType::FocusCamera> {
  bool IsFocus = false;
  FocusObjectType FocusType{};
  std::string NPCName, MapObjectID;
  Vec2 CameraOffset;
  float CameraSpeedFilter = 0;
};

class FocusCameraExecutor final : public ExecutorOf<FocusCameraActionModel> {
 public:
  FocusCameraExecutor(Model model, std::shared_ptr<IStoryService> service, TriggeredBy source);

 private:
  void Execute() override;
  void OnReset() override;
  Ref<Object> target;
};

class FocusCameraActionNode final : public BaseActionNode {
 public:
  void Describe(Fields& fields) override;

 private:
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  FocusObjectType focusType{};
  ValueInput<bool> isFocus;
  ValueInput<std::string> npcName;
  ValueInput<MapObjectPathEntity> mapObject;
  ValueInput<Vec2> offset;
  ValueInput<float> speedFilter = 1.5f;
};

// --- a shake, which runs on by itself

struct ShakeCameraActionModel : ActionModel<ShakeCameraActionModel, ActionType::ShakeCamera> {
  float DurationInSeconds = 1;
  Vec2 Strength{3, 3};
  int Vibratio = 50;
  float Randomness = 50;
  bool FadeOut = false;
};

class ShakeCameraExecutor final : public ExecutorOf<ShakeCameraActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
};

class ShakeCameraActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<float> randomness = 50, duration = 1;
  ValueInput<Vec2> strength = Vec2{3, 3};
  ValueInput<int> vibrato = 50;
  ValueInput<bool> fadeOut;
};

}  // namespace lumora
