#include "story/shell/app_services.h"

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "story/shell/config_service.h"
#include "story/shell/event_dispatcher.h"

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

void AppServices::InitializeGameServices() {
  Dispatcher = std::make_shared<EventDispatcherService>();
  OnInitializationComplete.Fire(*this);
}

void AppServices::ReloadGameServices() {
  ReloadProcess = false;
  Dispatcher = std::make_shared<EventDispatcherService>();
  OnInitializationComplete.Fire(*this);
}

void AppServices::CompleteInjection() {
  IsInitialized = true;
  OnInjectionComplete.Fire(*this);
}

}  // namespace lumora
