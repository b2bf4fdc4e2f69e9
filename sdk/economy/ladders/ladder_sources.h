#pragma once
#include <cstdint>
#include <memory>

#include "base/date_time.h"
#include "sdk/content/qv_config.h"

namespace lumora::backend::pelagon::common {
struct Formula;
struct FormulaSegmentation;
}  // namespace lumora::backend::pelagon::common

// What the ladders need of the live content.
namespace lumora {

struct SharedGameEventData {
  int64_t GameEventId = 0;
  DateTime StartDate, EndDate;  // in the device's local time
  ParticipationEnum Participation = ParticipationEnum::NotDefined;
  // In place of the ladder's own; may be null.
  std::shared_ptr<const backend::pelagon::common::FormulaSegmentation> OverridenLadderSegmentation{};
};

class IGameEventsProvider {
 public:
  virtual ~IGameEventsProvider() = default;
  virtual const SharedGameEventData* TryGetEventById(int64_t id) const = 0;
  bool EventExist(int64_t id) const { return TryGetEventById(id); }
};

class IFormulaCalculator {
 public:
  virtual ~IFormulaCalculator() = default;
  virtual bool IsTrue(const backend::pelagon::common::Formula& predicate) const = 0;  // false without a value
};

// Filled before the ladders are built: sdk.Use<LadderSources>(). Where one is missing, no game event is known, and no
// formula holds.
struct LadderSources {
  std::shared_ptr<IGameEventsProvider> GameEvents;
  std::shared_ptr<IFormulaCalculator> Formulas;
};

}  // namespace lumora
