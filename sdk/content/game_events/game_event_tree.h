#pragma once
#include <optional>
#include <string>

#include "sdk/content/config/config_tree.h"

namespace lumora {

// The document of a game event: that of a configuration, with an "id".
struct SpeedGameEvent : SpeedConfig {
  static SpeedGameEvent Parse(std::string_view text);  // throws for one that is not sound
  int64_t Id = 0;
};

// A game event's own configuration: its settings under "general", and what the game reads under "content". Its
// experiments and mutations may override either, so each setting is read anew, and throws as any other read does. But
// name and least version are empty where they are missing: errors tell the one, and an event can do without the other.
class GameEventTree : public ConfigTree {
 public:
  GameEventTree(SdkRuntime& sdk, const IExperimentsTree& experiments, SpeedGameEvent document);
  const int64_t Id;

  std::string Name() const { return TryGetString("general.name").value_or(""); }
  // With the device's time the dates are clock faces as they are written; otherwise instants, in local time.
  bool UseDeviceTime() const { return GetBool("general.useDeviceTime"); }
  DateTime StartDate() const { return AsDateTime(GetString("general.startDate"), UseDeviceTime()); }
  DateTime EndDate() const { return AsDateTime(GetString("general.endDate"), UseDeviceTime()); }
  bool UseDuration() const { return GetBool("general.useFixedDuration"); }
  int Duration() const { return GetInt("general.duration"); }  // seconds from each player's entry

  bool Exclusive() const { return GetBool("general.exclusive"); }
  float Exposure() const;
  std::string MinVersion() const { return TryGetString("general.minVersion").value_or(""); }
  std::shared_ptr<const Formula> TargetSegment() const { return GetFormula("general.targetSegment"); }

  std::optional<Guid> LadderId() const { return TryGetLadderId("general.leaderboard"); }
  std::shared_ptr<const FormulaSegmentation> LadderSegmentationOverride() const;  // may be null

  QVConfigGroup Content() const;
  std::string Flaw() const;  // empty when all is there that the event needs to run
};

}  // namespace lumora
