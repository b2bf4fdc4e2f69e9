#pragma once
#include "backend/api/signet.h"

namespace lumora {

struct SignetClients {
  std::shared_ptr<backend::IClientTransport> Transport;
  backend::signet::SignupServiceClient Signup{Transport};
  backend::signet::LoginServiceClient Login{Transport};
  backend::signet::MutationsServiceClient Mutation{Transport};
  backend::signet::IdentityToolsServiceClient IdentityTools{Transport};
};

}  // namespace lumora
