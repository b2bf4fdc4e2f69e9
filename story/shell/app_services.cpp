#include "story/shell/app_services.h"

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "story/objects/factory_service.h"
#include "story/objects/upgrade_process.h"
#include "story/shell/config_service.h"
#include "story/shell/event_dispatcher.h"
#include "story/shell/state_machine_manager.h"
#include "story/shell/storage_service.h"
#include "story/world/camera/camera_manager.h"
#include "story/world/camera/game_input.h"
#include "story/world/map_navigation.h"
#include "story/world/people/npc_view.h"
#include "story/world/people/npc_view_creator.h"
#include "story/world/tile_animation.h"
#include "story/world/world_service.h"

namespace lumora {

void AppServices::Inject(Injector& needs) {
  needs(world);
  needs(module);
}

std::shared_ptr<IPlayerProfileManager> AppServices::PlayerProfile() const {
  return module->Get<IPlayerProfileManager>();
}

std::string AppServices::GetCurrentSceneName() const { return entryPoint ? entryPoint->Owner().GetScene().name : ""; }

int AppServices::CurrentTimeSec() const {
  return static_cast<int>(module->Get<ITimeManager>()->GetCurrentTime().UnixSeconds());
}

void AppServices::InitializeConfigService() { Config = std::make_shared<ConfigService>(world->Use<Assets>()); }

void AppServices::MakeMapServices() {
  World = std::make_shared<WorldService>();
  MapNavigation = std::make_shared<MapNavigationService>(World);
  Dispatcher = std::make_shared<EventDispatcherService>();
  Factory = std::make_shared<FactoryService>();
  Factory->SetCreator<NpcView>(std::make_shared<NpcViewCreator>());
  UpgradeService = std::make_shared<lumora::UpgradeService>(*this, module->Get<SignalBus>());
  TileAnimation = std::make_shared<TileAnimationService>();
  Input = std::make_shared<InputService>();
  Camera = std::make_shared<CameraManager>(*world, MapNavigation);
}

void AppServices::InitializeGameServices() {
  MakeMapServices();
  StateMachineManager = std::make_shared<lumora::StateMachineManager>();
  Storage = std::make_shared<StorageService>(*world, PlayerProfile());
  OnInitializationComplete.Fire(*this);
}

void AppServices::ReloadGameServices() {
  ReloadProcess = false;
  MakeMapServices();
  OnInitializationComplete.Fire(*this);
}

void AppServices::CompleteInjection() {
  IsInitialized = true;
  OnInjectionComplete.Fire(*this);
}

}  // namespace lumora
