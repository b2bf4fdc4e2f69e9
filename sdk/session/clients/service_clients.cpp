#include "sdk/session/clients/service_clients.h"

#include "sdk/core/settings/settings.h"

namespace lumora {

ServiceClients::ServiceClients(SdkRuntime& sdk, SignetClients signet, backend::IAuthenticator& authenticator,
                               const ServiceEndpoints& endpoints, int timeout)
    : BaseController(sdk), Signet(std::move(signet)) {
  const auto to = [&](const std::string& url) {
    return sdk.transports.CreateClientTransport(url, authenticator, timeout);
  };
  Coffer = {to(endpoints.Coffer)};
  Tallyhold = {to(endpoints.Tallyhold)};
  Whirlo = {to(endpoints.Whirlo)};
  Notifications.Transport = to(endpoints.Chimer);
  Ranksmith.Transport = to(endpoints.Ranksmith);
  Augury.Transport = to(endpoints.Augury);
  for (const auto& transport : {Signet.Transport, Coffer.Transport, Tallyhold.Transport, Whirlo.Transport,
                                Notifications.Transport, Ranksmith.Transport})
    AppStatusClients.emplace_back(transport);
}

}  // namespace lumora
