#pragma once
#include <atomic>

#include "base/date_time.h"
#include "base/event.h"
#include "sdk/core/base_controller.h"

namespace lumora {

struct Device;

// Whether the clock is corrected by the server. Testers can switch that off, unless only reliable time may be used.
class RuntimeToggleReliableServerTime : public BaseController {
 public:
  RuntimeToggleReliableServerTime(SdkRuntime& sdk, bool useOnlyReliableTime)
      : BaseController(sdk), UseOnlyReliableTime(useOnlyReliableTime) {}

  const bool UseOnlyReliableTime;
  bool UseReliableTime() const;
  void SetUseReliableTime(bool use);
  Event<> UseReliableTimeChanged;
};

// The server's time: the last one that arrived, and what has passed on the device since. Any thread may read it.
class IndependentClock {
 public:
  static constexpr double CHEATING_MINUTES_THRESHOLD = 25;

  explicit IndependentClock(const Device& device) : device(device) {}
  void Follow(RuntimeToggleReliableServerTime& toggle);

  DateTime ReliableUtcTime() const;
  DateTime ReliableLocalTime() const { return ReliableUtcTime().ToLocal(); }
  bool UseServerTime() const { return useServerTime; }
  std::atomic<bool> IsCheater = false;  // the device's clock was once found far ahead

  std::atomic<bool> HasServerTime = false;  // until then it is the device's clock
  void SetServerTime(DateTime serverTime);
  Event<> ServerTimeUpdated;

 private:
  const Device& device;
  std::atomic<TimeSpan> serverAhead{};
  std::atomic<bool> useServerTime = true;
  Subscription toggling;
};

}  // namespace lumora
