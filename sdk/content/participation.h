#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "base/date_time.h"

namespace lumora::backend::pelagon::common {
struct FormulaSegmentation;
}

namespace lumora {

// The player's part in an experiment or a game event. NotAvailable: a condition failed, and will be asked again.
enum class ParticipationEnum { NotDefined, Participate, NotParticipate, NotAvailable };

constexpr bool IsDecided(ParticipationEnum participation) {
  return participation == ParticipationEnum::Participate || participation == ParticipationEnum::NotParticipate;
}

// A game event as experiments and ladders see it.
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
  virtual std::optional<SharedGameEventData> TryGetEventById(int64_t id) const = 0;
  virtual bool EventExist(int64_t id) const = 0;
  virtual std::string FlawOf(int64_t) const { return ""; }  // what keeps a loaded event from running, if anything
};

}  // namespace lumora
