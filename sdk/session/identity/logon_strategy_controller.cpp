#include "sdk/session/identity/logon_strategy_controller.h"

#include <stdexcept>
#include <utility>

#include "sdk/session/identity/identity_migration.h"
#include "sdk/session/identity/logon_strategies.h"

namespace lumora {
namespace {

AliasIdType GetSecondaryIdType(Platform platform) {
  switch (platform) {
    case Platform::MacOS:
      return AliasIdType::PlatformMac;
    case Platform::Iphone:
      return AliasIdType::PlatformIos;
    case Platform::Android:
      return AliasIdType::PlatformAndroid;
    case Platform::WebGL:
      return AliasIdType::PlatformWebgl;
    default:
      return AliasIdType::PlatformWindows;  // Linux, too
  }
}

}  // namespace

void DeviceIdData::Describe(Fields& fields) {
  fields("Alias", Alias);
  fields("Type", Type);
  fields("Id", Id);
  fields("Space", Space);
  BaseControllerState::Describe(fields);
}

LogonStrategyController::LogonStrategyController(SdkRuntime& sdk, const BaseLogonStrategy& customLogonStrategy)
    : ControllerWithSave(sdk, {sdk.paths.User.DeviceIdData}) {
  const FileLoadingResult loading = LoadWithMigration(LogonStrategyStateLoaderWithMigration(sdk));
  isNewInstallation = loading.Result == FileLoadingResultEnum::FileNotExists;
  if (!State.Alias) GetIdAsync(customLogonStrategy);
}

void LogonStrategyController::GetDeviceId(std::function<void(const std::string&)> done) {
  if (done) State.Alias ? done(State.Id) : onDeviceIdGenerated.push_back(std::move(done));
}

void LogonStrategyController::GetIdAsync(const BaseLogonStrategy& customLogonStrategy) {
  const General::Settings& settings = sdk.Settings();
  const SecondaryLogonIdInfo& secondary = settings.General.SecondaryLogonId;
  const OnDeviceId done = [this, alive = std::weak_ptr(alive)](const std::string& id, lumora::DeviceIdType type) {
    if (!alive.expired()) CreateIdentity(id, type, GetSecondaryIdType(sdk.device.platform));
  };
  switch (settings.General.LogonStrategy) {
    case AvailableLogonStrategies::AdvertisingBinding:
      return AdvertisingIdLogonStrategy(sdk.device, settings.Services.Store.AmazonAndroid, done);
    case AvailableLogonStrategies::DeviceBinding:
      return DeviceBindingLogonStrategy(sdk.device, done);
    case AvailableLogonStrategies::RandomSid:
      return RandomSidLogonStrategy(done);
    case AvailableLogonStrategies::SpecificSecondary:
      if (secondary.Id.value_or("").empty()) return RandomSidLogonStrategy(done);
      return CreateIdentity(*secondary.Id, secondary.DeviceIdType, secondary.AliasIdType);
    case AvailableLogonStrategies::Custom:
      return InvokeCustomLogonStrategy(customLogonStrategy, done);
  }
  throw std::out_of_range("LogonStrategy");
}

void LogonStrategyController::CreateIdentity(const std::string& id, lumora::DeviceIdType type, AliasIdType kind) {
  State = {.Alias = IdentityAliasFactory::AliasFromRaw(kind, id), .Type = type, .Id = id};
  Flush();
  for (const auto& done : std::exchange(onDeviceIdGenerated, {})) done(id);
}

}  // namespace lumora
