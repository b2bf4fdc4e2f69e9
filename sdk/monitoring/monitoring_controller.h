#pragma once
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/monitoring/qv_monitoring.h"

namespace lumora {

class MonitoringDisplay;
class MonitoringLogin;

struct MonitoringState {
  bool IsLogined = false;  // the password was accepted on this device
  void Describe(Fields& fields) { fields("IsLogined", IsLogined); }
};

// Owns the console's window and what it reads of the SDK. QVMonitoring tells what each of these does.
class MonitoringController : public ControllerWithSave<MonitoringState> {
 public:
  explicit MonitoringController(SdkRuntime& sdk);

  bool IsMonitoringWindowOpened() const;
  void OpenMonitoringWindow();
  void ShowMonitoringDisplayWindow();  // without a password
  void Logout();

  using QVCompositeConfigValue = QVMonitoring::QVCompositeConfigValue;
  using ConfigValues = QVMonitoring::ConfigValues;
  TraitMap GetAllTraits() const;
  std::optional<QVCompositeConfigValue> GetEventValue(int64_t eventId, std::string_view path) const;
  ConfigValues GetAllEventValues(int64_t eventId) const;
  std::vector<ClientEventQueueMember> GetAnalyticsEventsQueue();

  static QVCompositeConfigValue GetConfigValue(const ConfigTree& tree, std::string_view path);
  static ConfigValues GetConfigValues(const ConfigTree& tree);

 private:
  void AskForPassword();
  const ConfigTree* TreeOf(int64_t eventId) const;

  Ref<MonitoringDisplay> display;
  Ref<MonitoringLogin> login;  // while it asks
};

}  // namespace lumora
