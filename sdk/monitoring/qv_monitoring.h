#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/session/analytics/traits.h"

namespace lumora {

struct ClientEventQueueMember;

// The testers' console, and what it reads. Only settings with AllowMonitoringWithQvLiveDefine let it open, log or
// measure. Reads and changes need an initialised SDK; without one they log an error and answer nothing.
struct QVMonitoring {
  // One path of a configuration, layer by layer; null where a layer lacks it.
  struct QVCompositeConfigValue {
    const RuntimeConfigNode *Experiment = nullptr, *Mutation = nullptr, *Config = nullptr;
  };
  using ConfigValues = OrderedMap<std::string, QVCompositeConfigValue>;  // by their full paths

  // --- switches
  static bool IsMonitoringWindowAllowed();
  static void AllowMonitoring();
  static void DisallowMonitoring();
  static Event<bool>& OnMonitoringEnabledChanged();
  // These are kept on the device, and hold from its next start on, too.
  static bool IsLoggingEnabled();
  static void AllowLoggingOnStart();
  static void DisallowLoggingOnStart();
  static bool IsMeasureEnabled();
  static bool IsMeasuringEnabledOnStart();  // whatever the settings allow
  static void AllowMeasuringOnStart();
  static void DisallowMeasuringOnStart();

  // --- the window
  static bool IsMonitoringWindowOpened();
  static void OpenMonitoringWindow();  // asks for the password first, once on a device
  static void Logout();

  // --- what it shows
  static const GenericVariable* GetTrait(const std::string& path);  // throws TraitDoesNotExist
  static TraitMap GetAllTraits();
  static TraitMap GetUserTraits();
  static TraitMap GetSystemTraits();
  static QVCompositeConfigValue GetConfigValue(const ConfigTree& tree, std::string_view path);
  static ConfigValues GetConfigValues(const ConfigTree& tree);  // every leaf
  static std::optional<QVCompositeConfigValue> GetEventValue(int64_t eventId, std::string_view path);
  static ConfigValues GetAllEventValues(int64_t eventId);
  static std::vector<ClientEventQueueMember> GetAnalyticsEventsQueue();  // as it is saved on the device
  static bool IsUsingReliableTime();
  static bool IsPossibleToUseNotReliableTime();

  // --- what it changes
  static void SetUseReliableTime(bool use);
  static void ChangeExperimentParticipation(int64_t id, bool participation, uint16_t variantId,
                                            std::optional<std::string> segmentId);
  static void ChangeGameEventParticipation(int64_t id, bool participation);

  static void MeasureStart(std::string_view id, uint64_t budget = 0);  // milliseconds; 0: none
  static void MeasureEnd(std::string_view id);
};

}  // namespace lumora
