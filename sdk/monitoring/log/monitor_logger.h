#pragma once
#include <atomic>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/log.h"
#include "sdk/core/base_controller.h"

namespace lumora {

struct MonitorLog {
  int Id = -1;  // counts all lines since the start
  log::Level LogType = log::Level::Info;
  std::string Condition, Stacktrace;
};

// Keeps the newest lines of the engine's log while it runs, so that testers can read them on the device. What other
// code reads here changes on the main thread only, at the start of a frame.
class MonitorLogger : public BaseController {
 public:
  static constexpr size_t MAX_LOGS_COUNT = 1000;

  explicit MonitorLogger(SdkRuntime& sdk);
  ~MonitorLogger() override;

  void Start();
  void Stop();
  bool IsRunning() const;
  void Clear();

  // Exceptions and assertions go with the information.
  struct Filters {
    bool AllowInfoLogs = false, AllowWarningLogs = false, AllowErrorLogs = false;
    std::string FilterText;  // in any case of its letters; a blank one passes all
    bool operator==(const Filters&) const = default;
  };
  const Filters& GetFilters() const { return filters; }
  void SetFilters(Filters changed);

  const std::deque<MonitorLog>& AllLogs() const { return allLogs; }  // oldest first
  std::vector<MonitorLog> GetFilteredLogs() const;
  bool IsLogFiltered(const MonitorLog& log) const;  // it passes the filters

  // Of the lines that pass the filters.
  Event<const MonitorLog&> Logged;
  Event<> RemovedFirst;
  Event<> Updated;  // all of them may be others now

 private:
  struct Incoming;
  void TakeIn();
  void AddLog(MonitorLog log);

  const std::shared_ptr<Incoming> incoming;
  Subscription listening, takingIn;
  std::deque<MonitorLog> allLogs;
  Filters filters;
  int logId = 0;
};

}  // namespace lumora
