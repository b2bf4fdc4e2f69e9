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
      [this, onSuccess](const backend::appstatus::TimeResponse& answer) {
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
