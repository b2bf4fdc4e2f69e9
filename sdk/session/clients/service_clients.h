#pragma once
#include <vector>

#include "backend/api/appstatus.h"
#include "backend/api/augury.h"
#include "backend/api/chimer.h"
#include "backend/api/ranksmith.h"
#include "backend/api/whirlo.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/session/clients/coffer_clients.h"
#include "sdk/session/clients/signet_clients.h"
#include "sdk/session/clients/tallyhold_clients.h"

namespace lumora {

struct ServiceEndpoints;

struct WhirloClients {
  std::shared_ptr<backend::IClientTransport> Transport;
  backend::whirlo::EventServiceClient Event{Transport};
  backend::whirlo::TraitServiceClient Trait{Transport};
};

// The clients of all services, with one transport for each host. A controller gets copies of those that it needs, and
// so need not read this heavy header.
struct ServiceClients : BaseController {
  ServiceClients(SdkRuntime& sdk, SignetClients signet, backend::IAuthenticator& authenticator,
                 const ServiceEndpoints& endpoints, int timeout);

  SignetClients Signet;
  CofferClients Coffer;
  TallyholdClients Tallyhold;
  WhirloClients Whirlo;
  backend::chimer::NotificationServiceClient Notifications;
  backend::ranksmith::ProtectedUserScoreServiceClient Ranksmith;
  backend::augury::AuguryProblemServiceClient Augury;
  std::vector<backend::appstatus::AppStatusServiceClient> AppStatusClients;  // in the order in which they are asked
};

}  // namespace lumora
