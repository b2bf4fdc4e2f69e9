#include "sdk/core/time/qv_time.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/core/time/time_controller.h"

namespace lumora {

DateTime QVTime::ReliableUtcNow() {
  const SdkRuntime* sdk = SdkStateChecker::CheckInitComplete("get reliable UTC time now");
  return sdk ? sdk->clock.ReliableUtcTime() : DateTime(0, DateTime::Kind::Utc);
}

TimeSpan QVTime::UtcOffset() {
  const SdkRuntime* sdk = SdkStateChecker::CheckInitComplete("get UTC offset");
  return sdk ? sdk->timeUtils.UtcOffset : TimeSpan();
}

bool QVTime::IsCheater() {
  const SdkRuntime* sdk = SdkStateChecker::CheckInitComplete("check user is cheater");
  return sdk && sdk->clock.IsCheater;
}

void QVTime::GetServerTime(int timeoutSeconds, std::function<void(DateTime)> onSuccess, OnFail onFail) {
  if (auto* time = AfterInit<TimeController>("get server time", onFail))
    time->GetServerTime(SafeCallback::Wrap(std::move(onSuccess)), SafeCallback::Wrap(onFail), timeoutSeconds);
}

}  // namespace lumora
