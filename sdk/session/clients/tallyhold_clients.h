#pragma once
#include "backend/api/tallyhold.h"

namespace lumora {

struct TallyholdClients {
  std::shared_ptr<backend::IClientTransport> Transport;
  backend::tallyhold::InventoryServiceClient Inventory{Transport};
  backend::tallyhold::PaymentServiceClient Payments{Transport};
  backend::tallyhold::PackageServiceClient Packages{Transport};
  backend::tallyhold::CouponsServiceClient Coupons{Transport};
  backend::tallyhold::SubscriptionServiceClient Subscription{Transport};
  backend::tallyhold::UserProfileServiceClient UserProfile{Transport};
};

}  // namespace lumora
