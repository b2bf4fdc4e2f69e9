#include "sdk/core/time/time_controller.h"

#include <stdexcept>
#include <utility>

#include "backend/rpc/client_transport.h"

namespace lumora {

void TimeController::GetServerTime(std::function<void(DateTime)> onSuccess, OnFail onFail, std::optional<int> timeout) {
  if (clients.empty()) throw std::out_of_range("There is no AppStatus clients.");
  if (std::exchange(previousRequestWasFailed, false)) currentClientIndex = (currentClientIndex + 1) % clients.size();

  const backend::ClientTransportContext context(backend::ClientTransportContext::AuthMethod::NoAuth, true, false,
                                                timeout);
  clients[currentClientIndex].Time(
      [=, this, asked = sdk.device.utcNow()](const backend::appstatus::TimeResponse& answer) {
        // Where the device has slept meanwhile, this is no longer the time.
        if (std::chrono::abs(sdk.device.utcNow() - asked) > std::chrono::minutes(1))
          return GetServerTime(onSuccess, onFail, timeout);
        sdk.clock.SetServerTime(answer.ServiceTime);
        if (onSuccess) onSuccess(answer.ServiceTime.ToUtc());
      },
      [this, onFail](std::exception_ptr error) {
        previousRequestWasFailed = true;
        if (onFail) onFail(error);
      },
      {}, &context);
}

}  // namespace lumora
