#pragma once
#include "backend/local/catalogue.h"

namespace lumora::backend::tallyhold {

// What has ripened since the subscription's last claim, and what comes next; content/README.md tells the rules.
PackageDelivery DeliveryOf(const Subscription& subscription, const Catalogue& catalogue, DateTime now);

}  // namespace lumora::backend::tallyhold
