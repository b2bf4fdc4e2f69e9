#pragma once
#include <vector>

#include "engine/widgets/controls.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// The console's window, with one tab open at a time. Its template is "CanvasMonitoring".
class MonitoringDisplay final : public Component {
 public:
  // clang-format off
  enum class MonitoringMode { Config, Events, Experiments, Leaderboards, Contexts, Benchmarks, Flows,
                              Settings = 10, PlayerProfile, Debug, Logger };
  // clang-format on
  struct Page {
    MonitoringMode mode{};
    Ref<Button> button;
    Ref<Object> mark;     // shown while it is open
    Ref<Object> content;  // with a MonitoringTab on it
    void Describe(Fields& fields);
  };

  Ref<Object> content, samples;  // the samples are of rows that several tabs use
  Ref<Object> warningText;       // shown before the SDK is ready
  std::vector<Page> pages;

  void Initialize(SdkRuntime& sdk);  // once
  void Open();                       // on the tab that was open last
  void Close();
  void StopMonitoring();  // also for later starts, until the password is given again
  void Refresh() { SetCurrentMode(currentMode); }
  void SetCurrentMode(MonitoringMode mode);

  bool IsOpened() const { return Owner().IsActive(); }

  void Describe(Fields& fields) override;

 private:
  bool CheckInitConditions();
  void CloseTab();

  SceneObjectsPool pool;
  MonitoringMode currentMode = MonitoringMode::Config;
  Ref<Object> currentTab;
};

template <>
inline constexpr std::string_view EnumNames<MonitoringDisplay::MonitoringMode>[] = {
    "Config", "Events", "Experiments", "Leaderboards",  "Contexts", "Benchmarks", "Flows", "",
    "",       "",       "Settings",    "PlayerProfile", "Debug",    "Logger"};

}  // namespace lumora
