/*
 * Turns the measurements of MeasureController into one marked-up text, which Open puts on the tab.
 * Nothing is kept between openings, so a reopened tab tells the newest numbers.
 */
#include "sdk/monitoring/tabs/benchmark_tab.h"

#include "base/text.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

// The cast keeps fractions: an average of 150 over a budget of 100 gives 1.5, the middle colour.
// The budget must not be zero, which the caller checks.
std::string ColorOf(const MeasureController::MeasurementData& data) {
  const double share = static_cast<double>(data.Avg) / static_cast<double>(data.Budget);
  return share >= 2 ? "<color=#c00515ff>" : share >= 1 ? "<color=#c05010ff>" : "<color=#205000ff>";
}

}  // namespace

void BenchmarkTab::Open() { CreateText(GetMeasuresText()); }

std::string BenchmarkTab::GetMeasuresText() const {
  if (!Sdk().Settings().Debug.AllowMonitoringWithQvLiveDefine) return "Not available in production or disabled";
  std::string text;
  for (const auto& [path, data] : MeasureController::Measurements()) {
    // One tab per level below the outermost: a StackLength of 3 gives two.
    text.append(data.StackLength - 1, '\t');
    if (data.Budget != 0) text += ColorOf(data);
    const auto number = [](uint64_t value) { return std::to_string(value); };
    text += data.Counter == 1
                ? Compose("{0}: {1}ms\n", {data.Id, number(data.Avg)})
                : Compose("{0} ({4}) Avg: {1}ms Min: {2} Max: {3}\n",
                          {data.Id, number(data.Avg), number(data.Min), number(data.Max), number(data.Counter)});
    if (data.Budget != 0) text += "</color>";
  }
  return text;
}

}  // namespace lumora
