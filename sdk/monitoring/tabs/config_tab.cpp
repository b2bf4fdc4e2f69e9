/*
 * Fills the list with new entries whenever the tab opens, and takes them away again when it
 * closes.
 */
#include "sdk/monitoring/tabs/config_tab.h"

#include "sdk/monitoring/tabs/config_containers.h"

namespace lumora {

void ISConfigTab::Describe(Fields& fields) {
  MonitoringTab::Describe(fields);
  fields("list", list);
}

void ISConfigTab::Open() { list->Initialize(std::make_shared<ConfigTreeScrollDataProvider>(Sdk()), Pool()); }

void ISConfigTab::Close() {
  MonitoringTab::Close();
  list->Initialize(nullptr, Pool());
}

}  // namespace lumora
