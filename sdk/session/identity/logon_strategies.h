#pragma once
#include <functional>
#include <string>

// The ways to a device's id. Each calls back once; where its source fails, it turns to a simpler one.
namespace lumora {

struct Device;
enum class DeviceIdType;

// Answers with the device's id, when the settings choose the strategy "Custom" and the device has none yet.
using BaseLogonStrategy = std::function<std::string()>;
using OnDeviceId = std::function<void(const std::string& id, DeviceIdType type)>;

void DeviceBindingLogonStrategy(Device& device, const OnDeviceId& done);
void RandomSidLogonStrategy(const OnDeviceId& done);
void InvokeCustomLogonStrategy(const BaseLogonStrategy& custom, const OnDeviceId& done);
// Google's id may come in a later frame; all others come at once.
void AdvertisingIdLogonStrategy(Device& device, bool isAmazon, const OnDeviceId& done);

}  // namespace lumora
