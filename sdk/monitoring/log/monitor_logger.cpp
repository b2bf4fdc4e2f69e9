#include "sdk/monitoring/log/monitor_logger.h"

#include <unicode/unistr.h>

#include <mutex>
#include <utility>

#include "base/text.h"
#include "engine/objects/world.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

// Lines arrive while the log is locked, on any thread: they are only put down here.
struct MonitorLogger::Incoming {
  std::atomic<bool> isRunning = false;
  std::mutex mutex;
  std::deque<MonitorLog> lines;

  void Put(const log::Line& line) {
    if (!isRunning) return;
    const std::lock_guard lock(mutex);
    if (lines.size() == MAX_LOGS_COUNT) lines.pop_front();
    lines.push_back({-1, line.level, line.printed.empty() ? line.text : line.printed, line.stackTrace});
  }
};

MonitorLogger::MonitorLogger(SdkRuntime& sdk)
    : BaseController(sdk),
      incoming(std::make_shared<Incoming>()),
      listening(log::OnAnyThread([incoming = incoming](const log::Line& line) { incoming->Put(line); })),
      takingIn(sdk.world.On(Phase::Input, [this] { TakeIn(); })) {}
MonitorLogger::~MonitorLogger() { Stop(); }

void MonitorLogger::Start() { incoming->isRunning = true; }
void MonitorLogger::Stop() { incoming->isRunning = false; }
bool MonitorLogger::IsRunning() const { return incoming->isRunning; }

// Handlers may log: that waits for the next frame.
void MonitorLogger::TakeIn() {
  std::deque<MonitorLog> lines;
  {
    const std::lock_guard lock(incoming->mutex);
    lines.swap(incoming->lines);
  }
  for (MonitorLog& line : lines) log::Guarded([&] { AddLog(std::move(line)); });
}

void MonitorLogger::AddLog(MonitorLog log) {
  log.Id = logId++;
  allLogs.push_back(std::move(log));
  if (allLogs.size() > MAX_LOGS_COUNT) {
    const MonitorLog removed = std::move(allLogs.front());
    allLogs.pop_front();
    if (IsLogFiltered(removed)) RemovedFirst.Fire();
  }
  if (const MonitorLog added = allLogs.back(); IsLogFiltered(added)) Logged.Fire(added);
}

void MonitorLogger::Clear() {
  allLogs.clear();
  Updated.Fire();
}

void MonitorLogger::SetFilters(Filters changed) {
  if (filters == changed) return;
  filters = std::move(changed);
  Updated.Fire();
}

bool MonitorLogger::IsLogFiltered(const MonitorLog& log) const {
  const bool isKindAllowed = log.LogType == log::Level::Warning ? filters.AllowWarningLogs
                             : log.LogType == log::Level::Error ? filters.AllowErrorLogs
                                                                : filters.AllowInfoLogs;
  if (!isKindAllowed) return false;
  const auto withoutCase = [](const std::string& text) { return icu::UnicodeString::fromUTF8(text).foldCase(); };
  return Trim(filters.FilterText).empty() || withoutCase(log.Condition).indexOf(withoutCase(filters.FilterText)) >= 0;
}

std::vector<MonitorLog> MonitorLogger::GetFilteredLogs() const {
  std::vector<MonitorLog> filtered;
  for (const MonitorLog& log : allLogs)
    if (IsLogFiltered(log)) filtered.push_back(log);
  return filtered;
}

}  // namespace lumora
