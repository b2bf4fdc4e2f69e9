#pragma once
#include <string>

namespace lumora {

class SdkRuntime;
class TraitsController;

// Tells the traits of the device anew, and makes those that others keep up to date. For the main thread.
void UpdateSystemTraits(SdkRuntime& sdk, TraitsController& traits, const std::string& deviceId);

// "WIFI", "NONE", or the kind of the carrier's network, such as "LTE".
struct NetworkDetection {
  static std::string GetNetworkType(SdkRuntime& sdk);
};

}  // namespace lumora
