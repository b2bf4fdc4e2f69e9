#include "framework/preloader/sdk_commands.h"

#include <limits>

#include "engine/objects/world.h"
#include "sdk/core/qv_api.h"
#include "sdk/monitoring/opening/debug_monitoring_open_window.h"
#include "sdk/monitoring/qv_monitoring.h"
#include "sdk/session/analytics/qv_traits.h"

namespace lumora {

void QVSDKManager::Inject(Injector& needs) {
  needs(playerProfileManager);
  needs(signalBus);
}

Routine QVSDKManager::Init() {
  signalBus->Fire(OnBeforeQVSDKInitSignal{});
  const auto isDone = std::make_shared<bool>(false);
  QVApi::Init(playerProfileManager->GetInstance(), [isDone] { *isDone = true; });
  const auto isOver = [isDone] { return *isDone; };
  co_await Done(isOver);
  QVMonitoring::AllowMonitoring();
}

Routine QVSDKManager::Login() {
  const auto isDone = std::make_shared<bool>(false);
  QVApi::Login([isDone] { *isDone = true; });
  const auto isOver = [isDone] { return *isDone; };
  co_await Done(isOver);
}

void QVApiInitCommand::Inject(Injector& needs) {
  needs(world);
  needs(sdk);
  needs(signalBus);
}

Routine QVApiInitCommand::Execute() {
  co_await sdk->Init();
  DebugMonitoringOpenWindow::Place(*world);
  signalBus->Fire(OnQVSDKInitCompletedSignal{});
  FireOnCompleteEvent();
}

Routine LoginCommand::Execute() {
  co_await sdk->Login();
  FireOnCompleteEvent();
}

void MeasurePreloadingTimeCommand::Inject(Injector& needs) { needs(world); }

int MeasurePreloadingTimeCommand::Order() const { return std::numeric_limits<int>::max(); }

Routine MeasurePreloadingTimeCommand::Execute() {
  co_await NextFrame();
  QVTraitsGenerated::Custom::PreloadingTime.Set(world->clock.real);
  FireOnCompleteEvent();
}

}  // namespace lumora
