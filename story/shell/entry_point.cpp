/*
 * Ties a map's services to its state machine. Injection has to come before Created, which starts
 * both through Initialize; each frame then steps the services first and, while the engine plays,
 * the machine after them. Destroyed ends them in the same order. Without services the component
 * stays idle, which is what the null checks in the frame methods allow for.
 */
#include "story/shell/entry_point.h"

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "story/map/camera/camera_controller.h"
#include "story/map/isometric_world.h"
#include "story/shell/app_services.h"
#include "story/shell/game_states.h"

namespace lumora {

void EntryPoint::Inject(Injector& needs) {
  std::shared_ptr<IServices> services;
  needs.Optional(services);
  // Services of another class count as missing, just like none at all.
  injectedServices = std::dynamic_pointer_cast<AppServices>(services);
}

void EntryPoint::CheckContent(ContentCheck& check) const {
  if (!Owner().InChildren<IsometricWorld>(Include::Inactive))
    check.Refuse(*this, "a map needs an IsometricWorld below its entry point");
  // Searched from the root, because the camera lies beside the map, not below it.
  if (!Owner().Root().InChildren<CameraController>(Include::Inactive))
    check.Refuse(*this, "a map needs a camera with a CameraController");
}

void EntryPoint::Created() {
  if (!injectedServices && GetWorld().isPlaying)
    return ZemblaLogger::LogError("injectedServices == null on start of entry points!");
  Initialize(injectedServices ? injectedServices : std::make_shared<AppServices>(*this));
}

void EntryPoint::Initialize(std::shared_ptr<AppServices> services) {
  services->SetEntryPoint(*this);
  // The old services learn here who takes over from them; Destroyed names no successor.
  if (currentGameServices) currentGameServices->Destroy(services.get());
  currentGameServices = std::move(services);
  Reload();
}

void EntryPoint::Reload() {
  if (gameStateMachine) gameStateMachine->OnApplicationQuit();
  gameStateMachine = std::make_shared<GameStateMachine>(currentGameServices, Owner());
}

// A step may replace the machine, so each holds on to it.
void EntryPoint::Update() {
  if (currentGameServices) currentGameServices->Update();
  if (const auto machine = gameStateMachine; machine && GetWorld().isPlaying) machine->Process();
}

void EntryPoint::LateUpdate() {
  if (const auto machine = gameStateMachine) machine->ProcessLate();
}

void EntryPoint::Destroyed() {
  if (!currentGameServices) return;
  currentGameServices->Destroy();
  // The machine exists whenever the services do, as Initialize makes both. The member is emptied
  // before the call, so code run by it finds no machine here.
  std::exchange(gameStateMachine, nullptr)->OnApplicationQuit();
}

}  // namespace lumora
