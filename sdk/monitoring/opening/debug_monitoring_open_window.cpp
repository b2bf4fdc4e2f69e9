#include "sdk/monitoring/opening/debug_monitoring_open_window.h"

#include "engine/objects/world.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"
#include "sdk/monitoring/opening/debug_gestures.h"
#include "sdk/monitoring/qv_monitoring.h"

namespace lumora {

void DebugMonitoringOpenWindow::Place(World& world) {
  Object& object = world.Create("DebugMonitoringOpenWindow");
  world.MoveToScene(object, world.PersistentScene());
  object.Add<DebugMonitoringOpenWindow>();
}

void DebugMonitoringOpenWindow::Created() {
  const DebugSettings& settings = SdkRuntime::Required().Settings().Debug;
  secretGesture = std::make_unique<MobileDebugGesture>(GetWorld(), settings.ProdMonitoringGesturesSequence);
  SetEnabled(QVMonitoring::IsMonitoringWindowAllowed());
  Keep(QVMonitoring::OnMonitoringEnabledChanged().On([this](bool isAllowed) { SetEnabled(isAllowed); }));
}

void DebugMonitoringOpenWindow::Update() {
  if (SdkRuntime::IsInit() && !QVMonitoring::IsMonitoringWindowOpened() && secretGesture->Check())
    QVMonitoring::OpenMonitoringWindow();
}

}  // namespace lumora
