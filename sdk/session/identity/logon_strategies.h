#pragma once
#include <functional>
#include <string>

#include "sdk/core/settings/settings.h"

// The ways to a device's id. Each calls back once; where its source fails, it turns to a simpler one.
namespace lumora {

struct Device;

using OnDeviceId = std::function<void(const std::string& id, DeviceIdType type)>;

void DeviceBindingLogonStrategy(Device& device, const OnDeviceId& done);
void RandomSidLogonStrategy(const OnDeviceId& done);
void InvokeCustomLogonStrategy(const std::function<std::string()>& custom, const OnDeviceId& done);
// Google's id may come in a later frame; all others come at once.
void AdvertisingIdLogonStrategy(Device& device, bool isAmazon, const OnDeviceId& done);

}  // namespace lumora
