#include "sdk/core/logging/measure_controller.h"

#include <algorithm>
#include <chrono>
#include <mutex>
#include <optional>
#include <vector>

#include "base/log.h"

namespace lumora {
namespace {

struct WatchData {
  std::string path;
  std::chrono::steady_clock::time_point start;
  uint64_t budget;
};

int ThreadNumber() {
  static std::atomic<int> last = 0;
  thread_local const int number = ++last;
  return number;
}
[[maybe_unused]] const int MainThreadNumber = ThreadNumber();  // asked first, before main()

thread_local std::optional<std::vector<WatchData>> openWatches;
struct Measurement : MeasureController::MeasurementData {
  uint64_t sum = 0;
};
std::mutex measurementsMutex;
std::map<std::string, Measurement> measurements;

}  // namespace

void MeasureController::MeasureStart(std::string_view id, uint64_t budget) {
  if (!IsMeasureEnabled) return;
  auto& open = openWatches ? *openWatches : openWatches.emplace();
  open.push_back(
      {(open.empty() ? "" : open.back().path + " / ") + std::string(id), std::chrono::steady_clock::now(), budget});
}

void MeasureController::MeasureEnd(std::string_view id) {
  if (!IsMeasureEnabled) {  // it may have been switched off meanwhile
    if (openWatches && !openWatches->empty() && openWatches->back().path.ends_with(id)) openWatches->pop_back();
    return;
  }
  const std::string thread = std::to_string(ThreadNumber());
  if (!openWatches || openWatches->empty()) {
    return log::Error(std::string(openWatches ? "Cant find timer for path" : "Cant find thread dictionary for") +
                      " \"\" (id - \"" + std::string(id) + "\"), thread id - " + thread +
                      ". Maybe it not started or started in another thread.\n" + log::StackTrace());
  }
  const int stackLength = openWatches->size();
  const WatchData watch = std::move(openWatches->back());
  openWatches->pop_back();
  const uint64_t time = (std::chrono::steady_clock::now() - watch.start) / std::chrono::milliseconds(1);
  const std::string prefix = ThreadNumber() != MainThreadNumber && stackLength == 1 ? "(Thread " + thread + ") " : "";

  const std::lock_guard lock(measurementsMutex);
  Measurement& data = measurements[watch.path];
  if (data.Counter == 0) data = {{prefix + std::string(id), watch.path, stackLength, 0, time, time, 0, watch.budget}};
  data.Min = std::min(data.Min, time);
  data.Max = std::max(data.Max, time);
  data.sum += time;
  data.Avg = data.sum / ++data.Counter;
}

std::map<std::string, MeasureController::MeasurementData> MeasureController::Measurements() {
  const std::lock_guard lock(measurementsMutex);
  return {measurements.begin(), measurements.end()};
}

Measured::Measured(std::string_view name, std::string_view ending) {
  if (MeasureController::IsMeasureEnabled) MeasureController::MeasureStart(id.append(name).append(ending));
}
Measured::~Measured() {
  if (!id.empty()) MeasureController::MeasureEnd(id);
}

}  // namespace lumora
