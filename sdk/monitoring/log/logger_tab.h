#pragma once
#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/log/monitor_logger.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

class Image;

// What the engine has logged of late: filtered by kind and by a text, read whole, and copied.
class LoggerTab final : public MonitoringTab {
 public:
  Ref<InfiniteScrollView> scrollView;
  Ref<Text> logDetailsText;  // of the line that was tapped

  void Initialize() override;
  void Open() override;
  void Close() override;

  void OnToggleInfoLog(bool on);
  void OnToggleWarningLog(bool on);
  void OnToggleErrorLog(bool on);
  void OnFilterTextChanged(std::string text);
  void CopyAllLogs();  // whatever the filters
  void CopySelectedLog();
  void ClearLogs();

  void OnSelectLog(const MonitorLog& log);
  const MonitorLog& SelectedLog() const { return selectedLog; }

  void Describe(Fields& fields) override;

 private:
  MonitorLogger& Logger() const;
  void AddLogToScroll(const MonitorLog& log);
  void RemoveFirst();
  void Rebuild();

  std::shared_ptr<BaseInfiniteScrollDataProvider> provider;
  std::vector<Subscription> following;  // while it is open
  MonitorLog selectedLog;
  bool isOdd = false;  // the last entry
};

// One line of the log. What was logged is shown as it stands, tags included.
class LogTextDataContainer final : public DataContainer {
 public:
  LogTextDataContainer(LoggerTab& tab, MonitorLog log, bool isOdd) : tab(tab), log(std::move(log)), isOdd(isOdd) {}

  float GetHeight() const override { return 104; }
  BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool& pool) override;

  LoggerTab& tab;
  const MonitorLog log;
  const bool isOdd;
};

class LogTextItem final : public BaseISPoolItem {
 public:
  Ref<Text> text;
  Ref<Image> backImage, logTypeImage;
  Color Color1, Color2, SelectionColor;

  void Placed() override;
  void ShowSelection();
  void OnClick();

  void Describe(Fields& fields) override;

 private:
  const LogTextDataContainer& Shown() const { return static_cast<const LogTextDataContainer&>(*Model); }
  void FitText(const std::string& whole);
};

}  // namespace lumora
