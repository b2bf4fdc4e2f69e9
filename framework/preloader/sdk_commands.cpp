#include "framework/preloader/sdk_commands.h"

#include <limits>

#include "base/zembla_logger.h"
#include "engine/device/crash_reports.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/monitoring/opening/debug_monitoring_open_window.h"
#include "sdk/monitoring/qv_monitoring.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

void QVSDKManager::Inject(Injector& needs) {
  needs(playerProfileManager);
  needs(signalBus);
}

void QVSDKManager::ForwardToCrashReports() {
  const auto log = [](const std::string& line) { Device::Current().crashReports->Log(line); };
  forwarding = ZemblaLogger::CrashlyticsLogRequired().On(log);
  if (QVDebug::CrashlyticsLogRequired) return;  // since an earlier start: the thread that saves may be using it
  QVDebug::CrashlyticsLogRequired = log;
  QVDebug::CrashlyticsSendLogRequired = [](const std::string& line) { Device::Current().crashReports->Report(line); };
}

Routine QVSDKManager::Init() {
  signalBus->Fire(OnBeforeQVSDKInitSignal{});
  ForwardToCrashReports();
  // A refused spending costs only itself: what waits behind it was mostly won, and would never be paid again. But the
  // player seems to own what he does not, and could spend it for ever: so the server is asked.
  QVApi::SetCustomTallyholdQueueModifierOnRequestFail([](const auto&, auto&) {
    if (QVApi::IsLogin()) QVInventory::RetrieveServerInventory({}, {});
    return false;
  });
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
