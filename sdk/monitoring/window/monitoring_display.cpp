/*
 * Switches the console's window between its pages, of which at most one is open. Initialize comes
 * first and gives the tabs the SDK and one shared pool; after that the buttons, Open and Refresh
 * go through SetCurrentMode, which closes the old tab before it opens the new one. The current
 * mode outlives a closing, so Open returns to the same page.
 */
#include "sdk/monitoring/window/monitoring_display.h"

#include <algorithm>
#include <stdexcept>

#include "sdk/core/sdk_runtime.h"
#include "sdk/monitoring/qv_monitoring.h"

namespace lumora {

void MonitoringDisplay::Page::Describe(Fields& fields) {
  fields("mode", mode);
  fields("button", button);
  fields("mark", mark);
  fields("content", content);
}

void MonitoringDisplay::Describe(Fields& fields) {
  fields("content", content);
  fields("samples", samples);
  fields("warningText", warningText);
  fields("pages", pages);
  fields.Operation("Refresh", &MonitoringDisplay::Refresh);
  fields.Operation("StopMonitoring", &MonitoringDisplay::StopMonitoring);
  fields.Operation("Close", &MonitoringDisplay::Close);
}

void MonitoringDisplay::Initialize(SdkRuntime& sdk) {
  // These go into the pool before the tabs' own samples: the pool keeps the first sample of a
  // type, so a shared one wins.
  for (PoolObject* const sample : samples->All<PoolObject>(Include::Inactive)) pool.InitPool(*sample, *content);
  for (const Page& page : pages) {
    page.button->onClick.On([this, mode = page.mode] { SetCurrentMode(mode); }).Forever();
    if (MonitoringTab* tab = page.content->Get<MonitoringTab>()) tab->Connect(sdk, pool);
  }
  // A second loop, so that every tab is connected and its samples are in the pool before the first
  // tab initialises.
  for (const Page& page : pages)
    if (MonitoringTab* tab = page.content->Get<MonitoringTab>()) tab->Initialize();
}

void MonitoringDisplay::Open() {
  Owner().SetActive(true);
  SetCurrentMode(currentMode);
}

void MonitoringDisplay::Close() {
  CloseTab();
  Owner().SetActive(false);
}

void MonitoringDisplay::StopMonitoring() {
  QVMonitoring::DisallowMeasuringOnStart();
  QVMonitoring::DisallowLoggingOnStart();
  QVMonitoring::Logout();
  Close();
}

void MonitoringDisplay::SetCurrentMode(MonitoringMode mode) {
  if (!CheckInitConditions()) return;
  // Looked up before CloseTab, so that an unknown mode throws and leaves the open tab as it is.
  const auto page = std::ranges::find(pages, mode, &Page::mode);
  if (page == pages.end()) throw std::out_of_range("mode");
  CloseTab();
  currentMode = mode;
  for (const Page& one : pages) one.mark->SetActive(&one == &*page);
  currentTab = page->content;
  currentTab->SetActive(true);
  if (MonitoringTab* tab = currentTab->Get<MonitoringTab>()) tab->Open();
}

void MonitoringDisplay::CloseTab() {
  if (!currentTab) return;
  if (MonitoringTab* tab = currentTab->Get<MonitoringTab>()) tab->Close();
  currentTab->SetActive(false);
  currentTab = nullptr;
}

bool MonitoringDisplay::CheckInitConditions() {
  const bool isInit = SdkRuntime::IsInit();
  warningText->SetActive(!isInit);
  return isInit;
}

}  // namespace lumora
