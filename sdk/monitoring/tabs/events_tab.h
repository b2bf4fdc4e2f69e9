#pragma once
#include <memory>

#include "engine/widgets/controls.h"
#include "sdk/content/game_events/runtime_game_event_instance.h"
#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// A game event. While it is open, its configuration shows below it.
class MonitoringEventEntry final : public PoolObject {
 public:
  Ref<Text> id, entryName, startDate, endDate, minVersion, participationText;
  Ref<Toggle> toggle;  // whether the player takes part
  Ref<Object> contentToHide, icon;
  Ref<InfiniteScrollView> Scroll;
  float normalHeight = 0, openedHeight = 0;

  void SetEventValues(SharedGameEvent event, SceneObjectsPool& pool);                // one that is held
  void SetEventValues(std::shared_ptr<GameEventTree> tree, SceneObjectsPool& pool);  // one that waits, only to read
  bool Opened() const { return contentToHide->IsActiveSelf(); }
  void ChangeSize();
  void ChangeEventParticipation();  // as the switch says; then it shows what the SDK says

  void Describe(Fields& fields) override;
  void ResetState() override;

 private:
  void Resize(bool isOpened);
  void ShowParticipation();

  SharedGameEvent held;
  SceneObjectsPool* rows = nullptr;
};

// The game events that the SDK holds, and those that wait.
class ISEventsTab final : public MonitoringTab {
 public:
  void Open() override;
  void OnEntryToggle(const MonitoringEventEntry& entry);  // at most one is open
};

}  // namespace lumora
