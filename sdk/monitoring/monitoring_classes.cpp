#include "sdk/monitoring/monitoring_classes.h"

#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/log/logger_tab.h"
#include "sdk/monitoring/tabs/benchmark_tab.h"
#include "sdk/monitoring/tabs/config_rows.h"
#include "sdk/monitoring/tabs/config_tab.h"
#include "sdk/monitoring/tabs/debug_tab.h"
#include "sdk/monitoring/tabs/events_tab.h"
#include "sdk/monitoring/tabs/experiments_tab.h"
#include "sdk/monitoring/tabs/flows_tab.h"
#include "sdk/monitoring/tabs/ladder_tab.h"
#include "sdk/monitoring/tabs/player_profile_tab.h"
#include "sdk/monitoring/tabs/spaces_tab.h"
#include "sdk/monitoring/tabs/traits_tab.h"
#include "sdk/monitoring/window/monitoring_display.h"
#include "sdk/monitoring/window/monitoring_login.h"

namespace lumora {

void AddMonitoringClasses(ClassTable& classes) {
  classes.Add<MonitoringLogin>();
  classes.Add<MonitoringDisplay>();
  classes.Add<TextSceneObject>();
  classes.Add<InfiniteScrollView>();
  classes.Add<ISConfigTab>();
  classes.Add<ISTreeNodeItem>();
  classes.Add<TreeTextItem>();
  classes.Add<TreeEditableTextItem>();
  classes.Add<ISEventsTab>();
  classes.Add<MonitoringEventEntry>();
  classes.Add<ExperimentsTab>();
  classes.Add<MonitoringExperimentEntry>();
  classes.Add<DropDownIcon>();
  classes.Add<FlowsTab>();
  classes.Add<MonitoringFlowEntry>();
  classes.Add<LadderTab>();
  classes.Add<MonitoringLadderEntry>();
  classes.Add<TraitsTab>();
  classes.Add<TraitTitleText>();
  classes.Add<TraitSceneObject>();
  classes.Add<SpacesTab>();
  classes.Add<PlayerProfileTab>();
  classes.Add<LoggerTab>();
  classes.Add<LogTextItem>();
  classes.Add<BenchmarkTab>();
  classes.Add<DebugTab>();
}

}  // namespace lumora
