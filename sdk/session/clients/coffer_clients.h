#pragma once
#include "backend/api/coffer.h"

namespace lumora {

struct CofferClients {
  std::shared_ptr<backend::IClientTransport> Transport;
  backend::coffer::CofferQueryServiceClient Query{Transport};
  backend::coffer::CofferUpdateServiceClient Update{Transport};
  backend::coffer::ExchangeServiceClient Exchange{Transport};
};

}  // namespace lumora
