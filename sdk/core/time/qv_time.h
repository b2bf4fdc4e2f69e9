#pragma once
#include <functional>

#include "base/date_time.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

// The time that the player cannot set.
struct QVTime {
  static DateTime ReliableUtcNow();  // the smallest date-time before the SDK is initialised
  static TimeSpan UtcOffset();
  static bool IsCheater();
  static void GetServerTime(int timeoutSeconds, std::function<void(DateTime utc)> onSuccess, OnFail onFail);
};

}  // namespace lumora
