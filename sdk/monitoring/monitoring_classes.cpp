#include "sdk/monitoring/monitoring_classes.h"

#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/window/monitoring_display.h"
#include "sdk/monitoring/window/monitoring_login.h"

namespace lumora {

void AddMonitoringClasses(ClassTable& classes) {
  classes.Add<MonitoringLogin>();
  classes.Add<MonitoringDisplay>();
  classes.Add<TextSceneObject>();
  classes.Add<InfiniteScrollView>();
}

}  // namespace lumora
