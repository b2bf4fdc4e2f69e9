#pragma once
#include <string>

#include "base/ordered_map.h"

namespace lumora {

class SdkRuntime;
class TraitsController;
enum class VariableType;

// Tells the traits of the device anew, and makes those that others keep up to date. For the main thread.
void UpdateSystemTraits(SdkRuntime& sdk, TraitsController& traits, const std::string& deviceId);
OrderedMap<std::string, VariableType> SystemTraitKinds();  // by path

// "WIFI", "NONE", or the kind of the carrier's network, such as "LTE".
struct NetworkDetection {
  static std::string GetNetworkType(SdkRuntime& sdk);
};

}  // namespace lumora
