#include "sdk/core/time/independent_clock.h"

#include "engine/device/device.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {
constexpr std::string_view UseReliableTimeKey = "QV_UseReliableServerTime";
}

bool RuntimeToggleReliableServerTime::UseReliableTime() const {
  return UseOnlyReliableTime ||
         sdk.dispatcher.GetFromMainThread([this] { return sdk.device.store->GetInt(UseReliableTimeKey, 1) == 1; });
}

void RuntimeToggleReliableServerTime::SetUseReliableTime(bool use) {
  sdk.device.store->SetInt(UseReliableTimeKey, use);
  UseReliableTimeChanged.Fire();
}

void IndependentClock::Follow(RuntimeToggleReliableServerTime& toggle) {
  useServerTime = toggle.UseReliableTime();
  toggling = toggle.UseReliableTimeChanged.On([this, &toggle] { useServerTime = toggle.UseReliableTime(); });
}

DateTime IndependentClock::ReliableUtcTime() const {
  return device.utcNow() + (useServerTime ? serverAhead.load() : TimeSpan());
}

void IndependentClock::SetServerTime(DateTime serverTime) {
  const TimeSpan ahead = serverTime.ToUtc() - device.utcNow();
  serverAhead = ahead;
  HasServerTime = true;
  if (-ahead >= std::chrono::duration<double, std::ratio<60>>(CHEATING_MINUTES_THRESHOLD)) IsCheater = true;
  ServerTimeUpdated.Fire();
}

}  // namespace lumora
