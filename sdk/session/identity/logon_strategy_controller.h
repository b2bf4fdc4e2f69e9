#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/session/identity/aliases.h"
#include "sdk/session/identity/logon_strategies.h"

namespace lumora {

struct DeviceIdData : BaseControllerState {
  std::optional<signet::Alias> Alias;
  DeviceIdType Type{};
  std::string Id;
  Guid Space;  // always empty
  void Describe(Fields& fields);
};

// Makes the device's id once, in the way that the settings choose, and with it the alias under which the player signs
// up. It is built on the main thread; the other controllers are not built before it has the id.
class LogonStrategyController : public ControllerWithSave<DeviceIdData> {
 public:
  LogonStrategyController(SdkRuntime& sdk, const BaseLogonStrategy& customLogonStrategy);

  bool IsNewInstallation() const { return isNewInstallation; }
  void GetDeviceId(std::function<void(const std::string& id)> done);  // at once, or as soon as there is one

  const std::string& DeviceId() const { return State.Id; }
  lumora::DeviceIdType DeviceIdType() const { return State.Type; }
  const signet::Alias& Alias() const { return State.Alias.value(); }

 private:
  void GetIdAsync(const BaseLogonStrategy& customLogonStrategy);
  void CreateIdentity(const std::string& id, lumora::DeviceIdType type, AliasIdType kind);

  bool isNewInstallation = false;
  std::vector<std::function<void(const std::string&)>> onDeviceIdGenerated;
  const std::shared_ptr<bool> alive = std::make_shared<bool>();  // the system may answer after the SDK has ended
};

}  // namespace lumora
