// Every host tells the time.
#include "backend/api/appstatus_server.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend::appstatus {
namespace {

struct Clock : Hosted<AppStatusServiceServer> {
  using Hosted::Hosted;
  std::optional<TimeResponse> Time(const ICallContext&) override { return TimeResponse{state.Now()}; }
};

}  // namespace

void AddTime(Dispatcher& host, HostState& state) { AddServices<Clock>(host, state); }

}  // namespace lumora::backend::appstatus
