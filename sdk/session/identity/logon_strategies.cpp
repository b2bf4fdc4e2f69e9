#include "sdk/session/identity/logon_strategies.h"

#include "base/guid.h"
#include "engine/device/android_bridge.h"
#include "engine/device/device.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

std::string TextOrEmpty(const Json& answer) { return answer.IsNull() ? "" : answer.Text(); }

Json SecureSetting(AndroidBridge& android, std::string_view getter, std::string_view name) {
  const Json resolver = android.Call(android.CurrentActivity(), "getContentResolver");
  return android.CallStatic("android.provider.Settings$Secure", getter, {resolver, name});
}

void FallbackToDeviceId(Device& device, const OnDeviceId& done) {
  std::string id;
  try {
    id = TextOrEmpty(SecureSetting(*device.android, "getString", "android_id"));
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError(std::string("AndroidAdIdLogonStrategy:: Tried to get Android UniqueId, got exception: ") +
                              error.what());
  }
  done(id.empty() ? device.UniqueId() : id, DeviceIdType::DID);
}

void ReportAdvertisingId(Device& device, const std::string& id, DeviceIdType type, const OnDeviceId& done) {
  id.empty() ? FallbackToDeviceId(device, done) : done(id, type);
}

// These two answer with an empty text when the player does not want to be tracked.
std::string AskGoogleDirectly(AndroidBridge& android) {
  try {
    const Json info = android.CallStatic("com.google.android.gms.ads.identifier.AdvertisingIdClient",
                                         "getAdvertisingIdInfo", {android.CurrentActivity()});
    if (!android.Call(info, "isLimitAdTrackingEnabled").Bool()) return TextOrEmpty(android.Call(info, "getId"));
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("GoogleAdIdLogonStrategy:: Tried to get Android AdvertisingId, got exception: \"{0}\"",
                              {error.what()});
  }
  return "";
}

std::string AskAmazon(AndroidBridge& android) {
  try {
    if (SecureSetting(android, "getInt", "limit_ad_tracking").Int() == 0)
      return TextOrEmpty(SecureSetting(android, "getString", "advertising_id"));
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError(
        std::string("AmazonAdIdLogonStrategy:: Amazon limit_ad_tracking API not supported, Exception: ") +
        error.what());
  }
  return "";
}

}  // namespace

void DeviceBindingLogonStrategy(Device& device, const OnDeviceId& done) { done(device.UniqueId(), DeviceIdType::DID); }

void RandomSidLogonStrategy(const OnDeviceId& done) { done(Guid::New().Text(), DeviceIdType::RUID); }

void InvokeCustomLogonStrategy(const BaseLogonStrategy& custom, const OnDeviceId& done) {
  std::optional<std::string> id;
  try {
    if (custom)
      id = custom();
    else
      QVDebug::AppFlow.LogError(
          "LogonStrategyController:: QVApi.CustomLogonStrategy is null! Using RandomSidLogonStrategy()");
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError(
        "LogonStrategyController:: QVApi.CustomLogonStrategy failed with exception: \"{0}\"! Using "
        "RandomSidLogonStrategy()",
        {error.what()});
  }
  id ? done(*id, DeviceIdType::CUSTOM) : RandomSidLogonStrategy(done);
}

void AdvertisingIdLogonStrategy(Device& device, bool isAmazon, const OnDeviceId& done) {
  if (isAmazon) return ReportAdvertisingId(device, AskAmazon(*device.android), DeviceIdType::ZAID, done);
  const bool isAsked = device.requestAdvertisingId([&device, done](const AdvertisingId& answer) {
    const bool isUsable = answer.isTrackingEnabled && answer.error.empty();
    ReportAdvertisingId(device, isUsable ? answer.id : "", DeviceIdType::GAID, done);
  });
  if (!isAsked) ReportAdvertisingId(device, AskGoogleDirectly(*device.android), DeviceIdType::GAID, done);
}

}  // namespace lumora
